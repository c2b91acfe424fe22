/*
 * Acts on the server's messages about the end of a mission. A success starts the finish report and
 * ends the run, and the later finish answer settles that report, records the win and enters the
 * results with the reward. A failure or a granted retreat ends the run and goes straight to the
 * fail scene. Answers about reward lines and room members are passed to the item page if it is
 * open. The scene may be gone by the time a message arrives, so the handlers look up what is
 * running before they use it.
 */
#include "game/results/result_hooks.h"

#include "data/enums/screen_ids.h"
#include "data/enums/world_types.h"
#include "engine/core_engine.h"
#include "game/actors/players/multiplayer/partner_stat_storage.h"
#include "game/actors/players/net_user.h"
#include "game/battle/step_mission_play.h"
#include "game/places/mission_requests.h"
#include "game/results/finish_report.h"
#include "game/results/pages/result_pages.h"
#include "game/results/step_mission_result_fail.h"
#include "game/results/step_mission_result_success.h"
#include "game/scenes/popup_helper.h"
#include "game/town/way_home.h"
#include "player/fellows/fellow_model.h"
#include "player/progress/mission_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/fellow_messages.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/messages/room_messages.h"
#include "ui/ui_mgr.h"
#include "vserver/virtual_server.h"
#include "world/entities/entity_factory.h"

namespace SOCKET_MISSION_RESULT {
namespace {

// --- The end of a run ---

// Also for whoever gives up while the others fight on.
void endRun(Step_MissionPlay& mission) {
  mission.OnMissionEnd(true);
  const auto isUser = [](kv_CoreEntity& entity) { return dynamic_cast<Net_User*>(&entity) != nullptr; };
  // The reference cast would throw on any other type, so it relies on isUser having picked the
  // entities.
  for (const auto& user : mission.EntityFactory()->Find_All(isUser)) dynamic_cast<Net_User&>(*user).OnMissionEnd();
}

void Recv_MISSION_STATE_NOTIFY(const CPacket_MISSION_STATE_NOTIFY& notice) {
  // The model takes the new state before any check, so it is up to date even when no mission scene
  // is running.
  kv_UserDB::MissionModel().UpdateDoingState(notice.m_scurrentState);
  const int state = notice.m_scurrentState;
  Step_MissionPlay* const mission = Step_MissionPlay::running();
  if (!mission || mission->hasEnded() || (state != MissionStateType::Success && state != MissionStateType::Fail))
    return;
  // A success enters no scene here. The results wait for the finish answer, which onFinished
  // handles.
  if (state == MissionStateType::Success) FinishReport::begin(*mission);
  endRun(*mission);
  if (state == MissionStateType::Fail) Step_MissionResult_Fail::begin(*mission);
}

void Recv_MISSION_RETIRE(const CPacket_MISSION_RETIRE_RES& answer) {
  const GamePlace* const place = GamePlace::running();
  if (!place) return goHome(answer.m_sErrorCode);
  if (place->kind() == GamePlace::METROPOLIS)  // its portal home has left nothing of it to stay in
    return answer.m_sErrorCode == 0 ? goHome(0) : leadHome(answer.m_sErrorCode, true);
  Step_MissionPlay* const mission = Step_MissionPlay::running();
  if (!mission || mission->hasEnded()) return;  // the others may have won it meanwhile
  // Nothing has been ended up to here, so after a refusal the run simply goes on.
  if (PopupHelper::refused(answer.m_sErrorCode)) return;
  endRun(*mission);
  Step_MissionResult_Fail::begin(*mission);
}

// --- The reward ---

template <class Answer>
void onFinished(const Answer& answer) {
  // Done ahead of every return, so the way out is cleared for an error or an unexpected answer
  // too.
  kv_MissionHelper::wayOut().clear();
  // If settle yields no mission, the answer is ignored, whatever its error code.
  const std::optional<int> mission = FinishReport::settle();
  if (!mission) return;
  const Step_MissionPlay* const scene = Step_MissionPlay::running();
  if (answer.m_sErrorCode != 0) {
    if (scene) leadHome(answer.m_sErrorCode, scene->isRunOpen());
    return;
  }
  // Recorded before the scene is checked, so the win counts even if the player is no longer in the
  // mission.
  kv_UserDB::MissionModel().RecvMissionSuccess(*mission);
  if (!scene) return;
  if (!scene->GetMultiMode()) vs_VirtualServer::INST().DestoryMission();  // or a new connection would report it again
  // The clear time is raised to at least 0 before it becomes unsigned; -1 would otherwise turn
  // into 4294967295 seconds.
  const auto results = kv_Make<Step_MissionResult_Success>(*mission, answer.m_RewardInfo.m_sTimeAttackRank,
                                                           std::uint32_t(std::max(answer.m_nClearTimeSec, 0)));
  // Keep this order: the results wake their pages on entering, and the reward is meant for those
  // pages.
  kv_EngineINST->Enter(results);
  results->RecvMissionReward(answer);
}

void Recv_FINISH_MISSION_SINGLE(const CPacket_FINISH_MISSION_SINGLE_RES& answer) { onFinished(answer); }
void Recv_FINISH_MISSION_V3(const CPacket_FINISH_MISSION_V3_RES& answer) { onFinished(answer); }

void Recv_MISSION_REWARD_UNLOCK_SLOT(const CPacket_MISSION_REWARD_UNLOCK_SLOT_RES& answer) {
  // Once the results are gone there is no page to update, and only a possible error is left to
  // tell.
  if (!Step_MissionResult_Success::onStack()) return void(PopupHelper::refused(answer.m_sErrorCode));
  const auto& complete = answer.m_CompleteGoodsVec;
  if (auto* const page = kv_OpenScreen<ItemResultPage>(UIFileCID::RewardResult_Item))
    page->RecvUnlockReward(answer.m_sErrorCode, answer.m_sSlotGroup, complete.empty() ? nullptr : &complete.front());
}

// Mostly ahead of the answer, when there are no results yet.
void Recv_FELLOW_REWARD(const CPacket_FELLOW_REWARD_NOTIFY& notice) {
  for (const CFellowRewardData& reward : notice.m_FellowRewardDataVec) {
    // The new level is in the model before the stat storage hears that the fellow has grown.
    kv_UserDB::FellowModel().setLevel(reward);
    kv_SwitchingFellowStatStorage::INST().onFellowGrown(reward.m_FellowUID);
  }
}

void Recv_MISSION_ROOM_MEMBER_LIST(const CPacket_MISSION_ROOM_MEMBER_LIST_RES& answer) {
  if (auto* const page = kv_OpenScreen<ItemResultPage>(UIFileCID::RewardResult_Item))
    page->CheckContinueMission(int(answer.m_MemberUIDListVec.size()));
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) {
  // A new handler must be added to this list too, as nothing outside this file can reach the
  // unnamed namespace.
  packets.onAnswers(Recv_MISSION_STATE_NOTIFY, Recv_MISSION_RETIRE, Recv_FINISH_MISSION_SINGLE, Recv_FINISH_MISSION_V3,
                    Recv_MISSION_REWARD_UNLOCK_SLOT, Recv_FELLOW_REWARD, Recv_MISSION_ROOM_MEMBER_LIST);
}

}  // namespace SOCKET_MISSION_RESULT
