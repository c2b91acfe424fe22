/*
 * Turns materials and Brem into a product drawn by chance. The client names a row of CraftOpenInfo
 * and a recipe, and openRecipe yields the recipe only when the row lists it and isOpen accepts the
 * row. craft then makes its checks and draws the product before it takes anything, so a refusal
 * leaves the account as it was.
 */
#include "rules/crafting.h"

#include <algorithm>
#include <map>

#include "base/lookup.h"
#include "data/data_factory.h"
#include "data/tables/items/craft_tables.h"
#include "data/tables/world/building_tables.h"
#include "protocol/messages/item_messages.h"
#include "server/game/belongings.h"
#include "server/game/features.h"
#include "server/game/progress.h"
#include "server/game/refusals.h"

namespace {

constexpr std::uint32_t CRAFTED = 12;  // the notices' reason

bool isOpen(const Account& account, const kv_CraftOpenInfoType& row) {
  if (row.m_cidQuest_CID != 0 && !hasCompletedQuest(account, row.m_cidQuest_CID)) return false;
  // One building whose level opens the row is enough. A player without buildings has no open
  // recipe.
  return std::ranges::any_of(account.m_vecBuilding, [&](const CHometownBuildingData& building) {
    const auto* const level = kv_DataFactory::BuildingLevelInfoData().Get(building.m_BuildingLevelCID);
    return level && kv_OpensRecipesAt(row, *level, account.m_User.m_UserBasicInfo.m_sLevel);
  });
}

const kv_CraftInfoType* openRecipe(const Account& account, const CPacket_CRAFT_ITEM_REQ& request) {
  const auto* const row = kv_DataFactory::CraftOpenInfo().Get(request.m_CraftOpenCID);
  const bool isListed =
      row && kv_FirstWith(row->m_vecCraft_CID, &kv_CraftWrapCIDType::m_cidCraftCID, request.m_CraftCID);
  return isListed && isOpen(account, *row) ? kv_DataFactory::CraftInfo().Get(request.m_CraftCID) : nullptr;
}

// Adds up entries of the same kind, so that the check in craft sees the whole need: two entries of
// 3 pieces ask for 6, not twice for 3.
std::map<int, int> materialsOf(const kv_CraftInfoType& recipe) {
  std::map<int, int> materials;
  for (const kv_CraftMaterialType& material : recipe.m_vecCraft_Material)
    if (material.m_cidItemCID != 0) materials[material.m_cidItemCID] += material.m_nItemCount;
  return materials;
}

// The shares need not add up to 100, as the dice are scaled to their sum. With shares 70 and 30
// and dice of 0.8, left starts at 80, falls to 10 after the first and to -20 at the second, which
// is drawn. When no product has a share, the result is an empty reward.
kv_CraftRewardType draw(const kv_CraftInfoType& recipe, double dice) {
  int sum = 0;
  for (const kv_CraftRewardType& product : recipe.m_vecCraft_Reward) sum += product.m_nItemPercent;
  double left = dice * sum;
  for (const kv_CraftRewardType& product : recipe.m_vecCraft_Reward)
    if ((left -= product.m_nItemPercent) < 0) return product;
  return {};
}

void craft(Session& session, const CPacket_CRAFT_ITEM_REQ& request) {
  const auto refuse = [&](int code) { session.send(CPacket_CRAFT_ITEM_RES{code}); };
  const Account& account = session.account();
  const kv_CraftInfoType* const recipe = openRecipe(account, request);
  if (!recipe) return refuse(RECIPE_CLOSED);
  if (checkPrice(account, UpdateStatusType::Brem, recipe->m_nCraft_Brem) != 0) return refuse(TOO_LITTLE_TO_CRAFT);
  const std::map<int, int> materials = materialsOf(*recipe);
  for (const auto& [kind, count] : materials)
    if (held(account, kind) < count) return refuse(TOO_LITTLE_MATERIAL);
  const kv_CraftRewardType made = draw(*recipe, session.server().settings().dice());
  // The room is checked for the product already drawn and while the materials are still held, so
  // slots that they would free do not count yet.
  if (const int code = checkRoom(account, made.m_cidItemCID, made.m_nItemCount)) return refuse(code);

  pay(session, UpdateStatusType::Brem, recipe->m_nCraft_Brem);
  for (const auto& [kind, count] : materials) takeKind(session, kind, count);
  const Given given = giveItem(session, made.m_cidItemCID, made.m_nItemCount, CRAFTED);
  session.send(CPacket_CRAFT_ITEM_RES{given.code, made.m_cidItemCID, given.uid, made.m_nItemCount});
}

}  // namespace

void serveCrafting(GameServer& server) { server.on(craft); }
