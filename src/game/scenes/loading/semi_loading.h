#pragma once

#include <vector>

#include "platform/display/display.h"

// The small animation in the middle of the stage, over a game that goes on. Its picture is a row of square frames.
// Others use it through game/scenes/loading/loading_bar_helper.h.
class SemiLoading final : public platform::DisplayContainer {
 public:
  static constexpr int FRAMES_PER_SECOND = 12;

  SemiLoading();
  void dispose() override;

  void Start(platform::Stage& targetStage);  // nothing while it is shown
  void Finish();                             // nothing while it is not

 private:
  void cutFrames(const platform::Bitmap& row);
  void showFrame();

  std::vector<kv_Ref<platform::Bitmap>> m_frames;
  const kv_Ref<platform::BitmapView> m_view = kv_Make<platform::BitmapView>();
};
