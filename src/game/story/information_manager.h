#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/events/pending_request.h"
#include "data/enums/screen_types.h"
#include "game/scenes/core_scene.h"

class InformationGroupInvoker;
class kv_CoreLayerUI;
class kv_EventDispatcher;
class kv_IInformationCmd;
class kv_InformationCmdBase;
struct kv_InformationGroupInfoType;

// The guides that explain the game. In the tables a guide is a *group* and its steps are *informations*. The manager
// follows where the player is, begins a guide when its conditions hold, runs it above the interface, and tells the
// server when the player has seen it. One runs at a time, and its layer is on the stack only meanwhile.
//
// Whoever wants a guide to open gives it a condition of the type Trigger, and raises
// kv_EventType_Information::TRIGGER with its name.
class kv_InformationManager final : public kv_CoreScene {
 public:
  static inline kv_InformationManager* INST = nullptr;

  // --- For everybody, also while there is no manager ---

  static int RunningInfoGroup();       // 0: no guide runs
  static int RunningPlace();           // an InformationGroupOpenPlaceType
  static bool IsRunningUI(int cidUI);  // it has opened, and not closed since
  static bool isWaitingForTouch();     // a tap anywhere goes on to the next step
  static void ForceStopRunning();      // the guide may begin again later, from its first step
  // A scene, the end of the game or a window has come over the guide, and is answered or heard out first.
  static bool isInterrupted();
  static bool isTalking();                                  // a guide speaks, and the back key does nothing else
  static kv_IInformationCmd* GetInformationCmd(int eType);  // the one of that type; null when there is none

  // ---

  using MakeCommand = kv_Ref<kv_InformationCmdBase> (*)(int eType, kv_EventDispatcher& guideEvents);
  explicit kv_InformationManager(MakeCommand makeCommand = nullptr);  // null: the game's own commands
  void dispose() override;

  int EPriority() const override { return kv_EScenePriority::HIGH + 5000; }
  bool IsSkipNextRendering() const override { return false; }
  bool wantsAnswer() const override;
  int OnMouseEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice& device) override;

 private:
  ~kv_InformationManager() override;
  void InUpdate(double elapsed) override;
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;

  template <int Place>
  void onPlace() {
    m_eOpenPlaceType = Place;
    UpdateInfoGroupOpen();
  }
  void onScreenActivated(const kv_Ref<kv_CoreLayerUI>& screen, int id);
  void onScreenDeactivated(const kv_Ref<kv_CoreLayerUI>& screen, int id);
  void onStatesReset();
  void onChange();
  void onTrigger(const std::string& name) { UpdateInfoGroupOpen(name); }
  void onInformationCompleted();
  void onGroupCompleted(int group);

  void UpdateInfoGroupOpen(const std::string& trigger = {});
  static bool isOffered(const kv_InformationGroupInfoType& group, const std::string& trigger);
  static bool CheckValidPlace(int group);
  void beginWhenFree(const kv_InformationGroupInfoType& group, const std::string& trigger);
  static bool isNext(const kv_InformationGroupInfoType& group);  // the first in the table that nothing holds back
  void BeginInfoGroup(int group);
  void EndInfoGroup();
  bool CheckCloseQualificaitionForGroup(const kv_InformationGroupInfoType* group) const;
  void reportSeen();
  void completeForThisRun();

  int m_RunningInfoGroupCID = 0, m_eOpenPlaceType = InformationGroupOpenPlaceType::None;
  kv_PendingRequest m_report{[this] { completeForThisRun(); }};  // that the running guide has been seen
  // Guides, until nothing lies in front, in the order of the table; with the page that did when they were asked for.
  std::map<const kv_InformationGroupInfoType*, int> m_waiting;
  std::vector<int> m_OpenPlaceUI;
  kv_Ref<kv_EventDispatcher> m_EventDispatcher;  // the guides' own
  kv_Ref<InformationGroupInvoker> m_InfoGroupInvoker;
};
