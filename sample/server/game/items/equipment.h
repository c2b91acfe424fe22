#pragma once

#include "data/record.h"

struct Account;
struct CItemWData;

int checkEquipping(const Account& account, const CItemWData* gear);  // 0, or why the player cannot put it on now
bool isShown(const Account& account, const CItemWData& gear);        // worn, and of use to the player's present class
ItemCID plainestWeapon(const Account& account);                      // of those for the present class
