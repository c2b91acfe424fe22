/*
 * Follows fallen users from the fall through the call for help to their revival, and keeps marks,
 * skill rows and the revive screen in step. A fall waits in m_arrDieActorUID until showFalls()
 * finds the actor dying. A call for help puts the id into m_arrResurrectInfo, where isMarkAt()
 * looks for marks, and success, completion or leaving takes it out. _resurrectMove is true while
 * the player's own cast runs, and a tap sends no second cast in that time. DeactiveRevive() ends
 * everything at once by emptying both lists and the flag.
 */
#include "game/battle/mission/mission_revival.h"

#include <algorithm>

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/characters/class_tables.h"
#include "effect/effect_mgr.h"
#include "game/actors/hud_receivers.h"
#include "game/actors/marks/head_up_gauge.h"
#include "game/actors/net_fellow.h"
#include "game/actors/players/net_player.h"
#include "game/battle/step_mission_play.h"
#include "game/fillers/figures/ui_entity_factory.h"
#include "protocol/messages/skill_messages.h"
#include "protocol/network_util.h"
#include "ui/ui_mgr.h"
#include "world/states/core_fsm_mgr.h"

namespace {

constexpr int ASKS_FOR_HELP = 1;
struct CastStatus {
  // Runs on as 2, 3 and 4. NotifyResurrectionStatus() checks the range by the first and the last,
  // so the values must stay consecutive.
  enum : int { STARTED = 2, SUCCEEDED, FAILED };
};

bool isListed(const std::vector<std::uint32_t>& ids, std::uint32_t id) {
  return std::ranges::find(ids, id) != ids.end();
}

SkillLayerReceiver* skillLayer() { return kv_AwakeScreen<SkillLayerReceiver>(UIFileCID::Skill); }

bool isReviveScreenOpen() { return kv_UIMgr::INST && kv_UIMgr::INST->ckey_isActivated(UIFileCID::Revive); }
void closeReviveScreen() {
  if (isReviveScreenOpen()) kv_UIMgr::INST->ckey_deActive(UIFileCID::Revive);
}

// 0 if the class has no row in the table.
int resurrectionSkillOf(const Net_CoreEntity& fallen) {
  const auto* const row = kv_DataFactory::Class().Get(fallen.Stats().GetInt(kv_EStatsBasic::CLASS_TYPE));
  return row ? int(row->m_cidResurrection_Skill_ID) : 0;
}

void showAsFallen(Net_CoreEntity& fallen) {
  fallen.DieHpgauge();
  if (SkillLayerReceiver* const skills = skillLayer()) skills->PlayDieViewBar(&fallen, true);
}

// Serves a failed cast as well: false puts the fallen back to waiting for help.
void showAsReviving(Net_CoreEntity& fallen, bool isBeingRevived) {
  fallen.ReviveSkill(isBeingRevived ? ReviveState::BEING_REVIVED : ReviveState::FAILED);
  if (SkillLayerReceiver* const skills = skillLayer()) skills->DieLabelState(&fallen, isBeingRevived);
}

void bringBack(Net_CoreEntity& fallen) {
  fallen.onReviveWarning();
  if (SkillLayerReceiver* const skills = skillLayer()) skills->PlayDieViewBar(&fallen, false);
}

void playRevival(Net_CoreEntity& user) {
  if (kv_EffectMgr::INST)
    kv_EffectMgr::INST->PlayFromKey(&user, kv_ConstVars::MISSIONPLAY_EFFECT_RESURRECT, DepthType::front);
}

}  // namespace

bool MissionRevival::isOwnPartner(const Net_CoreEntity& user) const {
  const Net_Player* const player = m_scene.player();
  return player && player->GetPartnerAsNetUser() == &user;
}

bool MissionRevival::hasAskedForHelp(std::uint32_t userId) const { return isListed(m_arrResurrectInfo, userId); }

void MissionRevival::dispose() {
  m_arrDieActorUID.clear();
  m_arrResurrectInfo.clear();
}

// --- A user falls ---

