#include "game/quests/ui_effect_helper.h"

#include <vector>

#include "data/enums/character_types.h"
#include "data/enums/screen_ids.h"
#include "effect/effect_mgr.h"
#include "engine/core_engine.h"
#include "render/render_stacks.h"
#include "ui/ui_mgr.h"

namespace {

constexpr int EFFECT_MS = 1'000'000;

std::uint32_t darkenedFor = 0;  // an owner's key
std::vector<int>& effects = *new std::vector<int>;
std::uint32_t darkFrame = 0;  // in which the place was last drawn: what hides it hides the darkness

kv_ColorMatrix dimmed() {
  kv_ColorMatrix matrix;
  matrix.concatBrightness(-0.3);
  return matrix;
}

template <class Render>
void play(kv_EffectOwner* owner, Render render) {
  const auto call = [render](kv_IRenderer&, kv_EffectArgs&) { render(); };
  effects.push_back(kv_EffectMgr::INST->PlayProgramable(owner, DepthType::back, false, nullptr, call, EFFECT_MS));
}

// The last window may close when the client ends, after the effects.
void stop() {
  for (const int effect : std::exchange(effects, {}))
    if (kv_EffectMgr::INST) kv_EffectMgr::INST->Stop(effect);
  darkenedFor = 0;
}

void light(kv_CoreControl* control) {
  kv_ColorMatrix matrix = dimmed();
  matrix.Invert();
  play(control, [matrix] {
    if (darkFrame == kv_EngineINST->FrameCounter()) kv_ColorStack::Current().concat(matrix);
  });
}

}  // namespace

void qd_UIEffectHelper::TurnOnDeemed(kv_CoreControl& focused, std::span<kv_CoreControl* const> others) {
  stop();
  auto* const place = dynamic_cast<kv_EffectOwner*>(kv_RunningScene());
  if (!place) return;
  darkenedFor = focused.OwnerKey();
  play(place, [matrix = dimmed(), window = kv_Weak(dynamic_cast<kv_CoreLayerUI*>(&focused))] {
    if (kv_UIMgr::INST->isCovered(window.lock().get())) return;  // whatever opens over it stands in full light, too
    darkFrame = kv_EngineINST->FrameCounter();
    kv_ColorStack::Current().concat(matrix);
  });
  light(&focused);
  for (kv_CoreControl* const other : others) light(other);
  for (const UIFileCID voice : {UIFileCID::SystemMessage, UIFileCID::InformationLayout})  // they speak over all windows
    if (kv_CoreLayerUI* const screen = kv_UIMgr::INST->ckey_find(voice)) light(screen);
}

void qd_UIEffectHelper::TurnOffDeemed(const kv_CoreControl& focused) {
  if (darkenedFor == focused.OwnerKey()) stop();
}
