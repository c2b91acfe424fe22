/*
 * Works out from the server's two lists what to fetch, delete and record. The constructor drops
 * the packs that the disk has already reached, leaves to the others what they cover and lists
 * newer files to be fetched singly. begin() saves the starting state if needed and then carries
 * out the deletions. The remaining methods read the finished plan without changing it.
 */
#include "files/patch_plan.h"

#include <algorithm>

#include "files/installed_files.h"
#include "files/pack_factory.h"
#include "files/path_helper.h"

static std::uint32_t newestIn(const kv_FileList& list) {
  std::uint32_t newest = list.version;
  for (const kv_FileHistoryInfo& file : list.files) newest = std::max(newest, file.version);
  return newest;
}

bool kv_PatchPlan::fitTogether(const kv_PackList& packList, const kv_FileList& fileList) {
  const std::int64_t listed = newestIn(fileList);
  return std::ranges::all_of(packList.packs, [&](const auto& pack) { return pack.dwEndVersion <= listed; });
}

// m_localVersion is computed from fileVersion, so the class has to declare fileVersion first.
kv_PatchPlan::kv_PatchPlan(kv_PackList packList, kv_FileList fileList)
    : packs(std::move(packList.packs)),
      fileVersion(newestIn(fileList)),
      m_localVersion(kv_InstalledFiles::WholeVersion(fileList.files, fileVersion)) {
  // With local version 5 and pack list version 8, packs that end at 6 to 8 stay, a file of version
  // 7 is left to them, and one of version 9 is fetched singly.
  const std::int64_t local = m_localVersion, leftToPacks = std::max<std::int64_t>(local, packList.version);
  std::erase_if(packs, [&](const kv_PackHistoryInfo& pack) { return pack.dwEndVersion <= local; });
  std::ranges::stable_sort(packs, {}, &kv_PackHistoryInfo::dwEndVersion);

  for (kv_FileHistoryInfo& file : fileList.files) {
    if (file.patchMode == kv_EPatchMode::Delete) {
      deletions.insert(qd_PathHelper::ToLower(file.key));
      continue;
    }
    if (file.version > leftToPacks) files.push_back(file);
    history.files.push_back(std::move(file));
  }
  // A key listed both as deleted and as present is kept.
  for (const kv_FileHistoryInfo& file : history.files) deletions.erase(qd_PathHelper::ToLower(file.key));
  std::ranges::reverse(files);
}

// A sound history stays until something new is installed: by it the right server's files are known to be missing after
// another one has had them deleted.
bool kv_PatchPlan::begin(platform::IoError* error) const {
  const bool isSound =
      m_localVersion == kv_InstalledFiles::LoadVersion() && kv_InstalledFiles::LoadHistory().error.empty();
  if (!isSound && !kv_InstalledFiles::SaveReached(m_localVersion, history, error)) return false;
  for (const std::string& key : deletions) kv_InstalledFiles::Remove(key);
  return true;
}

// Several packs may end at the same version, which is complete only after the last of them: with
// ends 6, 8, 8 only index 1 gives false. This relies on the sorting in the constructor.
bool kv_PatchPlan::completesVersion(std::size_t pack) const {
  return pack + 1 == packs.size() || packs[pack + 1].dwEndVersion != packs[pack].dwEndVersion;
}

std::uint64_t kv_PatchPlan::spaceNeeded() const {
  constexpr std::uint64_t RESERVE = 100 << 20, BLOCK = 8192;
  // Rounds up to whole blocks: 1 byte takes 8192, and 8193 bytes take 16384.
  const auto inBlocks = [](std::uint32_t bytes) { return (bytes + BLOCK - 1) / BLOCK * BLOCK; };
  std::uint64_t needed = RESERVE;
  for (const kv_PackHistoryInfo& pack : packs)  // each of its files begins a block of its own
    needed += inBlocks(std::uint32_t(pack.dwPackSize)) + BLOCK * std::uint32_t(pack.dwTotalCount);
  for (const kv_FileHistoryInfo& file : files) needed += inBlocks(file.compressedSize);
  return needed;
}

void kv_PatchPlan::makeRoom() const { kv_InstalledFiles::RemoveAllBut(history.files, m_localVersion); }

std::string kv_PublishedName(const kv_PackHistoryInfo& pack) {
  return std::string(pack.szKey).append(kv_PackFactory::getCategoryPackExt()) + "._pk";
}

// Goes by the file's own category, whereas a pack's name goes by the platform's.
std::string kv_PublishedName(const kv_FileHistoryInfo& file) {
  return std::string(file.key).append(kv_PackFactory::getCategoryFileExt(file.category)) + "._gz";
}
