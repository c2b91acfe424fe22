/*
 * Leads a guide through its steps as a state machine that Update advances. Callbacks of the
 * monitor reserve steps or report what closes one; while m_current.row is null, Update takes the
 * next from the reserve. A command's state goes from SHOWN to PROCESSED when it is counted, to
 * COMPLETED after the step's delay, and to CLOSING when the step may end; once all marked ones
 * answer READY_TO_CLOSE, the step is closed. Commands are made once per type and used again by
 * every step, and those that are kept on stay in m_vecRunningCmd between steps.
 */
#include "game/story/guides/group_invoker.h"

#include <algorithm>
#include <ranges>

#include "base/events/event_schedule.h"
#include "engine/mouse.h"
#include "game/story/guides/commands/spotlight.h"
#include "game/story/guides/information_helper.h"
#include "game/story/guides/situation_monitor.h"
#include "player/progress/information_model.h"
#include "player/user_db.h"
#include "ui/ui_mgr.h"

using Closing = InformationCloseSituationType;
using CmdState = kv_EInformationCmdState;
using CmdType = kv_EInformationCmdType;
using Code = kv_ReturnCodeType;
using Event = kv_EventType_Information;
using Invoker = InformationGroupInvoker;
using Opening = InformationOpenSituationType;
using State = kv_EInformationState;

namespace {

// In seconds, as are the durations below.
constexpr double NOTICE_INTERVAL = 0.2;

bool comesWithWindow(const kv_InformationOpenSituationType& situation) {
  return situation.m_eOpen_Type == Opening::ScreenOn || situation.m_eOpen_Type == Opening::Button;
}

const kv_CoreLayerUI* inFront() {
  const auto& screens = kv_UIMgr::INST->ActivatedUIs();
  return screens.empty() ? nullptr : screens.back().get();
}

// Game time may stand still through the pause command; a schedule that went by it would then hold
// up the guide.
kv_Ref<kv_EventSchedule> inRealTime(kv_Ref<kv_EventSchedule> schedule) {
  schedule->SetUseRealTick(true);
  return schedule;
}

}  // namespace

InformationGroupInvoker::InformationGroupInvoker(kv_EventDispatcher& guideEvents,
                                                 kv_InformationManager::MakeCommand makeCommand) {
  for (int type = CmdType::NONE + 1; type < CmdType::END; ++type)
    m_cmdFactory[std::size_t(type)] = makeCommand(type, guideEvents);
}

InformationGroupInvoker::~InformationGroupInvoker() = default;

void Invoker::dispose() {
  // Must come first: m_vecRunningCmd holds bare pointers to the commands that m_cmdFactory owns,
  // and End is called through them.
  EndGroupInvoker();
  for (auto& cmd : m_cmdFactory) kv_SafeDispose(std::exchange(cmd, nullptr).get());
  kv_IBase::dispose();
}

kv_IInformationCmd* Invoker::GetInformationCmd(int eType) const {
  return eType > CmdType::NONE && eType < CmdType::END ? m_cmdFactory[std::size_t(eType)].get() : nullptr;
}

// --- The group ---

void Invoker::BeginGroupInvoker(const std::vector<int>& infoList) {
  m_arInfoList = infoList;
  // The running group is looked up here, so the manager has to have set it before this call.
  const auto* const group = kv_DataFactory::InformationGroup().Get(kv_InformationManager::RunningInfoGroup());
  speakOver(group ? kv_UIMgr::INST->ckey_find(group->m_OpenPlace.m_cidOpenPlaceUI) : nullptr);
  m_monitor = kv_Make<SituationMonitor>(
      infoList,
      [this](int eType, std::string_view name, int sector) {
        reserve(
            [&](const auto& step) { return qd_InformationHelper::CheckInformationOpen(step, eType, name, sector); });
      },
      [this](int eCloseType) { onClose(eCloseType); });
  // Situations that hold already bring no event any more, so they are looked for once at the
  // start.
  reserve(qd_InformationHelper::CheckInformationOpen_ByDetecting);
}

