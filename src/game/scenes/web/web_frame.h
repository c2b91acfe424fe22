#pragma once

#include "platform/pictures/bitmap.h"
#include "ui/screens/layer_ui.h"

// What is drawn around a web page: the title with a close button or, for the terms, with Cancel and Agree below. It is
// stretched over the window and counts in its pixels. It is never activated: its scene draws it and asks it.
class WebFrame final : public kv_CoreLayerUI {
 public:
  enum class Button { NONE, CLOSE, CANCEL, CONFIRM };

  const std::string& title() const { return m_titleText; }
  void setTitle(const std::string& title);
  platform::Area layOut(bool asksToAgree);  // gives the room for the page
  Button buttonAt(kv_Point inView) const;   // of those that are shown

 private:
  void InitializedCall() override;
  void validate_alignment() override {}
  void stretch();

  kv_Ref<kv_CoreControl> m_title, m_close, m_cancel, m_confirm, m_bar, m_buttons, m_whole;
  std::string m_titleText;
  bool m_asksToAgree = false;
};
