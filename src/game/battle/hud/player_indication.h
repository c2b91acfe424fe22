#pragma once

#include "ui/controls/image_material.h"
#include "ui/screens/layer_ui.h"
#include "ui/text/text_label.h"

class Net_CoreEntity;

// One sign at the screen's edge, with the number of the user who is out of view on that side. PlayerIndicatorHelper
// makes and lends it.
class PlayerIndication_UI final : public kv_CoreLayerUI {
 public:
  enum : int { TOP, RIGHT, BOTTOM };  // groups of its document: for a user below, beside and above the screen

  PlayerIndication_UI();

  void ActiveUI(Net_CoreEntity* user);
  void DeactiveUI();
  Net_CoreEntity* AttatchEntity() const;     // null once it has gone
  std::uint32_t ID() const { return m_id; }  // as the UI manager knows it
  void setID(std::uint32_t id) { m_id = id; }

  int renderGroupmode() const { return m_mode; }
  void setRenderGroupmode(int mode);
  void _setPlayerNum();

  void Update(double elapsed) override;

 private:
  struct Side {
    kv_Ref<kv_CoreControl> group;
    kv_Ref<kv_TextLabel> number;
  };

  void InitializedCall() override;
  bool isWanted(const Net_CoreEntity& user) const;
  void placeTowards(kv_Point user);

  kv_Weak<Net_CoreEntity> m_user;
  std::uint32_t m_id = 0;
  int m_mode = TOP;
  Side m_sides[3];
  kv_Ref<kv_ImageMaterial> m_arrow;
};
