/*
 * Runs the local player in the home town: move and chase orders become commands for m_commander,
 * and equipment events from the user database change the clothes and renew the pictures. Create
 * subscribes to those events after the base class has been set up. Each accepted change updates
 * the equipment status, dresses the model and ends in TrySnapshot, which defers the drawing
 * through the resource factory. A swap of set costumes takes longer: the removal raises a flag for
 * a second, and a costume put on in that time gets a delayed refresh before its snapshot.
 */
#include "game/actors/players/home_player.h"

#include "base/events/event_helper.h"
#include "data/constants/constant_table.h"
#include "data/data_factory.h"
#include "data/tables/items/item_tables.h"
#include "game/actors/players/moving_indicator.h"
#include "game/actors/players/player_commands.h"
#include "game/actors/players/player_walk.h"
#include "model/equip_manager.h"
#include "model/model.h"
#include "player/items/equip_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "render/texture_proxy.h"
#include "resource/resource_factory.h"
#include "world/actors/equip_item_status.h"

namespace {

constexpr double TIME_SCALE = 1.4;
constexpr int COSTUME_CHANGE_MS = 1000;

// A null row counts as no set costume.
bool isSetCostume(const kv_ItemBaseInfoType* row) {
  return row && row->m_eLink_EquipSlot == ItemEquipSlotType::SetCostume;
}

}  // namespace

Home_Player::Home_Player(std::uint32_t id, int cid, int classCid, int level, int classLv, int gender,
                         std::string userName)
    : Net_User(id, cid, classCid, level, classLv, gender, std::move(userName)) {
  SetShowHeadUpGauge(false);
}

bool Home_Player::Create() {
  const bool isCreated = Net_User::Create();
  kv_UserDB::AddEventListener<&Home_Player::OnEquipItem>(kv_EventType_Item::EQUIP_ITEM, this);
  kv_UserDB::AddEventListener<&Home_Player::OnUnEquipItem>(kv_EventType_Item::UNEQUIP_ITEM, this);
  kv_UserDB::AddEventListener<&Home_Player::OnUpdateStatus>(kv_EventType_UserStatus::STATUS_PSERVER, this);
  return isCreated;
}

void Home_Player::dispose() {
  m_commander.dispose();
  // The member is emptied before the picture is disposed of, so ConvSnapshot() cannot hand out a
  // disposed one.
  if (const auto face = std::exchange(m_FaceSnapshot, nullptr)) face->dispose();
  Net_User::dispose();
}

kv_Ref<fsm_CoreFsmMgr> Home_Player::CreateFsmManager() { return fsm_MakeMachine<HomeTown_PlayerFsmMgr>(*this); }

void Home_Player::LoadedCall() {
  Net_User::LoadedCall();
  // The base speed stat is scaled and cut to an integer: a stat of 200 with a factor of 1.5 would
  // give 300. It is then written back, so that the stat and the actual speed agree.
  setSpeed(
      kv_ToInt(Stats().GetInt(kv_EStatsBasic::NORMAL_MOVE_SPEED) * kv_ConstantTable::INST().m_fHomeMoveSpeed_Constant));
  Stats().Set(kv_EStatsBasic::NORMAL_MOVE_SPEED, Speed());
}

// Time runs faster for this actor: a frame of 0.1 s reaches the base class as 0.14 s.
void Home_Player::InUpdate(double elapsed) { Net_User::InUpdate(elapsed * TIME_SCALE); }

// --- Orders ---

int Home_Player::Reserve_Move(kv_Vector3D& target, bool, bool) {
  // Rounds to whole coordinates with halves going up, so 2.5 becomes 3 and -2.5 becomes -2. The
  // result is written to the caller's vector too. The marker appears before the command is
  // reserved, so it shows even when kv_E_FAIL is returned.
  target = {std::floor(target.x + 0.5), std::floor(target.y + 0.5), std::floor(target.z + 0.5)};
  MovingIndicatorHelper::Play(target, false);
  return m_commander.Reserve(kv_Make<PlayerCmd_Local_Move>(target)) ? kv_S_OK : kv_E_FAIL;
}

int Home_Player::Reserve_ChaseAction(std::uint32_t targetId, kv_Call<> action, double) {
  const auto chase = kv_Make<PlayerCmd_Local_MoveToAction>(targetId, std::move(action));
  return m_commander.Reserve(chase) ? kv_S_OK : kv_E_FAIL;
}

void Home_Player::StopMove() {
  if (IsAlive()) SendStopMove(*this);
}

void Home_Player::Reserve_Clear() {
  m_commander.Clear();
  // The marker would otherwise keep pointing to a place nobody is walking to.
  MovingIndicatorHelper::Stop();
}

// --- Clothes ---

// Another set costume covers parts that the one before has just left bare, so all is put on anew.
void Home_Player::OnEquipItem(const kv_Ref<kv_EquipItemBase>& item) {
  if (!item || item->IsGone() || item->equipOwnerUID() != ID()) return;
  const kv_WornItem worn = kv_WornItem::of(item->itemCID(), item->itemUID());
  EquipItemStatus()->EquipItem(worn);
  dress();
  // Only a set costume that follows the removal of another waits. Taken off at 0 ms and replaced
  // at 300 ms, it is refreshed and pictured at 1300 ms; replaced at 1200 ms, the flag is down
  // again and the snapshot is requested at once.
  if (!_isChangeSetCostume || !isSetCostume(worn.row)) return TrySnapshot();
  qd_EventHelper::DispatchEvent(COSTUME_CHANGE_MS, {this, [this] {
                                                      kv_EquipManager::INST->RefreshAll(GetEquipID());
                                                      TrySnapshot();
                                                    }});
}

void Home_Player::OnUnEquipItem(std::uint32_t itemUid, std::uint32_t ownerUid) {
  if (ownerUid != ID()) return;
  // Must be looked up before UnEquipItem below, which removes the entry that tells whether this
  // was a set costume.
  const kv_WornItem* const worn = EquipItemStatus()->GetEquipItem(itemUid);
  if (worn && isSetCostume(worn->row)) {
    _isChangeSetCostume = true;
    qd_EventHelper::DispatchEvent(COSTUME_CHANGE_MS, {this, [this] { _isChangeSetCostume = false; }});
  }
  EquipItemStatus()->UnEquipItem(itemUid);
  dress();
  TrySnapshot();
}

// --- Snapshots ---

void Home_Player::TrySnapshot() {
  kv_ResourceFactory::ReserveEvent({this, [this] { _trySnapshot(); }});
}

void Home_Player::_trySnapshot() {
  // Checked when the deferred call runs, since the actor may have gone since the request. If the
  // model is not ready, the old pictures stay.
  if (IsGone() || !IsModelReady()) return;
  const kv_Rectangle& body = m_model->Core()->SnapBox();
  // The face is cut out of the body's box by fixed ratios: a box at (-50, -200) of 140 by 280
  // gives one at (-40, -180) of 100 by 200.
  const kv_Rectangle face{body.x * 0.8, body.y * 0.9, body.width / 1.4, body.height / 1.4};
  CleanSnapshot();
  if (const auto old = std::exchange(m_FaceSnapshot, nullptr)) old->dispose();
  // Only the body's picture announces itself when done; the face is made without a callback.
  m_snapshot = makeSnapshot(body, {this, [this](int) { announceSnapshot(); }});
  m_FaceSnapshot = makeSnapshot(face);
}
