/*
 * Sends bytes and requests through the physical and the virtual socket and compares what comes out
 * at either end. Bytes written to the wire become frames in a Flush, their answers go to a hook in
 * packets, and the hook appends to the text in events. Connects, closes and errors land in the
 * same text, so one string shows the order of answers and events together. Requests travel the
 * other way and reach the wire with a Flush. Lock times follow the test clock, which moves when a
 * test advances it.
 */
#include <gtest/gtest.h>

#include <chrono>
#include <random>
#include <thread>

#include "base/events/event_helper.h"
#include "base/time/time_helper.h"
#include "platform/clock.h"
#include "protocol/client_packets.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/messages/system_messages.h"
#include "protocol/sockets/send_locker.h"
#include "protocol/sockets/virtual_socket.h"
#include "support/reports.h"
#include "support/wire.h"

namespace {

using namespace std::string_literals;
using kv_NetworkUtil::Flush;
using Words = CPacket_EMERGENCY_NOTIFY;
using Command = CPacket_BUILDER_COMMAND_REQ;

struct Events : kv_IBase {
  void hear(kv_Event& event) { text += event.type.text + " "s; }
  void hearError(kv_Event& event, const platform::IoError&) { hear(event); }
  std::string text;
};

class Sockets : public testing::Test {
 protected:
  Sockets() {
    qd_TimeHelper::reset();
    clock.advance(1);
    socket.addEventListener<&Events::hear>(socket.CONNECT, events.get());
    socket.addEventListener<&Events::hear>(socket.CLOSE, events.get());
    socket.addEventListener<&Events::hearError>(socket.IO_ERROR, events.get());
    // The text is noted before the action runs, so a hook that throws or closes the socket still
    // leaves its "act".
    packets.onAnswer<Words>([this](const Words& words) {
      events->text += words.m_wstrMessage + ' ';
      if (words.m_wstrMessage == "act") action();
    });
  }
  std::string heard() { return std::exchange(events->text, {}); }

