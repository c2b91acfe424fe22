/*
 * Tests the connection's upkeep: the loading mask, the noted errors, the ways taken after a lost
 * connection, and the heartbeat. A test clock drives the timers, a wire shows the bytes sent, and
 * a noting session records the calls made on it as text. Losses are noticed in Flush, so tests
 * close the wire, flush and then read the notes. Interfaces, mask and heartbeat timer are global,
 * so the fixture and tests set them back.
 */
#include <gtest/gtest.h>

#include "base/debugger.h"
#include "data/constants/const_vars.h"
#include "noting_session.h"
#include "platform/clock.h"
#include "platform/system/facts.h"
#include "protocol/client_packets.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/system_messages.h"
#include "protocol/sockets/heartbeat.h"
#include "support/wire.h"

namespace {

using namespace kv_NetworkUtil;

class Switchboard : public testing::Test {
 protected:
  Switchboard() { platform::setNetworkInterfaces(std::vector<platform::NetworkInterface>{{"eth0", false}}); }
  ~Switchboard() override {
    platform::setNetworkInterfaces(std::nullopt);
    kv_ConstVars::SOCKETHEARTBEAT_TIMER = 15000;
  }

  // A sign for each of so many timer events: whether it has brought a beat.
  std::string beats(int events) {
    std::string signs;
    while (events-- > 0) {
      clock.advance(3000);
      Flush();
      const std::string bytes = wire.read();
      // A beat is exactly these two requests, in this order.
      signs += bytes.empty() ? '.' : bytes == framesOf(CPacket_HEARTBEAT_REQ{}, CPacket_CURRENT_DATE_REQ{}) ? 'B' : '?';
    }
    return signs;
  }

  // Declared first, so it is there before the other members and outlives them.
  platform::TestClock clock;
  Wire wire;
  kv_Ref<NotingSession> session = kv_Make<NotingSession>();
  kv_SocketHeartBeat& heart = kv_SocketHeartBeat::INST();
};

TEST_F(Switchboard, TheBitThatFillsTheMaskSendsOnceALogin) {
  for (int login = 0; login < 2; ++login) {
    Clear_LoadingMask();
    // Bits 16, 32 and 128 are never set, so the mask is full without them.
    for (const int bit : {1, 2, 4, 8, 64, 256, 512, 1024}) Set_LoadingMask(bit);
    EXPECT_EQ(Flush(), 0u);
    // Repeated bits must not send the message again. Only Clear_LoadingMask, at the next login,
    // makes that possible.
    Set_LoadingMask(2048), Set_LoadingMask(2048), Set_LoadingMask(1);
    Flush();
    EXPECT_EQ(wire.read(), framesOf(CPacket_LOADING_COMPLETE_REQ{}));
    clock.advance(5000);
  }
}

TEST_F(Switchboard, KeepsTheNewestErrors) {
  EXPECT_FALSE(GetLastError());
  for (std::uint32_t code = 1; code <= 101; ++code) PrintError(code);
  EXPECT_EQ(GetLastError()->m_nErrorCode, 101u);
}

TEST_F(Switchboard, ALostConnectionGoesTheFirstWayThatApplies) {
  using S = NotingSession;
  // An invited session is restored and then goes on by its login state, with guests going to the
  // login. Otherwise the overlay is asked for, and exit follows only if it neither opens nor runs
  // and no popup is up. A disposed session gets no calls.
  const std::pair<void (*)(S&), std::string> cases[] = {
      {[](S& s) { s.invited = true, s.state = LOGINSTATE_NUV_SMARTDEVICE; }, "restore begin state7 nuv "},
      {[](S& s) { s.invited = true, s.state = LOGINSTATE_NUV_LOGINSKIP; }, "restore begin state7 nuv "},
      {[](S& s) { s.invited = true, s.state = LOGINSTATE_NUV_PC; }, "restore begin check "},
      {[](S& s) { s.invited = true, s.state = LOGINSTATE_PYX_PC; }, "restore begin login "},
      {[](S& s) { s.invited = true, s.state = LOGINSTATE_NUV_PC, s.channel = kv_LoginChannelType::GUEST; },
       "restore begin login "},
      {[](S& s) { s.invited = s.hasHungUp = true; }, "restore begin "},
      {[](S& s) { s.overlayOpens = true; }, "overlay? "},
      {[](S&) {}, "overlay? exit "},
      {[](S& s) { s.overlayRuns = true; }, "overlay? "},
      {[](S& s) { s.popups = 1; }, "overlay? "},
      {[](S& s) { s.dispose(); }, ""}};
  for (const auto& [prepare, calls] : cases) {
    // A new session for each case, since the flags set by prepare would carry over.
    session = kv_Make<S>();
    prepare(*session);
    wire.close();
    Flush();
    EXPECT_EQ(session->take(), calls);
    wire.connect();
  }
}

TEST_F(Switchboard, ARefusedLoginMayBeTypedAnew) {
  session->popups = 1;  // which says why
  for (const bool isLoggedIn : {false, true}) {
    Clear_LoadingMask();
    // An open popup holds off the exit only before the login; with this bit set, the loss ends in
    // exit all the same.
    if (isLoggedIn) Set_LoadingMask(ELOAD_STATE::LOGIN);
    wire.close();
    Flush();
    EXPECT_EQ(session->take(), isLoggedIn ? "overlay? exit " : "overlay? ");
    wire.connect();
  }
}

TEST_F(Switchboard, TheHeartBeatsOnLoopbackWithoutANetworkUntilTheClose) {
  heart.Start(), heart.Start();
  // The timer of 15000 is reached at every fifth event of 3000, and the second Start adds no
  // beats.
  EXPECT_EQ(beats(10), "....B....B");
  heart.Stop();
  EXPECT_EQ(beats(13), ".............");
  heart.Start();
  // 39 seconds stopped and 3 more make 42: one beat, with 12 left over. The next event reaches 15
  // and beats again; the third has only 3.
  EXPECT_EQ(beats(3), "BB.");  // one for the whole gap, and its remainder counts
  kv_ConstVars::SOCKETHEARTBEAT_TIMER = 0;
  EXPECT_EQ(beats(2), "BB");

  wire.close();
  Flush();
  EXPECT_FALSE(heart.running());
}

struct FarSocket final : kv_CoreSocketManager {
  FarSocket() : kv_CoreSocketManager(PhysicalSocket().TableC2S(), PhysicalSocket().TableS2C()) {}
  void Close() override { open = false; }
  bool Connected() const override { return open; }
  bool needsNetwork() const override { return true; }
  bool Send(kv_MessageRef) override {
    // The network is gone before a beat is due, so anything sent here is an error.
    ADD_FAILURE();
    return false;
  }
  std::uint32_t Flush() override { return 0; }
  bool open = true;
};

TEST_F(Switchboard, ALostNetworkClosesTheSocketTellsAndAsksUntilTheOverlayOpens) {
  const auto far = kv_Make<FarSocket>();
  heart.Reset(*far);
  heart.Start();
  clock.advance(3000);
  // Closed at the first event, long before the 15 seconds of a beat.
  EXPECT_FALSE(far->Connected());
  clock.advance(3000);
  session->overlayOpens = true;
  // Ten more events could pass in this time, yet the notes hold only four questions in all, as an
  // opened overlay ends the asking.
  clock.advance(30000);
  EXPECT_EQ(session->take(), "overlay? overlay? exit overlay? overlay? ");
}

}  // namespace
