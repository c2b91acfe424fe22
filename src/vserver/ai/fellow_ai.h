#pragma once

#include "base/time/time_helper.h"
#include "vserver/actors/fellow.h"
#include "vserver/ai/core_ai.h"

// A brain that calls its fellow back when it strays from its user. It sees its whole party however far, and the party's
// targets while it has no enemy in sight.
class vs_FellowAI final : public vs_CoreAI {
 public:
  vs_FellowAI(vs_Fellow& owner, int parentGroup, int selfGroup, const kv_FellowNPCInfoType* info)
      : vs_CoreAI(&owner, parentGroup, selfGroup), m_info(info) {}

  int Think() override;
  bool IsAliveEnemy(const vs_ActorEntity& host, const vs_ActorEntity& candidate) const override;
  // Appends the fellows' targets that are near the user, and the user's own; says how many. One may come twice.
  int Get_FriendlyEnemy(vs_VisibleBuffer& list) const;
  const kv_FellowNPCInfoType* Info() const { return m_info; }

 private:
  static constexpr int PLAYER_CHECK_MS = 500;

  void lookAround(vs_ActorEntity& owner, vs_VisibleBuffer& visible) override;
  vs_User* user() const { return Owner() ? Owner()->leader() : nullptr; }

  const kv_FellowNPCInfoType* const m_info;
  kv_Cycle m_playerCheck{PLAYER_CHECK_MS};
};
