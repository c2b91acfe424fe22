/*
 * Sends delayed messages through a dispatcher and compares what arrives, and when, with an
 * expected timeline. The fixture resets the shared event and time helpers, a test clock is moved
 * by hand, and the log is then read as entries of text, @ and clock time.
 */
#include "base/events/message_dispatcher.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "base/events/event_helper.h"
#include "base/time/time_helper.h"
#include "support/timeline.h"

namespace {

struct Message : kv_IMessage {
  Message(std::string text, std::uint32_t receiver = 1) : text(std::move(text)), receiver(receiver) {}
  std::uint32_t Receiver() const override { return receiver; }
  std::string text;
  std::uint32_t receiver;
};

struct Dispatcher : kv_MessageDispatcher, kv_IMessageReceiver {
  explicit Dispatcher(Timeline& log) : log(log) {}
  kv_IMessageReceiver* GetReceiver(std::uint32_t UId) override { return UId == 1 ? this : nullptr; }
  bool MessageHandler(kv_IMessage& message) override {
    auto& text = static_cast<Message&>(message).text;
    // Throwing before the text is logged keeps it out of the timeline, so the test sees just
    // whether later messages still arrive.
    if (text == "broken") throw std::runtime_error(text);
    log(text);
    if (text == "first") Send(0, kv_Make<Message>("inner"));
    return true;
  }
  Timeline& log;
};

struct Messages : testing::Test {
  Messages() { qd_EventHelper::reset(), qd_TimeHelper::reset(); }
  void send(int delay, std::string text) { dispatcher->Send(delay, kv_Make<Message>(std::move(text))); }
  std::string after(int ms) {
    clock.advance(ms);
    return log.take();
  }
  platform::TestClock clock;
  Timeline log;
  // Declared after the log, since the dispatcher holds a reference to it and members are destroyed
  // in reverse order.
  kv_Ref<Dispatcher> dispatcher = kv_Make<Dispatcher>(log);
};

TEST_F(Messages, ArriveInOrderThoughOneFails) {
  send(300, "c");
  send(100, "first");
  send(200, "broken");
  send(200, "b");
  dispatcher->Send(150, kv_Make<Message>("nobody", 2));
  send(0, "now");
  send(-5, "now");
  EXPECT_EQ(log.take(), "now@0 now@0");
  EXPECT_EQ(after(1000), "first@100 inner@100 b@200 c@300");
}

TEST_F(Messages, FollowTheGameClock) {
  send(1000, "fast");
  qd_TimeHelper::SetTimeScale(2);
  EXPECT_EQ(after(600), "fast@500");
  // At double speed 300 game milliseconds take 150 real ones. 100 pass before the pause and 50
  // after it: 600 + 100 + 60000 + 50 = 60750.
  send(300, "paused");
  clock.advance(100);
  qd_TimeHelper::PauseTick(1);
  EXPECT_EQ(after(60000), "");
  qd_TimeHelper::ResumeTick(1);
  EXPECT_EQ(after(100), "paused@60750");
}

TEST_F(Messages, ClearedOnesAreNeverDelivered) {
  // The extra reference lets the test question the message after clear.
  auto message = kv_Make<Message>("old");
  dispatcher->Send(100, message);
  dispatcher->clear();
  EXPECT_TRUE(message->IsGone());
  send(200, "new");
  EXPECT_EQ(after(300), "new@200");
  send(100, "disposed");
  dispatcher->dispose();
  EXPECT_EQ(after(300), "");
}

}  // namespace
