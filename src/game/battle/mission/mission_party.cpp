/*
 * Keeps the list of a multi mission's users and turns what the server tells of them into actors,
 * numbers over heads and rows of skill buttons. A partner's record goes into
 * kv_SwitchingFellowStatStorage and becomes an actor once its user is there too, so either may
 * come first. Both ways of making a partner meet in join(), which links the pair, settles whose
 * turn it is and registers the newcomer. Those who leave are noted in m_disconnectUserID but stay
 * in m_multiInfo, so that indexes into it keep their meaning.
 */
#include "game/battle/mission/mission_party.h"

#include <algorithm>

#include "base/events/event_helper.h"
#include "data/constants/const_tids.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/combat/state_effect_tables.h"
#include "data/text_l10n.h"
#include "game/actors/bubbles/speech_bubble_helper.h"
#include "game/actors/hud_receivers.h"
#include "game/actors/players/multiplayer/multi_user.h"
#include "game/actors/players/multiplayer/partner_stat_storage.h"
#include "game/actors/players/multiplayer/partners.h"
#include "game/actors/players/user_tables.h"
#include "game/battle/step_mission_play.h"
#include "game/scenes/ticker/system_messages.h"
#include "player/fellows/fellow_model.h"
#include "player/monitors.h"
#include "player/social/friend_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "render/texture_proxy.h"
#include "ui/ui_mgr.h"
#include "world/actors/stat_slots.h"
#include "world/entities/entity_factory.h"

namespace {

SkillLayerReceiver* skillLayer() { return kv_AwakeScreen<SkillLayerReceiver>(UIFileCID::Skill); }

void validateSkills() {
  if (kv_CoreLayerUI* const layer = kv_UIMgr::INST->ckey_find(UIFileCID::Skill)) layer->ValidateNow();
}

// Sends the present snapshot as if it had just changed, so that buttons built a moment ago start
// from current values.
void refreshButtons(Net_User& user) {
  user.dispatchEventWith(kv_EventType_NetEntity::UPDATE_SNAPSHOT, user.Snapshot());
  user.dispatchEventWith(kv_EventType_SkillMonitor::SKILL_STATUS_RESET);
}

// In all that shows the user or its partner.
void showNumber(Net_User* user, int number) {
  // A null user is allowed: both entries of the list are then null and skipped.
  // SetUserHeadUpNumber() relies on it for users who are not on the map.
  SkillLayerReceiver* const skills = skillLayer();
  for (Net_User* const member : {user, user ? user->GetPartnerAsNetUser() : nullptr}) {
    if (!member) continue;
    member->SetHeadUpUserNumber(number);
    if (skills) skills->SetPeopleNumber(member, number);
  }
}

// Null also when it is on the field already.
const CPartnerData* comingPartnerOf(std::uint32_t userUid) {
  // The look into the factory keeps a repeated notice, or a second call for the same user, from
  // making the partner twice.
  const CPartnerData* const record = kv_SwitchingFellowStatStorage::INST().GetPartnerData(userUid, false);
  return record && !kv_EntityFactory::GetInRunning(record->m_PartnerUID) ? record : nullptr;
}

}  // namespace

// A user without data or weapon is listed all the same, with a default CUserData and 0 as the
// weapon.
void MissionParty::SetOtherUserNumber(const MultiUser& user) {
  SetOtherUser(user.ID(), user.m_userNumber, user.m_cUser.value_or(CUserData()),
               user.m_cEquipItem ? int(user.m_cEquipItem->m_cid) : 0);
}

// Appends without looking for the id, so call it once for each user. The order of calls becomes
// the index that GetOtherID() and its neighbours take.
void MissionParty::SetOtherUser(std::uint32_t id, int number, const CUserData& data, int weaponItemCid) {
  m_multiInfo.push_back({id, number, data, weaponItemCid});
}

void MissionParty::ForEach_OtherUserInfo(const std::function<bool(const CUserData&, int)>& visit) const {
  for (const MultiUserInfo& user : m_multiInfo)
    if (!visit(user.UserData, user.WeaponItemCID)) return;
}

// --- Who comes, at first or behind a portal ---

void MissionParty::SetOtherUserInfo(Net_User& user) {
  // The row comes first and the numbers last, so that they reach both this row and the partner
  // made in between.
  if (SkillLayerReceiver* const skills = skillLayer()) skills->CreateSkillButtonGroup_MultiUser(&user);
  user.OnLoadingScreenComplete();
  CreateMultiUserPartnerFellow(user);
  SetUserHeadUpNumber();
}

