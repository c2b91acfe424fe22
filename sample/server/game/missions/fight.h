#pragma once

#include "objects/ref.h"
#include "protocol/messages/entity_messages.h"
#include "server/game_server.h"
#include "vserver/mission/portals.h"

class kv_EventScheduleMgr;
class vs_User;
struct CPacket_MISSION_PORTAL_PREPARE_REQ;
struct CPacket_MISSION_PORTAL_V3_REQ;
struct CPacket_RESURRECTION_CAST_REQ;
struct CPacket_RESURRECTION_SIGN_REQ;
struct CPacket_SUMMON_DRAGON_REQ;
struct CPacket_SWITCH_PARTNER_HIDE_REQ;
struct CPacket_SWITCH_PARTNER_SHOW_REQ;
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
  bool has(const Session& session) { return memberOf(session) != nullptr; }
  void load(Session& session);  // it has loaded the first sector
  void take(Session& session, kv_MessageView request);
  void stepOnPortal(Session& session, const CPacket_MISSION_PORTAL_PREPARE_REQ& request);  // or off it, or out of it
  void travel(Session& session, const CPacket_MISSION_PORTAL_V3_REQ& request);
  // The partner comes in, or the one on the field leaves it to the partner: both are one exchange.
  void comeIn(Session& session, const CPacket_SWITCH_PARTNER_SHOW_REQ& request);
  void stepBack(Session& session, const CPacket_SWITCH_PARTNER_HIDE_REQ& request);
  void askForHelp(Session& session, const CPacket_RESURRECTION_SIGN_REQ& request);
  void askToLive(Session& session, const CPacket_RESURRECTION_REQ& request);
  void help(Session& session, const CPacket_RESURRECTION_CAST_REQ& request);
  void summonDragon(Session& session, const CPacket_SUMMON_DRAGON_REQ& request);
  void leave(Session& session);
  void step();

 private:
  static constexpr double SHARE_OF_THE_FALLEN = 0.5;  // of their hit points, when they stand up

  struct Stay {
    vs_Portals::Link link;
    std::int64_t since;
  };
  struct Member {
    std::string account;
    std::uint32_t uid = 0;
    CPacket_USER_NOTIFY portrait;
    CPartnerData partner;
    bool hasBegun = false;                              // it has loaded the first sector
    enum { Loading, Playing, Called } state = Loading;  // called: to the next sector
    std::vector<kv_NetPacket> waiting;                  // what it will hear once it is playing, the oldest first
    std::optional<Stay> stay;                           // on a portal
  };
  struct Help {
    std::uint32_t helper, fallen;
    std::int64_t since;
  };
  struct Runes {
    int kills = 0;
    std::uint32_t summoner = 0;  // while the dragon comes
  };
  struct Run {  // from the start of play on
    kv_Ref<kv_EventScheduleMgr> schedules;
    std::int64_t lastStep = 0;
    std::optional<bool> result;
    std::optional<vs_Portals::Link> way;  // the last that they were called to
    bool isWayTaken = false;              // by one of them
    std::vector<Help> help;
    Runes runes;
  };

  Member* memberOf(const Session& session);
  Member* playerOf(const Session& session);  // null unless it is playing
  void startWhenLoaded();
  void start();
  void end(bool won);

  int changePlaces(const Member* member, kv_Ref<vs_User> comes);
  void handOver(const vs_User& leaves, const vs_User& comes, const Member* asked);
  void comeBackFor(std::uint32_t partner);
  void watchHelp();
  void strikeWithDragon();
  void tellRunes();
  void noteKill();
  void watchPortals();
  void callThrough(const Member& first, vs_Portals::Link link);
  void call(Member& member);

  void catchUp(Member& member);
  void deliver();
  void hear(kv_MessageView notice);
  void tell(Member& member, kv_MessageView notice);  // once it is playing
  void tellAll(kv_MessageView notice);
  void send(const Member& member, kv_MessageView message);  // at once

  GameServer& m_server;
  std::optional<Plan> m_plan;
  std::vector<Member> m_members;  // who have not left
  std::optional<std::int64_t> m_firstLoadedAt;
  std::optional<Run> m_run;
};

// What an account brings along.
vs_Party partyOf(const Account& account);
