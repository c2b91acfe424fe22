#pragma once

#include "data/record.h"

// What characters say, by the situation that they are in. Characters name an act, and the rows of that act its
// situations: ActCidToSituationActCidTable finds them.

KV_ENUM(ActResourceType, None, Sound);
KV_ENUM(ActFunctionType, None, All, OneAtRandom);  // which of several acts apply
KV_ENUM(SpeechBubbleType, None, Normal, Think, Shout);

struct kv_ActResourceInfoType {
  ActResourceType m_eResType;
  std::string m_Value;  // of a sound, its id
};
struct kv_ActBubbleResInfoType {
  SpeechBubbleType m_eUIType;
  int m_nTextID = 0;
};

struct kv_ActType {
  int m_nActValue = 0;
  kv_List<kv_ActResourceInfoType, 3> m_vecActResource;
  kv_List<kv_ActBubbleResInfoType, 2> m_vecActBubbleResource;
};

// Without a condition function nothing of it is ever said.
struct kv_ActConditionType {
  ActConditionFuncCID m_cidActConditionFuncCID;
  std::string m_ActConditionValue_1, m_ActConditionValue_2;
  ActFunctionType m_eActFunctionType;
  int m_nActFunctionValue = 0;
  kv_List<kv_ActType, 3> m_vecAct;
};
struct kv_ActNoneConditionType {
  int m_nActKey_nc = 0;
  kv_List<kv_ActResourceInfoType, 3> m_vecActResource_nc;
  kv_List<kv_ActBubbleResInfoType, 2> m_vecActBubbleResource_nc;
};

struct kv_ActSituationType {
  ActSituationCID m_cidActSituationCID;
  kv_ActConditionType m_ActCondition;
  kv_ActNoneConditionType m_ActNoneCondition;
};
struct kv_CharSituationActInfoType {
  CharSituationActCID m_cidKey;
  CharacterActCID m_cidCharActCID;
  kv_ActSituationType m_ActSituation;
};

// These only give names to ids.
struct kv_CharacterActInfoType {
  CharacterActCID m_cidKey;
};
struct kv_ActSituationInfoType {
  ActSituationCID m_cidKey;
};
struct kv_ActConditionInfoType {
  ActConditionFuncCID m_cidKey;
};

namespace kv_DataFactory {

const kv_Table<kv_CharSituationActInfoType>& CharSituationAct();
const kv_Table<kv_ActConditionInfoType>& ActCondition();
const kv_Table<kv_ActSituationInfoType>& ActSituationInfo();
const kv_Table<kv_CharacterActInfoType>& CharacterAct();

}  // namespace kv_DataFactory
