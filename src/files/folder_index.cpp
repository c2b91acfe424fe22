/*
 * Answers from two maps that grow with each listed folder: files by lower-case key, and folders by
 * key with a slash at the end. find looks for the parent folder, folder climbs until it meets a
 * known one, and list fills in one level at a time. A change in the platform's count of folder
 * changes empties both maps.
 */
#include "files/folder_index.h"

#include <algorithm>

#include "files/path_helper.h"
#include "platform/files.h"

void kv_FolderIndex::forget() {
  m_changes = platform::folderChanges();
  m_files.clear();
  m_folders.clear();
  m_folders[""] = {{m_root}};
}

const std::string* kv_FolderIndex::find(const std::string& key) {
  // Without this "/a" would ask for the folder "/", whose parent works out as "/" again, and
  // folder() would never return.
  if (key.starts_with('/')) return find(key.substr(std::min(key.find_first_not_of('/'), key.size())));
  if (m_changes != platform::folderChanges()) forget();
  if (const auto known = m_files.find(key); known != m_files.end()) return &known->second;
  const std::string parentKey = key.substr(0, key.rfind('/') + 1);
  Folder* parent = folder(parentKey);
  // A listed parent has already put all its files into the map, so the miss is final.
  if (!parent || parent->listed) return nullptr;
  list(parentKey, *parent);
  const auto found = m_files.find(key);
  return found == m_files.end() ? nullptr : &found->second;
}

kv_FolderIndex::Folder* kv_FolderIndex::folder(const std::string& key) {
  if (const auto known = m_folders.find(key); known != m_folders.end()) return &known->second;
  if (key.empty()) return nullptr;
  // The search starts before the closing slash: "a/b/" gives "a/", and "a/" gives the empty key of
  // the root.
  const std::string parentKey = key.substr(0, key.rfind('/', key.size() - 2) + 1);
  Folder* parent = folder(parentKey);
  if (!parent || parent->listed) return nullptr;
  list(parentKey, *parent);
  const auto found = m_folders.find(key);
  return found == m_folders.end() ? nullptr : &found->second;
}

void kv_FolderIndex::list(const std::string& key, Folder& folder) {
  folder.listed = true;
  for (const std::string& path : folder.paths)
    for (const auto& [name, isFolder] : platform::listFolder(path)) {
      const std::string entry = key + qd_PathHelper::ToLower(name);
      // This may add to the map while `folder` is in use; references into an unordered_map outlive
      // a rehash. "Data" and "data" share one entry with two paths.
      if (isFolder) m_folders[entry + "/"].paths.push_back(path + name + "/");
      // Of files whose names differ in case only, the one in lower case counts.
      else if (entry.ends_with(name)) m_files[entry] = path + name;
      else m_files.try_emplace(entry, path + name);
    }
}
