/*
 * Runs the main screen of the social service, from which its other screens open. Activation goes
 * straight to enter() in a logged-in session; otherwise the screen hides, holds the input and lets
 * ServiceLogin::begin() lead there. enter() then shows the profile and starts the loading of
 * friends, the web socket and the count of unread messages. The name and picture shown come from
 * session() and caches(), so showProfile() can be repeated at any time after these are filled. The
 * two popups for picture and name are made once and belong to this screen.
 */
#include "game/social/hub_screen.h"

#include <algorithm>

#include "base/events/event_helper.h"
#include "data/constants/const_vars.h"
#include "data/enums/screen_ids.h"
#include "game/menu/back_home.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/panel.h"
#include "game/social/dunnet/dunnet_caches.h"
#include "game/social/dunnet/dunnet_channel.h"
#include "game/social/dunnet/dunnet_friends.h"
#include "game/social/dunnet/dunnet_profile.h"
#include "game/social/dunnet/dunnet_talk.h"
#include "game/social/dunnet/service_login.h"
#include "game/social/net_cafe_helper.h"
#include "game/social/profile_popups.h"
#include "game/social/town_icons.h"
#include "ui/controls/image_loadable.h"
#include "ui/documents/data_forms.h"
#include "ui/screens/owned_screen.h"

namespace {

using Id = UIFileCID;
constexpr unsigned MOST_NOTICES = 99;

template <class Screen>
kv_Ref<Screen> makePopup(const std::string& document) {
  return kv_UIMgr::INST->CreateUI_Immediately<Screen>(document, UILayerGroup::TOP);
}

void goBack() { NaviHandler::INSTANCE().OnUI_Root(); }

}  // namespace

DunnetMenu_UI::DunnetMenu_UI() {
  modeless = false;
  SetBackKey(kv_BackKey_BackHome::INST());
}

void DunnetMenu_UI::dispose() {
  // The popups are created by this screen and not by the document, so they are destroyed here,
  // before the base class takes the screen itself down.
  kv_DestroyOwned(m_icons);
  kv_DestroyOwned(m_nameInput);
  kv_CoreLayerUI::dispose();
}

void DunnetMenu_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  bind("image_user", m_picture);
  onClick("image_user", [this] { choosePicture(); });
  onClick("btn_close", goBack);
  m_icons = makePopup<DunnetMenuIcon_UI>(kv_ConstVars::DUNNETMENU_ICON_POPUP);
  m_nameInput = makePopup<DunNameInput_UI>(kv_ConstVars::DUNNAME_INPUT_UI);
  if (m_nameInput) m_nameInput->SetDunnetMenu(*this);

  // The order is the five screens, then the name, then the way back. The screen's id is captured
  // by value, since the loop is over when a button is tapped.
  std::vector<kv_UIHandler> handlers;
  for (const Id screen : {Id::DunTomo, Id::DunTalk, Id::DunTrophy, Id::DunPoint, Id::DunRanking})
    handlers.push_back([screen] { kv_UIMgr::INST->ckey_active(screen); });
  handlers.push_back({this, [this] { changeName(); }});
  handlers.push_back(goBack);
  DataFormContainer().setEventFormSource(handlers);
}

void DunnetMenu_UI::ActivedCall() {
  if (qd_DunnetHelper::session().IsLoggedIn) return enter();
  // Hidden and with the input held, the screen stays active while the login asks its questions.
  // enter() undoes both.
  setVisible(false);
  m_hold = kv_InputHold(*this, kv_InputHold::WHOLE);
  // Later, or its questions would lie below this screen.
  qd_EventHelper::DispatchEvent(0, {this, [this] { ServiceLogin::begin({this, [this] { enter(); }}); }});
}

void DunnetMenu_UI::DeActivatingCall() {
  kv_CoreLayerUI::DeActivatingCall();
  // A start is requested only while none is known, so leaving the screen again does not repeat it.
  if (NetCafeHelper::StartTime().empty()) NetCafeHelper::RequestStart();
}

// The player may have gone meanwhile.
void DunnetMenu_UI::enter() {
  // The overlay ends before the check, or it would stay over the town when the player has left
  // during the login.
  qd_LoadingBarHelper::EndSemiLoading();
  if (!IsActivated()) return;
  setVisible(true);
  m_hold.release();
  // A profile that is ready is shown without a request. If it has to be fetched and the service
  // refuses, the player goes back to the town.
  if (qd_DunnetHelper::caches().IsProfileReady) showProfile();
  else
    qd_DunnetHelper::RequestProfile_GetPlayer(
        {{this, [this](const kv_WebValue&) { showProfile(); }}, {this, [](const kv_WebValue&) { goBack(); }}});
  qd_DunnetHelper::RequestFriend_GetListAll({});
  qd_DunnetHelper::RequestWebSocket_Connect();
  SetNotiCount();
}

// --- The profile ---

void DunnetMenu_UI::SetDunName(const std::string& name) {
  qd_UIDataSettingHelper::Panel(this).foreignText("label_user_name", name);
}

void DunnetMenu_UI::showProfile() {
  SetDunName(qd_DunnetHelper::session().PlayerNickName);
  Set_UILabelText("label_user_id", qd_DunnetHelper::session().PlayerUniqueId);
  resetImgUserProfile();
}

void DunnetMenu_UI::resetImgUserProfile() {
  // The awake hub is looked up instead of using this object, and without one nothing happens. An
  // empty address keeps the present picture, but the popup of icons closes in either case.
  auto* const hub = kv_AwakeScreen<DunnetMenu_UI>(Id::DunnetMenu);
  if (!hub) return;
  const std::string& picture = qd_DunnetHelper::caches().PlayerIconUrl;
  if (!picture.empty()) hub->m_picture->setImage(picture);
  if (hub->m_icons) hub->m_icons->close();
}

void DunnetMenu_UI::choosePicture() {
  // The popup opens only after the presets have been answered for, and only if the hub is still
  // active then.
  const auto open = [this](const kv_WebValue&) {
    if (m_icons && IsActivated()) kv_UIMgr::INST->Active(m_icons->GetID());
  };
  qd_DunnetHelper::RequestResource_GetPresetList(qd_DunnetHelper::RESOURCE_PROFILE_ICONS, {{this, open}});
}

void DunnetMenu_UI::changeName() {
  if (m_nameInput) kv_UIMgr::INST->Active(m_nameInput->GetID());
}

// --- Unread messages ---

void DunnetMenu_UI::SetNotiCount() {
  // The old count is cleared first, so it does not stand there until the answer comes, or for good
  // if none does.
  setNotiCount(0);
  // Negative counts become 0 before the conversion: -1 as unsigned would be a huge number and
  // would show as 99.
  qd_DunnetHelper::RequestChat_NewCount({this, [this](int count) { setNotiCount(unsigned(std::max(count, 0))); }});
}

void DunnetMenu_UI::setNotiCount(unsigned count) {
  // A count of 120 is kept and shown as 99. The icon in the town learns only whether there is
  // anything new, and only while it is awake.
  m_notiCount = std::min(count, MOST_NOTICES);
  for (const char* const mark : {"group_noti", "img_new_talk"}) Set_UIControlVisible(mark, m_notiCount > 0);
  Set_UILabelText("label_noti", std::to_string(m_notiCount));
  if (auto* const icon = kv_AwakeScreen<DunnetIcon_UI>(Id::DunnetIcon)) icon->ViewNewNotive(m_notiCount > 0);
}
