#pragma once

#include <map>
#include <string>
#include <vector>

#include "files/patch_records.h"

// Writes a patch server's folder: packs and single files at once, the lists and the version at the end. What a later
// version says of a file replaces the earlier. Throws with a message.
class Publication {
 public:
  struct File {
    kv_FileHistoryInfo record;  // gets its version and size here
    std::string content;        // not deflated yet
  };

  explicit Publication(std::string folder) : m_folder(std::move(folder)) {}
  void readLists();  // to go on from what the folder has

  void addPack(const std::string& key, int beginVersion, int endVersion, std::vector<File> files);
  void addFile(File file, std::uint32_t version);
  void writeLists() const;

  std::uint32_t version() const { return m_version; }  // the highest so far

 private:
  void note(File& file, std::uint32_t version);

  const std::string m_folder;
  kv_PackList m_packs;
  std::map<std::string, kv_FileHistoryInfo> m_records;
  std::uint32_t m_version = 0;
};
