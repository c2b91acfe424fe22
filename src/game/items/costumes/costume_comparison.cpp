/*
 * Compares an item from the list with what is in the slot, stat by stat. The caller activates the
 * part, picks a view with SwitchVisible() and calls UpdateEquipInfo(), which stores the worn
 * item's values. A selection then goes through UpdateChangeItemInfo(), which shows differences to
 * those values, or through UpdateAddItemInfo(), which shows all that the item brings. Both go
 * through select(), which keeps the item, draws it and decides whether the view's button works.
 */
#include "game/items/costumes/costume_comparison.h"

#include <cmath>

#include "base/maths/numbers.h"
#include "data/constants/const_tids.h"
#include "data/data_factory.h"
#include "data/tables/combat/skill_tables.h"
#include "data/tables/items/item_tables.h"
#include "engine/core_engine.h"
#include "engine/vars.h"
#include "game/fillers/characters/stat_fillers.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/fillers/items/item_icon.h"
#include "game/fillers/items/item_ui_helper.h"
#include "game/fillers/player_lookups.h"
#include "game/items/costumes/costume_screen.h"
#include "game/items/costumes/stat_row.h"
#include "game/items/worn_items.h"
#include "player/items/equip_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "rules/stats/base_stats.h"
#include "rules/stats/bonus_stats.h"
#include "rules/stats/passive_stats.h"
#include "ui/text/text_label.h"
#include "world/actors/stat_slots.h"
#include "world/entities/core_entity.h"

using namespace qd_UIDataSettingHelper;
using T = kv_ConstTIDs;

namespace {

// Children of a group that shows an item.
enum ItemPlace : std::size_t { ICON = 1, CAPTION, GRADE };

// Rounds down, also below zero: 12.37 becomes 12.3, and -0.25 becomes -0.3.
double floorToTenths(double value) { return std::floor(value * 10) / 10; }
std::string percent(double value) { return kv_NumberText(floorToTenths(value)) + '%'; }

std::string valueText(const ShownStat& stat, double value) {
  // Tested before rounding, so a rate of 0.04 still gets a text, while an exact zero leaves the
  // row blank.
  if (value == 0) return "";
  if (stat.kind == ShownStat::RATE) return percent(value);
  const std::string whole = kv_NumberText(std::floor(value));
  return stat.kind == ShownStat::FACTOR ? kv_Vars::MultiplicationSign + whole : whole;
}

std::string changeText(const ShownStat& stat, double change) {
  constexpr double TABLE_UNITS = 10000;  // finer digits are noise of the subtraction
  // Subtracting 1.1 from 1.3 gives a little less than 0.2. Times 10000 and rounded that is 2000,
  // and so 0.2 again. The other kinds are rounded down: 7.8 becomes 7, and -7.2 becomes -8.
  if (stat.kind == ShownStat::FACTOR) change = kv_Round(change * TABLE_UNITS) / TABLE_UNITS;
  else change = stat.kind == ShownStat::RATE ? floorToTenths(change) : std::floor(change);
  // Tested after rounding, unlike in valueText(): a whole-number gain of 0.5 becomes 0 and shows
  // nothing, but a loss of 0.5 becomes -1 and shows.
  if (change == 0) return "";
  return stat.kind == ShownStat::RATE ? percent(change) : kv_NumberText(change);
}

// What the player has itself, and not the list's row, is as blunt as it is.
kv_StatDictionary statsOf(const kv_ItemBase* item) {
  // Looks the item up again by its UID. Without an item, or when the player owns no equipment
  // under that UID, null goes on to the helper.
  const auto* const owned = item ? dynamic_cast<const kv_EquipableItemBase*>(ownedItem(item->itemUID())) : nullptr;
  return qd_CharStatsHelper::GetHasItemStat(owned);
}

// Works out what the item's passive skill adds to the player's base stats, not to the current
// ones. The result is empty when the item has no skill, no scene is running with a player, or no
// base stats are found.
kv_StatDictionary skillStatsOf(const kv_EquipableItemBase& item) {
  const auto* const effects = item.itemEqupmentEffect();
  const kv_SkillInfoType* const skill =
      effects ? kv_DataFactory::Skill().Get(effects->m_cidSkillEffect_SkillCID) : nullptr;
  const kv_IRunningScene* const scene = kv_RunningScene();
  const kv_CoreEntity* const player = scene ? scene->Player() : nullptr;
  if (!skill || !player) return {};
  using Stat = kv_EStatsBasic;
  // Read after the check above, since the player is null outside a running scene. Level, class
  // type and class level pick the base stats.
  const kv_Parameter& stats = player->Stats();
  const auto base = qd_CharStatsHelper::GetPlayerBaseStat(
      player->CID(), stats.GetInt(Stat::LEVEL), stats.GetInt(Stat::CLASS_TYPE), stats.GetInt(Stat::CLASS_LEVEL));
  return base ? qd_CharStatsHelper::GetPassiveSkillStat(*base, {&skill, 1}) : kv_StatDictionary();
}

}  // namespace

