#pragma once

#include "game/friends/code_fields.h"
#include "ui/screens/layer_ui.h"

// Takes the code of the friend who has brought the player here.
class FriendCodePopup_UI final : public kv_CoreLayerUI {
 public:
  enum : int { CHARACTER_MAKING_COMPLETE = 1, SKIP_MODE, CONFIRM_MODE };

  FriendCodePopup_UI();
  void setVisibleMode(int mode, kv_Call<> onClosed = nullptr);  // at each opening

 private:
  void InitializedCall() override;
  void ActivatingCall() override;
  void DeActivatingCall() override;
  void confirm();

  kv_Call<> m_onClosed;
  CodeFields m_fields;
};
