#pragma once

#include <cstdint>

#include "game/scenes/panel.h"

struct kv_FishInfoType;
struct kv_ItemBaseInfoType;

// Write into a panel what only rods, lures and fish have, after SetItemDetailDefaultInfo (item_fillers.h). For an item
// without the rows that they need they write nothing. Sizes are millimetres.
namespace qd_UIDataSettingHelper {

// With a uid of 0, or one that the player does not hold, it shows what the tables say.
void SetItemFishRodEffectInfo(const Panel& panel, int itemCid, std::uint32_t itemUid = 0);
void SetItemFishLureEffectInfo(const Panel& panel, int itemCid);
void SetItemFishEffectInfo(const Panel& panel, int itemCid);

std::string toughnessText(const kv_ItemBaseInfoType& item, std::uint32_t uid);  // 12/50; "-" for a rod in a store
std::string heldLuresText(int itemCid);                                         // 1,234

// Four pictures of digits, "img_fish_size_" and a number from startIndex on, and the unit. They can tell up to 99.99 m.
void SetImageFishSize(const Panel& panel, int size, int startIndex = 0);
// The same, and the mark of a large catch, "img_big" or "img_special". A size of 0 is no catch.
void showFishSize(const Panel& panel, const kv_FishInfoType& fish, int size);

// Of a grade up to 10, in a group of two sets of five. They begin at its left.
void showFishStars(const Panel& panel, std::string_view base, int grade);

}  // namespace qd_UIDataSettingHelper
