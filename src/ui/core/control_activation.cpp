/*
 * Switches controls on and off, shows and hides them, and plays the animations and sounds that
 * belong to these changes. A trigger name leads to a play info; its animation is bound, set to its
 * first picture and then started on the control's one animator. Hiding may take two steps: the
 * control stays visible while "INVISIBLE" plays, and the end of that play hides it through
 * onHidden(). Showing or deactivating it in between goes through cancelHiding().
 */
#include <algorithm>

#include "engine/second_tap.h"
#include "ui/animation/animator.h"
#include "ui/animation/play_info.h"
#include "ui/animation/ui_sound_player.h"
#include "ui/core/control.h"
#include "ui/lists/kept_places.h"

// An id of -1 means that the animation is sought by name.
static kv_Animation* animationOf(const kv_Animator& animator, const kv_AnimationPlayInfo& info) {
  return info.TargetID != -1 ? animator.GetAnimationByID(info.TargetID) : animator.GetAnimationByName(info.TargetName);
}

// Half of a fade-in would still be there when its screen opens again.
static void finishShowing(kv_Animator& animator, const kv_CoreControl::PlayInfos& infos) {
  const auto showing = infos.find("VISIBLE");
  if (showing == infos.end() || !animator.IsPlayedAnimation()) return;
  const kv_Animation* const shown = animationOf(animator, showing->second);
  // Jumps to where the play would have ended: frame 0 in reverse, otherwise Duration. Another
  // animation that is bound is left alone.
  if (animator.BoundAnimation() == shown) animator.GoToFrameStop(animator.IsPlayReverse() ? 0 : shown->Duration);
}

// --- Activation ---

bool kv_CoreControl::OnActive() {
  const kv_Ref held(this);
  ActivatingCall();
  if (IsGone()) return false;
  // Without an animation to wait for the completion is called at once, so a class hears it either
  // way.
  if (!OnAnimationPlayInfo<&kv_CoreControl::OnActiveEffectComplete>("ACTIVE", kv_AnimationEvent::OVER, this))
    OnActiveEffectComplete();
  playSound(kv_eUISoundTrigger::ACTIVE);
  eachChild([](kv_CoreControl& child) { child.OnActive(); });
  if (IsGone()) return false;
  // Set only after the children: on a first activation, one added in ActivatingCall() stays
  // inactive until the walk above reaches it, and so starts once.
  m_bActivate = true;
  ActivedCall();
  return !IsGone();
}

void kv_CoreControl::OnDeActive() {
  const kv_Ref held(this);
  DeActivatingCall();
  if (m_playsHiding) cancelHiding(), m_bVisible = false;  // nobody would see it through
  // Must come before the stop, since it acts only while an animation is playing.
  if (m_Animator && m_playInfos) finishShowing(*m_Animator, *m_playInfos);
  if (m_Animator) m_Animator->StopAnimation();
  playSound(kv_eUISoundTrigger::DEACTIVE);
  if (m_SoundPlayer) m_SoundPlayer->StopAllRepeat();
  eachChild([](kv_CoreControl& child) { child.OnDeActive(); });
  m_bActivate = false;
  m_bReadyToDrag = false;  // the release will not reach it
  if (!IsGone()) DeActivedCall();
}

// --- Showing and hiding ---

void kv_CoreControl::setVisible(bool visible) {
  // A control that is still fading out counts as hidden here, so showing it goes through and
  // hiding it again does nothing.
  if (kv_KeptPlaces::isOn() && visible == (m_bVisible && !m_playsHiding)) return;
  if (m_uType == kv_EControlType::GROUP && visible != m_bVisible) kv_SecondTap::noteDeed();  // a part of a window
  if (visible) {
    // First, because it removes onHidden() from the shared animator; otherwise the end of
    // "VISIBLE" would hide the control.
    SetVisible_NoAnim(true);
    OnAnimationPlayInfo("VISIBLE");
  } else {
    m_playsHiding = OnAnimationPlayInfo<&kv_CoreControl::onHidden>("INVISIBLE", kv_AnimationEvent::OVER, this);
    if (!m_playsHiding) m_bVisible = false;
  }
  playSound(visible ? kv_eUISoundTrigger::VISIBLE : kv_eUISoundTrigger::INVISIBLE);
}

