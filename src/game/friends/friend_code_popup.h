#pragma once

#include "game/friends/code_fields.h"
#include "ui/screens/layer_ui.h"

// Takes the code of the friend who has brought the player here.
class FriendCodePopup_UI final : public kv_CoreLayerUI {
 public:
  // After the making of a character its scene goes on when the popup closes, whichever way. Set it at each opening.
  enum : int { CHARACTER_MAKING_COMPLETE = 1, SKIP_MODE, CONFIRM_MODE };

  FriendCodePopup_UI();
  void setVisibleMode(int mode);

 private:
  void InitializedCall() override;
  void ActivatingCall() override;
  void DeActivatingCall() override;
  void confirm();

  int m_mode = 0;
  CodeFields m_fields;
};
