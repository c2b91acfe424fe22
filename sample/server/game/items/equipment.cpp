/*
 * Decides what gear a player can wear, and serves the requests to put it on, take it off or swap
 * it. The worn state lives in the gear record as a stack count of 0. The checks build on one
 * another: the gear must exist and be unworn, then fit the character, then find a free place in
 * its slot. A swap leaves out the last of these because it frees the place itself. The handlers
 * change nothing until their checks have passed.
 */
#include "server/game/items/equipment.h"

#include "data/data_factory.h"
#include "data/tables/characters/player_tables.h"
#include "data/tables/items/item_tables.h"
#include "player/items/equip_helper.h"
#include "protocol/messages/item_messages.h"
#include "server/game/belongings.h"
#include "server/game/features.h"
#include "server/game/refusals.h"
#include "world/actors/equip_item_status.h"

// Only the player wears anything here, whichever owner a request names.

namespace {

// The row is used untested, so this and all that builds on it need gear whose CID is in the item
// table.
const kv_ItemBaseInfoType& rowOf(const CItemWData& gear) { return *kv_DataFactory::ItemBaseInfo().Get(gear.m_cid); }
int slotOf(const CItemWData& gear) { return rowOf(gear).m_eLink_EquipSlot; }
bool isWorn(const CItemWData& gear) { return gear.m_nstack == 0; }

// An account whose CID has no character row gets one shared default row, so callers can read
// fields without testing for null.
const kv_PCInfoType& characterOf(const Account& account) {
  static const kv_PCInfoType none;
  const auto* row = kv_DataFactory::PC().Get(account.m_User.m_UserBasicInfo.m_ActorBasicInfo.m_cid);
  return row ? *row : none;
}

// Returns 0 for gear that fits. Whether users may have the item at all is tested before the
// player's level, class, gender and race.
int checkFit(const Account& account, const CItemWData& gear) {
  if (!qd_EquipHelper::isAvailableTo(rowOf(gear), EntityType::USER)) return kv_EquipRefusal::AVAILABILITY;
  const CUserData& user = account.m_User.m_UserBasicInfo;
  return qd_EquipHelper::IsEquipableStat(user.m_sLevel, user.m_nClass, user.m_sClassLevel, user.m_sGender,
                                         characterOf(account).m_eRace, &rowOf(gear));
}

// Takes the result of findGear() as it is: null is refused like gear that is already worn. A
// result of 0 therefore also proves that the pointer is not null.
int checkWearable(const Account& account, const CItemWData* gear) {
  return !gear || isWorn(*gear) ? NO_SUCH_ITEM : checkFit(account, *gear);
}

// The character and the slot decide how many places there are. With 2 places, one worn piece
// leaves room for another and two do not.
bool hasPlaceFor(const Account& account, int slot) {
  const int places = qd_EquipHelper::placesFor(characterOf(account).m_cidKey, slot);
  const auto isThere = [slot](const CItemWData& gear) { return isWorn(gear) && slotOf(gear) == slot; };
  return std::ranges::count_if(account.m_vecGear, isThere) < places;
}

CEquipItemData recordOf(const Account& account, const CItemWData& gear) {
  return {gear.m_cid, gear.m_uid, account.uid()};
}

void equip(Session& session, const CPacket_EQUIP_ITEM_REQ& request) {
  Account& account = session.account();
  CItemWData* const gear = findGear(account, request.m_ItemUID);
  if (const int code = checkEquipping(account, gear)) return session.send(CPacket_EQUIP_ITEM_RES{code});
  wear(session, *gear);
  session.send(CPacket_EQUIP_ITEM_RES{0, recordOf(account, *gear)});
}

void unequip(Session& session, const CPacket_UNEQUIP_ITEM_REQ& request) {
  Account& account = session.account();
  CItemWData* const gear = findGear(account, request.m_ItemUID);
  if (!gear || !isWorn(*gear)) return session.send(CPacket_UNEQUIP_ITEM_RES{NO_SUCH_ITEM});
  // A piece that is taken off goes back among the carried items, so it needs a free slot there.
  if (freeSlots(account) == 0) return session.send(CPacket_UNEQUIP_ITEM_RES{WAREHOUSE_FULL});
  takeOff(session, *gear);
  session.send(CPacket_UNEQUIP_ITEM_RES{0, recordOf(account, *gear)});
}

void swapGear(Session& session, const CPacket_SWAP_ITEM_REQ& request) {
  Account& account = session.account();
  CItemWData* const gear = findGear(account, request.m_ItemEquipUID);
  CItemWData* const old = findGear(account, request.m_ItemUnEquipUID);
  if (!old || !isWorn(*old)) return session.send(CPacket_SWAP_ITEM_RES{NO_SUCH_ITEM});
  if (const int code = checkWearable(account, gear)) return session.send(CPacket_SWAP_ITEM_RES{code});
  // The slots must be equal, since no free place is looked for: the new piece goes where the old
  // one was.
  if (slotOf(*gear) != slotOf(*old)) return session.send(CPacket_SWAP_ITEM_RES{kv_EquipRefusal::SLOT});
  // The old piece goes first, so that the slot never holds one too many. No free bag slot is asked
  // for, as the other piece leaves the bag in exchange.
  takeOff(session, *old);
  wear(session, *gear);
  session.send(CPacket_SWAP_ITEM_RES{0, recordOf(account, *gear), recordOf(account, *old)});
}

}  // namespace

// Worn gear is tested for fit again, since the player's level or class may be another than when it
// was put on.
bool isShown(const Account& account, const CItemWData& gear) { return isWorn(gear) && checkFit(account, gear) == 0; }

int checkEquipping(const Account& account, const CItemWData* gear) {
  if (const int code = checkWearable(account, gear)) return code;
  // The slot can be read only after checkWearable() has ruled out null.
  return hasPlaceFor(account, slotOf(*gear)) ? 0 : kv_EquipRefusal::SLOT;
}

// Takes the first weapon in table order that fits and compares no values, so the order of the
// table decides. A record with nothing but the CID is enough for the test of fit.
ItemCID plainestWeapon(const Account& account) {
  for (const kv_ItemBaseInfoType& row : kv_DataFactory::ItemBaseInfo())
    if (row.m_eLink_EquipSlot == ItemEquipSlotType::Weapon && checkFit(account, {row.m_cidKey}) == 0)
      return row.m_cidKey;
  throw std::runtime_error("the tables have no weapon for a class");
}

void serveEquipment(GameServer& server) { server.on(equip, unequip, swapGear); }
