/*
 * Decides when a guide group begins, runs it as a layer and ends it. Changes of place, of open
 * screens and of the player's data lead to UpdateInfoGroupOpen, which keeps a running group while
 * its place holds, and otherwise puts the offered ones into m_waiting. From there beginWhenFree
 * starts the one that isNext picks. While it runs, the engine passes updates, drawing and input
 * through here to the invoker. When its closing step is complete, a repeatable group ends at once;
 * another is reported to the server and ends on COMPLETE_GRUOP.
 */
#include "game/story/information_manager.h"

#include <algorithm>
#include <ranges>

#include "base/events/event_dispatcher.h"
#include "base/events/event_helper.h"
#include "data/data_factory.h"
#include "data/tables/client/guide_tables.h"
#include "engine/core_engine.h"
#include "engine/vars.h"
#include "game/story/guides/group_invoker.h"
#include "game/story/guides/group_qualification.h"
#include "game/story/guides/guide_commands.h"
#include "game/story/information_layout_screen.h"
#include "game/story/open_screens.h"
#include "game/story/portrait_manager.h"
#include "player/items/item_events.h"
#include "player/monitors.h"
#include "player/progress/information_model.h"
#include "player/progress/mission_events.h"
#include "player/progress/quest_manager.h"
#include "player/status_model.h"
#include "player/town/hometown_model.h"
#include "player/user_db.h"
#include "protocol/messages/login_messages.h"
#include "protocol/network_util.h"
#include "ui/screens/state_monitor.h"
#include "ui/ui_mgr.h"

using Manager = kv_InformationManager;
using Place = InformationGroupOpenPlaceType;
using State = kv_EInformationGroupState;

namespace {

// The fold adds one listener for each event type, so several events can share a method in one
// call.
template <auto Method, class... Types>
void hear(Manager* manager, const Types&... types) {
  (kv_UserDB::AddEventListener<Method>(types, manager), ...);
}

// Null when the table has no such group, as the callers check: onInformationCompleted also asks
// while the running group is 0.
const kv_InformationGroupInfoType* rowOf(int group) { return kv_DataFactory::InformationGroup().Get(group); }

// Looks from the last activated screen to the first and passes over windows that do not fill the
// screen: with page 10 below a popup, it gives 10.
int pageInFront() {
  for (const auto& screen : kv_UIMgr::INST->ActivatedUIs() | std::views::reverse)
    if (screen->IsFullScreen()) return screen->screenId;
  return UIFileCID::None;
}

}  // namespace

// --- For everybody ---

int Manager::RunningInfoGroup() { return INST ? INST->m_RunningInfoGroupCID : 0; }
int Manager::RunningPlace() { return INST ? INST->m_eOpenPlaceType : int(Place::None); }
bool Manager::IsRunningUI(int cidUI) { return INST && std::ranges::count(INST->m_OpenPlaceUI, cidUI) > 0; }

bool Manager::isWaitingForTouch() {
  return INST && INST->m_InfoGroupInvoker && INST->m_InfoGroupInvoker->isWaitingForTouch();
}

void Manager::ForceStopRunning() {
  if (INST) INST->EndInfoGroup();
}

// The first two conditions are asked before INST, so they also count while there is no manager.
bool Manager::isInterrupted() {
  if (kv_UIMgr::_existApplicationExit() || PortraitMgr::isPlaying()) return true;
  return INST && INST->m_InfoGroupInvoker && INST->m_InfoGroupInvoker->isInterrupted();
}

bool Manager::isTalking() {
  const auto* const layout = kv_OpenScreen<InformationLayout_UI>(UIFileCID::InformationLayout);
  return layout && layout->IsTalkLayout();
}

kv_IInformationCmd* Manager::GetInformationCmd(int eType) {
  return INST && INST->m_InfoGroupInvoker ? INST->m_InfoGroupInvoker->GetInformationCmd(eType) : nullptr;
}

// --- Its life ---

