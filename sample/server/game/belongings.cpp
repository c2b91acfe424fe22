/*
 * Changes what an account owns, such as items, fellows, coupons and money, and tells the client
 * about it. The check functions return 0 or a refusal code, and the functions that give or take on
 * request ask them before changing anything. The helpers at the top do not check: rewards use them
 * directly, and so can go beyond the room there is. Goods that stack have one record per kind,
 * while gear has one per piece, with its bonuses in a separate list under the same uid.
 */
#include "server/game/belongings.h"

#include <climits>

#include "base/lists/lookup.h"
#include "data/data_factory.h"
#include "data/enums/world_types.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/items/item_tables.h"
#include "player/items/item_model.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/fellow_messages.h"
#include "protocol/messages/item_messages.h"
#include "protocol/messages/shop_messages.h"
#include "rules/storage_room.h"
#include "server/game/fellows/growth.h"
#include "server/game/metropolis.h"
#include "server/game/refusals.h"
#include "server/game/shop/ledger.h"
#include "server/game_server.h"

namespace {

const kv_ItemBaseInfoType* rowOf(ItemCID kind) { return kv_DataFactory::ItemBaseInfo().Get(kind); }
// Whatever has no equipment slot is kept in stacks.
bool isGear(const kv_ItemBaseInfoType& row) { return row.m_eLink_EquipSlot != ItemEquipSlotType::None; }

std::uint32_t giveGear(Session& session, const kv_ItemBaseInfoType& row, std::uint32_t reason,
                       const CItemWEffectData* bonuses) {
  Account& account = session.account();
  const CItemWData gear{row.m_cidKey, session.server().world().newUID(), 1, row.m_nSharpness_Value};
  // The bonuses passed in serve as a pattern. The copy gets the new piece's kind and uid, which
  // tie it to the gear, and is sent before the gear itself.
  if (bonuses) {
    CItemWEffectData& own = account.m_vecBonus.emplace_back(*bonuses);
    own.m_cid = gear.m_cid, own.m_uid = gear.m_uid;
    session.send(CPacket_UPDATE_ITEM_W_EFFECT_NOTIFY{{own}});
  }
  account.m_vecGear.push_back(gear);
  session.send(CPacket_UPDATE_ITEM_W_NOTIFY{reason, {gear}});
  return gear.m_uid;
}

std::uint32_t addToStack(Session& session, ItemCID kind, int count, std::uint32_t reason) {
  kv_List<CItemSData>& stacks = session.account().m_vecStack;
  // A kind has a single stack, however large; a second one would be missed by the lookups by kind.
  CItemSData* stack = kv_FirstWith(stacks, &CItemSData::m_cid, kind);
  if (!stack) stack = &stacks.emplace_back(CItemSData{kind, session.server().world().newUID()});
  stack->m_nstack += count;
  // The client gets the new total, not the increase: 3 added to 7 sends 10.
  session.send(CPacket_UPDATE_ITEM_S_NOTIFY{reason, {*stack}});
  return stack->m_uid;
}

std::uint32_t addItem(Session& session, const kv_ItemBaseInfoType& row, int count, std::uint32_t reason = 0,
                      const CItemWEffectData* bonuses = nullptr) {
  std::uint32_t uid = 0;
  if (!isGear(row)) uid = addToStack(session, row.m_cidKey, count, reason);
  else
    while (count-- > 0) uid = giveGear(session, row, reason, bonuses);
  // Called once after all pieces are in, not for each.
  session.server().atBagChanged(session);
  return uid;
}

std::uint32_t addFellow(Session& session, const kv_FellowNPCInfoType& row) {
  const CFellowData fellow{.m_FellowUID = session.server().world().newUID(),
                           .m_FellowCID = row.m_cidKey,
                           .m_ClassCID = row.m_cidFellow_Basic_Class,
                           .m_sLevel = 1,
                           .m_sClassLevel = 1,
                           .m_nAcquireTime = session.server().settings().date(),
                           .m_FellowOriginCID = row.m_cidKey};
  session.account().m_vecFellow.push_back(fellow);
  session.send(CPacket_ADD_FELLOW_RES{0, fellow});
  return fellow.m_FellowUID;
}

// One template serves both uses: a const account gives a reference for reading, another one a
// reference through which pay and giveMoney change the total. A type that is no currency throws.
auto& purse(auto& account, UpdateStatusType currency) {
  auto& status = account.m_User.m_StatusInfo;
  switch (currency) {
    case UpdateStatusType::Brem:
      return status.m_nBrem;
    case UpdateStatusType::Cash:
      return status.m_nCash;
    case UpdateStatusType::FriendPoint:
      return status.m_nFriendPoint;
    case UpdateStatusType::FellowPoint:
      return status.m_nFellowPoint;
    default:
      throw std::logic_error("no currency");
  }
}

}  // namespace

