/*
 * Builds a row of skill buttons for one actor and decides what each of them shows. Events from the
 * actor and from the player's data move the button concerned or set bits in m_bitmaskFlush, and
 * Update works those off once a frame, the lock before the unlock and the refresh last. A tap
 * locks the other buttons and sends the skill; its launch or cancellation unlocks them again. The
 * buttons filter what they are asked through their own table of states, so a refresh can go to all
 * of them at any time. Reset takes back the listeners and the timer.
 */
#include "game/battle/hud/skill_button_group.h"

#include <algorithm>

#include "base/events/event_helper.h"
#include "base/events/event_schedule.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/combat/skill_tables.h"
#include "data/tables/items/item_tables.h"
#include "game/actors/players/net_user.h"
#include "game/actors/skills/skill_helper.h"
#include "game/actors/skills/skill_manager.h"
#include "game/battle/hud/skill_button.h"
#include "game/battle/step_mission_play.h"
#include "player/monitors.h"
#include "player/progress/mission_events.h"
#include "player/social/friend_model.h"
#include "player/social/friend_skill_table.h"
#include "player/user_db.h"
#include "rules/skills/skill_checks.h"
#include "rules/skills/skill_conditions.h"
#include "rules/skills/skill_kinds.h"
#include "sound/ducking.h"
#include "sound/effect_players.h"
#include "world/entities/entity_factory.h"

namespace {

using Skill = kv_EventType_SkillMonitor;
using Actor = kv_EventType_NetEntity;

constexpr double CONDITION_SECONDS = 0.3;  // between two looks at the conditions on the actor itself
constexpr std::string_view BUTTON_KEY = "reserved://hud_skill_button";

}  // namespace

// The actor is held weakly, so this is null once it has gone, and each caller has to check.
Actor_CoreEntity* SkillButtonGroup::Owner() const { return m_pOwner.lock().get(); }

void SkillButtonGroup::setOwner(Actor_CoreEntity* owner) {
  m_pOwner = owner;
  m_ownerId = owner ? owner->ID() : 0;
  // Taken over now, so that onChangeTarget reacts to a real change and not to the target the actor
  // already had.
  m_targetId = owner ? owner->GetLockOnTarget() : 0;
}

// --- Building ---

Step_CoreRunning* runningMission() {
  Step_CoreRunning* const scene = Step_CoreRunning::running();
  return scene && scene->IsInMission() ? scene : nullptr;
}

bool isMultiMode() {
  const Step_MissionPlay* const mission = Step_MissionPlay::running();
  return mission && mission->GetMultiMode();
}

void SkillButtonGroup::InitSkillButton(Actor_CoreEntity* owner, const FriendSkillUserData* friendSkill,
                                       const SkillDocuments& sources) {
  if (!owner) return;
  setOwner(owner);
  const auto* const itsClass = kv_DataFactory::Class().Get(owner->Stats().GetInt(kv_EStatsBasic::CLASS_TYPE));
  if (!itsClass) return;
  // Listening begins before there are buttons; the skill handlers cope with a CID that has none.
  hearSkills(*owner);
  hearOwner(*owner);
  hearStateEffects();
  hearPlayerData<&SkillButtonGroup::onFriendSkillLaunched>(Skill::SKILL_LAUNCHED_FRIEND);
  hearPlayerData<&SkillButtonGroup::onFriendSkillEnd>(Skill::SKILL_END_FRIEND);
  hearPlayerData<&SkillButtonGroup::onStartMission>(kv_EventType_Mission::START_MISSION);
  hearPlayerData<&SkillButtonGroup::onStartMission>(kv_EventType_Mission::TELEPORT);

  const Step_CoreRunning* const mission = runningMission();
  // Outside a mission the group listens but stays without buttons.
  if (!mission) return;
  hearTargetsEnd(isMultiMode());
  InitCharStaus(sources.status);

  const int state = mission->GetSceneState();
  const bool isInPlay = state == Step_CoreRunning::STATE_TELEPORTING || state == Step_CoreRunning::STATE_PLAYING;
  for (const ButtonSkill& skill : SortActiveSkillInfo(*itsClass)) {
    const auto* const row = kv_DataFactory::Skill().Get(skill.skillCid);
    const auto button = CreateSkillButton(skill.skillCid, sources.button, row ? int(row->m_eElemental_Type) : 0);
    if (!button) continue;
    // Must come before invalidate, whose listener, RefreshSkill, looks the button up in the list
    // by its CID.
    addButton(button);
    // In play the group decides at once. Otherwise the button waits in a state that leads only to
    // MISSION_START, so the refresh requested below cannot light it early.
    if (isInPlay) button->invalidate();
    else button->ChangeState(SkillButtonEx::E_STATE_WAIT_MISSION);
  }
  // Counted before the friend's button joins the list, so that the regular look at the conditions
  // covers the actor's own skills alone.
  m_nActiveSkill = m_skillBtnList.size();
  watchConditions();
  request(BM_REFRESH_SKILALL);
  ArrangeSkillPos();
  if (friendSkill && !isMultiMode()) addFriendButton(sources.friendButton, *friendSkill, isInPlay);
}

