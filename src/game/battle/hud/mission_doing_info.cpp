/*
 * Shows the goal and its count in two labels that join into one line. InitMissionInfo writes the
 * state at count 0, when the screen gets ready or on a Begin notice; later notices lead through
 * showCount to the progress. Both split the mission's text and leave the placing to show.
 */
#include "game/battle/hud/mission_doing_info.h"

#include "base/align_type.h"
#include "base/text/string_helper.h"
#include "data/data_factory.h"
#include "data/tables/world/mission_tables.h"
#include "game/places/step_core_running.h"
#include "player/progress/mission_events.h"
#include "player/user_db.h"
#include "rules/missions/mission_texts.h"
#include "ui/text/text_format.h"

namespace {

constexpr std::size_t LONGEST = 16;  // units of the first label

bool isCounted(const kv_MissionExInfoType& mission) {
  const int type = mission.m_Control.m_eClear_Type;
  return type == MissionClearType::TargetKill || type == MissionClearType::ZoneCounter;
}

// The count begins at the last bracket, if there is a goal before it.
std::size_t goalLength(std::string_view text) {
  // In "Kill wolves (0/10)" the bracket is at 12, so the goal takes 12 bytes and "(0/10)" is the
  // rest. With no bracket, or only one at 0 as in "(3/5)", the whole text is the goal.
  const std::size_t bracket = text.rfind('(');
  return bracket == 0 || bracket == std::string_view::npos ? text.size() : bracket;
}

}  // namespace

MissionDoingInfo_UI::MissionDoingInfo_UI() { belongToPlace(); }

bool MissionDoingInfo_UI::IsTimerTypeMission(const kv_MissionExInfoType& mission) {
  return mission.m_Control.m_eClear_Type == MissionClearType::TimerWin ||
         mission.m_Control.m_eFail_Type == MissionFailType::TimeLose;
}

void MissionDoingInfo_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  bind("label_mission", m_goal);
  bind("label_mission_cnt", m_count);
  m_goal->setTextHAlign(kv_TextAlignType::LEFT);
  m_count->setTextHAlign(kv_TextAlignType::LEFT);
  SetInputEnable(false);
  FindCustomId_Safety("group_mission").SetInputEnable(false);
  kv_UserDB::AddEventListener<&MissionDoingInfo_UI::onNotice>(kv_EventType_Mission::EVENTNOTIFY, this);
  const Step_CoreRunning* const place = Step_CoreRunning::running();
  // The Begin notice may have passed before this screen listened, so a mission already under way
  // is shown at once.
  if (place && place->DoingMissionInfo()) InitMissionInfo(*place->DoingMissionInfo());
}

void MissionDoingInfo_UI::InitMissionInfo(const kv_MissionExInfoType& mission) {
  const std::string text = kv_MissionHelper::GetMission_Format_InClearText(mission, 0);
  // Only a counted mission is split, so a bracket in another's text stays in the goal.
  const std::string_view all = text, goal = all.substr(0, isCounted(mission) ? goalLength(all) : all.size());
  const std::string_view first = qd_StringHelper::unitSubstr(goal, 0, LONGEST);
  const bool isLong = first.size() < goal.size();  // then the count waits for the first progress
  // A goal of 20 units puts 16 in the first label and 4 in the second; one of 12 leaves the second
  // for "(0/10)".
  show(first, isLong ? goal.substr(first.size()) : all.substr(goal.size()));
}

void MissionDoingInfo_UI::onNotice(int missionCid, int type, int first, int second) {
  const kv_MissionExInfoType* const mission = kv_DataFactory::MissionEx().Get(missionCid);
  if (!mission) return;
  const kv_MissionClearControlType& rules = mission->m_Control;
  if (type == MissionNotifyType::Begin) InitMissionInfo(*mission);
  if (type == MissionNotifyType::TargetKill && rules.m_eClear_Type == MissionClearType::TargetKill &&
      first == rules.m_cidClear_TargetCID)
    showCount(*mission, second);
  // Here first is what is left: with a target of 10 and 3 left, 7 is shown. A kill notice has the
  // target's id in first and the count in second.
  if (type == MissionNotifyType::StageObject && rules.m_eClear_Type == MissionClearType::ZoneCounter)
    showCount(*mission, rules.m_nClear_TargetValue - first);
}

void MissionDoingInfo_UI::showCount(const kv_MissionExInfoType& mission, int count) {
  const std::string text = kv_MissionHelper::GetMission_Format_InClearText(mission, count);
  const std::size_t length = goalLength(text);
  show(std::string_view(text).substr(0, length), std::string_view(text).substr(length));
}

// Both read on as one line.
void MissionDoingInfo_UI::show(std::string_view goal, std::string_view rest) {
  m_goal->setText(goal);
  m_count->setText(rest);
  // Done after the goal's text is set, since the place depends on its new width.
  m_count->setLocal_x(m_goal->local_x() + int(m_goal->Field().textWidth()));
}
