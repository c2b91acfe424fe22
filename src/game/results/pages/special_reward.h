#pragma once

#include "game/results/pages/result_pages.h"

class kv_Group;
class kv_ItemIcon;
class kv_Tween;

// The popup that shows a mission's special reward over a glow. A tap anywhere fades it out, and so does the back key.
class SpecialReward final : public kv_CoreLayerUI {
 public:
  static constexpr std::string_view PATH = "media/ui/bin/popup/special_reward_pop.ui.xml";

  void dispose() override;

  void SetSpecialItem(const MissionRewardSlots& base);  // its sixth reward, if the tables know it
  void ClearSpecialReward();
  bool m_bIsSpecialReward = false;  // it holds one

  double alpha() const { return LocalColor().MA(); }
  void setAlpha(double alpha) { LocalColor().setMA(alpha); }

 private:
  void InitializedCall() override;
  void ActivatingCall() override;
  void DeActivedCall() override;
  void fadeOut();

  kv_Ref<kv_ItemIcon> m_itemicon_special_rwd;
  kv_Ref<kv_Group> m_grpEff;
  kv_Ref<kv_Tween> m_tweenClose;  // while it fades
};
