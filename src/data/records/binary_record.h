#pragma once

#include "base/bytes.h"
#include "data/records/record_type.h"

// Records in little-endian bytes, those of tables and of messages. In messages short numbers go by their names: an int
// m_s… and an unsigned m_us… take two bytes there, though four in memory. A real is a whole number of
// ten-thousandths there, and a text that is no UTF-8 is mended as it is read. For source files only.

enum class kv_BinaryForm { Table, Message };

std::size_t kv_SmallestSize(kv_Members members);

// Once the bytes are used up, everything is 0 and the reader's ok() is false.
class kv_BinaryIn {
 public:
  explicit kv_BinaryIn(kv_ByteReader& bytes, kv_BinaryForm form = kv_BinaryForm::Table)
      : m_bytes(bytes), m_form(form) {}

  template <class T>
  void read(T& record) {
    read(kv_TypeOf<T>(), &record);
  }
  void read(kv_Members members, void* record) {
    for (const kv_Member& member : members) read(member, record);
  }

 private:
  void read(const kv_Member& member, void* record);
  int number(const kv_Member& member);

  kv_ByteReader& m_bytes;
  kv_BinaryForm m_form;
};

class kv_BinaryOut {
 public:
  explicit kv_BinaryOut(kv_ByteWriter& bytes, kv_BinaryForm form = kv_BinaryForm::Table)
      : m_bytes(bytes), m_form(form) {}

  template <class T>
  void write(const T& record) {
    write(kv_TypeOf<T>(), &record);
  }
  void write(kv_Members members, const void* record) {
    for (const kv_Member& member : members) write(member, record);
  }

 private:
  void write(const kv_Member& member, const void* record);

  kv_ByteWriter& m_bytes;
  kv_BinaryForm m_form;
};
