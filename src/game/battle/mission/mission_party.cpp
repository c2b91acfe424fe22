#include <algorithm>

#include "base/events/event_helper.h"
#include "data/constants/const_tids.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/combat/state_effect_tables.h"
#include "data/text_l10n.h"
#include "game/battle/hud/hud_receivers.h"
#include "game/battle/players/multiplayer/multi_user.h"
#include "game/battle/players/multiplayer/partner_stat_storage.h"
#include "game/battle/players/multiplayer/partners.h"
#include "game/battle/step_mission_play.h"
#include "game/scenes/bubbles/speech_bubble_helper.h"
#include "game/scenes/etc_helper.h"
#include "player/fellows/fellow_model.h"
#include "player/monitors.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "render/texture_proxy.h"
#include "ui/ui_mgr.h"
#include "world/actors/stat_slots.h"
#include "world/entities/entity_factory.h"

// The other users of a multi mission, their numbers, and everybody's partner.

namespace {

SkillLayerReceiver* skillLayer() { return kv_AwakeScreen<SkillLayerReceiver>(UIFileCID::Skill); }

void numberHead(Net_User* user, int number) {
  if (user) user->SetHeadUpUserNumber(number);
}

// By the turns that were last taken. An id without one changes nothing.
void restoreTurn(Net_User& user, Net_User& partner) {
  const auto& turns = Step_MissionPlay::UserSwitchingTable;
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

void Step_MissionPlay::SetOtherUserNumber(const MultiUser& user) {
  SetOtherUser(user.ID(), user.m_userNumber, user.m_cUser.value_or(CUserData()),
               user.m_cEquipItem ? int(user.m_cEquipItem->m_cid) : 0);
}

void Step_MissionPlay::SetOtherUser(std::uint32_t id, int number, const CUserData& data, int weaponItemCid) {
  m_multiInfo.push_back({id, number, data, weaponItemCid});
}

void Step_MissionPlay::ForEach_OtherUserInfo(const std::function<bool(const CUserData&, int)>& visit) const {
  for (const MultiUserInfo& user : m_multiInfo)
    if (!visit(user.UserData, user.WeaponItemCID)) return;
}

// --- Numbers ---

void Step_MissionPlay::SetOtherUserInfo(Net_User& user) {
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

void Step_MissionPlay::numberPlayer() {
  if (!m_player) return;
  if (SkillLayerReceiver* const skills = skillLayer()) skills->SetPeopleNumber(m_player.get(), m_userNumber);
  numberHead(m_player.get(), m_userNumber);
  numberHead(m_player->GetPartnerAsNetUser(), m_userNumber);
}

void Step_MissionPlay::SetUserHeadUpNumber() {
  numberPlayer();
  SkillLayerReceiver* const skills = skillLayer();
  if (skills && m_player && m_player->GetPartner()) skills->SetPartnerNumber(m_userNumber);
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

bool Step_MissionPlay::IsDisconnectUser(std::uint32_t id) const {
  return std::ranges::find(m_disconnectUserID, id) != m_disconnectUserID.end();
}

void Step_MissionPlay::onUserDisconnected(std::uint32_t userId) {
  if (!GetMultiMode() || m_bMissionEnd || PortalActivated()) return;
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
void Step_MissionPlay::removeUser(std::uint32_t id) {
  if (!GetMultiMode() || isPlayer(id) || IsDisconnectUser(id)) return;
  IngResurectUserOut(id);
  kv_UserDB::ActorEntityMonitor().DispatchEventNow(kv_EventType_ActorMonitor::DISCONNECTED_USER_ACTOR, id);
  if (!IsDisconnectUser(id)) PushDisconnectID(id);
  const CPartnerData* const partner = kv_SwitchingFellowStatStorage::INST().GetPartnerData(id, false);
  for (const std::uint32_t member : {id, partner ? partner->m_PartnerUID : 0})
    if (const auto actor = userOf(member)) actor->Recv_DELETE_OBJECT();
}

// --- Partners ---

// The buttons wait until the fellow model has heard of it.
void Step_MissionPlay::setPartner(const CPartnerData& partner) {
  const std::uint32_t id = partner.m_UserUID;
  const kv_Ref user = dynamic_cast<Net_User*>(userOf(id).get());
  if (!GetMultiMode() || !user) return;
  auto& storage = kv_SwitchingFellowStatStorage::INST();
  if (partner.m_PartnerUID == 0) storage.Remove(id, false);
  else storage.Store(id, &partner, false);
  if (!isPlayer(id)) CreateMultiUserPartnerFellow(*user);
  else if (CreatePlayerPartnerFellow(); user->GetPartner())
    qd_EventHelper::DispatchEvent(0, {this, [this] { CreateFellowSwitchButton(); }});
  if (!user->GetPartner()) user->OnLoadingScreenComplete();
}

void Step_MissionPlay::CreatePlayerPartnerFellow() {
  if (!m_player) return;
  const CPartnerData* const record = comingPartnerOf(kv_UserDB::UserStatusModel().UID());
  if (!record) return;
  const auto partner = qd_EntityCreationHelper::CreatePlayerMultiSwitchingFellow(
      record->m_PartnerUID, &record->m_PartnerBasicInfo, &record->m_PartnerData);
  if (!partner) return;

  const bool isDead = partner->Stats().GetInt(kv_EStatsBasic::HP) == 0;
  if (isDead) partner->SetDeadTag();
  partner->addEventListener<&Step_MissionPlay::onPartnerSelectionChanged>(kv_EventType_Selection::CHANGE_SELECTION,
                                                                          this);
  m_player->SetPartner(partner.get());
  partner->SetPartner(m_player.get());
  if (isDead) m_player->SetToMyTurn(), partner->SetToPartnerTurn();
  else restoreTurn(*m_player, *partner);
  placePartner(*m_player, partner);
  kv_UserDB::FellowModel().AddPlayingFellow(partner->FellowUID(), partner->ID());
  qd_SpeechBubbleHelper::CurrentStageSpeechBubbleDataCollect(*this, partner.get());
}

void Step_MissionPlay::CreateMultiUserPartnerFellow(Net_User& user) {
  const CPartnerData* const record = comingPartnerOf(user.ID());
  if (!record) return;
  const auto partner = qd_EntityCreationHelper::CreateUserMultiSwitchingFellow(
      record->m_PartnerUID, &record->m_PartnerBasicInfo, &record->m_PartnerData);
  if (!partner) return;
  user.SetPartner(partner.get());
  partner->SetPartner(&user);
  restoreTurn(user, *partner);
  placePartner(user, partner);
  qd_SpeechBubbleHelper::CurrentStageSpeechBubbleDataCollect(*this, partner.get());
}

void Step_MissionPlay::placePartner(Net_User& user, const kv_Ref<Net_User>& partner) {
  user.OnLoadingScreenComplete();
  partner->OnLoadingScreenComplete();
  partner->ResetPos(user.CurPos());
  EntityFactory()->Register(partner, true);
}

void Step_MissionPlay::forgetPartnerSelection() {
  if (Net_User* const partner = m_player->GetPartnerAsNetUser())
    partner->removeEventListener<&Step_MissionPlay::onPartnerSelectionChanged>(kv_EventType_Selection::CHANGE_SELECTION,
                                                                               this);
}

// --- Skill buttons ---

void Step_MissionPlay::refreshButtons(Net_User& user) {
  user.dispatchEventWith(kv_EventType_NetEntity::UPDATE_SNAPSHOT, user.Snapshot());
  user.dispatchEventWith(kv_EventType_SkillMonitor::SKILL_STATUS_RESET);
}

void Step_MissionPlay::CreateFellowSwitchButton() {
  SkillLayerReceiver* const skills = skillLayer();
  Net_User* const partner = m_player ? m_player->GetPartnerAsNetUser() : nullptr;
  if (!kv_UserDB::FellowModel().HasPartnerData() || !skills || !partner) return;
  skills->CreateSkillButtonGroup_Partner(partner);
  skills->SetVisibleSkillBtnGroup_Party(m_player.get(), m_player->IsMyTurn() && !m_player->IsTransformed());
  skills->SetVisibleSkillBtnGroup_Partner(partner->IsMyTurn());
  skills->CreateFellowSwitchingBtnGrp(m_player.get());
  refreshButtons(*m_player);
  refreshButtons(*partner);
  if (!partner->IsAlive()) partner->dispatchEventWith(kv_EventType_NetEntity::DIE_ENTITY, partner->ID());
  validateSkills();
}

void Step_MissionPlay::SetVisibleSkillGroup(Net_User* actor, bool visible, bool isPartner) {
  SkillLayerReceiver* const skills = skillLayer();
  if (!skills || !actor) return;
  if (isPartner) skills->SetVisibleSkillBtnGroup_Partner(visible);
  else skills->SetVisibleSkillBtnGroup_Party(actor, visible);
}
