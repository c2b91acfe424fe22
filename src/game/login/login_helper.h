#pragma once

#include <string>

#include "objects/call.h"
#include "protocol/login_session.h"

// The login session of the running client, and the checks that go before it. The way on to the game server is in
// server_login.h.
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

// --- What survives a restart (saved_login.cpp). Each value is read at its first use, and looked for again while it is
// missing. A file that cannot be read, written or deleted changes nothing, and nobody is told. ---

int ChannelType();              // a kv_LoginChannelType
void setChannelType(int type);  // a new one is saved
void setChannelTypeUnsaved(int type);
inline bool IsGuestLogin() { return ChannelType() == kv_LoginChannelType::GUEST; }
bool HasLogInChanneInfo();  // reads no file
void LoadLoginInfo();
void SaveLoginInfo();
void DeleteLoginInfo(bool force = false);  // a guest's only by force

// It is kept in the platform's store for secrets, never in a file. Never log or show it.
const std::string& LoginSkipKey();
void setLoginSkipKey(std::string key);  // always saved, also when it is empty
inline bool HasLoginSkipKey() { return !LoginSkipKey().empty(); }
void LoadLoginSkipKey();
void SaveLoginSkipKey();
void DeleteLoginSkipKey(bool force = false);  // and the channel's file. A guest's, which is the account, only by force

bool IsNuvLoggedIn();  // the operator's login has succeeded on this device
void SetToNuvLoggedIn();
void LoadIsNuvLoggedInFlag();
void SaveIsNuvLoggedInFlag();
void DeleteIsNuvLoggedInFlag();

// --- The session's values ---

const std::string& GameSessionKey();  // a secret too
void setGameSessionKey(std::string key);
inline bool PyxLogInFlow() { return !GameSessionKey().empty(); }

const std::string& UniqueId();  // of the player, at the account service
void setUniqueId(std::string id);

bool isLoginUserInfoRecvSucess();  // the player's data has arrived
void setLoginUserInfoRecvSucess(bool received);

void reset();  // as at the start of the program

}  // namespace qd_LoginHelper
