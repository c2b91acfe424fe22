#pragma once

#include <string>

#include "files/installed_files.h"

// A downloaded pack, which is checked whole when it is made and then installed a chunk at a time.
class _PackFile {
 public:
  explicit _PackFile(std::string bytes) : m_source(std::move(bytes)), m_pack(kv_PackFile::read(m_source)) {}
  _PackFile(const _PackFile&) = delete;
  _PackFile& operator=(const _PackFile&) = delete;

  // Why nothing of it may be installed. Empty when it is sound, and the one that the list speaks of.
  std::string fault(const kv_PackHistoryInfo& listed) const { return m_pack.mismatch(listed, m_source.size()); }

  // False when no chunk remains, and when one cannot be written: then with an error.
  bool Next(platform::IoError& error) {
    if (remainCount() == 0 || !kv_InstalledFiles::Install(m_pack.chunks[m_iCurrent], &error)) return false;
    ++m_iCurrent;
    return true;
  }

  std::uint32_t endVersion() const { return std::uint32_t(m_pack.header.dwEndVersion); }
  std::size_t totalCount() const { return m_pack.chunks.size(); }
  std::size_t remainCount() const { return totalCount() - m_iCurrent; }

 private:
  const std::string m_source;
  const kv_PackFile m_pack;  // views into the source
  std::size_t m_iCurrent = 0;
};
