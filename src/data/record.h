#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

#include "data/enums/enumeration.h"
#include "data/records/content_id.h"

// Records are plain structs without constructors: the rows of the tables, the messages, and what both are made of. The
// members stand in the order of the file's cells, and nothing else stands there. The type of a member says how files
// hold it, its name is the one that it has there, and a default other than 0 or "" is written behind `=`:
//   int, std::uint32_t, double, bool, std::string      a cell, an attribute
//   an enumeration, a content id                       a word, which reads as -1 when nobody knows it
//   another record                                     its cells in place; a child element
//   kv_Point                                           two whole numbers; a child element with X and Y
//   kv_List<Record, 5>                                 5 times its cells; any number of child elements
//   std::array<int, 10> m_nBaseExp_Type                10 cells; the attributes BaseExp_Type1 to BaseExp_Type10
//   kv_TextId, kv_SkippedCell, kv_NumberInXml<…>       see below
// An XML name is the member's name without "m_" and the small letters after it: m_vecGoodsList is "GoodsList". A record
// that has other names there lists them as FILE_NAMES.
//
// How to add a table. 1. Write its row into the header of its area, with the id first, and its name at the end there:
//   struct kv_CraftMaterialType {
//     ItemCID m_cidItemCID;
//     int m_nItemCount = 1;
//   };
//   struct kv_CraftInfoType {
//     CraftCID m_cidKey;
//     CategoryDetailType m_eCraft_Category = CategoryDetailType::Category_A;
//     int m_nCraft_Category_Order = 0;
//     kv_List<kv_CraftMaterialType, 5> m_vecCraft_Material;
//   };
//   namespace kv_DataFactory {
//   const kv_Table<kv_CraftInfoType>& CraftInfo();
//   }
// 2. Into the source file beside it, which includes "data/records/table_reader.h":
//   KV_TABLE_ROWS(kv_CraftInfoType);
// 3. Into data/tables.def, a line for the table.
// Then kv_DataFactory::CraftInfo().Get(id) gives the row.

template <class Row>
class kv_Table;  // data/records/table.h

// Any number of records; a row of cells always has places for SLOTS. Asked for one that it lacks, it gives an empty
// one.
template <class T, int Slots = 0>
struct kv_List : std::vector<T> {
  static constexpr int SLOTS = Slots;
  using std::vector<T>::vector;
  kv_List() = default;
  kv_List(const kv_List&) = default;
  kv_List(kv_List&&) noexcept = default;
  kv_List& operator=(const kv_List&) = default;
  kv_List& operator=(kv_List&&) noexcept = default;
  [[gnu::noinline]] constexpr ~kv_List() {}  // else every record compiles it anew
  const T& operator[](std::size_t i) const {
    static const T& none = *new T{};  // never destroyed: workers may still read when the client ends
    return i < this->size() ? this->data()[i] : none;
  }
};

// The id of a text, for members whose names don't end in "TID".
struct kv_TextId {
  int id;
  constexpr kv_TextId(int value = 0) : id(value) {}
  constexpr operator int() const { return id; }
};

// A cell that nobody reads. XML and binary files don't have it.
struct kv_SkippedCell {};

// A word in cells, but a number in XML, where a word will do as well.
template <class Enumeration>
struct kv_NumberInXml : Enumeration {
  using Enumeration::Enumeration;
  static constexpr bool NUMBER_IN_XML = true;
};
