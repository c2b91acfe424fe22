/*
 * Runs one skill button as a state machine: a request to change is checked against a fixed table,
 * waits while an effect that will end is still playing, and then ends the old state before it
 * begins the new one. Beginning and ending a state set its colour, effects, push scale and
 * cool-down display, which Update and InRender then carry on from frame to frame. A tap and any
 * doubt about the state go out as events with the skill's CID, and the listener answers by asking
 * for another state. PUSH and NETWORK_LOCK run against a time limit, so a lost answer does not
 * block the button for good.
 */
#include "game/battle/hud/skill_button.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/events/event_helper.h"
#include "base/time/tween.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/combat/skill_presentation_tables.h"
#include "effect/effect_mgr.h"
#include "game/actors/actor_core_entity.h"
#include "game/actors/entities/actor_cash_manager.h"
#include "game/actors/players/net_user.h"
#include "game/actors/skills/skill_manager.h"
#include "game/battle/hud/skill_button_group.h"
#include "game/fillers/characters/character_fillers.h"
#include "game/fillers/skills/skill_panels.h"
#include "game/friends/friend_helper.h"
#include "render/render_stacks.h"
#include "rules/skills/skill_kinds.h"
#include "sound/effect_players.h"
#include "ui/controls/icon.h"
#include "ui/controls/image_material.h"
#include "ui/controls/texture_mask.h"
#include "ui/core/ui_helper.h"
#include "ui/text/text_label.h"
#include "ui/text/text_markup.h"

namespace {

using B = SkillButtonEx;

constexpr double PUSHED_SCALE = 0.8, PUSH_SECONDS = 0.2;
constexpr int LONGEST_SHOWN = 99;  // seconds; of more the other label tells

// From each state, those that it can be asked to change to.
bool leadsTo(int from, int to) {
  // Folds states into a mask with one bit for each: DISABLED (1) and CONDITION_READY01 (3) give
  // binary 1010.
  static constexpr auto set = [](auto... states) { return ((1U << states) | ...); };
  // The present state is the index, so the rows must stand in the order of the enum, and a new
  // state needs its row at the same place.
  static constexpr std::array<unsigned, B::STATES> NEXT{
      /* NONE */ set(B::E_STATE_DISABLED, B::E_STATE_ENABLED, B::E_STATE_CONDITION_READY01, B::E_STATE_NETWORK_LOCK,
                     B::E_STATE_WAIT_MISSION),
      /* DISABLED */ set(B::E_STATE_ENABLED, B::E_STATE_CONDITION_READY01, B::E_STATE_NETWORK_LOCK),
      /* ENABLED */
      set(B::E_STATE_DISABLED, B::E_STATE_CONDITION_READY01, B::E_STATE_PUSH, B::E_STATE_NETWORK_LOCK),
      /* CONDITION_READY01 */
      set(B::E_STATE_DISABLED, B::E_STATE_ENABLED, B::E_STATE_CONDITION_READY02, B::E_STATE_PUSH),
      /* CONDITION_READY02 */ set(B::E_STATE_DISABLED, B::E_STATE_ENABLED, B::E_STATE_PUSH, B::E_STATE_NETWORK_LOCK),
      /* PUSH */ set(B::E_STATE_CANCEL, B::E_STATE_LAUNCH),
      /* CANCEL */ set(B::E_STATE_DISABLED, B::E_STATE_ENABLED, B::E_STATE_CONDITION_READY01),
      /* LAUNCH */ set(B::E_STATE_CANCEL, B::E_STATE_COOLING, B::E_STATE_COOLING_END),
      /* COOLING */ set(B::E_STATE_COOLING_END),
      /* COOLING_END */ set(B::E_STATE_DISABLED, B::E_STATE_ENABLED, B::E_STATE_CONDITION_READY01),
      /* NETWORK_LOCK */ set(B::E_STATE_NETWORK_UNLOCK),
      /* NETWORK_UNLOCK */
      set(B::E_STATE_DISABLED, B::E_STATE_ENABLED, B::E_STATE_CONDITION_READY01, B::E_STATE_CONDITION_READY02),
      /* WAIT_MISSION */ set(B::E_STATE_MISSION_START),
      /* MISSION_START */ set(B::E_STATE_DISABLED, B::E_STATE_ENABLED, B::E_STATE_CONDITION_READY01),
  };
  // The range is checked first, because a shift by a negative or too large count is undefined. The
  // state it comes from is not checked and must be a real one.
  return to >= 0 && to < B::STATES && (NEXT[std::size_t(from)] & 1U << to) != 0;
}

const kv_ColorMatrix& disabledColor() {
  // Read once, at the first use, and never freed: m_stateColor keeps a bare pointer to it.
  static const kv_ColorMatrix& color = *[] {
    auto* const read = new kv_ColorMatrix;
    read->copyFromString(kv_ConstVars::SKILLBTN_COLMAT_DISABLED);
    return read;
  }();
  return color;
}

}  // namespace

