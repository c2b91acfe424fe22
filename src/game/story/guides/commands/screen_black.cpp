/*
 * Darkens the running place, or the open screens when a full screen one covers it, by multiplying
 * colours through long-lasting effects. darken() records the surroundings it acted on, and Update
 * runs it again when they change. Controls that must stand out multiply by the inverse matrix,
 * which lightFor() hands out only where a darkening really lies, so the two cancel.
 */
#include "game/story/guides/commands/screen_black.h"

#include <algorithm>

#include "data/enums/character_types.h"
#include "effect/effect_mgr.h"
#include "game/places/step_core_running.h"
#include "game/story/information_manager.h"
#include "render/render_stacks.h"
#include "ui/ui_mgr.h"

using Self = kv_InformationCmd_ScreenBlackSwitch;
using State = kv_EInformationCmdState;

Self::kv_InformationCmd_ScreenBlackSwitch(kv_EventDispatcher* guideEvents) : kv_InformationCmdOf(guideEvents) {
  setLevel(0.4);
}

void Self::InitCmd(int infoCID) {
  kv_InformationCmdOf::InitCmd(infoCID);
  // The record holds a percentage: 40 gives the level 0.4.
  if (m_settings) setLevel(m_settings->m_eScreenType * 0.01);
}

// What is dark already follows at once.
void Self::setLevel(double level) {
  // At level 0.4 the inverse scales by 2.5, and 0.4 times 2.5 is 1, the original colour.
  m_colmat = kv_ColorMatrix::tint(level, level, level, 1);
  m_colmatInv = m_colmat;
  m_colmatInv.Invert();
}

std::string Self::TestDrive(std::span<const std::string>) {
  if (darken()) SetCmdState(State::SHOWN);
  return {};
}

bool Self::Begin() {
  if (!m_settings) return false;
  // A completed step has left its darkening in place, so the next one takes it over without
  // restarting the effects.
  if (GetCmdState() == State::COMPLETED) {
    SetCmdState(State::SHOWN);
    return true;
  }
  kv_InformationCmdOf::Begin();
  if (!darken()) return false;
  SetCmdState(State::SHOWN);
  return true;
}

void Self::End() {
  kv_InformationCmdOf::End();
  stopEffects();
}

// In another place, and where a screen now hides the world, nothing is dark any more.
int Self::Update(double) {
  if (GetCmdState() >= State::SHOWN && surroundings() != m_surroundings) darken();
  return GetCmdState();
}

// --- The darkening ---

Self::Surroundings Self::surroundings() {
  const auto* const place = Step_CoreRunning::running();
  const kv_CoreLayerUI* const screen = kv_UIMgr::INST->LastestFullScreenActivated();
  return {place ? place->OwnerKey() : 0, screen ? screen->OwnerKey() : 0, kv_InformationManager::isInterrupted()};
}

bool Self::darken() {
  stopEffects();
  // Recorded before the early returns, so that Update does not try again until something changes.
  m_surroundings = surroundings();
  Step_CoreRunning* const place = Step_CoreRunning::running();
  if (!place) return false;
  // Counts as success without any effect. The end of the interruption changes the surroundings,
  // and Update then darkens.
  if (m_surroundings.isInterrupted) return true;
  if (m_surroundings.fullScreen == 0) {
    darken(*place);  // and with it all that is drawn above
  } else {
    const auto darkenScreen = [this](kv_CoreLayerUI& screen) {
      m_owners.push_back(screen.OwnerKey());
      darken(screen);
    };
    // A child is drawn within its parent and is already dark with it; a second effect would give
    // 0.4 times 0.4, or 0.16.
    for (const auto& screen : kv_UIMgr::INST->ActivatedUIs())
      if (!screen->Parent()) darkenScreen(*screen);
    // The panel may be activated after this, which need not change the surroundings, so it is
    // darkened in advance. Its own light then has something to cancel.
    if (kv_CoreLayerUI* const layout = kv_UIMgr::INST->ckey_find(UIFileCID::InformationLayout);
        layout && !layout->IsActivated())
      darkenScreen(*layout);
  }
  return true;
}

void Self::darken(kv_EffectOwner& owner) {
  const auto render = [this](kv_IRenderer&, kv_EffectArgs&) { kv_ColorStack::Current().concat(m_colmat); };
  m_effectId.push_back(
      kv_EffectMgr::INST->PlayProgramable(&owner, DepthType::back, true, nullptr, {this, render}, EFFECT_MS));
}

void Self::stopEffects() {
  for (const int effect : std::exchange(m_effectId, {}))
    if (kv_EffectMgr::INST) kv_EffectMgr::INST->Stop(effect);
  m_owners.clear();
}

// --- What stands out ---

bool Self::isDarkened(const kv_CoreControl* control) const {
  if (GetCmdState() == State::IDLE || m_effectId.empty() || m_surroundings.place == 0) return false;
  if (m_surroundings.fullScreen == 0) return true;
  // Only top screens are recorded as owners, so the search climbs from the control through its
  // parents. A null control, the world, ends at false here.
  for (; control; control = control->Parent())
    if (std::ranges::count(m_owners, control->OwnerKey()) > 0) return true;
  return false;
}

const kv_ColorMatrix& Self::lightFor(const kv_CoreControl* control) {
  // The cast gives null when no such command is found, and the identity is returned.
  const auto* const darkening =
      dynamic_cast<Self*>(kv_InformationManager::GetInformationCmd(kv_EInformationCmdType::SCREEN_BLACK_SWITCH));
  return darkening && darkening->isDarkened(control) ? darkening->m_colmatInv : kv_ColorMatrix::IDENTITY;
}

int Self::lightUp(kv_CoreControl& control) {
  const auto render = [&control](kv_IRenderer&, kv_EffectArgs&) {
    // Looked up at each draw, so the control follows a darkening that begins, changes or ends
    // later. The control is held by reference and must outlive the effect.
    kv_ColorStack::Current().concat(lightFor(&control));
  };
  return kv_EffectMgr::INST->PlayProgramable(&control, DepthType::back, true, nullptr, {&control, render}, EFFECT_MS);
}