kv_InformationManager::kv_InformationManager(MakeCommand makeCommand)
    : m_EventDispatcher(kv_Make<kv_EventDispatcher>()),
      m_InfoGroupInvoker(
          kv_Make<InformationGroupInvoker>(*m_EventDispatcher, makeCommand ? makeCommand : kv_MakeInformationCmd)) {
  // A newer manager takes this place from an older one, which is why dispose clears INST only when
  // it is still its own.
  INST = this;
  using Fishing = kv_EventType_Fishing;
  using Hometown = kv_EventType_Hometown;
  using Information = kv_EventType_Information;
  using Metropolis = kv_EventType_Metropolis;
  using Mission = kv_EventType_Mission;
  using Quest = kv_EventType_Quest;
  using Status = kv_EventType_UserStatus;
  // The place is a template argument, so one method serves all beginnings, and all endings with
  // None.
  hear<&Manager::onPlace<Place::Hometown_Start>>(this, Hometown::BEGIN_HOMETOWN);
  hear<&Manager::onPlace<Place::MestroPolis_Start>>(this, Metropolis::BEGIN_METROPOLIS);
  hear<&Manager::onPlace<Place::Mission_Start>>(this, Mission::BEGIN_MISSION);
  hear<&Manager::onPlace<Place::Fishing_Start>>(this, Fishing::ENTER_FISHING);
  hear<&Manager::onPlace<Place::None>>(this, Hometown::END_HOMETOWN, Metropolis::END_METROPOLIS, Mission::END_MISSION,
                                       Fishing::EXIT_FISHING);
  hear<&Manager::onScreenActivated>(this, kv_EventType_UIEventMonitor::UI_ACTIVATE);
  hear<&Manager::onScreenDeactivated>(this, kv_EventType_UIEventMonitor::UI_DEACTIVATE);
  hear<&Manager::onInformationCompleted>(this, Information::COMPLETE_INFORMATION);
  hear<&Manager::onGroupCompleted>(this, Information::COMPLETE_GRUOP);
  hear<&Manager::onStatesReset>(this, Information::INIT_INFORMATION_GROUP);
  hear<&Manager::onTrigger>(this, Information::TRIGGER);
  // These go through onChange, which puts the check off; the events above are handled at once.
  hear<&Manager::onChange>(this, Hometown::BEGIN_HOMETOWN_LOGINBONUS_WEBVIEW, kv_EventType_Item::UPDATE_WAREHOUSE,
                           Status::HOMETOWN_LEVEL, Status::LEVEL_UP, Status::STATUS_PSERVER, Quest::START_QUEST,
                           Quest::COMPLETE_QUEST);
}

kv_InformationManager::~kv_InformationManager() = default;

void Manager::dispose() {
  // A second call would find the invoker gone, which EndInfoGroup needs.
  if (IsGone()) return;
  EndInfoGroup();
  if (INST == this) INST = nullptr;
  // The invoker was given a reference to the dispatcher, so it goes first.
  kv_SafeDispose(std::exchange(m_InfoGroupInvoker, nullptr).get());
  kv_SafeDispose(std::exchange(m_EventDispatcher, nullptr).get());
  kv_CoreScene::dispose();
}

// --- Where the player is ---

void Manager::onScreenActivated(const kv_Ref<kv_CoreLayerUI>&, int id) {
  // In a table row None means that no screen is needed, so it is never kept as an open one.
  if (id == UIFileCID::None) return;
  m_OpenPlaceUI.push_back(id);
  UpdateInfoGroupOpen();
}

void Manager::onScreenDeactivated(const kv_Ref<kv_CoreLayerUI>&, int id) {
  // The closing of one screen can also reveal others that are no longer active. A running guide
  // that needed one of them is stopped by the update.
  if (forgetClosedScreens(m_OpenPlaceUI, id)) UpdateInfoGroupOpen();
}

