/*
 * Exercises the loop at the heart of the virtual server: which entities get a turn, with how much
 * elapsed time, and how messages and requests reach them. Probes registered beside the real
 * entities write each event into one shared log, and the tests compare that log as text. A bare
 * number is a turn, + an entry, - a departure, ! a message and ~ a disposal. Later tests send
 * requests before, between and during missions and check that a failing handler does not stop the
 * next one.
 */
#include <gtest/gtest.h>

#include "platform/loop.h"
#include "protocol/messages/chat_messages.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/system_messages.h"
#include "support/fights/battle_stage.h"
#include "vserver/entities/message_dispatcher.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/network/packet_table.h"
#include "vserver/network/socket_manager.h"
#include "vserver/vars.h"

namespace {

// Writes what happens to it into a shared log.
struct Probe final : vs_CoreEntity {
  Probe(std::uint32_t uid, std::string& log)
      : vs_CoreEntity(uid, 0, EntityType::None, 0), name(std::to_string(uid)), log(log) {}
  void Loop(double elapsed) override {
    lastElapsed = elapsed;
    log += name + ' ';
    onLoop();
  }
  void OnNofity_EnterIn() override { log += '+' + name + ' '; }
  void OnNofity_LeaveOut() override { log += '-' + name + ' '; }
  bool MessageHandler(kv_IMessage&) override { return log += '!' + name + ' ', true; }
  void dispose() override {
    // Asked before the base class marks the entity as gone, so that a second disposal is not
    // logged.
    if (!IsGone()) log += '~' + name + ' ';
    vs_CoreEntity::dispose();
  }

  // Kept as text because ID() no longer gives the uid once the entity is disposed.
  const std::string name;
  std::string& log;
  double lastElapsed = -1;
  kv_Call<> onLoop;
};

struct Letter final : kv_IMessage {
  explicit Letter(std::uint32_t to) : to(to) {}
  std::uint32_t Receiver() const override { return to; }
  std::uint32_t to;
};

struct Root : testing::Test {
  // With notify left false the entry is not announced, which keeps the + out of the log.
  kv_Ref<Probe> add(std::uint32_t uid, bool notify = false) {
    const auto probe = kv_Make<Probe>(uid, log);
    entities().Register(probe, notify);
    return probe;
  }
  static vs_EntityFactory& entities() { return *vs_VirtualServer::INST().EntityFactory(); }
  std::string take() { return std::exchange(log, {}); }