void Invoker::EndGroupInvoker() {
  // The monitor goes first, so that its callbacks cannot reserve or close anything while the rest
  // is cleared.
  kv_SafeDispose(std::exchange(m_monitor, nullptr).get());
  m_arInfoList.clear();
  m_reservedInfo.clear();
  forget(m_pScheduleValidInfo);
  forget(m_pScheduleComplete);
  m_current = {};
  ClearInformationCmd();
}

// --- Steps that wait ---

void Invoker::reserve(const std::function<bool(const kv_InformationOpenSituationType&)>& opens) {
  for (const int step : m_arInfoList) {
    const auto* const row = kv_DataFactory::Information().Get(step);
    // A step is reserved once, and only while its state is E_NONE: one that is open or complete
    // does not come again, however often its situation does.
    if (row && !m_reservedInfo.contains(step) &&
        kv_UserDB::InformationModel().CheckInformationState(step, State::E_NONE) && opens(row->m_OpenSituation))
      AddReservedInfo(step);
  }
}

void Invoker::AddReservedInfo(int step) {
  m_reservedInfo.insert(step);
  // One timer serves all reserved steps. It exists just as long as the set has entries.
  if (!m_pScheduleValidInfo)
    m_pScheduleValidInfo =
        inRealTime(kv_EventScheduleMgr::INST->RegistInterval(NOTICE_INTERVAL, {this, [this] { noticeReserved(); }}));
}

int Invoker::PopReservedInfo() {
  if (m_reservedInfo.empty()) return 0;
  // The set is sorted, so with 7 and 12 reserved this gives 7 and keeps the timer; the next call
  // gives 12 and removes it.
  const int step = *m_reservedInfo.begin();
  m_reservedInfo.erase(step);
  if (m_reservedInfo.empty()) forget(m_pScheduleValidInfo);
  return step;
}

void Invoker::noticeReserved() const {
  // Backwards, so that the lowest id, which is the next to be shown, is announced last.
  for (const int step : m_reservedInfo | std::views::reverse)
    kv_UserDB::InformationModel().DispatchEventWith(Event::FOUND_VALID_INFORMATION, step);
}

// --- The start of a step ---

void Invoker::DoNextInformation() {
  // Asked before the step is taken out, so it stays reserved until the window in front has been
  // answered.
  if (kv_InformationManager::isInterrupted()) return;
  const int step = PopReservedInfo();
  if (step == 0) return;
  kv_UserDB::InformationModel().UpdateInformationState(step, State::E_OPEN, State::E_NONE);
  m_current = {.row = kv_DataFactory::Information().Get(step)};
  kv_SecondTap::noteDeed(true);
  // Windows that are open by now belong to the situation and do not interrupt the step later.
  speakOver(inFront());
  ExecuteCommands();
}

void Invoker::ExecuteCommands() {
  const kv_InformationOpenSituationType& situation = m_current.row->m_OpenSituation;
  for (int type = CmdType::NONE + 1; type < CmdType::END; ++type) {
    const qd_InformationHelper::CmdOrder order = qd_InformationHelper::GetCmdOrder(situation, type);
    const bool isOff = order.eActivate == InformationActivateType::Off;
    const bool starts =
        order.eActivate == InformationActivateType::Once || order.eActivate == InformationActivateType::Keep_On;
    // A type with any other activation is left alone, so a command kept on by an earlier step runs
    // on unchanged.
    if (starts || isOff) m_cmdFactory[std::size_t(type)]->SetActivation(order.eActivate);
    if (!starts || !qd_InformationHelper::IsValidCmd(situation, type)) continue;
    // Levels are sorted from the highest priority down: with types 2 and 5 at priority 3 and type
    // 1 at priority 1, the first level is {2, 5} and the second {1}.
    m_current.levels[order.nPriority].push_back(type);
    ++m_current.commands;
  }
  // With no command to wait for, Update would never get to close the step.
  if (m_current.commands == 0) CloseInformation();
  else DoNextPriorityCmd();
}

