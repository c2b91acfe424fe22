#pragma once

#include "game/actors/hud_receivers.h"
#include "ui/popups/dialog_closer.h"
#include "ui/screens/popup_ui.h"

class kv_TextLabel;
class kv_UIEntityRenderer;

// What a fallen player of a multi mission sees. It may ask the others for help, as often as it likes, or retire. The
// mission closes it.
class Revive_UI final : public Popup_UI, public ReviveReceiver {
 public:
  Revive_UI() : Popup_UI(LIGHT) { modeless = outlivesPages = true; }  // the HUD stays within reach
  void dispose() override;

  void SetCharNumber(int number) override;
  void SetUserRender(bool own, const kv_Ref<kv_FsmEntity>& user) override;
  void SetModal(bool modal) { m_bIsModal = modal; }

 protected:
  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;

 private:
  static void askForHelp();
  void askToRetire();
  static void retire();

  kv_Ref<kv_UIEntityRenderer> m_user;
  kv_Ref<kv_TextLabel> m_number;
  kv_DialogCloser m_question;
  bool m_bIsModal = false;
};
