#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "base/bytes.h"

struct kv_Content;
namespace pugi {
class xml_document;
class xml_node;
}  // namespace pugi

// The start that the engine's own files share: a magic code that names the format, and the version that its readers go
// by. Each format exists as XML and as a binary file.
namespace qd_ResourceHelper {

std::uint32_t ConvMagicToUint(std::string_view text);  // "KBIN": files show the letters the other way round
std::string ConvMagicToString(std::uint32_t value);
std::uint32_t ConvVerToUint(std::string_view text);  // "2.5.1" gives 0x020501
std::string ConvVerToString(std::uint32_t value);

}  // namespace qd_ResourceHelper

// The formats grew apart in what they check, and stored files rely on it.
struct kv_EngineFormat {
  std::string_view magic;
  std::string_view version;  // that is written
  int words = 2;             // uint32 at the start of a binary file: magic, version and others that are 0
  bool checksBinaryMagic = false;
  bool checksXmlMagic = false;
  bool namesElements = false;       // else the header is the first child and the body the second, whatever their names
  int wrongXmlMagic = -99790;       // the code that such a file gives
  std::string_view newestXml = {};  // an XML file of a later version is refused
  bool writesXmlMagicAsNumber = false;
};

namespace kv_EngineFormats {
inline constexpr kv_EngineFormat KBIN{
    .magic = "KBIN", .version = "2.5.1", .checksBinaryMagic = true, .checksXmlMagic = true, .namesElements = true};
inline constexpr kv_EngineFormat KANI{.magic = "KANI",
                                      .version = "3.0.0",
                                      .words = 6,
                                      .checksXmlMagic = true,
                                      .namesElements = true,
                                      .wrongXmlMagic = -1,
                                      .newestXml = "3.0.0"};
inline constexpr kv_EngineFormat KEFF{.magic = "KEFF",
                                      .version = "2.6.5",
                                      .words = 6,
                                      .checksXmlMagic = true,
                                      .namesElements = true,
                                      .wrongXmlMagic = -1,
                                      .newestXml = "2.6.5"};
inline constexpr kv_EngineFormat KMAT{.magic = "KMAT", .version = "1.1.1", .words = 4};
inline constexpr kv_EngineFormat KMST{
    .magic = "KMST", .version = "1.0.0", .checksBinaryMagic = true, .writesXmlMagicAsNumber = true};
inline constexpr kv_EngineFormat KEQB{
    .magic = "KEQB", .version = "1.0.0", .checksBinaryMagic = true, .writesXmlMagicAsNumber = true};
inline constexpr kv_EngineFormat KMAP{.magic = "KMAP", .version = "3.0.0", .words = 4};
inline constexpr kv_EngineFormat METI{.magic = "METI", .version = "1.0.0", .words = 4};
}  // namespace kv_EngineFormats

// Reads the start of a file and gives the version by which the body is to be read. The result is 0 or a negative code:
// -99790 for another format, -99799 for content without header or body, -1 for a version or a length that cannot be.
int kv_ReadHeader(const kv_EngineFormat& format, kv_ByteReader& in, std::uint32_t& version);
int kv_ReadHeader(const kv_EngineFormat& format, const pugi::xml_document& file, std::uint32_t& version,
                  pugi::xml_node& body);

void kv_WriteHeader(const kv_EngineFormat& format, kv_ByteWriter& out);
pugi::xml_node kv_WriteHeader(const kv_EngineFormat& format, pugi::xml_document& file);  // gives the empty body

std::string kv_XmlFileText(const pugi::xml_document& file);  // indented, as all our writers leave it

// What such a file holds. A format derives a record from it; resources read it, tools also write it.
class kv_EngineFile {
 public:
  int read(const kv_Content& content);  // 0 or a negative code
  std::string toBinary() const;
  std::string toXml() const;

 protected:
  explicit kv_EngineFile(const kv_EngineFormat& format) : m_format(&format) {}
  ~kv_EngineFile() = default;

 private:
  // The bodies. A binary one has failed as well when its reader has.
  virtual bool readBinary(kv_ByteReader& in, std::uint32_t version) = 0;
  virtual bool readXml(const pugi::xml_node& body, std::uint32_t version) = 0;
  virtual void writeBinary(kv_ByteWriter& out) const = 0;
  virtual void writeXml(pugi::xml_node body) const = 0;

  const kv_EngineFormat* m_format;
};
