#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <vector>

#include "files/patch_records.h"
#include "platform/io_error.h"

// What has to be fetched and installed to lead from what is installed to that of the server's two lists. Whoever
// follows it calls begin(), installs the packs and saves the end version of each that completes it, then installs the
// files and, if there was one, saves fileVersion, each time with the history.
struct kv_PatchPlan {
  // False for a new pack list and an old file list, as a server may have them while it is being filled: the packs' new
  // files would be installed without a record.
  static bool fitTogether(const kv_PackList& packList, const kv_FileList& fileList);

  kv_PatchPlan(kv_PackList packList, kv_FileList fileList);

  std::vector<kv_PackHistoryInfo> packs;  // in the order of installing: the oldest first
  std::vector<kv_FileHistoryInfo> files;  // newer than the packs, the list's last one first
  std::uint32_t fileVersion;
  std::set<std::string> deletions;  // in small letters; not where only the spelling of a key has changed
  kv_FileHistory history;           // all that is installed at the end

  bool begin(platform::IoError* error = nullptr) const;
  bool completesVersion(std::size_t pack) const;  // a version may come in several packs
  std::uint64_t spaceNeeded() const;  // in whole blocks, and with a reserve even when there is nothing to fetch
  void makeRoom() const;              // removes what is to be replaced, and what no list has

 private:
  std::uint32_t m_localVersion;
};

// How packs and files are called on the patch server. Those for phones may stand beside those for PCs.
inline constexpr char kv_VERSION_FILE[] = "version.dat._gz";  // four bytes, not deflated
std::string kv_PublishedName(const kv_PackHistoryInfo& pack);
std::string kv_PublishedName(const kv_FileHistoryInfo& file);
