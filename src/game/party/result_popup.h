#pragma once

#include "ui/screens/popup_ui.h"

// The base of the popups that show what a growth step has made: an effect behind the content, "btn_close", which the
// back key presses too, and where the document has it "btn_continue". Either button closes the popup.
class ResultPopup : public Popup_UI {
 protected:
  explicit ResultPopup(int effectKey, std::string frame = "group_content");  // 0: none by itself

  virtual void Finished(bool continues) = 0;  // the player has seen it, and the main screen goes on

  void playEffect(int effectKey);

  // These call this class's.
  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;

 private:
  void finish(bool continues);

  const int m_effectKey;
  const std::string m_frame;
};
