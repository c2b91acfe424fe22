#pragma once

#include <string>
#include <unordered_map>
#include <vector>

// Finds the files below a folder whatever the case of their names. Each folder is listed when a file in it is first
// asked for; from then on neither a hit nor a miss asks the disk, until the client itself adds or removes a file.
class kv_FolderIndex {
 public:
  explicit kv_FolderIndex(std::string root = {}) : m_root(std::move(root)) { forget(); }

  const std::string& root() const { return m_root; }  // ends in "/"

  // The path of the file, valid until the next call, or null when there is none. The key is in lower case.
  const std::string* find(const std::string& key);

  void forget();  // looks at the disk anew

 private:
  struct Folder {
    std::vector<std::string> paths;  // several when their names differ in case only
    bool listed = false;
  };

  Folder* folder(const std::string& key);
  void list(const std::string& key, Folder& folder);

  std::string m_root;
  unsigned m_changes = 0;  // of the disk, when it began to look
  std::unordered_map<std::string, std::string> m_files;
  std::unordered_map<std::string, Folder> m_folders;  // keys are empty or end in "/"
};
