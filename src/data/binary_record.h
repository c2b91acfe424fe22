/*
 * Carries records to and from bytes with two visitors: kv_Visit passes each member to kv_BinaryIn,
 * which fills it, or to kv_BinaryOut, which writes it. The member's type picks the overload, and
 * records, lists and arrays lead back into the same visitor. Members have no tags in the bytes, so
 * their order and types are the format, and a change to an overload in one class needs its
 * counterpart in the other.
 */
#pragma once

#include <array>
#include <concepts>
#include <string>
#include <string_view>
#include <type_traits>

#include "base/bytes.h"
#include "data/record.h"
#include "data/record_members.h"

// Records in little-endian bytes, those of tables and of messages. In messages short numbers go by their names: an int
// m_s… and an unsigned m_us… take two bytes there, though four in memory. For source files only.

enum class kv_BinaryForm { Table, Message };

// Only the prefix counts, so renaming an integer member can change the layout of a message.
constexpr bool kv_IsShort(kv_BinaryForm form, std::string_view name) {
  return form == kv_BinaryForm::Message && (name.starts_with("m_s") || name.starts_with("m_us"));
}

// Once the bytes are used up, everything is 0 and the reader's ok() is false.
class kv_BinaryIn {
 public:
  explicit kv_BinaryIn(kv_ByteReader& bytes, kv_BinaryForm form = kv_BinaryForm::Table)
      : m_bytes(bytes), m_form(form) {}

  // bool and double convert to int too, but their overloads below are no templates and win as the
  // better match.
  template <std::convertible_to<int> T>
  void operator()(std::string_view name, T& m) {
    // The sign matters only for short numbers: the bytes FF FF become 65535 in an unsigned member
    // and -1 in a signed one.
    if (!kv_IsShort(m_form, name)) m = T(m_bytes.i32());
    else if constexpr (std::is_unsigned_v<T>) m = m_bytes.u16();
    else m = T(m_bytes.i16());
  }
  void operator()(std::string_view, double& m) { m = m_bytes.f32(); }
  void operator()(std::string_view, bool& m) { m = m_bytes.flag(); }
  void operator()(std::string_view, std::string& m) { m = m_bytes.text(); }
  void operator()(std::string_view, kv_SkippedCell&) {}
  void operator()(std::string_view, kv_RawRow::Cells&) { m_bytes.fail(); }
  template <class T, int SLOTS>
  void operator()(std::string_view, kv_List<T, SLOTS>& m) {
    m.clear();
    std::size_t count = m_bytes.u32();
    // A record type without members takes no bytes, so ok() would not end the loop on a huge
    // count; SLOTS limits it instead.
    if constexpr (std::is_empty_v<T>) count = std::min<std::size_t>(count, SLOTS);
    else count = m_bytes.count(count, 1);
    for (; count > 0 && m_bytes.ok(); --count) kv_Visit(m.emplace_back(), *this);
  }
  template <class T, std::size_t SIZE>
  void operator()(std::string_view name, std::array<T, SIZE>& m) {
    // No count stands before an array, and its name goes along with each element: three ints
    // called m_s… take 6 bytes in a message and 12 in a table.
    for (T& value : m) (*this)(name, value);
  }
  void operator()(std::string_view, auto& record) { kv_Visit(record, *this); }

 private:
  kv_ByteReader& m_bytes;
  kv_BinaryForm m_form;
};

class kv_BinaryOut {
 public:
  explicit kv_BinaryOut(kv_ByteWriter& bytes, kv_BinaryForm form = kv_BinaryForm::Table)
      : m_bytes(bytes), m_form(form) {}

  void operator()(std::string_view name, const std::convertible_to<int> auto& m) {
    // The cast keeps the low 16 bits: -1 goes out as 65535 and reads back as -1 in a signed
    // member, but 70000 becomes 4464.
    if (kv_IsShort(m_form, name)) m_bytes.u16(std::uint16_t(m));
    else m_bytes.i32(int(m));
  }
  // A double is narrowed to float here, so 0.1 comes back as the nearest float and not as the same
  // double.
  void operator()(std::string_view, const double& m) { m_bytes.f32(float(m)); }
  void operator()(std::string_view, const bool& m) { m_bytes.flag(m); }
  void operator()(std::string_view, const std::string& m) { m_bytes.text(m); }
  void operator()(std::string_view, const kv_SkippedCell&) {}
  void operator()(std::string_view, const kv_RawRow::Cells&) {}
  template <class T, int SLOTS>
  void operator()(std::string_view, const kv_List<T, SLOTS>& m) {
    // The count is that of the records present, not SLOTS; the reader needs it to know where the
    // list ends.
    m_bytes.u32(std::uint32_t(m.size()));
    for (const T& record : m) kv_Visit(record, *this);
  }
  template <class T, std::size_t SIZE>
  void operator()(std::string_view name, const std::array<T, SIZE>& m) {
    for (const T& value : m) (*this)(name, value);
  }
  void operator()(std::string_view, const auto& record) { kv_Visit(record, *this); }

 private:
  kv_ByteWriter& m_bytes;
  kv_BinaryForm m_form;
};
