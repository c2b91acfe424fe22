#pragma once

#include "base/lists/lookup.h"
#include "protocol/records/player_records.h"

struct Account;

constexpr int SELECT_PARTNER = 2;  // the command of the request and its notice that changes the partner

// Null when the account has none of that uid.
auto* findFellow(auto& account, std::uint32_t uid) {
  return kv_FirstWith(account.m_vecFellow, &CFellowData::m_FellowUID, uid);
}

// The fellow that the account takes along into multiplayer missions, as it sets out. Without one its uid is 0.
CPartnerData partnerOf(const Account& account);
