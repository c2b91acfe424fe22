/*
 * Each popup fills itself when it becomes active and sends its change straight to the service;
 * only the name popup has to be told which hub to inform, through SetDunnetMenu().
 */
#pragma once

#include "ui/lists/item_renderer.h"

class DunnetMenu_UI;
class kv_ImageLoadable;
class kv_ListControl;
class kv_TextInput;

// The two popups of the social service's menu, in which the player changes the picture and the name.

class DunnetMenuIcon_UI final : public kv_CoreLayerUI {
  void InitializedCall() override;
  void ActivedCall() override;

  kv_Ref<kv_ListControl> m_list;
};

class kv_TileDunIcon final : public kv_TileControl {
 public:
  void setData(kv_ListItem item) override;

 private:
  void InitializedCall() override;
  void choose() const;

  kv_Ref<kv_ImageLoadable> m_picture;
  // The icon that a click saves; 0 while the tile has no resource.
  int m_id = 0;
};

class DunNameInput_UI final : public kv_CoreLayerUI {
 public:
  void SetDunnetMenu(DunnetMenu_UI& hub);

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;
  int OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) override;
  void cut();
  void send();

  // Weak, so the popup does not keep the hub alive; it is locked when the popup closes.
  kv_Weak<DunnetMenu_UI> m_hub;
  kv_Ref<kv_TextInput> m_input;
};
