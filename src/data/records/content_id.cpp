#include "data/records/content_id.h"

#include <array>

namespace {

// Never destroyed: rows are still printed at exit.
auto& tables = *new std::array<kv_KeyParser, CIDType::MAX>;

}  // namespace

const kv_KeyParser& kv_KeyTable(int kind) {
  static const kv_KeyParser& none = *new kv_KeyParser;
  return kind >= 0 && kind < CIDType::MAX ? tables[std::size_t(kind)] : none;
}

void kv_SetKeyTable(int kind, kv_KeyParser names) { tables[std::size_t(kind)] = std::move(names); }
