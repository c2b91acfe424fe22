#pragma once

#include <ctime>
#include <functional>
#include <list>
#include <map>
#include <memory>

#include "platform/clock.h"
#include "server/session.h"

class Fight;
struct CPacket_FINISH_MISSION_SINGLE_REQ;

// The sample's game server; sample/server/README.md tells its rules. It has no thread and no globals, and does its
// work in poll(). The tables must be loaded.
class GameServer {
 public:
  struct Settings {
    std::string worldFile;
    int port = 0;          // 0: a free one
    std::string password;  // of every account; empty: nobody logs in by name
    std::function<int()> date = [] { return int(std::time(nullptr)); };  // seconds since 1970 UTC
    std::function<double()> dice = platform::random;
    // Our own mistakes, and a world that cannot be saved. They have been printed.
    std::function<void(const std::string& why)> failed;
  };

  explicit GameServer(Settings settings);  // throws when the world's file is there and cannot be read
  ~GameServer();
  GameServer(const GameServer&) = delete;
  GameServer& operator=(const GameServer&) = delete;

  // Accepts, reads whole frames, runs their handlers, saves, then writes. Never waits.
  void poll();

  const Settings& settings() const { return m_settings; }
  int wallClock() const;  // the date of letters and presents: the local time, as if it were UTC
  int port() const { return m_settings.port; }
  World& world() { return m_touched = true, m_world; }
  bool save();  // if it has changed. A failure stops the server

  std::string webAddress;  // of the sample's WebServer, for what the client fetches there; empty without one

  // For the web login: a key for LOGIN_CHECK_REQ that holds while this server runs.
  std::string openSession(const std::string& account);
  static std::string newKey();
  const std::string* accountOfKey(const std::string& key) const;
  Session* sessionOf(std::string_view account);          // null while it is not online
  std::list<Session>& sessions() { return m_sessions; }  // also of those who have not logged in
  void seeOff(Session& session);  // tells the features now that a closed session has left, not at the end of the poll

  // For the features: their handlers, each a void(Session&, const Request&).
  template <class... Requests>
  void on(void (*... handlers)(Session&, const Requests&)) {
    (add(handlers, true), ...);
  }
  template <class... Requests>
  void onEvenBeforeLogin(void (*... handlers)(Session&, const Requests&)) {
    (add(handlers, false), ...);
  }

  // What the features hear of each other, in the order of game/features.cpp.
  template <class... Args>
  struct Callbacks : std::vector<std::function<void(Args...)>> {
    void operator()(Args... args) const {
      for (const auto& callback : *this) callback(args...);
    }
  };
  Callbacks<> atPoll;  // once the requests have been served
  Callbacks<Session&> atLogin, atLoadComplete, atLeaving, atBagChanged;
  Callbacks<Session&> atMoved;           // to session.place; home when the connection is lost
  Callbacks<Account&> atCodeRegistered;  // the player's, who may be offline
  Callbacks<Session&, const CPacket_FINISH_MISSION_SINGLE_REQ&> atMissionWon;  // once a run, when it has paid

  std::shared_ptr<Fight> fight;  // game/missions/fight.h

  // For tests.
  enum Verdict { Serve, Skip, Wait };  // Wait: it is asked again in the next poll, and later frames stay behind it
  struct Faults {
    std::function<Verdict(Session&, kv_MessageView)> received;
    std::function<void(kv_MessageView)> sent;
    std::size_t bytesPerPoll = SIZE_MAX;
  } faults;
  void dropAll();
  void stopListening() { m_listener.reset(); }

 private:
  struct Handler {
    std::function<void(Session&, kv_MessageView)> run;
    bool needsLogin;
  };
  template <class Request>
  void add(void (*handler)(Session&, const Request&), bool needsLogin) {
    add(Request::ID, {[handler](Session& session, kv_MessageView request) { handler(session, *request.as<Request>()); },
                      needsLogin});
  }
  void add(kv_MessageId id, Handler handler);

  void serveFrames(Session& session);
  bool serveFrame(Session& session, int number, std::string_view body);
  void handle(Session& session, kv_MessageView request);
  bool guarded(std::string_view what, const std::function<void()>& work);  // false: it has failed
  void fail(const std::string& why);

  Settings m_settings;
  World m_world;
  std::string m_saved;  // the world's text as its file has it
  bool m_touched = false;
  std::map<int, Handler> m_handlers;
  std::map<std::string, std::string> m_accountByKey;
  std::unique_ptr<TcpListener> m_listener;
  std::list<Session> m_sessions;
};
