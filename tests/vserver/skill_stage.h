/*
 * Gives skill tests an arena, writable table rows, short ways to cast or to place a state, and
 * readers for what was announced. A test changes rows, calls begin(), adds wolves, casts and then
 * steps the clock. The player exists only from begin() on, and adding a wolf forgets all notices
 * heard so far, so wolves come before the acts to be checked.
 */
#pragma once

#include <gtest/gtest.h>

#include "data/tables/characters/monster_tables.h"
#include "data/tables/combat/skill_tables.h"
#include "data/tables/combat/state_effect_tables.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/skill_messages.h"
#include "rules/skills/skill_data_manager.h"
#include "support/fights/battle_stage.h"
#include "vserver/skills/effects/state_effect.h"
#include "vserver/skills/skill_manager.h"

// An arena whose wolves neither think nor dodge, and take long to die. The effects of a mission are read as it begins,
// so change their rows before begin().
struct SkillStage : testing::Test {
  using Slot = kv_EStatsBasic;
  static constexpr std::uint32_t PLAYER = BattleStage::PLAYER;
  static constexpr int WOLF_HP = 10000;

  SkillStage() {
    // Replaces the whole AI part of the row. A corpse stays for a minute, so a test can still ask
    // a dead wolf about itself.
    wolfRow.m_AI_Info = {.m_nCorpse_Time = 60'000};
    wolfRow.m_LevelUp_Info = {};
    wolfRow.m_Basic_Combat.m_nBasic_HP = WOLF_HP;
    // Both are chances; at zero, each blow at or by a wolf has a result that can be foretold.
    wolfRow.m_Basic_Combat.m_nBasic_Evade_Rate = wolfRow.m_Basic_Combat.m_nBasic_Critical_Rate = 0;
  }

  kv_SkillInfoType& skill(std::string_view key) { return stage.edit(kv_DataFactory::Skill().Get(idOf<SkillCID>(key))); }
  kv_StateEffectInfoType& state(std::string_view key) {
    return stage.edit(kv_DataFactory::StateEffect().Get(idOf<StateEffectCID>(key)));
  }
  kv_StateEffectGroupInfoType& group(std::string_view key) {
    return stage.edit(kv_DataFactory::StateEffectGroup().Get(idOf<StateEffectGroupCID>(key)));
  }

  void begin(vs_Party party = BattleStage::party(), const kv_CollisionGrid& grid = kv_CollisionGrid({2048, 1024})) {
    stage.beginArena(std::move(party), grid);
    player().Stats().Set(Slot::CRITICALRATE_B_CONSTANT, -100'000);  // so that damage can be told beforehand
    // Brings the constant just set into the rates derived from it.
    player().status().recompute();
  }
  static vs_User& player() { return BattleStage::player(); }
  vs_Monster& addWolf(int x = 620, int y = 500) {
    vs_Monster& wolf = stage.addMonster("wolf", x, y);
    // A step without a number handles what is waiting without passing any time, so the wolf is in
    // place and a cast's timing is not shifted.
    stage.step();
    stage.forget();
    return wolf;
  }

  // As the client asks for it; it has begun when this returns.
  void cast(std::string_view key, std::uint32_t target = 0) {
    stage.send(CPacket_SKILL_BEGIN_REQ{PLAYER, target, idOf<SkillCID>(key)});
    stage.step();
  }
  void finishCast() {
    // A failed assertion leaves only this helper, not the test that called it.
    ASSERT_TRUE(stage.runUntil([] { return !player().isCasting(); }, 10'000));
  }

  // As if the player had left it there.
  static void put(std::string_view stateKey, vs_ActorEntity& carrier) {
    kv_SkillEffectParam param(player().GenMainKey());
    // Taken from the running mission's own data, so this works only after begin().
    param.pStateEffectData = BattleStage::server().SkillDataManager()->FindStateEffect(idOf<StateEffectCID>(stateKey));
    carrier.SkillManager().AddStateEffect(vs_StateEffect::Factory(param, false).get(), PLAYER);
  }
  static bool has(const vs_ActorEntity& actor, std::string_view stateKey) {
    return actor.IsExistStateEffect(idOf<StateEffectCID>(stateKey));
  }
  static int stat(const vs_ActorEntity& actor, int slot) { return actor.Stats().GetInt(slot); }
  // Damage already healed no longer shows, and a dead actor has lost its full maximum.
  static int lostHp(const vs_ActorEntity& actor) { return stat(actor, Slot::MAXHP) - stat(actor, Slot::HP); }

  // Of the skills' own notices and of hit points: "40 48 43 41".
  std::string course() {
    std::string ids;
    for (const auto& [packet, user, tick] : stage.all()) {
      const int id = packet.GetID();
      // Movement, arrivals and the like are left out, so a test can compare the whole string.
      if ((id >= 39 && id <= 45) || id == 48 || id == 50 || id == 110 || id == 24)
        ids += (ids.empty() ? "" : " ") + std::to_string(id);
    }
    return ids;
  }
  template <kv_Message T>
  std::vector<int> timesOf(std::int64_t since) {
    // One entry for each time the notice was heard, counted from the given tick.
    std::vector<int> times;
    for (const auto& heard : stage.all())
      if (heard.packet.as<T>()) times.push_back(int(heard.tick - since));
    return times;
  }
  static std::int64_t now() { return qd_TimeHelper::GetTickCount(); }

  BattleStage stage;
  // Needs the stage above it; the constructor's body runs after both and may therefore use the
  // row.
  kv_MonsterExInfoType& wolfRow = stage.edit(kv_DataFactory::Monster().Get(idOf<MonsterCID>("wolf")));
};
