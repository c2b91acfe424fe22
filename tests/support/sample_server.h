#pragma once

#include <optional>

#include "fresh_folder.h"
#include "server/game_server.h"

// The sample's game server in the test's thread, with a fresh world; sample/server/README.md shows its use. It and the
// client's network move only while the test waits here, so a TestClock may stand still. Its first account loads
// the sample's tables unless a client has. It fails the test on a request without a handler.
class SampleServer {
 public:
  static constexpr const char* PASSWORD = "open sesame";
  static constexpr int DATE = 1800000000;

  // What becomes of one request.
  class Fault {
   public:
    template <kv_Message Answer>
    void refuse(int code) {
      instead([code](Session& session) { session.send(Answer{.m_sErrorCode = code}); });
    }
    void ignore();
    void delay(int ms);  // by the platform's clock; it holds that session's later frames too
    void dropBefore();
    void dropAfter();  // the handler has run and its change is saved, but no answer leaves
    void garbage(std::string bytes);

   private:
    friend class SampleServer;
    void instead(std::function<void(Session&)> action);
    kv_MessageId m_request;
    std::function<GameServer::Verdict(Session&)> m_spoil;
  };

  SampleServer();
  ~SampleServer();

  // Both hold until the next add(). The character has the account's name.
  Account& add(const std::string& name, const std::string& start);
  Account& account(const std::string& name);

  GameServer* operator->() { return &*m_server; }
  int port() const { return m_server->port(); }
  std::string worldFile() const { return m_folder.path() + "/world/world.xml"; }

  std::function<void()> onTurn = [] {};  // before each; a test may move its clock there
  void turn();                           // of the client's network, the server, the loop and the late calls
  bool waitUntil(const std::function<bool()>& condition);  // false after a minute without it
  void settle();                                           // until no more messages pass

  template <kv_Message Request>
  Fault& next() {
    m_faults.emplace_back().m_request = Request::ID;
    return m_faults.back();
  }
  void push(const std::string& account, kv_MessageView message);
  void trickle(bool on = true) { m_server->faults.bytesPerPoll = on ? 1 : SIZE_MAX; }
  void dropAll() { m_server->dropAll(); }
  void stopListening() { m_server->stopListening(); }
  void restart();  // as after a kill: from the file, on the same port

  // The names of the messages since the last call, as the server has read and written them, with a blank after each.
  std::string log() { return std::exchange(m_log, {}); }
  std::function<int()> date = [] { return DATE; };
  // Where the server's failures go instead of failing the test.
  std::function<void(const std::string&)> onFailure;

 private:
  void start(int port);
  GameServer::Verdict receive(Session& session, kv_MessageView request);
  void note(kv_MessageView message);

  FreshFolder m_folder;
  std::optional<GameServer> m_server;
  std::list<Fault> m_faults;
  std::string m_log;
  int m_messages = 0;
};
