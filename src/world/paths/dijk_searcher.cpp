#include "world/paths/dijk_searcher.h"

#include <algorithm>
#include <functional>

#include "world/paths/world_helper.h"

void kv_DijkSearcher::Create(kv_CollisionGrid grid) {
  m_graph.emplace(std::move(grid));
  m_visits.assign(m_graph->NumNodes(), {});
  m_queue.reserve(m_graph->NumNodes());
  m_stamp = 0;
}

bool kv_DijkSearcher::DoSearch(const kv_Vector3D& source, const kv_Vector3D& target, kv_DijkPath& path) {
  using qd_WorldHelper::IsIn_Boundary;
  m_lastCost = 0;
  if (!m_graph) return false;
  const kv_CollisionGrid& grid = m_graph->grid();
  if (!IsIn_Boundary(grid, source.x, source.y) || !IsIn_Boundary(grid, target.x, target.y)) return false;

  const std::uint32_t first = m_graph->FindIndex(source.x, source.y), last = m_graph->FindIndex(target.x, target.y);
  if (grid.Check(source.x, source.y) || grid.Check(target.x, target.y) || first == last || !search(first, last)) {
    path.push_back({source, source});
    return true;
  }
  m_lastCost = m_visits[last].cost;
  const std::size_t lastLeg = path.size();
  appendLegs(first, last, path);
  smooth(path, lastLeg);
  return true;
}

// A*. A node that is reached again more cheaply joins the queue again; its older entry is passed over.
bool kv_DijkSearcher::search(std::uint32_t source, std::uint32_t target) {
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
    if (std::exchange(visit.isSettled, true)) continue;
    m_graph->GetEdges(node, [&](std::uint32_t to, std::uint32_t cost) { reach(to, node, visit.cost + cost, target); });
  }
  return false;
}

void kv_DijkSearcher::reach(std::uint32_t node, std::uint32_t from, std::uint32_t cost, std::uint32_t target) {
  Visit& visit = m_visits[node];
  if (visit.stamp == m_stamp && visit.cost <= cost) return;
  visit = {m_stamp, cost, from};
  m_queue.push_back(std::uint64_t(cost + m_graph->leastCost(node, target)) << 32 | node);
  std::ranges::push_heap(m_queue, std::greater{});
}

void kv_DijkSearcher::appendLegs(std::uint32_t source, std::uint32_t target, kv_DijkPath& path) const {
  for (std::uint32_t node = target; node != source; node = m_visits[node].from)
    path.push_back({m_graph->GetNode(m_visits[node].from), m_graph->GetNode(node)});
}

// From the first leg on, each swallows those after it for as long as it can be walked straight; never the last one.
void kv_DijkSearcher::smooth(kv_DijkPath& path, std::size_t lastLeg) const {
  std::size_t kept = path.size() - 1;
  if (kept == lastLeg) return;
  for (std::size_t next = kept - 1; next > lastLeg; --next) {
    if (qd_WorldHelper::Can_WalkBetween(m_graph->grid(), path[kept].m_vSource, path[next].m_vDestination))
      path[kept].m_vDestination = path[next].m_vDestination;
    else path[--kept] = path[next];
  }
  path.erase(path.begin() + std::ptrdiff_t(lastLeg + 1), path.begin() + std::ptrdiff_t(kept));
}