// --- Its parts ---

void SkillButtonEx::InitializedCall() {
  inputenable = false;
  SetBackKey(std::nullopt);
  bind("group_iconarea", m_iconArea);
  bind("group_fronteffect", m_front);
  bindOptional("group_synergy", m_synergy);
  bind("icon_skill", m_icon);
  bindOptional("icon_synergy", m_synergyIcon);
  bind("img_bg", m_background);
  bindOptional("mask_cooldown", m_coolMask);
  bindOptional("label_cooldown", m_coolLabel);
  bindOptional("label_cooldown_extra", m_coolLabelExtra);

  m_icon->SetCategory(IconType::SKILL);
  m_icon->addEventListener<&SkillButtonEx::onClickedButton>(kv_EventType_UIEvent::CLICK, this);
  m_icon->countsEachTap = true;  // players hammer it, and a fight sends all the time
  // These share the button with the icon, which alone listens for the tap, so they must not catch
  // it. The optional ones may be null.
  for (kv_CoreControl* const quiet :
       std::initializer_list<kv_CoreControl*>{m_front.get(), m_synergy.get(), m_background.get(), m_coolMask.get(),
                                              m_coolLabel.get(), m_coolLabelExtra.get()})
    if (quiet) quiet->SetInputEnable(false);
  if (m_synergy) m_synergy->SetVisible_NoAnim(false);
  stopCoolDown();
}

void SkillButtonEx::RegistCaching() {
  if (kv_SoundManager::INST) kv_SoundManager::INST->CacheFromKey(kv_ConstVars::SKILLBTN_SND_CLICK);
  if (!kv_EffectMgr::INST) return;
  for (const int key :
       {kv_ConstVars::SKILLBTN_EFF_CONDITION_READY_START, kv_ConstVars::SKILLBTN_EFF_CONDITION_READY_DOING,
        kv_ConstVars::SKILLBTN_EFF_LAUNCH, kv_ConstVars::SKILLBTN_EFF_LAUNCH_EX})
    kv_EffectMgr::INST->RegistFromKey(key);
}

void SkillButtonEx::dispose() {
  if (IsGone()) return;
  stopAll();
  // The dispatcher goes after stopAll and before the base, so nothing more reaches the group from
  // here.
  m_events->dispose();
  // A launch effect is not stopped by stopAll. With its record gone, a late completion finds no
  // serial and changes nothing.
  m_playing.clear();
  kv_CoreLayerUI::dispose();
}

void SkillButtonEx::InitSkillInfo(SkillButtonGroup* group, int skillCid, int element) {
  if (skillCid == 0) return;
  m_group = group;
  m_skillCid = skillCid;
  // Kept before the exit below, so the group can still judge the skill's condition when there is
  // no row for its look.
  m_skill = kv_DataFactory::Skill().Get(skillCid);
  const kv_VskillInfoType* const look = kv_DataFactory::VskillInfo().Get(skillCid);
  if (!look) return;
  m_icon->index = look->m_nSkill_Icon;
  m_background->setMaterial(GetValidBMaterialId(element));
  // The synergy mark was hidden at initialization and comes up just for a skill with a condition
  // effect.
  if (!m_skill || !qd_SkillHelper::IsExistConditionEffect(*m_skill) || !m_synergy) return;
  m_synergy->SetVisible_NoAnim(true);
  if (!m_synergyIcon) return;
  m_synergyIcon->SetCategory(IconType::SYNERGY_CONDITION);
  m_synergyIcon->index = look->m_nSynergyCondition_Icon;
}

