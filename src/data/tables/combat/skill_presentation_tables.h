#pragma once

#include "data/enums/character_types.h"
#include "data/enums/skill_words.h"
#include "data/record.h"

// How skills and states look and sound. Resource keys are those of kv_VcommonEffectTable; 0 plays nothing.

struct kv_VSkillVeff {
  VSkillVeffType m_eVeffType;
  int m_nResourceKey = 0;
  DepthType m_eDepthType = DepthType::front;
  bool m_Repeat = false;
};

// Shakes the screen, or darkens it behind a picture of the caster.
struct kv_VskillDisplayEffectType {
  SkillDisplayEffectType m_eDisplayEffectType;
  SkillDisplayEffectTimeType m_eDisplayEffectTimeType;
  int m_nMale_CutInCID = 0, m_nFemale_CutInCID = 0;  // resource keys
  double m_fDisplayDarkness_Value = 0;               // the opacity of the black
  double m_fPower_X = 0, m_fPower_Y = 0, m_fTime = 0;
  int m_nRepeatNum = 0;
};

struct kv_VskillInfoType {
  SkillCID m_cidKey;
  int m_nSkill_Icon = 0;  // a passive skill has that of a state
  int m_nSynergyCondition_Icon = 0;
  std::string m_Casting_Begin_Animation = "None", m_Casting_Animation = "None", m_Launch_Animation = "None",
              m_Cancel_Animation = "None", m_End_Animation = "None";
  int m_nRangeEffect = 0;
  bool m_CastingGauge = true;
  std::string m_TotemModel = "None";  // for a friend's skill, who performs it
  kv_List<kv_VSkillVeff, 5> m_vecSkill_Veff;
  kv_List<kv_VskillDisplayEffectType, 2> m_vecVdisplayEffect;
};

struct kv_VSkillEffectVeff {
  int m_nResourceKey = 0;
  int m_nSoundKey = 0;
};
struct kv_VskillEffectGroupInfoType {
  SkillEffectGroupCID m_cidKey;
  kv_List<kv_VSkillEffectVeff, 3> m_vecSkillEffectVeff;
};

struct kv_VStateAnimationType {
  std::string m_AnimationRes = "None";
  bool m_Repeat = false;
  VPhysicsCID m_cidVPhysicsCID;
};
struct kv_VStateEffectVeff {
  int m_nResourceKey = 0;
};
struct kv_VstateEffectGroupInfoType {
  StateEffectGroupCID m_cidKey;
  int m_nIcon = 0;
  kv_List<kv_VStateAnimationType, 3> m_vecStateAnimation;
  kv_List<kv_VStateEffectVeff, 8> m_vecStateEffect_Veff;
};

struct kv_VPhysicsInfoType {
  VPhysicsCID m_cidKey;
};

namespace kv_DataFactory {

const kv_Table<kv_VskillInfoType>& VskillInfo();
const kv_Table<kv_VskillEffectGroupInfoType>& VskillEffectGroupInfo();
const kv_Table<kv_VstateEffectGroupInfoType>& VstateEffectGroupInfo();
const kv_Table<kv_VPhysicsInfoType>& VPhysicsInfo();

}  // namespace kv_DataFactory
