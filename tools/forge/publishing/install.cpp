/*
 * Installs patches from the folder of a server and shows where content is then read from.
 * installPatches() makes a plan from the two published lists, reads and checks all downloads, and
 * only then starts to install, so a missing or mismatched one stops it before the first chunk.
 * printContent() opens keys under each access mode in turn. Most failures reach the caller as
 * exceptions with the path or the error's text.
 */
#include "forge/publishing/install.h"

#include <fmt/format.h>

#include <deque>
#include <pugixml.hpp>

#include "files/domain.h"
#include "files/installed_files.h"
#include "files/pack_factory.h"
#include "files/patch_plan.h"
#include "forge/io.h"
#include "forge/publishing/publish.h"

namespace {

// An empty text means that nothing is wrong, so the result of a mismatch() can be passed straight
// in.
void check(const std::string& file, const std::string& error) {
  if (!error.empty()) throw std::runtime_error(file + ": " + error);
}

void saveReached(std::uint32_t version, const kv_PatchPlan& plan) {
  platform::IoError error;
  if (!kv_InstalledFiles::SaveReached(version, plan.history, &error)) throw std::runtime_error(error.text);
}

void installOrThrow(const kv_PackFileChunk& chunk) {
  platform::IoError error;
  if (!kv_InstalledFiles::Install(chunk, &error)) throw std::runtime_error(error.text);
}

// The bytes must neither change nor move once the pack has been read from them, so a filled
// Download must not be copied or moved either.
struct Download {
  std::string bytes;
  kv_PackFile pack;  // views into the bytes
};

std::deque<Download> readPacks(const std::string& server, const kv_PatchPlan& plan) {
  // A deque leaves its elements where they are when it grows; a vector could move them and break
  // the views.
  std::deque<Download> downloads;
  for (const kv_PackHistoryInfo& listed : plan.packs) {
    const std::string path = server + "/" + kv_PublishedName(listed);
    // The bytes are put in their final place first, and the pack is read from there.
    Download& download = downloads.emplace_back(Download{readOrThrow(path)});
    download.pack = kv_PackFile::read(download.bytes);
    check(path, download.pack.mismatch(listed, download.bytes.size()));
  }
  return downloads;
}

std::vector<std::string> readFiles(const std::string& server, const kv_PatchPlan& plan) {
  std::vector<std::string> contents;
  for (const kv_FileHistoryInfo& file : plan.files) {
    const std::string path = server + "/" + kv_PublishedName(file);
    // Contents are kept in the order of the plan's files, as the installation pairs them by index.
    check(path, file.mismatch(contents.emplace_back(readOrThrow(path)).size()));
  }
  return contents;
}

}  // namespace

void installPatches(const std::string& server) {
  auto packs = readListOrThrow<kv_PackList>(server + "/" + std::string(kv_PackFactory::packList()));
  auto files = readListOrThrow<kv_FileList>(server + "/" + std::string(kv_PackFactory::fileList()));
  const kv_PatchPlan plan(std::move(packs), std::move(files));
  const auto downloads = readPacks(server, plan);
  const auto contents = readFiles(server, plan);

  if (platform::IoError error; !plan.begin(&error)) throw std::runtime_error(error.text);
  for (std::size_t i = 0; i < downloads.size(); ++i) {
    for (const auto& chunk : downloads[i].pack.chunks) installOrThrow(chunk);
    // A version is recorded only after every chunk of the pack that completes it is in place. If a
    // later pack fails, the record still tells how far the installation came.
    if (plan.completesVersion(i)) saveReached(std::uint32_t(plan.packs[i].dwEndVersion), plan);
  }
  for (std::size_t i = 0; i < contents.size(); ++i)
    installOrThrow({.m_Key = plan.files[i].key, .content = contents[i]});
  // Single files are recorded together, after the last of them.
  if (!plan.files.empty()) saveReached(plan.fileVersion, plan);
}

namespace {

std::string kindOf(const kv_Content& content) {
  if (content.xml) return fmt::format("XML <{}>", content.xml->document_element().name());
  if (content.csv) return fmt::format("table, {} rows", content.csv->GetRowCount());
  return content.bytes ? fmt::format("{} bytes", content.bytes->size()) : "nothing";
}

}  // namespace

void printContent(const std::string& contentFolder, std::set<std::string> keys) {
  if (!platform::fileExists(contentFolder)) throw std::runtime_error(contentFolder + ": there is no such folder");
  const kv_FileHistory history = kv_InstalledFiles::LoadHistory();
  // A history that cannot be read is reported but does not end the listing.
  if (!history.error.empty()) fmt::print(stderr, "forge: no list of installed files: {}\n", history.error);
  // With no keys given, those of the folder and of the history are joined; the set drops what is
  // in both and sorts the rest.
  if (keys.empty()) {
    for (const auto& [key, path] : filesIn(contentFolder)) keys.insert(key);
    for (const auto& file : history.files) keys.insert(file.key);
  }

  kv_DOMAIN::SetFolders(contentFolder, "");
  kv_PackFactory& pack = kv_PackFactory::INST();
  // The folders and the history must be set before the first key is opened.
  pack.Reset(history.files);
  for (const char* mode : {"ONLY_ACCESS_FILE", "ONLY_ACCESS_PATCH", "ACCESS_PATCH_TO_FILE", "ACCESS_FILE_TO_PATCH"}) {
    // The mode belongs to the factory, not to a call, so the last one stays set after the loop.
    pack.setMode(mode);
    fmt::print("{}\n", mode);
    for (const std::string& key : keys) {
      const kv_Content content = pack.OpenFile(key);
      const std::string path = pack.GetNativePath(key);
      // This is the size of the file at the path, not of the parsed content. It is shown as 0
      // where it cannot be had, and as "-" where the key gave no content.
      const auto size = platform::fileSize(path);
      fmt::print("  {:28} {:18} {:>6}  {}\n", key, kindOf(content), content ? std::to_string(size.value_or(0)) : "-",
                 path);
    }
  }
}
