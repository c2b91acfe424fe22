#pragma once

#include "game/party/fellow_tile.h"
#include "ui/lists/list_control.h"

// What a picker of fellows lists: "5* 1p 2f" are the uids in their order, the first selected, the others with the marks
// of partner and formation. Of a server's uid only its last digits count.
inline std::string pickerRows(const kv_ListControl& list) {
  std::string text;
  for (int i = 0; i < list.DataProvider().length(); ++i) {
    const auto& row = *list.DataProvider().getItemAt<db_FellowData>(i);
    text += (i ? " " : "") + std::to_string(row.uid % 0x1000) + (row.selected ? "*" : "") + (row.formation ? "f" : "") +
            (row.partner ? "p" : "");
  }
  return text;
}

// The index of that fellow; -1 when it is not listed.
inline int pickerRowOf(const kv_ListControl& list, std::uint32_t uid) {
  for (int i = 0; i < list.DataProvider().length(); ++i)
    if (list.DataProvider().getItemAt<db_FellowData>(i)->uid % 0x1000 == uid) return i;
  return -1;
}
