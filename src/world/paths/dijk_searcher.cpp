/*
 * Finds a way over the grid and turns it into legs for a walker. DoSearch sorts out the cases
 * without a way, then search leaves costs and predecessors in m_visits, gatherWay follows these
 * back from the target into m_way, and appendLegs straightens that into the caller's path. The
 * buffers are shared by all searches of one object, so two must not run at the same time.
 */
#include "world/paths/dijk_searcher.h"

#include <algorithm>
#include <functional>

#include "world/paths/world_helper.h"

void kv_DijkSearcher::Create(kv_CollisionGrid grid) {
  m_graph.emplace(std::move(grid));
  m_visits.assign(m_graph->NumNodes(), {});
  m_queue.reserve(m_graph->NumNodes());
  m_way.reserve(m_graph->NumNodes());
  m_stamp = 0;
}

bool kv_DijkSearcher::DoSearch(const kv_Vector3D& source, const kv_Vector3D& target, kv_DijkPath& path) {
  using qd_WorldHelper::IsIn_Boundary;
  m_lastCost = 0;
  if (!m_graph) return false;
  const kv_CollisionGrid& grid = m_graph->grid();
  // Must come before FindIndex, which needs points that have a cell.
  if (!IsIn_Boundary(grid, source.x, source.y) || !IsIn_Boundary(grid, target.x, target.y)) return false;

  const std::uint32_t first = m_graph->FindIndex(source.x, source.y), last = m_graph->FindIndex(target.x, target.y);
  if (grid.Check(source.x, source.y) || grid.Check(target.x, target.y) || first == last || !search(first, last)) {
    path.push_back({source, source});
    return true;
  }
  m_lastCost = m_visits[last].cost;
  gatherWay(first, last);
  appendLegs(path);
  return true;
}

// A*. A node that is reached again more cheaply joins the queue again; its older entry is passed over.
bool kv_DijkSearcher::search(std::uint32_t source, std::uint32_t target) {
  // When the stamp wraps round to 0, old visits could pass for new ones, so they are wiped and
  // counting starts again at 1.
  if (++m_stamp == 0) {
    std::ranges::fill(m_visits, Visit{});
    m_stamp = 1;
  }
  m_queue.clear();
  reach(source, source, 0, target);
  while (!m_queue.empty()) {
    std::ranges::pop_heap(m_queue, std::greater{});
    const auto node = std::uint32_t(m_queue.back());
    m_queue.pop_back();
    if (node == target) return true;
    Visit& visit = m_visits[node];
    // An older, dearer entry of a node that has already been expanded.
    if (std::exchange(visit.isSettled, true)) continue;
    m_graph->GetEdges(node, [&](std::uint32_t to, std::uint32_t cost) { reach(to, node, visit.cost + cost, target); });
  }
  return false;
}

void kv_DijkSearcher::reach(std::uint32_t node, std::uint32_t from, std::uint32_t cost, std::uint32_t target) {
  Visit& visit = m_visits[node];
  if (visit.stamp == m_stamp && visit.cost <= cost) return;
  // Also sets isSettled back to false, which may still be true from an earlier search.
  visit = {m_stamp, cost, from};
  // The estimate sits in the high 32 bits, so the heap sorts by it first and by node number among
  // equals. That keeps the order the same in every run.
  m_queue.push_back(std::uint64_t(cost + m_graph->leastCost(node, target)) << 32 | node);
  std::ranges::push_heap(m_queue, std::greater{});
}

void kv_DijkSearcher::gatherWay(std::uint32_t source, std::uint32_t target) {
  // The loop ends because search entered the source first; it is its own predecessor.
  m_way.assign(1, target);
  while (m_way.back() != source) m_way.push_back(m_visits[m_way.back()].from);
  std::ranges::reverse(m_way);
}

// From the source on, each leg goes as far as one can walk straight. The last one stays as it was found.
void kv_DijkSearcher::appendLegs(kv_DijkPath& path) const {
  const auto place = [this](std::size_t step) { return m_graph->GetNode(m_way[step]); };
  const std::size_t target = m_way.size() - 1, lastLeg = path.size();
  std::size_t corner = 0;
  const auto walkTo = [&](std::size_t step) {
    if (step > corner) path.push_back({place(corner), place(step)});
    corner = step;
  };
  // Starts at 2, as neighbours need no check. If step 0 sees step 3 but not step 4 of a way that
  // ends at 6, and 3 sees 5, the legs are 0 to 3, 3 to 5 and 5 to 6.
  for (std::size_t next = 2; next < target; ++next)
    if (!qd_WorldHelper::Can_WalkBetween(m_graph->grid(), place(corner), place(next))) walkTo(next - 1);
  walkTo(target - 1);
  walkTo(target);
  // Turns round just the legs added here; what the path held before keeps its place.
  std::reverse(path.begin() + std::ptrdiff_t(lastLeg), path.end());
}
