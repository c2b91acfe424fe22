/*
 * Holds the table of the battle screens, which battleScreens hands out as a span. Each row joins a
 * screen's id to its document, its layer group and, where it has one, the function that makes its
 * class.
 */
#include "game/battle/hud/battle_screens.h"

#include "data/enums/screen_ids.h"
#include "game/battle/hud/battle_minimap.h"
#include "game/battle/hud/fever_gauge.h"
#include "game/battle/hud/mission_brief_screen.h"
#include "game/battle/hud/mission_doing_info.h"
#include "game/battle/hud/mission_timer.h"
#include "game/battle/hud/revive_screen.h"
#include "game/battle/hud/skill_connect.h"
#include "game/battle/hud/skill_layer.h"
#include "game/battle/hud/target_gauge.h"

// MissionStart and SkillVoiceText name no maker, so that field keeps its default. MissionDoingInfo
// alone stands in the NORMAL group; the others are in TOP.
constexpr ScreenDef SCREENS[] = {
    {UIFileCID::Skill, "None", UILayerGroup::TOP, makeScreen<SkillUI>},
    {UIFileCID::MissionTargetingGuage, "media/UI/bin/targeting_hpgauge.ui.xml", UILayerGroup::TOP,
     makeScreen<TargetingGuage_UI>},
    {UIFileCID::MissionLPBar, "media/UI/bin/fever_gage.ui.xml", UILayerGroup::TOP, makeScreen<BattleFeverGauge>},
    {UIFileCID::MissionBrief, "media/UI/bin/mission_brief.ui.xml", UILayerGroup::TOP, makeScreen<MissionBrief_UI>},
    {UIFileCID::MissionDoingInfo, "media/UI/bin/mission_doing.ui.xml", UILayerGroup::NORMAL,
     makeScreen<MissionDoingInfo_UI>},
    {UIFileCID::MissionStart, "media/UI/bin/battle_start.ui.xml", UILayerGroup::TOP},
    {UIFileCID::MissionTimer, "media/UI/bin/mission_timer.ui.xml", UILayerGroup::TOP, makeScreen<MissionTimer_UI>},
    {UIFileCID::BattleMinimap, "media/UI/bin/battle_minimap.ui.xml", UILayerGroup::TOP, makeScreen<BattleMinimap>},
    {UIFileCID::SkillConnect, "media/UI/bin/skillconnect.ui.xml", UILayerGroup::TOP, makeScreen<SkillConnect_UI>},
    {UIFileCID::Revive, "media/ui/bin/popup/new_revive_pop.ui.xml", UILayerGroup::TOP, makeScreen<Revive_UI>},
    {UIFileCID::SkillVoiceText, "media/ui/bin/skill_voice_text.ui.xml", UILayerGroup::TOP},
};

// The span owns nothing. It stays valid because the table has static storage, so callers may keep
// it.
std::span<const ScreenDef> battleScreens() { return SCREENS; }
