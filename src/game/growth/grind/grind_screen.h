#pragma once

#include "game/growth/growth_screen.h"
#include "game/party/result_popup.h"
#include "protocol/messages/fellow_messages.h"

class kv_ListControl;

// The mill, where fellows whom the player does without become fellow points. The back key does nothing on it, nor on
// its popups.
class FellowGrind_UI final : public GrowthScreen {
 public:
  FellowGrind_UI();

  void OpenGrindFellow(int slot);
  void SelectGrindFellow(const MaterialSlots& chosen);  // the picker's choice

  void OnSendGrind(const CPacket_FELLOW_GRIND_REQ&) { beginWait(); }
  void OnRecvGrind(const CPacket_FELLOW_GRIND_RES& answer);

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void redraw() override;

  void begin();
  void UpdateGrindFellow();
  void UpdateBuffInfo();
  void OnClickBtnConfirm();
  void send();

  kv_Ref<kv_ListControl> m_list;
  MaterialSlots m_GrindFellowData;
};

class FellowGrind_Help final : public Popup_UI {
  void InitializedCall() override;
};

class FellowGrindComplete_UI final : public ResultPopup {
 public:
  FellowGrindComplete_UI();
  void AddFellowPoint(int points);

 private:
  void ActivedCall() override;
  void Finished(bool) override {}
};