void Invoker::DoNextPriorityCmd() {
  if (m_current.levels.empty()) {
    if (m_current.row->m_CloseSituation.m_eClose_Type == Closing::AtOnce)
      kv_UserDB::InformationModel().DispatchEventWith(Event::VERIFIED_NOTCHECK);
    return;
  }
  // A copy, because a command that cannot begin is erased from its level in onProcessed, which may
  // drop the level and call this method again from within the loop.
  const std::vector<int> types = m_current.levels.begin()->second;
  for (const int type : types | std::views::reverse) {
    if (!m_current.row) return;  // a command has ended the guide
    Cmd& cmd = *m_cmdFactory[std::size_t(type)];
    cmd.InitCmd(m_current.row->m_cidKey);
    if (cmd.DelayMS() <= 0) {
      startCommand(cmd);
      continue;
    }
    const auto start = [this, &cmd] {
      m_mapReserveCmd.erase(cmd.CmdType());
      startCommand(cmd);
    };
    // Until the delay is over the type stays in its level, so the next level waits for it too. A
    // delay of 1500 ms is registered as 1.5 s.
    m_mapReserveCmd[type] =
        inRealTime(kv_EventScheduleMgr::INST->RegistDuration(cmd.DelayMS() / 1000.0, {this, start}));
  }
}

void Invoker::startCommand(Cmd& cmd) {
  if (cmd.Begin()) {
    // A command kept on from an earlier step is in the list already. A second entry would have it
    // updated and drawn twice.
    if (!isRunning(cmd)) m_vecRunningCmd.push_back(&cmd);
    return;
  }
  // One that cannot begin is ended and counted as processed, or its level would never become
  // empty.
  cmd.End();
  std::erase(m_vecRunningCmd, &cmd);
  onProcessed(cmd.CmdType());
}

// It is shown, or cannot be. The next level waits for all of its own.
void Invoker::onProcessed(int eCmdType) {
  ++m_current.processed;
  const auto level = m_current.levels.begin();
  if (level == m_current.levels.end()) return;
  std::erase(level->second, eCmdType);
  // From {2, 5} the first to be shown leaves one type, and nothing starts; the second empties the
  // level, and the next one begins.
  if (!level->second.empty()) return;
  m_current.levels.erase(level);
  DoNextPriorityCmd();
}

// --- Windows ---

void Invoker::speakOver(const kv_CoreLayerUI* window) {
  m_windows.clear();
  const auto& screens = kv_UIMgr::INST->ActivatedUIs();
  const auto last = std::ranges::find(screens, window, &kv_Ref<kv_CoreLayerUI>::get);
  if (last == screens.end()) return;
  // The list runs from back to front: with A, B and C open and B given, A and B are entered, while
  // C may still interrupt.
  for (auto screen = screens.begin(); screen <= last; ++screen) m_windows.insert((*screen)->GetID());
}

// By what lies before the control that it lights. Without one in view, by a window that has come by itself: neither
// with the step nor with one before.
bool Invoker::isInterrupted() const {
  if (!kv_UIMgr::INST->isCovered()) return false;
  const auto* const next =
      m_reservedInfo.empty() ? nullptr : kv_DataFactory::Information().Get(*m_reservedInfo.begin());
  const auto* const step = m_current.row ? m_current.row : next;
  const auto* const lit =
      step ? kv_InformationCmd_SpotlightObject::screenOf(step->m_OpenSituation.m_SpotlightObject) : nullptr;
  // If the lit control's screen is open, only what lies over that screen matters, even when other
  // windows want an answer.
  if (lit && kv_UIMgr::INST->IsExistActivated(lit->GetID())) return kv_UIMgr::INST->isCovered(lit);
  // The window is what brings this step about, so it must not hold it back.
  if (!m_current.row && step && comesWithWindow(step->m_OpenSituation)) return false;
  return std::ranges::any_of(kv_UIMgr::INST->ActivatedUIs(), [this](const auto& screen) {
    return screen->wantsAnswer() && !m_windows.contains(screen->GetID());
  });
}

