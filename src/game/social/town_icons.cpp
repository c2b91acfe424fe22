/*
 * Puts two icons in the town: one opens the channel's notices as a web page, the other the social
 * menu. The menu opens without any request unless the session is marked as under maintenance. Then
 * checkService first asks the service, by portal or operator as the login state says, and opens
 * the menu on success.
 */
#include "game/social/town_icons.h"

#include "data/constants/const_tids.h"
#include "data/text_l10n.h"
#include "game/login/login_helper.h"
#include "game/menu/navi_handler.h"
#include "game/scenes/web/channeling_helper.h"
#include "game/scenes/web/step_web_view.h"
#include "game/scenes/web/web_view_helper.h"
#include "game/social/dunnet/dunnet_helper.h"
#include "game/social/dunnet/operator_login.h"
#include "game/social/dunnet/service_login.h"
#include "protocol/login_session.h"

namespace {

void showNotices() {
  // The player's character stops even when the channel turns out to have no notice page.
  NaviHandler::INSTANCE().StopPlayer();
  const std::string page = qd_ChannelingHelper::GetUrlByCurChannel("NOTICE");
  if (page.empty()) return;  // this channel has none
  WebViewHelper::LoadUrlViewWebPage(page, nullptr, Step_WebView::FULLVIEW_MODE,
                                    kv_TextL10N::INST().Get(std::uint32_t(kv_ConstTIDs::USERSERVICEOPTION_BTN_01)),
                                    true);
}

// The answers may come when the icon has gone with its town.
void openMenu() { NaviHandler::INSTANCE().OnUI_DunnetMenu(); }

void fail() { ServiceLogin::tellFailure(); }

// The maintenance is over once the service answers, which only a preparation can find out.
void logInByOperator() {
  // Two requests in a row: the login is sent only when the preparation has succeeded, and the menu
  // opens only after the login.
  qd_DunnetHelper::Prepare({[] { NUVHelper::RequestNUVToDunnetLogin(openMenu, fail, fail); }, fail, fail, false});
}

void checkService() {
  switch (qd_LoginHelper::LoginState()) {
    case LOGINSTATE_PYX_PC:
    case LOGINSTATE_PYX_SMARTDEVICE:
      return qd_DunnetHelper::RequestLoginCheck(openMenu, fail, false, fail);
    case LOGINSTATE_NUV_PC:
    case LOGINSTATE_NUV_SMARTDEVICE:
      return logInByOperator();
    default:
      // Other login states have no way to ask the service, so the maintenance dialog is simply
      // shown.
      qd_DunnetHelper::ShowDunnetMaintenanceDialog();
  }
}

}  // namespace

NoticeIcon_UI::NoticeIcon_UI() { belongToPlace(); }

void NoticeIcon_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  onClick("btn_icon", showNotices);
}

DunnetIcon_UI::DunnetIcon_UI() { belongToPlace(); }

void DunnetIcon_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  // The mark for news starts hidden and stays so until ViewNewNotive is called with true.
  ViewNewNotive(false);
  onClick("btn_icon", [] {
    if (qd_DunnetHelper::session().IsMaintenance) checkService();
    else openMenu();
    // Runs in both cases and doesn't wait for the service's answer.
    NaviHandler::INSTANCE().StopPlayer();
  });
}

void DunnetIcon_UI::ViewNewNotive(bool view) { Set_UIControlVisible("group_noti", view); }
