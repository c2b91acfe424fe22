/*
 * Gives a player character its table rows, stats, class constants and dragon form. The constructor
 * only looks the rows up; Create has them checked by takeCharacterRow, which a subclass may
 * replace, and then activates the class skills. For the dragon form, element and tier yield a cid,
 * which SetDragonType passes to the skill slots and the transformer.
 */
#include "game/actors/players/net_user.h"

#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/player_tables.h"
#include "data/tables/items/item_tables.h"
#include "engine/core_engine.h"
#include "game/actors/dragon/dragon_born.h"
#include "game/actors/skills/skill_manager.h"
#include "game/scenes/place.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "render/texture_proxy.h"
#include "rules/stats/elements.h"
#include "world/actors/equip_item_status.h"
#include "world/actors/status_helper.h"

Net_User::Net_User(std::uint32_t id, int cid, int classCid, int level, int classLv, int gender, std::string userName)
    : Net_CoreEntity(id, cid, EntityType::USER, AllianceType::PC, std::move(userName)),
      m_info(kv_DataFactory::PC().Get(cid)),
      m_classInfo(kv_DataFactory::Class().Get(classCid)),
      m_nLevel(level),
      m_nClassLv(classLv),
      m_eGender(gender) {
  m_isColChecking = false;
  setDIR(kv_eDIR::RIGHTDOWN);
}

Net_User::~Net_User() = default;

bool Net_User::Create() {
  // The rows are checked after the base is created, and a missing one makes creation fail before
  // any class skill is activated.
  if (!Net_CoreEntity::Create() || !takeCharacterRow()) return false;
  SkillManager().SkillSlot().ActivateSkill(Stats().GetInt(kv_EStatsBasic::CLASS_LEVEL));
  return true;
}

void Net_User::dispose() {
  m_Partner = nullptr;
  CleanSnapshot();
  Net_CoreEntity::dispose();
}

// --- Stats ---

kv_Parameter Net_User::CreateStats() {
  kv_Parameter stats = Net_CoreEntity::CreateStats();
  // The character row is handed on unchecked and is null for a partner, whose own override adds
  // the fellow's values afterwards.
  qd_StatusHelper::InitialUpdateUserInfo(m_info, m_nLevel, m_classInfo, m_nClassLv, stats);
  stats.Set(kv_EStatsBasic::GENDER, m_eGender);
  return stats;
}

bool Net_User::takeCharacterRow() {
  if (!m_info || !m_classInfo) return false;
  takeConstants(m_info->m_Levelup_Info, m_info->m_cidActCID);
  return true;
}

// The growth values and the act cid come as arguments, so that a partner can pass those of its
// fellow's row. Without a class row the defence type and both class constants keep their earlier
// values.
void Net_User::takeConstants(const kv_LevelUpType& growth, int actCid) {
  m_attackLevelIncrease = growth.m_nLevel_Up_Attack;
  m_defenceLevelIncrease = growth.m_nLevel_Up_Defence;
  setCharActCid(actCid);
  if (!m_classInfo) return;
  SetDefType(m_classInfo->m_Class_Battle.m_eClass_Def_Type);
  m_attackClassConstant = m_classInfo->m_Class_Constant.m_fAttack_Con;
  m_defenceClassConstant = m_classInfo->m_Class_Constant.m_fDefence_Con;
}

void Net_User::takeStatusFromDatabase(int statusType) {
  const kv_UserStatusModel& status = kv_UserDB::UserStatusModel();
  // The notice gives only the kind of change; the values are read from the database model, which
  // must already hold the new ones. A kind that is not listed changes nothing.
  switch (statusType) {
    case UpdateStatusType::Brem:
      return Stats().Set(kv_EStatsUser::BREM, status.Brem());
    case UpdateStatusType::Cash:
      return Stats().Set(kv_EStatsUser::CASH, status.Cash());
    case UpdateStatusType::Energy:
      Stats().Set(kv_EStatsUser::MAX_ENERGY, status.MaxEnergy());
      return Stats().Set(kv_EStatsUser::ENERGY, status.Energy());
    case UpdateStatusType::PCBaseExp:
      return Stats().Set(kv_EStatsBasic::TOTAL_EXP, status.Exp());
    case UpdateStatusType::PCClassExp:
      return Stats().Set(kv_EStatsBasic::CLASS_TOTAL_EXP, status.ClassExp());
  }
}

bool Net_User::CanPicking(kv_Point screen, const kv_IGeometryWorld& world) {
  // In a mission both conditions must hold: the character is dead and a revival has been
  // requested. A living one, or a dead one without the request, cannot be picked. Elsewhere the
  // base class decides.
  if (GamePlace::here() == GamePlace::MISSION && (IsAlive() || !m_bIsReviveRequest)) return false;
  return Net_CoreEntity::CanPicking(screen, world);
}

// --- Dragon form ---

void Net_User::InitTransformer() { m_TransFormer = kv_Make<kv_Transformer_DragonBorn_User>(*this); }

int Net_User::GetModelTimeCategory() const {
  return IsTransformed() ? kv_EModelTimeCategory::E_DRAGON : kv_EModelTimeCategory::E_NORMAL;
}

bool Net_User::isShownAsDragon() const { return TransFormer() && TransFormer()->hasOtherModel(); }

int Net_User::GetDragonCid() const {
  const kv_WornItem* const weapon =
      EquipItemStatus() ? EquipItemStatus()->GetEquipSlotItem(ItemEquipSlotType::Weapon) : nullptr;
  // A missing class row or an empty weapon slot goes in as cid 0.
  const int element = qd_CharStatsHelper::GetCharElementalType(m_classInfo ? int(m_classInfo->m_cidKey) : 0,
                                                               weapon ? int(weapon->row->m_cidKey) : 0);
  return dragonOf(element, Stats().GetInt(kv_EStatsUser::DRAGON_TIER));
}

int Net_User::dragonOf(int element, int tier) {
  // None is replaced before the lookup, so a character without an element gets the dragon of
  // element Zero for its tier, if there is one.
  return qd_CharStatsHelper::GetDragonCid(element != ElementalType::None ? element : ElementalType::Zero, tier);
}

void Net_User::SetDragonType(int dragonCid) {
  // The skills are set even without a transformer, and a cid of 0 is passed on like any other.
  SkillManager().SkillSlot().ActivateDragonSkill(dragonCid);
  if (TransFormer()) TransFormer()->SetProperties({.dragon_cid = dragonCid});
}

void Net_User::OnLoadingScreenCompleteInDragonForm() {
  if (IsTransformed()) TransFormer()->OnMovedByPortal();
}
