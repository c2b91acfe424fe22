#pragma once

#include "data/enums/world_types.h"
#include "data/record.h"

// The scenes of the story. A scene plays each time when the player comes to its place and all its conditions hold, so
// one for a single time needs a quest that ends it: Repeat_No_Quest_CID.

struct kv_StorySceneOpenType {
  StorySceneOpenType m_eType;
  std::string m_Target;  // a level, or the name of what the type says
};

struct kv_StorySceneOpenPlaceType {
  StorySceneOpenPlaceType m_eType;
  std::string m_Target;  // the name of a mission or screen
};

struct kv_StorySceneSequenceListType {
  int m_nNPC_Dialog_TID = 0;  // the key of a line, though it is called a text id; 0 is none
  std::string m_Background = "None";
};

struct kv_StorySceneInfoType {
  StorySceneCID m_cidKey;
  std::string m_Stroy_Scene_Background;
  kv_List<kv_StorySceneOpenType, 4> m_vecQualification;
  kv_StorySceneOpenPlaceType m_OpenPlace;
  kv_List<kv_StorySceneSequenceListType, 70> m_vecSequence;
};

namespace kv_DataFactory {

const kv_Table<kv_StorySceneInfoType>& StorySceneInfo();

}  // namespace kv_DataFactory
