#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

class kv_ByteReader;
class kv_ByteWriter;
class kv_CustomIdProvider;
namespace pugi {
class xml_node;
struct xml_attribute_struct;
struct xml_node_struct;
}  // namespace pugi

// A place in a UI document that is being read or written, as XML or as bytes. A class names its fields once, in the
// order of the bytes, and that serves all four:
//   void kv_Icon::describeBody(kv_UIRecord& record) {
//     kv_CoreControl::describeBody(record);
//     record.property("category", *this, &kv_Icon::category, &kv_Icon::setCategory);
//     record.field("index", index);                // an attribute that is absent leaves it as it is
//     record.fieldOr("boundfit", boundfit, false);  // or gives it this
//   }
// Where the forms differ, ask isXml(). Nothing is checked on the way: after a failure fields stay as they are and lists
// are empty, and whoever began the document asks ok() once.
//
//   member          XML attribute                              bytes
//   bool            "true"; any other text reads as false      1
//   int, uint32_t   a number; its fraction is cut, none is 0   4; field16: 2, signed
//   double          the shortest text that reads back          4, a float
//   std::string     itself                                     2 for the length, then UTF-8
class kv_UIRecord {
 public:
  enum Direction { READ, WRITE };
  kv_UIRecord(Direction direction, const pugi::xml_node& element);
  explicit kv_UIRecord(kv_ByteReader& in) : m_in(&in), m_reads(true) {}
  explicit kv_UIRecord(kv_ByteWriter& out) : m_out(&out), m_reads(false) {}
  kv_UIRecord(const kv_UIRecord& outer);  // the same place, for a part with another version or layer
  kv_UIRecord& operator=(const kv_UIRecord&) = delete;

  std::uint32_t version = 0;             // of the document that is read
  std::string_view key;                  // its path, if it has one
  kv_CustomIdProvider* layer = nullptr;  // whose document it is

  bool reads() const { return m_reads; }
  bool isXml() const { return !m_in && !m_out; }
  bool ok() const;
  void fail();  // the whole document

  // --- Fields. Each says whether it has read a value. ---

  bool field(const char* name, bool& value);
  bool field(const char* name, int& value);
  bool field(const char* name, std::uint32_t& value);
  bool field(const char* name, double& value);
  bool field(const char* name, std::string& value);
  bool field16(const char* name, int& value);

  template <class T>
  void fieldOr(const char* name, T& value, std::type_identity_t<T> absent) {
    if (!field(name, value) && reads()) value = std::move(absent);
  }
  void field16Or(const char* name, int& value, int absent) {
    if (!field16(name, value) && reads()) value = absent;
  }

  // Through getter and setter. The setter is called only with a value that was read.
  template <class T, class Get, class Set>
  void property(const char* name, T& object, Get get, Set set) {
    using Given = std::remove_cvref_t<std::invoke_result_t<Get, T&>>;
    std::conditional_t<std::is_same_v<Given, std::string_view>, std::string, Given> value(std::invoke(get, object));
    if (field(name, value)) std::invoke(set, object, std::move(value));
  }

  // --- Parts: child elements in XML, and in the bytes what follows a count or a flag. ---

  enum Count { INT16, INT32 };
  using Each = std::function<void(kv_UIRecord& entry, std::size_t index)>;
  // Describes `size` entries when writing, and as many as there are when reading. A count that is negative or larger
  // than the bytes left fails, as does a size that it cannot hold.
  void each(const char* element, Count count, std::size_t size, const Each& describe);

  // The entries of a vector, to which reading appends: describe(kv_UIRecord&, T&).
  template <class T, class Describe>
  void list(const char* element, Count count, std::vector<T>& entries, Describe describe) {
    each(element, count, entries.size(),
         [&](kv_UIRecord& entry, std::size_t i) { describe(entry, reads() ? entries.emplace_back() : entries[i]); });
  }

  // Describes a part that may be absent: when writing if it is present, when reading if it is there.
  void optional(const char* element, bool isPresent, const std::function<void(kv_UIRecord& part)>& describe);

  // XML: a new child element, or the first one of that name, which may be absent. Bytes: the same place.
  kv_UIRecord child(const char* element);

  // --- The form itself, for what the above cannot say ---

  pugi::xml_node xml() const;
  bool isAbsent() const { return isXml() && !m_element; }  // it has no fields and no parts
  bool has(const char* attribute) const;                   // false in bytes
  kv_ByteReader& in() const { return *m_in; }
  kv_ByteWriter& out() const { return *m_out; }

 private:
  kv_UIRecord at(const pugi::xml_node& element) const;
  std::size_t counted(Count count, std::size_t size);
  template <class T, class Stored>
  bool exchange(const char* name, T& value, Stored (kv_ByteReader::*read)(), void (kv_ByteWriter::*write)(Stored));

  pugi::xml_node_struct* m_element = nullptr;
  pugi::xml_attribute_struct* m_nextAttribute = nullptr;  // they are mostly read in the order in which they stand
  kv_ByteReader* m_in = nullptr;
  kv_ByteWriter* m_out = nullptr;
  bool m_reads;
  bool m_failed = false;
  bool* m_documentFailed = &m_failed;  // the outermost record's
};
