/*
 * Runs fishing from the arrival at the water to the fish in the bag. A client arrives at a place,
 * casts, and pulls out; account.m_Angling carries the place, the hooked fish and its size from one
 * request to the next. The cast settles the fish and its size on the server, so the last request
 * only says whether it was landed. A landed fish goes into the bag, into the account's records and
 * into the fishing experience.
 */
#include "base/lists/lookup.h"
#include "data/data_factory.h"
#include "data/tables/items/item_tables.h"
#include "data/tables/world/fishing_tables.h"
#include "protocol/messages/fishing_messages.h"
#include "protocol/messages/item_messages.h"
#include "server/game/belongings.h"
#include "server/game/draw.h"
#include "server/game/features.h"
#include "server/game/fellows/growth.h"
#include "server/game/quests/progress.h"
#include "server/game/refusals.h"

namespace {

// --- What has been caught ---

void listCatches(Session& session, const CPacket_FISHING_INFO_REQ&) {
  session.send(CPacket_FISHING_INFO_RES{0, session.account().m_vecFish});
}

void tellBestCatch(Session& session, const CPacket_FISHING_FISH_BEST_RECORD_INFO_REQ& request) {
  CPacket_FISHING_FISH_BEST_RECORD_INFO_RES answer{.m_FishCID = request.m_FishCID};
  // Goes through all accounts of the world, whether or not they have a session.
  for (const Account& account : session.server().world().m_vecAccount) {
    const CFishData* const fish = kv_FirstWith(account.m_vecFish, &CFishData::m_FishCID, request.m_FishCID);
    // Only a larger fish takes the lead, so among equal records the first account in the list
    // keeps it. If nobody has caught this fish, the answer names no one.
    if (!fish || fish->m_nFishSizeRecord <= answer.m_nBestFishSize) continue;
    answer.m_wstrBestRecordUserName = account.m_User.m_UserBasicInfo.m_wstrUserName;
    answer.m_nBestFishSize = fish->m_nFishSizeRecord;
  }
  session.send(answer);
}

// --- Rod and lure ---

// In the bag a fish or a lure is the item of the same name.
template <class Cid>
ItemCID itemOf(Cid cid) {
  // The name is the link between the two, so their numbers need not agree.
  return ItemCID::names().value(Cid::names().name(cid));
}

CItemWData* wornRod(Account& account) {
  // Takes the first piece that has m_nstack 0 and whose row links it to the rod's slot.
  for (CItemWData& gear : account.m_vecGear)
    if (gear.m_nstack == 0 &&
        kv_DataFactory::ItemBaseInfo().Get(gear.m_cid)->m_eLink_EquipSlot == ItemEquipSlotType::FishingRod)
      return &gear;
  return nullptr;
}

void changeLure(Session& session, const CPacket_FISHING_CHANGE_LURE_REQ& request) {
  // The same link by name as in itemOf, the other way round; a result of 0 or less counts as no
  // lure. The item stays in the bag until a cast uses it.
  const FishingLureCID lure = FishingLureCID::names().value(ItemCID::names().name(request.m_ItemCID));
  if (lure <= 0 || held(session.account(), request.m_ItemCID) == 0)
    return session.send(CPacket_FISHING_CHANGE_LURE_RES{NO_SUCH_LURE});
  session.account().m_User.m_UserBasicInfo.m_nFishingLureCID = lure;
  session.send(CPacket_FISHING_CHANGE_LURE_RES{0, lure});
}

// --- By the water ---

bool isOpen(const Account& account, const kv_FishingPlaceInfoType& place) {
  // Both opening conditions and the entering one must hold.
  const kv_FishingPlaceOpenConditionType& needs = place.m_Condition;
  return meets(account, needs.m_eOpen_Condition_TypeA, needs.m_Open_Condition_StrA, needs.m_nOpen_Condition_ValueA) &&
         meets(account, needs.m_eOpen_Condition_TypeB, needs.m_Open_Condition_StrB, needs.m_nOpen_Condition_ValueB) &&
         meets(account, needs.m_eEntering_Condition_Type, needs.m_Entering_Condition_Str,
               needs.m_nEntering_Condition_Value);
}

void arrive(Session& session, const CPacket_FISHING_PLACE_CHECK_REQUIRE_REQ& request) {
  Account& account = session.account();
  const auto* const place = kv_DataFactory::FishingPlaceInfo().Get(request.m_FishingPlaceCID);
  if (!place || !isOpen(account, *place))
    return session.send(CPacket_FISHING_PLACE_CHECK_REQUIRE_RES{POND_CLOSED, request.m_FishingPlaceCID});
  // A fresh record also drops a fish that was still hooked. A refusal above leaves the former
  // place and fish as they were.
  account.m_Angling = {.m_Place = place->m_cidKey};
  session.send(CPacket_FISHING_PLACE_CHECK_REQUIRE_RES{0, place->m_cidKey});
}

int checkCast(Account& account, ItemCID lure) {
  // Place 0 means that no arrival has been accepted yet.
  if (account.m_Angling.m_Place == 0) return POND_CLOSED;
  const CItemWData* const rod = wornRod(account);
  if (!rod || rod->m_nsharpness <= 0) return NO_SHARP_ROD;
  if (held(account, lure) == 0) return NO_SUCH_LURE;
  // Asked before the lure is spent, because a landed fish goes into the bag.
  return freeSlots(account) == 0 ? WAREHOUSE_FULL : 0;
}

// Null if the place has no row, nothing is drawn, or the fish has no row of its own; the cast then
// ends like a miss.
const kv_FishInfoType* drawFish(FishingPlaceCID place, double dice) {
  const auto* const water =
      kv_FirstWith(kv_DataFactory::FishSpawnInfo(), &kv_FishSpawnInfoType::m_cidFishingPlaceCID, place);
  if (!water) return nullptr;
  const kv_FishType* const fish = drawByShare(water->m_vecFish, &kv_FishType::m_nProp, dice);
  return fish ? kv_DataFactory::FishInfo().Get(fish->m_cidFishCID) : nullptr;
}

void cast(Session& session, const CPacket_FISHING_CASTING_REQ& request) {
  Account& account = session.account();
  const ItemCID lure = itemOf(account.m_User.m_UserBasicInfo.m_nFishingLureCID);
  if (const int code = checkCast(account, lure)) return session.send(CPacket_FISHING_CASTING_RES{code});
  takeKind(session, lure, 1);
  // checkCast has already found a rod with sharpness above 0, so the pointer can be followed and
  // the count does not go below 0.
  CItemWData& rod = *wornRod(account);
  --rod.m_nsharpness;
  session.send(CPacket_UPDATE_ITEM_W_NOTIFY{0, {rod}});

  Angling& angling = account.m_Angling;
  // Keeps the place and clears the rest, so that a fish left over from an earlier cast cannot be
  // pulled out after a miss.
  angling = {.m_Place = angling.m_Place};
  const auto& dice = session.server().settings().dice;
  const bool isMiss = request.m_sCastingResultType == CPacket_FISHING_CASTING_REQ::MISS;
  if (const auto* const fish = isMiss ? nullptr : drawFish(angling.m_Place, dice())) {
    const auto [least, most] = fish->m_Size;
    angling.m_Hooked = fish->m_cidKey;
    // The 1 lets the greatest size come up, too. From 200 to 300, a throw of 0.5 gives 200 +
    // int(50.5) = 250, and one of 0.999 gives 300.
    angling.m_nSize = least + int(dice() * (most - least + 1));
  }
  session.send(CPacket_FISHING_CASTING_RES{0, angling.m_Hooked, angling.m_nSize});
}

void noteCatch(Session& session, const Angling& caught) {
  auto& fishes = session.account().m_vecFish;
  CFishData* fish = kv_FirstWith(fishes, &CFishData::m_FishCID, caught.m_Hooked);
  // A first catch gets an empty record, which the lines below then fill just as they do for later
  // ones.
  if (!fish) fish = &fishes.emplace_back(CFishData{caught.m_Hooked});
  fish->m_nFishSizeRecord = std::max(fish->m_nFishSizeRecord, caught.m_nSize);
  ++fish->m_nFishCatchCount;
  session.send(CPacket_FISHING_UPDATE_FISH_NOTIFY{*fish});
}

void pullOut(Session& session, const CPacket_FISHING_CATCH_FISH_REQ& request) {
  constexpr int MM_PER_EXP = 10;
  Account& account = session.account();
  // Takes the fish and clears the hook in one step, so a repeated request finds nothing and one
  // cast is rewarded once at most.
  const Angling caught = std::exchange(account.m_Angling, {.m_Place = account.m_Angling.m_Place});
  if (caught.m_Hooked == 0) return session.send(CPacket_FISHING_CATCH_FISH_RES{NOTHING_HOOKED});
  // The fish got away: nothing is given, and the lure and the rod's sharpness remain spent.
  if (!request.m_bIsCaught) return session.send(CPacket_FISHING_CATCH_FISH_RES{});
  giveReward(session, MissionRewardCategoryType::Item, itemOf(caught.m_Hooked), 1);
  noteCatch(session, caught);
  // Whole tens count: a size of 257 gives 25, and one below 10 gives 0.
  const int exp = caught.m_nSize / MM_PER_EXP;
  const bool isNewLevel = growAngler(account, exp);
  tellStatus(session, UpdateStatusType::PCFishingExp, account.m_User.m_UserBasicInfo.m_nFishingExp);
  if (isNewLevel) tellLevels(session);
  session.send(CPacket_FISHING_CATCH_FISH_RES{0, caught.m_Hooked, caught.m_nSize, exp});
}

}  // namespace

void serveFishing(GameServer& server) { server.on(listCatches, tellBestCatch, changeLure, arrive, cast, pullOut); }