int SkillButtonEx::GetValidBMaterialId(int element) const {
  return qd_UIDataSettingHelper_Tab::GetValidBMaterialId(element);
}

// --- Changing its state ---

void SkillButtonEx::ChangeState(int state) {
  // A request for the present state or for one out of reach is dropped, so callers may ask freely.
  // One that is in reach but must wait is noted once, and is checked again when the effect ends,
  // because the state may be another by then.
  if (IsGone() || state == m_state || !leadsTo(m_state, state)) return;
  if (CanNextState()) {
    onEndState(m_state);
    enter(state);
  } else if (!std::ranges::count(m_reserved, state)) {
    m_reserved.push_back(state);
  }
}

void SkillButtonEx::ChangeStateForce(int state) {
  if (IsGone()) return;
  // Neither the table nor a running effect is asked. The old state is still ended properly, and
  // whatever was reserved is forgotten.
  Clear();
  enter(state);
}

void SkillButtonEx::Clear() {
  // Runs while m_state still names the state whose timer, tween or cool-down has to be undone.
  onEndState(m_state);
  while (!m_playing.empty()) stop(m_playing.back().key);
  // By now each effect's record is gone, so the completions of the stopped ones could not bring in
  // a reserved state.
  m_state = E_STATE_NONE;
  m_reserved.clear();
}

bool SkillButtonEx::IsInStateRange(int begin, int end, bool checkPending) const {
  // Both bounds count, and the range leans on the order of the enum: ENABLED to CONDITION_READY02
  // takes in 2, 3 and 4.
  const auto isIn = [&](int state) { return state >= begin && state <= end; };
  return isIn(m_state) || (checkPending && std::ranges::any_of(m_reserved, isIn));
}

void SkillButtonEx::enter(int state) {
  // Set before the state's own work, since some of that asks for the next state at once: CANCEL
  // asks for DISABLED, and the table must see CANCEL as the origin.
  m_state = state;
  onBeginState(state);
}

void SkillButtonEx::onBeginState(int state) {
  switch (state) {
    case E_STATE_DISABLED:
    case E_STATE_WAIT_MISSION:
      m_stateColor = &disabledColor();
      break;
    case E_STATE_ENABLED:
      m_stateColor = &kv_ColorMatrix::IDENTITY;
      m_isConditionEffect = false;
      break;
    case E_STATE_CONDITION_READY01:
      m_stateColor = &kv_ColorMatrix::IDENTITY;
      play(kv_ConstVars::SKILLBTN_EFF_CONDITION_READY_START, false);
      break;
    case E_STATE_CONDITION_READY02:
      m_stateColor = &kv_ColorMatrix::IDENTITY;
      play(kv_ConstVars::SKILLBTN_EFF_CONDITION_READY_DOING, true);
      break;
    case E_STATE_PUSH:
      // Update counts this down. Without an answer in 2 seconds, onWaitedTooLong gives the button
      // back.
      m_overTime = TIME_FREEZING_CHECK;
      tweenPush(PUSHED_SCALE);
      break;
    case E_STATE_LAUNCH:
      play(m_isConditionEffect ? kv_ConstVars::SKILLBTN_EFF_LAUNCH_EX : kv_ConstVars::SKILLBTN_EFF_LAUNCH, false);
      break;
    case E_STATE_COOLING:
      startCoolDown();
      break;
    case E_STATE_CANCEL:
    case E_STATE_COOLING_END:
      // Both states are only passed through: the button goes grey, and the group is then asked
      // what it should really show. Should an effect still be playing, DISABLED is reserved like
      // any other request.
      ChangeState(E_STATE_DISABLED);
      invalidate();
      break;
    case E_STATE_NETWORK_LOCK:
      m_overTime = TIME_FREEZING_CHECK;
      m_stateColor = &disabledColor();
      break;
    case E_STATE_MISSION_START:
      invalidate();
      break;
    default:
      break;
  }
}

