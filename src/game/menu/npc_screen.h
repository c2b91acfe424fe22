#pragma once

#include "objects/client_state.h"
#include "ui/screens/layer_ui.h"

class kv_FsmEntity;
class kv_Icon;
class kv_ImageLoadable;
class kv_TextLabel;
struct kv_BuildingInfoType;
struct kv_BuildingLevelInfoType;
struct kv_NPCInfoType;

// The base of the screens that an NPC keeps: stores and the guild hall. It shows the building's title and the NPC, who
// speaks. Its layout is the skin's block npc_page.
//
// All of them share one visit, which outlives them: SetInfo begins it, before or while a screen shows.
class NPC_UI : public kv_CoreLayerUI {
 public:
  enum Situation : int { GREETING = 26, CHOICE, DEAL };  // what the NPC says; the last also as a farewell

  NPC_UI();

  static const kv_BuildingLevelInfoType* BuildingLevelInfo() { return ms_BuildingLevelInfo; }  // null before any visit
  static const kv_NPCInfoType* NPCInfo() { return ms_NPCInfo; }
  static kv_FsmEntity* NPCEntity();  // null without one in the running scene, and once it has gone

  virtual void SetInfo(const kv_BuildingLevelInfoType* buildingLevelInfo);  // by the four setters, in their order
  virtual void setBuildingLevelInfo(const kv_BuildingLevelInfoType* value) { ms_BuildingLevelInfo = value; }
  virtual void setBuildingInfo(const kv_BuildingInfoType* value);
  virtual void setNPCInfo(const kv_NPCInfoType* value);
  virtual void setNPCEntity(kv_FsmEntity* value);

  void UpdateCartoonBox(int actSituationCID);  // the NPC says its line for that situation, if it has one

 protected:
  // Derived screens call these two first.
  void InitializedCall() override;
  void ActivedCall() override;

  static void endTalk(bool saysFarewell);  // when the screen closes

  void UpdateTitle();
  void UpdateNPCInfo();

  static inline auto& ms_BuildingLevelInfo = kv_ClientState<const kv_BuildingLevelInfoType*>();
  static inline auto& ms_BuildingInfo = kv_ClientState<const kv_BuildingInfoType*>();
  static inline auto& ms_NPCInfo = kv_ClientState<const kv_NPCInfoType*>();
  static kv_Weak<kv_FsmEntity>& ms_NPCEntity;

  kv_Ref<kv_Icon> m_IconTitle;
  kv_Ref<kv_TextLabel> m_LabelTitle, m_LabelCartoonBox, m_LabelNPCName;
  kv_Ref<kv_CoreControl> m_GroupCartoonBox;  // the speech bubble's corner is here
  kv_Ref<kv_ImageLoadable> m_ImgNPCPortrait;
};
