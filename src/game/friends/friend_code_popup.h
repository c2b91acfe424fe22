#pragma once

#include "game/friends/code_fields.h"
#include "ui/screens/layer_ui.h"

// Takes the code of the friend who has brought the player here.
class FriendCodePopup_UI final : public kv_CoreLayerUI {
 public:
  enum : int { CHARACTER_MAKING_COMPLETE = 1, SKIP_MODE, CONFIRM_MODE };

  FriendCodePopup_UI();
  // At each opening. It is done when it has closed, and the player has read what may be wrong with the code.
  void setVisibleMode(int mode, kv_Call<> onDone = nullptr);
  kv_Call<> takeOnDone();  // for whoever tells the server's answer, which ends the wait for it

 private:
  void InitializedCall() override;
  void ActivatingCall() override;
  void DeActivatingCall() override;
  void confirm();

  kv_Call<> m_onDone;
  int m_endOfWait = -1;  // for the server's judgement: a late call
  CodeFields m_fields;
};
