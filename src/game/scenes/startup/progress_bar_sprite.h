#pragma once

#include <string>

#include "platform/display/text_field.h"

// A gauge on the display list: its skin repeated over a share of its width, under one centred line of text.
class kv_ProgressBarSprite final : public platform::DisplayContainer {
 public:
  kv_ProgressBarSprite(kv_Ref<platform::Bitmap> skin, int dx, int dy, int gageW, int gageH, double fontSize = 12,
                       std::uint32_t fontColor = 0);
  void dispose() override;  // also of the skin

  void Reset(int dx, int dy, int gageW, int gageH);  // shows it full until the next fraction
  void SetProgressBar(double percent);               // from 0 to 1, not clamped; not-a-number fills nothing
  void SetMessage(const std::string& strMessage) { m_textField->setText(strMessage); }

 private:
  int m_nGageWidth = 0, m_nGageHeight = 0;
  kv_Ref<platform::Bitmap> m_gageSkin;
  kv_Ref<platform::DisplayContainer> m_shape = kv_Make<platform::DisplayContainer>();
  kv_Ref<platform::TextField> m_textField = kv_Make<platform::TextField>();
};
