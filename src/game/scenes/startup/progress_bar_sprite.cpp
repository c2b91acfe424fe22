/*
 * Fills one shape with the skin to a fraction of the gauge's width, beneath a text field.
 */
#include "game/scenes/startup/progress_bar_sprite.h"

#include "objects/result.h"

kv_ProgressBarSprite::kv_ProgressBarSprite(kv_Ref<platform::Bitmap> skin, int dx, int dy, int gageW, int gageH,
                                           double fontSize, std::uint32_t fontColor)
    : m_gageSkin(std::move(skin)) {
  m_textField->setFormat(
      {.size = fontSize, .color = fontColor, .bold = true, .align = platform::TextFormat::Align::Center});
  m_textField->setMultiline(true);
  m_textField->setVerticalAlign(0.5);
  m_textField->mouseEnabled = false;
  addChild(m_shape);
  addChild(m_textField);
  Reset(dx, dy, gageW, gageH);
}

void kv_ProgressBarSprite::dispose() {
  // The fill uses the skin, so it is cleared before the skin is disposed of.
  m_shape->fillRect(0, 0, 0u);
  kv_SafeDispose(m_gageSkin.get());
  DisplayContainer::dispose();
}

void kv_ProgressBarSprite::Reset(int dx, int dy, int gageW, int gageH) {
  x = dx, y = dy;
  m_nGageWidth = gageW, m_nGageHeight = gageH;
  m_textField->setSize(gageW, 2.0 * gageH);
  // The field is twice the gauge's height and shares its middle: for a gauge of 20 it reaches from
  // -10 to 30.
  m_textField->y = -gageH / 2.0;
  SetProgressBar(1);
}

void kv_ProgressBarSprite::SetProgressBar(double percent) {
  m_shape->fillRect(m_nGageWidth * percent, m_nGageHeight, m_gageSkin);
}
