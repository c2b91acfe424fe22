#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "objects/ref.h"
#include "ui/core/list_collection_data.h"

// A line of the chat. Name and text each stand in a mark with the digit of the line's colour, which names one of the
// formats that the rows' labels have: "{#4", the text, "#}". Nothing that a person wrote is a mark itself.
class kv_TileChattingData final : public kv_IListCollectionData {
 public:
  enum : int { WINDOW_ROW, BOX_ROW };

  std::string strUserId;  // empty for an empty row
  std::string strChatMessage;
  int eMessageType = 0;
  int eChatUIType = WINDOW_ROW;
};

using ChatLines = std::vector<kv_Ref<kv_TileChattingData>>;  // the oldest first; the screens share them

namespace ChatMarkup {

std::string onOneLine(std::string_view foreign, std::size_t longest);  // and cut, without a mark
std::string mark(int color, std::string_view foreign);                 // the same, cut where it is absurdly long
std::string shown(std::string_view marked);                            // without the marks
std::string shorten(std::string_view marked);                          // from 19 characters on, to those and "..."

}  // namespace ChatMarkup
