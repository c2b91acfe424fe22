#pragma once

#include "ui/core/input_hold.h"
#include "ui/screens/layer_ui.h"

class DunNameInput_UI;
class DunnetMenuIcon_UI;
class kv_ImageLoadable;

// The entrance to the social service. It stays hidden until the player is logged in there, and closes what it opened.
class DunnetMenu_UI final : public kv_CoreLayerUI {
 public:
  DunnetMenu_UI();
  void dispose() override;

  void SetNotiCount();  // asks for the number of unread messages
  unsigned NotiCount() const { return m_notiCount; }
  void setNotiCount(unsigned count);
  void SetDunName(const std::string& name);
  static void resetImgUserProfile();  // the player has chosen another picture

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;

  void enter();
  void showProfile();
  void choosePicture();
  void changeName();

  kv_Ref<kv_ImageLoadable> m_picture;
  kv_Ref<DunnetMenuIcon_UI> m_icons;
  kv_Ref<DunNameInput_UI> m_nameInput;
  unsigned m_notiCount = 0;
  kv_InputHold m_hold;  // until the player is logged in
};
