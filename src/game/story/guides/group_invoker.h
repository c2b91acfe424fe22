#pragma once

#include <array>
#include <functional>
#include <map>
#include <set>
#include <string_view>
#include <vector>

#include "game/story/guides/information_cmd.h"
#include "game/story/information_manager.h"

class kv_EventSchedule;
class SituationMonitor;
class kv_CoreLayerUI;

// Runs the steps of the guide that has begun, one at a time. A step whose situation comes is reserved, and the lowest
// id is shown first. Its commands start by their priorities, a level after the other; when all are shown and its delay
// has passed, whatever closes it may come.
//
// No step keeps the player for good: where what it waits for cannot come, any touch goes on.
class InformationGroupInvoker final : public kv_IBase {
 public:
  InformationGroupInvoker(kv_EventDispatcher& guideEvents, kv_InformationManager::MakeCommand makeCommand);
  void dispose() override;

  void BeginGroupInvoker(const std::vector<int>& infoList);
  void EndGroupInvoker();  // everything that is shown or waits goes
  kv_IInformationCmd* GetInformationCmd(int eType) const;
  // Between two steps the player may have to do something before the next one comes, whatever has been kept on.
  bool wantsAnswer() const { return m_current.row || !m_reservedInfo.empty(); }
  bool isInterrupted() const;  // by a window that is answered before the step, or the next one, goes on
  bool isWaitingForTouch() const { return m_current.row && m_current.isComplete && closesOnAnyTouch(); }

  int OnMouseEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice& device);
  void Update(double elapsed);
  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args);

 private:
  ~InformationGroupInvoker() override;
  using Cmd = kv_InformationCmdBase;
  static constexpr int CMD_TYPES = kv_EInformationCmdType::END;

  // --- Steps that wait ---

  void speakOver(const kv_CoreLayerUI* window);  // and over what lies below it; null: over none
  void reserve(const std::function<bool(const kv_InformationOpenSituationType&)>& opens);
  void AddReservedInfo(int step);
  int PopReservedInfo();  // 0: none
  void noticeReserved() const;

  // --- The current step ---

  void DoNextInformation();
  void ExecuteCommands();
  void DoNextPriorityCmd();
  void startCommand(Cmd& cmd);
  void onProcessed(int eCmdType);
  void awaitCompletion();
  void SetCompleteMarkerOnCmd();
  void onClose(int eCloseType);
  bool closesOnAnyTouch() const;
  void SetClosingMarkerOnCmd();
  void CloseInformation();

  // --- Running commands ---

  template <class Visit>
  void eachRunning(Visit visit);
  bool isRunning(const Cmd& cmd) const;
  void RemoveCompleteCommand();
  void ClearInformationCmd();
  static void forget(kv_Ref<kv_EventSchedule>& schedule);

  std::array<kv_Ref<Cmd>, CMD_TYPES> m_cmdFactory;          // by type; the first place is empty
  std::vector<Cmd*> m_vecRunningCmd;                        // in the order in which they started
  std::map<int, kv_Ref<kv_EventSchedule>> m_mapReserveCmd;  // starts that are delayed, by type

  std::vector<int> m_arInfoList;
  std::set<std::uint32_t> m_windows;  // over which the guide speaks, by their layers' ids
  std::set<int> m_reservedInfo;
  kv_Ref<kv_EventSchedule> m_pScheduleValidInfo;
  kv_Ref<SituationMonitor> m_monitor;

  struct Current {
    const kv_InformationInfoType* row = nullptr;
    std::map<int, std::vector<int>, std::greater<>> levels;  // types that are not shown yet, by priority
    int commands = 0, processed = 0, closing = 0;
    bool isComplete = false;  // its delay has passed
    bool mayClose = false;    // what closes it has come
  };
  Current m_current;
  kv_Ref<kv_EventSchedule> m_pScheduleComplete;
};
