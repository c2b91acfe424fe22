/*
 * Handles the local player's set-up, server notices, equipment, dragon form and change of turn.
 * RequestTag takes the actor off the field at once, notes the wanted uid in
 * `UserTables::RequestedUID` and asks the server. Then either AcceptTag brings the new actor in,
 * or onTagRefused puts the old one back. Both go through enterField, which clears the uid, takes
 * the turn and lays out the buttons.
 */
#include "game/actors/players/net_player.h"

#include "data/enums/screen_ids.h"
#include "engine/core_engine.h"
#include "game/actors/actor_events.h"
#include "game/actors/dragon/dragon_born.h"
#include "game/actors/hud_receivers.h"
#include "game/actors/players/battle_controller.h"
#include "game/actors/players/user_tables.h"
#include "game/actors/skills/skill_manager.h"
#include "game/actors/states/net_fsm_mgr.h"
#include "player/items/equip_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/fellow_messages.h"
#include "protocol/network_util.h"
#include "rules/stats/elements.h"
#include "ui/ui_mgr.h"

Net_Player::Net_Player(std::uint32_t id, int cid, int classCid, int level, int classLv, int gender,
                       std::string userName)
    : Net_User(id, cid, classCid, level, classLv, gender, std::move(userName)),
      m_battleController(kv_Make<BattleController>(*this)) {
  // Replaces the false that the constructor of Net_User has just set.
  m_isColChecking = true;
}

Net_Player::~Net_Player() = default;

bool Net_Player::Create() {
  if (!Net_User::Create()) return false;
  kv_UserDB::AddEventListener<&Net_Player::OnEquipItem>(kv_EventType_Item::EQUIP_ITEM, this);
  kv_UserDB::AddEventListener<&Net_Player::OnUnEquipItem>(kv_EventType_Item::UNEQUIP_ITEM, this);
  SkillManager().SkillSlot().ActivateFellowSwitchingSkill();
  // The controller object exists even for an actor that cannot fight, so the other methods call it
  // without a null check. Only its start depends on canFight.
  if (canFight()) m_battleController->Initialize();
  return true;
}

void Net_Player::dispose() {
  // The commander and the controller were both built with a reference to this actor, so they go
  // before the base is torn down.
  m_commander.dispose();
  m_battleController->dispose();
  Net_User::dispose();
}

kv_Ref<fsm_CoreFsmMgr> Net_Player::CreateFsmManager() { return fsm_MakeMachine<Net_PlayerFsmMgr>(*this); }

void Net_Player::InUpdate(double elapsed) {
  Net_User::InUpdate(elapsed);
  m_battleController->Update(elapsed);
}

// --- The server's notices ---

void Net_Player::Recv_UPDATE_STATUS(const CPacket_UPDATE_STATUS& notice) {
  // The database values go into the stats first, so that the base class handles the notice with
  // the new numbers in place.
  takeStatusFromDatabase(notice.m_usType);
  Net_User::Recv_UPDATE_STATUS(notice);
}

void Net_Player::OnMove(const kv_Vector3D& target, double speed, std::uint32_t lockOnTargetId, bool syncToRemote,
                        const kv_Point* serverPos) {
  // An actor without the turn is off the field, so a move for it is dropped.
  if (IsMyTurn()) Net_User::OnMove(target, speed, lockOnTargetId, syncToRemote, serverPos);
}

void Net_Player::OnDie(int actionKey, std::uint32_t attackerId, bool byOwnSkill) {
  Net_User::OnDie(actionKey, attackerId, byOwnSkill);
  m_battleController->DeActivate();
  // Hands the target on, so that the partner can attack it when it takes over; OnAcceptTag then
  // reads it from the partner itself.
  if (Net_Player* const other = partner()) other->SetLockOnTarget(GetLockOnTarget());
}

// --- Equipment ---

void Net_Player::OnEquipItem(const kv_Ref<kv_EquipItemBase>& item) {
  // The owner check leaves out items that were put on anyone but this actor.
  if (!item || item->IsGone() || item->equipOwnerUID() != ID()) return;
  EquipItemStatus()->EquipItem(kv_WornItem::of(item->itemCID(), item->itemUID()));
  dress();
  // Comes after dressing, so that the face image is renewed from the new look.
  _trySnapshot();
}

void Net_Player::OnUnEquipItem(std::uint32_t itemUid, std::uint32_t ownerUid) {
  if (ownerUid != ID()) return;
  EquipItemStatus()->UnEquipItem(itemUid);
  dress();
  _trySnapshot();
}

// --- Dragon form ---

void Net_Player::InitTransformer() { m_TransFormer = kv_Make<kv_Transformer_DragonBorn>(*this); }

void Net_Player::onLoadToInit() {
  Net_User::onLoadToInit();
  PreloadDragonForm();
}

int Net_Player::GetDragonCid() const {
  // The tier comes from the player's database, where Net_User takes it from the actor's stats.
  return dragonOf(qd_CharStatsHelper::GetPlayerDragonElementalType(), kv_UserDB::UserStatusModel().DragonTier());
}

