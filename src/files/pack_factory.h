#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "files/content.h"
#include "files/folder_index.h"
#include "files/patch_records.h"
#include "objects/call.h"

// The gate through which every content file is opened by its key: an installed patch file, or one in the folders of the
// configuration. What comes out is inflated and in the form of its kind, whatever it was stored as.
class kv_PackFactory {
 public:
  enum : int { ONLY_ACCESS_FILE = 1, ONLY_ACCESS_PATCH, ACCESS_PATCH_TO_FILE, ACCESS_FILE_TO_PATCH };

  static kv_PackFactory& INST();

  int Mode() const { return m_mode; }
  void setMode(int mode) { m_mode = mode; }
  bool setMode(std::string_view name);  // as the configuration names it; false and unchanged for any other name

  // For tools: a map loads without the layers that fail.
  bool PseudoMode() const { return m_isPseudoMode; }
  void setPseudoMode(bool isOn) { m_isPseudoMode = isOn; }

  // The installed files, as the history lists them. Looks at the disk anew.
  void Reset(std::vector<kv_FileHistoryInfo> installed = {});
  bool hasPatchInfo(std::string_view key) const;  // the key as it is in the list

  std::string GetNativePath(std::string_view key);  // also of a file that is not there; empty for an unknown mode
  bool IsExistFile(std::string_view key);
  int GetPatchFileType(std::string_view key);  // a kv_EPatchFileType; NONE also when there is no such file

  // Reads and decodes at once. Only local files.
  kv_Content OpenFile(std::string_view key);

  // Answers once, later, on the main thread: 0 and the content, or a negative code and none. Only a key that cannot
  // name a file is answered inside the call, with -1.
  void OpenFileAsync(std::string_view key, kv_Call<int, const kv_Content&> answer);

  static bool IsValidResource(std::string_view key) { return !key.empty() && key != "None"; }
  static bool IS_XML(std::string_view path) { return path.ends_with(".xml") || path.ends_with(".xsd"); }
  static bool IS_CSV(std::string_view path) { return path.ends_with(".csv"); }
  static kv_Content CopySource(const kv_Content& source);  // a document or bytes that share nothing; none for a table

  static kv_ContentKind kindByEnding(std::string_view path);  // of a file that has no record

  // The names that the patch server gives to lists and packs for this platform.
  static int category();
  static std::string_view packList();
  static std::string_view fileList();
  static std::string_view getCategoryPackExt();
  static std::string_view getCategoryFileExt(int category);

 private:
  struct Place {
    std::string path;
    kv_ContentKind kind;
    bool exists = false;
  };
  Place resolve(std::string key);
  Place patchFile(const std::string& key);
  Place folderFile(const std::string& key);

  int m_mode = ACCESS_PATCH_TO_FILE;
  bool m_isPseudoMode = false;
  std::unordered_map<std::string, kv_FileHistoryInfo> m_records;
  kv_FolderIndex m_installed;
  std::string m_keyPath;  // the index belongs to this folder
};
