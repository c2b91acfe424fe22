#pragma once

#include <array>

#include "base/maths/geometry.h"
#include "game/story/guides/information_cmd.h"
#include "ui/core/input_hold.h"

class kv_CoreLayerUI;
class kv_ScrollMover;

// What lasts from its step on until its end: a pause, a view of another point of the map, screens that are out of use.

class kv_InformationCmd_PauseSwitch final
    : public kv_InformationCmdOf<&kv_InformationOpenSituationType::m_PauseSwitch> {
 public:
  using kv_InformationCmdOf::kv_InformationCmdOf;
  int CmdType() const override { return kv_EInformationCmdType::PAUSE_SWITCH; }
  bool Begin() override;
  void End() override;
  int Update(double elapsed) override;
};

class kv_InformationCmd_ScrollMove final : public kv_InformationCmdOf<&kv_InformationOpenSituationType::m_ScrollMove> {
 public:
  using kv_InformationCmdOf::kv_InformationCmdOf;
  int CmdType() const override { return kv_EInformationCmdType::SCROLL_MOVE; }
  bool Begin() override;
  void End() override;
  int Update(double elapsed) override;

 private:
  kv_Weak<kv_ScrollMover> m_mover;  // of the place
  kv_Vector3D m_target;
  double m_length = 0;          // of the way
  std::int64_t m_lookedAt = 0;  // on the real clock
};

class kv_InformationCmd_DisabledUI final : public kv_InformationCmdOf<&kv_InformationOpenSituationType::m_DisabledUI> {
 public:
  using kv_InformationCmdOf::kv_InformationCmdOf;
  int CmdType() const override { return kv_EInformationCmdType::DISABLED_UI; }
  bool Begin() override;
  void End() override;
  int Update(double elapsed) override;

 private:
  struct Disable {
    kv_Weak<kv_CoreLayerUI> screen;
    kv_InputHold hold;
    int dimming = 0;  // an effect
  };
  static void disable(int id, Disable& disabled);
  void restore();
  std::array<Disable, 3> m_disabled;
};
