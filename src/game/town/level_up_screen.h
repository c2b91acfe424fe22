#pragma once

#include "ui/screens/layer_ui.h"

class kv_TextLabel;

// Tells about the town's new level. Its description scrolls by dragging: a line for each move.
class HomeTownLevelUpUI final : public kv_CoreLayerUI {
 public:
  HomeTownLevelUpUI();

  void showLevel();  // that the town has now: again when it gains another meanwhile

  int OnMouseDown(kv_Point point, kv_Mouse& mouse) override;
  int OnMouseMove(kv_Point point, kv_Mouse& mouse) override;
  int OnMouseUp(kv_Point point, kv_Mouse& mouse) override;

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivedCall() override;
  void scroll(int lines);

  kv_Ref<kv_TextLabel> m_title, m_description;
  bool m_isDragging = false;
  double m_draggedFrom = 0;
};
