#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

// Finds the files below a folder whatever the case of their names. Each folder is listed when a file in it is first
// asked for; from then on neither a hit nor a miss asks the disk.
class kv_FolderIndex {
 public:
  explicit kv_FolderIndex(std::string root = {}) : m_root(std::move(root)) { forget(); }

  const std::string& root() const { return m_root; }  // ends in "/"

  // The path of the file, or null when there is none. The key is in lower case.
  const std::string* find(std::string_view key);

  void forget();  // looks at the disk anew

 private:
  struct Folder {
    std::vector<std::string> paths;  // several when their names differ in case only
    bool listed = false;
  };
  struct Hash : std::hash<std::string_view> {
    using is_transparent = void;
  };
  template <class Value>
  using Map = std::unordered_map<std::string, Value, Hash, std::equal_to<>>;

  Folder* folder(std::string_view key);
  void list(std::string_view key, Folder& folder);

  std::string m_root;
  Map<std::string> m_files;
  Map<Folder> m_folders;  // keys are empty or end in "/"
};
