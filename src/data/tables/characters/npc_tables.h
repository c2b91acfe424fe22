#pragma once

#include "data/enums/world_types.h"
#include "data/record.h"
#include "data/tables/shared_records.h"

// Who lives in the towns, and what they say and offer to a player who talks to them.

KV_ENUM(NPCType, None, Story, Merchant, Resident, Guest);
KV_ENUM(PortraitEmotionType, None, Normal, Smile, Angry, Sad, Surprised);

struct kv_NPCInfoType {
  NPCCID m_cidKey;
  NPCType m_eNPC_Type;
  int m_nNPC_MoveSpeed = 1;
  std::string m_NPC_Resource;
  std::string m_NPC_Portrait = "None";      // for dialogues, with an emotion
  std::string m_NPC_Portrait_Img = "None";  // for screens
  bool m_NPC_Portrait_Img_Corner = false;
  CharacterActCID m_cidActCID;
  kv_SimpleTextInfoType m_Text_Info;
  kv_ClassEquipResourceType m_EquipResource;
};

struct kv_PortraitListType {
  NPCCID m_cidPortrait_NPC;
  MonsterCID m_cidPortrait_MONSTER;
  PortraitEmotionType m_ePortrait_Emotion;
  bool m_Shadow_Filter = false;
};

// One line. Scenes and interactions put lines together.
struct kv_NPCDialogInfoType {
  int m_cidKey = 0;
  NPCCID m_cidNPC;  // who speaks
  std::string m_Comment;
  int m_nText_TID = 0;
  kv_List<kv_PortraitListType, 3> m_vecPortrait;  // on the right, on the left, in the middle
};

// A target is the name of what the type says; for the two levels and a building level it is a number.
KV_ENUM(InteractionOpenType, None, Interaction = 2, Quest, Level, HometownLevel, Building, Item, Mission, Achievement);
struct kv_InteractionOpenType {
  InteractionOpenType m_eType;
  std::string m_Target;
};
struct kv_InteractionCloseType {
  InteractionCloseType m_eType;
  std::string m_Target;
};
struct kv_InteractionSequenceListType {
  int m_nNPC_Dialog_TID = 0;  // the key of a line, though it is called a text id; 0 is none
};
struct kv_InteractionNextActionType {
  kv_SkippedCell m_Comment;
  InteractionNextActionType m_eType;
  std::string m_Target;
  int m_nNumber = 0;
};

// Of what an NPC could offer, the highest rank comes first, and then the lowest key.
struct kv_NPCInteractionInfoType {
  NpcInterractionCID m_cidKey;
  NPCCID m_cidNPC;
  int m_nInitiative_Rank = 0;
  InteractionMarkType m_eInteraction_Icon;
  bool m_Interaction_Repeat = false;
  kv_List<kv_InteractionOpenType, 4> m_vecQualification;
  kv_InteractionCloseType m_CloseType;
  kv_List<kv_InteractionSequenceListType, 50> m_vecSequence;
  kv_InteractionNextActionType m_NextAction;
};

namespace kv_DataFactory {

const kv_Table<kv_NPCInfoType>& NPC();
const kv_Table<kv_NPCDialogInfoType>& NpcDialogInfo();
const kv_Table<kv_NPCInteractionInfoType>& NpcInterractiveInfo();

}  // namespace kv_DataFactory
