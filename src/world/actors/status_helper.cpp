/*
 * Fills an actor's stat slots from table rows or from the server's records, and copies such
 * records. Users and fellows go through UpdateClassInfo(), which begins with ChangeToOrginStats(),
 * while monsters take ranges and types from their own row. A function that answers false has found
 * a row missing and has written nothing. Slots that a function does not set keep their values, so
 * a caller may combine several, and the later one wins where they overlap.
 */
#include "world/actors/status_helper.h"

#include <limits>

#include "data/actor_records.h"
#include "data/data_factory.h"
#include "data/enums/item_types.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/dragon_tables.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/characters/monster_tables.h"
#include "data/tables/characters/npc_tables.h"
#include "data/tables/characters/player_tables.h"
#include "model/action_records.h"
#include "world/actors/core_actor.h"

namespace qd_StatusHelper {

namespace {

using Basic = kv_EStatsBasic;
using User = kv_EStatsUser;
using Fellow = kv_EStatsFellow;

// These are the slots that GetElemental(), GetAttackType() and GetDefenceType() fall back on. A
// value that is not valid there makes them answer 0.
void setTypes(int element, int attackType, int defenceType, kv_Parameter& stats) {
  stats.Set(Basic::BASIC_ELEMENTAL, element);
  stats.Set(Basic::BASIC_ATTACK_TYPE, attackType);
  stats.Set(Basic::BASIC_DEFENCE_TYPE, defenceType);
}

int attackRunTime(const kv_ICoreActor& actor, bool critical) {
  // Looks in the actor's present category. A critical attack without a record gets the usual 1000
  // here, not the time of the normal one.
  const kv_ModelTimeData* data = actor.GetCurrentAtkTimeData(critical);
  return data ? data->duration : kv_ICoreActor::USUAL_ATTACK_RUNTIME;
}

}  // namespace

// --- From the tables ---

bool InitialUpdateUserInfo(const kv_PCInfoType* pc, int level, const kv_ClassInfoType* classInfo, int classLevel,
                           kv_Parameter& stats) {
  // The player row is tested first, so that UpdateClassInfo() cannot write half a set of stats
  // before the call fails.
  if (!pc || !UpdateClassInfo(classInfo, classLevel, 0, stats)) return false;
  stats.Set(Basic::RACE, pc->m_eRace);
  stats.Set(Basic::LEVEL, level);
  stats.Set(User::LIMIT_POINT, 0);
  stats.Set(Basic::CORPSE_TIME, std::numeric_limits<int>::max());  // a player's body stays
  // Neither this function nor UpdateClassInfo() sets MAXHP, so the stats must hold it before the
  // call.
  stats.Set(Basic::HP, stats.GetInt(Basic::MAXHP));
  return true;
}

bool InitialUpdateFellowInfo(const kv_FellowNPCInfoType* fellow, int classCid, int level, int classLevel,
                             double classExp, kv_Parameter& stats) {
  // The class in force is the one passed in. The fellow's own basic class only goes into the
  // BASIC_CLASS slot below.
  if (!fellow || !UpdateClassInfo(kv_DataFactory::Class().Get(classCid), classLevel, classExp, stats)) return false;
  stats.Set(Basic::RACE, fellow->m_eFellow_Basic_Race);
  stats.Set(Basic::LEVEL, level);
  stats.Set(Basic::GENDER, fellow->m_eFellow_Gender);
  // The fellow slots lie behind those of users, from 124 on, so the stats must have been made for
  // a fellow.
  stats.Set(Fellow::COST, fellow->m_nFellow_Cost);
  stats.Set(Fellow::VALUE_CLASS, fellow->m_nFellow_Value_Class);
  stats.Set(Fellow::BASIC_RACE, fellow->m_eFellow_Basic_Race);
  stats.Set(Fellow::BASIC_CLASS, fellow->m_cidFellow_Basic_Class);
  stats.Set(Fellow::RARITY, fellow->m_eFellow_Rarity);
  stats.Set(Fellow::RARITY_VALUE, fellow->m_nFellow_Rarity_Value);
  stats.Set(Fellow::CARD_EXP, fellow->m_Fellow_Card_Exp);
  stats.Set(Fellow::CATEGORY, fellow->m_nFellow_Category);
  // Copies the MAXHP that the caller has put there, as for users.
  stats.Set(Basic::HP, stats.GetInt(Basic::MAXHP));
  return true;
}

// Sets only level, speed and size. No class is written, so CLASS_TYPE keeps what it had.
bool InitialUpdateNpcInfo(const kv_NPCInfoType* npc, int level, kv_Parameter& stats) {
  constexpr int SIZE_OF_PEOPLE = 2;
  if (!npc) return false;
  stats.Set(Basic::LEVEL, level);
  stats.Set(Basic::NORMAL_MOVE_SPEED, npc->m_nNPC_MoveSpeed);
  stats.Set(Basic::SIZE_TYPE, SIZE_OF_PEOPLE);
  return true;
}

bool InitialUpdateMonsterInfo(const kv_ICoreActor& actor, const kv_MonsterExInfoType* monster, int level,
                              kv_Parameter& stats) {
  if (!monster) return false;
  // The class is optional for a monster: only the unattackable angle comes from it, and Nowhere
  // stands in when it is missing. HP, MAXHP and move speed are not set in this function at all.
  const kv_ClassInfoType* classInfo = kv_DataFactory::Class().Get(monster->m_eClass);
  stats.Set(Basic::LEVEL, level);
  stats.Set(Basic::CLASS_TYPE, monster->m_eClass);
  stats.Set(Basic::UNATTACKABLE_ANGLE,
            classInfo ? int(classInfo->m_eUnAttackableAngle) : int(UnAttackableAngleType::Nowhere));
  stats.Set(Basic::RACE, monster->m_eRace);
  // GRADE is slot 135, the last of the 136 that monster stats have.
  stats.Set(kv_EStatsMonster::GRADE, monster->m_eGrade);
  stats.SetFloat(Basic::F_GRADE_CONSTANT, monster->m_fGrade_Constant);
  stats.Set(Basic::TARGET_ROLETYPE, monster->m_eTargetRoleType);
  // Depends on the time records that the actor holds at this moment. On the client, LoadedCall()
  // writes both run times again once the model is there.
  stats.Set(Basic::NORMAL_ATTACK_RUNTIME, attackRunTime(actor, false));
  stats.Set(Basic::CRITICAL_ATTACK_RUNTIME, attackRunTime(actor, true));
  stats.Set(Basic::CORPSE_TIME, monster->m_AI_Info.m_nCorpse_Time);
  stats.Set(Basic::SIZE_TYPE, monster->m_Basic_Physical.m_eSize_Type);

  const kv_BasicMonsterCombatExType& combat = monster->m_Basic_Combat;
  InitialUpdate_AttackRangeMinMax(combat.m_nNormal_Attack_Range_Min, combat.m_nNormal_Attack_Range_Max, stats);
  const kv_BasicBattleType& battle = monster->m_Basic_Battle;
  setTypes(battle.m_eBasic_Elemental_Type, battle.m_eBasic_Atk_Type, battle.m_eBasic_Def_Type, stats);
  return true;
}

bool UpdateClassInfo(const kv_ClassInfoType* classInfo, int classLevel, double classExp, kv_Parameter& stats) {
  // Its null test also covers the reads of classInfo below, so this call has to stay first.
  if (!ChangeToOrginStats(classInfo, stats)) return false;
  stats.Set(Basic::CLASS_TYPE, classInfo->m_cidKey);
  stats.Set(Basic::TARGET_ROLETYPE, classInfo->m_eTargetRole);
  // Level and experience of the class come from the caller, the rest from the row. The actor's own
  // level, race, gender and HP are left alone.
  stats.Set(Basic::CLASS_LEVEL, classLevel);
  stats.Set(Basic::CLASS_TOTAL_EXP, classExp);
  stats.Set(Basic::HPGEN, classInfo->m_nClass_HPGenRate);
  stats.Set(Basic::UNATTACKABLE_ANGLE, classInfo->m_eUnAttackableAngle);
  stats.Set(Basic::WEAPON_TYPE, classInfo->m_Class_Info.m_eClass_Weapon);
  return true;
}

void InitialUpdate_AttackRangeMinMax(int minRange, int maxRange, kv_Parameter& stats) {
  constexpr double LEAST_SPAN = 64;
  // Keeps the minimum at least 64 below the maximum, but never under 0. Given 100 and 120 it
  // stores 56; given 10 and 300 it stores 10; given 10 and 40 the difference is -24, so it stores
  // 0.
  stats.Set(Basic::NORMAL_ATTACK_RANGE_MIN, std::max(0.0, std::min<double>(maxRange - LEAST_SPAN, minRange)));
  stats.Set(Basic::NORMAL_ATTACK_RANGE_MAX, maxRange);
}

int _GetClassStatusValue(const kv_ClassInfoType& classInfo, int statusType) {
  // The first entry of the type counts. A type that is not listed gives 0, which a caller cannot
  // tell from a listed 0.
  for (const kv_ClassStatusListType& status : classInfo.m_Class_Info.m_vecClass_Status_Info)
    if (status.m_eClass_Status_Type == statusType) return status.m_nClass_Status_Value;
  return 0;
}

// --- The dragon form ---

bool ChangeToDragonStats(const kv_DragonFormInfoType* form, kv_Parameter& stats) {
  // Writes the same five slots as ChangeToOrginStats(), the two ranges and three types, so a call
  // of that one with the actor's class undoes this. A slot added here must be added there too, or
  // it would keep the dragon's value.
  if (!form) return false;
  InitialUpdate_AttackRangeMinMax(form->m_nNormal_Attack_Range_Min, form->m_nNormal_Attack_Range_Max, stats);
  setTypes(form->m_eDP_Elemental_Type, form->m_eNormal_Attack_Type, form->m_eClass_Def_Type, stats);
  return true;
}

bool ChangeToOrginStats(const kv_ClassInfoType* classInfo, kv_Parameter& stats) {
  if (!classInfo) return false;
  const kv_ClassBattleType& battle = classInfo->m_Class_Battle;
  InitialUpdate_AttackRangeMinMax(battle.m_nNormal_Attack_Range_Min, battle.m_nNormal_Attack_Range_Max, stats);
  setTypes(battle.m_eClass_Elemental_Type, battle.m_eClass_Atk_Type, battle.m_eClass_Def_Type, stats);
  return true;
}

// --- From the server's records ---

void CopyStatsFrom_LoginUserData(const CLoginUserData& record, kv_Parameter& stats) {
  // The two halves write different slots, so their order does not matter.
  CopyStatsFrom_UserData(record.m_UserBasicInfo, stats);
  CopyStatsFrom_UserStatusData(record.m_StatusInfo, stats);
}

void CopyStatsFrom_UserData(const CUserData& record, kv_Parameter& stats) {
  // This also sets HP, MAXHP and the move speed. With the looks and dragon slots below, which
  // reach up to 123, the stats must have been made for a user.
  CopyStatsFrom_ActorBasicData(record.m_ActorBasicInfo, stats);
  // Stores the class number alone. The attack ranges and basic types that go with it come from
  // UpdateClassInfo() or ChangeToOrginStats().
  stats.Set(Basic::CLASS_TYPE, record.m_nClass);
  stats.Set(Basic::CLASS_LEVEL, record.m_sClassLevel);
  stats.Set(Basic::LEVEL, record.m_sLevel);
  stats.Set(Basic::TOTAL_EXP, record.m_nExp);
  stats.Set(Basic::GENDER, record.m_sGender);
  stats.Set(User::DRAGON_LEVEL, record.m_sDragonLv);
  stats.Set(User::DRAGON_EXP, record.m_nDragonExp);
  stats.Set(User::DRAGON_TIER, record.m_sDragonTier);
  stats.Set(User::HAIR_STYLE, record.m_sHairStyle);
  stats.Set(User::FACE_STYLE, record.m_sFaceStyle);
  stats.Set(User::VOICE_STYLE, record.m_nVoice);
}

void CopyStatsFrom_UserStatusData(const CUserStatusData& record, kv_Parameter& stats) {
  stats.Set(Basic::CLASS_TOTAL_EXP, record.m_nClassExp);
  stats.Set(User::MAX_COST_LIMIT, record.m_sMaxCostLimit);
  stats.Set(User::COST_LIMIT, record.m_sCostLimit);
  stats.Set(User::MAX_ENERGY, record.m_sMaxEnergy);
  stats.Set(User::ENERGY, record.m_sEnergy);
  stats.Set(User::MAX_LIMIT_POINT, record.m_sMaxLimitPoint);
  stats.Set(User::LIMIT_POINT, record.m_sLimitPoint);
  stats.Set(User::VS_RANK, record.m_sVSRank);
  stats.Set(User::BREM, record.m_nBrem);
  stats.Set(User::CASH, record.m_nCash);
}

void CopyStatsFrom_ActorBasicData(const CActorBasicData& record, kv_Parameter& stats) {
  // All three start equal, as no blow is outstanding yet: a record of 500 puts 500 into each. They
  // may part later, when the server has announced a change whose blow has not landed.
  for (const int slot : {Basic::HP, Basic::HP_SERVER, Basic::HP_DONE}) stats.Set(slot, record.m_nHp);
  stats.Set(Basic::MAXHP, record.m_nMaxHp);
  stats.Set(Basic::NORMAL_MOVE_SPEED, record.m_nMoveSpeed);
}

// Carries no HP, gender or class experience, so those slots keep their values.
void CopyStatsFrom_FellowData(const CFellowData& record, kv_Parameter& stats) {
  stats.Set(Basic::CLASS_TYPE, record.m_ClassCID);
  stats.Set(Basic::CLASS_LEVEL, record.m_sClassLevel);
  stats.Set(Basic::LEVEL, record.m_sLevel);
  stats.Set(Basic::TOTAL_EXP, record.m_unExp);
}

void CopyLoiginUserData(const CLoginUserData& source, CLoginUserData& target) {
  // Goes through CopyUserData(), so the target's guild name and the lower limit of the levels hold
  // here as well.
  CopyUserData(source.m_UserBasicInfo, target.m_UserBasicInfo);
  CopyUserStatusData(source.m_StatusInfo, target.m_StatusInfo);
}

void CopyUserData(const CUserData& source, CUserData& target) {
  // The assignment below overwrites the whole record, so the target's guild name is taken out
  // first and put back after it. The source's guild name never arrives.
  std::string guildName = std::move(target.m_wstrGuildName);
  target = source;
  target.m_wstrGuildName = std::move(guildName);
  // Must follow the assignment, which would overwrite it. A source level of 0 becomes 1, and the
  // dragon level is treated alike.
  target.m_sLevel = std::max(1, source.m_sLevel);
  target.m_sDragonLv = std::max(1, source.m_sDragonLv);
}

void CopyActorBasicData(const CActorBasicData& source, CActorBasicData& target) { target = source; }

void CopyUserStatusData(const CUserStatusData& source, CUserStatusData& target) { target = source; }

// Names the slot that an item's bonus belongs to, the constant of stage A in each case: ATK_UP
// gives 37 and DEF_UP 41. Other functions give NIL, which is -1 and no slot, so a caller must test
// for it before writing.
int FromItemEquipFunction(int functionType) {
  switch (functionType) {
    case ItemEquipFunctionType::ATK_UP:
      return Basic::ATK_A_CONSTANT;
    case ItemEquipFunctionType::DEF_UP:
      return Basic::DEF_A_CONSTANT;
    case ItemEquipFunctionType::HP_UP:
      return Basic::MAXHP_A_CONSTANT;
    case ItemEquipFunctionType::Critical_Rate_UP:
      return Basic::CRITICALRATE_A_CONSTANT;
    case ItemEquipFunctionType::Critical_Damage_UP:
      return Basic::CRITICALVALUE_A_CONSTANT;
    default:
      return Basic::NIL;
  }
}

}  // namespace qd_StatusHelper
