#include "game/battle/step_mission_play.h"

// How the fallen of a multi mission are shown and revived.

void Step_MissionPlay::UserDieRevivePopup(std::uint32_t) {}
void Step_MissionPlay::ViewReviveSkill(std::uint32_t, int) {}
void Step_MissionPlay::SendResurrctCast(const Net_CoreEntity*) {}
void Step_MissionPlay::NotifyResurrectionStatus(std::uint32_t, std::uint32_t, int) {}
void Step_MissionPlay::ReviveComplete(std::uint32_t, int) {}
void Step_MissionPlay::ReviveSkillEnd(std::uint32_t) {}
void Step_MissionPlay::IngResurectUserOut(std::uint32_t) {}
void Step_MissionPlay::PortalUserRevive() {}
void Step_MissionPlay::DeactiveRevive() {}
void Step_MissionPlay::showFalls() {}
