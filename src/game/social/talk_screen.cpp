/*
 * Lists the latest conversations and opens the chat of the one clicked. The screen asks for the
 * groups, and a row then asks the screen for its last message through GetLastChat. That answers
 * from the messages kept on the screen when they are new enough, and otherwise asks the service.
 * The answer may come at once or later, so a row checks that it still shows the same conversation.
 */
#include "game/social/talk_screen.h"

#include <algorithm>

#include "data/enums/screen_ids.h"
#include "game/fillers/row_item.h"
#include "game/menu/back_home.h"
#include "game/scenes/panel.h"
#include "game/social/chat_screen.h"
#include "game/social/dunnet/dunnet_talk.h"
#include "ui/documents/data_forms.h"
#include "ui/lists/list_control.h"
#include "ui/ui_mgr.h"

using DunnetStruct::DuntalkChat;
using DunnetStruct::DuntalkGroup;
using qd_UIDataSettingHelper::Panel;
using qd_UIDataSettingHelper::takeItem;

namespace {

constexpr int MOST_GROUPS = 10, MOST_ID_TYPE = 3, PLAIN_TEXT = 0;

// "/00011/" leads to the large picture of a user and "/00012/" to the small one, whatever the first four digits.
std::string smallPicture(std::string address) {
  const auto isDigit = [](char letter) { return letter >= '0' && letter <= '9'; };
  // The bound keeps the sixth character after the slash inside the text. Each slash is tried in
  // turn, because earlier parts of the address may not fit.
  for (std::size_t at = address.find('/'); at != address.npos && at + 6 < address.size();
       at = address.find('/', at + 1))
    if (address[at + 6] == '/' &&
        std::all_of(address.begin() + long(at) + 1, address.begin() + long(at) + 6, isDigit)) {
      // Only the last digit changes, and only in the first part that fits: "/img/00011/7.png"
      // becomes "/img/00012/7.png".
      address[at + 5] = '2';
      break;
    }
  return address;
}

}  // namespace

DunTalk_UI::DunTalk_UI() {
  modeless = false;
  SetBackKey(kv_BackKey_BackHome::INST());
}

void DunTalk_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  bind("list_chat_group", m_list);
  m_list->setItemRendererClass<kv_TileDunTalkChatGroup>();
  DataFormContainer().setEventFormSource({{this, [this] { close(); }}, {this, [this] { load(); }}});
}

void DunTalk_UI::ActivedCall() {
  kv_CoreLayerUI::ActivedCall();
  m_load->start({this, [this] { load(); }});
}

void DunTalk_UI::load() {
  // Serves success and failure alike, so a failed request whose answer has no groups empties the
  // list and shows the label for no conversations.
  const auto show = [this](const kv_WebValue& answer) {
    std::vector<DuntalkGroup> groups;
    for (const kv_WebValue& entry : answer["groups"].items()) groups.emplace_back(entry);
    Set_UIControlVisible("label_no_talk", groups.empty());
    m_list->DataProvider().Set(groups);
    m_list->scrollToIndex(0);
  };
  qd_DunnetHelper::Request_ChatGroupList({{this, show}, {this, show}}, "", 0, MOST_GROUPS);
}

void DunTalk_UI::GetLastChat(int idType, const std::string& id, int lastChatId, TakeChat callback) {
  // Only id types 1 to 3 are asked about. Others get null at once, without a request.
  if (idType < 1 || idType > MOST_ID_TYPE) return callback(nullptr);
  const auto known = m_lastChats.find({idType, id});
  // A kept message will do if it is at least as new as the group's last one. With 57 kept, a call
  // for 57 is answered at once, while one for 58 goes to the service.
  if (known != m_lastChats.end() && known->second.chat_id >= lastChatId) return callback(&known->second);
  const auto keep = [=, this](const kv_WebValue& answer) {
    const auto chats = answer["chats"].items();
    // An empty answer gives null, and an older kept message stays as it was.
    if (chats.empty()) return callback(nullptr);
    // Replaces the older message of the same conversation. The callback gets a pointer into the
    // map, whose content changes with the next replacement, so a receiver that needs the text for
    // longer must copy it.
    const auto& kept = m_lastChats.insert_or_assign({idType, id}, DuntalkChat(chats.front())).first->second;
    callback(&kept);
  };
  qd_DunnetHelper::Request_ChatList(idType, id, {{this, keep}}, lastChatId);
}

// --- A row ---

void kv_TileDunTalkChatGroup::setData(kv_ListItem item) {
  const auto* const group = takeItem<DuntalkGroup>(*this, std::move(item));
  if (!group) return;
  const Panel panel = this;
  panel.foreignText("label_user_nick", group->group_name);
  panel.text("label_last_time", group->updated_at);
  // Cleared until the last message is known, as the row may have shown another conversation
  // before.
  panel.text("label_msg", "");
  panel.show("img_new_user", false);
  panel.picture("image_user", group->owner_icon.empty() ? "None" : smallPicture(group->owner_icon));
  auto* const screen = kv_AwakeScreen<DunTalk_UI>(UIFileCID::DunTalk);
  if (!screen) return;
  // Remembers which data the question was for. The reference is weak, so a late answer doesn't
  // keep the data of a vanished row alive.
  const auto show = [this, shown = kv_Weak<kv_IBase>(data().get())](const DuntalkChat* chat) {
    const auto asked = shown.lock();
    if (!asked || asked != data()) return;  // the row has gone on to another conversation
    // Messages of other types leave the label empty. Line breaks become spaces, so the preview
    // isn't split by them.
    std::string text = chat && chat->chat_type == PLAIN_TEXT ? chat->message : "";
    std::ranges::replace(text, '\n', ' ');
    Panel(this).foreignText("label_msg", text);
  };
  screen->GetLastChat(group->id_type, group->id, group->last_chat_id, {this, show});
}

void kv_TileDunTalkChatGroup::OnClick() {
  const auto* const group = dataAs<DuntalkGroup>();
  if (!group) return;
  DunTalkChat_UI::open({group->id_type, group->id, group->group_name, group->owner_icon, group->last_chat_id, true});
  kv_UIMgr::INST->ckey_deActive(UIFileCID::DunTalk);
}
