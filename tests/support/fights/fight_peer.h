#pragma once

#include "support/fights/fighter.h"
#include "support/peer.h"

// A player in a multiplayer fight on the sample's server, without a client: it keeps what it hears in a view of its
// own, and plays by that.
//   FightPeer ann(server, "ann");   a veteran
//   ann.load(mission);              once the fight has begun
//   ann.hear(), ann.act();          once a frame
class FightPeer : public Peer {
 public:
  FightPeer(SampleServer& server, const std::string& name);

  std::uint32_t uid() const { return m_uid; }
  void load(MissionCID mission);
  void hear();
  void act() { m_fighter->act(); }
  Fighter& fighter() { return *m_fighter; }

  template <kv_Message T>
  std::vector<T> heard() const {
    std::vector<T> found;
    for (const kv_NetPacket& one : all)
      if (const T* const packet = one.view().as<T>()) found.push_back(*packet);
    return found;
  }

  BattleView view;
  std::vector<kv_NetPacket> all;  // that it has heard
  bool helps = false;             // whoever asks for it

 private:
  void note(kv_MessageView packet);
  void translate(kv_MessageView request);

  SampleServer& m_server;
  const std::string m_name;
  const std::uint32_t m_uid;
  std::optional<Fighter> m_fighter;
};
