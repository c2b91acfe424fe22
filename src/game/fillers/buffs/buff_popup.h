#pragma once

#include <string>

struct CBuffData;

// Lists the player's buffs. A tap on one shows what it does, until the next tap.
namespace ApplyBuffInfoPopupHelper {

void OpenPopup();  // another one each time

}  // namespace ApplyBuffInfoPopupHelper

// How a buff is shown, wherever that is. The texts are empty for a kind without a row.
int buffIcon(const CBuffData& buff);  // of ETC_64; -1 for a kind without one
std::string buffName(const CBuffData& buff);
std::string buffDescription(const CBuffData& buff);
