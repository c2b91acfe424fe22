#pragma once

#include <string_view>

#include "ui/lists/list_item.h"

class kv_Icon;
struct kv_RewardType;

// How the windows of a quest show what it pays beside money.
namespace QuestRewards {

inline constexpr std::string_view NO_MONEY = "000";

bool isGiven(const kv_RewardType& reward);  // a table's row has places for four
void showIcon(kv_Icon& icon, const kv_RewardType& reward);

// For kv_TileQuestReward: the icon's category and index, count, name, level, and the path of the grade's picture.
kv_Ref<kv_FormItem> row(const kv_RewardType& reward);
kv_Ref<kv_FormItem> emptyRow();

}  // namespace QuestRewards
