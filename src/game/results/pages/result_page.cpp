/*
 * Handles confirming and skipping for the result pages. A tap on the button and the back key both
 * end in onConfirm, the key by way of a click event that is sent only while the button could be
 * tapped. A phased page also feeds a sequencer from Update, and a press leaves a flag for the
 * derived page to act on. Its black backdrop and its title are effects that belong to the page, so
 * deactivating it stops both.
 */
#include "game/results/pages/result_page.h"

#include "data/enums/character_types.h"
#include "effect/effect_args.h"
#include "effect/effect_mgr.h"
#include "engine/core_engine.h"
#include "render/context3d_manager.h"
#include "ui/core/ui_events.h"

namespace {

constexpr double TITLE_X = 580, TITLE_Y = 50;
constexpr int FOR_GOOD_MS = 1000000;

void fillView(kv_IRenderer& renderer) {
  const kv_PushedProgram program(kv_Shader2DType::BASIC);
  const kv_Rectangle view = kv_EngineINST->GetOriginalViewPort();
  renderer.FillRect(int(view.x), int(view.y), int(view.width), int(view.height), 0xFF000000);
}

}  // namespace

MissionResultPage::MissionResultPage() {
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { clickConfirm(); }}));
}

void MissionResultPage::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  SetFullScreen(true);
  modeless = false;  // or presses would reach the pages that were left
  onClick(CONFIRM, [this] { onConfirm(); });
}

// The exchange empties the member before the call runs, so a callback that sets a new one through
// whenConfirmed does not lose it afterwards.
void MissionResultPage::onConfirm() { std::exchange(m_confirmed, nullptr)(); }

bool MissionResultPage::canConfirm() const {
  const kv_CoreControl* const button = FindCustomId(CONFIRM);
  if (!button || !button->inputenable || !button->IsEnable()) return false;
  // One hidden ancestor, or one that keeps input from its children, is enough to block the back
  // key. The button's own inputchildren does not matter, as the click is meant for the button
  // itself.
  for (const kv_CoreControl* control = button; control; control = control->Parent())
    if (!control->visible() || (control != button && !control->inputchildren)) return false;
  return true;
}

void MissionResultPage::clickConfirm() {
  if (canConfirm()) FindCustomId(CONFIRM)->dispatchEventWith(kv_EventType_UIEvent::CLICK);
}

void MissionResultPage::ShowConfirmBtn(bool show) {
  Set_UIControlVisible(CONFIRM, show);
  Set_UIControlInputEnable(CONFIRM, show, show);
}

PhasedResultPage::PhasedResultPage() : m_PhaseMgr({this, [this](const PhaseStep& step) { RunPhase(step); }}) {}

void PhasedResultPage::runPhases(bool run) {
  // Phase 0 has length 0, so it runs again at each update until RunPhase sets another phase.
  if (run) m_PhaseMgr.SET_PHASE(0, 0);
  else m_PhaseMgr.CLEAR();
}

void PhasedResultPage::playTitle(int effectKey) {
  const kv_Matrix3D place = kv_Matrix3D::translation(TITLE_X, TITLE_Y);
  kv_EffectMgr::INST->PlayFromKey(this, effectKey, DepthType::front, {.matrix = &place});
}

void PhasedResultPage::ActivedCall() {
  MissionResultPage::ActivedCall();
  kv_EffectMgr::INST->PlayProgramable(
      this, DepthType::back, true, nullptr, [](kv_IRenderer& renderer, kv_EffectArgs&) { fillView(renderer); },
      FOR_GOOD_MS);
}

void PhasedResultPage::DeActivedCall() {
  if (kv_EffectMgr::INST) kv_EffectMgr::INST->StopOwner(this);  // it goes before the screens when the client ends
  MissionResultPage::DeActivedCall();
}

void PhasedResultPage::Update(double elapsed) {
  MissionResultPage::Update(elapsed);
  m_PhaseMgr.UpdatePhase(elapsed);
}

int PhasedResultPage::OnMouseDown(kv_Point point, kv_Mouse& mouse) {
  const int result = MissionResultPage::OnMouseDown(point, mouse);
  // Set whatever the base made of the press, so a tap on a control counts as a skip too.
  m_bSkip = true;
  return result;
}
