/*
 * Picks the XML or the binary methods of a record according to its content, and turns a refused
 * write into nullopt. XML wins if both are present.
 */
#include "world/maps/serializer_file.h"

#include <pugixml.hpp>

#include "files/content.h"
#include "files/engine_file.h"

bool kv_ISerializerFile::read(const kv_Content& content) {
  if (content.xml) return DeserializeXMLs(content.xml->document_element());
  if (!content.bytes) return false;
  kv_ByteReader in(*content.bytes);
  return DeserializeBinarys(in);
}

std::optional<std::string> kv_ISerializerFile::toBinary() const {
  kv_ByteWriter out;
  if (!SerializeBinarys(out)) return std::nullopt;
  return std::move(out.bytes);
}

std::optional<std::string> kv_ISerializerFile::toXml() const {
  pugi::xml_document file;
  if (!SerializeXMLs(file.append_child("kv"))) return std::nullopt;
  return kv_XmlFileText(file);
}

// Fails the reader on a negative count, which would become huge when cast to an unsigned number.
std::size_t kv_ReadCount16(kv_ByteReader& in, std::size_t smallestEntry) {
  const int count = in.i16();
  if (count >= 0) return in.count(std::uint64_t(count), smallestEntry);
  in.fail();
  return 0;
}
