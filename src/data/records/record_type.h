#pragma once

#include <cstddef>
#include <cstring>
#include <memory>
#include <new>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "base/maths/numbers.h"
#include "data/record.h"
#include "data/records/record_members.h"

// What a record consists of, in words that readers and writers understand. So each of them is written and compiled
// once, and not for every record. For source files only: kv_TypeOf<Row>() costs time to compile.

struct kv_Member;
struct kv_Point;
using kv_RecordType = std::vector<kv_Member>;
using kv_Members = std::span<const kv_Member>;

// A kv_List of records of any type.
struct kv_ListType {
  const kv_RecordType* record;
  std::size_t slots;  // the places that it has in a row of cells
  std::size_t (*count)(const void* list);
  void (*make)(void* list, std::size_t count);  // as many empty records instead of what it holds
  const void* (*get)(const void* list, std::size_t place);

  const void* at(const void* list, std::size_t place) const { return get(list, place); }
  void* at(void* list, std::size_t place) const { return const_cast<void*>(get(list, place)); }
};

struct kv_Member {
  enum Kind : std::uint8_t { Int, Uint, Real, Flag, Text, Point, Word, NumberInXml, SkippedCell, Record, List };

  std::string name;  // in files: "GoodsList" for m_vecGoodsList
  Kind kind;
  bool isShort;  // two bytes in messages, which tell it by the name
  bool isText = false;
  std::size_t offset;
  const kv_Names* names = nullptr;  // of a word
  int cidKind = CIDType::NIL;       // whose rows the word names
  const kv_RecordType* record = nullptr;
  kv_ListType list{};

  const void* in(const void* owner) const { return static_cast<const char*>(owner) + offset; }
  void* in(void* owner) const { return static_cast<char*>(owner) + offset; }

  // Of whole numbers, words and ids.
  int number(const void* owner) const {
    int value;
    std::memcpy(&value, in(owner), sizeof value);
    return value;
  }
  void setNumber(void* owner, int value) const { std::memcpy(in(owner), &value, sizeof value); }
  // A blank fraction is 0, as a blank whole number is. So no reader of a row meets not-a-number.
  void setReal(void* owner, double value) const { as<double>(owner) = kv_FiniteOrZero(value); }

  template <class T>
  const T& as(const void* owner) const {
    return *static_cast<const T*>(in(owner));
  }
  template <class T>
  T& as(void* owner) const {
    return *static_cast<T*>(in(owner));
  }
};

template <class T>
const kv_RecordType& kv_TypeOf();

template <class List>
kv_ListType kv_ListTypeOf() {
  return {&kv_TypeOf<typename List::value_type>(), List::SLOTS,
          [](const void* list) { return static_cast<const List*>(list)->size(); },
          [](void* list, std::size_t count) { List(count).swap(*static_cast<List*>(list)); },
          [](const void* list, std::size_t place) -> const void* { return &(*static_cast<const List*>(list))[place]; }};
}

// What the compiler knows of a member. All of it is constant, so a record adds data to the program and hardly any code.
struct kv_MemberSource {
  const void* address;
  kv_Member::Kind kind;
  void (*addParts)(kv_Member& member) = nullptr;
  std::size_t count = 1, size = 0;  // of an array
};

template <class T>
constexpr kv_MemberSource kv_SourceOf(const T& m) {
  using Member = kv_Member;
  if constexpr (std::is_same_v<T, int>) return {&m, Member::Int};
  else if constexpr (std::is_same_v<T, std::uint32_t>) return {&m, Member::Uint};
  else if constexpr (std::is_same_v<T, double>) return {&m, Member::Real};
  else if constexpr (std::is_same_v<T, bool>) return {&m, Member::Flag};
  else if constexpr (std::is_same_v<T, std::string>) return {&m, Member::Text};
  else if constexpr (std::is_same_v<T, kv_Point>) return {&m, Member::Point};
  else if constexpr (std::is_same_v<T, kv_TextId>)
    return {&m, Member::Int, [](Member& member) { member.isText = true; }};
  else if constexpr (std::is_same_v<T, kv_SkippedCell>) return {&m, Member::SkippedCell};
  else if constexpr (kv_Named<T>) {
    static_assert(sizeof(T) == sizeof(int));
    const auto kind = requires { T::NUMBER_IN_XML; }
    ? Member::NumberInXml : Member::Word;
    return {&m, kind, [](Member& member) {
              member.names = &T::names();
              if constexpr (requires { T::KIND; }) member.cidKind = T::KIND;
            }};
  } else if constexpr (requires { T::SLOTS; }) {
    return {&m, Member::List, [](Member& member) { member.list = kv_ListTypeOf<T>(); }};
  } else if constexpr (requires { std::tuple_size<T>::value; }) {
    using Element = typename T::value_type;
    kv_MemberSource first = kv_SourceOf(kv_room<Element>.record);
    first.address = &m, first.count = std::tuple_size_v<T>, first.size = sizeof(Element);
    return first;
  } else {
    static_assert(std::is_aggregate_v<T>, "no type for a record");
    return {&m, Member::Record, [](Member& member) { member.record = &kv_TypeOf<T>(); }};
  }
}

template <class T>
inline constexpr auto kv_memberSources = kv_WithMembers(kv_room<T>.record, [](auto&... member) {
  return std::array<kv_MemberSource, sizeof...(member)>{kv_SourceOf(member)...};
});

kv_RecordType kv_Describe(const void* record, std::span<const kv_MemberSource> sources,
                          std::span<const char* const> names);

template <class T>
constexpr std::span<const char* const> kv_NamesOfMembers() {
  if constexpr (requires { T::FILE_NAMES; }) {
    static_assert(std::size(T::FILE_NAMES) == kv_memberSources<T>.size());
    return T::FILE_NAMES;
  } else {
    return kv_printedMembers<T>;
  }
}

template <class T>
const kv_RecordType& kv_TypeOf() {
  static const kv_RecordType type = kv_Describe(&kv_room<T>.record, kv_memberSources<T>, kv_NamesOfMembers<T>());
  return type;
}
