/*
 * Takes the login from the server list through the socket connection to the packets that ask for a
 * login. A good list answer fills the shared state, picks a server and asks for an attempt; its
 * success sends the version, its failure ends in a message. The list, the id of the chosen server
 * and the attempt live in one state, and a second attempt is refused while the first is under way.
 * SetServerList() has to come before LoginToServer() for the list to count.
 */
#include "game/login/server_login.h"

#include "base/capabilities_helper.h"
#include "base/maths/numbers.h"
#include "data/constants/const_vars.h"
#include "data/text_l10n.h"
#include "engine/core_config.h"
#include "engine/core_engine.h"
#include "game/login/invitation.h"
#include "game/login/login_helper.h"
#include "game/login/login_load.h"
#include "game/login/login_popups.h"
#include "game/login/maintenance_helper.h"
#include "game/login/server_attempt.h"
#include "game/login/steps/step_prepare_login.h"
#include "protocol/messages/login_messages.h"
#include "protocol/network_util.h"
#include "protocol/web_answer.h"
#include "protocol/web_request_helper.h"

namespace qd_LoginHelper {
namespace {

struct Servers {
  std::vector<ServerInfo> list;
  int connectId = 0;
  kv_Ref<ServerAttempt> attempt;
};
Servers& servers = *new Servers;

bool isConnecting() { return servers.attempt && !servers.attempt->IsGone(); }

// An invitation whose server is not in the list falls to the server of the configuration, not to
// the best one, and the id is then 0. An empty list ends there too.
ServerInfo chosenServer() {
  const ServerInfo* const best = servers.list.empty() ? nullptr : &servers.list[std::size_t(FindOptimizeServerIndex())];
  const ServerInfo* const chosen =
      EtcHelper::ReConnectInvite() ? GetServerIDinfo(EtcHelper::ReConnectServerID()) : best;
  return chosen ? *chosen
                : ServerInfo{0, kv_CoreConfig::INST->server_address(), "", kv_CoreConfig::INST->server_port()};
}

void forgetLogin() {
  DeleteIsNuvLoggedInFlag();
  DeleteLoginSkipKey();
}

}  // namespace

// Drops the list, the id and the reference to the attempt together, so isConnecting() is false
// from here on.
void resetServerLogin() { servers = {}; }

// --- The list ---

void RequestServerList(kv_Call<std::string&> onComplete, kv_Call<const platform::IoError&> onError) {
  qd_WebRequestHelper* const web = qd_WebRequestHelper::INST;
  web->RequestToServerList(kv_ConstVars::LOGINHELPER_API_SERVER_LIST, {},
                           {{web, std::move(onComplete)}, {web, std::move(onError)}});
}

void ON_SERVERLIST_OK(const std::string& text) {
  const kv_WebAnswer answer(text);
  // This code hands forgetLogin() to the dead end, to drop the operator's flag and the login key;
  // the other failures here pass no such call.
  if (answer.code() == "001") return loginDeadEnd(answer.message(), forgetLogin);
  if (!answer.succeeded()) return loginDeadEnd(answer);
  SetServerList(answer.payload());
  LoginToServer(FUNC_ON_CONNECTED, FUNC_ON_CLOSED);
  qd_MaintenanceHelper::_EndMaintenanceEndFunctionCall();
}

void ON_SERVERLIST_FAIL(const platform::IoError& error) { loginDeadEnd(error.text); }

void SetServerList(const kv_WebValue& payload) {
  servers.list.clear();
  for (const kv_WebValue& entry : payload["server_list"].items())
    servers.list.push_back({entry["SERVER_ID"].integer(), entry["SERVER_IP"].text(), entry["PERCENT"].text(),
                            entry["SERVER_PORT"].integer()});
}

const std::vector<ServerInfo>& ServerList() { return servers.list; }

// The pointer leads into the list itself and must not be kept across SetServerList() or
// resetServerLogin().
const ServerInfo* GetServerIDinfo(int ServerID) {
  const auto found = std::ranges::find(servers.list, ServerID, &ServerInfo::m_ServerID);
  return found == servers.list.end() ? nullptr : &*found;
}

// A load of -1 does not hold its place.
int FindOptimizeServerIndex() {
  int index = 0, best = -1;
  for (std::size_t i = 0; i < servers.list.size(); ++i) {
    const int load = kv_ToInt(kv_TextNumber(servers.list[i].m_ServerPercent));
    // Strictly less, so the earlier of two equal servers wins: loads of 40, 15 and 15 set best to
    // 40, then to 15 at index 1, and the third changes nothing.
    if (best == -1 || load < best) best = load, index = int(i);
  }
  return index;
}

int ServerConnectID() { return servers.connectId; }
void setServerConnectID(int id) { servers.connectId = id; }

// --- The connection ---

bool LoginToServer(kv_Call<> onConnect, kv_Call<const platform::IoError*> onError) {
  // This check comes before all else, since a new attempt would take the place of the running one
  // in the shared state, along with the chosen id.
  if (isConnecting()) return onError(nullptr), false;
  const ServerInfo server = chosenServer();
  servers.connectId = server.m_ServerID;
  if (server.m_ServerIP.empty()) return onError(nullptr), false;
  kv_NetworkUtil::Clear_LoadingMask();
  servers.attempt =
      kv_Make<ServerAttempt>(server.m_ServerIP, server.m_ServerPort, std::move(onConnect), std::move(onError));
  return true;
}

void FUNC_ON_CONNECTED() {
  sendVersion(EtcHelper::ReConnectInvite());
  // Only the step for choosing a channel is left here; another running scene stays, as this also
  // runs after a reconnection.
  if (dynamic_cast<Step_Prepare_Login*>(kv_RunningScene())) kv_EngineINST->LeaveRunning();
}

void FUNC_ON_CLOSED(const platform::IoError* error) {
  // An attempt that failed has disposed of itself before this call, so it does not count as
  // connecting. The refusal of a second LoginToServer() does count, and passes without a message.
  if (isConnecting()) return;                           // the attempt that was first may still succeed
  const bool wasInGame = EtcHelper::ReConnectInvite();  // and reads what any lost connection says
  loginDeadEnd(error && !wasInGame ? error->text : kv_TextL10N::INST().Get(kv_ConnectionLostTid()));
}

// --- The requests ---

void sendVersion(bool isInvited) {
  LoginLoad::notices().dispatch(LoginLoad::VERSION_SENT);
  kv_NetworkUtil::PhysicalSocket().Send(
      CPacket_VERSION_REQ{PacketData::C2S, PacketData::S2C, PacketData::VERSION, qd_CapabilitiesHelper::GetAppVersion(),
                          qd_CapabilitiesHelper::platformType(), ChannelType(), isInvited});
}

void RequestLoginCheck() {
  LoginLoad::notices().dispatch(LoginLoad::LOGIN_SENT);
  kv_NetworkUtil::PhysicalSocket().Send(
      CPacket_LOGIN_CHECK_REQ{GameSessionKey(), qd_CapabilitiesHelper::platformType(), ChannelType(), false});
}

void sendLogin(const std::string& account, const std::string& password) {
  LoginLoad::notices().dispatch(LoginLoad::LOGIN_SENT);
  kv_NetworkUtil::PhysicalSocket().Send(
      CPacket_LOGIN_REQ{account, password, qd_CapabilitiesHelper::platformType(), ChannelType()});
}

}  // namespace qd_LoginHelper
