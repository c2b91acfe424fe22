#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "data/records/content_id.h"

struct NamedText;
struct kv_Column;

// Some columns hold a name as plain text, and what it names depends on the column of its type beside it: on the
// reward's category, on the kind of the condition.
class NamedTexts {
 public:
  static constexpr int NUMBER = CIDType::MAX;  // no name but digits

  NamedTexts(std::string_view table, const std::vector<kv_Column>& columns);

  // The kind of id that a cell of the row names, NUMBER, or NIL when it is just text.
  int kindAt(std::size_t column, const std::vector<std::string>& cells) const;
  // Whether what the cell names must be done before the row can be.
  bool isCondition(std::size_t column) const;

 private:
  struct Text {
    const NamedText* rule = nullptr;
    std::size_t type = 0;  // the column that says what is named,
    const kv_Names* types = nullptr;
  };
  std::vector<Text> m_texts;  // by column
};
