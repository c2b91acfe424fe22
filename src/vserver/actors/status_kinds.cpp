/*
 * Builds the base stats of each kind of actor in m_base and then calls recompute(). Users and
 * fellows get theirs from the helpers behind the shown stats, with the critical figures turned
 * back into table units; monsters and totems grow theirs from table rows by level. A totem can
 * also take over its summoner's values. A user swaps its base between its own form and a dragon's,
 * and a buff correction inside the stage A constants is exchanged along with it. Its
 * InitialUpdate() must run before SetDragonTransform(), because both forms start from m_ownBase.
 */
#include "vserver/actors/status_kinds.h"

#include <algorithm>

#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/dragon_tables.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/characters/monster_tables.h"
#include "data/tables/characters/player_tables.h"
#include "data/tables/items/item_tables.h"
#include "rules/stats/base_stats.h"
#include "rules/stats/bonus_stats.h"
#include "vserver/actors/actor_entity.h"
#include "vserver/actors/tuning.h"
#include "vserver/party.h"
#include "world/actors/status_helper.h"

using namespace qd_CharStatsHelper;
using Stat = kv_EStatsBasic;

namespace {

// Pairs each buff key with the slot that carries its correction. A key that is not listed here
// never reaches the constants, whatever a correction holds for it.
constexpr std::pair<StatKey, int> BUFF_CONSTANTS[] = {{E_STAT_TYPE_BUFF_ATK, Stat::ATK_A_CONSTANT},
                                                      {E_STAT_TYPE_BUFF_DEF, Stat::DEF_A_CONSTANT},
                                                      {E_STAT_TYPE_BUFF_HP, Stat::MAXHP_A_CONSTANT}};

// Back from the units of the screens, without the dust of the way there.
double inTableUnits(double shown, double toShown) { return kv_Round(shown / toShown * 1e6) / 1e6; }

// The hit rate and the speeds are passed in because they come from table rows or the tuning, not
// from the shown stats. The evade rate is not named here and keeps the default of vs_BaseStats.
vs_BaseStats baseOf(const kv_StatDictionary& shown, int hitRate, const kv_BasicPhysicalType& body) {
  return {.maxHp = shown[E_STAT_TYPE_HP],
          .attack = shown[E_STAT_TYPE_ATK],
          .defence = shown[E_STAT_TYPE_DEF],
          .criticalRate = inTableUnits(shown[E_STAT_TYPE_CRITICAL_RATE], TO_PERCENT),
          .criticalValue = inTableUnits(shown[E_STAT_TYPE_CRITICAL], TO_FACTOR),
          .hitRate = double(hitRate),
          .normalSpeed = double(body.m_nNormal_Move_Speed),
          .combatSpeed = double(body.m_nCombat_Move_Speed)};
}

// Of a monster's row or a totem's.
vs_BaseStats grownBase(const kv_BasicMonsterCombatExType& basic, const kv_MonsterLevelUpExType& gain, double level,
                       double gradeConstant) {
  // With 1000 basic HP, 20 per level, level 10 and a grade constant of 0.5, the maximum is (1000 +
  // 10 * 20) * 1.5 = 1800. Level 1 already adds one gain. The rates below depend on neither level
  // nor grade.
  const double factor = 1 + gradeConstant;
  return {.maxHp = (basic.m_nBasic_HP + level * gain.m_nLevel_Up_HP) * factor,
          .attack = (basic.m_nBasic_Attack + level * gain.m_nLevel_Up_Attack) * factor,
          .defence = (basic.m_nBasic_Defence + level * gain.m_nLevel_Up_Defence) * factor,
          .criticalRate = double(basic.m_nBasic_Critical_Rate),
          .criticalValue = double(basic.m_nBasic_Critical_Value),
          .hitRate = double(basic.m_nBasic_Hit_Rate),
          .evadeRate = double(basic.m_nBasic_Evade_Rate)};
}

}  // namespace

// --- Users ---

kv_UserStatus::kv_UserStatus(const vs_ActorEntity& user, const kv_PCInfoType& pc, const kv_ClassInfoType& classInfo,
                             const vs_Party& party)
    : kv_StatusBase(user, kv_EStatsUser::MAX), m_pc(pc), m_classInfo(classInfo), m_party(party) {
  // What is worn goes into the constants and not into m_base, which a change of form replaces as a
  // whole. This is done once, in the constructor: a later Set() on the first three slots would
  // wipe out the buff correction that shares them.
  const kv_StatDictionary worn = GetEquipStat(party.items, classInfo.m_cidKey);
  Set(Stat::ATK_A_CONSTANT, worn[E_STAT_TYPE_ITEM_ATK]);
  Set(Stat::DEF_A_CONSTANT, worn[E_STAT_TYPE_ITEM_DEF]);
  Set(Stat::MAXHP_A_CONSTANT, worn[E_STAT_TYPE_ITEM_HP]);
  Set(Stat::CRITICALRATE_A_CONSTANT, inTableUnits(worn[E_STAT_TYPE_ITEM_CRITICAL_RATE], TO_PERCENT));
  Set(Stat::CRITICALVALUE_A_CONSTANT, inTableUnits(worn[E_STAT_TYPE_ITEM_CRITICAL], TO_FACTOR));
  // vs_User::GetElemental() and GetAttackType() consult these slots before the basic types.
  if (const auto* const weapon = kv_DataFactory::ItemEquipmentEffectInfo().Get(party.weaponCid())) {
    Set(Stat::WEAPON_ELEMENTAL, weapon->m_eElemental_Type);
    Set(Stat::WEAPON_ATTACK_TYPE, weapon->m_eAttack_Type);
    Set(Stat::WEAPON_DEFENCE_TYPE, weapon->m_eDefence_Type);
  }
}