void SkillButtonGroup::hearSkills(kv_EventDispatcher& actor) {
  hear<&SkillButtonGroup::onRefreshDue>(actor, Skill::SKILL_BEGIN, this);
  hear<&SkillButtonGroup::onRefreshDue>(actor, Skill::SKILL_CASTING_START, this);
  hear<&SkillButtonGroup::onSkillLaunch>(actor, Skill::SKILL_LAUNCHED, this);
  hear<&SkillButtonGroup::onSkillCancel>(actor, Skill::SKILL_CANCEL, this);
  // An error is handled like a cancellation: the tapped button has to come free, and the others
  // have to be unlocked.
  hear<&SkillButtonGroup::onSkillCancel>(actor, Skill::SKILL_ERROR, this);
  hear<&SkillButtonGroup::onRefreshDue>(actor, Skill::SKILL_END, this);
  hear<&SkillButtonGroup::OnSkillCoolTimeBegin>(actor, Skill::SKILL_COOLTIME_BEGIN, this);
  hear<&SkillButtonGroup::OnSkillCoolTimeEnd>(actor, Skill::SKILL_COOLTIME_END, this);
  hear<&SkillButtonGroup::onSkillStatusReset>(actor, Skill::SKILL_STATUS_RESET, this);
  hear<&SkillButtonGroup::onChangeTarget>(actor, kv_EventType_Selection::CHANGE_SELECTION, this);
  hear<&SkillButtonGroup::OnUpdateStatusHP>(actor, Actor::UPDATE_DAMAGE_HP, this);
}

void SkillButtonGroup::hearOwner(kv_EventDispatcher& actor) {
  hear<&SkillButtonGroup::onDamagedTarget>(actor, Actor::UPDATE_DAMAGE_HP_TARGET, this);
  hear<&SkillButtonGroup::onUpdateSnapshot>(actor, Actor::UPDATE_SNAPSHOT, this);
  hear<&SkillButtonGroup::onUpdateSnapshot>(actor, Actor::UPDATE_SNAPSHOT_DRAGON, this);
  hear<&SkillButtonGroup::onSwitchToPartner>(actor, Actor::FELLOW_SWITCH_TO_PARTNER, this);
}

void SkillButtonGroup::hearStateEffects() {
  using State = kv_EventType_StateEffectMonitor;
  hearPlayerData<&SkillButtonGroup::onSkillStateEffect>(State::SKILL_STATE_EFFECT_BEGIN);
  hearPlayerData<&SkillButtonGroup::onSkillStateEffect>(State::SKILL_STATE_EFFECT_END);
}