// Sets all numbers anew each time, which makes it fit to call after any arrival.
void MissionParty::SetUserHeadUpNumber() {
  showNumber(m_scene.player(), m_userNumber);
  if (SkillLayerReceiver* const skills = skillLayer()) skills->SetPartnerNumber(m_userNumber);
  for (const MultiUserInfo& other : m_multiInfo)
    showNumber(dynamic_cast<Net_User*>(kv_EntityFactory::GetInRunning(other.m_infoUID)), other.m_infoUserNumber);
}

// --- Who has left ---

bool MissionParty::IsDisconnectUser(std::uint32_t id) const {
  return std::ranges::find(m_disconnectUserID, id) != m_disconnectUserID.end();
}

void MissionParty::announceLeaver(std::uint32_t userId) {
  const kv_TextL10N& texts = kv_TextL10N::INST();
  // The general line appears once, until the flag is reset elsewhere, while the line on the buff
  // follows for each leaver.
  if (!EtcHelper::IsDISSMSG()) {
    EtcHelper::setDISSMSG(true);
    EtcHelper::PrintIndicatingMessage(texts.Get(kv_ConstTIDs::MISSIONPLAY_USERDISCONNECTED));
  }
  PushDisconnectID(userId);
  // The count goes up before the lookup: the first leaver reads row 1, the second row 2. Without
  // such a row the text falls back to TID 0.
  const kv_MultiSupportBuffInfoType* const buff = kv_DataFactory::MultiSupportBuffInfo().Get(++m_DisconnectedUserCount);
  EtcHelper::PrintIndicatingMessage(
      texts.GetFormat(kv_ConstTIDs::MISSIONPLAY_SUPPORT_BUFF, texts.Get(std::uint32_t(buff ? buff->m_nName_TID : 0))));
}

// Whoever leaves at a time when nothing is said about it has left all the same.
void MissionParty::removeUser(std::uint32_t id) {
  // An id that is already listed stops here with its actor untouched, so announceLeaver() must not
  // come before this call for the same user.
  if (!m_scene.GetMultiMode() || m_scene.isPlayer(id) || IsDisconnectUser(id)) return;
  m_scene.revival().IngResurectUserOut(id);
  kv_UserDB::ActorEntityMonitor().DispatchEventNow(kv_EventType_ActorMonitor::DISCONNECTED_USER_ACTOR, id);
  // Listeners of the event above run before it returns and may have listed the id through
  // announceLeaver(). The second check avoids a double entry.
  if (!IsDisconnectUser(id)) PushDisconnectID(id);
  const CPartnerData* const partner = kv_SwitchingFellowStatStorage::INST().GetPartnerData(id, false);
  // The partner goes with its user, and 0 stands for none.
  for (const std::uint32_t member : {id, partner ? partner->m_PartnerUID : 0})
    if (const auto actor = m_scene.userOf(member)) actor->Recv_DELETE_OBJECT();
}

// --- Partners ---

// Its user may come later.
void MissionParty::setPartner(const CPartnerData& partner) {
  const std::uint32_t id = partner.m_UserUID;
  auto& storage = kv_SwitchingFellowStatStorage::INST();
  // A partner UID of 0 means that the user has none now. Storing has to come before the creation
  // below, which reads the record back from the storage. If the user is not here yet,
  // SetOtherUserInfo() finds the record later.
  if (partner.m_PartnerUID == 0) storage.Remove(id, false);
  else storage.Store(id, &partner, false);
  if (m_scene.isPlayer(id)) CreatePlayerPartnerFellow();
  else if (const kv_Ref user = dynamic_cast<Net_User*>(m_scene.userOf(id).get())) CreateMultiUserPartnerFellow(*user);
}

// The buttons wait until the fellow model has heard of it.
void MissionParty::CreatePlayerPartnerFellow() {
  Net_Player* const player = m_scene.player();
  const CPartnerData* const record = player ? comingPartnerOf(player->ID()) : nullptr;
  if (!record) return;
  const auto partner = qd_EntityCreationHelper::CreatePlayerMultiSwitchingFellow(
      record->m_PartnerUID, &record->m_PartnerBasicInfo, &record->m_PartnerData);
  if (!partner) return;
  // Has to come before join(), which asks whether the partner is alive to choose who acts.
  if (partner->Stats().GetInt(kv_EStatsBasic::HP) == 0) partner->SetDeadTag();
  m_scene.followTargetOf(*partner);
  join(*player, partner);
  kv_UserDB::FellowModel().AddPlayingFellow(partner->FellowUID(), partner->ID());
  qd_EventHelper::DispatchEvent(0, {&m_scene, [this] { CreateFellowSwitchButton(); }});
}

