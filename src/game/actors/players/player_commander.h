#pragma once

#include "objects/ref.h"

class kv_ActorEntity;

enum class PlayerCmdType { Move, ChaseAction };

// An order that may take the player some frames.
class PlayerCmd_Core : public kv_IBase, public kv_Blocks::Pooled {
 public:
  PlayerCmdType Type() const { return m_type; }
  virtual bool Execute(kv_ActorEntity& player) = 0;  // true: it goes on in the next frame

 protected:
  explicit PlayerCmd_Core(PlayerCmdType type) : m_type(type) {}

 private:
  const PlayerCmdType m_type;
};

// The orders of a player, in missions and towns. Only the newest counts: it replaces the one that waits or runs. A
// running command may reserve another, clear the queue or dispose of the player.
class PlayerCommander {
 public:
  explicit PlayerCommander(kv_ActorEntity& owner) : m_owner(&owner) {}
  void dispose();  // from now on it refuses

  bool Reserve(kv_Ref<PlayerCmd_Core> command);  // false also while the player is dead
  PlayerCmd_Core* Current() const { return m_current.get(); }
  bool IsIn(PlayerCmdType type) const { return m_current && m_current->Type() == type; }
  void Clear() { m_current = nullptr; }
  void Execute();  // a dead player forgets its order

 private:
  kv_ActorEntity* m_owner;
  kv_Ref<PlayerCmd_Core> m_current;
};
