#include "files/installed_files.h"

#include "files/path_helper.h"
#include "platform/files.h"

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

kv_FileHistory LoadHistory() {
  platform::IoError error;
  const auto bytes = platform::readFile(pathOf("filehistory.lst"), &error);
  return bytes ? kv_FileHistory::read(*bytes) : kv_FileHistory{.error = error.text};
}

bool SaveHistory(const kv_FileHistory& history, platform::IoError* error) {
  return platform::writeFile(pathOf("filehistory.lst"), history.write(), error);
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

}  // namespace kv_InstalledFiles
