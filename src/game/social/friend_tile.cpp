/*
 * Fills one row of the friend lists and opens the popup that fits the current tab: a menu for a
 * friend, an answer to a request, or an invitation. Each popup leads to a request to the service,
 * whose answer brings a notice and, where the list may have changed, a reload of the screen. The
 * row's entry is copied into the handlers, since answers come later, when the row may already show
 * somebody else. The open tab is not stored here but read from DunTomo_UI at the tap.
 */
#include "game/social/friend_tile.h"

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/enums/screen_ids.h"
#include "game/scenes/panel.h"
#include "game/social/chat_screen.h"
#include "game/social/dunnet/dunnet_friends.h"
#include "game/social/dunnet/dunnet_talk.h"
#include "game/social/friends_screen.h"
#include "game/social/social_popups.h"
#include "ui/controls/image_loadable.h"
#include "ui/popups/dialog_closer.h"
#include "ui/text/caret_manager.h"
#include "ui/text/text_input.h"
#include "ui/text/text_markup.h"
#include "ui/ui_mgr.h"

using namespace qd_DunnetHelper;
using DunnetStruct::DunnetFriend;
using qd_UIDataSettingHelper::localText;
using qd_UIDataSettingHelper::Panel;
using TID = kv_ConstTIDs;

namespace {

void tell(std::uint32_t text) { SocialPopups::PopupNoti(localText(text)); }

void reload() {
  // The answer may come after the player has left, so the screen is looked up again each time.
  // UpdateCurrentList() shows whatever tab is open by then.
  if (auto* const screen = kv_AwakeScreen<DunTomo_UI>(UIFileCID::DunTomo)) screen->UpdateCurrentList();
}

kv_DialogCloser open(const std::string& content, std::vector<kv_UIValue> data,
                     std::function<std::vector<kv_UIHandler>(const kv_DialogCloser&)> handlers) {
  // The handlers are built before the window exists, so they receive the closer and ask it for the
  // window only when they run. The closer is returned for callers that still have to fill in the
  // content; they check dialog() first.
  kv_DialogCloser closer;
  closer.watch(kv_PopupManager::INST->Popup(kv_PopupManager::E_POPUP_STYLE02, content,
                                            {.data = std::move(data), .handlers = handlers(closer)}));
  return closer;
}

void ask(const DunnetFriend& user, std::uint32_t title, std::uint32_t question, kv_Call<> onYes) {
  SocialPopups::PopupRequestFriends(localText(title), {user.nickname, user.icon_s}, localText(question),
                                    std::move(onYes));
}

// --- A friend ---

void talkTo(const DunnetFriend& user) {
  if (kv_UIMgr::INST->ckey_isActivated(UIFileCID::DunTalkChat)) return;
  const auto show = [user](const kv_WebValue& answer) {
    // The chat opens only if the friends screen is still active when the answer arrives, so a late
    // one does not pull the player out of another screen.
    if (!kv_UIMgr::INST->ckey_isActivated(UIFileCID::DunTomo)) return;
    // An empty last_chat_id counts as 1 and is not read as a number.
    const int last = answer["last_chat_id"].text().empty() ? 1 : answer["last_chat_id"].integer();
    DunTalkChat_UI::open({TALK_WITH_ONE, user.unique_id, user.nickname, user.icon_s, last});
  };
  Request_ChatLastId(TALK_WITH_ONE, user.unique_id, {show});
}

void like(const DunnetFriend& user, const kv_DialogCloser& menu) {
  // Taken once, before the question, so that the title, the request and the final notice agree. A
  // liked friend is sent UNLIKED, any other LIKED.
  const bool isLiked = user.attribute == LIKED;
  const auto request = [=] {
    const auto onDone = [=](const kv_WebValue&) {
      // The menu closes only after the service has agreed, since its button text, set at the
      // opening, is wrong from then on. No other step of this function closes it.
      menu.close();
      reload();
      tell(isLiked ? TID::DUNTOMOFRIEND_ATTR_SUCCESS : TID::DUNTOMOFRIEND_ATTR_SUCCES_2);
    };
    RequestFriendAttrModify(user.unique_id, isLiked ? UNLIKED : LIKED, {onDone});
  };
  ask(user, isLiked ? TID::DUNTOMOFRIEND_LIKE_TITLE_2 : TID::DUNTOMOFRIEND_LIKE_TITLE,
      isLiked ? TID::DUNTOMOFRIEND_LIKE_SUBMIT_2 : TID::DUNTOMOFRIEND_LIKE_SUBMIT, request);
}

void release(const DunnetFriend& user) {
  const auto request = [id = user.unique_id] {
    const auto onDone = [id](const kv_WebValue&) {
      tell(TID::DUNTOMOFRIEND_RELEASE_SUCCESS);
      // The friend is taken out by id after the service has confirmed it; a request that fails
      // changes nothing here.
      ReleaseFriend(id);
      reload();
    };
    RequestFriend_Release(id, {onDone});
  };
  ask(user, TID::TILEDUNTOMOFRIEND_RELEASE_DUNTOMO_01, TID::TILEDUNTOMOFRIEND_RELEASE_DUNTOMO_02, request);
}

void openMenu(const DunnetFriend& user) {
  const auto handlers = [&](const kv_DialogCloser& menu) -> std::vector<kv_UIHandler> {
    // The order is talk, like, release, close. Like is the one handler not wrapped in closing(),
    // because like() needs the menu and closes it itself.
    return {menu.closing([user] { talkTo(user); }), [user, menu] { like(user, menu); },
            menu.closing([user] { release(user); }), menu.closing()};
  };
  const auto menu = open(kv_ConstVars::TILEDUNTOMOFRIEND_FRIEND_MENU_POPUP, {}, handlers);
  // The text depends on this friend's state, so it is set after the opening, and only if there is
  // a window.
  if (const auto window = menu.dialog())
    window->content().Set_UIButtonText(
        "btn_like", 0,
        localText(user.attribute == LIKED ? TID::DUNTOMOFRIEND_LIKE_BTN_2 : TID::DUNTOMOFRIEND_LIKE_BTN));
}

// --- Somebody who would like to be one ---

void accept(const DunnetFriend& user) {
  const auto onDone = [](const kv_WebValue&) {
    tell(TID::DUNTOMOFRIEND_REPLY_ACCEPT_SUCCESS);
    reload();
  };
  const auto onFailed = [](const kv_WebValue& answer) {
    // This code alone has a message. The list is reloaded after every refusal, as the request
    // shown in the row may no longer stand.
    if (answer["code"].integer() == 43003) tell(TID::DUNTOMOFRIEND_REPLY_ACCEPT_FAILED);
    reload();
  };
  RequestFriend_ReplyToRequest(user.unique_id, ACCEPT, {onDone, onFailed});
}

void deny(const DunnetFriend& user) {
  const auto onDone = [](const kv_WebValue&) {
    tell(TID::DUNTOMOFRIEND_REPLY_DENY_SUCCESS);
    reload();
  };
  // Unlike accept(), a failed denial gives a notice and leaves the rows as they are.
  RequestFriend_ReplyToRequest(user.unique_id, DENY,
                               {onDone, [](const kv_WebValue&) { tell(TID::DUNTOMOFRIEND_REPLY_DENY_FAILED); }});
}

void openRequest(const DunnetFriend& user) {
  open(kv_ConstVars::TILEDUNTOMOFRIEND_RECEIVED_FRIEND_REQUEST_POPUP,
       {kv_TextMarkup::plain(user.nickname), user.icon_s},
       [&](const kv_DialogCloser& popup) -> std::vector<kv_UIHandler> {
         return {popup.closing(), popup.closing([user] { deny(user); }), popup.closing([user] { accept(user); })};
       });
}

// --- A friend who may be invited to the game ---

void invite(const DunnetFriend& user, const std::string& message) {
  const auto onFailed = [](const kv_WebValue& answer) {
    const std::string why = answer["detail_message"].text();
    // The service's own words are shown as plain text, so that characters in them do not act as
    // markup. An empty reason gives no notice.
    if (!why.empty()) SocialPopups::PopupNoti(kv_TextMarkup::plain(why));
  };
  RequestFriend_Invite(user.unique_id, message,
                       {[](const kv_WebValue&) { tell(TID::DUNTOMOFRIEND_INVITE_SUCCESS); }, onFailed});
}

void openInvitation(const DunnetFriend& user) {
  const auto handlers = [&](const kv_DialogCloser& popup) -> std::vector<kv_UIHandler> {
    const auto send = [user, popup] {
      const auto window = popup.dialog();
      if (!window) return;
      // The message is read before the popup closes, because the input belongs to its window. The
      // copy is what invite() sends.
      const std::string message = window->content().FindCustomId_Safety<kv_TextInput>("input_code").text();
      popup.close();
      invite(user, message);
    };
    return {popup.closing(), send};
  };
  const auto popup = open(kv_ConstVars::TILEDUNTOMOFRIEND_INVITE_POPUP, {}, handlers);
  const auto window = popup.dialog();
  if (!window) return;
  kv_CoreLayerUI& content = window->content();
  Panel(&content).foreignText("label_user_name", user.nickname);
  Panel(&content).picture("image_user", user.icon_s);
  // The hint shows only while the input is empty and not being edited. The function runs on
  // changes of focus alone, so the opening leaves the label as it was.
  const auto showHint = [&content] {
    const auto& input = content.FindCustomId_Safety<kv_TextInput>("input_code");
    content.Set_UIControlVisible("label_input_indicate", kv_CaretManager::Target() != &input && input.text().empty());
  };
  for (const auto* const event : {&kv_EventType_UIEvent::FOCUS_IN, &kv_EventType_UIEvent::FOCUS_OUT})
    content.on("input_code", *event, showHint);
}

}  // namespace

