#include <fmt/format.h>

#include <algorithm>
#include <map>
#include <pugixml.hpp>
#include <stdexcept>

#include "files/pack_factory.h"
#include "files/patch_records.h"
#include "forge/format.h"
#include "forge/io.h"
#include "forge/published_name.h"
#include "platform/deflate.h"

namespace {

// A value by the name that its enumeration gives it.
template <class Names>
int valueOf(pugi::xml_attribute attribute, Names names, int otherwise) {
  // A missing attribute takes the default, but a name that is present and unknown throws, so a
  // misspelt mode can't pass for Add.
  if (!attribute) return otherwise;
  // Finds names of the values 0 to 15 only; an enumeration that grows beyond that needs a higher
  // limit here.
  for (int value = 0; value < 16; ++value)
    if (names(value) == attribute.value()) return value;
  throw std::runtime_error(fmt::format("{}=\"{}\" is unknown", attribute.name(), attribute.value()));
}

// The case of the letters counts: "a.png" is an IMAGE, "a.PNG" is NONE. A type attribute on the
// element wins over this.
int typeByEnding(std::string_view key) {
  if (key.ends_with(".xml")) return kv_EPatchFileType::XML;
  if (key.ends_with(".csv")) return kv_EPatchFileType::CSV;
  return key.ends_with(".png") || key.ends_with(".jpg") ? kv_EPatchFileType::IMAGE : kv_EPatchFileType::NONE;
}

// A published file: its record, and its bytes as they are downloaded and installed.
struct Published {
  kv_FileHistoryInfo record;
  std::string content;
};

Published publish(pugi::xml_node file, const std::string& folder, std::uint32_t version) {
  Published made;
  made.record = {
      .key = file.attribute("key").value(),
      .version = version,
      .patchMode = valueOf(file.attribute("mode"), kv_EPatchMode::toString, kv_EPatchMode::Add),
      .category = valueOf(file.attribute("category"), kv_EPatchCategory::toString, kv_EPatchCategory::COMMON),
      .compressType = file.attribute("deflate").as_bool(),
      .fileType = std::uint16_t(
          valueOf(file.attribute("type"), kv_EPatchFileType::toString, typeByEnding(file.attribute("key").value())))};
  // A deletion needs no source file: its content stays empty and its compressedSize is not set
  // here.
  if (made.record.patchMode == kv_EPatchMode::Delete) return made;
  made.content = readOrThrow(folder + "/" + made.record.key);
  if (made.record.compressType == kv_ECompressType::DEFLATED) made.content = platform::deflate(made.content);
  // Taken after deflating, so for a deflated file this is the size of the deflated bytes, not of
  // the source.
  made.record.compressedSize = std::uint32_t(made.content.size());
  return made;
}

kv_PackFileChunk chunkOf(const Published& file) {
  return {file.record.key,          file.record.patchMode, file.record.category,
          file.record.compressType, file.record.fileType,  file.content};
}

}  // namespace

void forgePatch(const std::string& source, const std::string& folder) {
  const pugi::xml_document document = readXmlOrThrow(source);
  const std::string sources = source.substr(0, source.rfind('/'));

  std::map<std::string, kv_FileHistoryInfo> records;  // what a later version says of a file replaces the earlier
  kv_PackList packs;
  for (const pugi::xml_node pack : document.child("patch").children("pack")) {
    std::vector<Published> files;
    // Files in a pack take the pack's end as their version; a version attribute of their own is
    // not read.
    for (const pugi::xml_node file : pack.children("file"))
      files.push_back(publish(file, sources, pack.attribute("end").as_uint()));
    kv_PackFile made{.header = {pack.attribute("begin").as_int(), pack.attribute("end").as_int()}};
    for (const Published& file : files) {
      // The order in the document decides, not the number: with packs ending at 3 and then 5, a
      // key in both keeps the record of 5. Packs must therefore stand from old to new.
      records[file.record.key] = file.record;
      made.chunks.push_back(chunkOf(file));
    }
    const std::string bytes = made.write();
    // The pack is written to bytes first because its entry holds their size, and the entry must be
    // complete before publishedName() gets it.
    packs.packs.push_back({.szKey = pack.attribute("key").value(),
                           .ePatchCategory = kv_EPatchCategory::COMMON,
                           .dwBeginVersion = made.header.dwBeginVersion,
                           .dwEndVersion = made.header.dwEndVersion,
                           .dwTotalCount = int(files.size()),
                           .dwPackSize = int(bytes.size())});
    writeOrThrow(folder + "/" + publishedName(packs.packs.back()), bytes);
    packs.version = std::max(packs.version, made.header.dwEndVersion);
  }

  kv_FileList list{.version = std::uint32_t(packs.version)};
  for (const pugi::xml_node file : document.child("patch").children("file")) {
    const Published made = publish(file, sources, file.attribute("version").as_uint());
    // Loose files come after all packs, so their record replaces a pack's even if its version is
    // lower.
    records[made.record.key] = made.record;
    list.version = std::max(list.version, made.record.version);
    // A deletion has no bytes to write, but its record still goes into the file list.
    if (made.record.patchMode != kv_EPatchMode::Delete)
      writeOrThrow(folder + "/" + publishedName(made.record), made.content);
  }
  for (const auto& [key, record] : records) list.files.push_back(record);

  kv_ByteWriter version;
  version.u32(list.version);
  writeOrThrow(folder + "/version.dat._gz", version.bytes);
  writeOrThrow(folder + "/" + std::string(kv_PackFactory::packList()), packs.write());
  writeOrThrow(folder + "/" + std::string(kv_PackFactory::fileList()), list.write());
}
