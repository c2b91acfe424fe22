/*
 * Brings the client into a mission with other users and plays the server's part in it. The
 * constructor hooks the client's requests, and enter() loads the mission, waits until the start
 * request has been counted and pushes the answer. After that the test pushes notices built by
 * userNotice() and partnerOf(), while travel() and arrive() take the party to the next sector.
 * scene() and player() need a running mission.
 */
#pragma once

#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/characters/fellow_tables.h"
#include "game/actors/players/net_player.h"
#include "game/battle/hud/fellow_switch_row.h"
#include "game/battle/hud/skill_button_rows.h"
#include "game/battle/hud/skill_layer.h"
#include "game/battle/step_mission_play.h"
#include "game/multiplayer/multi_mission.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/fellow_messages.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/messages/room_messages.h"
#include "support/journeys/online_robot.h"
#include "ui/ui_mgr.h"

// The real client in a mission of several users, as number 2 of them, with the test as the server of its run:
//   PartyStage stage;
//   stage.enter({BO, IDA});
//   stage.push(stage.userNotice(BO));
class PartyStage : public OnlineRobot {
 public:
  static constexpr std::uint32_t BO = 31, IDA = 32, CY = 33;  // users
  static constexpr std::uint32_t OWN_PARTNER = 41, BOS_PARTNER = 42;
  static constexpr int OWN_NUMBER = 2;

  explicit PartyStage(const RigOptions& options = {}) : OnlineRobot(options) {
    auto& packets = kv_DefClientPacket::INST();
    // The comma raises the count first and then gives false, the same result as the hooks that
    // count nothing.
    packets.onSend<CPacket_MISSION_START_REQ>([this](auto&) { return ++starts, false; });
    packets.onSend<CPacket_ATTACK_BEGIN_REQ>([](auto&) { return false; });
    packets.onSend<CPacket_MISSION_WAITINGROOM_EXIT_REQ>([this](auto&) { return ++exits, false; });
    packets.onSend<CPacket_MISSION_PORTAL_V3_REQ>([](auto&) { return false; });
  }

  static Step_MissionPlay& scene() { return *Step_MissionPlay::running(); }
  static Net_Player& player() { return *scene().player(); }
  static std::uint32_t playerId() { return kv_UserDB::UserStatusModel().UID(); }
  // Null when nobody with this uid is in the running scene, or when it is not a user.
  static Net_User* user(std::uint32_t uid) { return dynamic_cast<Net_User*>(Net_CoreEntity::GetInRunning(uid)); }
  static int mission() { return MissionCID::names().value("night_watch"); }

  // A copy of the player's own data with another uid, name and comment, so the rest equals the
  // player's. An id other than BO and IDA gets the name Cy.
  static CUserData dataOf(std::uint32_t uid) {
    CUserData data = kv_UserDB::UserStatusModel().CloneUserData();
    data.m_ActorBasicInfo.m_uid = uid;
    data.m_wstrUserName = uid == BO ? "Bo" : uid == IDA ? "Ida" : "Cy";
    // Ida's comment has a line break in it; the others have no comment.
    data.m_wstrComment = uid == IDA ? "Mind the bog\r\nsprites!" : "";
    return data;
  }

  void enter(const std::vector<std::uint32_t>& others) {
    const auto bringParty = [&](MissionParty& party) {
      party.SetPlayerUserNumber(OWN_NUMBER);
      // Hands out the places in order and leaves out the player's own: BO, IDA and CY become 1, 3
      // and 4.
      for (int number = 1; const std::uint32_t uid : others) {
        party.SetOtherUser(uid, number, dataOf(uid), 0);
        number += number + 1 == OWN_NUMBER ? 2 : 1;
      }
    };
    qd_LoadingBarHelper::StartLoading([&] { enterMultiMission(mission(), bringParty); });
    awaitStart();
  }
  void awaitStart() {  // of a run that is being loaded
    // Compared with the count on entry, so a request from an earlier run does not end the wait.
    // Call this before the new request goes out.
    const int before = starts;
    until([&] { return starts > before; });
    push(CPacket_MISSION_START_RES{});
    // The answer alone is not enough: tests may use the player once loading is over and its model
    // is there.
    until([] { return !qd_LoadingBarHelper::NowLoading() && player().IsModelReady(); });
  }