// Both halves must hold, and None lifts its half. A row with Mission_Start and screen 40 needs the
// mission to run and 40 to be open; with None and 40, the screen alone is enough.
bool Manager::CheckValidPlace(int group) {
  const auto* const row = rowOf(group);
  if (!row) return false;
  const kv_InformationGroupOpenPlaceType& place = row->m_OpenPlace;
  return (place.m_eOpenPlaceType == Place::None || place.m_eOpenPlaceType == RunningPlace()) &&
         (place.m_cidOpenPlaceUI == UIFileCID::None || IsRunningUI(place.m_cidOpenPlaceUI));
}

// --- Its beginning ---

// Somebody else who hears of it may open a window, such as the reward of a quest, and that comes first.
void Manager::onChange() {
  qd_EventHelper::DispatchEvent(0, {this, [this] { UpdateInfoGroupOpen(); }});
}

// The trigger is empty except when onTrigger calls, so a group that waits for a name is offered
// only by that event.
void Manager::UpdateInfoGroupOpen(const std::string& trigger) {
  if (kv_Vars::Disabled_Information || !kv_EngineINST) return;
  // The number is copied because EndInfoGroup sets the member to 0. A group still open then goes
  // back to E_NONE, and the table is gone through again for the new place.
  if (const int running = m_RunningInfoGroupCID) {
    if (CheckValidPlace(running)) return;
    EndInfoGroup();
    kv_InformationModel& model = kv_UserDB::InformationModel();
    if (model.CheckGroupState(running, State::E_OPEN)) model.UpdateInfoGroupState(running, State::E_NONE);
  }
  // The insertion comes last, so that only offered groups get in. One that waits already keeps its
  // first page and trigger, and no second wait is started for it.
  for (const kv_InformationGroupInfoType& group : kv_DataFactory::InformationGroup())
    if (m_RunningInfoGroupCID == 0 && isOffered(group, trigger) && m_waiting.try_emplace(&group, pageInFront()).second)
      beginWhenFree(group, trigger);
}

bool Manager::isOffered(const kv_InformationGroupInfoType& group, const std::string& trigger) {
  return !kv_Vars::Disabled_Information && CheckOpenQualificationForGroup(group, trigger) &&
         CheckValidPlace(group.m_cidKey);
}

// One that is not offered any more waits no longer.
void Manager::beginWhenFree(const kv_InformationGroupInfoType& group, const std::string& trigger) {
  // The trigger is copied, as the wait can outlast the caller's string.
  const auto isDecided = [&group, trigger] { return isNext(group) || !isOffered(group, trigger); };
  const auto decide = [this, &group, trigger] {
    // Taken out in either case, so that a later update can let the group wait again. The wait also
    // ends when the offer lapses, hence the second question before it begins.
    m_waiting.erase(&group);
    if (isOffered(group, trigger)) BeginInfoGroup(group.m_cidKey);
  };
  kv_UIMgr::INST->when(isDecided, {this, decide});
}

// Each begins where it was asked for, or in the place itself: on no page that has opened since.
bool Manager::isNext(const kv_InformationGroupInfoType& group) {
  if (!INST || RunningInfoGroup() != 0) return false;
  // Asked for on page 10, a group is held back while page 30 lies in front, unless its row names
  // 30. It may go on when 10 is back or no page is left.
  const auto mayBegin = [page = pageInFront()](const auto& waiting) {
    const auto& [row, asks] = waiting;
    const bool isThere = page == UIFileCID::None || page == asks || page == row->m_OpenPlace.m_cidOpenPlaceUI;
    return isThere && isTownFree(*row);
  };
  // One that is held back does not block those behind it: if the first of three may not begin and
  // the others may, only the second is next.
  const auto first = std::ranges::find_if(INST->m_waiting, mayBegin);
  return first != INST->m_waiting.end() && first->first == &group;
}