void kv_CoreControl::SetVisible_NoAnim(bool visible) {
  if (visible) cancelHiding();
  m_bVisible = visible;
}

void kv_CoreControl::onHidden() {
  // Cleared first, so that cancelHiding() only removes the listener and does not rewind the
  // finished animation.
  m_playsHiding = false;
  cancelHiding();
  m_bVisible = false;
}

// A fading that has begun goes back to its first picture, or the control would be shown faded out.
void kv_CoreControl::cancelHiding() {
  if (!m_Animator) return;
  m_Animator->removeEventListener<&kv_CoreControl::onHidden>(kv_AnimationEvent::OVER, this);
  if (m_playsHiding) OnAnimationPlayInfoPre("INVISIBLE");
}

// --- Play infos and sounds ---

kv_Animator& kv_CoreControl::GetAnimator() {
  if (!m_Animator) m_Animator = kv_Make<kv_Animator>(this);
  return *m_Animator;
}

// The header only declares kv_Animator, so its template gets the dispatcher through this function,
// where the class is complete.
kv_EventDispatcher& kv_CoreControl::animatorEvents() { return GetAnimator(); }

kv_CoreControl::PlayInfos& kv_CoreControl::GetAnimationPlayInfo() {
  if (!m_playInfos) m_playInfos = std::make_unique<PlayInfos>();
  return *m_playInfos;
}

bool kv_CoreControl::OnAnimationPlayInfoPre(std::string_view trigger) {
  if (!m_playInfos) return false;
  const auto found = m_playInfos->find(trigger);
  if (found == m_playInfos->end()) return false;
  const kv_AnimationPlayInfo& info = found->second;
  const kv_Ref animator(&GetAnimator());
  if (!animator->BindAnimation(animationOf(*animator, info))) return false;
  // Another animation has taken the animator, so the hiding is over. A trigger that fails above
  // leaves it going.
  m_playsHiding = false;
  return animator->GoToFrameStop(info.GoToFrame);
}

bool kv_CoreControl::OnAnimationPlayInfo(std::string_view trigger) {
  // dispose() drops m_playInfos, so IsGone() has to be asked before the entry is looked up again.
  if (!OnAnimationPlayInfoPre(trigger) || IsGone()) return false;
  return startPlayInfo(m_playInfos->find(trigger)->second);
}

bool kv_CoreControl::startPlayInfo(const kv_AnimationPlayInfo& info) {
  // The animator serves all triggers of the control, so the speed is set at every start.
  m_Animator->AnimationSpeed = info.PlaySpeed;
  return info.IsPlayReverse ? m_Animator->PlayReverseAnimation(info.DelayTime, info.LoopCount, info.IsIncludeLoopDelay)
                            : m_Animator->PlayAnimation(info.DelayTime, info.LoopCount, info.IsIncludeLoopDelay);
}

void kv_CoreControl::setSoundContainer(kv_Ref<kv_UISoundPlayer> player) {
  const auto before = std::exchange(m_SoundPlayer, std::move(player));
  // Setting the same player again must not dispose of it.
  if (before && before != m_SoundPlayer) before->dispose();
}

void kv_CoreControl::playSound(int trigger) {
  // The copy holds the player should the call replace it.
  if (const auto player = m_SoundPlayer) player->PlayTriggered(trigger);
}

// --- Local states ---

static constexpr std::string_view STATE_NAMES[] = {"normal", "deactivated", "on_active", "on_deactive"};
// This checks the count, not the order: a name's index is its state, as "on_active" at 2 is
// LS_ON_ACTIVE.
static_assert(std::size(STATE_NAMES) == kv_CoreControl::LS_NEXT);

int kv_CoreControl::StateToUint(std::string_view name) const {
  // An unknown name gives the end of the array, 4, which equals LS_NEXT and becomes -1.
  const int state = int(std::ranges::find(STATE_NAMES, name) - STATE_NAMES);
  return state < LS_NEXT ? state : -1;
}

std::string_view kv_CoreControl::StateToString(int value) const {
  // LS_DISPOSED and the states that a class adds from LS_NEXT on have no name here.
  return value >= 0 && value < LS_NEXT ? STATE_NAMES[value] : "";
}
