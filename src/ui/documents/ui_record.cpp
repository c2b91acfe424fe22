/*
 * Carries values between fields and a place in a document, for reading and writing, XML and bytes.
 * The field overloads all lead to exchange(), which chooses between reader, writer and attribute;
 * lists go through each(), which gives every entry a record of its own. Copies share the reader,
 * writer and failure flag of the outermost record, so that one has to outlive them. Names mean
 * nothing in the bytes: there the order of the calls is the format.
 */
#include "ui/documents/ui_record.h"

#include <pugixml.hpp>

#include "base/bytes.h"
#include "base/maths/numbers.h"

namespace {

std::string toText(bool value) { return value ? "true" : "false"; }
std::string toText(const std::string& value) { return value; }
// A double holds every 32-bit integer exactly, so the way through it loses nothing.
std::string toText(auto number) { return kv_NumberText(double(number)); }

void fromText(std::string_view text, bool& value) { value = text == "true"; }
void fromText(std::string_view text, int& value) { value = kv_ToInt(kv_TextNumber(text)); }
void fromText(std::string_view text, std::uint32_t& value) { value = kv_ToUint(kv_TextNumber(text)); }
void fromText(std::string_view text, double& value) { value = kv_TextNumber(text); }
void fromText(std::string_view text, std::string& value) { value = text; }

}  // namespace

kv_UIRecord::kv_UIRecord(Direction direction, const pugi::xml_node& element)
    : m_element(element.internal_object()), m_reads(direction == READ) {}

// Copies the pointer to the failure flag and not a flag of its own, so a failure in a part reaches
// whoever began the document.
kv_UIRecord::kv_UIRecord(const kv_UIRecord& outer) = default;

bool kv_UIRecord::ok() const { return !*m_documentFailed && (!m_in || m_in->ok()); }

// The reader is failed too, since it is also used directly, through in().
void kv_UIRecord::fail() {
  *m_documentFailed = true;
  if (m_in) m_in->fail();
}

pugi::xml_node kv_UIRecord::xml() const { return pugi::xml_node(m_element); }

bool kv_UIRecord::has(const char* attribute) const { return bool(xml().attribute(attribute)); }

template <class T, class Stored>
bool kv_UIRecord::exchange(const char* name, T& value, Stored (kv_ByteReader::*read)(),
                           void (kv_ByteWriter::*write)(Stored)) {
  if (m_in) {
    // Stored is the width in the bytes and T the type of the field. The value is taken over only
    // if the reader is still good afterwards, so a failed read leaves the field as it was.
    const Stored stored = (m_in->*read)();
    if (m_in->ok()) value = T(stored);
    return m_in->ok();
  }
  // Writes first, and then answers false, because nothing was read.
  if (m_out) return (m_out->*write)(Stored(value)), false;
  // The search starts at the hint and goes round to the beginning if need be: any order of
  // attributes works, and the order in which they stand is the quick one.
  pugi::xml_attribute next(m_nextAttribute), attribute = xml().attribute(name, next);
  m_nextAttribute = next.internal_object();
  if (m_reads) return attribute && ok() && (fromText(attribute.value(), value), true);
  (attribute ? attribute : xml().append_attribute(name)).set_value(toText(value).c_str());
  return false;
}

bool kv_UIRecord::field(const char* name, bool& value) {
  return exchange(name, value, &kv_ByteReader::flag, &kv_ByteWriter::flag);
}
bool kv_UIRecord::field(const char* name, int& value) {
  return exchange(name, value, &kv_ByteReader::i32, &kv_ByteWriter::i32);
}
bool kv_UIRecord::field(const char* name, std::uint32_t& value) {
  return exchange(name, value, &kv_ByteReader::u32, &kv_ByteWriter::u32);
}
bool kv_UIRecord::field(const char* name, double& value) {
  return exchange(name, value, &kv_ByteReader::f32, &kv_ByteWriter::f32);
}
bool kv_UIRecord::field(const char* name, std::string& value) {
  return exchange(name, value, &kv_ByteReader::text, &kv_ByteWriter::text);
}
bool kv_UIRecord::field16(const char* name, int& value) {
  return exchange(name, value, &kv_ByteReader::i16, &kv_ByteWriter::i16);
}

kv_UIRecord kv_UIRecord::at(const pugi::xml_node& element) const {
  kv_UIRecord part(*this);
  part.m_element = element.internal_object();
  // The hint belongs to an attribute of the former element and must not be used with another one.
  part.m_nextAttribute = nullptr;
  return part;
}

kv_UIRecord kv_UIRecord::child(const char* element) {
  // In bytes xml() is a null node, whose children are null as well, so the part is simply the same
  // place.
  return at(m_reads ? xml().child(element) : xml().append_child(element));
}

// Exchanges the count of a list in the bytes.
std::size_t kv_UIRecord::counted(Count count, std::size_t size) {
  // A list of 40000 entries with an INT16 count fails here, before a wrapped number is written.
  if (m_out && size > std::size_t(count == INT16 ? INT16_MAX : INT32_MAX)) return fail(), 0;
  int number = int(size);
  count == INT16 ? field16("", number) : field("", number);
  // A negative count turns into a huge one, -1 into 4294967295, and so is more than the bytes
  // left.
  return m_in ? m_in->count(std::uint32_t(number), 1) : size;
}

void kv_UIRecord::each(const char* element, Count count, std::size_t size, const Each& describe) {
  if (isXml() && m_reads) {
    std::size_t index = 0;
    // XML stores no count: the siblings of this name are the list, and others between them are
    // passed over.
    for (pugi::xml_node node = xml().child(element); node && ok(); node = node.next_sibling(element)) {
      kv_UIRecord entry = at(node);
      describe(entry, index++);
    }
    return;
  }
  if (!isXml()) size = counted(count, size);
  for (std::size_t index = 0; index < size && ok(); ++index) {
    kv_UIRecord entry = child(element);
    describe(entry, index);
  }
}

void kv_UIRecord::optional(const char* element, bool isPresent, const std::function<void(kv_UIRecord&)>& describe) {
  // The bytes carry a flag for the part; in XML the element itself is the flag. If reading the
  // flag fails, isPresent keeps the caller's value, and ok() stops the rest.
  if (!isXml()) field("", isPresent);
  else if (m_reads) isPresent = bool(xml().child(element));
  if (!isPresent || !ok()) return;
  kv_UIRecord part = child(element);
  describe(part);
}
