/*
 * Draws a mission's reward in two kinds of list tile and loops effects around a highlighted one.
 * Each tile hands its row to a RewardIcon, which stops the old effects, fills the icon and keeps
 * the ids of the effects it starts. Those ids are the way to end a loop, so an empty row and
 * dispose have to stop the effects too.
 */
#include "game/worldmap/reward_tiles.h"

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/items/item_tables.h"
#include "data/tables/items/reward_tables.h"
#include "effect/effect_mgr.h"
#include "game/fillers/items/item_icon.h"
#include "game/fillers/row_item.h"
#include "game/scenes/panel.h"

namespace {

using Category = MissionRewardCategoryType;
using Highlight = MissionRewardRareHighlightType;

void fill(kv_ItemIcon& icon, const db_MissionNormalReward& reward) {
  // Starts from an empty icon, because the paths below do not all set the same fields.
  icon.Set_ItemType(nullptr, 0);
  const int category = reward.m_eCategoryType, cid = reward.m_itemCID;
  // The category picks the table, so an id is never looked up in the wrong one. An item or a
  // fellow that its table lacks falls through to the fields stored in the row.
  if (const auto* item = category == Category::Item ? kv_DataFactory::ItemBaseInfo().Get(cid) : nullptr)
    return icon.Set_ItemType(item, reward.m_nRewardValue);
  if (const auto* fellow = category == Category::Fellow ? kv_DataFactory::Fellow().Get(cid) : nullptr)
    return icon.Set_FellowInfo(fellow);
  icon.setCategory(reward.m_IconType);
  icon.setIndex(reward.m_nIconIndex);
  icon.element = reward.m_eRequire_Elemental;
  icon.grade = reward.m_eItem_Grade;
  icon.stack = reward.m_nRewardValue;
  icon.stack_type = reward.m_eStack_Type;
  icon.upgradeString = reward.m_bUpgradeString;
}

int loop(kv_ItemIcon& icon, int effect, int depth) {
  constexpr double SLOWEST = 0;  // the manager raises it to its floor
  // Handed over by address and gone when this function returns, so it serves for the call alone.
  const kv_Matrix3D middle = kv_Matrix3D::translation(42, 42);
  return kv_EffectMgr::INST->PlayFromKey(&icon, effect, depth,
                                         {.matrix = &middle, .repeat = true, .timeScale = SLOWEST});
}

}  // namespace

void RewardIcon::show(kv_ItemIcon* icon, const db_MissionNormalReward& reward, int highlight) {
  // Stopped before the check for an icon, so that a tile without one does not keep the loops of
  // its previous reward.
  stopEffects();
  if (!icon) return;
  fill(*icon, reward);
  if (!kv_EffectMgr::INST) return;
  // Normal gets one effect behind the icon and leaves the second place at 0. Legend gets two,
  // before and behind it. Any other highlight starts none.
  if (highlight == Highlight::Normal) m_effects = {loop(*icon, kv_ConstVars::LOGINBONUS_EFF_DAILY, DepthType::back)};
  if (highlight == Highlight::Legend)
    m_effects = {loop(*icon, kv_ConstVars::MISSIONRWDRESULTITEM_ICON_EFF_LEGEND_F, DepthType::front),
                 loop(*icon, kv_ConstVars::MISSIONRWDRESULTITEM_ICON_EFF_LEGEND_B, DepthType::back)};
}

void RewardIcon::stopEffects() {
  // The ids are swapped for zeros before the first stop, so a second call cannot stop the same
  // effects again.
  for (const int id : std::exchange(m_effects, {}))
    if (kv_EffectMgr::INST) kv_EffectMgr::INST->Stop(id);
}

void kv_TileRewardPreview::setData(kv_ListItem item) {
  const auto* const reward = qd_UIDataSettingHelper::takeItem<db_MissionNormalReward>(*this, std::move(item));
  if (!reward) return m_icon.stopEffects();
  // The highlight comes from the table's row here; without one it counts as 0.
  const kv_NormalRewardType* row = reward->m_normalRwdType;
  m_icon.show(FindCustomId<kv_ItemIcon>("icon_item"), *reward, row ? int(row->m_eRareHighlight) : 0);
}

void kv_TileRewardPreview::OnClick() {
  const kv_Ref reward(dataAs<db_MissionNormalReward>());  // the callback may refill the list
  // The category is the table row's, so a reward without such a row ignores the tap.
  if (reward && reward->m_normalRwdType) reward->m_Function(reward->m_itemCID, reward->m_normalRwdType->m_eCategory);
}

void kv_TileRewardPreview::dispose() {
  // The effects play on the icon inside this tile, so they end before the base disposes of it.
  m_icon.stopEffects();
  kv_TileControl::dispose();
}

void kv_TileMissionNormalReward::setData(kv_ListItem item) {
  kv_ItemRenderer::setData(item);
  if (!item) return m_icon.stopEffects();
  // This tile takes the highlight from the reward itself and needs no table row.
  if (const auto* reward = dataAs<db_MissionNormalReward>())
    m_icon.show(FindCustomId<kv_ItemIcon>("icon_item"), *reward, reward->m_nRareHighlight);
}

void kv_TileMissionNormalReward::dispose() {
  m_icon.stopEffects();
  kv_ItemRenderer::dispose();
}
