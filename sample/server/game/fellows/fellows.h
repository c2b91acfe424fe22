#pragma once

#include "protocol/records/player_records.h"

struct Account;

constexpr int SELECT_PARTNER = 2;  // the command of the request and its notice that changes the partner

// The fellow that the account takes along into multiplayer missions, as it sets out. Without one its uid is 0.
CPartnerData partnerOf(const Account& account);
