/*
 * Opens the victory screen and runs its effects one after another. open sets the labels and starts
 * two effects at once; when the second leaves, the stars of a time attack light up in turn, each
 * scheduling the next. preload registers the same four effects ahead of time.
 */
#include "game/results/victory_banner.h"

#include <algorithm>

#include "base/events/event_schedule.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/character_types.h"
#include "data/enums/screen_ids.h"
#include "data/tables/world/mission_tables.h"
#include "effect/effect_mgr.h"
#include "game/worldmap/clear_time.h"
#include "ui/core/ui_helper.h"
#include "ui/ui_mgr.h"

namespace {

using Vars = kv_ConstVars;

constexpr double STAR_SECONDS = 0.5;

void play(kv_CoreControl& on, int effect, double scale = 1) {
  kv_Matrix3D middle = qd_UIHelper::middleOf(on);
  middle.prependScale(scale, scale, 1);
  kv_EffectMgr::INST->PlayFromKey(&on, effect, DepthType::front, {.matrix = &middle});
}

void light(kv_CoreLayerUI& banner, std::size_t star, std::size_t grade) {
  const kv_CoreControl& stars = banner.FindCustomId_Safety("group_star_gold");
  // Ends the chain at the grade or at the last star, whichever is smaller. A grade of 2 with three
  // stars lights star 0 after 0.5 s and star 1 after 1 s, then stops.
  if (star >= std::min(grade, stars.Children().size())) return;
  kv_CoreControl& next = *stars.Children()[star];
  play(next, Vars::MISSIONRESULT_SUCCESS_EFFECT03);
  const auto lit = [&banner, &next, star, grade] {
    next.setLocalColor(kv_ColorMatrix::IDENTITY);
    play(next, Vars::MISSIONRESULT_SUCCESS_EFFECT04);
    light(banner, star + 1, grade);
  };
  kv_EventScheduleMgr::INST->RegistDuration(STAR_SECONDS, {&banner, lit});
}

void lightStars(kv_CoreLayerUI& banner, int grade) {
  // Has to come before the cast to std::size_t, which would turn -1 into a huge grade.
  if (grade <= 0) return;
  kv_CoreControl& stars = banner.FindCustomId_Safety("group_star_gold");
  stars.setVisible(true);
  // An alpha of 0 hides the stars while their group is visible; light gives each its own colour
  // back.
  for (const auto& star : stars.Children()) star->setLocalColor(kv_ColorMatrix::tint(1, 1, 1, 0));
  light(banner, 0, std::size_t(grade));
}

}  // namespace

void VictoryBanner::preload() {
  for (const int effect : {Vars::MISSIONRESULT_SUCCESS_EFFECT01, Vars::MISSIONRESULT_SUCCESS_EFFECT02,
                           Vars::MISSIONRESULT_SUCCESS_EFFECT03, Vars::MISSIONRESULT_SUCCESS_EFFECT04})
    kv_EffectMgr::INST->RegistFromKey(effect);
}

void VictoryBanner::open(int missionCid, int timeAtkGrade, std::uint32_t timeAtkSeconds) {
  kv_CoreLayerUI* const banner = kv_UIMgr::INST->ckey_active(UIFileCID::MissionResult_Win);
  if (!banner) return;
  const kv_MissionExInfoType* const mission = kv_DataFactory::MissionEx().Get(missionCid);
  const bool isTimeAttack = mission && mission->m_TimeAtkMission;
  banner->Set_UIControlVisible("group_time_atk", isTimeAttack);
  // Hidden until lightStars shows it, so stars lit on an earlier opening do not appear at once.
  banner->Set_UIControlVisible("group_star_gold", false);
  banner->Set_UILabelText("label_time", clearTimeText(timeAtkSeconds));

  play(banner->FindCustomId_Safety("image_win"), Vars::MISSIONRESULT_SUCCESS_EFFECT01, 1.5);
  // The stars wait for the end of the second effect, so they do not start while it still plays.
  const auto ended = [banner, isTimeAttack, timeAtkGrade] {
    if (isTimeAttack && banner->IsActivated()) lightStars(*banner, timeAtkGrade);  // it also ends with the banner
  };
  kv_EffectMgr::INST->PlayFromKey(&banner->FindCustomId_Safety("group_win"), Vars::MISSIONRESULT_SUCCESS_EFFECT02,
                                  DepthType::back, {.leaving = {banner, ended}});
}
