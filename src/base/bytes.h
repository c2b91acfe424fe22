#pragma once

#include <algorithm>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <string>
#include <string_view>

// Numbers and texts in the bytes of files and peers, little-endian unless told otherwise. A text is a 16-bit length and
// that many bytes.

// Reads outside bytes and cannot run past their end: there every number is 0, every text is empty and ok() is false for
// good. So a whole record is read first, and ok() asked once.
//   kv_ByteReader in(file);
//   std::vector<Entry> entries(in.count(in.u32(), Entry::SMALLEST));  // a count that cannot be true gives 0
//   for (Entry& entry : entries) entry.read(in);
//   if (!in.ok()) return fail(…);
class kv_ByteReader {
 public:
  explicit kv_ByteReader(std::string_view bytes, std::endian order = std::endian::little)
      : m_bytes(bytes), m_order(order) {}
  explicit kv_ByteReader(std::span<const std::uint8_t> bytes, std::endian order = std::endian::little)
      : kv_ByteReader(std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size()), order) {}

  bool ok() const { return m_ok; }
  void fail() { m_ok = false, m_position = m_bytes.size(); }

  std::size_t position() const { return m_position; }
  std::size_t left() const { return m_bytes.size() - m_position; }
  void seek(std::size_t position) {
    if (position > m_bytes.size()) fail();
    if (m_ok) m_position = position;
  }
  void skip(std::size_t size) { bytes(size); }

  std::uint8_t u8() { return number<std::uint8_t>(); }
  std::uint16_t u16() { return number<std::uint16_t>(); }
  std::uint32_t u32() { return number<std::uint32_t>(); }
  std::uint64_t u64() { return number<std::uint64_t>(); }
  std::int8_t i8() { return number<std::int8_t>(); }
  std::int16_t i16() { return number<std::int16_t>(); }
  std::int32_t i32() { return number<std::int32_t>(); }
  std::int64_t i64() { return number<std::int64_t>(); }
  float f32() { return std::bit_cast<float>(u32()); }
  double f64() { return std::bit_cast<double>(u64()); }
  bool flag() { return u8() != 0; }
  std::string_view text() { return bytes(u16()); }

  // A view into the bytes that the reader was given; empty if fewer are left.
  std::string_view bytes(std::size_t size) {
    if (size > left()) return fail(), std::string_view();
    m_position += size;
    return m_bytes.substr(m_position - size, size);
  }

  // The number of entries to make room for: one that needs more bytes than are left fails and gives 0.
  std::size_t count(std::uint64_t entries, std::size_t smallestEntry) {
    if (entries <= left() / std::max<std::size_t>(smallestEntry, 1)) return std::size_t(entries);
    return fail(), 0;
  }

 private:
  template <class T>
  T number() {
    T value{};
    const std::string_view from = bytes(sizeof(T));
    if (from.empty()) return value;
    char turned[sizeof(T)];
    std::copy(from.begin(), from.end(), turned);
    if (m_order != std::endian::native) std::reverse(turned, turned + sizeof(T));
    std::memcpy(&value, turned, sizeof(T));
    return value;
  }

  std::string_view m_bytes;
  std::size_t m_position = 0;
  std::endian m_order;
  bool m_ok = true;
};

class kv_ByteWriter {
 public:
  explicit kv_ByteWriter(std::endian order = std::endian::little) : m_order(order) {}

  std::string bytes;

  void u8(std::uint8_t value) { number(value); }
  void u16(std::uint16_t value) { number(value); }
  void u32(std::uint32_t value) { number(value); }
  void u64(std::uint64_t value) { number(value); }
  void i8(std::int8_t value) { number(value); }
  void i16(std::int16_t value) { number(value); }
  void i32(std::int32_t value) { number(value); }
  void i64(std::int64_t value) { number(value); }
  void f32(float value) { number(value); }
  void f64(double value) { number(value); }
  void flag(bool value) { u8(value); }
  void text(std::string_view value) {  // cut to what its length can say, between two characters
    std::size_t size = std::min<std::size_t>(value.size(), 0xFFFF);
    while (size < value.size() && size > 0 && (value[size] & 0xC0) == 0x80) --size;
    u16(std::uint16_t(size));
    bytes += value.substr(0, size);
  }

 private:
  template <class T>
  void number(T value) {
    char raw[sizeof(T)];
    std::memcpy(raw, &value, sizeof(T));
    if (m_order != std::endian::native) std::reverse(raw, raw + sizeof(T));
    bytes.append(raw, sizeof(T));
  }

  std::endian m_order;
};
