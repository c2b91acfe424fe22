/*
 * Reads and writes the common start of the engine's files and hands the body to the format's own
 * virtual methods. kv_EngineFile::read picks XML or binary by what the content holds, checks the
 * header as the kv_EngineFormat asks, and passes the version on. toBinary and toXml go the other
 * way: header first, then the body.
 */
#include "files/engine_file.h"

#include <fmt/format.h>

#include <algorithm>
#include <pugixml.hpp>
#include <sstream>

#include "base/maths/numbers.h"
#include "files/content.h"

namespace qd_ResourceHelper {

// The first letter ends up in the highest byte, so "KBIN" gives 0x4B42494E. A shorter text fills
// the low bytes only, and ConvMagicToString leaves out the zero bytes above it.
std::uint32_t ConvMagicToUint(std::string_view text) {
  std::uint32_t value = 0;
  for (const char c : text.substr(0, 4)) value = value << 8 | std::uint8_t(c);
  return value;
}

std::string ConvMagicToString(std::uint32_t value) {
  std::string text;
  for (int shift = 24; shift >= 0; shift -= 8)
    if (const char c = char(value >> shift)) text += c;
  return text;
}

// Each part takes 8 bits and loses what is above 255. Two versions compare rightly only with the
// same number of parts: "3.0" gives 0x0300, which is less than the 0x010000 of "1.0.0".
std::uint32_t ConvVerToUint(std::string_view text) {
  std::uint32_t value = 0;
  for (std::size_t begin = 0, end = 0; end != text.npos; begin = end + 1) {
    end = text.find('.', begin);
    value = value << 8 | (kv_ToUint(kv_TextNumber(text.substr(begin, end - begin))) & 0xFF);
  }
  return value;
}

std::string ConvVerToString(std::uint32_t value) {
  return fmt::format("{}.{}.{}", value >> 16 & 0xFF, value >> 8 & 0xFF, value & 0xFF);
}

}  // namespace qd_ResourceHelper

using namespace qd_ResourceHelper;

int kv_ReadHeader(const kv_EngineFormat& format, kv_ByteReader& in, std::uint32_t& version) {
  const std::uint32_t magic = in.u32();
  version = in.u32();
  // The format must have at least 2 words, or this count wraps to a huge one.
  in.skip(std::size_t(format.words - 2) * 4);
  // Asked before the magic is compared, so a file that is too short gives -1 and not the code for
  // another format.
  if (!in.ok()) return -1;
  return format.checksBinaryMagic && magic != ConvMagicToUint(format.magic) ? -99790 : 0;
}

int kv_ReadHeader(const kv_EngineFormat& format, const pugi::xml_document& file, std::uint32_t& version,
                  pugi::xml_node& body) {
  const pugi::xml_node root = file.document_element();
  const pugi::xml_node header = format.namesElements ? root.child("header") : root.first_child();
  body = format.namesElements ? root.child("body") : header.next_sibling();
  if (!header || !body) return -99799;
  // A missing element reads as an empty text and so counts as a wrong magic. The version is still
  // unset when this returns.
  if (format.checksXmlMagic && header.child_value("magiccode") != format.magic) return format.wrongXmlMagic;
  version = ConvVerToUint(header.child_value("version"));
  return !format.newestXml.empty() && version > ConvVerToUint(format.newestXml) ? -1 : 0;
}

void kv_WriteHeader(const kv_EngineFormat& format, kv_ByteWriter& out) {
  out.u32(ConvMagicToUint(format.magic));
  out.u32(ConvVerToUint(format.version));
  for (int word = 2; word < format.words; ++word) out.u32(0);
}

pugi::xml_node kv_WriteHeader(const kv_EngineFormat& format, pugi::xml_document& file) {
  pugi::xml_node root = file.append_child("kv"), header = root.append_child("header");
  const std::string magic(format.magic);
  // As a number "KMST" becomes 1263358804. The reader compares the letters, so a format that sets
  // both this flag and checksXmlMagic would refuse its own files.
  header.append_child("magiccode")
      .text()
      .set((format.writesXmlMagicAsNumber ? std::to_string(ConvMagicToUint(magic)) : magic).c_str());
  header.append_child("version").text().set(std::string(format.version).c_str());
  return root.append_child("body");
}

std::string kv_XmlFileText(const pugi::xml_document& file) {
  std::ostringstream text;
  file.save(text, "  ");
  return text.str();
}

int kv_EngineFile::read(const kv_Content& content) {
  std::uint32_t version = 0;
  if (content.xml) {
    pugi::xml_node body;
    const int code = kv_ReadHeader(*m_format, *content.xml, version, body);
    return code < 0 ? code : readXml(body, version) ? 0 : -1;
  }
  if (!content.bytes) return -99799;
  kv_ByteReader in(*content.bytes);
  const int code = kv_ReadHeader(*m_format, in, version);
  // The reader is asked again after the body, because a body that ran past the end may still have
  // returned true.
  return code < 0 ? code : readBinary(in, version) && in.ok() ? 0 : -1;
}

std::string kv_EngineFile::toBinary() const {
  kv_ByteWriter out;
  kv_WriteHeader(*m_format, out);
  writeBinary(out);
  // A member is not moved by a plain return, so without the move all bytes would be copied.
  return std::move(out.bytes);
}

std::string kv_EngineFile::toXml() const {
  pugi::xml_document file;
  writeXml(kv_WriteHeader(*m_format, file));
  return kv_XmlFileText(file);
}
