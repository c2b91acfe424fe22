#include "files/patch_plan.h"

#include <algorithm>

#include "files/installed_files.h"
#include "files/pack_factory.h"

bool kv_PatchPlan::fitTogether(const kv_PackList& packList, const kv_FileList& fileList) {
  std::int64_t listed = fileList.version;
  for (const kv_FileHistoryInfo& file : fileList.files) listed = std::max<std::int64_t>(listed, file.version);
  return std::ranges::all_of(packList.packs, [&](const auto& pack) { return pack.dwEndVersion <= listed; });
}

kv_PatchPlan::kv_PatchPlan(kv_PackList packList, kv_FileList fileList, std::uint32_t localVersion)
    : packs(std::move(packList.packs)), fileVersion(fileList.version) {
  const std::int64_t local = localVersion, leftToPacks = std::max<std::int64_t>(local, packList.version);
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

bool kv_PatchPlan::begin(platform::IoError* error) const {
  for (const std::string& key : deletions) kv_InstalledFiles::Remove(key);
  return kv_InstalledFiles::SaveHistory(history, error);
}

std::uint64_t kv_PatchPlan::spaceNeeded() const {
  constexpr std::uint64_t RESERVE = 100 << 20, BLOCK = 8192;
  const auto inBlocks = [](std::uint32_t bytes) { return (bytes + BLOCK - 1) / BLOCK * BLOCK; };
  std::uint64_t needed = RESERVE;
  for (const kv_PackHistoryInfo& pack : packs) needed += inBlocks(std::uint32_t(pack.dwPackSize));
  for (const kv_FileHistoryInfo& file : files) needed += inBlocks(file.compressedSize);
  return needed;
}

std::string kv_PublishedName(const kv_PackHistoryInfo& pack) {
  return std::string(pack.szKey).append(kv_PackFactory::getCategoryPackExt()) + "._pk";
}

std::string kv_PublishedName(const kv_FileHistoryInfo& file) {
  return std::string(file.key).append(kv_PackFactory::getCategoryFileExt(file.category)) + "._gz";
}
