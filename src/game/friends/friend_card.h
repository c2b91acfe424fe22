#pragma once

#include <string>
#include <string_view>

class kv_CoreLayerUI;
struct COtherUserData;

// What a row of the friend screen and the popup that finds friends both show of somebody: name, level, what they lend,
// and whether they are there.
namespace FriendCard {

void show(kv_CoreLayerUI& layer, const COtherUserData& user, std::string_view classIcon, std::string_view dragonIcon);

std::string levelText(int level);  // "Lv" in the label's second format, and the number in its first

}  // namespace FriendCard