  platform::TestClock clock;
  Wire wire;
  Reports reports;
  kv_DefClientPacket& packets = kv_DefClientPacket::INST();
  kv_PSocketManager& socket = kv_NetworkUtil::PhysicalSocket();
  vs_SocketServer& queues = kv_NetworkUtil::VirtualServerSocket();
  kv_Ref<Events> events = kv_Make<Events>();
  std::function<void()> action;
};

TEST_F(Sockets, FramesAreFoundWhereverTheBytesAreCut) {
  // A frame starts with its size, header of four bytes included, and its number, both low byte
  // first. The first unknown frame has size 6, number 18 and the body "ab"; the second has size 4
  // and no body. The long body has 9 bytes: 4 of header, 2 of text length, "b", and two more which
  // are ignored.
  const std::string unknown = "\6\0\x12\0ab\4\0\xFF\xFF"s, longBody = "\x09\0\xB0\0\1\0bzz"s;
  const std::string bytes = framesOf(Words{"a"}) + unknown + longBody + framesOf(Words{"c"});
  // The cuts include 0 and the full size, where one of the two writes is empty.
  for (std::size_t cut = 0; cut <= bytes.size(); ++cut) {
    wire.write(bytes.substr(0, cut));
    // The upper 16 bits of the result count the frames of the physical socket. Both unknown frames
    // count too, which makes 5 although three are heard.
    const std::uint32_t first = socket.Flush() >> 16;
    wire.write(bytes.substr(cut));
    EXPECT_EQ(first + (socket.Flush() >> 16), 5u);
    EXPECT_EQ(heard(), "a b c ") << cut;
  }
  EXPECT_EQ(reports.take(), "");
}

TEST_F(Sockets, AShortBodyIsSkippedAndAnImpossibleSizeCloses) {
  // The sizes are 3 and 0, both below the four bytes of the header, and 0x8000 = 32768, one more
  // than a signed 16-bit number holds.
  for (const auto& size : {"\3\0"s, "\0\0"s, "\0\x80"s}) {
    // The first frame promises a text of 5 bytes but carries one. It is reported and skipped, and
    // "a" behind it still arrives, whereas "b" behind the impossible size is lost with the
    // connection.
    wire.write("\7\0\xB0\0\5\0x"s + framesOf(Words{"a"}) + size + "\xB0\0"s + framesOf(Words{"b"}));
    Flush();
    EXPECT_EQ(heard(), "a close ");
    EXPECT_EQ(reports.take(), "EMERGENCY_NOTIFY came too short\nthe server sent a frame of an impossible size\n");
    EXPECT_FALSE(socket.Send(Command{}));
    wire.connect();
    EXPECT_EQ(heard(), "connect ");
  }
}

TEST_F(Sockets, TheLastFramesComeBeforeTheCloseAndAFailedConnectIsOneError) {
  socket.Send(Command{"unread"});
  Flush();
  // The last byte begins a frame that will never be whole, and it must not hold back the close.
  wire.write(framesOf(Words{"a"}, Words{"b"}) + "\x20");
  wire.close();
  socket.Send(Command{"too late"});
  // The second Flush shows that the close is announced once.
  Flush(), Flush();
  EXPECT_EQ(heard(), "a b close ");

  socket.Connect("127.0.0.1", 1);  // where nobody listens
  EXPECT_EQ(heard(), "");
  // Connect does not announce the failure itself; the error comes in a later turn, and no close
  // follows it.
  turnsUntil([this] { return !events->text.empty(); });
  Flush();
  EXPECT_EQ(heard(), "io_error ");
}

TEST_F(Sockets, ASlowHookLeavesTheOtherAnswersToARoundOfTheNextFrame) {
  // The sleep is in real time, which the test clock does not affect, and it uses up what one frame
  // grants to answers.
  action = [] { std::this_thread::sleep_for(std::chrono::milliseconds(110)); };
  wire.write(framesOf(Words{"act"}, Words{"next"}));
  wire.close();
  // More rounds within the same frame do not help: "next" and the close behind it wait until
  // ForceFlush has begun another frame.
  for (int round = 0; round < 6; ++round) socket.Flush();
  EXPECT_EQ(heard(), "act ");
  qd_EventHelper::ForceFlush();
  socket.Flush(), socket.Flush();
  EXPECT_EQ(heard(), "next close ");
}

TEST_F(Sockets, AnAnswerHookMayDoAnything) {
  // Runs a hook on the first of two answers and returns what was heard. Cases that drop the
  // connection ask for one frame.
  const auto run = [this](std::function<void()> inHook, int frames = 2) {  // on a busy machine the first is cut off
    action = inHook;
    wire.write(framesOf(Words{"act"}, Words{"next"}));
    for (int frame = 0; frame < frames; ++frame) socket.Flush(), qd_EventHelper::ForceFlush();
    return heard();
  };
  EXPECT_EQ(run([] { throw std::runtime_error("oops"); }), "act next ");
  EXPECT_EQ(reports.take(), "Protocal Receive handler error S2C 176\n");
  // A Flush from inside a hook handles nothing and returns 0, so "next" is not delivered in the
  // middle of "act".
  EXPECT_EQ(run([] { EXPECT_EQ(Flush(), 0u); }), "act next ");
  EXPECT_EQ(run(kv_NetworkUtil::SwitchVirtualServer), "act next ");
  EXPECT_EQ(run([this] { socket.Send(Command{"x"}); }), "act next ");
  EXPECT_EQ(wire.read(), framesOf(Command{"x"}));

  // A new connection inherits nothing from the old one: "next" is not heard, and the request
  // "lost" is missing from the wire when it is read at the end.
  EXPECT_EQ(run([this] { socket.Send(Command{"lost"}), socket.Connect("127.0.0.1", wire.port()); }, 1), "act ");
  wire.accept();
  // The connect of the case before is heard first. Closing from our own side raises no close
  // event.
  EXPECT_EQ(run([this] { socket.Close(); }, 1), "connect act ");
  EXPECT_EQ(wire.read(), "");
}

TEST_F(Sockets, ASendHookCountsRefusesAndSendsFirst) {
  // The hook runs inside Send, before the request is queued. That is why each heartbeat precedes
  // its command, and why the heartbeat of the refused "no" goes out all the same. The count
  // includes refused requests: "no" is 1 and "yes" is 2.
  packets.onSend<Command>([this](Command& request, std::uint32_t count) {
    socket.Send(CPacket_HEARTBEAT_REQ{count});
    if (request.m_wstrCommand == "close") socket.Close();
    return request.m_wstrCommand != "no";
  });
  EXPECT_FALSE(socket.Send(Command{"no"}));
  EXPECT_TRUE(socket.Send(Command{"yes"}));
  EXPECT_FALSE(socket.Send(CPacket_VERSION_RES{}));  // no request, though one has its number
  EXPECT_EQ(wire.read(), "");
  Flush();
  EXPECT_EQ(wire.read(), framesOf(CPacket_HEARTBEAT_REQ{1}, CPacket_HEARTBEAT_REQ{2}, Command{"yes"}));
  // The hook agrees to this one but has closed the socket, so Send still fails.
  EXPECT_FALSE(socket.Send(Command{"close"}));
}

TEST_F(Sockets, ARequestThatIsTooLongIsReportedAndStartsNoLock) {
  kv_NetSendLocker::INST().Regist_LockRS(Command::ID.number, Words::ID.number);
  // 4 bytes of header, 2 of text length and 32762 of text make 32768, one above the limit. With
  // 32761 the frame fits exactly, and it would be refused if the failed attempt had started the
  // lock.
  EXPECT_FALSE(socket.Send(Command{std::string(32762, 'x')}));
  EXPECT_EQ(reports.take(), "BUILDER_COMMAND_REQ is too long to be sent\n");
  EXPECT_TRUE(socket.Send(Command{std::string(32761, 'x')}));
}

TEST_F(Sockets, WhatTheSystemDoesNotTakeLeavesLater) {
  std::string sent, came;
  // About 15 MB are queued before anything is read. The letter changes with each request, so lost
  // or swapped pieces show.
  for (int i = 0; i < 500; ++i) {
    Command command{std::string(30000, char('a' + i % 26))};
    socket.Send(command);
    sent += framesOf(command);
  }
  // Both ends must take turns, since reading is what makes room for the next Flush to send more.
  EXPECT_TRUE(turnsUntil([&] { return Flush(), (came += wire.read()).size() >= sent.size(); }));
  // EXPECT_EQ would print both strings on a failure, megabytes of them.
  EXPECT_TRUE(came == sent);
}

TEST_F(Sockets, SurviveRandomBytes) {
  // The fixed seed gives the same bytes on each run.
  std::mt19937 dice(19);
  for (int round = 0; round < 1000; ++round) {
    std::string bytes(4 + dice() % 120, 0);
    // Three of four bytes are zero, which keeps many lengths and counts small enough to get past
    // the first field.
    for (char& byte : bytes) byte = char(dice() % 4 ? 0 : dice());
    // The first 980 rounds get a true size, at most 123, and so hold exactly one frame. The last
    // 20 keep random headers, which may be incomplete or close the connection.
    if (round < 980) bytes.replace(0, 4, {char(bytes.size()), 0, char(dice()), 0});
    if (!socket.Connected()) wire.connect();
    wire.write(bytes);
    const std::uint32_t frames = socket.Flush() >> 16;
    EXPECT_TRUE(round >= 980 || frames == 1);
  }
}

TEST_F(Sockets, TheVirtualOneHandsOverCopiesOnlyWhileItIsCurrent) {
  action = [] { throw std::runtime_error("oops"); };
  for (const char* text : {"a", "act", "b"}) queues.SendS2C(Words{text});
  queues.SendS2C(CPacket_VS_MISSION_RETIRE_RES{});
  // The virtual queue is not read while the physical socket is the current one.
  EXPECT_EQ(Flush(), 0u);

  kv_NetworkUtil::SwitchVirtualServer();
  wire.write(framesOf(Words{"real"}));
  // The lower half counts the 4 virtual answers and the upper half the 1 real frame. The virtual
  // ones are heard first, and the throw in "act" does not stop "b".
  EXPECT_EQ(Flush(), 4u + (1 << 16));
  EXPECT_EQ(heard(), "a act b real ");
  EXPECT_EQ(reports.take(), "Protocal Receive handler error S2C 176\n");

  auto& cached = packets.Cached<CPacket_LOGIN_REQ>();
  // The same cached object is sent twice with different values. Reading 70000 back shows that Send
  // queued a copy, not a reference to the object.
  for (const int platform : {70000, 1}) cached.m_sPlatform = platform, kv_NetworkUtil::CurrentSocket().Send(cached);
  EXPECT_EQ(queues.ReadC2S()->as<CPacket_LOGIN_REQ>()->m_sPlatform, 70000);
  EXPECT_EQ(queues.AvailableC2S(), 1u);
}

TEST_F(Sockets, ALockHoldsOnBothUntilAnswerNoticeOrTimeOut) {
  kv_NetworkUtil::SwitchVirtualServer();
  kv_CoreSocketManager& virtual_ = kv_NetworkUtil::CurrentSocket();
  const auto moves = [&](kv_CoreSocketManager& manager) { return manager.Send(CPacket_MOVE_REQ{}); };
  const auto after = [&](int ms) { return clock.advance(ms), Flush(), clock.advance(1); };

  EXPECT_TRUE(moves(socket));
  // The lock taken through one socket also refuses the request on the other.
  EXPECT_FALSE(moves(socket) || moves(virtual_));
  queues.SendS2C(CPacket_MOVE_RES{});
  after(100);
  EXPECT_TRUE(moves(virtual_));
  wire.write(framesOf(CPacket_MOVE_NOTIFY{.m_UserUID = 99}));
  // The two waits were 100 and 301 ms, whose mean of 200.5 is given below as 200.
  after(301);
  EXPECT_TRUE(moves(socket));
  EXPECT_EQ(kv_NetSendLocker::INST().GetAveResponsedTick(15), 200);

  // This notice does not belong to the move request, so the lock stays. The minute that passes
  // while the tick is paused does not count towards its 5000 ms.
  queues.SendS2C(CPacket_ATTACK_BEGIN_NOTIFY{});
  qd_TimeHelper::PauseTick(qd_TimeHelper::Key_Debugger);
  after(60000);
  qd_TimeHelper::ResumeTick(qd_TimeHelper::Key_Debugger);
  clock.advance(4999);
  // The refused attempt does not start the time anew, since one millisecond later the request
  // passes.
  EXPECT_FALSE(moves(socket));
  clock.advance(1);
  EXPECT_TRUE(moves(socket));
}

TEST_F(Sockets, RequestsHaveTheirLocksAndNoSlotIsGivenTwice) {
  kv_NetSendLocker& locker = kv_NetSendLocker::INST();
  // Answers 16 and 17 already belong to request 15. The second call is refused as a whole: request
  // 32 has no entry in the list below, not even for 61.
  EXPECT_FALSE(locker.Regist_LockRS(32, 16));
  EXPECT_FALSE(locker.Regist_LockRS(32, 61, 17));
  std::string locks;
  // Both loops start below and end at the maximum, so numbers at and beyond the edges are tried as
  // well.
  for (int request = -1; request <= vs_C2S::MAX; ++request)
    for (int answer = -1; answer <= vs_S2C::MAX; ++answer) {
      clock.advance(1);
      locker.OnSend(request);
      // A request that takes no lock needs no more answers tried.
      if (!locker.IsLock(request)) break;
      locker.OnRecv(answer, Words{});
      if (!locker.IsLock(request)) locks += std::to_string(request) + '-' + std::to_string(answer) + ' ';
    }
  EXPECT_EQ(locks,
            "13-13 15-16 15-17 17-20 17-21 22-39 22-40 34-63 42-74 44-79 45-80 55-111 56-112 58-114 69-126 75-133 "
            "86-147 88-148 89-150 90-151 91-152 92-153 99-165 99-166 101-169 103-173 104-174 ");
}

}  // namespace
