#pragma once

#include <string>
#include <vector>

#include "objects/call.h"
#include "platform/io_error.h"

class kv_WebValue;

struct ServerInfo {
  int m_ServerID = 0;
  std::string m_ServerIP;
  std::string m_ServerPercent;  // its load
  int m_ServerPort = 0;
};

// From the list of the game servers to the login at one of them. After the gates:
//   qd_LoginHelper::RequestServerList(qd_LoginHelper::ON_SERVERLIST_OK, qd_LoginHelper::ON_SERVERLIST_FAIL);
// What follows the version's answer is in game/session/login_flow.h.
namespace qd_LoginHelper {

void RequestServerList(kv_Call<std::string&> onComplete, kv_Call<const platform::IoError&> onError);
void ON_SERVERLIST_OK(const std::string& answer);  // connects
void ON_SERVERLIST_FAIL(const platform::IoError& error);

void SetServerList(const kv_WebValue& payload);
const std::vector<ServerInfo>& ServerList();
const ServerInfo* GetServerIDinfo(int ServerID);  // null when it is not in the list
int FindOptimizeServerIndex();                    // the first with the least load; 0 without a list

int ServerConnectID();  // 0: the server of the configuration
void setServerConnectID(int id);

// Connects to the best server, to the host's of an invitation, or to that of the configuration. One of the two is
// called; the second at once, and the result is false, while another attempt is under way or without an address. Its
// error is null unless the socket has told one.
bool LoginToServer(kv_Call<> onConnect, kv_Call<const platform::IoError*> onError);
void FUNC_ON_CONNECTED();                             // sends the version
void FUNC_ON_CLOSED(const platform::IoError* error);  // a dead end of the login

void sendVersion(bool isInvited);
void RequestLoginCheck();  // logs in with the game session key
void sendLogin(const std::string& account, const std::string& password);

void resetServerLogin();

}  // namespace qd_LoginHelper
