/*
 * Drives a wolf and the player through server messages and checks the state, animation and place
 * they end up in. A test hands a packet to the stage, runs some frames so that the actor's state
 * machine can take it up, and then looks at the actor. The pushing, posing and missing-animation
 * tests also reach into the state machine directly, for situations they do not bring about by
 * message. The fixture opens a new stage for each test, with one wolf 100 to the right of the
 * stage's origin.
 */
#include "game/actors/states/physical_state.h"
#include "game/places/step_core_online.h"
#include "support/stages/actor_stage.h"
#include "world/maps/map.h"
#include "world/paths/world_helper.h"
#include "world/states/map_fsm_mgr.h"

namespace {

constexpr std::uint32_t animation(std::uint32_t state, std::uint32_t sub = 0) {
  return kv_FsmType::MakeAnimationType(state, sub);
}

// Counts how often an event fires. The test holds the reference, while addEventListener is given
// the bare pointer.
struct Listener : kv_IBase {
  void count() { ++heard; }
  int heard = 0;
};

struct ActorStates : testing::Test {
  ActorStates() {
    stage.open();
    wolf = &stage.addMonster("wolf", {100, 0});
  }

  // With a speed of 0 the wolf stands at the destination at once, before another frame runs;
  // setOut relies on this to start from an exact point.
  void move(kv_Point to, int speed = 300) {
    stage.tell(CPacket_MOVE_NOTIFY{.m_UserUID = wolf->ID(), .m_vDestPos = to, .m_nMoveSpeed = speed});
  }
  void stop(kv_Point at) { stage.tell(CPacket_STOP_MOVE_NOTIFY{.m_UserUID = wolf->ID(), .m_vCurPos = at}); }
  kv_Point place() const { return {wolf->OrgPos().x, wolf->OrgPos().y}; }
  bool comesToRest() {
    // The order just told may not have been taken up yet, and a wolf that is still idle would pass
    // for one that has finished. A pending state counts as unrest for the same reason.
    stage.frame();
    return stage.runUntil([&] { return wolf->isIdle() && !wolf->FSM()->Pending(); });
  }

  // Two free points with an obstacle between them.
  std::pair<kv_Point, kv_Point> aroundAnObstacle() const {
    const kv_IMap& world = *stage.scene().World();
    // Both points keep about 200 from the edges: x stays below Width() - 500, so x + 288 stays
    // below Width() - 212. If no pair fits, the throw fails the test instead of letting it walk an
    // open line.
    for (double y = 208; y < world.Height() - 200; y += 32)
      for (double x = 208; x < world.Width() - 500; x += 32) {
        const kv_Vector3D from{x, y}, to{x + 288, y};
        if (!world.CheckCollision(from) && !world.CheckCollision(to) &&
            !qd_WorldHelper::Can_WalkBetween(world.Grid(), from, to))
          return {{from.x, y}, {to.x, y}};
      }
    throw std::logic_error("the map has no obstacle");
  }

