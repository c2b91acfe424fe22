#pragma once

#include "game/actors/actor_core_entity.h"

// Somebody who lives in the home town. When the player has walked up to them they talk, or open their craft store.
class Home_Npc : public Actor_CoreEntity, public kv_IHomeTownActor, public kv_INpc {
 public:
  enum : int { FSM_SOCIAL_INTERACTION_START, FSM_SOCIAL_INTERACTION_END, FSM_SOCIAL_WORK };

  Home_Npc(std::uint32_t id, int cid);

  const kv_NPCInfoType* NpcInfo() const override { return m_info; }
  const kv_NPCInfoType* Info() const { return m_info; }
  int greeting() const override;
  bool IsAlive() const override { return true; }
  bool CanPicking(kv_Point screen, const kv_IGeometryWorld& world) override;

  void ProcessAction() override;
  void InteractionFinished(bool isOpenStory);

  // --- The marks over its head ---

  void setInteractionIconIndex(int index) { m_nInteractionIconIdx = index; }  // among the icons ETC_64; 0: none
  bool isInteraction() const override { return m_nInteractionIconIdx != 0; }
  void SetRecipeNoti(bool on) { m_bRecipeNoti = on; }
  bool IsRecipeNoti() const { return m_bRecipeNoti; }

 private:
  kv_Ref<fsm_CoreFsmMgr> CreateFsmManager() override;
  void onDress() override;
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;
  void placeMark(double x, double y) const;
  void talk(int interactionCid);
  void socialize(int socialType);

  const kv_NPCInfoType* const m_info;
  int m_nInteractionIconIdx = 0;
  bool m_bRecipeNoti = false;
};

// A visitor, who stays while a game event lasts.
class GameEvent_Home_Npc final : public Home_Npc {
 public:
  using Home_Npc::Home_Npc;
};