void MissionRevival::UserDieRevivePopup(std::uint32_t userId) {
  // With no other user in the mission there is nobody to help, so the fall is not even queued.
  if (!m_scene.GetMultiMode() || m_scene.hasEnded() || m_scene.party().GetOtherUserInfoCount() == 0) return;
  if (userId == 0 || hasAskedForHelp(userId) || isListed(m_arrDieActorUID, userId)) return;
  if (m_scene.isPlayer(userId) && isReviveScreenOpen()) return;
  // Only queued here, since the notice may come before the actor has begun to die. showFalls()
  // does the rest.
  m_arrDieActorUID.push_back(userId);
}

void MissionRevival::showFalls() {
  // An id whose actor is absent or not yet dying stays queued for the next call. So does the
  // player's own partner, which is not shown as fallen from here.
  const auto falls = [this](std::uint32_t id) {
    const auto user = m_scene.userOf(id);
    return user && user->FSM() && user->FSM()->IsInBoth(kv_FsmType::DIE) && !isOwnPartner(*user);
  };
  // Copied out first, because the loop erases from the list that it would otherwise be walking
  // through.
  std::vector<std::uint32_t> falling;
  std::ranges::copy_if(m_arrDieActorUID, std::back_inserter(falling), falls);
  for (const std::uint32_t id : falling) {
    std::erase(m_arrDieActorUID, id);
    if (m_scene.isPlayer(id)) openReviveScreen();
    if (const auto user = m_scene.userOf(id)) showAsFallen(*user);
  }
}

void MissionRevival::openReviveScreen() {
  if (!kv_UIMgr::INST) return;
  kv_UIMgr::INST->ckey_active<ReviveReceiver>(UIFileCID::Revive, &m_scene, [this](ReviveReceiver& screen) {
    screen.SetCharNumber(m_scene.party().GetPlayerUserNumber());
    // A separate figure for the screen, put into the death state, so that the player's actor on
    // the map is left alone. If it cannot be made, the screen still opens with the number.
    const kv_Ref<IUIEntity> dummy = qd_UIEntityFactory::Create(EntityType::USER, m_scene.player()->ID(), false);
    if (!dummy) return;
    if (fsm_CoreFsmMgr* const states = dummy->FSM()) states->TryChangeState(kv_FsmType::DIE);
    screen.SetUserRender(true, dummy);
  });
}

// --- It asks for help ---

void MissionRevival::ViewReviveSkill(std::uint32_t userId, int status) {
  // Listed once however often the call is repeated, while the view below is refreshed for any
  // status.
  if (status == ASKS_FOR_HELP && userId != 0 && !hasAskedForHelp(userId)) m_arrResurrectInfo.push_back(userId);
  if (const auto user = m_scene.userOf(userId)) user->onReviveSkillView(resurrectionSkillOf(*user));
  if (m_scene.isPlayer(userId)) closeReviveScreen();
}

void MissionRevival::SendResurrctCast(const Net_CoreEntity* fallen) {
  if (!fallen) return;
  // Remembered so that isHelpWanted() can tell later whether this user still needs the cast.
  m_castTarget = fallen->ID();
  kv_NetworkUtil::CurrentSocket().Send(CPacket_RESURRECTION_CAST_REQ{fallen->ID(), resurrectionSkillOf(*fallen)});
}

bool MissionRevival::isHelpWanted() const {
  const auto fallen = m_scene.userOf(m_castTarget);
  // Also false when the target has left the map in the meantime.
  return fallen && fallen->GetHeadNumObj().isOffered();
}

// Goes by the list of calls and not by the pick buffer, so a press can be tested before anything
// is picked. The player's own mark does not count.
bool MissionRevival::isMarkAt(kv_Point point) const {
  return std::ranges::any_of(m_arrResurrectInfo, [&](std::uint32_t id) {
    const auto user = m_scene.userOf(id);
    return user && !m_scene.isPlayer(id) && user->GetHeadNumObj().isReviveMarkAt(point, *user);
  });
}