// --- Its end ---

void Invoker::Update(double elapsed) {
  int ready = 0;
  eachRunning([&](Cmd& cmd) {
    const int state = cmd.Update(elapsed);
    ready += state == CmdState::READY_TO_CLOSE;
    if (state != CmdState::SHOWN) return;
    // Moved on at once, so that the same command is not counted again in the next frame.
    cmd.SetCmdState(CmdState::PROCESSED);
    if (m_current.row) onProcessed(cmd.CmdType());
  });
  // One stage a frame, in this order: while the delay is still running the branches for closing
  // are not reached, so a cause that has come early waits in mayClose.
  if (!m_current.row) DoNextInformation();
  else if (!m_current.isComplete && m_current.processed == m_current.commands) awaitCompletion();
  else if (m_current.closing > 0 && m_current.closing == ready) CloseInformation();
  else if (m_current.mayClose && m_current.levels.empty()) SetClosingMarkerOnCmd();
}

void Invoker::awaitCompletion() {
  // Update comes here in every frame until the delay has passed; a second timer must not be
  // started.
  if (m_pScheduleComplete) return;
  const double delay = m_current.row->m_CloseSituation.m_nDelayms / 1000.0;
  m_pScheduleComplete =
      inRealTime(kv_EventScheduleMgr::INST->RegistDuration(delay, {this, [this] { SetCompleteMarkerOnCmd(); }}));
}

void Invoker::SetCompleteMarkerOnCmd() {
  m_pScheduleComplete = nullptr;
  m_current.isComplete = true;
  eachRunning([](Cmd& cmd) {
    // From here on a spotlight accepts presses. Commands in any other state are left as they are.
    if (cmd.GetCmdState() == CmdState::PROCESSED) cmd.SetCmdState(CmdState::COMPLETED);
  });
}

// The end of a movie comes only once, so it counts also while other commands are still to be shown.
void Invoker::onClose(int eCloseType) {
  if (!m_current.row || (!m_current.levels.empty() && eCloseType != Closing::MovieEnd)) return;
  const bool isTouch = eCloseType == Closing::Touch;
  const bool isMeant = qd_InformationHelper::CheckInformationClose(m_current.row->m_CloseSituation, eCloseType);
  if (!isMeant && !(isTouch && closesOnAnyTouch())) return;
  // A touch works now or not at all: before the commands are COMPLETED it marks none of them and
  // is forgotten. Other causes are remembered, and Update tries again until they take effect.
  if (isTouch) SetClosingMarkerOnCmd();
  else m_current.mayClose = true;
}

// The player is not to be locked in by a step that waits for something that cannot come.
bool Invoker::closesOnAnyTouch() const {
  const auto works = [this](int type) {
    const Cmd& cmd = *m_cmdFactory[std::size_t(type)];
    // A command whose target is lost does not count as working, though it still runs. So a step
    // that waits for a tap on a lit button goes on by any touch once the button has disappeared.
    return isRunning(cmd) && !cmd.hasLostTarget();
  };
  switch (m_current.row->m_CloseSituation.m_eClose_Type) {
    case Closing::TouchObject:
      return !works(CmdType::SPOTLIGHT_OBJECT);
    case Closing::MovieEnd:
      return !works(CmdType::MOVIE);
    case Closing::Next:
      // Needs the black screen and no lit control; with a working spotlight only its own way on
      // remains.
      return works(CmdType::SCREEN_BLACK_SWITCH) && !works(CmdType::SPOTLIGHT_OBJECT);
    case Closing::AtOnce:
      return false;
    default:
      return true;
  }
}

void Invoker::SetClosingMarkerOnCmd() {
  if (m_current.closing > 0) return;
  bool areAllKept = true;
  eachRunning([&](Cmd& cmd) {
    if (cmd.IsKeepCmd()) return;
    areAllKept = false;
    if (cmd.GetCmdState() != CmdState::COMPLETED) return;
    ++m_current.closing;
    cmd.SetCmdState(CmdState::CLOSING);
  });
  // Also true if nothing runs. The count in closing stays 0 then, which Update does not take for
  // an end, so the step is closed here.
  if (areAllKept) CloseInformation();
}

