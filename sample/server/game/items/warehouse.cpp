/*
 * Sells items back to a store for Brem and extends the item storage. A sale looks up the item's
 * row, takes the item and then pays, and hands one code back to the handler that sends the
 * response. The extension is done by extendStorage(), and its response is read from the account
 * afterwards.
 */
#include <algorithm>
#include <limits>

#include "base/lists/lookup.h"
#include "data/data_factory.h"
#include "data/tables/items/item_tables.h"
#include "protocol/messages/item_messages.h"
#include "rules/resale.h"
#include "server/game/belongings.h"
#include "server/game/features.h"
#include "server/game/refusals.h"

namespace {

// The uid may be that of a stack or of gear, and stacks are tried first. If it is neither, the
// lookup is made with a default CID, which leaves the caller only the row to test.
const kv_ItemBaseInfoType* rowOfHeld(Account& account, std::uint32_t uid) {
  const CItemSData* const stack = kv_FirstWith(account.m_vecStack, &CItemSData::m_uid, uid);
  const CItemWData* const gear = findGear(account, uid);
  return kv_DataFactory::ItemBaseInfo().Get(stack ? stack->m_cid : gear ? gear->m_cid : ItemCID());
}

int takeForMoney(Session& session, const CPacket_RESELL_ITEM_REQ& request) {
  const auto* const store = kv_DataFactory::StoreData().Get(request.m_StoreCID);
  // Fetched before the item is taken, since its uid may not be found afterwards.
  const auto* const item = rowOfHeld(session.account(), request.m_ItemUID);
  if (!store || !item) return NO_SUCH_ITEM;
  if (const int code = takeItem(session, request.m_ItemUID, request.m_nItemStack)) return code;
  // Multiplied in 64 bits and capped below: 100000 pieces at 50000 each make 5000000000, more than
  // an int holds, and are paid as 2147483647.
  const std::int64_t price = std::int64_t(kv_ResalePrice(*store, *item)) * request.m_nItemStack;
  giveMoney(session, UpdateStatusType::Brem, int(std::min<std::int64_t>(price, std::numeric_limits<int>::max())));
  return 0;
}

void sell(Session& session, const CPacket_RESELL_ITEM_REQ& request) {
  const int code = takeForMoney(session, request);
  session.send(CPacket_RESELL_ITEM_RES{code, request.m_StoreCID, request.m_ItemUID});
}

void extend(Session& session, const CPacket_UPGRADE_ITEM_SLOT_REQ&) {
  const int code = extendStorage(session, UpdateStatusType::MaxItemSlot);
  if (code != 0) return session.send(CPacket_UPGRADE_ITEM_SLOT_RES{code});
  const auto& status = session.account().m_User.m_StatusInfo;
  session.send(CPacket_UPGRADE_ITEM_SLOT_RES{0, status.m_sItemSlotLevel, status.m_sMaxItemSlotCount});
}

}  // namespace

void serveWarehouse(GameServer& server) { server.on(sell, extend); }
