#pragma once

#include <climits>
#include <map>

#include "protocol/net_packet.h"
#include "support/stages/party_stage.h"

struct kv_Member;

// A client whose server has gone bad: it says what no sound one does, mixed with what a sound one has said, so that the
// hooks get past their first checks.
class HostileServer {
 public:
  enum Place { TOWN, MISSION };  // the player's own, or one of several players
  explicit HostileServer(Place place);

  std::function<std::size_t(std::size_t limit)> chance;  // gives a number below the limit, and decides all

  static const std::vector<const kv_MessageType*>& answers();  // all that it may say

  // Else an answer has led away. The way back takes long, and comes before the next answer.
  bool isThere() const;

  void openScreen();                     // in the town, for the answers to meet; the last one and all dialogs close
  void say(const kv_MessageType& type);  // the player is itself again afterwards
  void step();                           // a long one: blows land and screens move

 private:
  using Members = std::span<const kv_Member>;

  void enter();
  void fillMission();
  void expectTrouble();
  void learn(Members members, const void* record);
  void spoil(Members members, void* record);
  void spoilList(const kv_Member& member, void* record);
  int number(const kv_Member& member);

  const Place m_place;
  PartyStage m_robot{{.width = 320, .height = 200}};
  const kv_NetPacket m_player;
  std::vector<int> m_numbers{0, 1, 2, 3, 4, 12, -1, 9999, INT_MAX, INT_MIN, 0x10000001};
  std::map<std::string, std::vector<int>> m_known;  // by the names of members: the numbers that have come
};