  // Declared before the stage and so destroyed after it: probes hold a reference to this string
  // and may still write to it while the stage is torn down.
  std::string log;
  BattleStage stage;
};

TEST_F(Root, AStepTakesTheGameTimeSinceTheLastOne) {
  stage.beginArena();
  const auto probe = add(1);
  stage.step(40);
  // The stage steps in milliseconds, the entities are told seconds.
  EXPECT_DOUBLE_EQ(probe->lastElapsed, 0.04);

  stage.server().Stop();
  take();
  // A stopped server gives the probe no turn at all. The paused clock further down still gives it
  // one, with no time elapsed.
  stage.step(12000);
  EXPECT_EQ(take(), "");
  stage.server().Start();
  stage.step(500);
  EXPECT_DOUBLE_EQ(probe->lastElapsed, 2.5);

  qd_TimeHelper::PauseTick(qd_TimeHelper::Key_Debugger);
  stage.step(40);
  EXPECT_EQ(probe->lastElapsed, 0);
  // The pause belongs to the shared clock and not to this stage, so it must be lifted again.
  qd_TimeHelper::ResumeTick(qd_TimeHelper::Key_Debugger);
}

TEST_F(Root, TheFightWaitsForTheBriefAndForALoadingMapAndMakesUpForNeither) {
  vs_VirtualServer& server = stage.server();
  stage.makeArena();
  ASSERT_TRUE(stage.create(stage.ARENA, stage.party()));
  stage.view.addUser(stage.PLAYER, {});
  server.Loaded_Event();
  const auto probe = add(1);
  // Start alone does not begin the fight. The server stays paused until MissionTimerStart has been
  // called as well.
  server.Start();  // as after a reconnection
  take();
  stage.step(7000);
  EXPECT_EQ(take(), "");
  EXPECT_TRUE(server.IsPause());
  server.MissionTimerStart(), server.Start();
  stage.step(40);
  // The 7000 ms of waiting are dropped and the first turn gets just its own 40 ms. The same holds
  // after the portal below.
  EXPECT_DOUBLE_EQ(probe->lastElapsed, 0.04);

  vs_Portals& portals = server.MissionStage()->portals();
  portals.waitFor(stage.PLAYER);
  take();
  stage.step(7000);
  EXPECT_EQ(take(), "");
  portals.forget(stage.PLAYER);
  stage.step(40);
  EXPECT_DOUBLE_EQ(probe->lastElapsed, 0.04);
}

TEST_F(Root, EntitiesComeAndGoDuringAStep) {
  stage.beginArena();
  const auto first = add(1), second = add(2), third = add(3, true);
  EXPECT_FALSE(entities().Register(kv_Make<Probe>(2, log), true));
  // Changes the set of entities in the middle of the round. Entity 4 still gets its turn in this
  // step, while 1 leaves after everybody has had theirs, and once only although it was asked for
  // twice.
  first->onLoop = [&] { entities().destroyLater(1), entities().destroyLater(1), add(4); };
  stage.step();
  // There is no +2, because the second entity with that uid was refused.
  EXPECT_EQ(take(), "+3 1 2 3 4 -1 ~1 ");
  EXPECT_EQ(first->ID(), vs_CoreEntity::DISPOSED_ID);

  // Disposed from outside, 3 gets no further turn even though nobody removed it.
  third->dispose();  // still registered
  entities().Remove(2, false);
  entities().Remove(99, true);
  add(5);
  stage.step();
  entities().Clear();
  // Clear() disposes of the newest first. Entity 2 is missing because Remove took it out without
  // disposing of it, and an unknown uid such as 99 is ignored.
  EXPECT_EQ(take(), "~3 4 5 ~5 ~4 ");
  EXPECT_FALSE(second->IsGone());
}

TEST_F(Root, ABrokenEntityLeavesTheOthersTheirTurn) {
  stage.beginArena();
  add(1)->onLoop = [] { throw std::runtime_error("broken"); };
  add(2);
  int errors = 0;
  platform::setUncaughtHandler([&](const std::exception_ptr&) { ++errors; });
  stage.step(), stage.step();
  // The handler refers to the local counter, so it must not outlive this test.
  platform::setUncaughtHandler(nullptr);
  // The probe logs its turn before it throws. That it appears twice shows that an error does not
  // cost an entity its place.
  EXPECT_EQ(take(), "1 2 1 2 ");
  EXPECT_EQ(errors, 2);
}

TEST_F(Root, SearchesKeepTheOrderOfRegistration) {
  stage.beginArena();
  for (const std::uint32_t uid : {4, 1, 6, 3}) add(uid);
  const auto isProbe = [](const kv_IEntity&, const kv_IEntity& one) {
    return one.EType() == EntityType::None && one.ID() < 9;
  };
  const auto isNot6 = [](const kv_IEntity&, const kv_IEntity& one) { return one.ID() != 6; };
  // Both conditions must hold. The first leaves out the arena's own entities, the second drops 6,
  // and 4, 1, 3 remain in the order they were added.
  vs_EntityList found = entities().FindFromFunctions(stage.player(), {}, isProbe, isNot6);
  const auto ids = [&] {
    std::string text;
    for (const auto& one : found) text += std::to_string(one->ID());
    return text;
  };
  EXPECT_EQ(ids(), "413");

  using Entity = const kv_IEntity&;
  // A positive result puts a first. With 4 and 1 it is 1 - 0 = 1, so the even one leads.
  const auto evenFirst = [](Entity, bool, Entity a, Entity b) { return int(b.ID() % 2) - int(a.ID() % 2); };
  const auto byId = [](Entity, bool isAscending, Entity a, Entity b) {
    return (isAscending ? 1 : -1) * int(b.ID() - a.ID());
  };
  // The second rule decides where the first finds a tie: 1 and 3 are both odd, and descending
  // order puts 3 ahead.
  vs_EntityFactory::SortFromFunctions(stage.player(), found, {{evenFirst, true}, {byId, false}});
  EXPECT_EQ(ids(), "431");
}

TEST_F(Root, DelayedMessagesComeWhileItIsStoppedAndEndWithTheirMission) {
  stage.beginArena();
  add(1), add(2);
  stage.server().Stop();
  vs_MessageDispatcher& post = *vs_MessageDispatcher::INST;
  post.Send(200, kv_Make<Letter>(1));
  post.Send(100, kv_Make<Letter>(2));
  // Nobody has this uid, so the message is dropped without harm.
  post.Send(0, kv_Make<Letter>(77));
  post.Send(900, kv_Make<Letter>(1));
  stage.run(300);
  EXPECT_EQ(take(), "!2 !1 ");

  stage.beginArena();
  add(1);
  stage.server().Stop();
  take();
  // Long enough for the message due at 900 ms. The new entity has the same uid as its receiver and
  // still must not get it.
  stage.run(1000);
  EXPECT_EQ(take(), "");
}

TEST_F(Root, IdsStepOverUsersAndAreNeverGivenTwice) {
  const std::uint32_t last = vs_UIDUtil::NextEmptyUID();
  // Reserves the ids two and three ahead, so the next call gives last + 1 and the one after skips
  // to last + 4.
  for (const std::uint32_t ahead : {2, 3}) vs_UIDUtil::ReserveUserUID(last + ahead);
  EXPECT_EQ(last, 0x20000001u);
  EXPECT_EQ(vs_UIDUtil::NextEmptyUID(), last + 1);
  EXPECT_EQ(vs_UIDUtil::NextEmptyUID(), last + 4);
}

TEST_F(Root, RequestsAreServedWithoutAMission) {
  stage.send(CPacket_LOGIN_REQ{});
  stage.send(CPacket_HEARTBEAT_REQ{});
  stage.send(CPacket_WHISPER_MESSAGE_REQ{});
  stage.send(CPacket_USER_INFO_REQ{});
  // Sending only puts the requests in a queue; they are served by the Flush below.
  EXPECT_EQ(stage.ids(), "");
  EXPECT_EQ(stage.server().VSocketManager().Flush(), 4u);
  // All four are served, but only the login and the user info bring an answer.
  ASSERT_EQ(stage.ids(), "2 6");
  EXPECT_EQ(stage.heard<CPacket_USER_INFO_RES>()[0].m_LoginUserData.m_UserBasicInfo.m_wstrUserName, "testPC");
}

TEST_F(Root, EveryRequestWithItsDefaultsIsSurvivedInEveryPhase) {
  stage.rules.isOn = false;
  const auto sendAll = [&] {
    int served = 0;
    for (const kv_MessageType& type : kv_MessageTypes()) {
      if (type.id.direction != kv_MessageId::ToServer) continue;
      // Counts the requests that have a handler, yet the others are sent too. Each goes out once
      // from a real user and once from 77, whom nobody knows.
      served += vs_DefVServerPacket::INST().TableC2S().Processor(type.id.number) != nullptr;
      for (const std::uint32_t sender : {vs_Socket::FIRST_USER, 77u}) stage.send(kv_NetPacket(type).view(), sender);
    }
    stage.run(200);
    return served;
  };
  // This pins the number of handlers and has to change whenever a request gains or loses one. The
  // three rounds run without a mission, with one created but not begun, and in a fight.
  EXPECT_EQ(sendAll(), 19);
  stage.makeArena();
  ASSERT_TRUE(stage.create(stage.ARENA, stage.party()));
  sendAll();
  stage.beginArena();
  sendAll();
}

TEST_F(Root, AHandlersErrorIsReportedAndTheNextRequestServed) {
  stage.server();
  // Takes the place of the usual handler, so that the first of the two requests fails.
  vs_DefVServerPacket::INST().TableC2S().Regist<CPacket_HEARTBEAT_REQ>([](auto&) { throw std::runtime_error("ouch"); });
  stage.send(CPacket_HEARTBEAT_REQ{});
  stage.send(CPacket_LOGIN_REQ{});
  stage.step();
  EXPECT_EQ(stage.ids(), "2");
  EXPECT_NE(stage.reports.take().find("HEARTBEAT_REQ"), std::string::npos);
}

TEST_F(Root, ChatIsEchoedAndCommandsNeedTheSwitch) {
  stage.beginArena();
  const std::uint32_t wolf = stage.addMonster("wolf", 1900, 900).ID();
  stage.send(CPacket_CHAT_MESSAGE_REQ{"hello"});
  stage.send(CPacket_BUILDER_COMMAND_REQ{"/killall"});
  stage.step();
  const auto lines = stage.heard<CPacket_CHAT_MESSAGE_RES>();
  ASSERT_EQ(lines.size(), 1u);
  EXPECT_EQ(std::tie(lines[0].m_UserUID, lines[0].m_wstrNickName, lines[0].m_wstrMessage),
            std::tuple(stage.PLAYER, "Pip", "hello"));
  // With the switch off the command has no effect, and the single chat line above shows that it is
  // not echoed either.
  EXPECT_TRUE(stage.view.find(wolf));

  vs_Vars::BuilderCommands = true;
  for (const char* command : {"/killall", "/nonsense"}) stage.send(CPacket_BUILDER_COMMAND_REQ{command});
  stage.step();
  EXPECT_FALSE(stage.view.find(wolf));
  // The command takes the wolf away without a death notice and spares the player, and the unknown
  // command does nothing.
  EXPECT_TRUE(stage.heard<CPacket_DIE_NOTIFY>().empty());
  EXPECT_TRUE(stage.player().IsAlive());
}

}  // namespace
