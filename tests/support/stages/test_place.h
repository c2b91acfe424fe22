#pragma once

#include "data/data_factory.h"
#include "data/tables/world/zone_tables.h"
#include "game/actors/players/player.h"
#include "game/places/step_core_online.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "support/journeys/online_robot.h"
#include "support/stages/plain_actor.h"
#include "world/entities/entity_factory.h"
#include "world/maps/map.h"

// A player who stays where it is, and writes down its orders.
struct Obedient final : PlainActor, IPlayer {
  // It bears the user's own UID, so lookups by that id can match it, and replaces the alliance
  // None that PlainActor sets.
  Obedient() : PlainActor(kv_UserDB::UserStatusModel().UID(), EntityType::USER) { setAlliance(AllianceType::PC); }

  void SetLockOnTarget(std::uint32_t) override {}
  PlayerCmd_Core* ReservedTop() override { return nullptr; }
  int Reserve_Move(kv_Vector3D& target, bool forLeader, bool) override {
    // The order counts as accepted though nothing moves; attacks and chases are refused instead.
    return moves.push_back({target, forLeader}), kv_S_OK;
  }
  void StopMove() override {}
  int Reserve_Attack(std::uint32_t, bool, bool) override { return kv_E_FAIL; }
  int Reserve_ChaseAction(std::uint32_t, kv_Call<>, double) override { return kv_E_FAIL; }
  void Reserve_Clear() override {}
  void Reserve_Flush() override {}

  struct Move {
    kv_Vector3D target;
    bool forLeader;
  };
  std::vector<Move> moves;
};

// A small online place where every press walks. It teleports as a mission does, when told by OnPortal_RecvPrepare.
struct TestPlace : Step_CoreOnline {
  using Step_CoreOnline::ClearPortalData;
  using Step_CoreOnline::PortalActivated;
  using Step_CoreOnline::PortalDestIndex;
  using Step_CoreOnline::PortalSectorIndex;

  kv_CoreEntity* Player() const override { return standIn ? standIn.get() : Step_CoreOnline::Player(); }
  bool CreatePlayer(const kv_Vector3D& position) override {
    if (!standIn) return Step_CoreOnline::CreatePlayer(position);
    standIn->ResetPos(position);
    return registerPlayer(*standIn), true;
  }
  // The count rises after the base has finished, so whoever waits for it sees the base's work
  // done.
  void OnLoadingComplete(bool teleport) override { Step_CoreOnline::OnLoadingComplete(teleport), ++completions; }

  int OnMouseEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice& device) override {
    Step_CoreOnline::OnMouseEventProc(mouse, touch, device);
    // Noted right after the base has handled the event, before the lines below touch the mouse
    // worker.
    mouseStates.push_back(mouseWorker().CurState());
    OnMouseOverFocus();
    // Permission is forced here, so the press goes on to ProcessEntityMove whatever the base
    // decided.
    mouseWorker().SetCanMove(true);
    return ProcessEntityMove(ConvertMousePos(mouse.CurPos()));
  }

  void OnPortal_StepOn(kv_Portal& portal) override { Step_CoreOnline::OnPortal_StepOn(portal), hooks += "on "; }
  void OnPortal_StepOff(bool report) override {
    Step_CoreOnline::OnPortal_StepOff(report), hooks += report ? "off! " : "off ";
  }
  void OnPortal_RecvPrepare(int sector, int destination) override {
    Step_CoreOnline::OnPortal_RecvPrepare(sector, destination);
    PlayTeleportWithAnimation(PortalActivated(), sector, destination);
  }
  void OnPortal_SendActivate() override {
    Step_CoreOnline::OnPortal_SendActivate();
    // The zone row is that of the zone being played, so only the sector and the destination come
    // from the portal.
    ResetByTeleporting(PortalSectorIndex(), *kv_DataFactory::ZoneEx().Get(DoingZoneCID()));
    hasTeleported = LoadByTeleporting(PortalSectorIndex(), PortalDestIndex());
  }
  void OnPortal_CompleteLoaded() override { ClearPortalData(); }

  kv_Ref<Obedient> standIn;  // none: the real player
  std::vector<int> mouseStates;
  std::string hooks;
  int completions = 0;
  bool hasTeleported = false;
};

struct InAPlace : testing::Test {
  static int zone(const char* key) { return ZoneCID::names().value(key); }
  static int mission(const char* key) { return MissionCID::names().value(key); }

  TestPlace& fresh(bool withStandIn = true) {
    // The old place is left before the assignment below lets go of it.
    robot.client().LeaveRunning();
    place = kv_Make<TestPlace>();
    if (withStandIn) place->standIn = kv_MakeEntity<Obedient>();
    return *place;
  }
  void enter() {
    robot.client().EnterRunning(place);
    awaitLoad(1);
  }
  // The number is the total since fresh, compared for equality: 1 after entering, 2 after one
  // teleport.
  void awaitLoad(int completions) {
    robot.until([&] {
      return place->completions == completions && !qd_LoadingBarHelper::NowLoading() && !robot.client().IsLock_Input();
    });
    robot.wait(2 * Robot::FRAME_MS);
  }
  kv_EntityFactory::List all(int entityType) const {
    return place->EntityFactory()->Find_All([=](kv_CoreEntity& entity) { return entity.EType() == entityType; });
  }
  kv_Point onScreen(const kv_Vector3D& onMap) const {
    const double scale = place->SceneScale();
    return qd_PointHelper::ScaleTo(*place->World()->ConvLogicToScreen(onMap), scale, scale);
  }

  OnlineRobot robot{{.width = 568, .height = 320}};
  kv_Ref<TestPlace> place;
};
