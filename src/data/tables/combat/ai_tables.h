#pragma once

#include "data/enums/character_types.h"
#include "data/enums/skill_words.h"
#include "data/record.h"
#include "data/tables/characters/act_tables.h"

// What the actors of a mission do on their own: a group of triggers, each of which looks at something and then runs an
// event function. The rules compare the numbers of these words.

// When a trigger is looked at. Always comes before the others.
KV_ENUM(EventCategoryType, Moving, Idle, Combat, Dead, Always);
KV_ENUM(EventPriorityType, None, Low, Middle, High);

KV_ENUM(CheckerType, None, HP_Rate, ZoneCounter, SectorCounter, ActorCounter, EnemyDetected = 13, FriendDetected);
KV_ENUM(CheckerTargetType, None, Self, Target, Visible);

struct kv_EventCheckerExType {  // without a kind and a target it always passes
  CheckerType m_eCheckTypeInfo;
  CheckerTargetType m_eCheckerTarget;
  EntityType m_eSubValue_EntityType;  // whom of those in sight
  ComparisonType m_eSubValue_Comparison;
  int m_nSubValue_Value = 0;
};
struct kv_EventProcExType {
  EventFuncExCID m_cidProcess;
  int m_nDelayTimeMs = 0;
};

struct kv_EventTriggerExInfoType {
  EventTriggerExCID m_cidKey;
  EventCategoryType m_eEventCategoryInfo;
  EventPriorityType m_ePriorityValue;
  int m_nCycle_TimeMs = 0;      // between two looks, at least 300
  int m_nCycle_CoolTimeMs = 0;  // after it did something, at least 1000; -1: for good
  int m_nLaunchRate = 100;      // percent
  std::string m_Name, m_Desc;
  kv_EventCheckerExType m_EventChecker;
  kv_EventProcExType m_EventProc;
};

struct kv_AIEventInfoType {
  EventTriggerExCID m_cidEventCID;
};
struct kv_AIEventGroupInfoType {
  AIEventGroupCID m_cidKey;
  kv_List<kv_AIEventInfoType, 16> m_vecEventTriggerInfo;
};

KV_ENUM(EventFuncType, None, Mission, Count, Combat, Actor);
KV_ENUM(MissionProcessType, None, SectorClear, MissionSuccess, MissionFail, SpawnLayer);
KV_ENUM(CountProcessType, None, Zone, Sector, Actor);
KV_ENUM(CountSumType, None, Increase, Decrease, Multiply, Divide, Set);
KV_ENUM(CombatProcessType, None, Skill, SkillAtOnce, Die, ChangeAlliance = 5, Move = 7, ResetCycle, Attack, Target,
        ChangeAI, Vanish);
KV_ENUM(TargetSearchType, None, Nearest, LowestHP, Strongest);
KV_ENUM(ActorProcessType, None, Situation, SpeechBubble);

struct kv_MissionProcExType {
  MissionProcessType m_eMissionProcessTypeInfo;
  int m_eSubValue_SpawnLayer = 0;
};
struct kv_CountProcExType {
  CountProcessType m_eCountProcessTypeInfo;
  CountSumType m_eSubValue_SumType;
  int m_nSubValue_Value = 0;
};
struct kv_CombatProcExType {
  CombatProcessType m_eCombatProcessTypeInfo;
  int m_nSubValue_Value = 0;  // the place of a skill, the number of a destination, ms
  AllianceType m_eSubValue_TargetAlliance;
  AIEventGroupCID m_cidSubValue_AICID;
  EntityType m_eSubValue_EntityType;  // whom to look for,
  AllyRelationType m_eSubValue_Relation;
  TargetSearchType m_eSubValue_TargetSearch;  // and which of them
};
struct kv_ActorProcExType {
  ActorProcessType m_eActorProcessTypeInfo;
  ActSituationCID m_cidSubValue_ActSituationCID;
  SpeechBubbleType m_eSubValue_SpeechBubbleType;
  int m_nSubValue_Value = 0;  // the text of a speech bubble
};

// Its kind says which of the blocks counts.
struct kv_EventFuncExInfoType {
  EventFuncExCID m_cidKey;
  EventFuncType m_eEventTypeInfo;
  kv_MissionProcExType m_MissionProc;
  kv_CountProcExType m_CountProc;
  kv_CombatProcExType m_CombatProc;
  kv_ActorProcExType m_ActorProc;
};

namespace kv_DataFactory {

const kv_Table<kv_AIEventGroupInfoType>& AIEventGroup();
const kv_Table<kv_EventTriggerExInfoType>& EventTriggerEx();
const kv_Table<kv_EventFuncExInfoType>& EventFuncEx();

}  // namespace kv_DataFactory
