#pragma once

#include <map>
#include <set>

#include "base/maths/geometry.h"
#include "protocol/net_packet.h"

struct CActorBasicData;

// What a client knows of a mission, from the server's packets alone.
class BattleView {
 public:
  struct Actor {
    kv_Point position(std::int64_t now) const;  // as if it walked straight

    int type = 0, cid = 0, alliance = 0;
    int hp = 0, maxHp = 0, limitPoints = 0;
    bool isDead = false;
    int attackKey = 0;  // of its last swing
    int castKey = 0;    // of the skill that runs; 0: none
    kv_Point from, to;
    int speed = 0;
    std::int64_t since = 0;
  };

  void addUser(std::uint32_t uid, kv_Point position);  // the player's own, whom nobody announces
  void hear(kv_MessageView packet);

  const Actor* find(std::uint32_t uid) const;

  std::map<std::uint32_t, Actor> actors;
  std::set<std::uint32_t> everSeen;
  int state = 0;  // a MissionStateType
  int sector = 0;
  std::set<int> clearSectors;

 private:
  Actor& add(int type, const CActorBasicData& basics, int alliance);
  Actor& actor(std::uint32_t uid);
  void place(std::uint32_t uid, kv_Point from, kv_Point to, int speed = 0);
  void hearArrivals(kv_MessageView packet);
  void hearDeeds(kv_MessageView packet);
  void hearValues(kv_MessageView packet);
  void hearMission(kv_MessageView packet);

  Actor m_unknown;
};
