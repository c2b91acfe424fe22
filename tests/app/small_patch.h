#pragma once

#include <fmt/format.h>

#include <map>
#include <string>

#include "forge/io.h"
#include "forge/publishing/publication.h"
#include "forge/publishing/publish.h"
#include "fresh_folder.h"

// A patch server's folder of made-up files: three packs, "p1" to "p3", that lead to the versions 1 to 3, and three
// single files of version 4, which are fetched from "Single/2" down to "Single/0".
class SmallPatch {
 public:
  static constexpr std::uint32_t VERSION = 4;
  using Files = std::map<std::string, std::string>;  // the contents, by their names in the client's patch folder

  explicit SmallPatch(int filesAPack = 3) {
    Publication publication(folder());
    for (int version = 1; version <= 3; ++version) {
      std::vector<Publication::File> files;
      for (int i = 0; i < filesAPack; ++i) files.push_back(make(fmt::format("p{}/{}", version, i), version));
      publication.addPack(fmt::format("p{}", version), version - 1, version, std::move(files));
    }
    for (int i = 0; i < 3; ++i) publication.addFile(make(fmt::format("Single/{}", i), VERSION), VERSION);
    publication.writeLists();
  }

  const std::string& folder() const { return m_folder.path(); }

  // What is installed once the client has reached that version.
  Files upTo(std::uint32_t version) const {
    Files files;
    for (std::uint32_t reached = 1; reached <= version; ++reached) files.merge(Files(m_files.at(reached)));
    return files;
  }

  // All that a storage holds in its patch folder, but the version and the history.
  static Files installedIn(const std::string& storage) {
    Files files;
    if (!platform::fileExists(storage + "/sample")) return files;
    for (const auto& [name, path] : filesIn(storage + "/sample"))
      if (name != "version.dat" && name != "filehistory.lst._gz") files[name] = readOrThrow(path);
    return files;
  }

 private:
  Publication::File make(const std::string& key, std::uint32_t version) {
    const std::string content = key + std::string(300, '.');
    m_files[version][char(std::tolower(key[0])) + key.substr(1) + "._gz"] = content;
    return {{.key = key, .patchMode = kv_EPatchMode::Add}, content};
  }

  FreshFolder m_folder;
  std::map<std::uint32_t, Files> m_files;
};
