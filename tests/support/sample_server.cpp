/*
 * Runs a game server in the test's own thread and lets a test spoil single requests. A request
 * goes through receive(), which logs it and lets the first fault queued for its type decide
 * whether it is served, skipped or kept waiting. turn() moves the client's network, the server,
 * the loop and the late events one round on; waitUntil() and settle() repeat it.
 */
#include "support/sample_server.h"

#include <gtest/gtest.h>

#include <climits>

#include "base/events/event_helper.h"
#include "platform/loop.h"
#include "protocol/network_util.h"
#include "support/sample_tables.h"

void SampleServer::Fault::instead(std::function<void(Session&)> action) {
  m_spoil = [action](Session& session) { return action(session), GameServer::Skip; };
}

void SampleServer::Fault::ignore() {
  instead([](Session&) {});
}

void SampleServer::Fault::delay(int ms) {
  // The time runs from the first attempt, not from the call of delay(): with 200 ms and a first
  // attempt at 1000, the request waits until 1200.
  m_spoil = [ms, due = std::optional<std::int64_t>()](Session&) mutable {
    if (!due) due = platform::nowMs() + ms;
    return platform::nowMs() < *due ? GameServer::Wait : GameServer::Serve;
  };
}

void SampleServer::Fault::dropBefore() { instead(&Session::drop); }

void SampleServer::Fault::dropAfter() {
  // The session is dropped first, but the verdict is still Serve, so the handler runs.
  m_spoil = [](Session& session) { return session.drop(), GameServer::Serve; };
}

void SampleServer::Fault::garbage(std::string bytes) {
  instead([bytes](Session& session) { session.sendBytes(bytes); });
}

SampleServer::SampleServer() : onFailure([](const std::string& why) { ADD_FAILURE() << "game server: " << why; }) {
  start(0);
}

SampleServer::~SampleServer() = default;

void SampleServer::start(int port) {
  // emplace destroys the server before it makes the next, so restart() can take the same port
  // again.
  m_server.emplace(GameServer::Settings{.worldFile = worldFile(),
                                        .port = port,
                                        .password = PASSWORD,
                                        .date = [this] { return date(); },
                                        .failed = [this](const std::string& why) { onFailure(why); }});
  // Whoever has never had a login bonus has had today's, or it would stand in every test's way.
  m_server->atLogin.push_back([](Session& session) {
    if (int& day = session.account().m_DailyBonus.m_nDay; day == 0) day = INT_MAX;
  });
  m_server->faults.received = [this](Session& session, kv_MessageView request) { return receive(session, request); };
  m_server->faults.sent = [this](kv_MessageView message) { note(message); };
}

void SampleServer::restart() {
  // The address is no part of the settings and would be lost with the old server. Queued faults
  // and the log belong to this class and outlast the restart.
  const std::string webAddress = m_server->webAddress;
  start(port());
  m_server->webAddress = webAddress;
}

Account& SampleServer::add(const std::string& name, const std::string& start) {
  loadSampleTables();
  Account& added = m_server->world().add(name, start);
  if (added.uid() != 0) added.m_User.m_UserBasicInfo.m_wstrUserName = name;
  // restart() begins from the file, so a new account must be in it.
  m_server->save();
  return account(name);
}

Account& SampleServer::account(const std::string& name) {
  Account* const found = m_server->world().find(name);
  if (!found) throw std::logic_error("there is no account " + name);
  return *found;
}

void SampleServer::push(const std::string& account, kv_MessageView message) {
  Session* const session = m_server->sessionOf(account);
  ASSERT_TRUE(session) << account << " is not online";
  session->send(message);
}

void SampleServer::note(kv_MessageView message) {
  m_log += std::string(message.type().name) + ' ';
  ++m_messages;
}

GameServer::Verdict SampleServer::receive(Session& session, kv_MessageView request) {
  // A waiting request is received again later. Its note is taken back each time, so it is logged
  // once, and settle() counts such turns as quiet.
  const std::size_t logged = m_log.size();
  note(request);  // before what a fault sends
  const auto fault = std::ranges::find(m_faults, request.type().id, &Fault::m_request);
  if (fault == m_faults.end()) return GameServer::Serve;
  const GameServer::Verdict verdict = fault->m_spoil(session);
  // A fault is used up by its first verdict other than Wait, so two for the same type spoil two
  // requests in turn.
  if (verdict == GameServer::Wait) m_log.resize(logged), --m_messages;
  else m_faults.erase(fault);
  return verdict;
}

void SampleServer::turn() {
  onTurn();
  kv_NetworkUtil::Flush();
  m_server->poll();
  platform::turn(0);
  qd_EventHelper::ForceFlush();
}

bool SampleServer::waitUntil(const std::function<bool()>& condition) {
  constexpr int BUSY_TURNS = 5000;
  // Real time, as a TestClock may stand still. The condition is tested first, so one that already
  // holds costs no turn.
  const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
  for (int turns = 0; !condition(); ++turns) {
    if (std::chrono::steady_clock::now() > end) return false;
    turn();
    if (turns > BUSY_TURNS) platform::turn(1);
  }
  return true;
}

// On loopback what is written has arrived, so a few turns without a message are the end.
void SampleServer::settle() {
  constexpr int QUIET_TURNS = 5;
  for (int quiet = 0; quiet < QUIET_TURNS;) {
    const int before = m_messages;
    turn();
    // The quiet turns must follow each other: a message in the fifth starts the count anew.
    quiet = m_messages == before ? quiet + 1 : 0;
  }
}
