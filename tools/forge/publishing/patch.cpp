/*
 * Builds a server folder from an XML description. forgePatch turns the file nodes into records
 * with content through fileOf and hands them to a Publication: packs first, then single files, the
 * lists last. It starts without readLists, so the lists name just what the description does.
 */
#include <fmt/format.h>

#include <pugixml.hpp>
#include <stdexcept>

#include "files/patch_records.h"
#include "forge/format.h"
#include "forge/io.h"
#include "forge/publishing/publication.h"

namespace {

// A value by the name that its enumeration gives it.
template <class Names>
int valueOf(pugi::xml_attribute attribute, Names names, int otherwise) {
  // The default stands in for a missing attribute alone; a name that matches none of the values 0
  // to 15 throws.
  if (!attribute) return otherwise;
  for (int value = 0; value < 16; ++value)
    if (names(value) == attribute.value()) return value;
  throw std::runtime_error(fmt::format("{}=\"{}\" is unknown", attribute.name(), attribute.value()));
}

// Case counts: a key that ends in ".PNG" gives NONE.
int typeByEnding(std::string_view key) {
  if (key.ends_with(".xml")) return kv_EPatchFileType::XML;
  if (key.ends_with(".csv")) return kv_EPatchFileType::CSV;
  return key.ends_with(".png") || key.ends_with(".jpg") ? kv_EPatchFileType::IMAGE : kv_EPatchFileType::NONE;
}

Publication::File fileOf(pugi::xml_node file, const std::string& folder) {
  const kv_FileHistoryInfo record{
      .key = file.attribute("key").value(),
      .patchMode = valueOf(file.attribute("mode"), kv_EPatchMode::toString, kv_EPatchMode::Add),
      .category = valueOf(file.attribute("category"), kv_EPatchCategory::toString, kv_EPatchCategory::COMMON),
      .compressType = file.attribute("deflate").as_bool(),
      .fileType = std::uint16_t(
          valueOf(file.attribute("type"), kv_EPatchFileType::toString, typeByEnding(file.attribute("key").value())))};
  // A deletion carries no content, so its file needn't exist among the sources.
  return {record, record.patchMode == kv_EPatchMode::Delete ? "" : readOrThrow(folder + "/" + record.key)};
}

}  // namespace

void forgePatch(const std::string& source, const std::string& folder) {
  const pugi::xml_document document = readXmlOrThrow(source);
  const std::string sources = source.substr(0, source.rfind('/'));

  Publication publication(folder);
  for (const pugi::xml_node pack : document.child("patch").children("pack")) {
    std::vector<Publication::File> files;
    for (const pugi::xml_node file : pack.children("file")) files.push_back(fileOf(file, sources));
    publication.addPack(pack.attribute("key").value(), pack.attribute("begin").as_int(), pack.attribute("end").as_int(),
                        std::move(files));
  }
  // These come after the packs because the record noted last for a key is the one that the file
  // list gets.
  for (const pugi::xml_node file : document.child("patch").children("file"))
    publication.addFile(fileOf(file, sources), file.attribute("version").as_uint());
  publication.writeLists();
}
