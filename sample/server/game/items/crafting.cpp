/*
 * Serves two requests, crafting an item and upgrading a piece of gear. Both handlers find a
 * recipe, sum its materials by kind, check the costs and draw a product by chance. Only then do
 * they take the price and the materials and hand over the product. The checks must stay ahead of
 * the payments, since the results of paying and taking are not looked at here and nothing is
 * rolled back. The upgrade differs in that the recipe comes from the item itself and the old piece
 * is replaced by its uid.
 */
#include "rules/crafting.h"

#include <algorithm>
#include <map>

#include "base/lists/lookup.h"
#include "data/data_factory.h"
#include "data/tables/items/craft_tables.h"
#include "data/tables/items/item_tables.h"
#include "data/tables/world/building_tables.h"
#include "protocol/messages/item_messages.h"
#include "server/game/belongings.h"
#include "server/game/draw.h"
#include "server/game/features.h"
#include "server/game/items/equipment.h"
#include "server/game/metropolis.h"
#include "server/game/quests/progress.h"
#include "server/game/refusals.h"

namespace {

constexpr std::uint32_t CRAFTED = 12;  // the notices' reason

// A quest CID of 0 asks for no quest. One fitting building is enough; a building whose level has
// no row is passed over, and an account without buildings has nothing open.
bool isOpen(const Account& account, const kv_CraftOpenInfoType& row) {
  if (row.m_cidQuest_CID != 0 && !hasCompletedQuest(account, row.m_cidQuest_CID)) return false;
  return std::ranges::any_of(account.m_vecBuilding, [&](const CHometownBuildingData& building) {
    const auto* const level = kv_DataFactory::BuildingLevelInfoData().Get(building.m_BuildingLevelCID);
    return level && kv_OpensRecipesAt(row, *level, account.m_User.m_UserBasicInfo.m_sLevel);
  });
}

// The client names both the opening row and the recipe, so the recipe counts only if that row
// lists it and is open to this player. Null stands alike for an unknown row, an unlisted recipe, a
// closed row and a recipe that the table lacks.
const kv_CraftInfoType* openRecipe(const Account& account, const CPacket_CRAFT_ITEM_REQ& request) {
  const auto* const row = kv_DataFactory::CraftOpenInfo().Get(request.m_CraftOpenCID);
  const bool isListed =
      row && kv_FirstWith(row->m_vecCraft_CID, &kv_CraftWrapCIDType::m_cidCraftCID, request.m_CraftCID);
  return isListed && isOpen(account, *row) ? kv_DataFactory::CraftInfo().Get(request.m_CraftCID) : nullptr;
}

// Entries of one kind are added up: a recipe that lists a kind as 2 and again as 3 needs 5, where
// a check of each entry alone would pass with 3 held. Entries with CID 0 are skipped.
std::map<int, int> materialsOf(const kv_CraftInfoType& recipe) {
  std::map<int, int> materials;
  for (const kv_CraftMaterialType& material : recipe.m_vecCraft_Material)
    if (material.m_cidItemCID != 0) materials[material.m_cidItemCID] += material.m_nItemCount;
  return materials;
}

// Where the draw yields no product, a default reward is returned, so callers have no null to test.
kv_CraftRewardType draw(const kv_CraftInfoType& recipe, double dice) {
  const auto* const product = drawByShare(recipe.m_vecCraft_Reward, &kv_CraftRewardType::m_nItemPercent, dice);
  return product ? *product : kv_CraftRewardType();
}

// Only looks and takes nothing. The price is tested first, so a player who is short of both hears
// about the money. Without materials only the price counts.
int checkCosts(const Account& account, const kv_CraftInfoType& recipe, const std::map<int, int>& materials) {
  if (checkPrice(account, UpdateStatusType::Brem, recipe.m_nCraft_Brem) != 0) return TOO_LITTLE_TO_CRAFT;
  const auto isHeld = [&](const auto& material) { return held(account, material.first) >= material.second; };
  return std::ranges::all_of(materials, isHeld) ? 0 : TOO_LITTLE_MATERIAL;
}

void craft(Session& session, const CPacket_CRAFT_ITEM_REQ& request) {
  const auto refuse = [&](int code) { session.send(CPacket_CRAFT_ITEM_RES{code}); };
  const Account& account = session.account();
  const kv_CraftInfoType* const recipe = openRecipe(account, request);
  if (!recipe) return refuse(RECIPE_CLOSED);
  const std::map<int, int> materials = materialsOf(*recipe);
  if (const int code = checkCosts(account, *recipe, materials)) return refuse(code);
  // Drawn ahead of the payment, because the room that is needed depends on which product comes
  // out.
  const kv_CraftRewardType made = draw(*recipe, session.server().settings().dice());
  if (const int code = checkRoom(account, made.m_cidItemCID, made.m_nItemCount)) return refuse(code);

  pay(session, UpdateStatusType::Brem, recipe->m_nCraft_Brem);
  for (const auto& [kind, count] : materials) takeKind(session, kind, count);
  const Given given = giveItem(session, made.m_cidItemCID, made.m_nItemCount, CRAFTED);
  session.send(CPacket_CRAFT_ITEM_RES{given.code, made.m_cidItemCID, given.uid, made.m_nItemCount});
}

// --- Upgrades, by a recipe that takes the item itself ---

const kv_CraftInfoType* upgradeRecipe(const CItemWData& gear) {
  // The item's row names its upgrade recipe. It counts only if the gear's own kind is among the
  // materials, which is what lets upgrade() strike that kind from the list and use up this very
  // piece.
  const auto* const item = kv_DataFactory::ItemBaseInfo().Get(gear.m_cid);
  const auto* const recipe = item ? kv_DataFactory::CraftInfo().Get(item->m_cidItem_UpgradeRecipe) : nullptr;
  return recipe && materialsOf(*recipe).contains(gear.m_cid) ? recipe : nullptr;
}

// The new item comes also where there is no room. It is worn if the old one was, unless it asks too much of the player.
std::uint32_t replaceGear(Session& session, std::uint32_t uid, const kv_ItemBaseInfoType& product) {
  Account& account = session.account();
  // A copy, since the record is erased below and the notice still needs its contents. The uid must
  // belong to gear of this account, as the result of the search is used untested.
  CItemWData old = *findGear(account, uid);
  // A stack count of 0 marks worn gear, so this must be read before the copy's count is set to 0
  // for the notice.
  const bool wasWorn = old.m_nstack == 0;
  if (wasWorn)
    tellAround(session, CPacket_UPDATE_ITEM_W_UNEQUIP_NOTIFY{account.uid(), {{old.m_cid, uid, account.uid()}}});
  old.m_nstack = 0;
  // The new piece starts unworn, with a uid of its own and the sharpness of its row; the old one's
  // wear is not carried over.
  const CItemWData made{product.m_cidKey, session.server().world().newUID(), 1, product.m_nSharpness_Value};
  const auto isOld = [uid](const auto& record) { return record.m_uid == uid; };
  std::erase_if(account.m_vecGear, isOld);
  // Bonus records are tied to gear by its uid, so those of the old piece go with it.
  std::erase_if(account.m_vecBonus, isOld);
  account.m_vecGear.push_back(made);
  session.send(CPacket_UPDATE_ITEM_W_NOTIFY{0, {old, made}});
  // Checked after the old piece is erased, so that the place it held counts as free. The reference
  // is taken after push_back(), which may move the elements.
  if (CItemWData& gear = account.m_vecGear.back(); wasWorn && checkEquipping(account, &gear) == 0) wear(session, gear);
  session.server().atBagChanged(session);
  return made.m_uid;
}

void upgrade(Session& session, const CPacket_UPGRADE_ITEM_REQ& request) {
  const auto refuse = [&](int code) { session.send(CPacket_UPGRADE_ITEM_RES{code}); };
  Account& account = session.account();
  const CItemWData* const gear = findGear(account, request.m_ItemUID);
  if (!gear) return refuse(NO_SUCH_ITEM);
  const kv_CraftInfoType* const recipe = upgradeRecipe(*gear);
  // The product is drawn here as well, and a drawn CID without an item row is refused just as a
  // missing recipe is.
  const auto* const product =
      recipe ? kv_DataFactory::ItemBaseInfo().Get(draw(*recipe, session.server().settings().dice()).m_cidItemCID)
             : nullptr;
  if (!product) return refuse(RECIPE_CLOSED);
  std::map<int, int> materials = materialsOf(*recipe);
  // The gear is itself a material, but it leaves by its uid in replaceGear(). With gear of kind 7
  // and materials of one 7 and four 9s, only the four 9s are checked and taken here.
  materials.erase(gear->m_cid);
  if (const int code = checkCosts(account, *recipe, materials)) return refuse(code);

  pay(session, UpdateStatusType::Brem, recipe->m_nCraft_Brem);
  for (const auto& [kind, count] : materials) takeKind(session, kind, count);
  // Hands over the uid and not the pointer, so the piece is looked up anew after the materials
  // have been taken.
  session.send(CPacket_UPGRADE_ITEM_RES{0, replaceGear(session, request.m_ItemUID, *product)});
}

}  // namespace

void serveCrafting(GameServer& server) { server.on(craft, upgrade); }
