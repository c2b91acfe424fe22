/*
 * Fills panels with the player, a fellow, a class or a guild member, by looking up the table rows
 * behind the record and writing texts, icons and models under fixed control ids. The public
 * setters check the rows and then hand over to the local show functions, while stats and
 * experience come from helpers shared with other fillers. Lookups of optional controls are tested
 * for null, so layouts may leave these out. Nothing is kept between calls: the player's values are
 * read anew from the user database each time.
 */
#include "game/fillers/characters/character_fillers.h"

#include <ctime>

#include "base/time/utc_helper.h"
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/fellow_rows.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/combat/skill_presentation_tables.h"
#include "data/tables/combat/skill_tables.h"
#include "data/tables/items/item_tables.h"
#include "data/text_l10n.h"
#include "game/fillers/characters/experience_fillers.h"
#include "game/fillers/characters/stat_fillers.h"
#include "game/fillers/figures/ui_entity_factory.h"
#include "game/fillers/items/item_icon.h"
#include "game/fillers/player_lookups.h"
#include "game/scenes/icon_defs.h"
#include "player/items/equip_model.h"
#include "player/social/friend_skill_table.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/records/profile_records.h"
#include "rules/fellow_growth.h"
#include "rules/stats/elements.h"
#include "ui/controls/entity_renderer.h"
#include "ui/text/text_label.h"
#include "ui/text/text_markup.h"
#include "world/entities/entity_helper.h"