void SkillButtonEx::onEndState(int state) {
  switch (state) {
    case E_STATE_CONDITION_READY01:
      stop(kv_ConstVars::SKILLBTN_EFF_CONDITION_READY_START);
      // Passed on as an event, because the caller may be about to enter another state. If that was
      // DISABLED or PUSH, the table drops this request when it comes. If the start effect simply
      // ran out, the button is still in CONDITION_READY01 and goes on to the lasting effect. That
      // change ends CONDITION_READY01 once more and sends a second request, which is ignored as
      // the state is the same.
      qd_EventHelper::DispatchEvent(1, {this, [this] { ChangeState(E_STATE_CONDITION_READY02); }});
      break;
    case E_STATE_CONDITION_READY02:
      stop(kv_ConstVars::SKILLBTN_EFF_CONDITION_READY_DOING);
      m_isConditionEffect = false;
      break;
    case E_STATE_PUSH:
      // Launch and cancel alike end the wait; a timer left running would later throw the button
      // out of a state that awaits nothing.
      m_overTime = 0;
      tweenPush(1);
      break;
    case E_STATE_COOLING:
      stopCoolDown();
      break;
    case E_STATE_NETWORK_LOCK:
      m_overTime = 0;
      break;
    default:
      break;
  }
}

void SkillButtonEx::invalidate() {
  // The CID goes along because one listener serves all the buttons of a group.
  m_events->dispatchEventWith(kv_EventType_SkillButton::SKILL_BUTTON_INVALIDATE, m_skillCid);
}

// --- Effects ---

bool SkillButtonEx::CanNextState() const { return std::ranges::all_of(m_playing, &Playing::repeats); }

void SkillButtonEx::play(int effectKey, bool repeats) {
  // There is one record for a key at most, since stop looks for the key and takes the first it
  // finds.
  stop(effectKey);
  if (!kv_EffectMgr::INST) return;
  const kv_Matrix3D centre = qd_UIHelper::middleOf(*m_front);
  // The same effect may be started again before the end of its last run is reported. The serial
  // tells the two apart, where the key could not.
  const unsigned serial = ++m_plays;
  // A repeating effect gets no completion: it is ended by stop, and no state waits for it.
  const kv_Call<> ended = repeats ? kv_Call<>() : kv_Call<>{this, [this, serial] { onEffectEnded(serial); }};
  const int id = kv_EffectMgr::INST->PlayFromKey(m_front.get(), effectKey, DepthType::front,
                                                 {.matrix = &centre, .repeat = repeats, .leaving = ended});
  // An effect that did not start leaves no record; otherwise the button would wait for an end that
  // never comes.
  if (id > 0) m_playing.push_back({effectKey, id, repeats, serial});
}

// Its record goes first: stopping runs the completion, which must not take the next state.
void SkillButtonEx::stop(int effectKey) {
  const auto found = std::ranges::find(m_playing, effectKey, &Playing::key);
  if (found == m_playing.end()) return;
  const int id = found->effectId;
  m_playing.erase(found);
  if (kv_EffectMgr::INST) kv_EffectMgr::INST->Stop(id);
}

void SkillButtonEx::onEffectEnded(unsigned serial) {
  // Nothing erased means that stop had already taken the record, so the effect was broken off and
  // whoever did that sets the state.
  if (std::erase_if(m_playing, [&](const Playing& playing) { return playing.serial == serial; }) == 0) return;
  // Emptied before any state ends or begins, so that a request made on the way is kept for later
  // and does not mix with the old ones.
  const std::vector<int> reserved = std::exchange(m_reserved, {});
  onEndState(m_state);
  // Searched from the newest back, for the first that the present state leads to. With COOLING and
  // then COOLING_END reserved during LAUNCH, COOLING_END is entered and COOLING is dropped.
  const auto next = std::find_if(reserved.rbegin(), reserved.rend(), [&](int s) { return leadsTo(m_state, s); });
  if (next != reserved.rend()) enter(*next);
}

