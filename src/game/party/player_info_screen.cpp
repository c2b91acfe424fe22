/*
 * Fills the player's own character screen from the user database, the class table and the figure
 * in the running scene. InitializedCall does the wiring once: tabs, weapon icon, skill pages and
 * the tap on the weapon. ActivedCall then refills all the pages and ends on the basic one. The
 * stats and the weapon have a public refill of their own, UpdateClassInfo, which can run again
 * while the screen is open, so showWeapon has to undo what its last run did to the icon.
 */
#include "game/party/player_info_screen.h"

#include <algorithm>

#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/items/item_tables.h"
#include "engine/core_engine.h"
#include "game/fillers/characters/character_fillers.h"
#include "game/fillers/characters/comparison_fillers.h"
#include "game/fillers/characters/dragon_fillers.h"
#include "game/fillers/characters/experience_fillers.h"
#include "game/fillers/characters/info_tab_fillers.h"
#include "game/fillers/characters/stat_fillers.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/fillers/items/item_icon.h"
#include "game/fillers/items/item_ui_helper.h"
#include "game/fillers/skills/skill_fillers.h"
#include "game/fillers/skills/skill_tile.h"
#include "game/menu/back_home.h"
#include "player/buff_models.h"
#include "player/items/equip_helper.h"
#include "player/items/equip_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "rules/stats/bonus_stats.h"
#include "ui/controls/skinable.h"
#include "ui/lists/list_control.h"
#include "world/actors/actor_entity.h"

using namespace qd_UIDataSettingHelper;
namespace Tab = qd_UIDataSettingHelper_Tab;

namespace {

// Whether the player can use it or not.
const kv_EquipItemBase* wornWeapon() {
  const kv_EquipItemList worn = kv_UserDB::EquipModel().GetEquipItemList(kv_UserDB::UserStatusModel().UID(), true);
  return qd_CharStatsHelper::itemInSlot(worn, ItemEquipSlotType::Weapon);
}

// The range test relies on the stat buffs lying together in the enum, from ATTACK to MAX_HP. A
// buff in that range with a value of 0 or -10 does not count as a raise.
bool isAnyStatRaised() {
  return std::ranges::any_of(kv_UserDB::BuffModel().GetBuffListData(), [](const CBuffData& buff) {
    return buff.m_stype >= kv_BuffModel::ATTACK && buff.m_stype <= kv_BuffModel::MAX_HP && buff.m_nvalue > 0;
  });
}

// Null when no scene runs, when the scene has no player, or when its player is not a
// kv_ActorEntity: dynamic_cast gives null for the last two.
const kv_EquipItemStatus* wornByFigure() {
  const kv_IRunningScene* const scene = kv_RunningScene();
  const auto* const figure = scene ? dynamic_cast<const kv_ActorEntity*>(scene->Player()) : nullptr;
  return figure ? figure->EquipItemStatus() : nullptr;
}

}  // namespace

PlayerInfo_UI::PlayerInfo_UI() { SetBackKey(kv_BackKey_BackHome::INST()); }

void PlayerInfo_UI::InitializedCall() {
  SetFullScreen(true);
  isPatternBG = true;
  SetUseItemDetailView();
  // The tabs are added in the order of the Page enum, whose BASIC_INFO ActivedCall passes to show.
  // Keep the two in step when a page is added or moved.
  m_tabs.add(*this, "btn_tab_basicinfo", "group_basicinfo");
  m_tabs.add(*this, "btn_tab_skillinfo", "group_skillinfo");
  m_tabs.add(*this, "btn_tab_classinfo", "group_classinfo");
  bind("itemicon_weapon", m_ItemIconWeapon);
  m_SkillScrollPageController = pageThroughSkills(FindCustomId_Safety<kv_ListControl>("list_skill"));
  // The weapon is looked up at the tap, not captured here, so the details are those of what is
  // worn at that moment.
  onClick("itemicon_weapon", [] { ItemDetailViewHelper::Show(wornWeapon()); });
  const Panel stats = Panel(this).skin("skin_stat");
  stats.show("pc_image_bonusstat", true);
  stats.show("fellow_image_bonusstat", false);
  SetEnableUI(&FindCustomId_Safety("group_pc_baseinfo"), true);
  SetEnableUI(&FindCustomId_Safety("group_pc_classinfo"), false);
}

