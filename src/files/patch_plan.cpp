#include "files/patch_plan.h"

#include <algorithm>

#include "files/installed_files.h"
#include "files/pack_factory.h"
#include "platform/files.h"

static std::uint32_t newestIn(const kv_FileList& list) {
  std::uint32_t newest = list.version;
  for (const kv_FileHistoryInfo& file : list.files) newest = std::max(newest, file.version);
  return newest;
}

bool kv_PatchPlan::fitTogether(const kv_PackList& packList, const kv_FileList& fileList) {
  const std::int64_t listed = newestIn(fileList);
  return std::ranges::all_of(packList.packs, [&](const auto& pack) { return pack.dwEndVersion <= listed; });
}

kv_PatchPlan::kv_PatchPlan(kv_PackList packList, kv_FileList fileList)
    : packs(std::move(packList.packs)),
      version(newestIn(fileList)),
      m_wholeVersion(std::min(version, kv_InstalledFiles::WholeVersion(fileList.files))) {
  const std::int64_t local = m_wholeVersion, leftToPacks = std::max<std::int64_t>(local, packList.version);
  std::erase_if(packs, [&](const kv_PackHistoryInfo& pack) { return pack.dwEndVersion <= local; });
  std::ranges::stable_sort(packs, {}, &kv_PackHistoryInfo::dwEndVersion);

  for (kv_FileHistoryInfo& file : fileList.files) {
    if (file.patchMode == kv_EPatchMode::Delete) {
      deletions.push_back(std::move(file.key));
      continue;
    }
    if (file.version > leftToPacks) files.push_back(file);
    history.files.push_back(std::move(file));
  }
  std::ranges::reverse(files);
}

// The version goes back first, as the packs bring what was older.
bool kv_PatchPlan::begin(platform::IoError* error) const {
  const bool goesBack = m_wholeVersion < kv_InstalledFiles::LoadVersion();
  if (!kv_InstalledFiles::RemoveHistory(error)) return false;
  if (goesBack && !kv_InstalledFiles::SaveVersion(m_wholeVersion, error)) return false;
  for (const std::string& key : deletions) kv_InstalledFiles::Remove(key);
  if (goesBack || !hasRoom()) kv_InstalledFiles::RemoveAllBut(history.files);
  return true;
}

// What a server lists but never sends is no damage, or all would be fetched again at each start.
bool kv_PatchPlan::end(platform::IoError* error) {
  for (kv_FileHistoryInfo& file : history.files) file.compressedSize = kv_InstalledFiles::SizeOf(file);
  return kv_InstalledFiles::SaveHistory(history, error);
}

bool kv_PatchPlan::hasRoom() const {
  constexpr std::uint64_t RESERVE = 100 << 20, BLOCK = 8192;
  const auto inBlocks = [](std::uint32_t bytes) { return (bytes + BLOCK - 1) / BLOCK * BLOCK; };
  std::uint64_t needed = RESERVE;
  for (const kv_PackHistoryInfo& pack : packs)  // each file begins a block of its own
    needed += inBlocks(std::uint32_t(pack.dwPackSize)) + BLOCK * std::uint32_t(pack.dwTotalCount);
  for (const kv_FileHistoryInfo& file : files) needed += inBlocks(file.compressedSize);
  return needed < platform::freeSpace("app-storage:/");
}

std::string kv_PublishedName(const kv_PackHistoryInfo& pack) {
  return std::string(pack.szKey).append(kv_PackFactory::getCategoryPackExt()) + "._pk";
}

std::string kv_PublishedName(const kv_FileHistoryInfo& file) {
  return std::string(file.key).append(kv_PackFactory::getCategoryFileExt(file.category)) + "._gz";
}
