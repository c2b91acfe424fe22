/*
 * Keeps the downloaded files on disk together with a history of their sizes and the version
 * reached. Install and Remove change single files, SaveReached records the state after an update,
 * and WholeVersion works out how far the files can be relied on. Sizes on the disk are compared
 * with recorded ones; the contents are not read for it.
 */
#include "files/installed_files.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <unordered_set>

#include "files/path_helper.h"
#include "platform/files.h"

namespace kv_InstalledFiles {

namespace {

constexpr char HISTORY[] = "filehistory.lst";

std::string pathOf(std::string_view key) {
  return qd_PathHelper::GetPatchLocalPath(qd_PathHelper::PathToSlush(key), "._gz");
}

std::string versionFile() { return qd_PathHelper::GetPatchLocalPath("version.dat", ""); }

std::uint32_t sizeOf(const kv_FileHistoryInfo& file) {  // on the disk; 0 also when it is missing
  return std::uint32_t(platform::fileSize(pathOf(file.key)).value_or(0));
}

}  // namespace

bool Install(const kv_PackFileChunk& chunk, platform::IoError* error) {
  // A deletion counts as done even when there was nothing to remove, and `error` stays untouched.
  if (chunk.m_ePatchMode == kv_EPatchMode::Delete) return Remove(chunk.m_Key), true;
  return platform::writeOneOfMany(pathOf(chunk.m_Key), chunk.content, error);
}

bool Remove(std::string_view key, platform::IoError* error) { return platform::removeFile(pathOf(key), error); }

void RemoveAllBut(const std::vector<kv_FileHistoryInfo>& listed, std::uint32_t version) {
  if (kv_DefPatch::KEY_PATH().empty()) return;  // then the folder is not theirs alone
  // Both sides of the comparison need the same spelling, or a listed file would look unknown and
  // be removed.
  const auto plain = [](const std::filesystem::path& path) { return path.lexically_normal().string(); };
  // The history is stored with the same ending as the content files, so it must be kept by name.
  std::unordered_set<std::string> kept{plain(platform::nativePath(pathOf(HISTORY)))};
  for (const kv_FileHistoryInfo& file : listed)
    if (file.version <= version) kept.insert(plain(platform::nativePath(pathOf(file.key))));
  std::error_code error;
  const std::string folder = platform::nativePath(qd_PathHelper::GetPatchLocalPath("", ""));
  // With an error code instead of exceptions, a folder that is missing or cannot be read just ends
  // the loop.
  for (std::filesystem::recursive_directory_iterator entry(folder, error), end; entry != end; entry.increment(error))
    if (const std::string path = plain(entry->path()); path.ends_with("._gz") && !kept.contains(path))
      platform::removeFile(path);
}

kv_FileHistory LoadHistory() {
  platform::IoError error;
  const auto bytes = platform::readFile(pathOf(HISTORY), &error);
  return bytes ? kv_FileHistory::read(*bytes) : kv_FileHistory{.error = error.text};
}

bool SaveHistory(const kv_FileHistory& history, platform::IoError* error) {
  return platform::writeFile(pathOf(HISTORY), history.write(), error);
}

bool IsWhole(const kv_FileHistory& history) {
  return history.error.empty() &&
         std::ranges::all_of(history.files, [](const auto& file) { return sizeOf(file) == file.compressedSize; });
}

std::uint32_t LoadVersion() {
  const auto bytes = platform::readFile(versionFile());
  return bytes ? kv_ByteReader(*bytes).u32() : 0;
}

bool SaveVersion(std::uint32_t version, platform::IoError* error) {
  kv_ByteWriter out;
  out.u32(version);
  // The flush goes first and must succeed: otherwise the version could vouch for files that never
  // reached the disk.
  return platform::flushWrites(versionFile(), error) && platform::writeFile(versionFile(), out.bytes, error);
}

bool SaveReached(std::uint32_t version, kv_FileHistory listed, platform::IoError* error) {
  // A file that is missing now is recorded with size 0, so IsWhole accepts its absence later on.
  for (kv_FileHistoryInfo& file : listed.files) file.compressedSize = sizeOf(file);
  // The version follows only after the history is saved, and is not written again when it is the
  // same.
  return SaveHistory(listed, error) && (version == LoadVersion() || SaveVersion(version, error));
}

std::uint32_t WholeVersion(const std::vector<kv_FileHistoryInfo>& listed, std::uint32_t newest) {
  const kv_FileHistory history = LoadHistory();
  // The keys are views into `history` or `listed`, so both must outlive this map.
  std::map<std::pair<std::string_view, std::uint32_t>, std::uint32_t> sizes;  // by key and version
  for (const kv_FileHistoryInfo& file : history.error.empty() ? history.files : listed)
    sizes[{file.key, file.version}] = file.compressedSize;

  const bool isOthers = LoadVersion() > newest;  // then the history may excuse what another server has removed
  std::uint32_t whole = std::min(LoadVersion(), newest);
  for (const kv_FileHistoryInfo& file : listed) {
    if (file.patchMode == kv_EPatchMode::Delete || file.version > whole) continue;
    const auto known = sizes.find({file.key, file.version});
    if (known == sizes.end() || sizeOf(file) != (isOthers ? file.compressedSize : known->second))
      whole = std::max(file.version, 1u) - 1;
  }
  return whole;
}

// The value is above any `newest`, so WholeVersion then starts from `newest` and measures the
// files against the listed sizes instead of the history. A version of 0 stays, as there is nothing
// to doubt.
void DoubtVersion() {
  if (LoadVersion() > 0) platform::writeFile(versionFile(), "\xFF\xFF\xFF\xFF");  // which no server has
}

}  // namespace kv_InstalledFiles