void Net_Player::OnLoadingScreenCompleteInDragonForm() {
  Net_User::OnLoadingScreenCompleteInDragonForm();
  // The cast gives null both for a missing transformer and for one of another kind.
  auto* const dragon = dynamic_cast<kv_Transformer_DragonBorn*>(TransFormer());
  if (dragon && dragon->IsTransformed()) dragon->OnPotalLoadingComplete();
}

// --- Tag team ---

Net_Player* Net_Player::partner() const { return dynamic_cast<Net_Player*>(GetPartnerAsNetUser()); }

void Net_Player::RequestTag() {
  const Net_User* const other = GetPartnerAsNetUser();
  if (!other || !IsMyTurn() || other->VitalTag() == kv_VitalType::DEAD) return;
  leaveField();
  m_commander.Clear();
  // Noted before the request goes out, because onTagRefused finds out from it who was asked for.
  UserTables::RequestedUID = other->ID();

  auto& request = kv_DefClientPacket::INST().Cached<CPacket_SWITCH_PARTNER_SHOW_REQ>();
  // The packet object is a shared cached one. Assigning it as a whole leaves nothing of an earlier
  // request in it.
  request = {.m_ActorUID = other->ID(), .m_vActorPos = {CurPos().x, CurPos().y}, .m_rActorDir = int(DIR())};
  kv_NetworkUtil::PhysicalSocket().Send(request);

  DispatchHideEvent();
  showButtons();
}

void Net_Player::AcceptTag() {
  enterField();
  dispatchEventWith(kv_EventType_NetEntity::UPDATE_DAMAGE_HP, 0);
  playSwitchEffects();
  OnAcceptTag();
}

void Net_Player::enterField() {
  // With the request cleared, a refusal that arrives later stops at its check for 0.
  UserTables::RequestedUID = 0;
  SetToMyTurn();
  setVisible(true);
  announceSnapshot();
  showButtons();
}

// Behind a portal the partner may not be there yet, and will find its turn in the record.
void Net_Player::onTagRefused() {
  const std::uint32_t refused = std::exchange(UserTables::RequestedUID, 0);
  if (refused == 0) return;
  UserTables::UserSwitchingTable[refused] = false;
  Net_Player *stays = this, *leaves = partner();
  // Say the player is 10 and its partner 20. If 20 was refused, the player had left, so it stays
  // and 20 is hidden. If 10 was refused, the partner had left, so the two swap roles and the
  // player is hidden.
  if (refused == ID()) std::swap(stays, leaves);
  if (leaves) leaves->setVisible(false);
  if (stays) stays->enterField();
}

void Net_Player::OnAcceptTag() {
  Net_Player* const other = partner();
  if (!other) return;
  const bool hasFallen = other->VitalTag() == kv_VitalType::DEAD;
  // A living partner passes on its current target. A dead one gave its target to this actor in
  // OnDie, so this actor's own is used.
  Reserve_Attack((hasFallen ? this : other)->GetLockOnTarget(), false, true);
  if (hasFallen) return;
  // Copy first, switch off second: the other way round the copy would be taken from a controller
  // that is already off.
  CopyFromBattleController(*other);
  other->ActivateBattleController(false);
}

void Net_Player::SetVisibleSkillGroup(bool visible) { SetVisibleSkillGroup(this, visible, isPartner()); }

void Net_Player::SetVisibleSkillGroup(const Net_User* actor, bool visible, bool isPartner) {
  auto* const skills = actor ? kv_AwakeScreen<SkillLayerReceiver>(UIFileCID::Skill) : nullptr;
  if (!skills) return;
  if (isPartner) skills->SetVisibleSkillBtnGroup_Partner(visible);
  else skills->SetVisibleSkillBtnGroup_Party(actor, visible);
}

// The rows of player, partner and dragon share a place.
void Net_Player::showButtons() {
  Net_Player* const other = partner();
  // Only the player lays out the rows. A partner passes the call to the player, where isPartner is
  // false, so it goes no further.
  if (isPartner()) {
    if (other) other->showButtons();
    return;
  }
  const bool isDragon = TransFormer() && TransFormer()->hasOwnSkills();
  // With the turn and a dragon form that has its own skills, the player's and the partner's rows
  // are hidden and the dragon's is shown. When the partner has the turn, only the partner's row is
  // shown.
  SetVisibleSkillGroup(IsMyTurn() && !isDragon);
  if (other) other->SetVisibleSkillGroup(!IsMyTurn());
  if (auto* const skills = kv_AwakeScreen<SkillLayerReceiver>(UIFileCID::Skill))
    skills->SetVisibleSkillBtnGroup_Dragon(IsMyTurn() && isDragon);
  if (auto* const gauge = kv_WakeScreen<FeverGaugeReceiver>(UIFileCID::MissionLPBar)) gauge->SetEnable(IsMyTurn());
}