// --- Taps ---

bool SkillButtonEx::push() {
  if (!IsInStateRange(E_STATE_ENABLED, E_STATE_CONDITION_READY02, false)) return false;
  // Forced, so that a condition's start effect still playing does not hold up the answer to the
  // tap. The state is PUSH before the group hears of it, which keeps this button out of the lock
  // that follows: PUSH does not lead to NETWORK_LOCK.
  ChangeStateForce(E_STATE_PUSH);
  m_events->dispatchEventWith(kv_EventType_SkillButton::SKILL_BUTTON_CLICKED, m_skillCid);
  return true;
}

void SkillButtonEx::onClickedButton() {
  // A tap that the state does not take stays silent.
  if (push()) kv_PlayerSe::Play(kv_ConstVars::SKILLBTN_SND_CLICK);
}

void SkillButtonEx::tweenPush(double scale) {
  // Two tweens at once would both write the scale, as when a quick answer comes while the button
  // is still shrinking.
  if (m_pushTween) m_pushTween->dispose();
  m_pushTween = nullptr;
  // Without a juggler nothing would drive the tween, and at the goal there is nothing to move, so
  // the value is simply set.
  if (!kv_Juggler::INST || m_pushScale == scale) return setTween_scale_push(scale);
  m_pushTween = kv_Make<kv_Tween>(PUSH_SECONDS);
  m_pushTween->setTransitionFunc([](double ratio) { return Lerp::easeOutQuint(ratio, 0, 1, 1); });
  m_pushTween->animate<&SkillButtonEx::tween_scale_push, &SkillButtonEx::setTween_scale_push>(this, scale);
  kv_Juggler::INST->add(m_pushTween);
}

// --- Time ---

void SkillButtonEx::Update(double elapsed) {
  kv_CoreLayerUI::Update(elapsed);
  // The base's update may have disposed of the button.
  if (IsGone()) return;
  if (m_state == E_STATE_COOLING) {
    // Held at the total, so the share never goes past 1. Running out does not end the state: that
    // takes COOLING_END or a forced change from outside.
    m_coolElapsed = std::min(m_coolElapsed + elapsed, m_coolTotal);
    showCoolDown();
  }
  if (m_overTime <= 0) return;
  // Equality counts as over. With 0.5 left and 0.5 elapsed, subtracting would leave 0, which means
  // that nothing is awaited, and the button would stay locked.
  if (m_overTime <= elapsed) onWaitedTooLong();
  else m_overTime -= elapsed;
}

void SkillButtonEx::onWaitedTooLong() {
  stopAll();
  // Set directly, since PUSH leads only to CANCEL and LAUNCH, and NETWORK_LOCK only to its
  // unlocking. From NONE the group can choose disabled, enabled or lit.
  m_state = E_STATE_NONE;
  invalidate();
}

void SkillButtonEx::stopAll() {
  m_overTime = 0;
  m_stateColor = &kv_ColorMatrix::IDENTITY;
  stop(kv_ConstVars::SKILLBTN_EFF_CONDITION_READY_START);
  stop(kv_ConstVars::SKILLBTN_EFF_CONDITION_READY_DOING);
  stopCoolDown();
  if (m_pushTween) m_pushTween->dispose();
  m_pushTween = nullptr;
  // Disposing of the tween leaves the scale wherever it was, so it is put back by hand.
  m_pushScale = 1;
  m_isConditionEffect = false;
}

// Without a record of the skill nothing shows, and the state stays until the cool-down's end.
void SkillButtonEx::startCoolDown() {
  // The group is held weakly and may be gone, as may its actor; either way there is no record to
  // show.
  const auto group = m_group.lock();
  Actor_CoreEntity* const owner = group ? group->Owner() : nullptr;
  const kv_SkillData* const skill = owner ? owner->SkillManager().SkillSlot().GetSkill(m_skillCid) : nullptr;
  if (!skill) return;
  m_coolElapsed = 0;
  // Milliseconds become seconds: 12500 gives 12.5.
  m_coolTotal = skill->mRemainCoolTime / 1000.0;
  m_stateColor = &disabledColor();
  if (m_coolMask) m_coolMask->SetVisible_NoAnim(true);
  if (m_coolLabel) m_coolLabel->SetVisible_NoAnim(true);
  showCoolDown();
}

