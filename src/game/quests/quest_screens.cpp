/*
 * Holds the table that ties the ids of the quest and achievement screens to their layout, layer
 * group and factory, and hands it out as a read-only view.
 */
#include "game/quests/quest_screens.h"

#include "data/enums/screen_ids.h"
#include "game/quests/achievement_icon.h"
#include "game/quests/achievement_window.h"
#include "game/quests/quest_icons.h"
#include "game/quests/quest_reward_screen.h"
#include "game/quests/quest_screen.h"

constexpr ScreenDef SCREENS[] = {
    {UIFileCID::QuestIcon, "None", UILayerGroup::TOP, makeScreen<QuestIcon_UI>},
    {UIFileCID::Quest, "media/UI/bin/quest.ui.xml", UILayerGroup::TOP, makeScreen<Quest_UI>},
    {UIFileCID::QuestReward, "media/UI/bin/questcomplete.ui.xml", UILayerGroup::TOP, makeScreen<QuestReward_UI>},
    {UIFileCID::Achievement, "media/UI/bin/longterm_goal.ui.xml", UILayerGroup::TOP, makeScreen<Achievement_UI>},
    {UIFileCID::Achievement_icon, "media/UI/bin/longterm_quest_icon.ui.xml", UILayerGroup::TOP,
     makeScreen<AchievementIcon_UI>},
};

// The span points into a constant array of static lifetime, so callers may keep it.
std::span<const ScreenDef> questScreens() { return SCREENS; }
