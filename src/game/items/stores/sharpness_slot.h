#pragma once

#include <optional>

#include "player/items/item.h"
#include "ui/screens/layer_ui.h"

// An item that the player wears, for the repair store and its result.
struct SharpnessData {
  kv_Ref<kv_EquipItemBase> item;  // none: an empty place
  bool m_can_repair = false, m_selected = false;
  std::optional<bool> repaired;  // it has been just now; true: with a bonus
  bool isOverfull = false;       // it still has the bonus of an earlier repair
};

// The controls that show one: "icon_weapon", "img_weapon_cover", "label_weapon_sharpness_has" and so on. Without a name
// they are those of a row, whose effects the whole list draws.
class SharpnessSlot {
 public:
  void bind(kv_CoreLayerUI& layout, std::uint32_t slash, std::string name = {});  // the text before the maximum
  void show(const SharpnessData& data);
  void stopEffect();

 private:
  std::string id(const char* prefix, const char* part) const;
  void showEffect(const SharpnessData& data);

  kv_CoreLayerUI* m_layout = nullptr;  // which owns this
  std::uint32_t m_slash = 0;
  std::string m_name;
  kv_Ref<kv_CoreControl> m_icon;
  int m_effect = -1;
};