void SkillButtonGroup::hearTargetsEnd(bool inMulti) {
  using Monitor = kv_EventType_ActorMonitor;
  // In multi mode the target is given up when its actor is removed, otherwise as soon as it dies.
  hearPlayerData<&SkillButtonGroup::onRemmoveTarget>(inMulti ? Monitor::REMOVE_ACTOR : Monitor::DIE_ACTOR);
}

void SkillButtonGroup::Reset() {
  // Each entry takes back one listener. The list is emptied before they run, so a second Reset
  // finds nothing to take back.
  for (const kv_Call<>& takeBack : std::exchange(m_heard, {})) takeBack();
  // The timer calls into this group, so it has to be removed before the group goes.
  if (m_evtCheckCondition && kv_EventScheduleMgr::INST) kv_EventScheduleMgr::INST->Remove(m_evtCheckCondition);
  m_evtCheckCondition = nullptr;
  qd_EventHelper::CancelEvent(m_lateStatus);
}

void SkillButtonGroup::dispose() {
  if (IsGone()) return;
  // Listeners go first, so no event can ask for a refresh while the owner is being let go.
  Reset();
  m_bitmaskFlush = 0;
  setOwner(nullptr);
  kv_CoreLayerUI::dispose();
}

std::vector<SkillButtonGroup::ButtonSkill> SkillButtonGroup::SortActiveSkillInfo(
    const kv_ClassInfoType& itsClass) const {
  std::vector<ButtonSkill> skills;
  // Entries flagged m_AI_CanUse or m_Is_MultiSkill get no button.
  for (const kv_ClassActiveSkillListType& entry : itsClass.m_vecClass_Active_Skill_Info)
    if (!entry.m_AI_CanUse && !entry.m_Is_MultiSkill) skills.push_back({entry.m_cidSkill_ID, entry.m_eSkillButtonType});
  return shown(std::move(skills));
}

std::vector<SkillButtonGroup::ButtonSkill> SkillButtonGroup::shown(std::vector<ButtonSkill> skills) {
  using Type = SkillButtonType;
  // Of the button types only the two fixed ones are shown, and an entry with the CID 0 is left out
  // whatever its type.
  std::erase_if(skills, [](const ButtonSkill& skill) {
    return skill.skillCid == 0 || (skill.buttonType != Type::FixButton01 && skill.buttonType != Type::FixButton02);
  });
  // Stable, so that skills of the same button type keep the order of the class's table.
  std::ranges::stable_sort(skills, {}, &ButtonSkill::buttonType);
  return skills;
}

kv_Ref<SkillButtonEx> SkillButtonGroup::CreateSkillButton(int skillCid, const kv_Content& source, int element) {
  const auto button = kv_ControlFactory::Create<SkillButtonEx>();
  // On failure the button has already been disposed of, and the caller merely skips it.
  if (!prepareButton(*button, source)) return nullptr;
  // Comes after prepareButton, which binds the icon and the background that this fills.
  button->InitSkillInfo(this, skillCid, element);
  return button;
}

bool SkillButtonGroup::prepareButton(SkillButtonEx& button, const kv_Content& source) {
  if (!button.Deserialize(source, 0, BUTTON_KEY)) {
    // Without its document the button has no parts to bind, so it is given up before Initialize.
    button.dispose();
    return false;
  }
  button.Initialize();
  using Button = kv_EventType_SkillButton;
  // Each button has a dispatcher of its own, and all of them report to the same two methods; the
  // CID in the event tells them apart.
  kv_EventDispatcher& events = button.myEventDispatcher();
  events.addEventListener<&SkillButtonGroup::onClickedSkillButton>(Button::SKILL_BUTTON_CLICKED, this);
  events.addEventListener<&SkillButtonGroup::RefreshSkill>(Button::SKILL_BUTTON_INVALIDATE, this);
  return true;
}