void kv_UserStatus::InitialUpdate(int level, int classLevel) {
  qd_StatusHelper::InitialUpdateUserInfo(&m_pc, level, &m_classInfo, classLevel, *this);
  Set(Stat::SIZE_TYPE, m_classInfo.m_Class_Physical.m_eSize_Type);
  const int classCid = m_classInfo.m_cidKey;
  // With a fellow in the party's data, the base is worked out from that fellow's row and data
  // instead of the player's.
  const CFellowData* const fellow = m_party.fellow ? &*m_party.fellow : nullptr;
  m_ownBase = (fellow ? GetFellowBaseStat(fellow->m_FellowCID, level, classCid, classLevel, fellow)
                      : GetPlayerBaseStat(m_pc.m_cidKey, level, classCid, classLevel))
                  .value_or(kv_StatDictionary());
  // Reads m_ownBase, so it must come after the assignment above. It also ends a dragon form, so
  // running InitialUpdate() again puts the user back into its own.
  takeOwnBase();
  recompute();
}

void kv_UserStatus::SetDragonTransform(bool isOn, int dragonCid) {
  // Taken before the base changes, since recompute() works out a new maximum.
  const double share = Get(Stat::HP) / Get(Stat::MAXHP);
  if (isOn) takeDragonBase(dragonCid);
  else takeOwnBase();
  recompute();
  // With 300 of 1200 the share is 0.25, which makes 1000 of a new maximum of 4000. The floor of 1
  // keeps a small share from rounding down to death: 1 of 10000 would be 0.2 of 2000. A user
  // without hit points has a share of 0 and is not revived.
  if (share > 0) Set(Stat::HP, std::max(kv_Round(share * Get(Stat::MAXHP)), 1.0));
}

void kv_UserStatus::takeOwnBase() {
  m_modelCategory = kv_EModelTimeCategory::E_NORMAL;
  m_base = baseOf(m_ownBase, m_pc.m_Basic_Combat.m_nBasic_Hit_Rate, m_classInfo.m_Class_Physical);
  qd_StatusHelper::ChangeToOrginStats(&m_classInfo, *this);
  // Handing in an empty correction takes the one of the dragon form out of the constants again.
  setBuffCorrection({});
}

void kv_UserStatus::takeDragonBase(int dragonCid) {
  const kv_DragonFormInfoType* const form = kv_DataFactory::DragonFormInfo().Get(dragonCid);
  const auto shown = GetDragonBaseStat(m_ownBase, dragonCid, GetInt(kv_EStatsUser::DRAGON_LEVEL));
  // Leaves before anything is changed: without a row or stats the present base and model category
  // stay, and SetDragonTransform() recomputes from those.
  if (!form || !shown) return;
  m_modelCategory = kv_EModelTimeCategory::E_DRAGON;
  m_base = {.maxHp = (*shown)[E_STAT_TYPE_DRAGON_HP],
            .attack = (*shown)[E_STAT_TYPE_DRAGON_ATK],
            .defence = (*shown)[E_STAT_TYPE_DRAGON_DEF],
            .criticalRate = inTableUnits((*shown)[E_STAT_TYPE_DRAGON_CRITICAL_RATE], TO_PERCENT),
            .criticalValue = inTableUnits((*shown)[E_STAT_TYPE_DRAGON_CRITICAL], TO_FACTOR),
            .hitRate = double(form->m_nBasic_Hit_Rate),
            .normalSpeed = double(form->m_nNormal_Move_Speed),
            .combatSpeed = double(form->m_nCombat_Move_Speed)};
  qd_StatusHelper::ChangeToDragonStats(form, *this);
  // vs_User::GetElemental() looks at this slot only in dragon form.
  Set(Stat::DRAGON_ELEMENTAL, form->m_eDP_Elemental_Type);

  // The account's buffs stand in the rates, but are worth to the dragon only what they are worth to the player.
  kv_StatDictionary correction = GetBuffStat(m_ownBase, m_party.buffs);
  // If the buffs are worth 100 attack on the player's base but 250 through the rates on the
  // dragon's, the correction is 100 - 250 = -150, and the dragon ends up with 100 from them.
  const kv_StatDictionary ofRates = GetBuffStat(*shown, m_party.buffs, true);
  for (const auto& [key, slot] : BUFF_CONSTANTS) correction.add(key, -ofRates[key]);
  setBuffCorrection(correction);
}