void UseCostume_ItemCompare::bindControls() {
  // The click handler calls itemOf when the tap comes, so the details are those of the item held
  // then and not of the one at binding time.
  const auto showsDetails = [this](std::string_view group, auto itemOf) {
    auto* const icon = childAt<kv_Group>(&m_screen.FindCustomId_Safety(group), ICON);
    if (!icon) return;
    icon->SetEventFormHandler(kv_EventType_UIEvent::CLICK,
                              {&m_screen, [itemOf] { ItemDetailViewHelper::Show(itemOf()); }});
  };
  showsDetails("group_costume_equip", [this] { return m_equipped.get(); });
  showsDetails("group_costume_select", [this] { return m_selected.get(); });
  // Both this group and group_costume_select show m_selected, because SwitchVisible() shows one of
  // them at a time.
  showsDetails("group_costume_info", [this] { return m_selected.get(); });
  m_screen.onClick("btn_ok", [this] { m_screen.OnEquipItem(); });
  m_screen.onClick("btn_change", [this] { m_screen.OnChangeItem(); });
  m_screen.onClick("btn_cancel", [this] { m_screen.OnUnEquipItem(); });
}

void UseCostume_ItemCompare::fill() {
  // May be missing, in which case the rows of totals stay blank.
  const auto stats = playerStats();
  for (std::size_t i = 0; i < shownStats.size(); ++i)
    showStatValue(statRow(i), stats ? valueText(shownStats[i], (*stats)[shownStats[i].total]) : "");
  // Clears both views, since at this point it is not known which of them SwitchVisible() will
  // show.
  select("group_costume_select", "btn_change", nullptr);
  select("group_costume_info", "btn_ok", nullptr);
}

void UseCostume_ItemCompare::SwitchVisible(int viewType) {
  const bool isChange = viewType == Costume_UI::VIEW_CHANGEITEM;
  for (const char* const id :
       {"group_costume_equip", "group_costume_select", "img_compare_arrow", "btn_change", "btn_cancel"})
    SetEnableUI(&m_screen.FindCustomId_Safety(id), isChange);
  for (const char* const id : {"group_costume_info", "btn_ok"})
    SetEnableUI(&m_screen.FindCustomId_Safety(id), !isChange);
  // Nothing is selected yet. select() enables the button once a fitting item comes.
  m_screen.FindCustomId_Safety(isChange ? "btn_change" : "btn_ok").SetEnable(false);
}

void UseCostume_ItemCompare::UpdateEquipInfo(int slotKind, int place) {
  if (auto* const title = m_screen.FindCustomId<kv_TextLabel>("label_equip_title")) {
    // Any kind other than weapon and accessory gets the costume title.
    title->setText(localText(slotKind == ItemEquipSlotType::Weapon      ? T::COSTUME_COMPARE_TITLE_WEPON
                             : slotKind == ItemEquipSlotType::Accessory ? T::COSTUME_COMPARE_TITLE_ACCESSORY
                                                                        : T::COSTUME_COMPARE_TITLE_COSTUME));
  }
  m_equipped = wornInSlot(slotKind, place);
  showItem("group_costume_equip", m_equipped.get());
  // What has no effect any more, as after a change of the class, is no loss.
  const bool counts = m_equipped && kv_UserDB::EquipModel().GetEquipItem(m_equipped->itemUID());
  // An item that does not count is still drawn above, but goes in as null here, so the comparison
  // does not charge its values as a loss.
  const kv_StatDictionary stats = statsOf(counts ? m_equipped.get() : nullptr);
  for (std::size_t i = 0; i < shownStats.size(); ++i) m_equippedValues[i] = stats[shownStats[i].item];
}

