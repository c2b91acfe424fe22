#include "files/installed_files.h"

#include <algorithm>
#include <filesystem>
#include <unordered_map>
#include <unordered_set>

#include "files/path_helper.h"
#include "platform/files.h"

namespace fs = std::filesystem;

namespace kv_InstalledFiles {

namespace {

std::string pathOf(std::string_view key) {
  return qd_PathHelper::GetPatchLocalPath(qd_PathHelper::PathToSlush(key), "._gz");
}

}  // namespace

bool Install(const kv_PackFileChunk& chunk, platform::IoError* error) {
  if (chunk.m_ePatchMode == kv_EPatchMode::Delete) return Remove(chunk.m_Key), true;
  return platform::writeOneOfMany(pathOf(chunk.m_Key), chunk.content, error);
}

bool Remove(std::string_view key, platform::IoError* error) { return platform::removeFile(pathOf(key), error); }

void RemoveAllBut(const std::vector<kv_FileHistoryInfo>& files) {
  if (kv_DefPatch::KEY_PATH().empty()) return;  // then the folder is not theirs alone
  const auto plain = [](const fs::path& path) { return path.lexically_normal().string(); };
  std::unordered_set<std::string> kept;
  for (const kv_FileHistoryInfo& file : files) kept.insert(plain(platform::nativePath(pathOf(file.key))));
  std::vector<std::string> others;
  std::error_code error;
  const std::string folder = platform::nativePath(qd_PathHelper::GetPatchLocalPath("", ""));
  for (fs::recursive_directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error))
    if (const std::string path = plain(entry->path()); path.ends_with("._gz") && !kept.contains(path))
      others.push_back(path);
  for (const std::string& path : others) platform::removeFile(path);
}

kv_FileHistory LoadHistory() {
  platform::IoError error;
  const auto bytes = platform::readFile(pathOf("filehistory.lst"), &error);
  return bytes ? kv_FileHistory::read(*bytes) : kv_FileHistory{.error = error.text};
}

bool SaveHistory(const kv_FileHistory& history, platform::IoError* error) {
  return platform::writeFile(pathOf("filehistory.lst"), history.write(), error);
}

bool RemoveHistory(platform::IoError* error) { return Remove("filehistory.lst", error); }

std::uint32_t SizeOf(const kv_FileHistoryInfo& file) {
  return std::uint32_t(platform::fileSize(pathOf(file.key)).value_or(0));
}

bool IsWhole(const kv_FileHistory& history) {
  return history.error.empty() &&
         std::ranges::all_of(history.files, [](const auto& file) { return SizeOf(file) == file.compressedSize; });
}

std::uint32_t LoadVersion() {
  const auto bytes = platform::readFile(qd_PathHelper::GetPatchLocalPath("version.dat", ""));
  return bytes ? kv_ByteReader(*bytes).u32() : 0;
}

bool SaveVersion(std::uint32_t version, platform::IoError* error) {
  kv_ByteWriter out;
  out.u32(version);
  const std::string path = qd_PathHelper::GetPatchLocalPath("version.dat", "");
  return platform::flushWrites(path, error) && platform::writeFile(path, out.bytes, error);
}

std::uint32_t WholeVersion(const std::vector<kv_FileHistoryInfo>& listed) {
  const kv_FileHistory history = LoadHistory();
  std::unordered_map<std::string_view, std::uint32_t> installed;
  for (const kv_FileHistoryInfo& file : history.files) installed[file.key] = file.version;

  std::uint32_t whole = LoadVersion();
  for (const kv_FileHistoryInfo& file : listed) {
    if (file.patchMode == kv_EPatchMode::Delete || file.version > whole) continue;
    const auto known = installed.find(file.key);
    const bool isAnother = known != installed.end() && known->second != file.version;
    if (isAnother || SizeOf(file) != file.compressedSize) whole = std::max(file.version, 1u) - 1;
  }
  return whole;
}

}  // namespace kv_InstalledFiles
