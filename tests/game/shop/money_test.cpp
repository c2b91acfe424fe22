/*
 * Buys a pack by each way to pay while one billing request at a time is spoiled, left unanswered,
 * answered late or outlived by the client, and checks afterwards that the balance has grown by
 * just what was paid. A Way supplies the request paths to disturb, Money prepares the web server's
 * replies to them, and expectFairness() compares server, client and store. Traced lines gather in
 * one text under a mutex, where the log is searched for secrets at the end.
 */
#include <fmt/format.h>

#include <algorithm>
#include <atomic>
#include <mutex>

#include "game/shop/customer.h"
#include "platform/trace.h"
#include "protocol/messages/shop_messages.h"
#include "server/game/refusals.h"
#include "support/spoiled_replies.h"

// Whatever fails on the way, what was paid is credited, once.

namespace {

using Reply = WebServer::Reply;

constexpr const char *POINTS = "/billing/user/get_point", *CHECK = "/billing/user/is_adult",
                     *AGE = "/billing/user/check_age_billing", *KEY = "/billing/user/check_billing_session_key",
                     *RECEIPT = "/billing/google/billing";

struct Way {
  WayToPay pay;
  std::vector<const char*> requests;
};
// GoogleTest finds this by the argument's type and names the way in its messages instead of
// dumping its bytes.
void PrintTo(const Way& way, std::ostream* out) { *out << way.pay.name; }
const Way WAYS[] = {
    {ON_PHONE, {CHECK, AGE, KEY, RECEIPT}}, {BY_PORTAL, {POINTS, CHECK, AGE}}, {BY_OPERATOR, {POINTS, CHECK, AGE}}};

std::mutex logMutex;
// Allocated and never freed, so that a line traced while the process ends still finds its string.
std::string& logText = *new std::string;  // everything that the client has traced
void keepLine(std::string_view line) {
  const std::lock_guard lock(logMutex);
  logText.append(line) += '\n';
}

// A server's thread waits at it with its answer.
class Gate {
 public:
  // Tells of the arrival before it blocks, so that buyUntil() can stop as soon as the answer is
  // held.
  void wait() {
    isReached = true;
    while (!m_isOpen) std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  void open() { m_isOpen = true; }
  std::atomic<bool> isReached = false;

 private:
  std::atomic<bool> m_isOpen = false;
};

class Money : public testing::TestWithParam<Way>, protected Customer {
 protected:
  Money() : Customer(GetParam().pay) {
    platform::setTrace(keepLine);
    // Payments less what the store still holds are the consumed ones: with two payments and one
    // pack still owned, at least one order must already be credited.
    robot.rig().polls.push_back([this] {
      EXPECT_LE(phone.payments - phone.owned.size(), account().m_vecCreditedOrder.size()) << "consumed, not credited";
    });
  }

  // Who has told an age is not asked again.
  void forgetAgeFor(const char* path) {
    // With an age on record no age request is sent, and the reply prepared for that path would
    // stay unused.
    if (path == AGE) account().m_nAgeBracket = 0;
  }

  // Taps twice, and goes on until the server holds its answer.
  void buyUntil(const std::atomic<bool>& isHeld) {
    PackPurchase::begin(pack);
    PackPurchase::begin(pack);
    answerAll([&] { return isHeld.load(); });
    EXPECT_TRUE(isHeld) << "not asked for";
  }

  // The server's thread refers to a gate on this stack, so the gate has to open before the turn of
  // the loop ends. The robot must not wait for the network meanwhile, as the held request stays
  // under way until then.
  void whileEachAnswerIsHeld(const std::function<void()>& meanwhile, const std::function<void()>& afterwards) {
    for (const char* const path : GetParam().requests) {
      SCOPED_TRACE(path);
      Gate gate;
      web.next(path, [&](Reply&) { gate.wait(); });
      forgetAgeFor(path);
      robot.rig().waitsForNetwork = false;
      buyUntil(gate.isReached);
      meanwhile();
      gate.open();
      robot.rig().waitsForNetwork = true;
      afterwards();
      arrive();
      expectFairness();
    }
  }

