#pragma once

#include <span>
#include <string_view>

#include "data/content_id.h"
#include "data/item_types.h"
#include "tables/checks.h"

// Some columns hold names as plain text, and what they name depends on another column: on the reward's category, on the
// condition's type.

constexpr int NUMBER = CIDType::MAX;  // no name but digits
struct Named {
  int type;
  int kind;  // of id
};

class NamedTexts {
 public:
  NamedTexts(Findings& findings, std::string_view table, int row) : m_findings(findings), m_table(table), m_row(row) {}
  void check(std::span<const Named> kinds, int type, std::string_view text) const;
  void add(std::string_view what) const { m_findings.add(m_table, m_row, what); }

 private:
  Findings& m_findings;
  std::string_view m_table;
  int m_row;
};

inline constexpr Named PRESENTS[] = {{PresentType::Item, CIDType::ItemCID},
                                     {PresentType::Coupon, CIDType::CouponCID},
                                     {PresentType::Fellow, CIDType::FellowCID}};
