/*
 * Builds the skill data manager from the sample's tables and checks what its effects and states
 * answer, first with sound rows and then with spoiled ones. Rows have to be changed before Init(),
 * which takes them in; after dispose() a lookup gives null.
 */
#include <climits>

#include "rules/sample_rules.h"
#include "rules/skills/skill_data_manager.h"
#include "support/reports.h"

namespace {

using Function = SkillFunctionType;

struct EffectData : SampleRules {
  const vs_SkillEffectData* effect(const char* name) const {
    return manager->FindSkillEffect(id<SkillEffectCID>(name));
  }
  const vs_StateEffectData* state(const char* name) const { return manager->FindStateEffect(id<StateEffectCID>(name)); }

  Reports reports;
  kv_Ref<vs_SkillDataManager> manager = kv_Make<vs_SkillDataManager>();
};

TEST_F(EffectData, ValuesMeanWhatTheirGroupSays) {
  EXPECT_TRUE(manager->Init());
  EXPECT_EQ(reports.take(), "");
  EXPECT_EQ(effect("thunder_damage")->value(Function::RATE), 15000);
  EXPECT_EQ(effect("thunder_damage")->value(Function::DEFIGNORE_RATE), 3000);
  // The parameter holds a name, and the value is the id that the name stands for.
  EXPECT_EQ(effect("wolf_call")->value(Function::MONSTER), id<MonsterCID>("wolf"));
  EXPECT_EQ(effect("war_banner")->value(Function::TOTEM), id<TotemInfoCID>("war_banner"));
  EXPECT_FALSE(effect("war_banner")->has(Function::MONSTER));
  EXPECT_EQ(effect("banner_courage")->value(Function::STATE_CATEGORY), SkillStateCategoryType::DeBuff);

  const int burn = id<StateEffectGroupCID>("burn");
  EXPECT_EQ(manager->FindStateEffectWithLevel(burn, 2), state("burn_2"));
  EXPECT_EQ(state("burn_2")->durationMs(), 6000);
  // A level or group without a row gives null, not the nearest level.
  EXPECT_EQ(manager->FindStateEffectWithLevel(burn, 4), nullptr);
  EXPECT_EQ(manager->FindStateEffectWithLevel(-1, 1), nullptr);
  manager->dispose();
  EXPECT_EQ(state("burn_2"), nullptr);
}

TEST_F(EffectData, ABrokenRowTakesNoOtherWithIt) {
  const auto& states = kv_DataFactory::StateEffect();
  const auto& effects = kv_DataFactory::SkillEffect();
  // A negative duration or level makes a row unusable, whereas the longest duration is accepted.
  row(states, "burn_1").m_nDuration = -1;
  row(states, "burn_2").m_nLevel = -2;
  row(states, "burn_3").m_nDuration = INT_MAX;
  row(states, "dazed").m_cidGroup = 2002;
  row(states, "mending").m_vecParam_Value.clear();
  // Text that is no number counts as 0 and the row stays, with its other value intact. A name that
  // stands for nobody costs the whole row.
  row(effects, "cleave_damage").m_vecParam_Value.at(0).m_Param_Value = "much";
  row(effects, "wolf_call").m_vecParam_Value.at(0).m_Param_Value = "nobody";

  // False tells that something was left out, yet the remaining rows can be used. The state dazed
  // drops out as well, without a line in the report.
  EXPECT_FALSE(manager->Init());
  EXPECT_EQ(reports.take(),
            "StateEffectInfo: the row burn_1 cannot be used\n"
            "StateEffectInfo: the row burn_2 cannot be used\n"
            "SkillEffectInfo: the row wolf_call cannot be used\n");
  EXPECT_FALSE(state("burn_1") || state("burn_2") || state("dazed") || effect("wolf_call"));
  // 2147483647 seconds in milliseconds need more than 32 bits.
  EXPECT_EQ(state("burn_3")->durationMs(), 2147483647000);
  EXPECT_EQ(state("mending")->value(Function::RATE), 0);
  EXPECT_EQ(effect("cleave_damage")->value(Function::RATE), 0);
  EXPECT_EQ(effect("cleave_damage")->value(Function::CONSTANT), 10);
  EXPECT_TRUE(effect("back_on_your_feet"));
}

}  // namespace
