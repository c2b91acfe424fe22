/*
 * Brings the installed files up to what a patch folder publishes, and prints how keys open in each
 * access mode. installPatches first reads and checks lists, packs and single files in memory, and
 * only then writes: deletions, the history, the packs from old to new, the single files. The
 * version is saved after each pack and once more at the end, so a run that breaks off leaves the
 * version of the last finished step and the next run goes on from there.
 */
#include "forge/install.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>
#include <pugixml.hpp>

#include "files/domain.h"
#include "files/installed_files.h"
#include "files/pack_factory.h"
#include "files/path_helper.h"
#include "forge/io.h"
#include "forge/published_name.h"

namespace {

// The readers report trouble as a text, empty when there is none; this adds the file's name and
// throws.
void check(const std::string& file, const std::string& error) {
  if (!error.empty()) throw std::runtime_error(file + ": " + error);
}

template <class List>
List readList(const std::string& path) {
  List list = List::read(readOrThrow(path));
  check(path, list.error);
  return list;
}

void saveVersion(std::uint32_t version) {
  platform::IoError error;
  if (!kv_InstalledFiles::SaveVersion(version, &error)) throw std::runtime_error(error.text);
}

void installOrThrow(const kv_PackFileChunk& chunk) {
  platform::IoError error;
  if (!kv_InstalledFiles::Install(chunk, &error)) throw std::runtime_error(error.text);
}

// The bytes stay beside the pack that was read from them until its chunks are installed.
struct Download {
  std::string bytes;
  kv_PackFile pack;
};

// Those that the installed version lacks, the oldest first.
std::vector<Download> readPacks(const std::string& server, kv_PackList list, std::uint32_t installed) {
  // Oldest first, so that a file found in several packs ends up as the newest one has it.
  std::ranges::stable_sort(list.packs, {}, &kv_PackHistoryInfo::dwEndVersion);
  std::vector<Download> downloads;
  for (const kv_PackHistoryInfo& listed : list.packs) {
    // With version 5 installed, packs that end at 3 or 5 are passed over and one that ends at 8 is
    // read.
    if (std::uint32_t(listed.dwEndVersion) <= installed) continue;
    const std::string path = server + "/" + publishedName(listed);
    Download& download = downloads.emplace_back(Download{readOrThrow(path)});
    download.pack = kv_PackFile::read(download.bytes);
    check(path, download.pack.error);
    // A pack can be well formed and still not be the one listed, so it is also held against its
    // row and its size.
    check(path, download.pack.mismatch(listed, download.bytes.size()));
  }
  return downloads;
}

// The files that come alone, by their keys: those newer than the packs.
std::map<std::string, std::string> readFiles(const std::string& server, const kv_FileList& list,
                                             std::uint32_t installed) {
  std::map<std::string, std::string> contents;
  for (const kv_FileHistoryInfo& file : list.files) {
    if (file.patchMode == kv_EPatchMode::Delete || file.version <= installed) continue;
    const std::string path = server + "/" + publishedName(file), &content = contents[file.key] = readOrThrow(path);
    // The content is kept just as it was published, so its length is compared with the compressed
    // size.
    if (content.size() != file.compressedSize)
      check(path, fmt::format("it has {} bytes where the list says {}", content.size(), file.compressedSize));
  }
  return contents;
}

}  // namespace

void installPatches(const std::string& server) {
  const auto packs = readList<kv_PackList>(server + "/" + std::string(kv_PackFactory::packList()));
  auto files = readList<kv_FileList>(server + "/" + std::string(kv_PackFactory::fileList()));
  const std::uint32_t installed = kv_InstalledFiles::LoadVersion();
  const auto downloads = readPacks(server, packs, installed);
  // Single files start above both versions: with 5 installed and packs up to 8, a file of version
  // 8 is left to the packs and one of version 9 is read.
  const auto single = readFiles(server, files, std::max(installed, std::uint32_t(packs.version)));

  // The history goes before the versions: whoever finds the newest version installed relies on it.
  for (const auto& file : files.files)
    if (file.patchMode == kv_EPatchMode::Delete) installOrThrow({.m_Key = file.key, .m_ePatchMode = file.patchMode});
  // Deleted files have been dealt with by now and must not stand in the history as installed.
  std::erase_if(files.files, [](const auto& file) { return file.patchMode == kv_EPatchMode::Delete; });
  platform::IoError error;
  if (!kv_InstalledFiles::SaveHistory({.files = files.files}, &error)) throw std::runtime_error(error.text);

  for (const Download& download : downloads) {
    for (const auto& chunk : download.pack.chunks) installOrThrow(chunk);
    // Saved only once all chunks of the pack are in; if the next pack fails, a new run skips this
    // one.
    saveVersion(std::uint32_t(download.pack.header.dwEndVersion));
  }
  for (const auto& [key, content] : single) installOrThrow({.m_Key = key, .content = content});
  // Last of all, since an earlier save would make a new run skip single files that were not yet
  // installed.
  saveVersion(files.version);
}

namespace {

void collect(const std::string& folder, const std::string& prefix, std::set<std::string>& keys) {
  // The prefix grows with each folder, so a key is the path below the top folder and not the one
  // on disk.
  for (const auto& [name, isFolder] : platform::listFolder(folder))
    if (isFolder) collect(folder + "/" + name, prefix + name + "/", keys);
    else keys.insert(qd_PathHelper::ConvPathFormat(prefix + name));
}

std::string kindOf(const kv_Content& content) {
  if (content.xml) return fmt::format("XML <{}>", content.xml->document_element().name());
  if (content.csv) return fmt::format("table, {} rows", content.csv->GetRowCount());
  return content.bytes ? fmt::format("{} bytes", content.bytes->size()) : "nothing";
}

}  // namespace

void printContent(const std::string& contentFolder, std::set<std::string> keys) {
  if (!platform::fileExists(contentFolder)) throw std::runtime_error(contentFolder + ": there is no such folder");
  const kv_FileHistory history = kv_InstalledFiles::LoadHistory();
  // Not fatal: the listing goes on with whatever the history holds.
  if (!history.error.empty()) fmt::print(stderr, "forge: no list of installed files: {}\n", history.error);
  // Without given keys, those of the folder and of the history are joined; the set keeps a key
  // found in both once.
  if (keys.empty()) {
    collect(contentFolder, "", keys);
    for (const auto& file : history.files) keys.insert(file.key);
  }

  kv_DOMAIN::SetFolders(contentFolder, "");
  kv_PackFactory& pack = kv_PackFactory::INST();
  pack.Reset(history.files);
  for (const char* mode : {"ONLY_ACCESS_FILE", "ONLY_ACCESS_PATCH", "ACCESS_PATCH_TO_FILE", "ACCESS_FILE_TO_PATCH"}) {
    pack.setMode(mode);
    fmt::print("{}\n", mode);
    for (const std::string& key : keys) {
      const kv_Content content = pack.OpenFile(key);
      const std::string path = pack.GetNativePath(key);
      const auto size = platform::fileSize(path);
      // A key that did not open shows "-"; one that opened but whose file has no known size shows
      // 0.
      fmt::print("  {:28} {:18} {:>6}  {}\n", key, kindOf(content), content ? std::to_string(size.value_or(0)) : "-",
                 path);
    }
  }
}