  void expectFairness() {
    robot.server.settle();
    // Both sums count from the start of the test, so this can be called after every step: after
    // two payments the gain is twice SIZE, neither more nor less.
    EXPECT_EQ(balance(), cashBefore + paidTimes() * SIZE);
    EXPECT_EQ(paidCash(account()), paidBefore + paidTimes() * SIZE);
    EXPECT_TRUE(phone.owned.empty());
    EXPECT_EQ(kv_UserDB::UserStatusModel().Cash(), balance()) << "the balance shown";
    EXPECT_FALSE(robot.client().IsLock_Input());
  }

  void expectNoSecretsInTheLog() {
    const std::lock_guard lock(logMutex);
    const auto expectNone = [](const std::string& secret) { EXPECT_EQ(logText.find(secret), logText.npos) << secret; };
    expectNone(qd_LoginHelper::GameSessionKey());
    for (const BillingKey& key : account().m_vecBillingKey) expectNone(key.m_strKey);
    for (const StoreOrder& order : account().m_vecCreditedOrder) expectNone(order.m_strId);
    // An empty text is found at the start of every log, so requests without a signature are passed
    // over.
    for (const WebServer::Request& request : web.requests())
      if (const auto signature = WebServer::field(request, "signature"); !signature.empty()) expectNone(signature);
  }

  // Taken after the Customer base is built and before any purchase, as the zero point of
  // expectFairness().
  const int cashBefore = balance(), paidBefore = paidCash(account());
};

TEST_P(Money, IsCreditedOnceWhateverBecomesOfRequestsAndAnswers) {
  for (const char* const path : GetParam().requests) {
    SCOPED_TRACE(path);
    for (const auto& [name, spoil] : FAILURES) {
      SCOPED_TRACE(name);
      web.next(path, spoil);
      forgetAgeFor(path);
      buy();
      arrive();
      expectFairness();
    }
    // Shows that the path was asked at all; otherwise the failures above would have proved
    // nothing.
    EXPECT_GT(std::ranges::count(web.requests(), std::string(path), &WebServer::Request::target), 0);
    const int before = paidTimes();
    web.on(path, [](const auto&) { return Reply{.end = Reply::Mute}; });
    forgetAgeFor(path);
    buy();
    // On a phone the key and the receipt are asked for once the store has been paid, so silence
    // there still adds one payment, and silence earlier adds none. The pointers can be compared
    // because WAYS is filled from these same constants.
    EXPECT_EQ(paidTimes(), before + (path == KEY || path == RECEIPT));
    // Puts the working answers back in place of the mute one.
    serveBilling(web, *robot.server.operator->());
    arrive();
    expectFairness();
  }
  const int before = paidTimes();
  buy();
  EXPECT_EQ(paidTimes(), before + 1);
  expectFairness();

  // The request for the new balance is first ignored and then refused; after a third purchase the
  // balance shown must have caught up with all three.
  robot.server.next<CPacket_REFRESH_CASH_REQ>().ignore();
  buy();
  robot.server.next<CPacket_REFRESH_CASH_REQ>().refuse<CPacket_REFRESH_CASH_RES>(TOO_LITTLE_CASH);
  buy();
  arrive();
  expectFairness();
  expectNoSecretsInTheLog();
}

TEST_P(Money, IsCreditedOnceWhenAnAnswerIsLate) {
  // Clears the indicator that would keep a second tap out, and taps while the first answer is
  // still held.
  const auto tapAgain = [this] {
    robot.wait(7000);
    qd_LoadingBarHelper::EndSemiLoading();  // as any picture's arrival does
    PackPurchase::begin(pack);
    robot.wait(200);
  };
  whileEachAnswerIsHeld(tapAgain, [this] { answerAll(); });
}

TEST_P(Money, IsCreditedOnceWhenTheClientDies) {
  const auto startAgain = [this] {
    robot.restart();
    ASSERT_TRUE(logIn(robot.server, "ann"));
  };
  // The client ends while its answer is held and starts again once the gate is open, so that
  // answer finds nobody.
  whileEachAnswerIsHeld([this] { robot.end(); }, startAgain);
}

INSTANTIATE_TEST_SUITE_P(, Money, testing::ValuesIn(WAYS),
                         [](const auto& way) { return std::string(way.param.pay.name); });

}  // namespace