// Differs from the player's own partner in that the fellow model, the switch button and the target
// cursor are not told of it.
void MissionParty::CreateMultiUserPartnerFellow(Net_User& user) {
  const CPartnerData* const record = comingPartnerOf(user.ID());
  if (!record) return;
  if (const auto partner = qd_EntityCreationHelper::CreateUserMultiSwitchingFellow(
          record->m_PartnerUID, &record->m_PartnerBasicInfo, &record->m_PartnerData))
    join(user, partner);
}

void MissionParty::join(Net_User& user, const kv_Ref<Net_User>& partner) {
  user.SetPartner(partner.get());
  partner->SetPartner(&user);
  // Exactly one of the two acts afterwards. A dead partner never does. A living one does if it has
  // the turn already or if the user has not: with neither having it, the partner acts, and with
  // only the user having it, the user goes on.
  const bool partnerActs = partner->IsAlive() && (partner->IsMyTurn() || !user.IsMyTurn());
  (partnerActs ? user : *partner).SetToPartnerTurn();
  (partnerActs ? *partner : user).SetToMyTurn();
  user.OnLoadingScreenComplete();
  partner->OnLoadingScreenComplete();
  // Placed before it is registered, so that it enters the map where its user stands.
  partner->ResetPos(user.CurPos());
  m_scene.EntityFactory()->Register(partner, true);
  qd_SpeechBubbleHelper::CurrentStageSpeechBubbleDataCollect(m_scene, partner.get());
  SetUserHeadUpNumber();
}

// Either notice of a hand-over is enough for it, and the second changes nothing.
void MissionParty::setTurn(std::uint32_t memberId, bool isIts) {
  const kv_Ref member = dynamic_cast<Net_User*>(m_scene.userOf(memberId).get());
  const kv_Ref other = member ? member->GetPartnerAsNetUser() : nullptr;
  // Without a complete pair on the map there is nobody to swap, so the turn is only noted under
  // the member's id.
  if (!other) return void(UserTables::UserSwitchingTable[memberId] = isIts);
  // Both notices come down to the same pair. For user 7 and partner 8, "7 has it" and "8 has it
  // not" each make 8 the one that leaves and 7 the one that comes.
  Net_User &leaves = isIts ? *other : *member, &comes = isIts ? *member : *other;
  // Read before RequestTag(), since the condition below needs the state from before the hand-over.
  const bool hadTurn = leaves.IsMyTurn();
  if (hadTurn) leaves.Net_User::RequestTag();  // which asks nobody
  // A member that was asked for by RequestedUID accepts even if the other has given up its turn
  // already.
  if (hadTurn || comes.ID() == UserTables::RequestedUID) comes.AcceptTag();
}

// --- Skill buttons ---

void MissionParty::openSkillButtons() {
  kv_UIMgr::INST->ckey_active<SkillLayerReceiver>(UIFileCID::Skill, &m_scene,
                                                  [this](SkillLayerReceiver& skills) { addPlayersRow(skills); });
}

void MissionParty::addPlayersRow(SkillLayerReceiver& skills) {
  if (!m_scene.player()) return;
  skills.CreateSkillButtonGroup(m_scene.player(), kv_UserDB::FriendModel().GetActiveFriendSkillData(), true);
  if (m_scene.GetMultiMode()) SetUserHeadUpNumber();
  validateSkills();
}

// Whoever comes along is announced anew.
void MissionParty::leaveSector() {
  // The old records go first, so that no partner of the last sector can be made from them in the
  // next.
  kv_SwitchingFellowStatStorage::INST().RemoveAllEntityStat();
  if (SkillLayerReceiver* const skills = skillLayer()) {
    skills->RemoveSkillButtonPartyGroupAll();
    skills->RemoveSkillBtnExtraGroupAll();
    addPlayersRow(*skills);
  }
  if (m_scene.player()) refreshButtons(*m_scene.player());
}

void MissionParty::CreateFellowSwitchButton() {
  SkillLayerReceiver* const skills = skillLayer();
  Net_Player* const player = m_scene.player();
  Net_User* const partner = player ? player->GetPartnerAsNetUser() : nullptr;
  // This runs from an event, some time after the partner was made, so the model, the screen and
  // the partner are all looked up afresh.
  if (!kv_UserDB::FellowModel().HasPartnerData() || !skills || !partner) return;
  skills->CreateSkillButtonGroup_Partner(partner);
  skills->CreateFellowSwitchingBtnGrp(player);
  player->showButtons();
  refreshButtons(*player);
  refreshButtons(*partner);
  // The buttons did not exist when the partner died, so its death is announced once more for them.
  if (!partner->IsAlive()) partner->dispatchEventWith(kv_EventType_NetEntity::DIE_ENTITY, partner->ID());
  validateSkills();
}

void MissionParty::SetVisibleSkillGroup(const Net_User* actor, bool visible, bool isPartner) {
  Net_Player::SetVisibleSkillGroup(actor, visible, isPartner);
}
