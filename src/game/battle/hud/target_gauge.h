#pragma once

#include <vector>

#include "game/actors/hud_receivers.h"
#include "game/battle/hud/mark_row.h"
#include "ui/controls/image_material.h"
#include "ui/screens/layer_ui.h"

class kv_Tween;

// Whom the player has locked on to: name, level and element, hit points with a bar that trails behind them, and what
// the target suffers from and is immune to. It shows while there is a target that is alive and in view.
class TargetingGuage_UI final : public kv_CoreLayerUI, public TargetGaugeReceiver {
 public:
  TargetingGuage_UI();
  void dispose() override;

  void AttachTarget(kv_ActorEntity* target) override;  // ignores one that is dead or gone
  void RemoveTarget(kv_ActorEntity* target) override;

  double hp_effect_rate() const { return m_fHpEffectRate; }  // of the trailing bar
  void setHp_effect_rate(double rate);

 private:
  struct Bar {
    kv_Ref<kv_ImageMaterial> left, right;
    void show(double rate) const;
  };

  void InitializedCall() override;
  void listen(kv_ActorEntity& target);
  void letGo();
  void onHp();
  void onFallen();  // or it is let go
  void onStateEffect(std::uint32_t casterId, std::uint32_t targetId, int effectCid);
  void onView(bool isInView);

  void showName(kv_ActorEntity& target);
  void fitPlate(int letters);
  void SetHpGauge(int hp, int maxHp, bool animates);
  void ActivateHpChanging(double rate);
  void stopTween();
  void RefreshStateEffect(kv_ActorEntity& target);
  void RefreshImmune(const kv_ActorEntity& target);

  kv_Ref<kv_TextLabel> m_hp, m_level, m_name, m_levelTag;
  kv_Ref<kv_Icon> m_element;
  kv_Ref<kv_CoreControl> m_plate, m_plateBack, m_plateText, m_elementBack;
  Bar m_bar, m_trail;
  MarkRow m_states, m_immunities;

  kv_Weak<kv_ActorEntity> m_target;
  double m_fHpEffectRate = 0, m_fHpRate = 0;
  kv_Ref<kv_Tween> m_tweenHpChanging;
  std::vector<const kv_StateEffectHandle*> m_stateEffectList;
};