kv_Ref<SkillButtonEx> SkillButtonGroup::CreateFriendSkillButton(const kv_Content& source,
                                                                const FriendSkillUserData& lender) {
  const auto* const itsClass = kv_DataFactory::Class().Get(lender.classcid);
  if (!itsClass) return nullptr;
  const auto button = kv_ControlFactory::Create<SkillButtonFriend>();
  if (!prepareButton(*button, source)) return nullptr;
  const auto* const weapon = kv_DataFactory::ItemBaseInfo().Get(lender.weaponcid);
  // The weapon's element goes before that of the class. With 3 on the weapon and 1 on the class
  // the background is for 3; without a weapon's row, or with 0 on it, it is for 1.
  const int ofWeapon = weapon ? int(weapon->m_eRequire_Elemental) : 0;
  button->InitSkillInfo(this, FriendSkillTable::ConvSkillCID(itsClass->m_Class_Info.m_eClass),
                        ofWeapon != 0 ? ofWeapon : int(itsClass->m_Class_Battle.m_eClass_Elemental_Type));
  button->InitFriendSkillInfo(lender.username, lender.gender, itsClass->m_cidKey);
  return button;
}

void SkillButtonGroup::addButton(const kv_Ref<SkillButtonEx>& button) {
  // Without a slot in the document the group itself is the parent, and positions then count from
  // the group's corner.
  kv_CoreControl* const slot = FindCustomId("group_skillbtn_slot");
  (slot ? slot : this)->AddChild(button);
  m_skillBtnList.push_back(button);
}

// After the others have their places.
void SkillButtonGroup::addFriendButton(const kv_Content& source, const FriendSkillUserData& lender, bool isInPlay) {
  const auto button = CreateFriendSkillButton(source, lender);
  if (!button) return;
  // In line with the first button, or at the bottom if there is none: a height of 100 and a button
  // of 80 give 20. Worked out before addButton, after which the front of an empty list would be
  // this very button.
  const int y = m_skillBtnList.empty() ? height() - button->height() : m_skillBtnList.front()->local_y();
  addButton(button);
  button->MoveTo(friendButtonX(), y);
  widenFor(*button);
  // In play it needs no call of its own, because the refresh that InitSkillButton has requested
  // reaches it with the next Update.
  if (!isInPlay) button->ChangeState(SkillButtonEx::E_STATE_WAIT_MISSION);
}

// A press comes only to what lies inside the boxes of all its parents.
void SkillButtonGroup::widenFor(const SkillButtonEx& button) {
  // First in the slot's coordinates, then in the group's. A button 200 wide at 300 ends at 500, so
  // the slot becomes at least 500 wide; with the slot at 50, the group becomes at least 550.
  // Neither is ever made narrower.
  int right = button.local_x() + button.width();
  if (kv_CoreControl* const slot = FindCustomId("group_skillbtn_slot")) {
    slot->setWidth(std::max(slot->width(), right));
    right += slot->local_x();
  }
  setWidth(std::max(width(), right));
}

void SkillButtonGroup::ArrangeSkillPos() {
  int x = 0;
  for (const auto& button : m_skillBtnList) {
    // Widths may differ, so each place follows from the sum so far. Buttons 100 wide with a gap of
    // 10 would stand at 0, 110 and 220.
    button->setLocal_x(x);
    x += button->width() + kv_ConstVars::SKLBTNGROUP_GAB_BTNS;
  }
}

// --- The state of the buttons ---

void SkillButtonGroup::Update(double elapsed) {
  kv_CoreLayerUI::Update(elapsed);
  // The base's update may have disposed of the group.
  if (IsGone()) return;
  if (m_isMultiUser) followTurn();
  watchOwner();
  // The order matters when a request is answered within the same frame. An enabled button then
  // goes to NETWORK_LOCK, to NETWORK_UNLOCK and back to enabled. Were the refresh first, it would
  // be lost, for a locked button accepts nothing but the unlock.
  if (m_bitmaskFlush & BM_NETWORK_LOCK) changeAll(SkillButtonEx::E_STATE_NETWORK_LOCK);
  if (m_bitmaskFlush & BM_NETWORK_UNLOCK) changeAll(SkillButtonEx::E_STATE_NETWORK_UNLOCK);
  if (m_bitmaskFlush & BM_REFRESH_SKILALL) RefreshSkillAll();
  if (m_bitmaskFlush & BM_REFRESH_STATEEFFECT) RefreshStateEffect();
  m_bitmaskFlush = 0;
}

