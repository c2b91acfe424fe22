/*
 * Moves records to and from bytes by walking the descriptions of their members, and goes down into
 * nested records and lists. Reading and writing take the members in the same order and must agree
 * on the width of each kind. The two forms differ in short numbers, which only messages pack into
 * 16 bits, and in reals, which are floats in tables and scaled whole numbers in messages.
 */
#include "data/records/binary_record.h"

#include <algorithm>

#include "base/maths/geometry.h"
#include "base/maths/numbers.h"
#include "base/text/string_helper.h"

namespace {

// 1.25 travels as 12500. In 32 bits that leaves room for reals up to about 214748.
constexpr double STEPS_OF_A_REAL = 10000;  // in messages

}  // namespace

// Of a record in a file. Memory is made for as many as the bytes can hold, so a wrong count costs little.
std::size_t kv_SmallestSize(kv_Members members) {
  // This must not exceed what a record really takes, or a true count would be cut. Hence a short
  // number counts 2 although tables spend 4 on it, and a list only the 4 bytes of its count, as it
  // may be empty. An int, a short, a text and a list make 4 + 2 + 2 + 4 = 12, so 120 bytes hold at
  // most 10 such records.
  std::size_t size = 0;
  for (const kv_Member& member : members) {
    if (member.kind == kv_Member::Record) size += kv_SmallestSize(*member.record);
    else if (member.kind == kv_Member::Flag) size += 1;
    else if (member.kind == kv_Member::Point) size += 8;
    else if (member.kind == kv_Member::Text || member.isShort) size += 2;
    else if (member.kind != kv_Member::SkippedCell) size += 4;
  }
  // Skipped cells alone add up to 0, which would set no limit to the count.
  return std::max<std::size_t>(size, 1);
}

int kv_BinaryIn::number(const kv_Member& member) {
  if (m_form == kv_BinaryForm::Table || !member.isShort) return m_bytes.i32();
  // The bytes FF FF are 65535 for a Uint but -1 for the others, so a word that nobody knew stays
  // -1.
  return member.kind == kv_Member::Uint ? m_bytes.u16() : m_bytes.i16();
}

void kv_BinaryIn::read(const kv_Member& member, void* record) {
  // A new kind needs a case here and in write, and its size in kv_SmallestSize, which otherwise
  // takes it for 4 bytes.
  switch (member.kind) {
    case kv_Member::Int:
    case kv_Member::Uint:
    case kv_Member::Word:
    case kv_Member::NumberInXml:
      return member.setNumber(record, number(member));
    case kv_Member::Real:
      return member.setReal(record, m_form == kv_BinaryForm::Message ? m_bytes.i32() / STEPS_OF_A_REAL : m_bytes.f32());
    case kv_Member::Flag:
      member.as<bool>(record) = m_bytes.flag();
      return;
    case kv_Member::Text:
      member.as<std::string>(record) = m_bytes.text();
      if (m_form == kv_BinaryForm::Message) qd_StringHelper::mend(member.as<std::string>(record));
      return;
    case kv_Member::Point:
      member.as<kv_Point>(record).x = m_bytes.i32();
      member.as<kv_Point>(record).y = m_bytes.i32();
      return;
    case kv_Member::SkippedCell:
      return;
    case kv_Member::Record:
      return read(*member.record, member.in(record));
    case kv_Member::List:
      const std::size_t wanted = m_bytes.u32();
      // Records without members have no bytes that could tell a wrong count.
      const std::size_t count = member.list.record->empty()
                                    ? std::min(wanted, member.list.slots)
                                    : m_bytes.count(wanted, kv_SmallestSize(*member.list.record));
      // The list gets its full length first, then each record is filled in place.
      void* const list = member.in(record);
      member.list.make(list, count);
      for (std::size_t i = 0; i < count; ++i) read(*member.list.record, member.list.at(list, i));
  }
}

void kv_BinaryOut::write(const kv_Member& member, const void* record) {
  switch (member.kind) {
    case kv_Member::Int:
    case kv_Member::Uint:
    case kv_Member::Word:
    case kv_Member::NumberInXml:
      // The cast keeps the low 16 bits, so a short member has to fit them: 70000 would leave as
      // 4464.
      if (m_form == kv_BinaryForm::Message && member.isShort) m_bytes.u16(std::uint16_t(member.number(record)));
      else m_bytes.i32(member.number(record));
      return;
    case kv_Member::Real:
      if (m_form == kv_BinaryForm::Table) return m_bytes.f32(float(member.as<double>(record)));
      // Rounding comes before the step to int, as the product may lie just below the whole number
      // that is meant.
      return m_bytes.i32(kv_ToInt(kv_Round(member.as<double>(record) * STEPS_OF_A_REAL)));
    case kv_Member::Flag:
      return m_bytes.flag(member.as<bool>(record));
    case kv_Member::Text:
      return m_bytes.text(member.as<std::string>(record));
    case kv_Member::Point:
      m_bytes.i32(kv_ToInt(member.as<kv_Point>(record).x));
      m_bytes.i32(kv_ToInt(member.as<kv_Point>(record).y));
      return;
    case kv_Member::SkippedCell:
      return;
    case kv_Member::Record:
      return write(*member.record, member.in(record));
    case kv_Member::List:
      const void* const list = member.in(record);
      const std::size_t count = member.list.count(list);
      // The count goes ahead of the records because the reader makes its list from it.
      m_bytes.u32(std::uint32_t(count));
      for (std::size_t i = 0; i < count; ++i) write(*member.list.record, member.list.at(list, i));
  }
}
