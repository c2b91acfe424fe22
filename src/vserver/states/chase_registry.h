#pragma once

#include <array>
#include <cstdint>
#include <map>

#include "objects/blocks.h"
#include "objects/ref.h"

class vs_ActorEntity;

// Spreads the users and fellows who chase one target over four places around it, one above the other, with the smaller
// figures towards the smaller y. The root has one for each mission.
class vs_ChaseRegistry {
 public:
  enum : int { TO_ATTACK = 1, TO_CAST };  // why one chases

  vs_ChaseRegistry();
  ~vs_ChaseRegistry();

  // Nothing happens for other kinds, or when either is missing or disposed. Chasers whose place changes plan anew.
  void Regist(vs_ActorEntity* actor, int chaseType, vs_ActorEntity* target, int skillCid);
  void Release(vs_ActorEntity* actor, vs_ActorEntity* target);
  // From the target's centre; -1 for one who found all places taken. A monster's is where it stands.
  int offsetY(const vs_ActorEntity& actor, const vs_ActorEntity& target) const;

 private:
  static constexpr int SLOTS = 4;

  // One whose holder has been disposed stays taken.
  struct FellowChaseInfo {
    kv_Ref<vs_ActorEntity> holder;
    int chaseType = 0, skillCid = 0;
    bool isMoved = false;

    bool isValid() const;
  };

  struct FellowChaseTargetInfo {
    std::array<FellowChaseInfo, SLOTS> slots;
    int maxRange = 0;  // the largest diameter of all who have held a slot

    int slotOf(const vs_ActorEntity& actor) const;  // -1 for none
    int emptySlotNear(int preferred) const;
    void sortBySize();
  };

  using Entry = std::pair<const std::uint32_t, FellowChaseTargetInfo>;
  std::map<std::uint32_t, FellowChaseTargetInfo, std::less<>, kv_Blocks::Allocator<Entry>> m_targets;
};
