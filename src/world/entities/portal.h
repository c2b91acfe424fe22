#pragma once

#include <string>

#include "world/entities/fsm_entity.h"

class kv_TestAnimationArgs;
struct kv_PortalInfoType;

// A way out of a map. When its row names a sign, that text stands above it.
class kv_Portal : public kv_FsmEntity {
 public:
  // Makes the label of a sign, 300 by 100 from its top-left corner. The screens set it; without it no sign is drawn.
  static inline kv_Ref<kv_IRenderable> (*makeSign)(const std::string& text) = nullptr;

  kv_Portal(std::uint32_t id, int cid, int index);
  void dispose() override;
  bool IsAlive() const override { return false; }

  const kv_PortalInfoType* Info() const { return m_info; }  // null without a row, and after dispose()
  int Index() const { return m_index; }                     // among the portals of its layer

  // Plays it once. The end call comes exactly once, as a late call, also when nothing can play: loading waits for it.
  void PlayAnimation(std::uint32_t animationType, kv_Call<> ended);
  void MultiPlayNormal() { request(kv_FsmType::ABNORMAL); }
  void MultiPlayIdle() { request(kv_FsmType::IDLE); }

 protected:
  kv_Ref<fsm_CoreFsmMgr> CreateFsmManager() override;
  bool BeginUpdate(double elapsed) override;
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;

 private:
  void request(int stateType, kv_Ref<kv_IBase> data = nullptr);

  const kv_PortalInfoType* m_info;
  const int m_index;
  kv_Ref<kv_IRenderable> m_sign;
  kv_Weak<kv_TestAnimationArgs> m_playing;
};