  // Needs the player in the scene, since the user is placed at its height, besidePlayer to the
  // right, or to the left if negative. It has 500 of 500 hit points.
  CPacket_USER_NOTIFY userNotice(std::uint32_t uid, double besidePlayer) const {
    CPacket_USER_NOTIFY notice{.m_UserData = dataOf(uid)};
    CActorBasicData& basics = notice.m_UserData.m_ActorBasicInfo;
    basics.m_vPos = {player().CurPos().x + besidePlayer, player().CurPos().y};
    basics.m_nMaxHp = basics.m_nHp = 500;
    return notice;
  }

  // The partner's uid stands in the notice and again in its basic info, and both come from the
  // same argument. The fellow and class ids are those of the sample's "bram".
  static CPacket_PARTNER_NOTIFY partnerOf(std::uint32_t user, std::uint32_t partner) {
    const kv_FellowNPCInfoType& row = *kv_DataFactory::Fellow().Get(FellowCID::names().value("bram"));
    return {{.m_UserUID = user,
             .m_PartnerUID = partner,
             .m_PartnerBasicInfo = {.m_uid = partner, .m_nMaxHp = 400, .m_nHp = 400, .m_nMoveSpeed = 250},
             .m_PartnerData = {.m_FellowUID = 7,
                               .m_FellowCID = row.m_cidKey,
                               .m_ClassCID = row.m_cidFellow_Basic_Class,
                               .m_sLevel = 9,
                               .m_sClassLevel = 3}}};
  }

  // All are called to the next sector. Whoever is with the player there has to be told of anew.
  void travel() {
    // Returns while the scene is still teleporting; arrive() waits for the rest of the way.
    push(
        CPacket_MISSION_PORTAL_PREPARE_RES{.m_sStatus = CPacket_MISSION_PORTAL_PREPARE_RES::GO, .m_sZoneSectorIdx = 1});
    until([] { return scene().GetSceneState() == Step_MissionPlay::STATE_TELEPORTING; });
  }
  void arrive() {
    // The playing state alone does not do, as the loading bar may still be up.
    until([] {
      return scene().GetSceneState() == Step_MissionPlay::STATE_PLAYING && !qd_LoadingBarHelper::NowLoading();
    });
  }

  // The visible rows in the player's place: its own, the partner's or the dragon's, and beside it the switch.
  static std::string rowsOfPlayer() {
    // Gives the names in the order of the children, each with a blank after it, such as "own
    // switch ".
    std::string rows;
    for (const auto& child : kv_UIMgr::INST->ckey_find<SkillUI>(UIFileCID::Skill)->Children()) {
      auto* const row = dynamic_cast<SkillButtonGroup*>(child.get());
      if (!row || !row->visible()) continue;
      // The special kinds are told apart by class before the owner is looked at. A plain row
      // counts when it belongs to the player, and other users' plain rows add nothing.
      if (dynamic_cast<DragonSkillBtnGroup*>(row)) rows += "dragon ";
      else if (dynamic_cast<SkillButtonGroup_PartnerSkill*>(row)) rows += "partner ";
      else if (dynamic_cast<SkillButtonGroup_FellowSwitching*>(row))
        rows += row->FindCustomId("group_skillbtn_slot")->LocalColor().getAlpha() < 1 ? "dim switch " : "switch ";
      else if (row->ownerId() == playerId()) rows += "own ";
    }
    return rows;
  }

  int starts = 0, exits = 0;  // requests 70 and 59
};