// Its actor may fall, and plays a skill to the end also when the server's notice of that end has long come.
void SkillButtonGroup::watchOwner() {
  const Actor_CoreEntity* const owner = Owner();
  const bool canCast = owner && owner->IsAlive() && !owner->isCasting();
  // The old value is swapped out and compared, so a refresh is due only when the answer turns, not
  // in each frame.
  if (std::exchange(m_couldCast, canCast) != canCast) request(BM_REFRESH_SKILALL);
}

SkillButtonEx* SkillButtonGroup::GetSkillButton(int skillCid) const {
  const auto found = std::ranges::find(m_skillBtnList, skillCid, [](const auto& b) { return b->GetSKillCID(); });
  return found == m_skillBtnList.end() ? nullptr : found->get();
}

void SkillButtonGroup::changeAll(int state) {
  for (const auto& button : m_skillBtnList) button->ChangeState(state);
}

void SkillButtonGroup::RefreshSkillAll() {
  for (const auto& button : m_skillBtnList) RefreshSkill(button->GetSKillCID());
}

void SkillButtonGroup::RefreshSkill(int skillCid) {
  // Also called by a button's event, which may arrive when the group has gone or the button is no
  // longer in the list.
  SkillButtonEx* const button = IsGone() ? nullptr : GetSkillButton(skillCid);
  if (!button) return;
  // Whether the skill can be used comes first, so a condition that holds does not light a skill
  // that cannot be cast. The result is only a request: a button in PUSH or COOLING ignores all
  // three, and one in CONDITION_READY02 ignores CONDITION_READY01, so its effect does not start
  // over.
  if (!CanUseSkillForEnabled(skillCid)) button->ChangeState(SkillButtonEx::E_STATE_DISABLED);
  else if (IsValidConditionEffect(skillCid)) button->ChangeState(SkillButtonEx::E_STATE_CONDITION_READY01);
  else button->ChangeState(SkillButtonEx::E_STATE_ENABLED);
}

void SkillButtonGroup::ClearSkillButtonCoolTime() {
  if (IsGone()) return;
  // Only buttons in LAUNCH or COOLING take this; the rest ignore it and are just judged anew.
  changeAll(SkillButtonEx::E_STATE_COOLING_END);
  RefreshSkillAll();
}

bool SkillButtonGroup::CanUseSkillForEnabled(int skillCid) const {
  Actor_CoreEntity* const owner = Owner();
  if (!owner) return false;
  // A friend's skill has a rule of its own, which holds for a user. For another kind of actor the
  // ordinary checks apply.
  if (owner->EType() == EntityType::USER && qd_SkillHelper::IsFriendSkill(skillCid))
    return qd_SkillHelper::CanUseFriendSkill();
  return canCast(*owner, skillCid);
}

bool SkillButtonGroup::canCast(const Actor_CoreEntity& actor, int skillCid) {
  const Step_CoreRunning* const scene = Step_CoreRunning::running();
  // The null checks stand first because the last check needs the entity factory. From both skill
  // checks 0 means that there is no objection.
  return scene && scene->EntityFactory() && actor.SkillManager().Restriction().IsSkill() &&
         qd_SkillHelper::CheckSkillState(actor) == 0 &&
         qd_SkillHelper::CheckSkill(*scene->EntityFactory(), &actor, skillCid, actor.GetLockOnTarget(), false) == 0;
}

