/*
 * Turns a key into a place on disk, and the bytes found there into content. The mode decides in
 * resolve() whether patchFile(), folderFile() or both are asked; each gives a path, a kind and
 * whether the file exists. OpenFile() reads and decodes at once, OpenFileAsync() hands path and
 * kind to kv_LoaderManager. The kind of an installed file comes from the records that Reset()
 * takes in, that of other files from their ending, so Reset() has to run before installed files
 * are opened.
 */
#include "files/pack_factory.h"

#include <algorithm>
#include <filesystem>
#include <iterator>
#include <pugixml.hpp>

#include "base/debugger.h"
#include "files/domain.h"
#include "files/loader_manager.h"
#include "files/path_helper.h"
#include "objects/result.h"
#include "platform/files.h"
#include "platform/system/facts.h"

namespace {

// The index is the number of the mode: "ACCESS_PATCH_TO_FILE" stands at 3, as in the enum. The
// empty entry fills the unused 0, and setMode() searches from the one after it, so an empty name
// is refused.
constexpr std::string_view MODES[] = {"", "ONLY_ACCESS_FILE", "ONLY_ACCESS_PATCH", "ACCESS_PATCH_TO_FILE",
                                      "ACCESS_FILE_TO_PATCH"};

void report(const std::string& path, const std::string& message) {
  kv_Debugger::FatalPrint(kv_BugReportCategory::Crash, "failed to decompress stream \r\n" + path + ": " + message);
}

}  // namespace

kv_PackFactory& kv_PackFactory::INST() {
  static kv_PackFactory& instance = *new kv_PackFactory;
  return instance;
}

bool kv_PackFactory::setMode(std::string_view name) {
  const auto found = std::find(std::next(std::begin(MODES)), std::end(MODES), name);
  if (found == std::end(MODES)) return false;
  m_mode = int(found - std::begin(MODES));
  return true;
}

void kv_PackFactory::Reset(std::vector<kv_FileHistoryInfo> installed) {
  m_records.clear();
  m_records.reserve(installed.size());
  // If a key is listed twice, the later entry wins.
  for (kv_FileHistoryInfo& file : installed) m_records.insert_or_assign(file.key, std::move(file));
  m_installed.forget();
  kv_DOMAIN::Refresh();
}

bool kv_PackFactory::hasPatchInfo(std::string_view key) const {
  const auto found = m_records.find(std::string(key));
  // A record of a deletion counts as no record.
  return found != m_records.end() && found->second.patchMode != kv_EPatchMode::Delete;
}

std::string kv_PackFactory::GetNativePath(std::string_view key) {
  return resolve(qd_PathHelper::ConvPathFormat(key)).path;
}

bool kv_PackFactory::IsExistFile(std::string_view key) { return resolve(qd_PathHelper::ConvPathFormat(key)).exists; }

int kv_PackFactory::GetPatchFileType(std::string_view key) {
  const Place place = IsValidResource(key) ? resolve(qd_PathHelper::ConvPathFormat(key)) : Place();
  return place.exists ? place.kind.fileType : int(kv_EPatchFileType::NONE);
}

kv_Content kv_PackFactory::OpenFile(std::string_view key) {
  const Place place = IsValidResource(key) ? resolve(qd_PathHelper::ConvPathFormat(key)) : Place();
  if (!place.exists) return {};
  auto bytes = platform::readFile(place.path);
  if (!bytes) return {};
  std::string message;
  kv_Content content = kv_Decode(std::move(*bytes), place.kind, message);
  if (!message.empty()) report(place.path, message);
  return content;
}

void kv_PackFactory::OpenFileAsync(std::string_view key, kv_Call<int, const kv_Content&> answer) {
  if (!IsValidResource(key)) return answer(kv_E_FAIL, {});
  const Place place = resolve(qd_PathHelper::ConvPathFormat(key));
  const auto loaded = [path = place.path, answer = std::move(answer)](kv_Loaded& loaded) {
    if (!loaded.message.empty()) report(path, loaded.message);
    // The error id is passed on with its sign turned: 5 reaches the caller as -5. Bytes that were
    // read but gave no content end in kv_E_FAIL.
    if (loaded.error.id != 0) return answer(-loaded.error.id, {});
    answer(loaded.content ? kv_S_OK : kv_E_FAIL, loaded.content);
  };
  // Without a path the loader finds nothing, and does not search the disk for what is known to be missing.
  const bool isMissing = !place.exists && !qd_PathHelper::IsRemotePath(place.path);
  kv_LoaderManager::INST().Load(isMissing ? "" : place.path, place.kind, loaded);
}

kv_Content kv_PackFactory::CopySource(const kv_Content& source) {
  if (source.bytes) return {.bytes = std::make_shared<const std::string>(*source.bytes)};
  if (!source.xml) return {};
  const auto copy = std::make_shared<pugi::xml_document>();
  copy->reset(*source.xml);
  return {.xml = copy};
}

