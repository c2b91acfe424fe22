/*
 * Keeps a fight in the test's hands: the AI settings of the wolf and of the fellows are emptied in
 * the tables before any wolf is added, so what happens comes from the blows, stats, dice and
 * packets that the test supplies. A test acts, lets the stage step, and then reads the packets
 * heard through count, last or updates. Adding a wolf also forgets what was heard, so add the
 * wolves before the action under test.
 */
#pragma once

#include <gtest/gtest.h>

#include "data/tables/characters/fellow_tables.h"
#include "data/tables/characters/monster_tables.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/skill_messages.h"
#include "support/fights/battle_stage.h"
#include "vserver/entities/entity_factory.h"
#include "vserver/results.h"
#include "vserver/skills/effect_param.h"
#include "vserver/skills/skill_manager.h"

// An arena whose wolves and fellows do only what the test tells them.
class Sparring : public testing::Test {
 protected:
  using Stat = kv_EStatsBasic;
  static constexpr std::uint32_t PLAYER = BattleStage::PLAYER;

  Sparring() {
    wolfRow.m_AI_Info = {.m_nCorpse_Time = 2000};
    for (const auto& fellow : kv_DataFactory::Fellow()) stage.edit(&fellow).m_AI_Info = {};
  }

  static vs_User& player() { return BattleStage::player(); }
  static void set(vs_ActorEntity& actor, std::initializer_list<std::pair<int, double>> values) {
    for (const auto& [slot, value] : values) actor.Stats().Set(slot, value);
  }
  static int hpOf(const vs_ActorEntity& actor) { return actor.Stats().GetInt(Stat::HP); }
  static void loadDice(double value) {
    // Static, so that the lambda needs no capture and the value outlives this call. Every draw
    // gives the value loaded last.
    static double loaded;
    loaded = value;
    platform::setRandom([] { return loaded; });
  }

  // It has taken its first step, and nothing has been heard.
  vs_Monster& addWolf(int x, int y, int level = 1) {
    vs_Monster& wolf = stage.addMonster("wolf", x, y, level);
    stage.step();
    stage.forget();
    return wolf;
  }
  static void strike(vs_ActorEntity& attacker, vs_ActorEntity& target, int damage,
                     kv_EffectParam blow = kv_EffectParam(256)) {
    attacker.blows().OnDamageTo(damage, &target, vs_Reason::SKILL, 0, blow);
  }
  void move(double x, double y) {
    stage.send(CPacket_MOVE_REQ{.m_UserUID = PLAYER, .m_vCurPos = {1, 1}, .m_vDestPos = {x, y}});
  }
  void stop() { move(1, 1); }

  template <kv_Message T>
  std::size_t count() {
    return stage.heard<T>().size();
  }
  template <kv_Message T>
  T last() {
    // With no T heard, 0 - 1 wraps to the largest size_t and at() throws instead of reading past
    // the end.
    return stage.heard<T>().at(count<T>() - 1);
  }
  std::vector<CPacket_UPDATE_STATUS> updates(int type) {
    auto found = stage.heard<CPacket_UPDATE_STATUS>();
    std::erase_if(found, [&](const auto& update) { return int(update.m_usType) != type; });
    return found;
  }

  BattleStage stage;
  // Must stay below stage, whose edit() it calls while the members are built.
  kv_MonsterExInfoType& wolfRow = stage.edit(kv_DataFactory::Monster().Get(idOf<MonsterCID>("wolf")));
};
