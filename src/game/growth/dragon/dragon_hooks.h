#pragma once

class kv_DefClientPacket;
struct CPacket_DRAGON_LEVEL_UP_RES;

// What the hooks ask of the screen UIFileCID::DragonFarm.
class DragonFarmReceiver {
 public:
  virtual void ChildrenEnable(bool enable) = 0;                               // the input of all its controls
  virtual void OnRecvPromote(const CPacket_DRAGON_LEVEL_UP_RES& answer) = 0;  // the status model has it already
  virtual void RecvSucessTierUp() = 0;
  virtual void CheckPromoteDragonTierAndDragonUp() = 0;  // shows what the dragon can do next
  virtual void EndPromote() = 0;                         // takes everybody out of its slots

 protected:
  ~DragonFarmReceiver() = default;
};

// A running scene in which a great dragon can be summoned: mission play.
class SummoningScene {
 public:
  virtual void SetSummonDragonInfo(int dragon, int runeA, int runeB, int runeC) = 0;
  virtual void SummonDragonEFFECT() = 0;

 protected:
  ~SummoningScene() = default;
};

// The growth of the player's dragon, and the great dragon of multiplayer missions.
namespace SOCKET_DRAGON_INFO {

void registerHooks(kv_DefClientPacket& packets);

// The dragon farm sets TIER_UP when it has sent that request. The first answer of either kind ends it.
enum : int { LEVEL_UP = 1, TIER_UP = 2 };
inline int E_PROMOTO_STATE = 0;

}  // namespace SOCKET_DRAGON_INFO
