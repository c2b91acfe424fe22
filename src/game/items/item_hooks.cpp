/*
 * Takes the server's messages about items, equipment, buffs and coupons and passes them to the
 * player's models or to other users' actors. Notices carry the changes, while the answers to
 * equipment requests only matter when they are refusals. Equipment notices split by user: the
 * player's own go to EquipModel, and others' go to their actor in the metropolis, unless
 * CityArrival defers them. An item notice that EquipModel can't use yet waits in parkedNotice for
 * the next equip notice. registerHooks has to run before any of this is called.
 */
#include "game/items/item_hooks.h"

#include <optional>

#include "engine/core_engine.h"
#include "game/items/crafting/craft_rankings.h"
#include "game/items/item_receivers.h"
#include "game/scenes/city_arrival.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/popup_helper.h"
#include "objects/client_state.h"
#include "player/buff_models.h"
#include "player/items/equip_model.h"
#include "player/items/item_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "world/actors/actor_entity.h"

namespace SOCKET_ITEM {
namespace {

// The latest one, until the player next puts something on: who listens for sharpness then hears that of the item, too.
auto& parkedNotice = kv_ClientState<std::optional<CPacket_UPDATE_ITEM_W_NOTIFY>>();

// --- The warehouse ---

// Before the notice is applied: it carries totals.
template <class Notice>
void rankCrafted(const Notice& notice) {
  constexpr std::uint32_t CRAFTED = 12;
  if (notice.m_usReason != CRAFTED) return;
  CraftGains gains;
  for (const auto& record : notice.m_ItemDataVec) {
    const kv_ItemBase* const held = kv_UserDB::ItemModel().GetItem(record.m_uid);
    // The notice gives the new total of a stack, so the gain is the difference to what is held: 10
    // reported and 7 held make 3. An item not held yet counts in full, and a stack that shrank or
    // stayed even is left out.
    const std::int64_t gain = std::int64_t(record.m_nstack) - (held ? held->stack() : 0);
    // Summed by m_cid, so that several stacks of the same kind give one entry.
    if (gain > 0) gains[record.m_cid] += gain;
  }
  if (!gains.empty()) addToCraftRankings(std::move(gains));
}

void Recv_UPDATE_ITEM_S_NOTIFY(const CPacket_UPDATE_ITEM_S_NOTIFY& notice) {
  // Must come before the model is updated; afterwards the held stack would equal the reported one
  // and each gain would be 0.
  rankCrafted(notice);
  kv_UserDB::ItemModel().UpdateStackableItemList(notice);
}

void Recv_UPDATE_ITEM_W_NOTIFY(const CPacket_UPDATE_ITEM_W_NOTIFY& notice) {
  rankCrafted(notice);
  kv_UserDB::ItemModel().UpdateEquipableItemList(notice);
  // UpdateItem returns false when the notice finds no use in the equipment. It is then kept for
  // the equip notice that may follow, and replaces one that was kept before.
  if (!kv_UserDB::EquipModel().UpdateItem(notice)) parkedNotice = notice;
}

void Recv_UPDATE_ITEM_W_EFFECT_NOTIFY(const CPacket_UPDATE_ITEM_W_EFFECT_NOTIFY& notice) {
  kv_UserDB::ItemModel().UpdateEquipableItemEffectList(notice);
}

// --- Equipment ---

bool isPlayer(std::uint32_t uid) { return uid == kv_UserDB::UserStatusModel().UID(); }

// Gives null unless the running scene is a metropolis and the UID belongs to a user's actor there.
// The callers then drop the notice, as there is nobody to dress.
kv_EquipItemStatus* equipmentInMetropolis(std::uint32_t userUid) {
  if (!dynamic_cast<MetropolisScene*>(kv_RunningScene())) return nullptr;
  const kv_ActorEntity* const actor = kv_ActorEntity::GetInRunning(userUid);
  return actor && actor->EType() == EntityType::USER ? actor->EquipItemStatus() : nullptr;
}

void Recv_UPDATE_ITEM_W_EQUIP_NOTIFY(const CPacket_UPDATE_ITEM_W_EQUIP_NOTIFY& notice) {
  if (isPlayer(notice.m_UserUID)) {
    kv_UserDB::EquipModel().UpdateEquipItem(notice);
    // The equipment is updated first, so that the parked notice can find its item there. The
    // exchange empties the slot before the notice is applied, so it is tried once and not again at
    // the next change.
    if (const auto parked = std::exchange(parkedNotice, {})) kv_UserDB::EquipModel().UpdateItem(*parked);
    return;
  }
  // The handler passes itself along, so that a deferred notice can be run through it later. When
  // defer returns true, nothing may be applied now.
  if (CityArrival::defer(Recv_UPDATE_ITEM_W_EQUIP_NOTIFY, notice)) return;
  if (kv_EquipItemStatus* const equipment = equipmentInMetropolis(notice.m_UserUID)) {
    equipment->InitFromEquipItemData(notice.m_ItemDataVec);
    // Called once after all the records are in, so the actor's look is renewed for the complete
    // set.
    equipment->InvalidateItemRes();
  }
}

void Recv_UPDATE_ITEM_W_UNEQUIP_NOTIFY(const CPacket_UPDATE_ITEM_W_UNEQUIP_NOTIFY& notice) {
  if (isPlayer(notice.m_UserUID)) return kv_UserDB::EquipModel().UpdateUnEquipItem(notice);
  if (CityArrival::defer(Recv_UPDATE_ITEM_W_UNEQUIP_NOTIFY, notice)) return;
  if (kv_EquipItemStatus* const equipment = equipmentInMetropolis(notice.m_UserUID)) {
    for (const CEquipItemData& record : notice.m_ItemDataVec) equipment->UnEquipItem(record.m_uid);
    equipment->InvalidateItemRes();
  }
}

// Their notices have made the change. Whoever waits for it would wait for ever after a refusal.
void endEquipping(int code) {
  // A success leaves the indicator running, since it's up to whoever asked to end it when the
  // change arrives.
  if (PopupHelper::refused(code)) qd_LoadingBarHelper::EndSemiLoading();
}

void Recv_EQUIP_ITEM_RES(const CPacket_EQUIP_ITEM_RES& answer) { endEquipping(answer.m_sErrorCode); }
void Recv_SWAP_ITEM_RES(const CPacket_SWAP_ITEM_RES& answer) { endEquipping(answer.m_sErrorCode); }
void Recv_UNEQUIP_ITEM_RES(const CPacket_UNEQUIP_ITEM_RES& answer) { endEquipping(answer.m_sErrorCode); }
// Only reports a refusal. It leaves the waiting indicator alone, unlike the three answers above.
void Recv_REMOVE_ITEM_RES(const CPacket_REMOVE_ITEM_RES& answer) { PopupHelper::refused(answer.m_sErrorCode); }

// --- Buffs and coupons ---

void Recv_UPDATE_BUFF_NOTIFY(const CPacket_UPDATE_BUFF_NOTIFY& notice) {
  kv_UserDB::BuffModel().UpdateBuffInfoList(notice);
}

void Recv_UPDATE_COUPON_BUFF_NOTIFY(const CPacket_UPDATE_COUPON_BUFF_NOTIFY& notice) {
  kv_UserDB::CouponBuffModel().UpdateCouponBuffInfoList(notice);
}

// Opens the coupon load as the request goes out, so that it has begun before any answer can
// arrive. Recv_COUPON_INFO_RES closes it, but only if the answer isn't a refusal.
void Send_COUPON_INFO_REQ(CPacket_COUPON_INFO_REQ&) { kv_UserDB::CouponModel().InitBeginCouponInfo(); }

void Recv_UPDATE_COUPON_NOTIFY(const CPacket_UPDATE_COUPON_NOTIFY& notice) {
  kv_UserDB::CouponModel().UpdateCouponInfo(notice);
}

void Recv_COUPON_INFO_RES(const CPacket_COUPON_INFO_RES& answer) {
  if (!PopupHelper::refused(answer.m_sErrorCode)) kv_UserDB::CouponModel().InitEndCouponInfo();
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) {
  // The slot is static state that outlives a registration, so a notice left from before must not
  // be applied to equipment that comes later.
  parkedNotice.reset();
  packets.onSends(Send_COUPON_INFO_REQ);
  packets.onAnswers(Recv_UPDATE_ITEM_S_NOTIFY, Recv_UPDATE_ITEM_W_NOTIFY, Recv_UPDATE_ITEM_W_EFFECT_NOTIFY,
                    Recv_UPDATE_ITEM_W_EQUIP_NOTIFY, Recv_UPDATE_ITEM_W_UNEQUIP_NOTIFY, Recv_EQUIP_ITEM_RES,
                    Recv_SWAP_ITEM_RES, Recv_UNEQUIP_ITEM_RES, Recv_REMOVE_ITEM_RES, Recv_UPDATE_BUFF_NOTIFY,
                    Recv_UPDATE_COUPON_BUFF_NOTIFY, Recv_UPDATE_COUPON_NOTIFY, Recv_COUPON_INFO_RES);
  registerStoreHooks(packets);
}

}  // namespace SOCKET_ITEM
