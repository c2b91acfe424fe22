/*
 * Opens the start banner, plays up to two effects at its middle and closes it after SHOWN_MS;
 * nothing happens if the banner cannot be opened.
 */
#include "game/battle/hud/mission_start.h"

#include "base/events/event_helper.h"
#include "data/constants/const_vars.h"
#include "data/enums/character_types.h"
#include "data/enums/screen_ids.h"
#include "effect/effect_mgr.h"
#include "ui/core/ui_helper.h"
#include "ui/ui_mgr.h"

namespace {

constexpr int SHOWN_MS = 1400;

void play(kv_CoreLayerUI& banner, int effect, int depth) {
  const kv_Matrix3D middle = qd_UIHelper::middleOf(banner);
  // An id of 0 stands for no effect.
  if (effect != 0) kv_EffectMgr::INST->PlayFromKey(&banner, effect, depth, {.matrix = &middle});
}

}  // namespace

void kv_ShowMissionStart() {
  kv_CoreLayerUI* const banner = kv_UIMgr::INST->ckey_active(UIFileCID::MissionStart);
  if (!banner) return;
  banner->SetInputEnable(false);
  banner->belongToPlace();
  play(*banner, kv_ConstVars::MISSIONSTART_EFFECT01, DepthType::back);
  play(*banner, kv_ConstVars::MISSIONSTART_EFFECT02, DepthType::front);
  // The banner closes after 1400 ms, whether or not its effects have ended.
  qd_EventHelper::DispatchEvent(SHOWN_MS, {banner, [banner] { banner->close(); }});
}
