/*
 * Runs the four tabs of the friends screen: the friends, the search by pass, the received requests
 * and the possible invitations. showTab() is the common entry; it sets the buttons and groups from
 * s_tab and starts the load that fits. Friends are kept in caches() and fetched in portions, while
 * the other two lists are asked for on each visit. Answers come later, so the list handlers
 * compare s_tab again before they touch the rows. A search locks its button, and each way out of
 * it goes through endSearch() to unlock it.
 */
#include "game/social/friends_screen.h"

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "engine/keyboard.h"
#include "game/menu/back_home.h"
#include "game/scenes/panel.h"
#include "game/social/dunnet/dunnet_caches.h"
#include "game/social/dunnet/dunnet_friends.h"
#include "game/social/friend_tile.h"
#include "game/social/social_popups.h"
#include "platform/clock.h"
#include "ui/documents/data_forms.h"
#include "ui/lists/list_control.h"
#include "ui/text/caret_manager.h"

using namespace qd_DunnetHelper;
using DunnetStruct::DunnetFriend;
using qd_UIDataSettingHelper::localText;
using qd_UIDataSettingHelper::Panel;
using TID = kv_ConstTIDs;

namespace {

// Indexed by the TAB_INDEX values, so both orders have to change together.
constexpr const char* TAB_BUTTONS[] = {"btn_list", "btn_request", "btn_accept", "btn_invite"};

void tell(std::uint32_t text) { SocialPopups::PopupNoti(localText(text)); }

std::uint32_t refusalText(int code) {
  switch (code) {
    case 43001:
      return TID::DUNTOMO_REQ_FRIEND_ERR_01;
    case 43002:
    case 43004:
      return TID::DUNTOMO_REQ_FRIEND_ERR_02;
    case 43003:
      return TID::DUNTOMO_REQ_FRIEND_ERR_03;
    default:
      return 0;
  }
}

}  // namespace

DunTomo_UI::DunTomo_UI() {
  modeless = false;
  SetBackKey(kv_BackKey_BackHome::INST());
}

void DunTomo_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  bind("list_friends", m_list);
  m_list->setItemRendererClass<kv_TileDunTomoFriend>();
  on("list_friends", kv_EventType_UIEvent::SCROLL_ON_END, [this] { loadMore(); });
  bind("input_code", m_code);
  m_code->setRestrict("A-Z 0-9");
  for (const auto* const event : {&kv_EventType_UIEvent::FOCUS_IN, &kv_EventType_UIEvent::FOCUS_OUT})
    on("input_code", *event, [this] { showHint(); });

  // The order matters: the four tabs as in the enum, then search, close and the explanation. A new
  // handler in between would shift those after it.
  std::vector<kv_UIHandler> handlers;
  for (int tab = TAB_INDEX_LIST; tab <= TAB_INDEX_INVITE; ++tab)
    handlers.push_back({this, [this, tab] {
                          s_tab = tab;
                          m_list->DataProvider().Set(Friends{});  // a tap on the old rows would act by the new tab
                          showTab();
                        }});
  handlers.push_back({this, [this] { search(); }});
  handlers.push_back({this, [this] { close(); }});
  handlers.push_back([] { SocialPopups::explain(TID::DUNNETINFOPOP_TITLE_FRIEND, TID::DUNNETINFOPOP_MESSAGE_FRIEND); });
  DataFormContainer().setEventFormSource(handlers);
}

void DunTomo_UI::ActivedCall() {
  // Called without an argument, so coming back to the screen may show the kept friends instead of
  // asking again.
  m_load->start({this, [this] { showTab(); }});
}

int DunTomo_UI::OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) {
  constexpr int ENTER = 13;
  // Enter only ends the editing and does not start a search. The key still goes on to the base
  // class.
  if (keyboard.IsKeyUpOnce(ENTER) && kv_CaretManager::Target() == m_code.get()) kv_CaretManager::EndEdit();
  return kv_CoreLayerUI::OnKeyboardEventProc(keyboard, device);
}

// --- Tabs ---

void DunTomo_UI::showTab(bool isFirstLoad) {
  for (int tab = TAB_INDEX_LIST; tab <= TAB_INDEX_INVITE; ++tab)
    FindCustomId_Safety(TAB_BUTTONS[tab]).SetEnable(tab != s_tab);  // the open one is the disabled one
  const bool isRequest = s_tab == TAB_INDEX_REQUEST;
  Panel(this).enable("group_list", !isRequest);
  Panel(this).enable("group_request", isRequest);
  if (isRequest) {
    Set_UILabelText("label_my_code", session().PlayerUniqueId);
    showHint();
  } else if (s_tab == TAB_INDEX_LIST) {
    loadFriends(isFirstLoad);
  } else {
    loadEntries(s_tab);
  }
}

void DunTomo_UI::loadFriends(bool isFirstLoad) {
  const auto show = [this](const kv_WebValue&) {
    // The rows come from caches(), not from the answer, so the same function serves the kept list
    // and a fresh one.
    if (s_tab == TAB_INDEX_LIST) showRows(caches().Friends);
  };
  const auto loadedAt = caches().FriendsUpdateTime;
  // The kept list is good for DUNTOMO_TIME_REFRESH_FRIEND milliseconds: with a span of 60000, one
  // loaded at 100000 is shown up to and including 160000. UpdateCurrentList() passes true and so
  // gets past this after a change, and a list that was never loaded is always requested.
  if (!isFirstLoad && loadedAt && *loadedAt + kv_ConstVars::DUNTOMO_TIME_REFRESH_FRIEND >= platform::nowMs())
    return show({});
  RequestFriend_GetList(0, kv_ConstVars::DUNTOMO_NUM_FRIENDLOAD, {{this, show}});
}

