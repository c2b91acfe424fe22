#include "game/results/results_screens.h"

#include "game/results/pages/exp_page.h"
#include "game/results/reward_preview_screen.h"

constexpr ScreenDef SCREENS[] = {
    {UIFileCID::RewardResult_Exp, "media/UI/bin/mission_reward_exp.ui.xml", UILayerGroup::NORMAL,
     makeScreen<MissionRewardResult_ExpUI>},
    {UIFileCID::RewardPreview, "media/UI/bin/mission_reward_preview.ui.xml", UILayerGroup::TOP,
     makeScreen<MissionReward_PreviewUI>},
    {UIFileCID::MissionResult_Win, "media/UI/bin/battle_result_win.ui.xml", UILayerGroup::TOP},
};

std::span<const ScreenDef> resultsScreens() { return SCREENS; }
