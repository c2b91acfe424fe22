#include <algorithm>

#include "game/actors/entities/mouse_pointer_helper.h"
#include "game/actors/entities/screen_coord_entity.h"
#include "game/places/running/scroll_mover.h"
#include "player/monitors.h"
#include "support/stages/test_place.h"
#include "world/maps/world.h"

namespace {

using State = ESceneMouseState;

// Is under the pointer wherever that is, until told otherwise.
struct Everywhere final : PlainActor {
  using PlainActor::PlainActor;
  // A monster reports its hit at every call, a miss included. That miss is how it gives the
  // pointer's shape back, so the report must not be made conditional on isHit.
  bool CanPicking(kv_Point, const kv_IGeometryWorld&) override {
    if (EType() == EntityType::MONSTER)
      qd_MousePointerHelper::ChangeWithEntityPicking(this, kv_eMousePointerType::BATTLE, isHit);
    return isHit;
  }
  bool isHit = true;
};

struct SceneInput : InAPlace {
  SceneInput() {
    EXPECT_TRUE(fresh().CreateFromMission(mission("forest_01")));
    enter();
  }
  // The two frames let the place take the new entity in before the test presses. Ids count up from
  // 700001, so no two entities added by a test share one.
  kv_Ref<Everywhere> add(int entityType, double y) {
    const auto entity = kv_MakeEntity<Everywhere>(++lastId, entityType);
    entity->ResetPos({400, y, 0});
    place->EntityFactory()->Register(entity);
    robot.wait(2 * Robot::FRAME_MS);
    return entity;
  }
  // Taking empties the record, so the next call sees just what follows. NONE is erased after the
  // runs are joined: A, A, NONE, A therefore gives A, A, and a state that comes back after a pause
  // still shows twice.
  std::vector<int> takeStates() {  // each run of one state once
    std::vector<int> states = std::exchange(place->mouseStates, {});
    states.erase(std::unique(states.begin(), states.end()), states.end());
    std::erase(states, State::NONE);
    return states;
  }
  std::vector<Obedient::Move>& moves() { return place->standIn->moves; }