// --- Items ---

int freeSlots(const Account& account) {
  int slots = account.m_User.m_StatusInfo.m_sMaxItemSlotCount;
  for (const CItemSData& stack : account.m_vecStack) slots -= kv_SlotsOfStack(rowOf(stack.m_cid), stack.m_nstack);
  // Worn gear has a count of 0 and so takes no slot.
  for (const CItemWData& gear : account.m_vecGear) slots -= gear.m_nstack;
  // Rewards can overfill the bag: 52 slots used of 50 count as 0 free, not -2.
  return std::max(slots, 0);
}

// Worn gear adds nothing here, so it can be neither spent as material nor counted as spare.
int held(const Account& account, ItemCID kind) {
  const CItemSData* const stack = kv_FirstWith(account.m_vecStack, &CItemSData::m_cid, kind);
  int count = stack ? stack->m_nstack : 0;
  for (const CItemWData& gear : account.m_vecGear)
    if (gear.m_cid == kind) count += gear.m_nstack;
  return count;
}

int checkRoom(const Account& account, ItemCID kind, int count) {
  const kv_ItemBaseInfoType* const row = rowOf(kind);
  if (!row || count <= 0) return NO_SUCH_ITEM;
  const int before = held(account, kind);
  // Written as a subtraction, because before + count could itself overflow.
  if (count > INT_MAX - before) return WAREHOUSE_FULL;
  // A stack needs only the slots that it grows by. If a slot took 99, then 95 held and 10 more
  // would need 2 - 1 = 1. Filling up a begun slot needs none and succeeds even in a full bag.
  const int slots = isGear(*row) ? count : kv_SlotsOfStack(row, before + count) - kv_SlotsOfStack(row, before);
  return slots > freeSlots(account) ? WAREHOUSE_FULL : 0;
}

Given giveItem(Session& session, ItemCID kind, int count, std::uint32_t reason, const CItemWEffectData* bonuses) {
  // This also refuses kinds without a row, so the row can be used below without a test.
  if (const int code = checkRoom(session.account(), kind, count)) return {code};
  return {.uid = addItem(session, *rowOf(kind), count, reason, bonuses)};
}

int takeItem(Session& session, std::uint32_t uid, int count) {
  Account& account = session.account();
  // The uid may belong to a stack or to a piece of gear; stacks are tried first.
  if (CItemSData* stack = kv_FirstWith(account.m_vecStack, &CItemSData::m_uid, uid)) {
    if (count <= 0 || count > stack->m_nstack) return NO_SUCH_ITEM;
    stack->m_nstack -= count;
    // The notice goes out before the empty stack is erased, so the client learns of the count of
    // 0. The erasure may invalidate the pointer, which must not be used after it.
    session.send(CPacket_UPDATE_ITEM_S_NOTIFY{0, {*stack}});
    std::erase_if(account.m_vecStack, [](const CItemSData& held) { return held.m_nstack == 0; });
    session.server().atBagChanged(session);
    return 0;
  }
  CItemWData* const gear = findGear(account, uid);
  // A piece that is worn has to be taken off first, and gear goes one piece at a time.
  if (!gear || gear->m_nstack == 0 || count != 1) return NO_SUCH_ITEM;
  gear->m_nstack = 0;
  session.send(CPacket_UPDATE_ITEM_W_NOTIFY{0, {*gear}});
  // Gear and bonuses share the uid, so one test clears both lists and no bonus is left without its
  // piece.
  const auto isIt = [uid](const auto& record) { return record.m_uid == uid; };
  std::erase_if(account.m_vecGear, isIt);
  std::erase_if(account.m_vecBonus, isIt);
  session.server().atBagChanged(session);
  return 0;
}

int takeKind(Session& session, ItemCID kind, int count) {
  Account& account = session.account();
  // The loop below relies on this check: as enough unworn pieces are held, its search finds one
  // each time and the result can be used without a test.
  if (count <= 0 || count > held(account, kind)) return TOO_LITTLE_MATERIAL;
  if (const CItemSData* const stack = kv_FirstWith(account.m_vecStack, &CItemSData::m_cid, kind))
    return takeItem(session, stack->m_uid, count);
  // Passes over worn pieces, which takeItem would refuse.
  const auto isSpare = [kind](const CItemWData& gear) { return gear.m_cid == kind && gear.m_nstack > 0; };
  while (count-- > 0) takeItem(session, std::ranges::find_if(account.m_vecGear, isSpare)->m_uid);
  return 0;
}

// The pointer goes into the account's list and holds only until that list changes. It is null for
// an unknown uid.
CItemWData* findGear(Account& account, std::uint32_t uid) {
  return kv_FirstWith(account.m_vecGear, &CItemWData::m_uid, uid);
}

