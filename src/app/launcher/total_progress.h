#pragma once

#include <cstdint>
#include <vector>

// How far all downloads of one pass have come: an entry for each, finished in order.
class _TotalProgressInfo {
 public:
  void Add(std::uint32_t bytes) { m_sizes.push_back(bytes), m_totalBytes += bytes; }
  void SetCurrentLoaded(std::int64_t bytes) { m_currentLoaded = bytes; }
  void DoNext() {
    if (IsDoing()) m_finishedBytes += m_sizes[m_current++], m_currentLoaded = 0;
  }

  bool IsDoing() const { return m_current < m_sizes.size(); }
  std::size_t iCurrent() const { return m_current; }  // also how many are finished
  std::size_t TotalCount() const { return m_sizes.size(); }
  std::int64_t TotalBytes() const { return m_totalBytes; }
  std::int64_t TotalLoadedBytes() const { return m_finishedBytes + m_currentLoaded; }

 private:
  std::vector<std::uint32_t> m_sizes;
  std::size_t m_current = 0;
  std::int64_t m_totalBytes = 0, m_finishedBytes = 0, m_currentLoaded = 0;
};
