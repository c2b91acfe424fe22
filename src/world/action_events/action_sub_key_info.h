#pragma once

#include <algorithm>
#include <vector>

#include "objects/blocks.h"

// The damage signals that share one action key, and the weight of each: whole millionths that add up to 1.
class kv_ActionSubKeyInfo {
 public:
  // False when that changes nothing. The weights follow at the next UpdateList().
  bool AddSignalIndex(int index) {
    if (positionOf(index) >= 0) return false;
    m_indices.push_back(index);
    return true;
  }
  bool RemoveSignalIndex(int index) { return std::erase(m_indices, index) != 0; }
  void Clear() { *this = {}; }

  bool IsSignalIndices() const { return !m_indices.empty(); }
  int positionOf(int index) const {  // -1 for one that is not there
    const auto found = std::ranges::find(m_indices, index);
    return found == m_indices.end() ? -1 : int(found - m_indices.begin());
  }

  void UpdateList() {
    m_average = count() == 0 ? 0 : WHOLE / count();
    m_extra = count() == 0 ? 0 : WHOLE % count();
  }
  double GetSignlalWeight(int position) const {
    return double(m_average + (position == count() - 1 ? m_extra : 0)) / WHOLE;
  }

 private:
  static constexpr int WHOLE = 1'000'000;

  int count() const { return int(m_indices.size()); }

  std::vector<int, kv_Blocks::Allocator<int>> m_indices;
  int m_average = 0, m_extra = 0;
};