kv_ContentKind kv_PackFactory::kindByEnding(std::string_view path) {
  if (IS_XML(path)) return {.fileType = kv_EPatchFileType::XML};
  if (IS_CSV(path)) return {.fileType = kv_EPatchFileType::CSV};
  return {};
}

kv_PackFactory::Place kv_PackFactory::resolve(std::string key) {
  // A web address keeps exists = false: OpenFile() therefore gives nothing for it, while
  // OpenFileAsync() looks at the path and has it loaded.
  if (qd_PathHelper::IsRemotePath(key)) return {key, kindByEnding(key)};
  // A search for "./" also finds "../". The key in the example becomes "media/a.png", and only in
  // this plain form is it looked up.
  if (key.find("//") != key.npos || key.find("./") != key.npos)  // a detour, as in "media/ui/../a.png"
    key = std::filesystem::path(key).lexically_normal().string();
  switch (m_mode) {
    case ONLY_ACCESS_FILE:
      return folderFile(key);
    case ONLY_ACCESS_PATCH:
      return patchFile(key);
    case ACCESS_PATCH_TO_FILE: {
      // Nobody knows how an installed file without a record is stored, so it does not hide a good one.
      Place installed = patchFile(key);
      if (installed.exists && m_records.contains(key)) return installed;
      Place file = folderFile(key);
      // An installed file without a record gives way to one in the folders and is used only if
      // there is none. If neither exists, the folder's path comes back with exists = false.
      return installed.exists && !file.exists ? installed : file;
    }
    case ACCESS_FILE_TO_PATCH: {
      Place file = folderFile(key);
      return file.exists ? file : patchFile(key);
    }
    default:
      return {};
  }
}

kv_PackFactory::Place kv_PackFactory::patchFile(const std::string& key) {
  // The index is built at first use and again when KEY_PATH() has changed, or keys would be sought
  // in the former folder.
  if (m_installed.root().empty() || m_keyPath != kv_DefPatch::KEY_PATH()) {
    m_keyPath = kv_DefPatch::KEY_PATH();
    m_installed = kv_FolderIndex(qd_PathHelper::GetPatchLocalPath("", ""));
  }
  // Installed files have an ending added: "media/a.png" is sought as "media/a.png._gz", while
  // m_records is searched by the bare key.
  const std::string* found = m_installed.find(key + "._gz");
  if (!found) return {.path = qd_PathHelper::GetPatchLocalPath(key, "._gz")};
  Place place{.path = *found, .exists = true};
  if (const auto record = m_records.find(key); record != m_records.end())
    place.kind = {record->second.compressType, record->second.fileType};
  return place;
}

kv_PackFactory::Place kv_PackFactory::folderFile(const std::string& key) {
  if (const std::string* found = kv_DOMAIN::FindFile(key)) return {*found, kindByEnding(key), true};
  const std::string path = kv_DOMAIN::CONV(key);
  const bool isPath = path == key;  // an absolute one, or there are no folders yet
  // The disk is asked only if CONV() left the key as it was; for other keys the failed FindFile()
  // above settles it.
  return {path, kindByEnding(key), isPath && platform::fileExists(path)};
}

namespace {

struct CategoryNames {
  std::string_view packList, fileList, packExt, fileExt;
};
// The category is the index, so a new row has to match its number in kv_EPatchCategory.
constexpr CategoryNames CATEGORY_NAMES[] = {
    {"packlist.lst._gz", "patchfiles.lst._gz", "", ""},
    {"packlist.lst._gz", "patchfiles.lst._gz", "", ""},
    {"packlist_and.lst._gz", "patchfiles_and.lst._gz", ".pand", ".iand"},
    {"packlist_ios.lst._gz", "patchfiles_ios.lst._gz", ".pios", ".iios"},
};
// A category outside the table, also a negative one, gets the names of the first row.
const CategoryNames& namesOf(int category) {
  return CATEGORY_NAMES[category >= 0 && category < int(std::size(CATEGORY_NAMES)) ? category : 0];
}

}  // namespace

int kv_PackFactory::category() {
  return platform::facts().runtimeVersion.starts_with("AND") ? kv_EPatchCategory::AND : kv_EPatchCategory::PC;
}
std::string_view kv_PackFactory::packList() { return namesOf(category()).packList; }
std::string_view kv_PackFactory::fileList() { return namesOf(category()).fileList; }
std::string_view kv_PackFactory::getCategoryPackExt() { return namesOf(category()).packExt; }
// Takes the category from the caller, since a listed file carries its own; the three functions
// above use that of the platform.
std::string_view kv_PackFactory::getCategoryFileExt(int category) { return namesOf(category).fileExt; }
