#pragma once

#include <string>
#include <vector>

#include "game/social/dunnet/dunnet_helper.h"
#include "game/social/dunnet/dunnet_struct.h"

// Conversations at the social service. An id type and an id name one: type 1 is the one with the user of that id.
namespace qd_DunnetHelper {

constexpr int TALK_WITH_ONE = 1;

void Request_ChatLastId(int idType, const std::string& id, Reply reply);
void Request_ChatGroupList(Reply reply, const std::string& fromDatetime = "", int offset = 0, int count = 100);
// The newest first, from that message on.
void Request_ChatList(int idType, const std::string& id, Reply reply, int offset = 1, int count = 100,
                      bool bUseLoadingUI = true);
void Request_ChatSend(int idType, const std::string& id, const std::string& msg, const std::string& iconUrl,
                      Reply reply, bool bUseLoadingUI = true);
void Request_ChatRead(int idType, const std::string& id, int chatId, Reply reply = {}, bool bUseLoadingUI = true);

// With one user.
void RequestChat_NewCount(kv_Call<int> onSuccess);  // how many messages the player has not read, in all conversations
void RequestChat_Get(const std::string& uniqueId, int offsetId, int count, Reply reply, bool bUseLoadingUI = true);
void RequestChat_SendMsg(const std::string& uniqueId, const std::string& msg, const std::string& iconUrl, Reply reply);
void RequestChat_ReadMsg(const std::string& uniqueId, int chat_id, Reply reply);
void RequestChat_RemoveGroup(const std::string& uniqueId, Reply reply);

// Messages as lines of at most that width: the first has the nickname, and an empty one with the time ends each
// message.
std::vector<DunnetStruct::DuntalkChat> LongChatTextSplit(const std::vector<DunnetStruct::DuntalkChat>& chats,
                                                         int byteSize = 60);

}  // namespace qd_DunnetHelper
