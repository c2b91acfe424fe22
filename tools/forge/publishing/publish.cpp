/*
 * Publishes a content folder by comparing digests. publishContent hashes what filesIn finds and
 * compares that with the record of the last run. Without a record, publishAll spreads the files
 * over packs; otherwise publishChanges adds the differences as single files of one new version.
 * Both go through fileOf, which settles the form, compression and type of a file.
 */
#include "forge/publishing/publish.h"

#include <algorithm>
#include <filesystem>
#include <sstream>

#include "files/pack_factory.h"
#include "files/path_helper.h"
#include "forge/io.h"
#include "forge/publishing/binary_form.h"
#include "forge/publishing/publication.h"

namespace {

constexpr std::size_t PACKS = 4;
constexpr char RECORD[] = "/published.txt";  // a line for each file: the digest of its content, a blank, its key

using Contents = std::map<std::string, std::string>;
using Digests = std::map<std::string, std::size_t>;

bool comesAlone(std::string_view key) {
  return key.starts_with("const/") || key.starts_with("l10n/") || key.starts_with("media/launcher/");
}

// It opens as it does from a folder. Pictures are stored, which the slideshow relies on.
Publication::File fileOf(const std::string& key, std::string content, int mode) {
  constexpr std::string_view DENSE[] = {".png", ".jpg", ".mp3", ".flv"};
  const bool isDense = std::ranges::any_of(DENSE, [&](std::string_view ending) { return key.ends_with(ending); });
  // An empty result means that the key has no binary form; then the content goes out as it is,
  // with the type of its ending.
  std::string binary = binaryForm(key, content);
  const int type = binary.empty() ? kv_PackFactory::kindByEnding(key).fileType : int(kv_EPatchFileType::XMLBIN);
  return {{.key = key,
           .patchMode = mode,
           .compressType = std::uint16_t(isDense ? kv_ECompressType::STORED : kv_ECompressType::DEFLATED),
           .fileType = std::uint16_t(type)},
          binary.empty() ? std::move(content) : std::move(binary)};
}

void publishAll(Publication& publication, Contents contents) {
  std::vector<Publication::File> packs[PACKS];
  // The total starts at 1 so that the share below stays under PACKS, and nothing is divided by
  // zero.
  std::size_t total = 1, packed = 0;
  for (const auto& [key, content] : contents) total += content.size();
  for (auto& [key, content] : contents) {
    // The bytes before a file choose its pack. Four files of 100 bytes give a total of 401 and the
    // packs 0, 400/401 = 0, 800/401 = 1 and 1200/401 = 2. Files that come alone count as well, so
    // a pack may be small or empty. The size has to be read before the content is moved away.
    const std::size_t pack = std::exchange(packed, packed + content.size()) * PACKS / total;
    Publication::File file = fileOf(key, std::move(content), kv_EPatchMode::Add);
    // Packs end at the versions 1 to 4, so single files get 5, above them.
    if (comesAlone(key)) publication.addFile(std::move(file), PACKS + 1);
    else packs[pack].push_back(std::move(file));
  }
  for (int version = 0; auto& files : packs) {
    publication.addPack(fmt::format("pack_{}_{}", version, version + 1), version, version + 1, std::move(files));
    ++version;
  }
}

void publishChanges(Publication& publication, const Contents& contents, const Digests& now, const Digests& before) {
  // Has to come before version() is asked, which would otherwise still be 0.
  publication.readLists();
  const std::uint32_t version = publication.version() + 1;
  for (const auto& [key, digest] : now) {
    const auto known = before.find(key);
    const int mode = known == before.end() ? kv_EPatchMode::Add : kv_EPatchMode::Edit;
    if (known == before.end() || known->second != digest)
      publication.addFile(fileOf(key, contents.at(key), mode), version);
  }
  // What the record knows and the folder no longer has is published as a deletion.
  for (const auto& [key, digest] : before)
    if (!now.contains(key)) publication.addFile(fileOf(key, "", kv_EPatchMode::Delete), version);
}

Digests readRecord(const std::string& path) {
  Digests digests;
  std::istringstream lines(platform::readFile(path).value_or(""));
  std::size_t digest = 0;
  // The digest stands first because a key may contain blanks: after one skipped blank, the rest of
  // the line is the key. Reading ends at the first line that doesn't begin with a number.
  for (std::string key; lines >> digest && std::getline(lines.ignore(), key);) digests[key] = digest;
  return digests;
}

void writeRecord(const std::string& path, const Digests& digests) {
  std::string lines;
  for (const auto& [key, digest] : digests) lines += fmt::format("{} {}\n", digest, key);
  writeOrThrow(path, lines);
}

}  // namespace

std::map<std::string, std::string> filesIn(const std::string& folder) {
  std::map<std::string, std::string> paths;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
    if (entry.is_regular_file())
      paths[qd_PathHelper::ConvPathFormat(entry.path().lexically_relative(folder).string())] = entry.path().string();
  return paths;
}

// The record is written last: what was broken off is published again.
void publishContent(const std::string& content, const std::string& server) {
  Contents contents;
  Digests now;
  // Fills both maps in one go, so each digest has its content under the same key.
  for (const auto& [key, path] : filesIn(content))
    if (!key.starts_with("install/")) now[key] = std::hash<std::string>()(contents[key] = readOrThrow(path));
  const Digests before = readRecord(server + RECORD);
  if (now == before) return;

  Publication publication(server);
  if (before.empty()) publishAll(publication, std::move(contents));
  else publishChanges(publication, contents, now, before);
  publication.writeLists();
  writeRecord(server + RECORD, now);
}
