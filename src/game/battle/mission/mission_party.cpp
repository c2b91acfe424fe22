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

void refreshButtons(Net_User& user) {
  user.dispatchEventWith(kv_EventType_NetEntity::UPDATE_SNAPSHOT, user.Snapshot());
  user.dispatchEventWith(kv_EventType_SkillMonitor::SKILL_STATUS_RESET);
}

void numberHead(Net_User* user, int number) {
  if (user) user->SetHeadUpUserNumber(number);
}

// By the turns that were last taken. An id without one changes nothing.
void restoreTurn(Net_User& user, Net_User& partner) {
  const auto& turns = UserTables::UserSwitchingTable;
  const auto had = [&](const Net_User& member, bool turn) {
    const auto found = turns.find(member.ID());
    return found != turns.end() && found->second == turn;
  };
  if (had(user, false)) user.SetToPartnerTurn();
  if (had(partner, true)) partner.SetToMyTurn();
}

// Null also when it is on the field already.
const CPartnerData* comingPartnerOf(std::uint32_t userUid) {
  const CPartnerData* const record = kv_SwitchingFellowStatStorage::INST().GetPartnerData(userUid, false);
  return record && !kv_EntityFactory::GetInRunning(record->m_PartnerUID) ? record : nullptr;
}

}  // namespace

void MissionParty::SetOtherUserNumber(const MultiUser& user) {
  SetOtherUser(user.ID(), user.m_userNumber, user.m_cUser.value_or(CUserData()),
               user.m_cEquipItem ? int(user.m_cEquipItem->m_cid) : 0);
}

void MissionParty::SetOtherUser(std::uint32_t id, int number, const CUserData& data, int weaponItemCid) {
  m_multiInfo.push_back({id, number, data, weaponItemCid});
}

void MissionParty::ForEach_OtherUserInfo(const std::function<bool(const CUserData&, int)>& visit) const {
  for (const MultiUserInfo& user : m_multiInfo)
    if (!visit(user.UserData, user.WeaponItemCID)) return;
}

// --- Numbers ---

void MissionParty::SetOtherUserInfo(Net_User& user) {
  SkillLayerReceiver* const skills = skillLayer();
  if (skills) skills->CreateSkillButtonGroup_MultiUser(&user);
  for (const MultiUserInfo& other : m_multiInfo) {
    if (other.m_infoUID != user.ID()) continue;
    if (skills) skills->SetPeopleNumber(&user, other.m_infoUserNumber);
    numberHead(&user, other.m_infoUserNumber);
    numberHead(user.GetPartnerAsNetUser(), other.m_infoUserNumber);
  }
  numberPlayer();
}

void MissionParty::numberPlayer() {
  Net_Player* const player = m_scene.player();
  if (!player) return;
  if (SkillLayerReceiver* const skills = skillLayer()) skills->SetPeopleNumber(player, m_userNumber);
  numberHead(player, m_userNumber);
  numberHead(player->GetPartnerAsNetUser(), m_userNumber);
}

void MissionParty::SetUserHeadUpNumber() {
  numberPlayer();
  SkillLayerReceiver* const skills = skillLayer();
  if (skills && m_scene.player() && m_scene.player()->GetPartner()) skills->SetPartnerNumber(m_userNumber);
  for (const MultiUserInfo& other : m_multiInfo) {
    auto* const user = dynamic_cast<Net_User*>(kv_EntityFactory::GetInRunning(other.m_infoUID));
    if (!user) continue;
    for (Net_User* const member : {user, user->GetPartnerAsNetUser()}) {
      numberHead(member, other.m_infoUserNumber);
      if (skills && member) skills->SetPeopleNumber(member, other.m_infoUserNumber);
    }
  }
}

// --- Who has left ---

bool MissionParty::IsDisconnectUser(std::uint32_t id) const {
  return std::ranges::find(m_disconnectUserID, id) != m_disconnectUserID.end();
}

void MissionParty::announceLeaver(std::uint32_t userId) {
  const kv_TextL10N& texts = kv_TextL10N::INST();
  if (!EtcHelper::IsDISSMSG()) {
    EtcHelper::setDISSMSG(true);
    EtcHelper::PrintIndicatingMessage(texts.Get(kv_ConstTIDs::MISSIONPLAY_USERDISCONNECTED));
  }
  PushDisconnectID(userId);
  const kv_MultiSupportBuffInfoType* const buff = kv_DataFactory::MultiSupportBuffInfo().Get(++m_DisconnectedUserCount);
  EtcHelper::PrintIndicatingMessage(
      texts.GetFormat(kv_ConstTIDs::MISSIONPLAY_SUPPORT_BUFF, texts.Get(std::uint32_t(buff ? buff->m_nName_TID : 0))));
}

// Whoever leaves at a time when nothing is said about it has left all the same.
void MissionParty::removeUser(std::uint32_t id) {
  if (!m_scene.GetMultiMode() || m_scene.isPlayer(id) || IsDisconnectUser(id)) return;
  m_scene.revival().IngResurectUserOut(id);
  kv_UserDB::ActorEntityMonitor().DispatchEventNow(kv_EventType_ActorMonitor::DISCONNECTED_USER_ACTOR, id);
  if (!IsDisconnectUser(id)) PushDisconnectID(id);
  const CPartnerData* const partner = kv_SwitchingFellowStatStorage::INST().GetPartnerData(id, false);
  for (const std::uint32_t member : {id, partner ? partner->m_PartnerUID : 0})
    if (const auto actor = m_scene.userOf(member)) actor->Recv_DELETE_OBJECT();
}