void kv_TileDunTomoFriend::setData(kv_ListItem item) {
  kv_TileControl::setData(item);
  const auto* const user = kv_ListItemAs<DunnetFriend>(item.get());
  // A row without an entry, or with one that has no id, is disabled and its old contents are left
  // alone, since none of the requests could name its user.
  const bool isShown = user && !user->unique_id.empty();
  qd_UIDataSettingHelper::SetEnableUI(this, isShown);
  if (!isShown) return;
  const Panel panel = this;
  panel.foreignText("label_user_name", user->nickname);
  panel.show("label_attribute", user->attribute == LIKED);
  panel.picture("image_user", user->icon_s.empty() ? "None" : user->icon_s);
}

void kv_TileDunTomoFriend::OnClick() {
  const auto* const user = dataAs<DunnetFriend>();
  if (!user) return;
  // The tab is read at the tap, which is right only while rows and tab belong together; DunTomo_UI
  // empties the list on each change for that reason. The page for requests has no case here.
  switch (DunTomo_UI::TabIndex()) {
    case DunTomo_UI::TAB_INDEX_LIST:
      return openMenu(*user);
    case DunTomo_UI::TAB_INDEX_ACCEPT:
      return openRequest(*user);
    case DunTomo_UI::TAB_INDEX_INVITE:
      return openInvitation(*user);
    default:
      break;
  }
}