// A worn piece stays in the account's list with a count of 0, which is how the other functions
// recognise it. It leaves the bag first and is then shown on the player.
void wear(Session& session, CItemWData& gear) {
  const std::uint32_t player = session.account().uid();
  gear.m_nstack = 0;
  session.send(CPacket_UPDATE_ITEM_W_NOTIFY{0, {gear}});
  tellAround(session, CPacket_UPDATE_ITEM_W_EQUIP_NOTIFY{player, 0, {{gear.m_cid, gear.m_uid, player}}});
}

// The reverse of wear, also in the order of its messages: first off the player, then back into the
// bag with a count of 1. Room is not checked here.
void takeOff(Session& session, CItemWData& gear) {
  const std::uint32_t player = session.account().uid();
  gear.m_nstack = 1;
  tellAround(session, CPacket_UPDATE_ITEM_W_UNEQUIP_NOTIFY{player, {{gear.m_cid, gear.m_uid, player}}});
  session.send(CPacket_UPDATE_ITEM_W_NOTIFY{0, {gear}});
}

// --- Fellows, coupons, money ---

int checkRoomForFellow(const Account& account, FellowCID kind) {
  if (!kv_DataFactory::Fellow().Get(kind)) return NO_SUCH_FELLOW;
  // Reaching the limit is already full: with 30 places and 30 fellows, another is refused.
  return std::ssize(account.m_vecFellow) >= account.m_User.m_StatusInfo.m_sMaxFellowSlotCount ? FELLOWS_FULL : 0;
}

Given giveFellow(Session& session, FellowCID kind) {
  if (const int code = checkRoomForFellow(session.account(), kind)) return {code};
  return {.uid = addFellow(session, *kv_DataFactory::Fellow().Get(kind))};
}

int takeFellow(Session& session, std::uint32_t uid, bool isListedInAnswer) {
  // Fellows and formation places both carry the fellow's uid, so one test serves both lists.
  const auto isIt = [uid](const auto& record) { return record.m_FellowUID == uid; };
  // The number erased doubles as the test whether the account had the fellow. Nothing else is
  // touched if it did not.
  if (std::erase_if(session.account().m_vecFellow, isIt) == 0) return NO_SUCH_FELLOW;
  std::erase_if(session.account().m_vecFormation, isIt);
  // A partner of 0 means none; a uid left here would point to a fellow that is gone.
  if (session.account().m_unPartnerUID == uid) session.account().m_unPartnerUID = 0;
  // Callers whose own answer names the lost fellow pass true, so that the client is not told
  // twice.
  if (!isListedInAnswer) session.send(CPacket_DEL_FELLOW_RES{0, uid});
  return 0;
}

void giveCoupon(Session& session, CouponCID kind, int count) {
  kv_List<CCouponData>& coupons = session.account().m_vecCoupon;
  // As with stacks, there is one record per kind, and the notice carries the new total.
  CCouponData* coupon = kv_FirstWith(coupons, &CCouponData::m_cid, kind);
  if (!coupon) coupon = &coupons.emplace_back(CCouponData{kind});
  coupon->m_nstack += count;
  session.send(CPacket_UPDATE_COUPON_NOTIFY{{*coupon}});
}

bool takeCoupon(Session& session, CouponCID kind) {
  kv_List<CCouponData>& coupons = session.account().m_vecCoupon;
  CCouponData* const coupon = kv_FirstWith(coupons, &CCouponData::m_cid, kind);
  if (!coupon) return false;
  --coupon->m_nstack;
  // Sent before the record is erased, so that the client sees the last coupon go to 0.
  session.send(CPacket_UPDATE_COUPON_NOTIFY{{*coupon}});
  if (coupon->m_nstack <= 0) kv_EraseFound(coupons, coupon);
  return true;
}

// Gives without asking for room. An item or fellow without a row in the tables is passed over
// silently, as is a category not handled here.
void giveReward(Session& session, int category, int cid, int count) {
  if (count <= 0) return;
  if (category == MissionRewardCategoryType::Item)
    if (const auto* row = rowOf(cid)) addItem(session, *row, count);
  // Coupons are not looked up in a table, so only the id's sign is tested.
  if (category == MissionRewardCategoryType::Coupon && cid > 0) giveCoupon(session, cid, count);
  if (category == MissionRewardCategoryType::Fellow)
    if (const auto* row = kv_DataFactory::Fellow().Get(cid)) addFellow(session, *row);
}

