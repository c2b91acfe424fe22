#pragma once

#include "ui/screens/layer_ui.h"

class kv_Group;
class kv_UIEntityRenderer;

// The celebration after the player's dragon has gained a tier: effects, then the new form, then its details and the
// way back to the dragon farm. Everything comes from the player's data, which has the new tier already.
class DragonTierUpSucessEffect_UI final : public kv_CoreLayerUI {
 public:
  void Update(double elapsed) override;

 private:
  enum Phase { NONE, READY, FINISH };

  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;

  void setDetailInfoGroupVisible(bool isShown);
  bool setDragonModelInfo();
  void dragonModelOnVisible();
  void openDetailInfo();
  void closeUI();

  Phase m_eEffectState = NONE;
  double entityAlpha = 0;
  kv_Ref<kv_Group> m_dummyEffectBindGroup;  // over all others, in the middle of the view: it owns the effects there
  kv_Ref<kv_UIEntityRenderer> m_model;
};