// An answer that comes after a change of the tab is dropped: a tap on its rows would act by the new tab.
void DunTomo_UI::loadEntries(int tab) {
  const bool isInvite = tab == TAB_INDEX_INVITE;
  // The tab is captured by value, while s_tab is the one open when the answer comes. The two
  // requests differ only in the field that holds their entries.
  const auto show = [=, this](const kv_WebValue& answer) {
    if (s_tab != tab) return;
    Friends rows;
    for (const kv_WebValue& entry : answer[isInvite ? "content_invites" : "friend_request_receives"].items())
      rows.emplace_back(entry);
    showRows(rows);
  };
  (isInvite ? RequestFriend_GetPossibleInviteList : RequestFriend_ReceivedRequestList)(0, 100, {{this, show}});
}

void DunTomo_UI::showRows(const Friends& rows) {
  // Indexed by s_tab. The request tab has 0 because it has no rows: each caller makes sure of
  // another tab first.
  const std::uint32_t texts[] = {TID::TILEDUNTOMOFRIEND_NON, 0, TID::TILEDUNTOMOFRIEND_NON_APPROVE,
                                 TID::TILEDUNTOMOFRIEND_NON_INVITE};
  Set_UIControlVisible("group_no_friends", rows.empty());
  if (rows.empty()) Set_UILabelText("label_no_friends", localText(texts[s_tab]));
  m_list->DataProvider().Set(rows);
}

void DunTomo_UI::loadMore() {
  // The number of friends already kept is also where the next portion starts: with 50 of 120
  // known, the request begins at 50. Once all are known, reaching the end of the list asks
  // nothing.
  const int known = int(caches().Friends.size());
  if (s_tab != TAB_INDEX_LIST || known >= caches().FriendsTotalCount) return;
  const auto show = [this, known](const kv_WebValue&) {
    // The list is set again only if it has grown, so an answer that brings nobody new leaves the
    // rows alone.
    if (s_tab == TAB_INDEX_LIST && int(caches().Friends.size()) > known) showRows(caches().Friends);
  };
  RequestFriend_GetList(known, kv_ConstVars::DUNTOMO_NUM_FRIENDLOAD, {{this, show}});
}

// --- Finding somebody ---

void DunTomo_UI::showHint() {
  const bool isEdited = kv_CaretManager::Target() == m_code.get();
  Set_UIControlVisible("label_input_indicate", !isEdited && m_code->text().empty());
}

void DunTomo_UI::endSearch(std::uint32_t notice) {
  // A notice of 0 ends the search silently, for cases where the player has been told otherwise or
  // a dialog follows.
  FindCustomId_Safety("btn_search").SetEnable(true);
  if (notice) tell(notice);
}

void DunTomo_UI::search() {
  // Editing ends before the text is read. The empty case returns before the button is locked, so
  // it needs no endSearch().
  kv_CaretManager::EndEdit();
  const std::string code = m_code->text();
  if (code.empty()) return tell(TID::DUNTOMO_CLICKSEARCH_01);
  FindCustomId_Safety("btn_search").SetEnable(false);
  const auto onAnswer = [this, code](const kv_WebValue& answer) {
    // An answer without a total ends the search without a notice. A total of 0 is not final yet,
    // as the person may be a friend already.
    if (answer["total"].text().empty()) return endSearch();
    answer["total"].integer() == 0 ? searchAmongFriends(code) : onFound(answer);
  };
  RequestFriend_SearchByDuntomoPass(code,
                                    {{this, onAnswer},
                                     {this, [this](const kv_WebValue&) { endSearch(TID::DUNTOMO_CLICKSEARCH_01); }},
                                     {this, [this] { endSearch(); }}});
}

// The service does not find those who are friends already.
void DunTomo_UI::searchAmongFriends(const std::string& code) {
  // Success and refusal end alike: if the list could not be renewed, IsDunFriend() decides by what
  // is known so far.
  const auto finish = [this, code](const kv_WebValue&) {
    endSearch(IsDunFriend(code) ? TID::DUNTOMO_CLICKSEARCH_04 : TID::DUNTOMO_CLICKSEARCH_01);
  };
  RequestFriend_GetList(0, kv_ConstVars::DUNTOMO_NUM_FRIENDLOAD,
                        {{this, finish}, {this, finish}, {this, [this] { endSearch(); }}});
}

void DunTomo_UI::onFound(const kv_WebValue& answer) {
  const auto users = answer["users"].items();
  if (users.empty()) return endSearch();
  // Only the first user found is offered. The id is copied into the handler, because the player
  // answers the dialog after this function has returned.
  const DunnetFriend user(users.front());
  SocialPopups::PopupRequestFriends(localText(TID::DUNTOMO_CLICKSEARCH_02), {user.nickname, user.icon_s},
                                    localText(TID::DUNTOMO_CLICKSEARCH_03),
                                    {this, [this, id = user.unique_id] { request(id); }});
  endSearch();  // the dialog covers the button
}

void DunTomo_UI::request(const std::string& uniqueId) {
  const auto onAsked = [this](const kv_WebValue&) {
    tell(TID::DUNTOMO_REQUEST_FRIEND);
    m_code->setText("");
    // Clearing the text by code changes no focus, so the hint has to be refreshed by hand.
    showHint();
  };
  const auto onRefused = [](const kv_WebValue& answer) {
    if (const int code = answer["code"].integer()) tell(refusalText(code));
  };
  RequestFriend_Request(uniqueId, {{this, onAsked}, onRefused});
}
