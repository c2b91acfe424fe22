/*
 * Lists the screens of a mission's results, tying each id to its layout file, its layer group and,
 * where it has a class of its own, the function that makes it.
 */
#include "game/results/results_screens.h"

#include "data/enums/screen_ids.h"
#include "game/results/pages/exp_page.h"
#include "game/results/pages/friend_page.h"
#include "game/results/pages/item_page.h"
#include "game/results/pages/money_page.h"

// Both friend screens share one class and differ in id and layout. The win and lose banners name
// no maker and lie in the TOP group, while the pages are in NORMAL.
constexpr ScreenDef SCREENS[] = {
    {UIFileCID::RewardResult_Exp, "media/UI/bin/mission_reward_exp.ui.xml", UILayerGroup::NORMAL,
     makeScreen<MissionRewardResult_ExpUI>},
    {UIFileCID::MissionResult_Win, "media/UI/bin/battle_result_win.ui.xml", UILayerGroup::TOP},
    {UIFileCID::RewardResult_Money, "media/UI/bin/mission_reward_money.ui.xml", UILayerGroup::NORMAL,
     makeScreen<MissionRewardResult_Money>},
    {UIFileCID::RewardResult_Friend_Single, "media/ui/bin/mission_reward_friend_s.ui.xml", UILayerGroup::NORMAL,
     makeScreen<MissionRewardResult_Friend>},
    {UIFileCID::RewardResult_Friend_Multi, "media/ui/bin/mission_reward_friend_m.ui.xml", UILayerGroup::NORMAL,
     makeScreen<MissionRewardResult_Friend>},
    {UIFileCID::RewardResult_Item, "media/UI/bin/mission_reward_item.ui.xml", UILayerGroup::NORMAL,
     makeScreen<MissionRewardResult_Item>},
    {UIFileCID::MissionResult_Lose, "media/UI/bin/battle_result_lose.ui.xml", UILayerGroup::TOP},
};

// The span points into a constant array that lives as long as the program.
std::span<const ScreenDef> resultsScreens() { return SCREENS; }