// --- Partners ---

// The buttons wait until the fellow model has heard of it.
void MissionParty::setPartner(const CPartnerData& partner) {
  const std::uint32_t id = partner.m_UserUID;
  const kv_Ref user = dynamic_cast<Net_User*>(m_scene.userOf(id).get());
  if (!m_scene.GetMultiMode() || !user) return;
  auto& storage = kv_SwitchingFellowStatStorage::INST();
  if (partner.m_PartnerUID == 0) storage.Remove(id, false);
  else storage.Store(id, &partner, false);
  if (!m_scene.isPlayer(id)) CreateMultiUserPartnerFellow(*user);
  else if (CreatePlayerPartnerFellow(); user->GetPartner())
    qd_EventHelper::DispatchEvent(0, {&m_scene, [this] { CreateFellowSwitchButton(); }});
  if (!user->GetPartner()) user->OnLoadingScreenComplete();
}

void MissionParty::CreatePlayerPartnerFellow() {
  Net_Player* const player = m_scene.player();
  if (!player) return;
  const CPartnerData* const record = comingPartnerOf(kv_UserDB::UserStatusModel().UID());
  if (!record) return;
  const auto partner = qd_EntityCreationHelper::CreatePlayerMultiSwitchingFellow(
      record->m_PartnerUID, &record->m_PartnerBasicInfo, &record->m_PartnerData);
  if (!partner) return;

  const bool isDead = partner->Stats().GetInt(kv_EStatsBasic::HP) == 0;
  if (isDead) partner->SetDeadTag();
  m_scene.followTargetOf(*partner);
  player->SetPartner(partner.get());
  partner->SetPartner(player);
  if (isDead) player->SetToMyTurn(), partner->SetToPartnerTurn();
  else restoreTurn(*player, *partner);
  placePartner(*player, partner);
  kv_UserDB::FellowModel().AddPlayingFellow(partner->FellowUID(), partner->ID());
  qd_SpeechBubbleHelper::CurrentStageSpeechBubbleDataCollect(m_scene, partner.get());
}

void MissionParty::CreateMultiUserPartnerFellow(Net_User& user) {
  const CPartnerData* const record = comingPartnerOf(user.ID());
  if (!record) return;
  const auto partner = qd_EntityCreationHelper::CreateUserMultiSwitchingFellow(
      record->m_PartnerUID, &record->m_PartnerBasicInfo, &record->m_PartnerData);
  if (!partner) return;
  user.SetPartner(partner.get());
  partner->SetPartner(&user);
  restoreTurn(user, *partner);
  placePartner(user, partner);
  qd_SpeechBubbleHelper::CurrentStageSpeechBubbleDataCollect(m_scene, partner.get());
}

void MissionParty::placePartner(Net_User& user, const kv_Ref<Net_User>& partner) {
  user.OnLoadingScreenComplete();
  partner->OnLoadingScreenComplete();
  partner->ResetPos(user.CurPos());
  m_scene.EntityFactory()->Register(partner, true);
}

// --- Skill buttons ---

void MissionParty::openSkillButtons() {
  kv_UIMgr::INST->ckey_active<SkillLayerReceiver>(
      UIFileCID::Skill, &m_scene, [this, player = kv_Weak(m_scene.player())](SkillLayerReceiver& skills) {
        const auto owner = player.lock();
        if (!owner) return;
        skills.CreateSkillButtonGroup(owner.get(), kv_UserDB::FriendModel().GetActiveFriendSkillData(), true);
        if (m_scene.GetMultiMode()) skills.SetPeopleNumber(owner.get(), m_userNumber);
        validateSkills();
      });
}

void MissionParty::renewSkillButtons() {
  SkillLayerReceiver* const skills = skillLayer();
  if (skills) {
    skills->RemoveSkillButtonPartyGroupAll();
    skills->RemoveSkillBtnExtraGroupAll();
  }
  Net_Player* const player = m_scene.player();
  if (!player) return;
  if (skills) skills->CreateSkillButtonGroup(player, kv_UserDB::FriendModel().GetActiveFriendSkillData(), true);
  validateSkills();
  refreshButtons(*player);
}

void MissionParty::CreateFellowSwitchButton() {
  SkillLayerReceiver* const skills = skillLayer();
  Net_Player* const player = m_scene.player();
  Net_User* const partner = player ? player->GetPartnerAsNetUser() : nullptr;
  if (!kv_UserDB::FellowModel().HasPartnerData() || !skills || !partner) return;
  skills->CreateSkillButtonGroup_Partner(partner);
  SetVisibleSkillGroup(player, player->IsMyTurn() && !player->IsTransformed(), false);
  SetVisibleSkillGroup(partner, partner->IsMyTurn(), true);
  skills->CreateFellowSwitchingBtnGrp(player);
  refreshButtons(*player);
  refreshButtons(*partner);
  if (!partner->IsAlive()) partner->dispatchEventWith(kv_EventType_NetEntity::DIE_ENTITY, partner->ID());
  validateSkills();
}

void MissionParty::SetVisibleSkillGroup(const Net_User* actor, bool visible, bool isPartner) {
  SkillLayerReceiver* const skills = skillLayer();
  if (!skills || !actor) return;
  if (isPartner) skills->SetVisibleSkillBtnGroup_Partner(visible);
  else skills->SetVisibleSkillBtnGroup_Party(actor, visible);
}
