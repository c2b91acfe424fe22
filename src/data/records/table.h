#pragma once

#include <algorithm>
#include <functional>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "data/enums/words.h"
#include "data/record.h"
#include "data/records/place_index.h"

class kv_CSV;
struct kv_ListType;
struct kv_Member;
namespace pugi {
struct xml_node_struct;
}

// Where the cells of a table's rows stand.
enum class kv_TableLayout {
  Keyed,     // a number that counts the rows, the key, the fields
  Numbered,  // the key, the fields
  Leading,   // alike, but the record itself doesn't hold its key: binary rows have it once and not twice
};

// What stands in one cell of a table's rows.
struct kv_Column {
  std::string name;                 // as in XML, with the way to it: "Craft_Material[2].ItemCID"
  std::string usual;                // the cell of a row that doesn't say anything else
  const kv_Names* names = nullptr;  // of cells that hold a word,
  int kind = CIDType::NIL;          // and whose rows it names
  bool isSkipped = false;           // the row doesn't read it
  bool isText = false;              // a kv_TextId

  // Two names mislead: the "text" in a scene is a line of a dialogue, and the first value of a guide's layout a text.
  bool isTextId() const {
    return isText || name.ends_with("TextID") || name.ends_with("LayoutValue01") ||
           (name.ends_with("TID") && !name.ends_with("NPC_Dialog_TID"));
  }
};

struct kv_TableForm {
  int kind = CIDType::NIL;  // whose names stand for the keys; NIL: all keys are numbers
  kv_TableLayout layout = kv_TableLayout::Keyed;
  bool hasXml = true;
};

// One table in any of the forms of its file. Filled once, on whatever thread, and only read from then on.
class kv_CoreParser {
 public:
  kv_CoreParser(const kv_CoreParser&) = delete;  // it knows where its rows stand
  virtual ~kv_CoreParser();

  int Count() const { return int(m_keys.size()); }
  const std::vector<int>& Keys() const { return m_keys; }  // in the order of the file
  bool has(int key) const { return placeOf(key) >= 0; }

  // False: the file as a whole can't be used, and what stands in the table is worth nothing. A row that only misses its
  // key is left out, and a second one with the same key replaces the first.
  bool readCsv(kv_CSV& csv);
  bool readXml(pugi::xml_node_struct* root);
  bool readBinary(std::string_view bytes);

  std::string writeCsv() const;
  std::string writeBinary() const;

  // For developers' tools, which know no rows: the cells of one, as a CSV file holds them. The key is none of them.
  std::vector<kv_Column> columns() const;
  std::vector<std::string> cells(int key) const;

  // What was wrong with the file, a line each, for the log.
  std::vector<std::string> problems;
  bool isUsable = true;    // what reading the file gave
  double readingTime = 0;  // ms
  kv_Words words;

 protected:
  kv_CoreParser(kv_TableForm form, const kv_ListType& type, void* rows);
  int placeOf(int key) const;

 private:
  enum class Key { Known, Unknown, NoNames };
  Key resolve(std::string_view text, int& key);
  bool hadNames();
  std::span<const kv_Member> fields() const;
  std::span<const kv_Member> binaryFields() const;
  void* rowFor(int key);
  std::string keyText(int key) const;

  kv_TableForm m_form;
  const kv_ListType& m_type;
  void* m_rows;
  std::vector<int> m_keys;
  kv_PlaceIndex m_places;
};

template <class Row>
const kv_ListType& kv_RowsType();

// The rows of a table in the order of the file: for (const auto& row : table) …
template <class Row>
class kv_Table : public kv_CoreParser {
 public:
  explicit kv_Table(kv_TableForm form) : kv_CoreParser(form, kv_RowsType<Row>(), &m_rows) {}

  // Null when no row has that id. Rows stay where they are for the whole run.
  const Row* Get(int id) const {
    const int place = placeOf(id);
    return place < 0 ? nullptr : &m_rows[std::size_t(place)];
  }
  auto begin() const { return m_rows.begin(); }
  auto end() const { return m_rows.begin() + Count(); }

  // The rows with that value in a field, in the order of the file. Only for the main thread, as the first question
  // about a field sorts the table by it. A function of the row does in place of a field.
  //   for (const auto* goods : kv_DataFactory::StoreGoodsData().With<&kv_StoreGoodsInfoType::m_cidStore_CID>(store)) …
  template <auto Field>
  std::span<const Row* const> With(int value) const {
    const auto valueOf = [](const Row* row) { return int(std::invoke(Field, *row)); };
    auto [place, isNew] = m_sorted.try_emplace(&FIELD<Field>);
    if (isNew) {
      for (const Row& row : *this) place->second.push_back(&row);
      std::ranges::stable_sort(place->second, {}, valueOf);
    }
    const auto first = std::ranges::lower_bound(place->second, value, {}, valueOf);
    return {first, std::ranges::upper_bound(first, place->second.end(), value, {}, valueOf)};
  }

 private:
  template <auto Field>
  static inline char FIELD = 0;  // an address for each; not const, or a linker may merge them

  kv_List<Row> m_rows;  // with room for rows that were left out
  mutable std::map<const void*, std::vector<const Row*>> m_sorted;
};

// Made by KV_TABLE_ROWS in the source file that knows the row.
template <class Row>
std::unique_ptr<kv_CoreParser> kv_MakeTable(kv_TableForm form);
