/*
 * Puts a running mission scene around a single player, as a fixture for tests of actors to derive
 * from. The constructor goes over to the virtual server, hooks the outgoing requests, enters the
 * scene and waits for the player's model, so a test body starts with a player at rest and its
 * place in start. The hooked battle requests become words in one shared string and get no further;
 * a test reads and empties it with sent() and then plays the answer on the actor itself, as
 * walkAsAsked() does. Places are offsets from start both in at() and in the log, so expectations
 * do not depend on the map.
 */
#pragma once

#include <fmt/format.h>

#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/characters/monster_tables.h"
#include "data/tables/world/mission_tables.h"
#include "engine/core_engine.h"
#include "engine/vars.h"
#include "game/actors/hud_receivers.h"
#include "game/actors/players/battle_controller.h"
#include "game/actors/players/moving_indicator.h"
#include "game/actors/players/multiplayer/partners.h"
#include "game/battle/step_mission_play.h"
#include "protocol/client_packets.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/fellow_messages.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/network_util.h"
#include "protocol/sockets/send_locker.h"
#include "support/journeys/online_robot.h"
#include "ui/ui_mgr.h"
#include "world/entities/entity_factory.h"

// The veteran on the map of a mission, with nobody else on it. No server hears its battle requests: they go into a log,
// and the test plays the answers.
class PlayerField : public testing::Test {
 protected:
  static constexpr std::uint32_t WOLF = 11, FAR_WOLF = 12, PARTNER = 21, STRANGER = 31;

  // The screen is made by its definition and not by the test, so the test reads the gauge through
  // a static. A null target leaves shown as it was; a real one sets it to its ID, or to 0 when it
  // is removed.
  struct TargetGauge final : kv_CoreLayerUI, TargetGaugeReceiver {
    void AttachTarget(kv_ActorEntity* target) override { shown = target ? target->ID() : shown; }
    void RemoveTarget(kv_ActorEntity* target) override { shown = target ? 0 : shown; }
    static inline std::uint32_t shown = 0;
  };
  static constexpr ScreenDef GAUGE[] = {
      {UIFileCID::MissionTargetingGuage, "None", UILayerGroup::TOP, makeScreen<TargetGauge>}};

  explicit PlayerField(std::span<const ScreenDef> screens = {}) : robot({.screens = screens}) {
    kv_NetworkUtil::SwitchVirtualServer();
    // The hooks are in place before the scene exists, so a request sent while it is built or
    // entered is already caught.
    logRequests();
    const auto scene = kv_Make<Step_MissionPlay>();
    if (!scene->CreateFromMission(MissionCID::names().value("forest_01"))) robot.fail("no world");
    kv_EngineINST->EnterRunning(scene);
    player = dynamic_cast<Net_Player*>(scene->Player());
    robot.until([&] { return player->IsModelReady(); });
    robot.wait(100);
    // Read last, after the wait, because each later offset is counted from here.
    start = player->CurPos();
  }
  // The mode is global and outlives the fixture, so a test that changed it would otherwise pass it
  // on to the next.
  ~PlayerField() override { kv_Vars::AutoBattleMode = AutoBattle::ASSIST; }

  kv_Vector3D at(double dx, double dy = 0) const { return start + kv_Vector3D{dx, dy}; }
  // The offset counts from start, not from where the player stands: after a walk to 60, move(30)
  // goes back by 30.
  int move(double dx, bool forLeader = false) {
    kv_Vector3D target = at(dx);
    return player->Reserve_Move(target, forLeader, true);
  }
  // Needs a logged move request first, since only noteMove() sets the destination.
  void walkAsAsked() { player->Recv_MOVE(lastDestination, 300, 0); }
  std::string sent() { return std::exchange(m_sent, {}); }  // places are relative to the start

