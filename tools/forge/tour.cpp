/*
 * Tests the installing of patches from end to end. It forges and installs a sample, then offers a
 * freshly damaged copy of the server's folder for each entry of DAMAGES. Each must make
 * installPatches throw and leave the storage byte for byte as it was. At last the sound patches
 * are installed again and must give the same files as the first time.
 */
#include "forge/tour.h"

#include <fmt/format.h>

#include <filesystem>
#include <functional>
#include <map>
#include <set>

#include "files/pack_factory.h"
#include "files/patch_records.h"
#include "forge/format.h"
#include "forge/install.h"
#include "forge/io.h"
#include "fresh_folder.h"
#include "platform/deflate.h"

namespace fs = std::filesystem;

namespace {

// Path and bytes of each regular file, so comparing two results shows added, removed and changed
// files, but not empty folders.
std::map<std::string, std::string> contents(const std::string& folder) {
  std::map<std::string, std::string> files;
  for (const auto& entry : fs::recursive_directory_iterator(folder))
    if (entry.is_regular_file()) files[entry.path().string()] = readOrThrow(entry.path().string());
  return files;
}

void change(const std::string& path, const std::function<void(std::string&)>& damage) {
  std::string bytes = readOrThrow(path);
  damage(bytes);
  writeOrThrow(path, bytes);
}

// Damages the content of a list but writes it in its proper form again, so that the bad entry
// itself is tested and not the parsing. The caller must name List, as it can't be deduced from a
// lambda.
template <class List>
std::function<void(std::string&)> changeList(void (*damage)(List&)) {
  return [damage](std::string& bytes) {
    List list = List::read(bytes);
    damage(list);
    bytes = list.write();
  };
}

struct Damage {
  const char* what;
  // Relative to the server's folder.
  std::string file;
  std::function<void(std::string&)> damage;
};

// These must stay above DAMAGES, which copies them when the program starts.
const std::string PACK = "pack_1_2._pk", PACKS(kv_PackFactory::packList()), FILES(kv_PackFactory::fileList());
const Damage DAMAGES[] = {
    {"a list of files that is no deflated data", FILES, [](auto& bytes) { bytes = "<html>404</html>"; }},
    {"a list of packs that ends early", PACKS,
     [](auto& bytes) { bytes = platform::deflate(platform::inflate(bytes).value().substr(0, 40)); }},
    {"a list of files with a count that cannot be", FILES,
     [](auto& bytes) {
       // Four bytes replace four, so all that follows keeps its place. Read as little-endian they
       // are 2147483647.
       bytes = platform::deflate(platform::inflate(bytes).value().replace(4, 4, "\xFF\xFF\xFF\x7F"));
     }},
    {"a key that leads out of the folder", FILES,
     changeList<kv_FileList>([](auto& list) { list.files[0].key = "../../.profile"; })},
    {"a key that would replace the history", FILES,
     changeList<kv_FileList>([](auto& list) { list.files[0].key = "\\FileHistory.lst"; })},
    {"a pack that was cut short", PACK, [](auto& bytes) { bytes.resize(bytes.size() - 1); }},
    {"a pack with bytes behind its end", PACK, [](auto& bytes) { bytes += '\0'; }},
    {"a pack of other versions", PACK, [](auto& bytes) { ++bytes[24]; }},
    {"a file that was cut short", "media/news.xml._gz", [](auto& bytes) { bytes.resize(bytes.size() / 2); }},
    {"a list that names a pack which is not there", PACKS,
     changeList<kv_PackList>([](auto& list) { list.packs[0].szKey = "pack_x"; })},
};

}  // namespace

bool tour(const std::string& sample) {
  // Declared first, so that the folder outlives all that works in it.
  const FreshFolder own;
  const std::string& folder = own.path();
  const std::string server = folder + "/patch", storage = folder + "/storage", broken = folder + "/broken";
  platform::setStorageFolder(storage);
  forgeFolder(sample, folder);
  installPatches(server);
  std::set<std::string> published;
  for (const auto& file : kv_FileList::read(readOrThrow(server + "/" + FILES)).files) published.insert(file.key);
  printContent(folder + "/asset", published);

  bool sound = true;
  // Taken with version.dat for the last comparison; the second snapshot, without it, is what the
  // damaged patches must leave.
  const auto installed = contents(storage);
  fs::remove(storage + "/version.dat");  // so that everything would be installed again
  const auto before = contents(storage);
  for (const auto& [what, file, damage] : DAMAGES) {
    // A new copy each time, so that one damage doesn't add to the next.
    fs::remove_all(broken);
    fs::copy(server, broken, fs::copy_options::recursive);
    change(broken + "/" + file, damage);
    // Stays so if nothing is thrown, which counts as a failure.
    std::string message = "INSTALLED";
    try {
      installPatches(broken);
    } catch (const std::exception& error) {
      message = error.what();
    }
    const bool untouched = contents(storage) == before;
    // One failure is remembered, yet the loop goes on and prints every case.
    sound = sound && untouched && message != "INSTALLED";
    fmt::print("{}\n  {}\n  installed files {}\n", what, message, untouched ? "as they were" : "CHANGED");
  }
  // version.dat is still missing here, so this must bring it back too.
  installPatches(server);
  const bool same = contents(storage) == installed;
  fmt::print("the sound ones once more\n  installed files {}\n", same ? "as the first time" : "DIFFERENT");
  return sound && same;
}
