/*
 * Checks how the stats of players, fellows, monsters and villagers are filled from table rows and
 * server records. filled() turns a set of stats into a map, which is compared with an expected
 * one. Expected maps are laid one over the other with operator+, in the order in which the
 * functions write, so the later record wins where two share a slot. The steps within a test work
 * on the same stats and must keep their order. The last test copies one login record to another
 * and touches no stats.
 */
#include "world/actors/status_helper.h"

#include "data/actor_records.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/dragon_tables.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/characters/monster_tables.h"
#include "data/tables/characters/npc_tables.h"
#include "data/tables/characters/player_tables.h"
#include "support/stages/map_game.h"
#include "support/stages/plain_actor.h"

// Every field has a number of its own, and whole arrays are compared: all slots that are not 0.

namespace {

using namespace qd_StatusHelper;
using B = kv_EStatsBasic;
using U = kv_EStatsUser;
using F = kv_EStatsFellow;
using Slots = std::map<int, double>;

// A slot that an expected map leaves out is thereby expected to be 0. A written 0 and a slot that
// was not written look the same here.
Slots filled(const kv_Parameter& stats) {
  Slots slots;
  for (int slot = 0; slot < stats.count(); ++slot)
    if (stats.Get(slot) != 0) slots[slot] = stats.Get(slot);
  return slots;
}

// The right side wins where both name a slot, like a later write over an earlier one, so the order
// of the operands matters.
Slots operator+(Slots slots, const Slots& over) {
  for (const auto& [slot, value] : over) slots[slot] = value;
  return slots;
}

kv_ClassInfoType someClass() {
  kv_ClassInfoType row;
  row.m_cidKey = 11, row.m_eTargetRole = {12}, row.m_eUnAttackableAngle = 3, row.m_nClass_HPGenRate = 14;
  row.m_Class_Info.m_eClass_Weapon = 5;
  row.m_Class_Battle = {6, 17, 2, 100, 120};
  return row;
}
// The minimum range is not a plain copy: someClass() puts in 100 and 56 is expected, while the
// maximum of 120 arrives as it is.
const Slots OF_THE_CLASS = {{B::CLASS_TYPE, 11},
                            {B::TARGET_ROLETYPE, 12},
                            {B::UNATTACKABLE_ANGLE, 3},
                            {B::HPGEN, 14},
                            {B::WEAPON_TYPE, 5},
                            {B::BASIC_ELEMENTAL, 6},
                            {B::BASIC_ATTACK_TYPE, 17},
                            {B::BASIC_DEFENCE_TYPE, 2},
                            {B::NORMAL_ATTACK_RANGE_MIN, 56},
                            {B::NORMAL_ATTACK_RANGE_MAX, 120}};

// In the first record the numbers above 200 are those expected in OF_THE_USER; smaller ones, such
// as 5 or 20, are expected in no slot. Of the second record, 301 to 310 are expected as a player's
// ownCounters, and 311 to 317 in no slot.
const CLoginUserData LOGIN = {{{1, 2, 203, 204, 5, {6, 7}, {8, 9}, 10, 211},
                               212,
                               213,
                               214,
                               215,
                               216,
                               217,
                               218,
                               219,
                               "Ann",
                               "Guild",
                               20,
                               221,
                               222,
                               223},
                              {301, 302, 303, 304, 305, 306, 307, 308, 309, 310, 311, 312, 313, 314, 315, 316, 317}};
const Slots OF_THE_USER = {{B::MAXHP, 203},       {B::HP, 204},           {B::HP_SERVER, 204},
                           {B::HP_DONE, 204},     {B::CLASS_TYPE, 212},   {B::NORMAL_MOVE_SPEED, 211},
                           {B::LEVEL, 214},       {B::CLASS_LEVEL, 213},  {B::TOTAL_EXP, 215},
                           {B::GENDER, 216},      {U::HAIR_STYLE, 217},   {U::FACE_STYLE, 218},
                           {U::VOICE_STYLE, 219}, {U::DRAGON_LEVEL, 221}, {U::DRAGON_EXP, 222},
                           {U::DRAGON_TIER, 223}};

struct StatusHelper : MapGame {
  // The returned reference comes from the actor, which the fixture keeps. Another call lets go of
  // that actor, so a reference from an earlier call must not be used after it.
  kv_Parameter& statsOf(int entityType) { return (actor = kv_MakeEntity<PlainActor>(1u, entityType))->Stats(); }
  kv_Ref<PlainActor> actor;
};

TEST_F(StatusHelper, APlayerFromTablesThroughTheDragonFormToTheServersRecord) {
  kv_Parameter& stats = statsOf(EntityType::USER);
  const kv_ClassInfoType classInfo = someClass();
  kv_PCInfoType pc;
  pc.m_eRace = 4;
  ASSERT_TRUE(InitialUpdateUserInfo(&pc, 21, &classInfo, 22, stats));
  // Neither row is given a corpse time here, and still 2147483647 is expected, the largest signed
  // 32-bit number.
  const Slots made =
      OF_THE_CLASS + Slots{{B::RACE, 4}, {B::LEVEL, 21}, {B::CLASS_LEVEL, 22}, {B::CORPSE_TIME, 2147483647}};
  EXPECT_EQ(filled(stats), made);

  kv_DragonFormInfoType form;
  form.m_eDP_Elemental_Type = 1, form.m_eNormal_Attack_Type = 35;
  form.m_nNormal_Attack_Range_Min = 30, form.m_nNormal_Attack_Range_Max = 300;
  ASSERT_TRUE(ChangeToDragonStats(&form, stats));
  // Exactly five slots may change. The defence type goes from 2 to 6 although the form above is
  // given none, and the minimum range of 30 is taken over as it is, unlike that of the class.
  EXPECT_EQ(filled(stats), (made + Slots{{B::BASIC_ELEMENTAL, 1},
                                         {B::BASIC_ATTACK_TYPE, 35},
                                         {B::BASIC_DEFENCE_TYPE, 6},
                                         {B::NORMAL_ATTACK_RANGE_MIN, 30},
                                         {B::NORMAL_ATTACK_RANGE_MAX, 300}}));
  ASSERT_TRUE(ChangeToOrginStats(&classInfo, stats));
  EXPECT_EQ(filled(stats), made);

  CopyStatsFrom_LoginUserData(LOGIN, stats);
  const Slots ownCounters = {
      {B::CLASS_TOTAL_EXP, 301}, {U::MAX_COST_LIMIT, 302}, {U::COST_LIMIT, 303}, {U::MAX_ENERGY, 304}, {U::ENERGY, 305},
      {U::MAX_LIMIT_POINT, 306}, {U::LIMIT_POINT, 307},    {U::VS_RANK, 308},    {U::BREM, 309},       {U::CASH, 310}};
  // The server's class 212, level 214 and class level 213 replace the 11, 21 and 22 from before,
  // while the race of 4 stays.
  EXPECT_EQ(filled(stats), made + OF_THE_USER + ownCounters);
}

TEST_F(StatusHelper, AFellowKeepsItsOwnSlotsUnderTheRecordOfAUser) {
  kv_Parameter ofClass(F::MAX);
  // The class part of the expectation is made by this function, so the numbers of the Witch row
  // need not be repeated. What is checked is that a fellow gets the same class part, with its own
  // values on top.
  UpdateClassInfo(kv_DataFactory::Class().Get(ClassType::Witch), 22, 23, ofClass);
  kv_Parameter& stats = statsOf(EntityType::FELLOW);
  const kv_FellowNPCInfoType fellow{1, 1, 31, 32, 3, 2, 35, 6, 37, 38, 39};
  ASSERT_TRUE(InitialUpdateFellowInfo(&fellow, ClassType::Witch, 21, 22, 23, stats));
  const Slots made = filled(ofClass) + Slots{{B::CLASS_LEVEL, 22}, {B::CLASS_TOTAL_EXP, 23}, {B::LEVEL, 21},
                                             {B::RACE, 3},         {B::GENDER, 2},           {F::COST, 31},
                                             {F::VALUE_CLASS, 32}, {F::BASIC_RACE, 3},       {F::BASIC_CLASS, 35},
                                             {F::RARITY, 6},       {F::RARITY_VALUE, 37},    {F::CARD_EXP, 38},
                                             {F::CATEGORY, 39}};
  EXPECT_EQ(filled(stats), made);

  CopyStatsFrom_UserData(LOGIN.m_UserBasicInfo, stats);
  EXPECT_EQ(filled(stats), made + OF_THE_USER);
  // 4'000'000'000 does not fit into a signed 32-bit number and must still arrive whole. The values
  // 47 to 50 are expected in no slot.
  CopyStatsFrom_FellowData({1, 2, 43, 44, 45, 4'000'000'000, 47, 48, 49, 50}, stats);
  EXPECT_EQ(filled(stats), (made + OF_THE_USER +
                            Slots{{B::CLASS_TYPE, 43}, {B::LEVEL, 44}, {B::CLASS_LEVEL, 45}, {B::TOTAL_EXP, 4e9}}));
}

TEST_F(StatusHelper, AMonsterAndAVillager) {
  kv_Parameter& stats = statsOf(EntityType::MONSTER);
  // The time data must be there before the monster is set up, because its 800 is expected as the
  // runtime of the normal attack. None is added here for a critical attack, whose runtime is
  // expected to be 1000.
  actor->ModelTimeContainer().AddTimeData(kv_EModelTimeCategory::E_NORMAL, ModelStateType::Attack, 0,
                                          {.duration = 800});
  // In a double 0.1 + 0.2 is 0.30000000000000004, and the maps are compared exactly, so the
  // expected 0.3 requires that the value is rounded on its way.
  kv_MonsterExInfoType monster{1, 2, 3, 99, 5, 0.1 + 0.2};
  monster.m_Basic_Battle = {16, 4, 8};
  monster.m_Basic_Combat.m_nNormal_Attack_Range_Min = 40, monster.m_Basic_Combat.m_nNormal_Attack_Range_Max = 50;
  monster.m_Basic_Physical.m_eSize_Type = 3, monster.m_AI_Info.m_nCorpse_Time = 700;
  ASSERT_TRUE(InitialUpdateMonsterInfo(*actor, &monster, 21, stats));
  EXPECT_EQ(filled(stats), (Slots{{B::LEVEL, 21},
                                  {B::RACE, 2},
                                  {kv_EStatsMonster::GRADE, 3},
                                  {B::CLASS_TYPE, 99},
                                  {B::UNATTACKABLE_ANGLE, 1},
                                  {B::TARGET_ROLETYPE, 5},
                                  {B::F_GRADE_CONSTANT, 0.3},
                                  {B::BASIC_ATTACK_TYPE, 16},
                                  {B::BASIC_DEFENCE_TYPE, 4},
                                  {B::BASIC_ELEMENTAL, 8},
                                  {B::NORMAL_ATTACK_RANGE_MAX, 50},
                                  {B::NORMAL_ATTACK_RUNTIME, 800},
                                  {B::CRITICAL_ATTACK_RUNTIME, 1000},
                                  {B::SIZE_TYPE, 3},
                                  {B::CORPSE_TIME, 700}}));

  kv_NPCInfoType npc;
  npc.m_nNPC_MoveSpeed = 60;
  ASSERT_TRUE(InitialUpdateNpcInfo(&npc, 21, statsOf(EntityType::NPC)));
  EXPECT_EQ(filled(actor->Stats()), (Slots{{B::LEVEL, 21}, {B::NORMAL_MOVE_SPEED, 60}, {B::SIZE_TYPE, 2}}));
}

TEST_F(StatusHelper, AMissingRowWritesNothing) {
  kv_Parameter& stats = statsOf(EntityType::USER);
  const kv_ClassInfoType classInfo = someClass();
  const kv_PCInfoType pc;
  const kv_FellowNPCInfoType fellow;
  EXPECT_FALSE(InitialUpdateUserInfo(nullptr, 1, &classInfo, 1, stats));
  EXPECT_FALSE(InitialUpdateUserInfo(&pc, 1, nullptr, 1, stats));
  EXPECT_FALSE(InitialUpdateFellowInfo(nullptr, ClassType::Witch, 1, 1, 0, stats));
  // With 99 the fellow's own row is there but its class is not, so the class has to be found
  // before the first value is written.
  EXPECT_FALSE(InitialUpdateFellowInfo(&fellow, 99, 1, 1, 0, stats));
  EXPECT_FALSE(InitialUpdateMonsterInfo(*actor, nullptr, 1, stats));
  EXPECT_FALSE(InitialUpdateNpcInfo(nullptr, 1, stats));
  EXPECT_FALSE(ChangeToDragonStats(nullptr, stats));
  EXPECT_EQ(filled(stats), Slots());
}

TEST(UserRecord, ItsCopyKeepsItsGuildAndHasLevels) {
  CLoginUserData source = LOGIN, copy;
  // Both levels go in as 0 and are expected as 1. The guild name that the copy already has is
  // kept, although the source brings another.
  source.m_UserBasicInfo.m_sLevel = source.m_UserBasicInfo.m_sDragonLv = 0;
  copy.m_UserBasicInfo.m_wstrGuildName = "Own";
  CopyLoiginUserData(source, copy);
  const CUserData& user = copy.m_UserBasicInfo;
  EXPECT_EQ(user.m_wstrUserName + user.m_wstrGuildName, "AnnOwn");
  EXPECT_EQ((std::array{user.m_sLevel, user.m_sDragonLv, copy.m_StatusInfo.m_nFellowPoint}), (std::array{1, 1, 317}));
}

}  // namespace
