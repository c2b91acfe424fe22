/*
 * Shows a small animation cut from one picture that holds its frames side by side. The picture
 * arrives through a callback, and until then showFrame draws nothing. Start and Finish attach and
 * detach the frame listener together with the display object.
 */
#include "game/scenes/loading/semi_loading.h"

#include "engine/vars.h"
#include "files/file_helper.h"
#include "platform/clock.h"

SemiLoading::SemiLoading() {
  addChild(m_view);
  qd_FileHelper::Load_Image_Native("app:/install/loading/semiloading.png", {this, [this](auto row) {
                                                                              if (row) cutFrames(*row);
                                                                            }});
}

void SemiLoading::dispose() {
  removeFromParent();
  DisplayContainer::dispose();
}

void SemiLoading::cutFrames(const platform::Bitmap& row) {
  const int side = row.height();
  // Frames are squares as high as the row: 320 by 64 gives five, and a narrower rest is left out.
  // An empty picture would never advance, hence the test of side.
  for (int left = 0; side > 0 && left + side <= row.width(); left += side) {
    m_frames.push_back(kv_Make<platform::Bitmap>(side, side, true, 0));
    m_frames.back()->copyPixels(row, {left, 0, side, side}, 0, 0);
  }
}

void SemiLoading::Start(platform::Stage& targetStage) {
  // A second start would otherwise register the listener again.
  if (parent()) return;
  targetStage.addChild(this);
  targetStage.add<&SemiLoading::showFrame>(platform::Stage::ENTER_FRAME, this);
  showFrame();
}

void SemiLoading::Finish() {
  if (!parent()) return;
  stage()->remove<&SemiLoading::showFrame>(platform::Stage::ENTER_FRAME, this);
  removeFromParent();
}

void SemiLoading::showFrame() {
  if (m_frames.empty() || !stage()) return;  // it may have finished earlier in this frame
  const double stageWidth = stage()->fullScreenWidth(), stageHeight = stage()->fullScreenHeight();
  // The clock picks the frame, so slow frames skip pictures and do not slow the animation. At 10 a
  // second, 1250 ms gives 12, which among five frames is index 2.
  m_view->bitmap = m_frames[std::size_t(platform::nowMs() * FRAMES_PER_SECOND / 1000) % m_frames.size()];
  m_view->scaleX = stageWidth / kv_Vars::DefaultFitScreenWidth;
  m_view->scaleY = stageHeight / kv_Vars::DefaultFitScreenHeight;
  m_view->x = (stageWidth - m_view->width()) / 2;
  m_view->y = (stageHeight - m_view->height()) / 2;
}