  static constexpr kv_Point SPOT{500, 300};
  std::uint32_t lastId = 700000;
};

TEST_F(SceneInput, AHoldBecomesADragByTimeAlone) {
  // The two distances lie on either side of the step that turns a held drag into a moving one.
  // They are screen lengths and so grow with the scale: at a scale of 1, near is 98 and far is
  // 103.
  const double far = 101 * place->SceneScale() + 2, near = 100 * place->SceneScale() - 2;
  // Distance alone starts no drag: 300 after 100 ms is still a click, as is a hold of 500 ms
  // without a move. After 520 ms the same press has become a drag, and the distance then decides
  // between HOLD and MOVE.
  const struct {
    int holdMs;
    double move;
    std::vector<int> states;
  } cases[] = {
      {0, 0, {State::FIRST_DOWN, State::FIRST_CLICK}},
      {500, 0, {State::FIRST_DOWN, State::WAIT_FOR_DRAG, State::FIRST_CLICK}},
      {100, 300, {State::FIRST_DOWN, State::WAIT_FOR_DRAG, State::FIRST_CLICK}},
      {520, 0, {State::FIRST_DOWN, State::WAIT_FOR_DRAG, State::DRAG_START, State::DRAG_END}},
      {520,
       near,
       {State::FIRST_DOWN, State::WAIT_FOR_DRAG, State::DRAG_START, State::DRAG_DOING_HOLD, State::DRAG_END}},
      {520, far, {State::FIRST_DOWN, State::WAIT_FOR_DRAG, State::DRAG_START, State::DRAG_DOING_MOVE, State::DRAG_END}},
  };
  for (const auto& [holdMs, move, states] : cases) {
    robot.pressAt(SPOT);
    if (holdMs) robot.wait(holdMs);
    if (move) robot.moveTo({SPOT.x + move, SPOT.y});
    robot.release();
    EXPECT_EQ(takeStates(), states) << holdMs << " ms, " << move;
  }
}

TEST_F(SceneInput, AHeldPressIsSentNowAndThenAndLeadsThePartyOnceItDrags) {
  robot.pressAt(SPOT);
  // The press itself sends the first move at once. The 400 ms after it add ten more, about one in
  // 40 ms, which makes 11.
  ASSERT_EQ(moves().size(), 1u);
  EXPECT_EQ(moves()[0].target, place->World()->ConvScreenToLogic(place->ConvertMousePos(SPOT)));
  robot.wait(400);
  EXPECT_EQ(moves().size(), 11u);
  EXPECT_FALSE(moves().back().forLeader);
  // The press has now lasted 600 ms and is a drag, so the moves carry forLeader.
  robot.wait(200);
  EXPECT_TRUE(moves().back().forLeader);
  robot.release();

  moves().clear();
  place->standIn->SetDeadTag();
  robot.tapAt(SPOT);
  EXPECT_TRUE(moves().empty());
}

TEST_F(SceneInput, PicksInOrderAndForgetsWhoGoesBetweenPressAndRelease) {
  const auto low = add(EntityType::USER, 300), high = add(EntityType::USER, 500), fellow = add(EntityType::FELLOW, 520);
  // The fellow is left out of the red alliance. PickingEnemyFirst has to pass over it although it
  // is the one under the mouse.
  low->setAlliance(AllianceType::Red), high->setAlliance(AllianceType::Red);
  robot.pressAt(SPOT);
  ASSERT_EQ(place->PickBuf().size(), 3u);
  EXPECT_EQ(place->PickBuf().at(1), high.get());
  EXPECT_EQ(place->EntityFactory()->GetMouseOver(), fellow.get());
  EXPECT_EQ(moves().back().target, fellow->CurPos());
  EXPECT_EQ(place->PickingEnemyFirst(), low.get());

  // Two ways to go while the button is still down: the fellow is taken out of the registry first,
  // low is just disposed of. Both must drop out of the pick buffer, or it would keep entities that
  // are gone.
  place->EntityFactory()->Remove(fellow->ID())->dispose();
  low->dispose();
  EXPECT_EQ(place->PickBuf().front(), high.get());
  EXPECT_EQ(place->PickingEnemyFirst(), high.get());
  robot.release();
  EXPECT_EQ(place->PickBuf().size(), 1u);
}

TEST_F(SceneInput, ThePointerKeepsAnEntitysShapeUntilThatLetsGo) {
  struct Pointer final : kv_IMousePointerController {
    bool IsRegistered(int type) const override { return type == shown; }
    // While the lock is on, a change is ignored and the old shape stays.
    void Change(int type) override { shown = isLocked ? shown : type; }
    void SetChangeLock(bool locked) override { isLocked = locked; }
    int shown = kv_eMousePointerType::NORMAL;
    bool isLocked = false;
  };
  const auto pointer = kv_Make<Pointer>();
  qd_MousePointerHelper::SetMouseController(pointer);
  const auto wolf = add(EntityType::MONSTER, 400), other = add(EntityType::MONSTER, 380);
  // The comma runs the change, then one step, and reads the shape last.
  const auto shownAfter = [&](const auto& change) { return change(), robot.step(), pointer->shown; };

  // The other monster now reports a miss in every frame. That must not undo the shape, because the
  // wolf is still hit.
  EXPECT_EQ(shownAfter([&] { other->isHit = false, robot.step(); }), kv_eMousePointerType::BATTLE);
  EXPECT_EQ(shownAfter([&] { wolf->isHit = false; }), kv_eMousePointerType::NORMAL);
  EXPECT_EQ(shownAfter([&] { wolf->isHit = true; }), kv_eMousePointerType::BATTLE);
  // A disposed wolf reports no miss any more, so the removal message with its id has to free the
  // shape in its place.
  EXPECT_EQ(shownAfter([&] {
              wolf->dispose();
              kv_UserDB::ActorEntityMonitor().DispatchEventNow(kv_EventType_ActorMonitor::REMOVE_ACTOR, wolf->ID(), 0);
            }),
            kv_eMousePointerType::NORMAL);
  EXPECT_EQ(shownAfter([&] { other->isHit = true; }), kv_eMousePointerType::BATTLE);
  robot.client().LeaveRunning();
  EXPECT_FALSE(pointer->isLocked);
}

TEST_F(SceneInput, TheZoomStaysWithinLimitsAndMap) {
  place->SetSceneScaling(2);
  EXPECT_EQ(place->SceneScale(), 1.02);
  place->SetSceneScaling(0.1);
  // The lower limit comes from the map: the view may be as high as the world and no higher.
  EXPECT_EQ(place->GetSceneViewPort().height, place->World()->Height());
  place->RestoreZoomSceneScaling();
  EXPECT_EQ(place->SceneScale(), 1.02);
  EXPECT_EQ(place->ZoomDY(), 1024 - 627);

  place->SetSceneScaling(0.85);
  // Screen points are divided by the scale and cut off, not rounded: 99 / 0.85 = 116.47 gives 116,
  // and 50 / 0.85 = 58.8 gives 58.
  EXPECT_EQ(place->ConvertMousePos({99, 50}), (kv_Point{116, 58}));
  robot.pinch(SPOT, 100, 300);
  EXPECT_EQ(place->SceneScale(), 0.85);
}

TEST_F(SceneInput, AScrollHoldsTheCameraUntilItIsStoppedAndTheAnchorStaysOnScreen) {
  kv_ScrollMover& mover = *place->ScrollMover();
  const kv_Vector3D atPlayer = place->World()->CurPos();
  int ends = 0;
  // The first scroll has no distance to go and must still end. Its end starts the next one, so the
  // mover has to accept a new scroll from inside its own callback.
  mover.BeginScrollAni(800, 500, 800, 500, [&] { ++ends, mover.BeginScrollAni(800, 500, 1200, 500, [&] { ++ends; }); });
  robot.wait(300);
  EXPECT_EQ(ends, 1);
  robot.wait(300);
  EXPECT_EQ(ends, 2);
  EXPECT_NEAR(place->loadedWorld()->CenterPos().x, 1200, 1);
  EXPECT_LT(qd_PointHelper::Dist(onScreen(place->ScreenTargetEntity()->CurPos()), {100, 330}), 2);

  mover.BeginScrollAni(800, 500, 1200, 500, [&] { ++ends; });
  // Stopping drops the callback, so ends stays at 2 even after the time the scroll would have
  // taken, and the camera is back at the player.
  mover.StopScroll();
  robot.wait(600);
  EXPECT_EQ(ends, 2);
  EXPECT_EQ(place->World()->CurPos(), atPlayer);
}

}  // namespace
