/*
 * Opens one screen either as the brief before a mission or as the pause during it; m_isPause says
 * which. A Begin notice goes through onNotice, openLater and open to activate(false), a menu call
 * through ActiveMissionBrief to activate(true). The confirm button waits for BEGIN_MISSION, which
 * may come before or after the brief opens, and confirm then asks the server to start. If the
 * pause is open when the brief falls due, m_isBriefDue puts it off until the pause has closed.
 */
#include "game/battle/hud/mission_brief_screen.h"

#include "base/time/time_helper.h"
#include "data/constants/const_tids.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/world/mission_tables.h"
#include "data/text_l10n.h"
#include "game/battle/hud/mission_start.h"
#include "game/battle/step_mission_play.h"
#include "game/places/mission_requests.h"
#include "game/places/step_core_running.h"
#include "game/scenes/panel.h"
#include "player/progress/mission_events.h"
#include "player/user_db.h"
#include "resource/resource_factory.h"
#include "rules/missions/mission_texts.h"
#include "ui/ui_mgr.h"

using Event = kv_EventType_Mission;
using qd_UIDataSettingHelper::localText;
using qd_UIDataSettingHelper::SetEnableUI;
using T = kv_ConstTIDs;

namespace {

// How long confirm waits after a start request before it sends another, if no answer has closed
// the brief.
constexpr int ANSWER_MS = 5000;

const kv_MissionExInfoType* runningMission() {
  const Step_CoreRunning* const place = Step_CoreRunning::running();
  return place ? place->DoingMissionInfo() : nullptr;
}

int questionOf(const kv_MissionExInfoType& mission) {
  if (mission.m_eMultiPlay == MissionPlayType::Single) return T::MISSIONBRIEF_RETIRE_02;
  return mission.m_eMultiPlay == MissionPlayType::Multi ? T::MISSIONBRIEF_RETIRE_03 : 0;
}

}  // namespace

void MissionBrief_UI::ActiveMissionBrief(bool bGiveUpMission) {
  auto* const brief = kv_WakeScreen<MissionBrief_UI>(UIFileCID::MissionBrief);
  if (brief && !kv_UIMgr::INST->ckey_isActivated(UIFileCID::MissionBrief)) brief->activate(bGiveUpMission);
}

MissionBrief_UI::MissionBrief_UI() {
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { goBack(); }}));
}

void MissionBrief_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  modeless = false;
  bind("label_condition_desc", m_clear);
  bind("label_condition_fail_desc", m_fail);
  bind("label_hint", m_hint);
  bind("icon_npc", m_npc);
  bind("group_pause_mission", m_pauseGroup);
  bind("btn_confirm", m_confirm);
  onClick("btn_confirm", [this] { confirm(); });
  onClick("btn_resume", [this] { resume(); });
  onClick("btn_stop_mission", [this] { askToStop(); });
  kv_UserDB::AddEventListener<&MissionBrief_UI::onNotice>(Event::EVENTNOTIFY, this);
  kv_UserDB::AddEventListener<&MissionBrief_UI::onMissionLoaded>(Event::BEGIN_MISSION, this);
  kv_UserDB::AddEventListener<&MissionBrief_UI::onStarted>(Event::START_MISSION, this);
}

// --- The mission ---

void MissionBrief_UI::InitMissionBrief(int cidMission) {
  // Noted even if the table has no such mission, as confirm sends this id; the labels then stay as
  // they were.
  m_cidMission = cidMission;
  const kv_MissionExInfoType* const mission = kv_DataFactory::MissionEx().Get(cidMission);
  if (!mission) return;
  m_clear->setText(kv_MissionHelper::GetMission_Format_PreText(*mission, true));
  m_fail->setText(kv_MissionHelper::GetMission_Format_PreText(*mission, false));
  m_npc->index = mission->m_Desc.m_nRelated_NPCIcon;
  m_hint->setText(localText(mission->m_Desc.m_nHint_TID));
  kv_UIMgr::INST->ckey_active(UIFileCID::MissionDoingInfo);
}

void MissionBrief_UI::onNotice(int mission, int type, int, int) {
  // End stays noted until another notice comes, and activate opens nothing meanwhile, neither
  // brief nor pause.
  m_eMissionEvtNotify = type;
  if (type == MissionNotifyType::End) kv_UIMgr::INST->ckey_deActive(UIFileCID::MissionBrief);
  const Step_CoreRunning* const place = Step_CoreRunning::running();
  if (type != MissionNotifyType::Begin || (place && place->RunningOnTester())) return;
  m_cidMission = mission;
  openLater();
}

void MissionBrief_UI::onMissionLoaded() {
  m_bLoadedMission = true;
  // A brief already open gets its button here; one that opens later reads m_bLoadedMission in
  // open. The pause must not get it.
  if (kv_UIMgr::INST->ckey_isActivated(UIFileCID::MissionBrief) && !m_isPause) SetEnableUI(m_confirm.get(), true);
}

