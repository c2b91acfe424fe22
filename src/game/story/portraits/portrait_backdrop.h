#pragma once

#include <map>
#include <string_view>

#include "base/maths/geometry.h"
#include "game/story/portraits/portrait_fade.h"
#include "objects/ref.h"

class kv_IRenderer;
class kv_Resource_Texture;

// What stands behind the portraits: a background, which can fade and shake, and a cut scene over it.
class PortraitBackdrop {
 public:
  PortraitBackdrop();
  ~PortraitBackdrop();

  // --- What a scene has, until release() ---

  void setBackground(std::string_view path);                // for all pages before the first that has its own
  void setPageBackground(int page, std::string_view path);  // and for those after it, up to the next
  void setCutScene(int page, std::string_view path);
  void switchCutScene(int page, bool on) { m_isCutOn[page] = on; }
  void release();

  // --- The current page ---

  void startPage();  // as if it had no effects
  PortraitFade fade;
  bool sepia = false, grayScale = false, polaroid = false;
  void setShakeTime(double seconds) { m_shake.time = seconds; }
  void shakeOn() { m_shake.isOn = true; }
  void shakeOff();

  void update(int page, double elapsed);
  void render(int page, kv_IRenderer& renderer);

 private:
  using Texture = kv_Ref<kv_Resource_Texture>;
  struct Shake {
    bool isOn = false, isMovingUp = false;
    double time = 0, elapsed = 0;
    double angle = 1, sway = 0;  // degrees, points
  };

  void shake(double elapsed);
  const Texture& backgroundOf(int page);
  void renderBackground(int page, kv_IRenderer& renderer);
  void renderCutScene(int page, kv_IRenderer& renderer);
  void applyFilters(double gray) const;

  Texture m_background, m_shownCut;
  std::map<int, Texture> m_pageBackgrounds, m_cuts;
  std::map<int, bool> m_isCutOn;  // outlives the scene
  int m_lastPageWithBackground = 0;

  Shake m_shake;
  kv_Point m_offset;
  double m_cutAlpha = 0;
};