void kv_UserStatus::setBuffCorrection(const kv_StatDictionary& correction) {
  // Exchanges the old correction for the new one by their difference, because the slots also hold
  // the worn items. A slot of 500 with an old correction of -150 and a new one of 0 becomes 650,
  // and repeated calls do not add up.
  for (const auto& [key, slot] : BUFF_CONSTANTS)
    SetFloat(slot, GetFloat(slot) - m_buffCorrection[key] + correction[key]);
  // Stored only after the loop, which still needs the old values to take them out.
  m_buffCorrection = correction;
}

// --- Fellows ---

kv_FellowStatus::kv_FellowStatus(const vs_ActorEntity& fellow, const kv_FellowNPCInfoType& info,
                                 const kv_ClassInfoType& classInfo, const kv_Parameter& bonus)
    : kv_StatusBase(fellow, kv_EStatsFellow::MAX), m_info(info), m_classInfo(classInfo) {
  // Copies by slot number, so the bonus must use the same numbering, and the defence slot must lie
  // between these two for InitialUpdate() to find it.
  for (int slot = kv_EStatsFellow::REINFORCE_BONUS_ATK; slot <= kv_EStatsFellow::REINFORCE_BONUS_HP; ++slot)
    Set(slot, bonus.GetFloat(slot));
}

void kv_FellowStatus::InitialUpdate(int level, int classLevel) {
  qd_StatusHelper::InitialUpdateFellowInfo(&m_info, m_classInfo.m_cidKey, level, classLevel, 0, *this);
  Set(Stat::SIZE_TYPE, m_classInfo.m_Class_Physical.m_eSize_Type);
  // A temporary record that carries just the three bonuses, since GetFellowBaseStat() takes them
  // in this form.
  CFellowData reinforced;
  reinforced.m_sBonusStatsATK = GetInt(kv_EStatsFellow::REINFORCE_BONUS_ATK);
  reinforced.m_sBonusStatsDEF = GetInt(kv_EStatsFellow::REINFORCE_BONUS_DEF);
  reinforced.m_sBonusStatsHP = GetInt(kv_EStatsFellow::REINFORCE_BONUS_HP);
  const auto shown = GetFellowBaseStat(m_info.m_cidKey, level, m_classInfo.m_cidKey, classLevel, &reinforced);
  m_base = baseOf(shown.value_or(kv_StatDictionary()), vs_Tuning::FELLOW_HIT_RATE, m_classInfo.m_Class_Physical);
  recompute();
}

// --- Monsters and totems ---

void kv_MonsterStatus::InitialUpdate(int level) {
  qd_StatusHelper::InitialUpdateMonsterInfo(m_owner, &m_info, level, *this);
  m_base = grownBase(m_info.m_Basic_Combat, m_info.m_LevelUp_Info, level, m_info.m_fGrade_Constant);
  // grownBase() returns a whole new base without speeds, so they have to be filled in after it.
  m_base.normalSpeed = m_info.m_Basic_Physical.m_nNormal_Move_Speed;
  m_base.combatSpeed = m_info.m_Basic_Physical.m_nCombat_Move_Speed;
  recompute();
}

void kv_TotemStatus::InitialUpdate(int level) {
  Set(Stat::LEVEL, level);
  Set(Stat::BASIC_ELEMENTAL, m_info.m_Basic_Battle.m_eBasic_Elemental_Type);
  Set(Stat::BASIC_ATTACK_TYPE, m_info.m_Basic_Battle.m_eBasic_Atk_Type);
  Set(Stat::BASIC_DEFENCE_TYPE, m_info.m_Basic_Battle.m_eBasic_Def_Type);
  // A grade constant of 0 makes the factor 1: a totem grows by level alone.
  m_base = grownBase(m_info.m_Basic_Combat, m_info.m_LevelUp_Info, level, 0);
  recompute();
}

// Replaces the whole base that InitialUpdate() has grown, so it must be called after it; level and
// basic types stay. The values are a copy of the moment, and later changes to the summoner do not
// reach the totem.
void kv_TotemStatus::inherit(const kv_Parameter& summoner) {
  m_base = {.maxHp = summoner.Get(Stat::MAXHP),
            .attack = summoner.Get(Stat::ATTACK),
            .defence = summoner.Get(Stat::DEFENCE),
            .criticalRate = summoner.Get(Stat::CRITICAL_RATE),
            .criticalValue = summoner.Get(Stat::CRITICAL_VALUE),
            .hitRate = summoner.Get(Stat::HIT_RATE),
            .evadeRate = summoner.Get(Stat::EVADE_RATE)};
  recompute();
}
