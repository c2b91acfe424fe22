/*
 * Gives rule tests a world of actors held in memory: Arena creates them, numbers them and hands
 * them out by id, and a Fighter answers from plain fields that a test sets directly or through the
 * interface. Several answers are derived from those fields at the moment of asking, so a changed
 * field counts from the next call on.
 */
#pragma once

#include <deque>

#include "rules/sample_rules.h"
#include "world/actors/core_actor.h"
#include "world/actors/model_time_container.h"

// An actor as the virtual server has them: no model, no scene. All that it answers can be set.
struct Fighter final : kv_ICoreActor {
  int VitalTag() const override { return vitalTag; }
  std::uint32_t ID() const override { return id; }
  int CID() const override { return cid; }
  int EType() const override { return type; }
  int Alliance() const override { return alliance; }
  void setAlliance(int value) override { alliance = value; }
  const kv_Vector3D& CurPos() const override { return position; }
  std::uint32_t CollisionRadius() const override { return radius; }
  void setCollisionRadius(std::uint32_t value) override { radius = value; }
  kv_Parameter& Stats() override { return stats; }
  bool IsAlive() const override { return vitalTag == kv_VitalType::CREATE; }
  bool isServerActor() const override { return true; }
  bool isTargetable() const override { return targetable; }

  fsm_IEntity& asFsmEntity() override { throw std::logic_error("it has no states"); }
  // 0 means no target, which is unambiguous because Arena's ids start at 1.
  std::uint32_t GetLockOnTarget() const override { return lockOn ? lockOn->ID() : 0; }
  kv_ICoreActor* GetLockOnTargetObject() const override { return lockOn; }
  bool IsInCombat() const override { return inCombat; }
  bool isCasting() const override { return casting; }
  std::optional<kv_SkillChain> skillChain() const override { return chain; }
  bool IsEnableUseSkill(int) const override { return isReady; }
  bool CheckEnemy(const kv_ICoreActor&) const override { return false; }
  bool IsPreemptiveDash(int) const override { return false; }
  // A fighter carries at most one state, so setting another replaces it. Without one, both
  // questions are answered with false.
  bool IsExistStateEffectGroup(int group) const override { return state && state->m_cidGroup == group; }
  bool IsExistStateEffect(int effect) const override { return state && state->m_cidKey == effect; }
  kv_Territory territory() const override { return kv_Territory::of(radius); }
  kv_ModelTimeContainer& ModelTimeContainer() override { return times; }

  std::uint32_t id = 0, radius = 0;
  int cid = 0, type = EntityType::USER, alliance = AllianceType::PC, vitalTag = kv_VitalType::CREATE;
  kv_Vector3D position;
  bool targetable = true, inCombat = false, casting = false, isReady = true;
  kv_ICoreActor* lockOn = nullptr;
  const kv_StateEffectInfoType* state = nullptr;
  std::optional<kv_SkillChain> chain;
  kv_Parameter stats{kv_ALL_STAT_SLOTS};
  // Is handed the fighter itself while that is still being built; it stands last so that the other
  // fields are ready by then.
  kv_ModelTimeContainer times{*this};
};

// A registry on the sample's tables. Ids count from 1.
struct Arena : SampleRules, kv_IEntityFactory {
  Fighter& addHero(kv_Vector3D position = {}, std::uint32_t radius = 0) {
    // A deque does not move its elements when it grows at the end, so the returned references and
    // the pointers in entities stay valid as more are added.
    Fighter& fighter = fighters.emplace_back();
    entities.push_back(&fighter);
    fighter.id = std::uint32_t(entities.size()), fighter.position = position, fighter.radius = radius;
    return fighter;
  }
  Fighter& addWolf(kv_Vector3D position = {}, std::uint32_t radius = 0) {
    Fighter& wolf = addHero(position, radius);
    wolf.type = EntityType::MONSTER, wolf.cid = id<MonsterCID>("wolf"), wolf.alliance = AllianceType::Red;
    return wolf;
  }

  bool ForEach_All(const Visitor& visit) override {
    // Stops at the first visit that returns false and then returns false itself; with nobody there
    // it returns true.
    return std::ranges::all_of(entities, [&](kv_IEntity* entity) { return visit(*entity); });
  }
  bool ForEach_Viewport(const Visitor&) override { return false; }
  // For uid 0 the unsigned subtraction wraps to 4294967295, which is past the end, so the answer
  // is null.
  kv_IEntity* Get(std::uint32_t uid) const override { return uid - 1 < entities.size() ? entities[uid - 1] : nullptr; }

  std::deque<Fighter> fighters;
  std::vector<kv_IEntity*> entities;
};
