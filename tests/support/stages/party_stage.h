#pragma once

#include "game/actors/players/net_player.h"
#include "game/battle/step_mission_play.h"
#include "game/multiplayer/multi_mission.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/messages/room_messages.h"
#include "support/journeys/online_robot.h"

// The real client in a mission of several users, as number 2 of them, with the test as the server of its run:
//   PartyStage stage;
//   stage.enter({BO, IDA});
//   stage.push(stage.userNotice(BO));
class PartyStage : public OnlineRobot {
 public:
  static constexpr std::uint32_t BO = 31, IDA = 32, CY = 33;  // users
  static constexpr int OWN_NUMBER = 2;

  explicit PartyStage(const RigOptions& options = {}) : OnlineRobot(options) {
    auto& packets = kv_DefClientPacket::INST();
    packets.onSend<CPacket_MISSION_START_REQ>([this](auto&) { return ++starts, false; });
    packets.onSend<CPacket_ATTACK_BEGIN_REQ>([](auto&) { return false; });
    packets.onSend<CPacket_MISSION_WAITINGROOM_EXIT_REQ>([this](auto&) { return ++exits, false; });
  }

  static Step_MissionPlay& scene() { return *Step_MissionPlay::running(); }
  static Net_Player& player() { return *scene().player(); }
  static std::uint32_t playerId() { return kv_UserDB::UserStatusModel().UID(); }
  static Net_User* user(std::uint32_t uid) { return dynamic_cast<Net_User*>(Net_CoreEntity::GetInRunning(uid)); }
  static int mission() { return MissionCID::names().value("night_watch"); }

  static CUserData dataOf(std::uint32_t uid) {
    CUserData data = kv_UserDB::UserStatusModel().CloneUserData();
    data.m_ActorBasicInfo.m_uid = uid;
    data.m_wstrUserName = uid == BO ? "Bo" : uid == IDA ? "Ida" : "Cy";
    data.m_wstrComment = uid == IDA ? "Mind the bog\r\nsprites!" : "";
    return data;
  }

  void enter(const std::vector<std::uint32_t>& others) {
    const auto bringParty = [&](MissionParty& party) {
      party.SetPlayerUserNumber(OWN_NUMBER);
      for (int number = 1; const std::uint32_t uid : others) {
        party.SetOtherUser(uid, number, dataOf(uid), 0);
        number += number + 1 == OWN_NUMBER ? 2 : 1;
      }
    };
    qd_LoadingBarHelper::StartLoading([&] { enterMultiMission(mission(), bringParty); });
    awaitStart();
  }
  void awaitStart() {  // of a run that is being loaded
    const int before = starts;
    until([&] { return starts > before; });
    push(CPacket_MISSION_START_RES{});
    until([] { return !qd_LoadingBarHelper::NowLoading() && player().IsModelReady(); });
  }

  CPacket_USER_NOTIFY userNotice(std::uint32_t uid, double besidePlayer) const {
    CPacket_USER_NOTIFY notice{.m_UserData = dataOf(uid)};
    CActorBasicData& basics = notice.m_UserData.m_ActorBasicInfo;
    basics.m_vPos = {player().CurPos().x + besidePlayer, player().CurPos().y};
    basics.m_nMaxHp = basics.m_nHp = 500;
    return notice;
  }

  int starts = 0, exits = 0;  // requests 70 and 59
};