void SkillButtonEx::showCoolDown() {
  // The share that has passed: 3 of 12 seconds give 0.25. A total of 0 gives 0 instead of a
  // division by zero.
  const double fraction = m_coolTotal > 0 ? m_coolElapsed / m_coolTotal : 0;
  if (m_coolMask) m_coolMask->DrawPieMask(fraction, 60, 60, 60, -std::numbers::pi / 2);
  if (m_coolTotal <= 0) return;
  const double remaining = m_coolTotal - m_coolElapsed;
  // Touched only when the answer changes, not in each frame. The extra label shows at 99.5 seconds
  // left and is hidden at 99.
  if (m_coolLabelExtra && m_coolLabelExtra->visible() != (remaining > LONGEST_SHOWN))
    m_coolLabelExtra->SetVisible_NoAnim(remaining > LONGEST_SHOWN);
  // Rounded up, so 2.1 seconds read as 3, and 0 comes only when nothing is left; the label is then
  // emptied.
  const int seconds = int(std::ceil(remaining));
  if (!m_coolLabel || seconds == m_shownSeconds) return;
  m_shownSeconds = seconds;
  m_coolLabel->setText(seconds > 0 ? std::to_string(seconds) : "");
}

void SkillButtonEx::stopCoolDown() {
  m_coolElapsed = m_coolTotal = 0;
  // No real count is -1, so the next cool-down writes its label even if it starts with the number
  // shown last.
  m_shownSeconds = -1;
  // A state that wants grey sets it when it begins, which is after this, as the old state is ended
  // first.
  m_stateColor = &kv_ColorMatrix::IDENTITY;
  for (kv_CoreControl* const shown :
       std::initializer_list<kv_CoreControl*>{m_coolMask.get(), m_coolLabel.get(), m_coolLabelExtra.get()})
    if (shown) shown->SetVisible_NoAnim(false);
}

// --- Drawing: only the icon shrinks and goes grey ---

void SkillButtonEx::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  for (std::size_t i = 0; i < Children().size(); ++i) {
    // The reference keeps the child alive while it draws, even if the list lets go of it
    // meanwhile.
    const kv_Ref child = Children()[i];
    if (child != m_iconArea) {
      child->Render(renderer, args);
      continue;
    }
    const double x = child->local_x() + child->width() / 2.0, y = child->local_y() + child->height() / 2.0;
    const kv_Pushed pushed;
    kv_ColorStack::Current().concat(*m_stateColor);
    kv_Matrix3D& matrix = kv_MatrixStack::Current();
    // Scales about the icon's centre: the steps act on a point in reverse, moving the centre to
    // the origin, scaling, and moving back. With the centre at 40 and a scale of 0.8, 40 stays 40
    // and 0 goes to 8.
    matrix.prependTranslation(x, y);
    matrix.prependScale(m_pushScale, m_pushScale);
    matrix.prependTranslation(-x, -y);
    child->Render(renderer, args);
  }
}

// --- The friend's ---

// The friend comes in for a moment only, and would be without clothes until those have been loaded.
void SkillButtonFriend::RegistCaching() {
  SkillButtonEx::RegistCaching();
  if (ActorCashManager* const cache = ActorCashManager::INST)
    cache->keep(FriendHelper::Create_FriendSkillUserFromUserDB());
}

void SkillButtonFriend::InitFriendSkillInfo(std::string_view userName, int gender, int classCid) {
  if (auto* const name = FindCustomId<kv_TextLabel>("label_name")) name->setText(kv_TextMarkup::plain(userName));
  auto* const icon = FindCustomId<kv_Icon>("icon_class");
  // The name and the class icon are each optional in the document; without one the other still
  // shows.
  if (!icon) return;
  icon->SetCategory(IconType::CLASS);
  icon->index = qd_UIDataSettingHelper::classIconIndex(kv_DataFactory::Class().Get(classCid), gender);
}