void Invoker::CloseInformation() {
  const int step = m_current.row->m_cidKey;
  const bool hasLed = m_current.row->m_CloseSituation.m_eClose_Type == Closing::TouchObject;
  if (hasLed) speakOver(inFront());  // the window that the lit control has opened
  // Emptied before the commands end, so that whatever their End sets off finds no current step.
  // The id was copied for the same reason.
  m_current = {};
  forget(m_pScheduleComplete);
  RemoveCompleteCommand();
  kv_UserDB::InformationModel().UpdateInformationState(step, State::E_COMPLETE, State::E_OPEN);
}

// --- Running commands ---

// Those that run now, also if commands come and go meanwhile.
template <class Visit>
void Invoker::eachRunning(Visit visit) {
  // A visit may start or end commands and so change the list. The copy keeps the loop valid, and
  // isRunning leaves out those that an earlier visit has ended. It fits, as each type is in the
  // list at most once.
  std::array<Cmd*, CMD_TYPES> running{};
  std::ranges::copy(m_vecRunningCmd, running.begin());
  for (Cmd* const cmd : running)
    if (cmd && isRunning(*cmd)) visit(*cmd);
}

bool Invoker::isRunning(const Cmd& cmd) const { return std::ranges::count(m_vecRunningCmd, &cmd) > 0; }

// What is kept on counts as shown in full, also if its step closed ahead of its delay.
void Invoker::RemoveCompleteCommand() {
  const auto running = m_vecRunningCmd;
  // The last to start is the first to end. The loop runs over a copy because entries are erased on
  // the way.
  for (Cmd* const cmd : running | std::views::reverse) {
    if (cmd->IsKeepCmd()) {
      cmd->SetCmdState(CmdState::COMPLETED);
      continue;
    }
    cmd->End();
    std::erase(m_vecRunningCmd, cmd);
  }
}

void Invoker::ClearInformationCmd() {
  // Delayed starts go before the running commands, so none begins afterwards. Here those that are
  // kept on end as well.
  for (auto& [type, start] : std::exchange(m_mapReserveCmd, {})) forget(start);
  for (Cmd* const cmd : std::exchange(m_vecRunningCmd, {})) cmd->End();
}

void Invoker::forget(kv_Ref<kv_EventSchedule>& schedule) {
  if (schedule && kv_EventScheduleMgr::INST) kv_EventScheduleMgr::INST->Remove(schedule);
  schedule = nullptr;
}

// --- What the layer gets ---

// The first command that takes the event decides, and any of those that do may end its way.
int Invoker::OnMouseEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice& device) {
  int taken = Code::E_FAILED_CONTINUE, refused = Code::E_FAILED_CONTINUE;
  eachRunning([&](Cmd& cmd) {
    const int answer = cmd.OnMouseEventProc(mouse, touch, device);
    if (Code::FAILED(answer)) {
      if (Code::BREAK(answer)) refused = Code::E_FAILED_BREAK;
    } else if (Code::FAILED(taken) || Code::BREAK(answer)) {
      taken = Code::BREAK(answer) ? int(Code::S_OK_BREAK) : answer;
    }
  });
  if (Code::SUCCESSED(taken)) return taken;
  // Sent also when a command has refused the press, or a step whose lit control is lost could not
  // be left by a touch elsewhere.
  if (m_current.row && mouse.IsKeyDownOnce(kv_MouseType::LBUTTON))
    kv_UserDB::InformationModel().DispatchEventWith(Event::TOUCH_ANYWHERE);
  // With no step open or reserved, a refusal by a command that was kept on does not block the
  // player.
  return wantsAnswer() ? refused : int(Code::E_FAILED_CONTINUE);
}

void Invoker::Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  eachRunning([&](Cmd& cmd) { cmd.Render(renderer, args); });
}
