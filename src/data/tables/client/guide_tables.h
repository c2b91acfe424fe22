#pragma once

#include "data/enums/screen_ids.h"
#include "data/enums/screen_types.h"
#include "data/record.h"

// Guides. A group is one of them and its informations are the steps, each of which runs up to eight commands: the
// highest priority first, and of several steps that are ready the one with the lowest id. Delays are in ms.

KV_ENUM(InformationOpenSituationType, None, Hometown, Metropolis = 3, Mission, ScreenOn, ScreenOff, Combat, Combo,
        QuestDone, QuestOpen, Interaction, Warehouse, Button, Death, Information, Enter = 17, Teleport, Trigger);
KV_ENUM(InformationCloseSituationType, None, Touch, TouchObject = 3, Next, MovieEnd, AtOnce);
KV_ENUM(InformationHAlignmentType, None, Left, Center, Right);
KV_ENUM(InformationVAlignmentType, None, Top, Middle, Bottom);
KV_ENUM(InformationArrowType, None, World, Screen);
KV_ENUM(InformationArrowDirectionType, None, Turn270, Turn90, Turn0, Turn180, Turn315, Turn225, Turn45, Turn135);

struct kv_InformationGroupOpenType {
  InformationGroupOpenType m_eOpenType;
  std::string m_OpenValue;
};
struct kv_InformationGroupOpenPlaceType {
  InformationGroupOpenPlaceType m_eOpenPlaceType;
  UIFileCID m_cidOpenPlaceUI;  // the screen that must be open there; None: any, or none
};
struct kv_InformationGroupRewardItemType {};
struct kv_InformationGroupRewardType {
  int m_nBrem = 0, m_nCash = 0;
  kv_List<kv_InformationGroupRewardItemType, 4> m_vecItem;
};
struct kv_InformationGroupInfoType {
  InformationGroupCID m_cidKey;
  InformationCID m_cidCloseQualification;  // the step that completes the guide
  bool m_Open_RepeatCheck = false;
  kv_List<kv_InformationGroupOpenType, 4> m_vecOpenQualification;
  kv_InformationGroupOpenPlaceType m_OpenPlace;
  kv_InformationGroupRewardType m_Reward;
};

// A command whose activation is None leaves running what an earlier step kept on; Off ends it.
struct kv_InformationLayoutType {
  InformationActivateType m_eActivate;
  int m_nPriority = 0, m_nDelayms = 0;
  InformationLayoutType m_eLayoutType;
  std::string m_LayoutValue01, m_LayoutValue02, m_LayoutValue03;  // the title's text id, then what the layout shows
  std::string m_LayoutValue04, m_LayoutValue05, m_LayoutValue06;
  InformationHAlignmentType m_eScreen_HAlignment;
  InformationVAlignmentType m_eScreen_VAlignment;
  int m_nScreen_OffsetX = 0, m_nScreen_OffsetY = 0;
};
struct kv_InformationArrowType {
  InformationActivateType m_eActivate;
  int m_nPriority = 0, m_nDelayms = 0;
  InformationArrowType m_eArrowType;
  InformationArrowDirectionType m_eDirectionType;
  InformationHAlignmentType m_eScreen_HAlignment;
  InformationVAlignmentType m_eScreen_VAlignment;
  int m_nScreen_OffsetX = 0, m_nScreen_OffsetY = 0;  // in the world, the arrow's place
};
struct kv_InformationScreenBlackSwitchType {
  InformationActivateType m_eActivate;
  int m_nPriority = 0, m_nDelayms = 0;
  int m_eScreenType = 0;  // the brightness that is left, in percent
};
struct kv_InformationCommandType {
  InformationActivateType m_eActivate;
  int m_nPriority = 0, m_nDelayms = 0;
  std::string m_Value01, m_Value02, m_Value03;  // whatever the command needs
};
using kv_InformationSpotlightObjectType = kv_InformationCommandType;
using kv_InformationPauseSwitchType = kv_InformationCommandType;
using kv_InformationScrollMoveType = kv_InformationCommandType;
using kv_InformationPlayMovieType = kv_InformationCommandType;
using kv_InformationDisabledUIType = kv_InformationCommandType;

struct kv_InformationOpenSituationType {
  InformationOpenSituationType m_eOpen_Type;
  std::string m_Open_Value1, m_Open_Value2, m_Open_Value3;
  kv_InformationSpotlightObjectType m_SpotlightObject;
  kv_InformationLayoutType m_Layout;
  kv_InformationArrowType m_Arrow;
  kv_InformationPauseSwitchType m_PauseSwitch;
  kv_InformationScreenBlackSwitchType m_ScreenBlackSwitch;
  kv_InformationScrollMoveType m_ScrollMove;
  kv_InformationPlayMovieType m_PlayMovie;
  kv_InformationDisabledUIType m_DisabledUI;
};
struct kv_InformationCloseSituationType {
  InformationCloseSituationType m_eClose_Type;
  int m_nDelayms = 0;
};
struct kv_InformationInfoType {
  InformationCID m_cidKey;
  InformationGroupCID m_cidGroup;
  kv_InformationOpenSituationType m_OpenSituation;
  kv_InformationCloseSituationType m_CloseSituation;
};

namespace kv_DataFactory {

const kv_Table<kv_InformationGroupInfoType>& InformationGroup();
const kv_Table<kv_InformationInfoType>& Information();

}  // namespace kv_DataFactory
