#pragma once

#include <cstdint>
#include <map>
#include <optional>

class vs_MissionStage;
struct CPacket_MISSION_PORTAL_EX_REQ;

// The talk with the clients about portals. A user says that it stands on one, and is told to go once the sector lets
// it. It then asks for the teleport, and the server waits until it has loaded the next map: else the party would fight
// unseen. Each call answers the user.
class vs_Portals {
 public:
  struct Link {
    bool operator==(const Link&) const = default;
    int sector, destination;
  };

  explicit vs_Portals(vs_MissionStage& stage) : m_stage(stage) {}

  void stepOn(std::uint32_t user, Link link);
  void stepOff(std::uint32_t user, Link link);  // after a teleport: it has loaded
  void teleport(std::uint32_t user, const CPacket_MISSION_PORTAL_EX_REQ& request);
  void forget(std::uint32_t user);  // nobody waits for it any longer. It gets no answer.

  // For a game server that leads several users through together, and answers them itself.
  bool isOpen(Link link) const;
  void waitFor(std::uint32_t user) { m_loadingUser = user; }  // until that one has loaded or is forgotten

  bool isWaiting() const;  // the fight stands still meanwhile

  // For the stage.
  void sendThrough();  // those who wait, if the way is open now
  void forgetStays() { m_stays.clear(); }

 private:
  bool isWayOpen() const;

  vs_MissionStage& m_stage;
  std::map<std::uint32_t, Link> m_stays;
  std::optional<std::uint32_t> m_loadingUser;
};
