#include "tables/named_text.h"

#include <fmt/format.h>

#include "base/string_helper.h"

void NamedTexts::check(std::span<const Named> kinds, int type, std::string_view text) const {
  for (const Named& named : kinds) {
    if (named.type != type) continue;
    if (named.kind == NUMBER ? !qd_StringHelper::isDigitNumber(text) : kv_KeyTable(named.kind).FindCid(text) <= 0)
      add(fmt::format("\"{}\" is no {}", text, named.kind == NUMBER ? "number" : CIDType::names().name(named.kind)));
  }
}
