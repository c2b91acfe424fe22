#pragma once

#include "game/story/guides/information_cmd.h"

class kv_CoreControl;
class kv_CoreLayerUI;

// Leaves one control bright, and only that can be tapped.
class kv_InformationCmd_SpotlightObject final
    : public kv_InformationCmdOf<&kv_InformationOpenSituationType::m_SpotlightObject> {
 public:
  using kv_InformationCmdOf::kv_InformationCmdOf;

  int CmdType() const override { return kv_EInformationCmdType::SPOTLIGHT_OBJECT; }
  bool Begin() override;
  void End() override;
  int Update(double elapsed) override;
  int OnMouseEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice& device) override;
  bool hasLostTarget() const override;
  static const kv_CoreLayerUI* screenOf(const Settings& settings);  // of what they light, while that is in view

 private:
  static kv_CoreControl* find(const Settings& settings);
  void setTarget(kv_CoreControl* target);

  kv_Weak<kv_CoreControl> m_target;
  int m_frame = 0, m_light = 0;    // effects
  std::int64_t m_soughtSince = 0;  // on the real clock
  bool m_isPressed = false;
};