bool SkillButtonGroup::IsValidConditionEffect(int skillCid) const {
  const auto* const skill = kv_DataFactory::Skill().Get(skillCid);
  const Actor_CoreEntity* const owner = Owner();
  // A condition that depends on a probability is not lit, even while the rest of it holds.
  if (!skill || !owner || !qd_SkillHelper::IsExistConditionEffect(*skill) ||
      qd_SkillHelper::IsExistConditionProability(*skill))
    return false;
  // A condition on the caster goes before one on the target. With no target locked on there is
  // nobody to judge, and the button is not lit.
  const kv_ICoreActor* const judged = qd_SkillHelper::IsCasterConditionEffect(*skill)   ? owner
                                      : qd_SkillHelper::IsTargetConditionEffect(*skill) ? owner->GetLockOnTargetObject()
                                                                                        : nullptr;
  return judged && qd_SkillHelper::CompareCondition(*skill, *judged);
}

// No event tells when a condition on the actor itself comes true.
void SkillButtonGroup::watchConditions() {
  // The timer is made only if some skill needs it. Conditions on the target are left to the events
  // and to the refreshes they cause.
  const auto hasOne = [](const auto& button) {
    return button->GetSkillInfo() && qd_SkillHelper::IsCasterConditionEffect(*button->GetSkillInfo());
  };
  if (kv_EventScheduleMgr::INST && std::ranges::any_of(m_skillBtnList, hasOne))
    m_evtCheckCondition =
        kv_EventScheduleMgr::INST->RegistInterval(CONDITION_SECONDS, {this, [this] { onCheckerCondition(); }});
}

void SkillButtonGroup::onCheckerCondition() {
  const Actor_CoreEntity* const owner = Owner();
  if (!owner) return;
  constexpr int LIT = SkillButtonEx::E_STATE_CONDITION_READY01, LAST_LIT = SkillButtonEx::E_STATE_CONDITION_READY02;
  const auto isDue = [&](const auto& button) {
    const kv_SkillInfoType* const skill = button->GetSkillInfo();
    // Pending states count as lit too; otherwise a button whose change waits for an effect would
    // ask for a refresh at each tick. Only a condition coming true is looked for here.
    return skill && !button->IsInStateRange(LIT, LAST_LIT, true) && qd_SkillHelper::IsCasterConditionEffect(*skill) &&
           qd_SkillHelper::CompareCondition(*skill, *owner);
  };
  const auto first = m_skillBtnList.begin();
  // The friend's button lies behind this count. One skill that is due is enough, since the refresh
  // goes over all of them.
  if (std::any_of(first, first + std::ptrdiff_t(m_nActiveSkill), isDue)) request(BM_REFRESH_SKILALL);
}

// --- Taps ---

void SkillButtonGroup::onClickedSkillButton(int skillCid) {
  Actor_CoreEntity* const owner = IsGone() ? nullptr : Owner();
  if (!owner) return;
  request(BM_NETWORK_LOCK);  // first: a request that fails has its answer at once
  const int kind = owner->EType();
  // A fellow's skill and a user's own need the actor's ID, a friend's skill only its CID. Any
  // other kind of actor sends nothing, and the time limit of the buttons then lifts the lock.
  if (kind == EntityType::FELLOW) kv_SkillHelper::LaunchFellowSkill(skillCid, owner->ID());
  else if (kind != EntityType::USER) return;
  else if (qd_SkillHelper::IsFriendSkill(skillCid)) kv_SkillHelper::LaunchFriendSkill(skillCid);
  else kv_SkillHelper::LaunchUserSkill(skillCid, owner->ID());
}

// --- What becomes of the skills ---

// Also of one without a button here: the others wait for it.
void SkillButtonGroup::onSkillLaunch(int skillCid) {
  if (SkillButtonEx* const button = GetSkillButton(skillCid)) button->ChangeState(SkillButtonEx::E_STATE_LAUNCH);
  // The launched button ignores both, as LAUNCH leads to neither; it waits for its cool-down or a
  // cancellation. They are meant for the others.
  request(BM_NETWORK_UNLOCK | BM_REFRESH_SKILALL);
}