kv_ActorEntity* MissionRevival::tapReviveMark() {
  const PickingBuffer& picked = m_scene.PickBuf();
  // The first entity in the buffer that has called for help and whose mark takes the tap wins.
  for (std::size_t index = 0; m_scene.player() && index < picked.size(); ++index) {
    auto* const fallen = dynamic_cast<Net_CoreEntity*>(picked.at(index));
    if (!fallen || !fallen->isReviveRequested()) continue;
    // Sent only on arrival, so the fallen is held weakly: it may be gone by then. The cast goes
    // out if it still exists, its mark is still offered and no cast of the player is running.
    const kv_Call<> cast{&m_scene, [this, user = kv_Weak(fallen)] {
                           const auto held = user.lock();  // on the way there somebody else may have helped
                           if (held && held->GetHeadNumObj().isOffered() && !_resurrectMove)
                             SendResurrctCast(held.get());
                         }};
    if (fallen->GetHeadNumObj().tapReviveMark(*fallen, *m_scene.player(), cast)) return fallen;
  }
  return nullptr;
}

// --- Somebody helps ---

void MissionRevival::NotifyResurrectionStatus(std::uint32_t casterId, std::uint32_t targetId, int status) {
  // Anything outside 2 to 4 is ignored, so a 1 or a 5 changes nothing.
  if (status < CastStatus::STARTED || status > CastStatus::FAILED) return;
  // Set by the start of the player's cast and cleared by success and failure alike.
  if (m_scene.isPlayer(casterId)) _resurrectMove = status == CastStatus::STARTED;
  const auto caster = m_scene.userOf(casterId), target = m_scene.userOf(targetId);
  if (status == CastStatus::STARTED && caster) caster->OnStartTargetRevive();
  // Start and failure end here and leave the id in m_arrResurrectInfo, so that after a failure
  // somebody else can still tap the mark.
  if (status != CastStatus::SUCCEEDED) {
    if (target) showAsReviving(*target, status == CastStatus::STARTED);
    return;
  }
  if (m_scene.isPlayer(targetId)) closeReviveScreen();  // somebody may help unasked
  if (target) {
    target->ReviveSkill(ReviveState::REVIVED);
    bringBack(*target);
    playRevival(*target);
  }
  // Done even if the target is not on the map, or its old call would block a new one in
  // ViewReviveSkill().
  std::erase(m_arrResurrectInfo, targetId);
}

// Also without a cast. Whoever lives again may fall and ask again.
void MissionRevival::ReviveComplete(std::uint32_t userId, int /*hp*/) {
  // Screen, list and flag are put right before the actor is looked up, so they are correct even
  // when it is missing.
  if (m_scene.isPlayer(userId)) closeReviveScreen();
  std::erase(m_arrResurrectInfo, userId);
  ReviveSkillEnd(userId);
  const auto user = m_scene.userOf(userId);
  if (!user) return;
  bringBack(*user);
  playRevival(*user);
  // The row of a fallen fellow has gone. Those of users stay.
  SkillLayerReceiver* const skills = m_scene.GetMultiMode() ? nullptr : skillLayer();
  if (skills && dynamic_cast<const Net_Fellow*>(user.get())) skills->CreateSkillButtonGroup(user.get(), nullptr);
}

void MissionRevival::ReviveSkillEnd(std::uint32_t userId) {
  if (m_scene.isPlayer(userId)) _resurrectMove = false;
  if (const auto user = m_scene.userOf(userId)) user->onResurrectEnd();
}

// --- The end of it ---

void MissionRevival::IngResurectUserOut(std::uint32_t userId) {
  if (!hasAskedForHelp(userId)) return;
  // The player may have been casting on the one who leaves. A flag left standing would block each
  // later cast by tap.
  _resurrectMove = false;
  std::erase(m_arrResurrectInfo, userId);
}

void MissionRevival::PortalUserRevive() {
  // A pending death counts as well, or the player would fall only after having come through the
  // portal.
  if (Net_Player* const player = m_scene.player(); player && (!player->IsAlive() || player->isDeathPending())) {
    closeReviveScreen();
    ReviveSkillEnd(player->ID());
    bringBack(*player);
  }
  DeactiveRevive();
}

// The player may be helping somebody at this moment, and hears no end of that.
void MissionRevival::DeactiveRevive() {
  _resurrectMove = false;
  closeReviveScreen();
  m_arrDieActorUID.clear();
  if (m_scene.player()) m_scene.player()->onDisposeRevive();
  // The list is emptied before the loop, so that nothing called from onDisposeRevive() can change
  // what is being walked through or find an old call in it.
  for (const std::uint32_t id : std::exchange(m_arrResurrectInfo, {}))
    if (const auto user = m_scene.userOf(id)) user->onDisposeRevive();
}