// One that was stopped midway begins anew.
void Manager::BeginInfoGroup(int group) {
  kv_InformationModel& model = kv_UserDB::InformationModel();
  // Set before the states change, so that whoever reacts to them already finds this group running
  // and begins no other.
  m_RunningInfoGroupCID = group;
  model.UpdateInfoGroupState(group, State::E_NONE);
  model.UpdateInfoGroupState(group, State::E_OPEN);
  std::vector<int> steps;
  model.GetInformationList(group, steps);
  m_InfoGroupInvoker->BeginGroupInvoker(steps);
  // Entered last, when the invoker has its steps for the first update.
  kv_EngineINST->Enter(this);
}

// --- Its end ---

void Manager::EndInfoGroup() {
  // Also called when no guide runs, as by dispose. It leaves the group's state in the model alone;
  // callers that want another state set it themselves.
  m_InfoGroupInvoker->EndGroupInvoker();
  m_RunningInfoGroupCID = 0;
  // completeForThisRun reads the running group only when it is called, so a report left under way
  // could complete the next guide.
  m_report.clear();
  if (kv_EngineINST) kv_EngineINST->Leave(this);
}

void Manager::onInformationCompleted() {
  const int running = m_RunningInfoGroupCID;
  const auto* const group = rowOf(running);
  if (!CheckCloseQualificaitionForGroup(group)) return;
  // A repeatable group is not reported and returns to E_NONE. Any other stays the running one
  // until onGroupCompleted ends it.
  if (!group->m_Open_RepeatCheck) return reportSeen();
  EndInfoGroup();
  kv_UserDB::InformationModel().UpdateInfoGroupState(running, State::E_NONE);
}

// Called for each completed step, but only the one named by m_cidCloseQualification closes the
// group. For an open group it also releases a locked input, even when the answer is false.
bool Manager::CheckCloseQualificaitionForGroup(const kv_InformationGroupInfoType* group) const {
  const kv_InformationModel& model = kv_UserDB::InformationModel();
  if (!group || !model.CheckGroupState(group->m_cidKey, State::E_OPEN)) return false;
  if (kv_EngineINST->IsLock_Input()) kv_EngineINST->OnUnLock_Input();
  return model.CheckInformationState(group->m_cidCloseQualification, kv_EInformationState::E_COMPLETE);
}

void Manager::reportSeen() {
  const bool isSent =
      kv_NetworkUtil::PhysicalSocket().Send(CPacket_INFORMATION_COMPLETE_REQ{.m_GroupCID = m_RunningInfoGroupCID});
  // A later step can bring a second report. If that one cannot be sent, the first still decides;
  // with none under way, the group is completed here, or it would stay open.
  if (isSent) m_report.begin();
  else if (!m_report.isUnderWay()) completeForThisRun();
}

// The server will offer the guide again at the next login.
void Manager::completeForThisRun() {
  kv_UserDB::InformationModel().UpdateInfoGroupState(m_RunningInfoGroupCID, State::E_COMPLETE);
}

// After a new login nothing would complete the guide that runs.
void Manager::onStatesReset() {
  if (!kv_UserDB::InformationModel().CheckGroupState(m_RunningInfoGroupCID, State::E_OPEN)) EndInfoGroup();
  UpdateInfoGroupOpen();
}

void Manager::onGroupCompleted(int group) {
  // The event may be about another group, and then the running one goes on.
  if (group == m_RunningInfoGroupCID) EndInfoGroup();
  UpdateInfoGroupOpen();
}

// --- As a layer ---

bool Manager::wantsAnswer() const { return m_InfoGroupInvoker->wantsAnswer() && !isInterrupted(); }

void Manager::InUpdate(double elapsed) {
  if (!kv_EngineINST->IsLock_Render()) m_InfoGroupInvoker->Update(elapsed);  // a loading screen would hide its steps
}

void Manager::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  m_InfoGroupInvoker->Render(renderer, args);
}

int Manager::OnMouseEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice& device) {
  if (isInterrupted()) return kv_ReturnCodeType::S_OK_CONTINUE;  // by what lies below
  return m_InfoGroupInvoker->OnMouseEventProc(mouse, touch, device);
}