  template <class Actor>
  Actor& add(const kv_Ref<Actor>& actor, double dx) {
    // Placed before it is registered, so the factory never has it at another place. Callers that
    // pass a temporary, as addWolf() does, rely on the factory to keep the actor alive for the
    // returned reference.
    actor->ResetPos(at(dx));
    kv_EntityFactory::Running()->Register(actor, true);
    return *actor;
  }
  Net_CoreEntity& addWolf(std::uint32_t id, double dx) {
    return add(kv_MakeEntity<Net_CoreEntity>(id, MonsterCID::names().value("wolf"), EntityType::MONSTER,
                                             AllianceType::Red, "wolf"),
               dx);
  }
  template <class User = Net_User, class... More>
  kv_Ref<User> makeUser(std::uint32_t id, int gender, std::string name, More... more) {
    // Takes its class from the player, so the player must exist. Further arguments go on to the
    // constructor, as the guild name of a Metro_User does.
    return kv_MakeEntity<User>(id, player->CID(), player->ClassInfo()->m_cidKey, 5, 2, gender, name, more...);
  }
  static CFellowData fellow(std::string_view key = "bram") {
    // The row is used without a check, so the key must name an existing fellow.
    const kv_FellowNPCInfoType& row = *kv_DataFactory::Fellow().Get(FellowCID::names().value(key));
    return {.m_FellowUID = 7,
            .m_FellowCID = row.m_cidKey,
            .m_ClassCID = row.m_cidFellow_Basic_Class,
            .m_sLevel = 9,
            .m_sClassLevel = 3,
            .m_unExp = 1234};
  }
  template <class Partner>
  Partner& bind(Net_User& user, const kv_Ref<Partner>& partner) {
    // The two are linked in both directions before either hears that loading is complete. The
    // partner then lands on start, wherever the user stands.
    user.SetPartner(partner.get()), partner->SetPartner(&user);
    user.OnLoadingScreenComplete(), partner->OnLoadingScreenComplete();
    return add(partner, 0);
  }
  Net_Player_Partner& addPartner() {
    const CFellowData record = fellow();
    return bind(*player, qd_EntityCreationHelper::CreatePlayerMultiSwitchingFellow(PARTNER, &BASICS, &record));
  }

  // Health below its maximum and a place off the start show which value went where.
  static constexpr CActorBasicData BASICS{.m_nMaxHp = 500, .m_nHp = 400, .m_vPos = {70, 80}, .m_nMoveSpeed = 250};
  OnlineRobot robot;
  kv_Ref<Net_Player> player;
  kv_Vector3D start;
  kv_Point lastDestination;

 private:
  // An ID of 0 stays a number, so an attack without a target reads "player attacks 0".
  std::string who(std::uint32_t id) const { return id == player->ID() ? "player" : std::to_string(id); }
  // The comma drops the value of the append and returns false as the hook's answer.
  bool note(const std::string& request) { return m_sent += request + "; ", false; }
  bool noteMove(const std::string& mover, kv_Point to) {
    // Kept absolute for the answer, while the log is relative: with start.x at 500, a move to 600
    // is logged as 100.
    lastDestination = to;
    return note(fmt::format("{} to {},{}", mover, to.x - start.x, to.y - start.y));
  }
  void logRequests() {
    kv_DefClientPacket& packets = kv_DefClientPacket::INST();
    packets.onSend<CPacket_CREATE_MISSION_SINGLE_REQ>([](auto&) { return false; });  // its answer brings the monsters
    packets.onSend<CPacket_MOVE_REQ>([this](auto& move) { return noteMove(who(move.m_UserUID), move.m_vDestPos); });
    packets.onSend<CPacket_MOVE_FOR_READER_REQ>([this](auto& move) { return noteMove("party", move.m_vDestPos); });
    packets.onSend<CPacket_ATTACK_BEGIN_REQ>(
        [this](auto& attack) { return note(who(attack.m_UserUID) + " attacks " + who(attack.m_TargetUID)); });
    packets.onSend<CPacket_ATTACK_FOR_READER_REQ>(
        [this](auto& attack) { return note("party attacks " + who(attack.m_TargetUID)); });
    packets.onSend<CPacket_SWITCH_PARTNER_SHOW_REQ>(
        [this](auto& show) { return note("show " + who(show.m_ActorUID)); });
  }

  std::string m_sent;
};