namespace qd_UIDataSettingHelper {
namespace {

using Look = kv_UIEntityRenderer::Look;

// The look is what tells one model from another: the caller gives the identity, and the uids of
// the worn items are added here, so a change of equipment gives a different look. The function
// that builds the entity is handed over uncalled.
void showModel(const Panel& panel, std::uint32_t uid, Look look, auto make) {
  auto* renderer = panel.find<kv_UIEntityRenderer>("entity_model");
  if (!renderer) return;
  for (const kv_WornItem& item : kv_UserDB::EquipModel().wornItems(uid)) look.push_back(item.uid);
  renderer->show(std::move(look), make);
}

using TID = kv_ConstTIDs;

constexpr std::uint32_t YEARS_AGO_TID = 7010183, MONTHS_AGO_TID = 7010182, DAYS_AGO_TID = 7010181, TODAY_TID = 7010867;

std::string captioned(std::int64_t captionTid, std::string_view text) {
  return (localText(captionTid) + ' ').append(text);
}

// Class levels count from 1, reinforcements from 0: level 5 gives 4, while 1, 0 and negative
// levels all give 0.
int oneLess(int level) { return std::max(level, 1) - 1; }

// --- The player ---

// The weapon's, also one that is for every class, or else the class's.
void showUserElement(const Panel& panel, int weaponCid, const kv_ClassInfoType* itsClass) {
  // A weapon without a row, or with the element None, leaves the choice to the class. If the class
  // is null as well, the icon stays as it was.
  const auto* const weapon = kv_DataFactory::ItemEquipmentEffectInfo().Get(weaponCid);
  if (weapon && weapon->m_eElemental_Type != ElementalType::None)
    panel.icon("icon_element", IconType::ELEMENTAL, weapon->m_eElemental_Type);
  else if (itsClass) panel.icon("icon_element", IconType::ELEMENTAL, itsClass->m_Class_Battle.m_eClass_Elemental_Type);
}

void showPlayer(const Panel& panel, const kv_UserStatusModel& player, const kv_ClassInfoType& itsClass) {
  panel.foreignText("label_name", player.UserName());
  panel.text("label_base_level", levelText(player.Level()));
  panel.text("label_class_level", levelText(player.ClassLevel()));
  panel.text("label_full_class_level",
             captioned(TID::UIDATASETTINGHELPER_RANK, outOf(player.ClassLevel(), itsClass.m_nMaxLevelLimit)));
  showUserElement(panel, playerWeaponCid(), &itsClass);
  panel.icon("icon_class", IconType::CLASS, classIconIndex(&itsClass, player.Gender()));
  panel.text("label_range", rangeText(itsClass));
  showPlayerModel(panel);
}

// --- Fellows ---

std::string stageText(int stage) {
  // A negative stage belongs to a fellow that has no line of promotions and is shown as a hyphen;
  // 0 is a real stage.
  return stage < 0 ? localText(TID::UIDATASETTINGHELPER_HYPHEN) : std::to_string(stage);
}

// One that is only there to be fed to others wears a mark in the place of its level.
void showPortrait(const Panel& panel, const kv_FellowNPCInfoType& row) {
  if (!panel.find<kv_Icon>("icon_portrait")) return;
  panel.icon("icon_portrait", IconType::FELLOW, row.m_cidKey);
  const int mark = teachingIcon(row.m_eFellowSpecificType);
  // A mark of 0 is a valid icon index; only a negative one means that the fellow has no mark.
  const bool isMarked = mark >= 0;
  // Without a place for the mark the level has to stay visible, so this leaves before the line
  // that would hide it.
  if (isMarked && !panel.find<kv_Icon>("icon_sub")) return;
  if (isMarked) panel.icon("icon_sub", IconType::ETC_64, mark);
  panel.show<kv_Icon>("icon_sub", isMarked);
  panel.show<kv_TextLabel>("label_base_level", !isMarked);
}

void showFellow(const Panel& panel, const CFellowData& fellow, const kv_FellowNPCInfoType& row,
                const kv_ClassInfoType& itsClass) {
  // Both sides of the rank text are shifted by one in the same way: class level 3 with a limit of
  // 5 goes in as reinforcement 2 of 4.
  const int reinforced = oneLess(fellow.m_sClassLevel);
  panel.text("label_name", localText(row.m_Text_Info.m_nName_TID));
  panel.text("label_base_level", levelText(fellow.m_sLevel));
  showReinforcement(panel, reinforced);
  panel.text("label_full_class_level",
             captioned(TID::UIDATASETTINGHELPER_RANK,
                       outOf(GetReinforceValue(reinforced), GetReinforceValue(oneLess(itsClass.m_nMaxLevelLimit)))));
  panel.text("label_full_promotion",
             captioned(TID::UIDATASETTINGHELPER_BREAKTHROUGH,
                       outOf(stageText(GetFellowCurPromotion(&fellow)), stageText(GetFellowMaxPromotion(&fellow)))));
  panel.text("label_range", rangeText(itsClass));
  showFellowElement(panel, itsClass.m_Class_Battle.m_eClass_Elemental_Type);
  panel.icon("icon_class", IconType::WEAPON_TYPE_FELLOW, itsClass.m_Class_Info.m_eClass_Weapon);
  showFellowModel(panel, &fellow);
  // Comes after the level text, since it decides whether that label is shown or gives way to the
  // mark.
  showPortrait(panel, row);
  if (auto* slot = panel.find<kv_ItemIcon>("icon_portrait2")) slot->Set_FellowData(&fellow);
  panel.stars("group_grade", row.m_eFellow_Rarity);
}

const std::string* rarityPicture(int rarity) {
  switch (rarity) {
    case FellowRarityType::Common:
      return &kv_ConstVars::UIDATASETTINGHELPER_FELLOW_GRADE_COMMON;
    case FellowRarityType::UnCommon:
      return &kv_ConstVars::UIDATASETTINGHELPER_FELLOW_GRADE_UNCOMMON;
    case FellowRarityType::Rare:
      return &kv_ConstVars::UIDATASETTINGHELPER_FELLOW_GRADE_RARE;
    case FellowRarityType::H_Rare:
      return &kv_ConstVars::UIDATASETTINGHELPER_FELLOW_GRADE_HRARE;
    case FellowRarityType::S_Rare:
      return &kv_ConstVars::UIDATASETTINGHELPER_FELLOW_GRADE_SRARE;
    case FellowRarityType::SS_Rare:
      return &kv_ConstVars::UIDATASETTINGHELPER_FELLOW_GRADE_SSRARE;
    default:
      // A rarity outside the list has no picture, and SetFellowInfoEx then leaves the control
      // untouched.
      return nullptr;
  }
}

// --- Members of a guild ---

CGuildMember withOwnValues(CGuildMember member) {
  // The player is recognized by name. Class, gender, levels and weapon are replaced in the copy,
  // while the online state, the last login and the rank in the guild still come from the record.
  const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  if (member.m_wstrUserName != player.UserName()) return member;
  member.m_nClass = player.ClassCID();
  member.m_sGender = player.Gender();
  member.m_sClassLevel = player.ClassLevel();
  member.m_sLevel = player.Level();
  member.m_sDragonLv = player.DragonLv();
  member.m_nEquipWeaponItemCID = playerWeaponCid();
  return member;
}

std::string lastLoginText(int lastLogin) {
  // A login that lies ahead of the device's clock gives a negative span, which fails the tests
  // below and ends as today.
  const double away = double(std::time(nullptr)) - lastLogin;  // by the device's clock
  const kv_TextL10N& texts = kv_TextL10N::INST();
  // The largest unit has to be tested first, because a span of more than a year would also pass
  // the tests for months and days.
  if (away >= qd_UTCHelper::YEAR) return texts.GetFormat(YEARS_AGO_TID, qd_UTCHelper::GetYearFromUTCSeconds(away));
  if (away >= qd_UTCHelper::MONTH) return texts.GetFormat(MONTHS_AGO_TID, qd_UTCHelper::GetMonthFromUTCSeconds(away));
  if (away >= qd_UTCHelper::DAY) return texts.GetFormat(DAYS_AGO_TID, qd_UTCHelper::GetDayFromUTCSeconds(away));
  return texts.Get(TODAY_TID);
}

void showMembership(const Panel& panel, const CGuildMember& member) {
  // The rank groups are switched one by one, so a member level other than these three disables all
  // of them.
  const auto enable = [&](std::string_view id, bool isEnabled) { SetEnableUI(panel.find<kv_Group>(id), isEnabled); };
  enable("group_online", member.m_bIsOnline);
  enable("group_offline", !member.m_bIsOnline);
  panel.text("label_last_login_time", lastLoginText(member.m_nLastLoginTime));
  enable("group_master", member.m_sGuildMemberLevel == GuildMemberLevelType::Master);
  enable("group_manager", member.m_sGuildMemberLevel == GuildMemberLevelType::Manager);
  enable("group_normal", member.m_sGuildMemberLevel == GuildMemberLevelType::Regular);
}

}  // namespace

void SetPlayerInfo(const Panel& panel) {
  const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  // The stats do not depend on this row: they are written whenever playerStats() yields them, even
  // if the names and icons were skipped.
  if (const auto* itsClass = kv_DataFactory::Class().Get(player.ClassCID())) showPlayer(panel, player, *itsClass);
  if (const auto stats = playerStats()) SetStatInfo(panel, *stats);
}

void SetFellowInfo(const Panel& panel, const CFellowData* fellow) {
  if (!fellow) return;
  const auto* row = kv_DataFactory::Fellow().Get(fellow->m_FellowCID);
  const auto* itsClass = kv_DataFactory::Class().Get(fellow->m_ClassCID);
  // Both rows are needed here, as the texts mix values of the fellow with limits of its class.
  // Stats and experience below are tested on their own and may appear without them.
  if (row && itsClass) showFellow(panel, *fellow, *row, *itsClass);
  if (const auto stats = fellowStats(fellow)) SetStatInfo(panel, *stats);
  if (const auto progress = fellowExpProgress(fellow)) {
    panel.bar("img_exp", progress->ratio());
    panel.text("label_exp_percent", percentText(progress->ratio()));
  }
}

void SetFellowInfoEx(const Panel& panel, const CFellowData* fellow) {
  const auto* row = fellowRow(fellow);
  if (const std::string* path = row ? rarityPicture(row->m_eFellow_Rarity) : nullptr)
    panel.picture("img_grade_big_text", *path);
}

void SetClassInfo(const Panel& panel, const kv_ClassInfoType* itsClass) {
  if (!itsClass) return;
  const int level = playerStandingIn(itsClass->m_cidKey).m_sClassLevel;
  panel.text("label_name", localText(itsClass->m_Text_Info.m_nName_TID));
  panel.text("label_full_class_level",
             captioned(TID::UIDATASETTINGHELPER_CLASSLV, outOf(level, itsClass->m_nMaxLevelLimit)));
  panel.icon("icon_class", IconType::CLASS, classIconIndex(itsClass, kv_UserDB::UserStatusModel().Gender()));
}

void SetGuildMemberInfo(const Panel& panel, const CGuildMember& record) {
  // From here on the merged copy is used, so that the weapon, the class and the levels all belong
  // to the same state.
  const CGuildMember member = withOwnValues(record);
  const auto* weapon = kv_DataFactory::ItemEquipmentEffectInfo().Get(member.m_nEquipWeaponItemCID);
  panel.foreignText("label_name", member.m_wstrUserName);
  panel.text("label_base_level", std::to_string(member.m_sLevel));
  panel.text("label_class_level", std::to_string(member.m_sClassLevel));
  panel.text("label_dragon_level", std::to_string(member.m_sDragonLv));
  panel.icon("icon_dragon", IconType::ELEMENTAL_DRAGON, dragonElementOf(weapon));
  showMembership(panel, member);
  const auto* const itsClass = kv_DataFactory::Class().Get(member.m_nClass);
  // Stands before the check for the class, because a weapon with an element of its own can be
  // shown without a class row.
  showUserElement(panel, member.m_nEquipWeaponItemCID, itsClass);
  if (!itsClass) return;
  const Looks looks = looksOf(member.m_nClass, member.m_sGender, member.m_nEquipWeaponItemCID);
  // An index of 0 means that no look was found for this class and gender, and the icon is then
  // left alone.
  if (looks.classIcon != 0) panel.icon("icon_class", IconType::CLASS, looks.classIcon);
  panel.icon("icon_friend_skill", IconType::SKILL, looks.skillIcon);
  panel.text("label_friend_skill_name", looks.skillName);
}

Looks looksOf(int classCid, int gender, int weaponCid) {
  const auto* const itsClass = kv_DataFactory::Class().Get(classCid);
  if (!itsClass) return {};
  // The class type, not its cid, picks the skill. Icon and name come from two tables under the
  // same skill cid, and each may be missing without affecting the other.
  const int skillCid = FriendSkillTable::ConvSkillCID(itsClass->m_Class_Info.m_eClass);
  const auto* const look = kv_DataFactory::VskillInfo().Get(skillCid);
  const auto* const skill = kv_DataFactory::Skill().Get(skillCid);
  return {.classIcon = classIconIndex(itsClass, gender),
          .elementIcon = qd_CharStatsHelper::GetCharElementalType(classCid, weaponCid),
          .dragonIcon = qd_CharStatsHelper::GetCharDragonElementalType(classCid, weaponCid),
          .skillIcon = look ? look->m_nSkill_Icon : 0,
          .skillName = localText(skill ? skill->m_Text_Info.m_nName_TID : 0)};
}

// The first break only, so that what was written as two lines stays on two.
std::string greetingOf(std::string comment) {
  // With "a\r\nb" only the '\r' goes and "a\nb" remains. A comment that was nothing but '\r' is
  // empty afterwards and gets the hello.
  if (const auto lineBreak = comment.find('\r'); lineBreak != std::string::npos) comment.erase(lineBreak, 1);
  return comment.empty() ? localText(kv_ConstTIDs::FRIEND_HELLO) : kv_TextMarkup::plain(comment);
}

const std::string& rangeText(const kv_ClassInfoType& itsClass) {
  // Every position other than Front counts as ranged.
  const bool isMelee = itsClass.m_eSet_Position == PartyPositionType::Front;
  return localText(isMelee ? TID::UIDATASETTINGHELPER_MELEE : TID::UIDATASETTINGHELPER_RANGE);
}

int classIconIndex(const kv_ClassInfoType* itsClass, int gender) {
  const auto* look = qd_EntityHelper::FindClassResourceInfo(itsClass, gender);
  return look ? look->m_nClass_iconIndex : 0;
}

void showPlayerModel(const Panel& panel) {
  const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  // Class and gender lead the look, so a change of either asks for another model even when the
  // equipment stays the same.
  showModel(panel, player.UID(), {player.ClassCID(), player.Gender()},
            [] { return qd_UIEntityFactory::Create(EntityType::USER, 0); });
}

void showFellowModel(const Panel& panel, const CFellowData* fellow) {
  const std::uint32_t uid = fellow ? fellow->m_FellowUID : 0;
  showModel(panel, uid, fellow ? Look{uid, fellow->m_FellowCID, fellow->m_ClassCID} : Look(), [fellow, uid] {
    // A fellow with uid 0 is built from its record. One with a uid is created by that uid, and
    // null goes the same way with uid 0 and an empty look.
    return fellow && uid == 0 ? qd_UIEntityFactory::CreateFellowEntity(fellow, nullptr, nullptr, true)
                              : qd_UIEntityFactory::Create(EntityType::FELLOW, uid);
  });
}

void showReinforcement(const Panel& panel, int count) {
  const std::string text = GetReinforceValue(count);
  panel.text("label_class_level", text);
  // Only this label is tied to the count: an unreinforced fellow still gets its value in the first
  // one.
  panel.text("label_simple_class_level", text, count > 0);
}

void showFellowElement(const Panel& panel, int element) {
  auto* icon = panel.find<kv_Icon>("icon_element");
  if (!icon) return;
  // An icon that already has the category with a background keeps it; one with any other category
  // is switched to the plain one. The index is set directly, because going through panel.icon
  // would name a category again.
  if (icon->category() != kv_IconCategoryName(IconType::ELEMENTAL_BG)) icon->SetCategory(IconType::ELEMENTAL);
  icon->index = element;
}

}  // namespace qd_UIDataSettingHelper
