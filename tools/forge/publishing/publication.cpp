/*
 * Keeps the state of a server folder in memory while it writes packs and files into it. Both
 * addPack and addFile pass their files through note, which deflates them, completes their records
 * and raises the version; writeLists then puts down what has gathered. To extend an existing
 * folder, readLists must come first, or the new lists leave out what was there.
 */
#include "forge/publishing/publication.h"

#include <algorithm>

#include "files/pack_factory.h"
#include "files/patch_plan.h"
#include "forge/io.h"
#include "platform/deflate.h"

void Publication::readLists() {
  m_packs = readListOrThrow<kv_PackList>(m_folder + "/" + std::string(kv_PackFactory::packList()));
  const auto list = readListOrThrow<kv_FileList>(m_folder + "/" + std::string(kv_PackFactory::fileList()));
  for (const kv_FileHistoryInfo& record : list.files) m_records[record.key] = record;
  m_version = list.version;
}

void Publication::note(File& file, std::uint32_t version) {
  // Deflates in place, so a file may pass through here once. The size below is that of the
  // deflated bytes.
  if (file.record.patchMode != kv_EPatchMode::Delete && file.record.compressType == kv_ECompressType::DEFLATED)
    file.content = platform::deflate(file.content);
  file.record.version = version;
  file.record.compressedSize = std::uint32_t(file.content.size());
  m_records[file.record.key] = file.record;
  m_version = std::max(m_version, version);
}

void Publication::addPack(const std::string& key, int beginVersion, int endVersion, std::vector<File> files) {
  kv_PackFile pack{.header = {beginVersion, endVersion}};
  for (File& file : files) {
    note(file, std::uint32_t(endVersion));
    const kv_FileHistoryInfo& record = file.record;
    pack.chunks.push_back(
        {record.key, record.patchMode, record.category, record.compressType, record.fileType, file.content});
  }
  const std::string bytes = pack.write();
  m_packs.packs.push_back({.szKey = key,
                           .ePatchCategory = kv_EPatchCategory::COMMON,
                           .dwBeginVersion = beginVersion,
                           .dwEndVersion = endVersion,
                           .dwTotalCount = int(files.size()),
                           .dwPackSize = int(bytes.size())});
  // The name is taken from the list entry, which therefore has to be complete by now.
  writeOrThrow(m_folder + "/" + kv_PublishedName(m_packs.packs.back()), bytes);
  m_packs.version = std::max(m_packs.version, endVersion);
  // A pack without files still raises the version, which note has had no chance to do.
  m_version = std::max(m_version, std::uint32_t(endVersion));
}

void Publication::addFile(File file, std::uint32_t version) {
  note(file, version);
  const std::string path = m_folder + "/" + kv_PublishedName(file.record);
  if (file.record.patchMode == kv_EPatchMode::Delete) platform::removeFile(path);
  else writeOrThrow(path, file.content);
}

void Publication::writeLists() const {
  kv_FileList list{.version = m_version};
  // Deletions are listed too, since their records stay in the map.
  for (const auto& [key, record] : m_records) list.files.push_back(record);
  writeOrThrow(m_folder + "/" + std::string(kv_PackFactory::packList()), m_packs.write());
  writeOrThrow(m_folder + "/" + std::string(kv_PackFactory::fileList()), list.write());

  // Written after both lists, so a new version number doesn't show up before the lists that belong
  // to it.
  kv_ByteWriter version;
  version.u32(m_version);
  writeOrThrow(m_folder + "/" + kv_VERSION_FILE, version.bytes);
}
