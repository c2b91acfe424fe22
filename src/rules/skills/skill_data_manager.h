#pragma once

#include <map>

#include "objects/object.h"
#include "rules/skills/effect_data.h"

// The effects of one mission, by id. What it finds is good until dispose(), and null where there is nothing.
class vs_SkillDataManager final : public kv_IBase {
 public:
  // Reads the tables. It leaves out the rows of groups that the rules don't know, and those that can't be used: these
  // get a line in the log and make the answer false. All others are there either way.
  bool Init();
  void dispose() override;

  const vs_SkillEffectData* FindSkillEffect(int effectCid) const;
  const vs_StateEffectData* FindStateEffect(int effectCid) const;
  const vs_StateEffectData* FindStateEffectWithLevel(int groupCid, std::uint32_t level) const;

  static bool IsValidSkillEffectGroup(int groupCid);
  static bool IsValidStateEffectGroup(int groupCid);
  static bool CheckMonsterSkill() { return true; }  // a monster may list any skill: casting refuses an unknown one

 private:
  bool InitStateEffect();
  bool InitSkillEffect();

  std::map<int, vs_SkillEffectData> m_skillEffects;
  std::map<int, vs_StateEffectData> m_stateEffects;
};
