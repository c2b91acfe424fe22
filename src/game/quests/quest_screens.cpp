#include "game/quests/quest_screens.h"

#include "game/quests/quest_icons.h"

constexpr ScreenDef SCREENS[] = {
    {UIFileCID::QuestIcon, "None", UILayerGroup::TOP, makeScreen<QuestIcon_UI>},
};

std::span<const ScreenDef> questScreens() { return SCREENS; }
