#pragma once

#include <utility>

#include "game/fishing/fishing_rules.h"
#include "ui/screens/layer_ui.h"
#include "ui/screens/popup_ui.h"

struct kv_FishInfoType;

// What Step_Fishing shows over the water. It makes and owns both.

// One button, which raises CONTROL_DOWN and then CONTROL_UP or, if the finger has slid off or the press was cut short,
// CONTROL_CANCEL (kv_EventType_Fishing). Beside it are the bars and the lures that are left.
class FishingPlay_UI final : public kv_CoreLayerUI {
 public:
  enum class Hint { Ready, NoBite, Lost, Aim, Cast, Wait, Bite, Fight, None };

  void show(const FishingRules& rules, Hint hint);

  int OnMouseDown(kv_Point point, kv_Mouse& mouse) override;
  int OnMouseUp(kv_Point point, kv_Mouse& mouse) override;
  void OnEndDrag() override;

 private:
  void InitializedCall() override;
  void ActivatingCall() override;
  void redraw() override;  // the lures

  kv_Ref<kv_CoreControl> m_button, m_bar, m_good, m_perfect, m_marker;
  bool m_isHeld = false;
  std::pair<FishingRules::Phase, Hint> m_shown{FishingRules::Phase::Ready, Hint::None};
};

// The catch. Its end calls back.
class FishingResult_UI final : public Popup_UI {
 public:
  void show(const kv_FishInfoType& fish, int size, kv_Call<> ended);

 private:
  void InitializedCall() override;
  void end();

  kv_Call<> m_ended;
};