void givePresent(Session& session, PresentType type, int cid, int count) {
  using Category = MissionRewardCategoryType;
  // Things go through giveReward, currencies through giveMoney. Other types give nothing.
  switch (type) {
    case PresentType::Item:
      return giveReward(session, Category::Item, cid, count);
    case PresentType::Coupon:
      return giveReward(session, Category::Coupon, cid, count);
    case PresentType::Fellow:
      return giveReward(session, Category::Fellow, cid, count);
    case PresentType::Brem:
      return giveMoney(session, UpdateStatusType::Brem, count);
    case PresentType::VudezeDurozud:
      return giveMoney(session, UpdateStatusType::Cash, count);
    case PresentType::FriendPoint:
      return giveMoney(session, UpdateStatusType::FriendPoint, count);
    default:
      return;
  }
}

void givePresent(Session& session, PresentType type, const std::string& key, int count) {
  // Only items, coupons and fellows have names to look up. For currencies the key is ignored and
  // the id is 0.
  const int cid = type == PresentType::Item     ? ItemCID::names().value(key)
                  : type == PresentType::Coupon ? CouponCID::names().value(key)
                  : type == PresentType::Fellow ? FellowCID::names().value(key)
                                                : 0;
  givePresent(session, type, cid, count);
}

// Needs no session and sends nothing; the present just waits in the account's list until its time
// runs out.
void leavePresent(GameServer& server, Account& account, PresentType type, int cid, int count, std::string message) {
  account.m_vecPresent.push_back({.m_PresentUID = server.world().newUID(),
                                  .m_wstrMsg = std::move(message),
                                  .m_sPresentType = int(type),
                                  .m_PresentCID = cid,
                                  .m_nPresentCount = count,
                                  .m_nSendTime = server.wallClock(),
                                  .m_nExpireTime = server.wallClock() + PRESENTS_WAIT});
}

int checkPrice(const Account& account, UpdateStatusType currency, int price) {
  // A price equal to the total can be paid. A negative one, which would add money, is refused with
  // the same code as a shortage.
  if (price >= 0 && price <= purse(account, currency)) return 0;
  if (currency == UpdateStatusType::FellowPoint || currency == UpdateStatusType::FriendPoint)
    return TOO_LITTLE_MATERIAL;
  return currency == UpdateStatusType::Brem ? TOO_LITTLE_BREM : TOO_LITTLE_CASH;
}

int pay(Session& session, UpdateStatusType currency, int price) {
  if (const int code = checkPrice(session.account(), currency, price)) return code;
  // A reference, so that tellStatus below sends the total as it stands after the payment, also
  // when the ledger's spendCash has made the change.
  int& total = purse(session.account(), currency);
  if (currency == UpdateStatusType::Cash) spendCash(session.account(), price, session.server().settings().date());
  else total -= price;
  tellStatus(session, currency, total);
  return 0;
}

void giveMoney(Session& session, UpdateStatusType currency, int amount) {
  int& total = purse(session.account(), currency);
  // Summed in 64 bits, so that the addition cannot overflow before the cap applies. The increase
  // is what really fits: under a cap of 1000, 50 added to 990 would give 10, and the ledger books
  // the same 10.
  const int increase = capped(std::int64_t(total) + amount) - total;
  if (currency == UpdateStatusType::Cash) giveCash(session.account(), increase, session.server().settings().date());
  else total += increase;
  tellStatus(session, currency, total);
}

// The number sent is the new total, not the change.
void tellStatus(Session& session, UpdateStatusType type, int total) {
  session.send(
      CPacket_UPDATE_STATUS{.m_UserUID = session.account().uid(), .m_usType = std::uint32_t(type), .m_nParam1 = total});
}

int extendStorage(Session& session, UpdateStatusType storage) {
  auto& status = session.account().m_User.m_StatusInfo;
  // References choose the pair of level and slots once, so the steps below are the same for both
  // storages.
  const bool isForFellows = storage == UpdateStatusType::MaxFellowSlot;
  auto& level = isForFellows ? status.m_sFellowSlotLevel : status.m_sItemSlotLevel;
  auto& slots = isForFellows ? status.m_sMaxFellowSlotCount : status.m_sMaxItemSlotCount;
  const auto next = isForFellows ? nextFellowRoom(level) : nextWarehouseRoom(level);
  if (!next) return LAST_STORAGE_LEVEL;
  // Paid before anything grows, so a refused payment leaves level and slots unchanged.
  if (const int code = pay(session, UpdateStatusType::Cash, next->price)) return code;
  // The storage grows inside this message: the fields raise slots and level and send the new
  // values. From level 2 with 40 slots, a step of 5 sends 45 and 3.
  session.send(CPacket_UPDATE_STATUS{.m_UserUID = session.account().uid(),
                                     .m_usType = std::uint32_t(storage),
                                     .m_nParam1 = slots += next->slots,
                                     .m_nParam2 = ++level});
  return 0;
}
