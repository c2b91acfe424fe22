/*
 * Runs a timed show on a screen. start() enters RUNNING and lets a tween feed the progress call;
 * when the screen's animator reports the end, complete() enters HOLDING and, if the show holds,
 * sets a timer that leads to end(). end() and cancel() go back to IDLE. The callbacks check the
 * phase first, so a late or repeated one does nothing.
 */
#include "game/party/cut_in.h"

#include "base/events/event_schedule.h"
#include "data/constants/const_tids.h"
#include "data/enums/character_types.h"
#include "effect/effect_mgr.h"
#include "ui/animation/animator.h"
#include "ui/animation/keyframes.h"
#include "ui/core/ui_helper.h"
#include "ui/ui_mgr.h"

namespace {

constexpr double HOLD_SECONDS = 3;

// Places the effect behind the figure, moved by -100 on the y axis, and repeats it. The result is
// the handle that complete() needs to stop the running effect, or REFUSED without a figure or an
// effect manager.
int playOnFigure(kv_CoreControl* figure, int effectKey) {
  constexpr double UP = -100;
  if (!figure || !kv_EffectMgr::INST) return kv_EffectMgr::REFUSED;
  const kv_Matrix3D above = kv_Matrix3D::translation(0, UP);
  return kv_EffectMgr::INST->PlayFromKey(figure, effectKey, DepthType::back, {.matrix = &above, .repeat = true});
}

}  // namespace

CutIn::CutIn(kv_CoreLayerUI& screen) : kv_ScreenPart(screen) {
  screen.modeless = false;
  screen.SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { end(); }}));
}

CutIn::~CutIn() = default;

// cancel() comes first, while the screen's animator can still be reached; emptying m_show then
// releases whatever its callbacks have captured.
void CutIn::dispose() {
  cancel();
  m_show = {};
  kv_ScreenPart::dispose();
}

kv_CoreControl* CutIn::control(std::string_view customId) const {
  const auto layer = screen();
  return layer ? layer->FindCustomId(customId) : nullptr;
}

void CutIn::start(Show show) {
  cancel();
  const auto layer = screen();
  if (!layer) return;
  m_show = std::move(show);
  m_phase = RUNNING;
  if (kv_CoreControl* const button = control("btn_skip")) {
    qd_UIDataSettingHelper::SetEnableUI(button, true);
    // A handler that is already there stays, be it the screen's own or the one from an earlier
    // start(), so a second show adds no second skip.
    if (!button->evt_click()) button->setEvt_click({this, [this] { skip(); }});
  }
  m_tween = kv_Make<kv_TweenAnimation>(-1, "", m_show.ms);
  m_tween->drive({this, [this](double progress) { m_show.progress(progress); }}, 0, 1);
  layer->GetAnimator().addEventListener<&CutIn::onAnimationOver>(kv_AnimationEvent::OVER, this);
  layer->GetAnimator().BindAnimation(m_tween);
  layer->GetAnimator().PlayAnimation();

  if (kv_EffectMgr::INST)
    for (const int key : {m_show.effects.running, m_show.effects.onMark, m_show.effects.complete})
      kv_EffectMgr::INST->RegistFromKey(key);
  m_runningEffect = playOnFigure(figure(), m_show.effects.running);
}

void CutIn::skip() {
  if (const auto layer = screen(); layer && m_phase == RUNNING) layer->GetAnimator().StopAnimation(true);
}

// The screen's closing animation ends here too.
void CutIn::onAnimationOver() {
  if (m_phase == RUNNING && !isLeaving()) complete();
}

void CutIn::complete() {
  // The phase changes before any callback runs, so another skip() or animation event can't
  // complete the show twice.
  m_phase = HOLDING;
  qd_UIDataSettingHelper::SetEnableUI(control("btn_skip"), false);
  // The tween may have been stopped early, so the last value is sent explicitly.
  m_show.progress(1);
  m_show.complete();
  if (kv_EffectMgr::INST) kv_EffectMgr::INST->Stop(m_runningEffect);
  playInMiddle(mark(), m_show.effects.onMark, DepthType::front, false);
  playOnFigure(figure(), m_show.effects.complete);
  // The complete callback may itself have called end() or cancelled the show. The phase is then no
  // longer HOLDING, and no timer may start.
  if (!m_show.holds || m_phase != HOLDING) return;
  // What follows would cover a window that has come meanwhile and wants an answer.
  m_hold = kv_Make<kv_IBase>();
  const auto goOn = [this] { kv_UIMgr::INST->whenFree({m_hold.get(), [this] { end(); }}, screen().get()); };
  kv_EventScheduleMgr::INST->RegistDuration(HOLD_SECONDS, {m_hold.get(), goOn})->SetUseRealTick(true);
}

void CutIn::end() {
  if (m_phase == IDLE || isLeaving()) return;
  // Copied because the call may start another show, which replaces m_show. cancel() has set IDLE
  // by then, so a nested end() returns at once.
  const kv_Call<> follows = m_show.end;
  cancel();
  follows();
  if (const auto layer = screen()) layer->close();
}

void CutIn::cancel() {
  m_phase = IDLE;
  m_hold = nullptr;
  // Taking the tween out of the member makes a repeated cancel() stop here with nothing to remove.
  const auto tween = std::exchange(m_tween, nullptr);
  const auto layer = screen();
  if (!tween || !layer || !layer->animator()) return;
  layer->animator()->removeEventListener<&CutIn::onAnimationOver>(kv_AnimationEvent::OVER, this);
  layer->animator()->RemoveAnimation(tween.get());
}

void CutIn::onClosed() {
  // cancel() leaves m_show alone, so mark() still finds its control below.
  cancel();
  if (!kv_EffectMgr::INST) return;
  for (kv_CoreControl* owner : {figure(), mark()})
    if (owner) kv_EffectMgr::INST->StopOwner(owner);
}

void showCutProgress(const qd_UIDataSettingHelper::Panel& panel, double progress) {
  using namespace qd_UIDataSettingHelper;
  // The label works in percent and the gauge in fractions: a progress of 0.25 gives 25 here and
  // 0.25 there.
  panel.text("label_progress",
             ConvertBaseValueToString(progress * 100) + localText(kv_ConstTIDs::REINFORCECUT_PROEGRESS));
  panel.halves("img_progress_left", "img_progress_right", progress);
}

int playInMiddle(kv_CoreControl* owner, int effectKey, int depthType, bool repeats) {
  if (!owner || !kv_EffectMgr::INST) return kv_EffectMgr::REFUSED;
  const kv_Matrix3D middle = qd_UIHelper::middleOf(*owner);
  kv_EffectMgr::INST->RegistFromKey(effectKey);
  return kv_EffectMgr::INST->PlayFromKey(owner, effectKey, depthType, {.matrix = &middle, .repeat = repeats});
}
