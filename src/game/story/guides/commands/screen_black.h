#pragma once

#include <vector>

#include "game/story/guides/information_cmd.h"
#include "render/color_matrix.h"

class kv_CoreControl;
class kv_EffectOwner;

// Darkens the game below a guide, and takes the taps on it. What a guide shows itself stands out in its full light.
class kv_InformationCmd_ScreenBlackSwitch final
    : public kv_InformationCmdOf<&kv_InformationOpenSituationType::m_ScreenBlackSwitch> {
 public:
  static constexpr int EFFECT_MS = 1'000'000;  // of what lasts until its command ends

  explicit kv_InformationCmd_ScreenBlackSwitch(kv_EventDispatcher* guideEvents);

  int CmdType() const override { return kv_EInformationCmdType::SCREEN_BLACK_SWITCH; }
  void InitCmd(int infoCID) override;
  std::string TestDrive(std::span<const std::string> args) override;
  bool Begin() override;
  void End() override;
  int Update(double elapsed) override;
  int OnMouseEventProc(kv_Mouse&, kv_Touch&, kv_InputDevice&) override { return kv_ReturnCodeType::E_FAILED_BREAK; }

  const kv_ColorMatrix& ColmatInv() const { return m_colmatInv; }

  // The darkening that lies on a control, or else on the world, taken back. The identity when there is none.
  static const kv_ColorMatrix& lightFor(const kv_CoreControl* control);
  // Draws the control in its full light until the effect of that id is stopped.
  static int lightUp(kv_CoreControl& control);

 private:
  struct Surroundings {
    std::uint32_t place = 0, fullScreen = 0;  // as owners of effects; 0: none
    bool isInterrupted = false;               // by what must be read
    bool operator==(const Surroundings&) const = default;
  };
  static Surroundings surroundings();
  void setLevel(double level);
  bool darken();
  void darken(kv_EffectOwner& owner);
  void stopEffects();
  bool isDarkened(const kv_CoreControl* control) const;

  kv_ColorMatrix m_colmat, m_colmatInv;
  std::vector<int> m_effectId;
  std::vector<std::uint32_t> m_owners;  // the screens, when it is they that are dark
  Surroundings m_surroundings;          // in which it has darkened
};
