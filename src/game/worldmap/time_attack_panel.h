#pragma once

#include <array>

#include "ui/screens/layer_ui.h"

class kv_ItemIcon;
class kv_TextLabel;
struct kv_MissionExInfoType;
struct kv_MissionRewardExInfoType;

// The three grades of a mission's time attack, in any document that has "label_timeatk_limit01" and its like: a time,
// stars, and a reward, whose details a tap opens when it is an item. The layer keeps the panel as a member.
class TimeAttackPanel {
 public:
  void bind(kv_CoreLayerUI& layer);

  void clear();
  void show(const kv_MissionExInfoType& mission, const kv_MissionRewardExInfoType& rewards);

 private:
  static constexpr std::size_t GRADES = 3;
  struct Grade {
    kv_Ref<kv_TextLabel> limit, nothing;
    kv_Ref<kv_CoreControl> stars;
    kv_Ref<kv_ItemIcon> icon;
    int item = 0;  // that a tap opens; 0: none
  };
  std::array<Grade, GRADES> m_grades;
};
