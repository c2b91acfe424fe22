/*
 * Keeps one control lit by two effects and lets the mouse through to that control alone. Update
 * does the searching: whenever the weak m_target is gone or out of sight it calls find again, and
 * setTarget swaps target and effects together, so m_frame and m_light belong to the current one.
 * Begin and End reset through the same setTarget. Clicks are refused until the group invoker has
 * moved the command on to COMPLETED.
 */
#include "game/story/guides/commands/spotlight.h"

#include <algorithm>

#include "base/time/time_helper.h"
#include "data/constants/const_vars.h"
#include "data/enums/character_types.h"
#include "effect/effect_mgr.h"
#include "engine/core_engine.h"
#include "engine/mouse.h"
#include "game/story/guides/commands/screen_black.h"
#include "player/progress/information_model.h"
#include "player/user_db.h"
#include "ui/core/ui_helper.h"
#include "ui/ui_mgr.h"

using Black = kv_InformationCmd_ScreenBlackSwitch;
using Code = kv_ReturnCodeType;
using Spotlight = kv_InformationCmd_SpotlightObject;
using State = kv_EInformationCmdState;

namespace {

// The centre decides, not the whole area: a control 100 wide at x = -40 has its centre at 10 and
// counts as in view, at x = -60 it does not.
bool isInView(const kv_CoreControl& control) {
  const auto corner = control.LocalToGlobal(control.localpos());
  if (!corner) return false;
  const kv_Rectangle view = kv_EngineINST->GetViewPort();
  const double x = corner->x + control.width() / 2.0, y = corner->y + control.height() / 2.0;
  return x >= 0 && x <= view.width && y >= 0 && y <= view.height;
}

bool isShown(const kv_CoreControl& control) {
  if (!control.IsActivated() || !isInView(control)) return false;
  for (const kv_CoreControl* part = &control; part; part = part->Parent())
    if (!part->visible()) return false;
  return true;
}

// What a button is painted on may lie beside it: whatever is hardly larger than the control belongs to it.
kv_CoreControl& wholeOf(kv_CoreControl& control) {
  constexpr int MARGIN = 24;
  kv_CoreControl* whole = &control;
  while (kv_CoreControl* const parent = whole->Parent()) {
    // Measured against the control and not against the last whole, so that margins do not add up:
    // for a width of 100 a parent of 120 passes, but its own parent of 130 ends the climb, as 130
    // > 124.
    if (parent->width() > control.width() + MARGIN || parent->height() > control.height() + MARGIN) break;
    whole = parent;
  }
  return *whole;
}

}  // namespace

bool Spotlight::Begin() {
  if (!m_settings) return false;
  setTarget(nullptr);
  m_soughtSince = qd_TimeHelper::GetRealTickCount();
  kv_InformationCmdOf::Begin();
  return true;
}

void Spotlight::End() {
  setTarget(nullptr);
  kv_InformationCmdOf::End();
}

// The control may come with its screen a little later, and anew with that.
int Spotlight::Update(double) {
  constexpr std::int64_t PATIENCE_MS = 1000;
  if (hasLostTarget()) setTarget(find(*m_settings));
  // A control that is not found within 1000 ms counts as shown all the same, so that later
  // commands are not held up. The search goes on in the frames after that.
  const bool isDone = m_target.lock() || qd_TimeHelper::GetRealTickCount() - m_soughtSince >= PATIENCE_MS;
  if (GetCmdState() == State::BEGUN && isDone) SetCmdState(State::SHOWN);
  return GetCmdState();
}

// --- The control ---

kv_CoreControl* Spotlight::find(const Settings& settings) {
  const std::string& name = settings.m_Value01;
  const UIFileCID named = UIFileCID::names().value(settings.m_Value02);
  const UIFileCID id = named == UIFileCID::None ? UIFileCID::Navigation : named;
  const kv_CoreLayerUI* const screen = kv_UIMgr::INST->ckey_find(id);
  kv_CoreControl* const known = screen ? screen->InformationUISearcher(name) : nullptr;
  kv_CoreControl* const found = known ? known : kv_UIMgr::INST->ckey_findCustomID(id, name);
  // The same test as in hasLostTarget, so a control that is returned here is not dropped again in
  // the same state.
  return found && !found->isNullObject() && isShown(*found) ? found : nullptr;
}

const kv_CoreLayerUI* Spotlight::screenOf(const Settings& settings) {
  const bool isOn =
      settings.m_eActivate == InformationActivateType::Once || settings.m_eActivate == InformationActivateType::Keep_On;
  const kv_CoreControl* part = isOn ? find(settings) : nullptr;
  while (part && part->Parent()) part = part->Parent();
  return dynamic_cast<const kv_CoreLayerUI*>(part);
}

void Spotlight::setTarget(kv_CoreControl* target) {
  if (kv_EffectMgr::INST) {
    // The ids are set to 0 as they are handed over, so a second call does not stop the same
    // effects again.
    kv_EffectMgr::INST->Stop(std::exchange(m_frame, 0));
    kv_EffectMgr::INST->Stop(std::exchange(m_light, 0));
  }
  m_target = target;
  // A press on the former control must not be completed by a release on the new one.
  m_isPressed = false;
  if (!target) return;
  kv_CoreControl& whole = wholeOf(*target);
  m_light = Black::lightUp(whole);
  const kv_Matrix3D middle = qd_UIHelper::middleOf(whole);
  m_frame = kv_EffectMgr::INST->PlayFromKey(&whole, kv_ConstVars::INFORMATION_CMD_SPOTLIGHT_LIGHT, DepthType::front,
                                            {.matrix = &middle, .color = &Black::lightFor(&whole), .repeat = true});
}

bool Spotlight::hasLostTarget() const {
  const auto target = m_target.lock();
  return !target || !isShown(*target);
}

// --- Input ---

// A press inside and its release get through together, or the button would not click.
int Spotlight::OnMouseEventProc(kv_Mouse& mouse, kv_Touch&, kv_InputDevice&) {
  // Without a target nothing is held back here, and closesOnAnyTouch of the invoker lets any touch
  // go on.
  if (hasLostTarget()) return Code::E_FAILED_CONTINUE;
  if (GetCmdState() < State::COMPLETED || !qd_UIHelper::IsInTargetControl(mouse.CurPos(), *m_target.lock()))
    return Code::E_FAILED_BREAK;
  if (mouse.IsKeyDownOnce(kv_MouseType::LBUTTON)) m_isPressed = true;
  if (mouse.IsKeyUpOnce(kv_MouseType::LBUTTON) && std::exchange(m_isPressed, false))
    kv_UserDB::InformationModel().DispatchEventWith(kv_EventType_Information::TOUCH_SPOT_OBJECT);
  return Code::S_OK_CONTINUE;
}
