#pragma once

#include <array>
#include <climits>

#include "base/lists/queues.h"
#include "objects/result.h"
#include "vserver/actors/combo.h"
#include "vserver/ai/aggro.h"
#include "vserver/ai/core_ai_helper.h"
#include "vserver/ai/reflexes.h"
#include "vserver/ai/staying.h"

class vs_EventGroup;

// An actor's brain. A think works off its reflexes, lets vs_Staying look after its target, and then asks the triggers
// of its two AI groups; whichever breaks ends the think. Whoever makes it disposes it before its owner is deleted.
class vs_CoreAI : public kv_IBase {
 public:
  enum : int { PARENT_AI, SELF_AI };
  static constexpr int MAX_REFLEX = 8;

  vs_CoreAI(vs_ActorEntity* owner, int parentGroup, int selfGroup);  // 0: no group
  void dispose() override;

  // Both answer a kv_ReturnCodeType.
  virtual int Think();
  int ThinkFrom(vs_ActorEntity& owner);  // who stays the owner

  // Answers the vs_AIReturnCode of its first try. One that is neither finished nor forbids the next step is kept.
  int OnReflex(kv_Ref<vs_IReflex> reflex, bool immediately = true);
  void OnClearReflex() { m_reflexes.Clear(); }
  template <class Reflex>
  bool IsInReflex() const {
    return bool(m_reflexes.Find([](const auto& reflex) { return dynamic_cast<const Reflex*>(reflex.get()); }));
  }

  const vs_VisibleBuffer& Get_VisibleBuffer();  // made at most once a think, and only when somebody asks
  void Clear_VisibleBuffer();
  virtual bool IsAliveEnemy(const vs_ActorEntity& host, const vs_ActorEntity& candidate) const;  // the buffer's filter

  void ChangeSelfAI(int groupCid);  // at the end of the next think that reaches the groups
  void ResetCycle();                // every trigger begins its cycle anew, and has no cool-down

  vs_ActorEntity* Owner() const;  // null also for a disposed one
  int ParentAI() const { return groupCid(PARENT_AI); }
  int SelfAI() const { return groupCid(SELF_AI); }
  vs_Combo& DamageCombo() { return m_combo; }
  vs_Aggro& Aggro() { return m_aggro; }
  vs_Staying& Staying() { return m_staying; }

 protected:
  ~vs_CoreAI() override;

  virtual void lookAround(vs_ActorEntity& owner, vs_VisibleBuffer& visible);

 private:
  int groupCid(std::size_t slot) const;
  int workReflexes(vs_ActorEntity& owner);
  void remember(vs_ActorEntity& owner, kv_Ref<vs_IReflex> reflex);

  vs_ActorEntity* m_owner;
  std::array<kv_Ref<vs_EventGroup>, 2> m_groups;
  kv_Ref<vs_EventGroup> m_nextSelfGroup;
  kv_CircularQueue<kv_Ref<vs_IReflex>> m_reflexes{MAX_REFLEX};
  vs_Combo m_combo{INT_MAX};
  vs_Aggro m_aggro;
  vs_Staying m_staying{m_aggro};
  vs_VisibleBuffer m_visible;
  bool m_hasLooked = false;
};

// A user has no triggers: its player thinks for it.
class vs_UserAI final : public vs_CoreAI {
 public:
  explicit vs_UserAI(vs_ActorEntity& owner) : vs_CoreAI(&owner, 0, 0) {}
};
