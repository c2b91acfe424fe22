#pragma once

#include "world/paths/dijk_graph.h"
#include "world/paths/dijk_path.h"

// The road finder: the shortest way over a grid, straightened where one can walk straight. It needs neither scene nor
// engine, gives the same answer in every run, and allocates nothing after Create.
class kv_DijkSearcher {
 public:
  void Create(kv_CollisionGrid grid);

  // Appends the way between the centres of the two points' cells. Where there is none, or both lie in one cell, that is
  // one leg from the source to itself. False, and nothing appended, for a point outside the map and before Create.
  bool DoSearch(const kv_Vector3D& source, const kv_Vector3D& target, kv_DijkPath& path);
  std::uint32_t lastCost() const { return m_lastCost; }  // of the last way before it was straightened; 0 for none

 private:
  // What a search knows of a node. It holds only if the stamp is that search's, so nothing is cleared between two.
  struct Visit {
    std::uint32_t stamp = 0, cost = 0, from = 0;
    bool isSettled = false;
  };

  bool search(std::uint32_t source, std::uint32_t target);
  void reach(std::uint32_t node, std::uint32_t from, std::uint32_t cost, std::uint32_t target);
  void gatherWay(std::uint32_t source, std::uint32_t target);
  void appendLegs(kv_DijkPath& path) const;

  std::optional<kv_DijkGraph> m_graph;
  std::vector<Visit> m_visits;
  std::vector<std::uint64_t> m_queue;  // a heap: the estimate of the whole way above the node
  std::vector<std::uint32_t> m_way;    // the nodes of the last one, from its source on
  std::uint32_t m_stamp = 0, m_lastCost = 0;
};