void MissionBrief_UI::onStarted() { kv_ShowMissionStart(); }

// --- Opening and closing ---

// Once everything that was asked for before has loaded. Two that wait would hold each other up for ever.
void MissionBrief_UI::openLater() {
  if (std::exchange(m_isAwaitingLoads, true)) return;
  kv_ResourceFactory::ReserveEvent({this, [this] {
                                      // Cleared before the test, or the openLater below would
                                      // return at once and the brief would never come.
                                      m_isAwaitingLoads = false;
                                      if (kv_ResourceFactory::IsEmpty()) open();
                                      else openLater();
                                    }});
}

void MissionBrief_UI::open() {
  if (kv_UIMgr::INST->ckey_isActivated(UIFileCID::MissionBrief)) {
    m_isBriefDue = m_isPause;  // or nobody could start the mission
    return;
  }
  InitMissionBrief(m_cidMission);
  activate(false);
  // Comes after activate, which enables the button for a brief: it is taken back if the mission
  // has not loaded yet.
  SetEnableUI(m_confirm.get(), m_bLoadedMission);
  // A fresh brief takes its first tap at once, even within the wait left by an earlier request.
  m_nextStartTick = 0;
}

void MissionBrief_UI::activate(bool asPause) {
  const Step_MissionPlay* const run = Step_MissionPlay::running();
  if (m_eMissionEvtNotify == MissionNotifyType::End || (run && run->hasEnded())) return;
  m_isPause = asPause;
  SetEnableUI(m_confirm.get(), !asPause);
  SetEnableUI(m_pauseGroup.get(), asPause);
  kv_UIMgr::INST->ckey_active(UIFileCID::MissionBrief);
  const kv_MissionExInfoType* const mission = runningMission();
  if (asPause && mission && mission->m_eMultiPlay == MissionPlayType::Single)
    qd_TimeHelper::PauseTick(qd_TimeHelper::Key_MissionBrief);
  m_eMissionEvtNotify = 0;
}

void MissionBrief_UI::DeActivatingCall() {
  m_question.close();                        // also one that has only just opened
  if (!m_isPause) m_bLoadedMission = false;  // the brief may come only after the pause
  // Done on every close, for brief and pause alike, so the clock runs on however the pause was
  // left.
  qd_TimeHelper::ResumeTick(qd_TimeHelper::Key_MissionBrief);
  kv_CoreLayerUI::DeActivatingCall();
}

void MissionBrief_UI::DeActivedCall() {
  kv_CoreLayerUI::DeActivedCall();
  // Cleared as it is read, so one postponed brief opens once. It goes through openLater, since new
  // loads may have been asked for meanwhile.
  if (std::exchange(m_isBriefDue, false)) openLater();
}

// --- What the player does ---

void MissionBrief_UI::goBack() {
  // On a brief whose confirm button is hidden, the back key does nothing.
  if (m_isPause) resume();
  else if (m_confirm->visible()) confirm();
}

// The answer closes it. Should that never come, the player may try again.
void MissionBrief_UI::confirm() {
  const std::int64_t now = qd_TimeHelper::GetRealTickCount();
  // A tap at tick 20000 sets the limit to 25000; taps before that are dropped, later ones send
  // again.
  if (now < m_nextStartTick) return;
  m_nextStartTick = now + ANSWER_MS;
  kv_MissionHelper::Send_StartMission(std::uint32_t(m_cidMission));
  qd_TimeHelper::ResetPauseTick();
}

void MissionBrief_UI::resume() { kv_UIMgr::INST->ckey_deActive(UIFileCID::MissionBrief); }

void MissionBrief_UI::askToStop() {
  const kv_MissionExInfoType* const mission = runningMission();
  if (!mission || m_question.isOpen()) return;
  m_question = {};
  // The mission's id is captured now, so the answer gives up the one that was asked about, even if
  // another runs by then.
  m_question.watch(kv_PopupManager::INST->PopupCommonDialog_Style_1(
      localText(T::MISSIONBRIEF_RETIRE_01), localText(questionOf(*mission)), localText(T::CONFIRM_OK),
      m_question.closing({this, [this, cid = int(mission->m_cidKey)] { giveUp(cid); }}), localText(T::CONFIRM_CANCEL),
      m_question.closing(), {.options = kv_PopupManager::E_OPT_SHOW_TITLE}));
}

void MissionBrief_UI::giveUp(int mission) {
  qd_TimeHelper::ResumeTick(qd_TimeHelper::Key_MissionBrief);
  // The panel closes only if the request reports success; otherwise it stays open for another try.
  if (kv_MissionHelper::Send_MISSION_RETIRE_REQ(mission, MissionEndReasonType::PCGiveUp)) resume();
}
