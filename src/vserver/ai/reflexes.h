#pragma once

#include <cstdint>

#include "base/geometry.h"
#include "objects/ref.h"

struct kv_CombatProcExType;

// Orders and memories that are handed to a brain. `waitMs` is how long one may wait; 0 is one try.

class vs_IReflex : public kv_IBase, public kv_Blocks::Pooled {};

class vs_Reflex_ReaderMove final : public vs_IReflex {
 public:
  vs_Reflex_ReaderMove(std::uint32_t /*leaderUid*/, const kv_Vector3D& /*position*/, bool /*isPartyOrder*/) {}
};

class vs_Reflex_RequestAttack final : public vs_IReflex {
 public:
  vs_Reflex_RequestAttack(int /*waitMs*/, std::uint32_t /*targetUid*/, const kv_CombatProcExType* = nullptr) {}
};

class vs_Reflex_ReaderToAttack final : public vs_IReflex {
 public:
  vs_Reflex_ReaderToAttack(int /*waitMs*/, std::uint32_t /*targetUid*/, const kv_CombatProcExType* = nullptr) {}
};

class vs_Reflex_RequestSkill final : public vs_IReflex {
 public:
  vs_Reflex_RequestSkill(int /*waitMs*/, int /*skillCid*/, std::uint32_t /*targetUid*/, const kv_CombatProcExType*,
                         bool /*isByAI*/, bool /*changesLockOn*/) {}
};

class vs_Memory_Died final : public vs_IReflex {
 public:
  explicit vs_Memory_Died(int /*waitMs*/) {}
};