void SkillButtonGroup::onSkillCancel(int skillCid) {
  // Both PUSH and LAUNCH lead to CANCEL, so this works before and after the server has accepted
  // the skill.
  if (SkillButtonEx* const button = GetSkillButton(skillCid)) button->ChangeState(SkillButtonEx::E_STATE_CANCEL);
  request(BM_NETWORK_UNLOCK | BM_REFRESH_SKILALL);
}

void SkillButtonGroup::OnSkillCoolTimeBegin(int skillCid, bool isForced) {
  SkillButtonEx* const button = GetSkillButton(skillCid);
  if (!button) return;
  // The ordinary way to COOLING leads only from LAUNCH. Forcing it also starts the cool-down on a
  // button that was never tapped.
  if (isForced) button->ChangeStateForce(SkillButtonEx::E_STATE_COOLING);
  else button->ChangeState(SkillButtonEx::E_STATE_COOLING);
}

void SkillButtonGroup::OnSkillCoolTimeEnd(int skillCid) {
  SkillButtonEx* const button = GetSkillButton(skillCid);
  if (!button) return;
  button->ChangeState(SkillButtonEx::E_STATE_COOLING_END);
  // COOLING_END already has the button ask for a decision, but by an event. This decides directly,
  // and also reaches a button that was not cooling and ignored the change.
  RefreshSkill(skillCid);
}

void SkillButtonGroup::onFriendSkillLaunched(std::uint32_t casterId, int skillCid) {
  SkillButtonEx* const button = GetSkillButton(skillCid);
  // Reacts only if the caster is found in the running scene and is a user.
  if (!button || !qd_SkillHelper::IsFriendSkill(skillCid) ||
      !dynamic_cast<Net_User*>(Net_CoreEntity::GetInRunning(casterId)))
    return;
  const int sound = kv_PlayerSe::Play(kv_ConstVars::FRIENDSKILL_SND_CLICK);
  if (kv_SoundCategoryDuckingManager* const others = kv_SoundDuckingManager::INST_SE) {
    others->SetActiveId(sound);
    others->SetDuckingInfo(0, 0.8, 2, 0.1);
  }
  // From here on it goes like a skill of the actor's own, the unlocking of the others included.
  onSkillLaunch(skillCid);
}

void SkillButtonGroup::onFriendSkillEnd(std::uint32_t, int skillCid) {
  SkillButtonEx* const button = GetSkillButton(skillCid);
  if (!button || !runningMission() || !qd_SkillHelper::IsFriendSkill(skillCid)) return;
  // Runs through the cool-down in one go. If the launch effect is still playing, both requests are
  // reserved, and when it ends the later one wins, as LAUNCH leads straight to COOLING_END. If it
  // is over, the button enters COOLING and leaves it at once.
  button->ChangeState(SkillButtonEx::E_STATE_COOLING);
  button->ChangeState(SkillButtonEx::E_STATE_COOLING_END);
  request(BM_REFRESH_SKILALL);
}

void SkillButtonGroup::onSkillStateEffect(std::uint32_t, std::uint32_t targetId, int) {
  const Actor_CoreEntity* const owner = Owner();
  // Effects on other actors do not change what this one can cast.
  if (owner && owner->ID() == targetId) request(BM_REFRESH_SKILALL | BM_REFRESH_STATEEFFECT);
}

void SkillButtonGroup::onStartMission() {
  // Taken only by buttons in WAIT_MISSION. After a teleport in play the others ignore it, and the
  // refresh alone does the work.
  changeAll(SkillButtonEx::E_STATE_MISSION_START);
  RefreshSkillAll();
}

// --- The target ---

void SkillButtonGroup::onChangeTarget(std::uint32_t targetId, bool) {
  // A repeated notice of the same target costs no refresh.
  if (std::exchange(m_targetId, targetId) != targetId) request(BM_REFRESH_SKILALL);
}

void SkillButtonGroup::onRemmoveTarget(std::uint32_t actorId, int) {
  if (actorId != m_targetId) return;
  // Cleared, so that selecting the same ID again later counts as a change.
  m_targetId = 0;
  request(BM_REFRESH_SKILALL);
}
