#pragma once

#include "objects/ref.h"
#include "protocol/messages/entity_messages.h"
#include "server/game_server.h"

class kv_EventScheduleMgr;
struct vs_Party;

// The fight of a room's members. It is played on the virtual server, of which a process has one: so one fight runs at a
// time, and a client in the same process can play no mission meanwhile.
class Fight {
 public:
  struct Plan {
    MissionCID mission;
    std::vector<std::string> accounts;    // of the members, by their numbers
    std::function<void(bool won)> ended;  // once; also when all have left
  };

  explicit Fight(GameServer& server);
  ~Fight();

  bool isRunning() const { return m_plan.has_value(); }
  // The members load the mission from now on, and may still change their partners until it starts.
  void begin(Plan plan);

  // For the handlers. Those who are in no fight do nothing by them.
  bool has(const Session& session) const;
  void load(Session& session);  // it has loaded the first sector
  void take(Session& session, kv_MessageView request);
  void leave(Session& session);
  void step();

 private:
  struct Member {
    std::string account;
    std::uint32_t uid = 0;
    CPacket_USER_NOTIFY portrait;
    bool hasLoaded = false;             // else its notices wait
    std::vector<kv_NetPacket> waiting;  // the oldest first
  };

  Member* memberOf(const Session& session);
  void startWhenLoaded();
  void start();
  void end(bool won);

  void catchUp(Member& member);
  void deliver();
  void translate(kv_MessageRef notice);
  void tell(Member& member, kv_MessageView notice);

  GameServer& m_server;
  std::optional<Plan> m_plan;
  std::vector<Member> m_members;  // who have not left
  std::optional<std::int64_t> m_firstLoadedAt;
  kv_Ref<kv_EventScheduleMgr> m_schedules;  // while it is played
  std::int64_t m_lastStep = 0;
  std::optional<bool> m_result;
};

// What an account brings along.
vs_Party partyOf(const Account& account);
