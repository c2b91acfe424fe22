#pragma once

#include <cstdint>

#include "base/maths/geometry.h"
#include "objects/ref.h"

class vs_ActorEntity;
class vs_CoreAI;
struct kv_CombatProcExType;

// An order or a memory that is handed to one brain (vs_CoreAI::OnReflex). It expires when it is done, has failed, or
// has waited for `waitMs` of the game clock; with 0 it has one try.
class vs_IReflex : public kv_IBase, public kv_Blocks::Pooled {
 public:
  enum Condition : int { KEPT = 1, ONCE };
  enum Type : int { READER_MOVE, READER_TO_ATTACK, REQUEST_ATTACK, REQUEST_SKILL, REQUEST_MOVING, DIED };

  int ConditionType() const { return m_condition; }
  int ReflexType() const { return m_type; }  // a newer one of the same type takes its place in the memory
  bool IsExpired() const;
  void ForceExpired() { m_isExpired = true; }

  int DoReflex(vs_ActorEntity& owner, vs_CoreAI& brain);  // a vs_AIReturnCode
  virtual void DoExpired(vs_ActorEntity& /*owner*/, vs_CoreAI& /*brain*/) {}
  virtual kv_Ref<vs_IReflex> clone() const = 0;

 protected:
  vs_IReflex(int type, int waitMs, int condition = KEPT);

  // One that must wait answers WAITING: a brain throws away what forbids the next step at its first try.
  virtual int act(vs_ActorEntity& owner, vs_CoreAI& brain) = 0;

 private:
  const int m_type, m_condition;
  const std::int64_t m_endTick;
  bool m_wasTried = false, m_isExpired = false;
};

template <class Reflex>
class vs_Reflex : public vs_IReflex {
 public:
  kv_Ref<vs_IReflex> clone() const final { return kv_Make<Reflex>(static_cast<const Reflex&>(*this)); }

 protected:
  using vs_IReflex::vs_IReflex;
};

// A fellow walks to its place in the formation around the position. Only a party order takes it out of a fight.
class vs_Reflex_ReaderMove final : public vs_Reflex<vs_Reflex_ReaderMove> {
 public:
  vs_Reflex_ReaderMove(std::uint32_t leaderUid, const kv_Vector3D& position, bool isPartyOrder)
      : vs_Reflex(READER_MOVE, 0), m_leaderUid(leaderUid), m_position(position), m_isPartyOrder(isPartyOrder) {}

 private:
  int act(vs_ActorEntity& owner, vs_CoreAI& brain) override;

  const std::uint32_t m_leaderUid;
  const kv_Vector3D m_position;
  const bool m_isPartyOrder;
};

// Attacks the lock-on target; without one the given target, or whom the record's search finds.
class vs_Reflex_RequestAttack final : public vs_Reflex<vs_Reflex_RequestAttack> {
 public:
  vs_Reflex_RequestAttack(int waitMs, std::uint32_t targetUid, const kv_CombatProcExType* search = nullptr)
      : vs_Reflex(REQUEST_ATTACK, waitMs), m_targetUid(targetUid), m_search(search) {}

 private:
  int act(vs_ActorEntity& owner, vs_CoreAI& brain) override;

  const std::uint32_t m_targetUid;
  const kv_CombatProcExType* const m_search;
};

// The same, whatever its lock-on target.
class vs_Reflex_ReaderToAttack final : public vs_Reflex<vs_Reflex_ReaderToAttack> {
 public:
  vs_Reflex_ReaderToAttack(int waitMs, std::uint32_t targetUid, const kv_CombatProcExType* search = nullptr)
      : vs_Reflex(READER_TO_ATTACK, waitMs), m_targetUid(targetUid), m_search(search) {}

 private:
  int act(vs_ActorEntity& owner, vs_CoreAI& brain) override;

  const std::uint32_t m_targetUid;
  const kv_CombatProcExType* const m_search;
};

// Uses a skill, after a chase if need be; it waits while its actor casts. A record that searches chooses the target.
class vs_Reflex_RequestSkill final : public vs_Reflex<vs_Reflex_RequestSkill> {
 public:
  vs_Reflex_RequestSkill(int waitMs, int skillCid, std::uint32_t targetUid, const kv_CombatProcExType* search,
                         bool isByAI, bool changesLockOn)
      : vs_Reflex(REQUEST_SKILL, waitMs),
        m_skillCid(skillCid),
        m_targetUid(targetUid),
        m_search(search),
        m_isByAI(isByAI),
        m_changesLockOn(changesLockOn) {}

 private:
  int act(vs_ActorEntity& owner, vs_CoreAI& brain) override;

  const int m_skillCid;
  const std::uint32_t m_targetUid;
  const kv_CombatProcExType* const m_search;
  const bool m_isByAI, m_changesLockOn;
};

// Walks to a place, and takes the walk up again whenever something has broken it off.
class vs_Reflex_RequestMoving final : public vs_Reflex<vs_Reflex_RequestMoving> {
 public:
  vs_Reflex_RequestMoving(int waitMs, const kv_Vector3D& destination)
      : vs_Reflex(REQUEST_MOVING, waitMs), m_destination(destination) {}

 private:
  int act(vs_ActorEntity& owner, vs_CoreAI& brain) override;

  const kv_Vector3D m_destination;
};

// Its actor forgets its target, its aggro and its orders.
class vs_Memory_Died final : public vs_Reflex<vs_Memory_Died> {
 public:
  explicit vs_Memory_Died(int waitMs) : vs_Reflex(DIED, waitMs, ONCE) {}

 private:
  int act(vs_ActorEntity& owner, vs_CoreAI& brain) override;
};
