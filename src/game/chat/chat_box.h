#pragma once

#include <optional>

#include "ui/controls/bitmap_button.h"
#include "ui/core/input_hold.h"
#include "ui/lists/list_control.h"
#include "ui/screens/layer_ui.h"

// The small chat box of the HUD: the newest line, which opens the chat window, and the channel's button beside it. It
// gives way to whatever has buttons in its place.
class ChattingDefault_UI final : public kv_CoreLayerUI {
 public:
  void SetCurrentMsg(const std::string& markedId, const std::string& markedText);
  void SetChannelBtnIndex(int channel);
  void CheckChannelButtonEnable();  // at home there are no channels
  void Update(double elapsed) override;

 private:
  void InitializedCall() override;
  bool isInTheWay() const;

  kv_Ref<kv_ListControl> m_listChatMsg;
  kv_Ref<kv_BitmapButton> m_btnChannelInfoUIActive;  // may be missing
  int m_nChannel = 0;
  std::optional<kv_InputHold> m_hold;  // while something is in the way
};