void PlayerInfo_UI::ActivedCall() {
  UpdatePlayerInfo();
  UpdateBasicInfo();
  const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  Tab::SetSkillListAuto(this, player.ClassCID(), player.ClassLevel());
  UpdateClassInfo();
  // Shown last, when the pages are filled. It also brings the screen back to the first page
  // whichever was open before.
  m_tabs.show(BASIC_INFO);
}

void PlayerInfo_UI::UpdatePlayerInfo() {
  const auto* const row = kv_DataFactory::Class().Get(kv_UserDB::UserStatusModel().ClassCID());
  // The fillers get the same screen under two prefixes, which keeps the base information and the
  // class information apart.
  SetPlayerInfo({this, "baseinfo_"});
  SetPlayerExpInfo({this, "baseinfo_"});
  SetClassComparisonInfo({this, "classinfo_"}, row);
  SetClassExpInfo({this, "classinfo_"}, row);
}

void PlayerInfo_UI::UpdateBasicInfo() {
  const int classCid = kv_UserDB::UserStatusModel().ClassCID();
  const auto* const row = kv_DataFactory::Class().Get(classCid);
  // The role part is a document of its own inside the skin, so the fillers below get its content
  // as their root instead of this screen.
  kv_CoreLayerUI* const role = FindCustomId_Safety<kv_Skinable>("skin_role").Content();
  SetClassInfo({role, "class_"}, row);
  // Exactly one of the two groups shows, depending on whether there is a dragon form.
  const bool hasDragon = GetDragonFormInfo() != nullptr;
  Panel(role).show("group_dragon", hasDragon);
  Panel(role).show("group_no_dragon", !hasDragon);
  SetDragonInfo({role, "dragon_"});
  SetFriendSkillInfo({role, "friend_"}, row);
  SetClassExpInfo({role, "classinfo_"}, row);
  Tab::SetStat_RoleDesc(role, row);
  Tab::SetStat_SlayerInfo(Panel(this).skin("skin_stat"), classCid, wornByFigure());
}

// --- The stats and the weapon ---

void PlayerInfo_UI::UpdateClassInfo() {
  // The stats are filled twice, once in the screen itself and once in the stat skin, as both have
  // controls for them.
  const Panel stats = Panel(this).skin("skin_stat");
  SetPlayerFullStatInfo(this);
  SetPlayerFullStatInfo(stats);
  stats.show("label_no_boost", !isAnyStatRaised());
  showWeapon();
}

void PlayerInfo_UI::showWeapon() {
  // An earlier call may have tinted the icon for its weapon's state. The plain colour comes back
  // first, so that the tint neither stays on an empty slot nor becomes the base of the next one.
  if (m_crmatOriginalWeapon) m_ItemIconWeapon->setLocalColor(*m_crmatOriginalWeapon);
  const auto* const weapon = wornWeapon();
  const kv_ItemBaseInfoType* const row = weapon ? weapon->itemInfo() : nullptr;
  // The notice needs both a weapon and a player who cannot equip it; an empty slot turns it off.
  SetEnableUI(&FindCustomId_Safety("group_notapply"), row && !qd_EquipHelper::IsEquipableOnPC(row));
  m_ItemIconWeapon->Set_ItemType(row, 0);
  // With an empty slot the icon falls back to grade 1 and index -1, and the rest, which reads the
  // row and the weapon, is skipped.
  if (!row) {
    m_ItemIconWeapon->grade = 1;
    m_ItemIconWeapon->setIndex(-1);
    return;
  }
  m_ItemIconWeapon->element = row->m_eRequire_Elemental;
  // Kept once, at the first weapon shown and before SetItemStateColor can change it. Taken on a
  // later call, it could already hold a tint.
  if (!m_crmatOriginalWeapon) m_crmatOriginalWeapon = m_ItemIconWeapon->LocalColor();
  qd_UIHelper::SetItemStateColor(m_ItemIconWeapon.get(), nullptr, &*m_crmatOriginalWeapon, 0, weapon->itemCID(),
                                 weapon->itemUID());
}
