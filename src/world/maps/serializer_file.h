#pragma once

#include <optional>
#include <string>
#include <utility>

class kv_ByteReader;
class kv_ByteWriter;
struct kv_Content;
namespace pugi {
class xml_node;
}

// A file of a map that exists as XML, under a root of any name, and as a binary file. A reader that fails leaves the
// record as it was. A writer refuses what its form cannot hold; what it wrote until then is of no use.
class kv_ISerializerFile {
 public:
  bool read(const kv_Content& content);  // false also for a table, and for no content
  std::optional<std::string> toBinary() const;
  std::optional<std::string> toXml() const;

  virtual bool DeserializeBinarys(kv_ByteReader& in) = 0;
  virtual bool DeserializeXMLs(const pugi::xml_node& root) = 0;
  virtual bool SerializeBinarys(kv_ByteWriter& out) const = 0;
  virtual bool SerializeXMLs(pugi::xml_node root) const = 0;

 protected:
  ~kv_ISerializerFile() = default;
};

// Whether the binary forms, which hold counts and small numbers in 16 bits with a sign, can say all of these.
constexpr bool kv_FitInt16(auto... numbers) { return (std::in_range<short>(numbers) && ...); }

// The number of entries that follows, of which each takes at least so many bytes. One that cannot be fails the reader.
std::size_t kv_ReadCount16(kv_ByteReader& in, std::size_t smallestEntry);
