#pragma once

#include "game/places/step_core_running.h"

class kv_Tween;

// The base of the layers that darken the running scene behind a presentation. Nothing below them gets a tap. They leave
// with the place, which takes their tweens and screens with it.
class DarkenedScene : public Step_CoreRunning {
 public:
  bool IsSkipNextRendering() const override { return false; }
  void RegistCaching() override {}
  kv_CoreEntity* Player() const override { return nullptr; }
  bool OnEntering() override;
  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) override;

  double Fading() const { return m_fading; }  // 0: dark, 1: clear
  void setFading(double fading) { m_fading = fading; }
  int darknessAlpha() const;  // of the present frame, 0 to 255

 protected:
  // From one end to the other. It is in the juggler.
  kv_Ref<kv_Tween> fade(double from, double to, double seconds);
  void setDarkness(double darkness) { m_darkness = darkness; }  // at its height, 0 to 1
  void leave();

 private:
  double m_darkness = 0, m_fading = 0;
};
