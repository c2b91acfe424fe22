#pragma once

#include <vector>

#include "objects/blocks.h"

class Actor_CoreEntity;
class kv_ActorEntity;
struct SkillUse;

// What a skill shows on its caster besides the animation: the effects of its phases, and where it will strike. Those
// that repeat go on until end().
class SkillShow {
 public:
  void play(Actor_CoreEntity& caster, int skillCid, int phase);  // a VSkillVeffType
  void markRange(Actor_CoreEntity& caster, const SkillUse& use);
  void end();

  // The screen shakes, for the local player and its friend it may darken behind a cut-in. A SkillDisplayEffectTimeType.
  static void playOnScreen(Actor_CoreEntity& caster, int skillCid, int moment);
  // On somebody whom it reaches: what the groups of its effects look and sound like.
  static void playOnTarget(kv_ActorEntity& target, int skillCid, bool isCondition);

 private:
  std::vector<int, kv_Blocks::Allocator<int>> m_repeating;  // ids of the effect manager
};
