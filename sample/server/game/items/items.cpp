/*
 * Lists a player's belongings and removes what the player throws away. The listing goes out as
 * notices of bonuses, stacks, gear and worn pieces, and the response with the slot count is sent
 * last, after all that it answers for.
 */
#include "protocol/messages/item_messages.h"
#include "protocol/messages/login_messages.h"
#include "server/game/belongings.h"
#include "server/game/features.h"

namespace {

// A stack count of 0 marks a worn piece. Such pieces are also in the full gear list that
// listItems() sends before this one.
kv_List<CEquipItemData> wornBy(const Account& account) {
  kv_List<CEquipItemData> worn;
  for (const CItemWData& item : account.m_vecGear)
    if (item.m_nstack == 0) worn.push_back({item.m_cid, item.m_uid, account.uid()});
  return worn;
}

void listItems(Session& session, const CPacket_ITEM_LIST_REQ&) {
  const Account& account = session.account();
  session.sendInParts(account.m_vecBonus, [](auto part, int) { return CPacket_UPDATE_ITEM_W_EFFECT_NOTIFY{part}; });
  session.sendInParts(account.m_vecStack, [](auto part, int) { return CPacket_UPDATE_ITEM_S_NOTIFY{0, part}; });
  session.sendInParts(account.m_vecGear, [](auto part, int) { return CPacket_UPDATE_ITEM_W_NOTIFY{0, part}; });
  session.send(CPacket_UPDATE_ITEM_W_EQUIP_NOTIFY{.m_UserUID = account.uid(), .m_ItemDataVec = wornBy(account)});
  session.send(CPacket_ITEM_LIST_RES{.m_sSlotMaxCount = account.m_User.m_StatusInfo.m_sMaxItemSlotCount});
}

void throwAway(Session& session, const CPacket_REMOVE_ITEM_REQ& request) {
  // takeItem() judges the uid and the count, and its code is the whole answer.
  session.send(CPacket_REMOVE_ITEM_RES{takeItem(session, request.m_ItemUID, request.m_nItemStack)});
}

}  // namespace

void serveItems(GameServer& server) { server.on(listItems, throwAway); }