void UseCostume_ItemCompare::UpdateChangeItemInfo(kv_EquipableItemBase* item) {
  select("group_costume_select", "btn_change", item);
  // select() has already blanked the changes, so there is nothing left to compute.
  if (!item) return;
  const kv_StatDictionary stats = statsOf(item);
  Values changes;
  // An attack of 120 against 100 on the worn item gives 20, and one of 80 gives -20.
  // m_equippedValues must therefore be from the same slot, which UpdateEquipInfo() sees to.
  for (std::size_t i = 0; i < changes.size(); ++i) changes[i] = stats[shownStats[i].item] - m_equippedValues[i];
  showChanges(changes);
}

void UseCostume_ItemCompare::UpdateAddItemInfo(kv_EquipableItemBase* item) {
  using namespace qd_CharStatsHelper;
  // Runs parallel to shownStats: entry i here is added to row i there, so a change in the order of
  // one needs the same in the other.
  constexpr StatKey BY_SKILL[] = {E_STAT_TYPE_PASSIVE_HP, E_STAT_TYPE_PASSIVE_ATK, E_STAT_TYPE_PASSIVE_DEF,
                                  E_STAT_TYPE_PASSIVE_CRITICAL, E_STAT_TYPE_PASSIVE_CRITICAL_RATE};
  select("group_costume_info", "btn_ok", item);
  if (!item) return;
  const kv_StatDictionary stats = statsOf(item), bySkill = skillStatsOf(*item);
  Values values;
  // The item's own bonus and its skill's share are summed: 50 and 30 show as 80.
  // UpdateChangeItemInfo() compares the items' own bonuses without the skill.
  for (std::size_t i = 0; i < values.size(); ++i) values[i] = stats[shownStats[i].item] + bySkill[BY_SKILL[i]];
  showChanges(values);
}

void UseCostume_ItemCompare::select(std::string_view group, std::string_view button, kv_EquipableItemBase* item) {
  // The reference keeps the item alive while it is selected, even if the list drops its row.
  // forget() lets go of it.
  m_selected = item;
  showItem(group, item);
  const kv_ItemBaseInfoType* const row = item ? item->itemInfo() : nullptr;
  // The list also offers items above the player's level. At level 29 an item that requires 30 can
  // be looked at and compared, but its button stays disabled.
  m_screen.FindCustomId_Safety(button).SetEnable(row &&
                                                 row->m_nRequire_BaseLevel <= kv_UserDB::UserStatusModel().Level());
  // Five zeros blank the change texts, so nothing of the previous item remains. Callers with an
  // item fill them in afterwards.
  showChanges({});
}

void UseCostume_ItemCompare::showItem(std::string_view group, const kv_ItemBase* item) {
  const kv_CoreControl& panel = m_screen.FindCustomId_Safety(group);
  // The first group child holds the icon at 0 and its frame at 1. Both are needed to draw the
  // item, and without them the labels are still set.
  const auto* const framed = childAt<kv_Group>(&panel, ICON);
  auto* const icon = childAt<kv_ItemIcon>(framed, 0);
  auto* const frame = childAt<kv_CoreControl>(framed, 1);
  if (icon && frame) showInFrame(*icon, *frame, item);
  for (const ItemPlace place : {CAPTION, GRADE})
    if (auto* const label = childAt<kv_TextLabel>(&panel, place)) label->setVisible(item != nullptr);
  // No item, an item without info and grade 0 all end as 0, which is written as a hyphen. Without
  // an item the label is hidden anyway.
  const int grade = item && item->itemInfo() ? int(item->itemInfo()->m_eItem_Grade) : 0;
  writeChild(&panel, GRADE, grade != 0 ? std::to_string(grade) : localText(T::USECOSTUMEITEMCOMPARE_HYPHEN));
}

void UseCostume_ItemCompare::showChanges(const Values& changes) {
  // The row gets the exact change beside the text, which is rounded and may be empty.
  for (std::size_t i = 0; i < changes.size(); ++i)
    showStatChange(statRow(i), changes[i], changeText(shownStats[i], changes[i]));
}

// The rows are found by position: child i of group_status belongs to shownStats[i].
const kv_CoreControl* UseCostume_ItemCompare::statRow(std::size_t stat) const {
  return childAt<kv_CoreControl>(&m_screen.FindCustomId_Safety("group_status"), stat);
}
