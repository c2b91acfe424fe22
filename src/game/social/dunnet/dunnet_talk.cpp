/*
 * Sends the chat requests of the social service and prepares their results for the screen. The
 * general requests take an id type and an id, while those for a talk with one user fill in
 * TALK_WITH_ONE. Answers go to the caller's reply unread, except for the count of unread messages,
 * which is summed up here and feeds the mark on the icon. The splitting of messages into lines
 * works on records already received and asks nothing.
 */
#include "game/social/dunnet/dunnet_talk.h"

#include <nlohmann/json.hpp>

#include "base/text/string_helper.h"
#include "data/enums/screen_ids.h"
#include "game/social/hub_screen.h"
#include "game/social/town_icons.h"
#include "ui/ui_mgr.h"

namespace qd_DunnetHelper {

void Request_ChatLastId(int idType, const std::string& id, Reply reply) {
  RequestWithKey("/chat/last_id", {{"id_type", idType}, {"id", id}}, std::move(reply));
}

// The start time is sent only if there is one; otherwise the field is left out rather than sent
// empty.
void Request_ChatGroupList(Reply reply, const std::string& fromDatetime, int offset, int count) {
  nlohmann::json fields = {{"offset", offset}, {"count", count}};
  if (!fromDatetime.empty()) fields["from_datetime"] = fromDatetime;
  RequestWithKey("/chat/group/list", fields, std::move(reply));
}

// The offset goes out as "offset_id": it is the chat_id of a message, not a number of messages to
// skip.
void Request_ChatList(int idType, const std::string& id, Reply reply, int offset, int count, bool bUseLoadingUI) {
  RequestWithKey("/chat/list", {{"id_type", idType}, {"id", id}, {"offset_id", offset}, {"count", count}},
                 std::move(reply), bUseLoadingUI);
}

void Request_ChatSend(int idType, const std::string& id, const std::string& msg, const std::string& iconUrl,
                      Reply reply, bool bUseLoadingUI) {
  RequestWithKey("/chat/send",
                 {{"id_type", idType}, {"id", id}, {"message", msg}, {"image", iconUrl}, {"position", ""}},
                 std::move(reply), bUseLoadingUI);
}

void Request_ChatRead(int idType, const std::string& id, int chatId, Reply reply, bool bUseLoadingUI) {
  RequestWithKey("/chat/read", {{"id_type", idType}, {"id", id}, {"chat_id", chatId}}, std::move(reply), bUseLoadingUI);
}

// Adds up last_chat_id minus read_chat_id over the first 100 conversations: 12 and 9 in one, 5 and
// 5 in another make 3. An empty list gives 0, but an answer without "groups" leads to no call at
// all, and neither does a failure.
void RequestChat_NewCount(kv_Call<int> onSuccess) {
  const auto add = [onSuccess = std::move(onSuccess)](const kv_WebValue& answer) {
    if (!answer["groups"].isPresent()) return;
    int count = 0;
    for (const kv_WebValue& entry : answer["groups"].items())
      count += entry["last_chat_id"].integer() - entry["read_chat_id"].integer();
    onSuccess(count);
  };
  RequestWithKey("/chat/group/list", {{"offset", 0}, {"count", 100}}, {add}, false);
}

void RequestChat_Get(const std::string& uniqueId, int offsetId, int count, Reply reply, bool bUseLoadingUI) {
  Request_ChatList(TALK_WITH_ONE, uniqueId, std::move(reply), offsetId, count, bUseLoadingUI);
}

// Builds its own request because its position is "none", where Request_ChatSend sends an empty
// one.
void RequestChat_SendMsg(const std::string& uniqueId, const std::string& msg, const std::string& iconUrl, Reply reply) {
  RequestWithKey(
      "/chat/send",
      {{"id_type", TALK_WITH_ONE}, {"id", uniqueId}, {"message", msg}, {"image", iconUrl}, {"position", "none"}},
      std::move(reply));
}

void RequestChat_ReadMsg(const std::string& uniqueId, int chat_id, Reply reply) {
  Request_ChatRead(TALK_WITH_ONE, uniqueId, chat_id, std::move(reply));
}

void RequestChat_RemoveGroup(const std::string& uniqueId, Reply reply) {
  RequestWithKey("/chat/group/remove", {{"id_type", TALK_WITH_ONE}, {"id", uniqueId}}, std::move(reply));
}

std::vector<DunnetStruct::DuntalkChat> LongChatTextSplit(const std::vector<DunnetStruct::DuntalkChat>& chats,
                                                         int byteSize) {
  constexpr std::size_t MOST_LINES = 64;  // of a message: others may write longer ones, but not without end
  std::vector<DunnetStruct::DuntalkChat> lines;
  for (const DunnetStruct::DuntalkChat& chat : chats) {
    const std::size_t before = lines.size();
    DunnetStruct::DuntalkChat line = chat;
    line.created_at.reset();
    line.image.clear(), line.position.clear();  // no line shows them, and each would have a copy
    // Cuts the message before it is converted and split, so that a huge one costs little: at a
    // width of 60 at most 64 * 60 = 3840 units go on. The '\r' added below closes the last
    // stretch, which the search would miss otherwise: "ab\rcd" gives "ab" and "cd".
    const std::string_view shown = qd_StringHelper::unitSubstr(chat.message, 0, MOST_LINES * std::size_t(byteSize));
    const std::string text = qd_StringHelper::ConvertIntoUniformCode(shown) + '\r';
    for (std::size_t begin = 0, end; lines.size() - before < MOST_LINES && (end = text.find('\r', begin)) != text.npos;
         begin = end + 1)
      for (const std::string& piece : qd_StringHelper::SplitByByteSize(text.substr(begin, end - begin), byteSize)) {
        line.message = piece;
        lines.push_back(line);
        // Only the first piece shows who wrote the message; the later ones and the closing line
        // are copies made after this.
        line.nickname.clear();
      }
    // A message that gave no line gets no closing line with a time either.
    if (lines.size() == before) continue;
    line.message.clear();
    // Always set, if only to "", since a value here is what tells the closing line from lines of
    // text.
    line.created_at = chat.created_at.value_or("");
    lines.push_back(line);
  }
  return lines;
}

// An open hub does its own counting. Otherwise the count is requested only while the icon is
// awake, and `mark` looks the icon up again, as it may be gone when the answer comes.
void SetNotiCount() {
  if (auto* hub = kv_OpenScreen<DunnetMenu_UI>(UIFileCID::DunnetMenu)) return hub->SetNotiCount();
  const auto mark = [](int count) {
    if (auto* icon = kv_AwakeScreen<DunnetIcon_UI>(UIFileCID::DunnetIcon)) icon->ViewNewNotive(count > 0);
  };
  if (kv_AwakeScreen<DunnetIcon_UI>(UIFileCID::DunnetIcon)) RequestChat_NewCount(mark);
}

}  // namespace qd_DunnetHelper
