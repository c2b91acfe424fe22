#pragma once

#include <string>

#include "objects/call.h"
#include "protocol/login_session.h"

// The login session of the running client, and the checks that go before it.
namespace qd_LoginHelper {

// --- Before the launcher ---

void CheckNetworkConnection(const kv_Call<bool>& callBack);  // answers once
// The error is a text for the player. An answer that is no JSON object is one too.
void RequestContentsMasking(const kv_Call<>& onComplete, const kv_Call<const std::string&>& onError);
bool IsContentsMasking();  // the server wants the campaign codes hidden in this version
// Opens the application's page in the phone's store. On iOS the application never ends.
void MoveStore(bool appExit = true);

// --- The way of signing in ---

void SetInitialLoginState();  // by the platform and the remote configuration
int LoginState();             // a kv_LoginState
void setLoginState(int state);
inline bool IsUsePyxPC() { return LoginState() == LOGINSTATE_PYX_PC; }
inline bool IsUsePyxLogin() { return IsUsePyxPC() || LoginState() == LOGINSTATE_PYX_SMARTDEVICE; }
constexpr bool IsSkipCertification() { return false; }
inline void RequestLoginPYX() {}

// --- The session's values. The two keys are secrets: never log or show them. ---

int ChannelType();  // a kv_LoginChannelType
void setChannelType(int type);
inline bool IsGuestLogin() { return ChannelType() == kv_LoginChannelType::GUEST; }
bool HasLogInChanneInfo();

const std::string& GameSessionKey();
void setGameSessionKey(std::string key);
inline bool PyxLogInFlow() { return !GameSessionKey().empty(); }

const std::string& LoginSkipKey();
void setLoginSkipKey(std::string key);
inline bool HasLoginSkipKey() { return !LoginSkipKey().empty(); }

const std::string& UniqueId();  // of the player, at the account service
void setUniqueId(std::string id);

bool isLoginUserInfoRecvSucess();  // the player's data has arrived
void setLoginUserInfoRecvSucess(bool received);

void reset();  // as at the start of the program

}  // namespace qd_LoginHelper