  ActorStage stage;
  kv_Ref<Net_Monster> wolf;
};

TEST_F(ActorStates, WalksRoundObstaclesAndObeysEveryOrderOnTheWay) {
  const auto [from, to] = aroundAnObstacle();
  // Puts the wolf back at the start and sends it off again. MOVE_PATH after 60 ms shows that it
  // goes round the obstacle, since the straight line is blocked.
  const auto setOut = [&, from = from, to = to] {
    move(from, 0);
    EXPECT_EQ(place(), from);
    move(to);
    stage.run(60);
    EXPECT_EQ(wolf->GetCurStateType(), int(kv_FsmType::MOVE_PATH));
  };
  setOut();
  EXPECT_TRUE(comesToRest());
  EXPECT_LT((wolf->OrgPos() - kv_Vector3D{to.x, to.y}).length(), 32);

  setOut();
  // The wolf has barely left, so the way back is a straight MOVE, and it must end exactly on the
  // point and not just within 32 of it.
  move(from);
  stage.frame();
  EXPECT_EQ(wolf->GetCurStateType(), int(kv_FsmType::MOVE));
  EXPECT_TRUE(comesToRest());
  EXPECT_EQ(place(), from);

  setOut();
  const kv_Point halted = place();
  // The stop names the place where the wolf already is, so any later change of place would come
  // from the old path going on.
  stop(halted);
  stage.run(400);
  EXPECT_EQ(place(), halted);
}

TEST_F(ActorStates, StandsWhereTheServerSaysOnceItIsFarOff) {
  // A stop 64 away (100 to 164) leaves the wolf where it is, while one 65 away (100 to 165) moves
  // it there. The order to {0, 0} is a bare map point, not one from stage.at, and the wolf must
  // not follow it.
  move(stage.at({200, 0}));
  stop(stage.at({164, 0}));  // before it has set out
  move({0, 0});
  stage.run(2500);
  EXPECT_EQ(place(), stage.at({100, 0}));
  stop(stage.at({165, 0}));
  stage.run(2500);
  EXPECT_EQ(place(), stage.at({165, 0}));

  // An attack tolerates more than a stop: from 165, -35 is 200 away and is ignored, but -36 is 201
  // away and is taken over. The wolf then faces the player at 0 from whichever side it stands on.
  for (const auto& [said, seen] : {std::pair{-35., 165.}, {-36., -36.}}) {
    auto notice = stage.attack(*wolf, stage.player(), 0x100);
    notice.m_vUserCurPos = stage.at({said, 0});
    stage.tell(notice);
    stage.frame();
    EXPECT_EQ(place(), stage.at({seen, 0}));
    EXPECT_EQ(wolf->DIR(), seen > 0 ? kv_eDIR::LEFTDOWN : kv_eDIR::RIGHTDOWN);
  }
}

TEST_F(ActorStates, OnlyTheIdleFlinchAndAPoseIsLeftAlone) {
  const auto hurt = [&] {
    stage.tell(stage.damage(*wolf, 999, 0x100, 1));
    stage.frame();
    return wolf->GetCurAnimationType();
  };
  stage.tell(CPacket_ACTOR_INDICATE_NOTIFY{wolf->ID(), stage.player().ID(), true});
  EXPECT_EQ(hurt(), animation(kv_FsmType::DAMAGE));
  stage.run(500);
  EXPECT_EQ(wolf->GetCurAnimationType(), animation(kv_FsmType::IDLE_IN_BATTLE));

  auto critical = stage.attack(*wolf, stage.player(), 0x100);
  critical.m_bIsCritical = true;
  stage.tell(critical);
  stage.frame();
  EXPECT_EQ(hurt(), animation(kv_FsmType::ATTACK, 10));
  EXPECT_TRUE(comesToRest());

  const std::uint32_t pose = animation(kv_FsmType::ABNORMAL, 255);
  // The pose is set directly, and neither the end of the battle notice nor the damage after it may
  // replace it.
  wolf->SetCurStateType(kv_FsmType::ABNORMAL, pose);
  stage.tell(CPacket_ACTOR_INDICATE_NOTIFY{wolf->ID(), 0, false});
  EXPECT_EQ(hurt(), pose);
}

TEST_F(ActorStates, APushAndAStunHoldAllButDeath) {
  auto& body = *State_Actor::of<State_Physical_StateEffect>(*wolf);
  const kv_Point pushedTo = stage.at({150, 0});
  // After 400 ms the slide of 0.2 s is over but the stun of 0.6 s is not, so the wolf stands at
  // 150. The move told meanwhile is kept and carried out once the stun ends.
  body.slide(*wolf, {pushedTo.x, pushedTo.y}, 0.2);
  body.play(*wolf, animation(kv_FsmType::ABNORMAL), 0.6);
  stage.frame();
  move(stage.at({50, 0}));
  stage.run(400);
  EXPECT_EQ(place(), pushedTo);
  EXPECT_EQ(wolf->GetCurAnimationType(), animation(kv_FsmType::ABNORMAL));
  EXPECT_TRUE(comesToRest());
  EXPECT_EQ(place(), stage.at({50, 0}));

  body.play(*wolf, animation(kv_FsmType::ABNORMAL), 60);
  stage.frame();
  stage.tell(CPacket_DIE_NOTIFY{.m_UserUID = wolf->ID()});
  stage.frame();
  EXPECT_EQ(wolf->GetCurStateType(), int(kv_FsmType::DIE));
}

TEST_F(ActorStates, TheDeadFallOnceLieStillAndCanBeRevived) {
  Net_Player& player = stage.player();
  const auto deaths = kv_Make<Listener>(), falls = kv_Make<Listener>(), losses = kv_Make<Listener>();
  player.addEventListener<&Listener::count>(kv_EventType_NetEntity::DIE_ENTITY, deaths.get());
  player.addEventListener<&Listener::count>(kv_EventType_NetEntity::DIE_ANI_END, falls.get());
  wolf->SetLockOnTarget(player.ID());
  wolf->addEventListener<&Listener::count>(kv_EventType_Selection::CHANGE_TARGETLOST, losses.get());

  // The second death notice must not fire the events again. The move and the deletion reach a
  // player who is already dead, and neither may shift the body or take it away before the revival.
  for (int i = 0; i < 2; ++i) stage.tell(CPacket_DIE_NOTIFY{.m_UserUID = player.ID()});
  stage.tell(CPacket_MOVE_NOTIFY{.m_UserUID = player.ID(), .m_vDestPos = stage.at({90, 0}), .m_nMoveSpeed = 300});
  stage.tell(CPacket_DELETE_OBJECT_NOTIFY{player.ID()});
  stage.run(1500);
  EXPECT_EQ(std::tuple(deaths->heard, falls->heard, losses->heard), std::tuple(1, 1, 1));
  EXPECT_EQ(player.GetCurAnimationType(), animation(kv_FsmType::DIE));
  EXPECT_EQ(player.OrgPos().x, stage.at({}).x);

  player.onReviveWarning();
  stage.run(100);
  EXPECT_TRUE(player.IsAlive());
  EXPECT_EQ(player.GetCurAnimationType(), animation(kv_FsmType::RESURRECTION));
  EXPECT_TRUE(stage.runUntil([&] { return player.OrgPos().x == stage.at({90, 0}).x; }, 2000));  // where the server said
}

TEST_F(ActorStates, AMissingAnimationHoldsNoState) {
  int ended = 0;
  const auto show = [&](std::uint32_t type) {
    wolf->FSM()->TryChangeState(kv_FsmType::TEST_RESOURCE,
                                kv_Make<kv_TestAnimationArgs>(type, false, [&] { ++ended; }));
    stage.run(60);
  };
  // The wolf cannot show this one, so its end is reported at once and counts as the first. DAMAGE
  // is still playing 60 ms after it starts, which keeps the count at 1 until the wolf rests.
  show(animation(kv_FsmType::FISHING_IDLE));
  EXPECT_TRUE(wolf->isIdle());
  show(animation(kv_FsmType::DAMAGE));
  EXPECT_EQ(ended, 1);
  EXPECT_TRUE(comesToRest());
  stage.frame();
  EXPECT_EQ(ended, 2);

  // Without a model's animations, reviving and dying must still run to their ends, or the wolf
  // would never become idle or be gone.
  wolf->Load("none");
  wolf->onReviveWarning();
  stage.run(60);
  EXPECT_TRUE(wolf->isIdle());
  stage.tell(CPacket_DIE_NOTIFY{.m_UserUID = wolf->ID()});
  stage.tell(CPacket_DELETE_OBJECT_NOTIFY{wolf->ID()});
  EXPECT_TRUE(stage.runUntil([&] { return wolf->IsGone(); }, 700));
}

}  // namespace
