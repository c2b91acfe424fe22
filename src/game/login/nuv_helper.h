#pragma once

#include <cstdint>
#include <string>

#include "objects/call.h"
#include "objects/client_state.h"
#include "platform/notifier.h"

// The login of the platform's operator, for whom an edition of the game is made. Its proof is a viewer id and a
// one-time token: a PC gets them as launch arguments, a phone from the operator's login kit. The game's web API turns
// them into a session. The token is a secret: never log or show it.
namespace NUVHelper {

bool IsNUV();  // this is that edition

// --- The proof (nuv_helper.cpp) ---

// Outside a guest's link it also makes the login state and the channel the operator's.
void SetNUVLogInInfo(const std::string& strViewID, const std::string& strOnetimeToken);
void SetViewerID(std::string id);
const std::string& GetViewerID();
void SetOneTimeTokenID(std::string token);
const std::string& GetOneTimeTokenID();

// --- The login kit of a phone (nuv_kit.cpp) ---

// Success comes with the proof, before the web API has been asked about it.
inline const kv_EventType<> EVENT_LOGIN_SUCCESS{"NUV_LOGIN_SUCCESS"}, EVENT_LOGIN_FAIL{"NUV_LOGIN_FAIL"},
    EVENT_LOGIN_CANCEL{"NUV_LOGIN_CANCEL"};
platform::Notifier& Dispatcher();

constexpr const char* REDIRECT_URL = "qavjp://sendparam";  // it comes back to the client by it, with its keys

void createExtension();                     // before the launcher
void NUVInitialize(int smartDeviceOSType);  // kv_PlatformType::iOS or Android
void InitNuv();  // starts the flow of the login state: the login, its skip, or a guest's link. Else nothing
void Nuv_LoinSkipFlow();
void Nuv_Id_LinkFlow();  // and closes the options

// --- The web API (nuv_helper.cpp). Campaign codes are in game/options/campagin_code_helper.h, the way into the social
// service in game/social/dunnet/operator_login.h. ---

// Both lead on to the gates, or end in a popup.
void RequestNUVLoginCheck_C2QAVWEB(kv_Call<> completeEvt = nullptr);
void RequestGuestToNuvIDLink();
bool isGuesetNuvLink();  // a guest has just been linked; the terms' gate clears it
void setGuesetNuvLink(bool linked);

void RequestNUVTokenExtend(double elapsed);  // every frame; it asks once an hour

// The player has left to buy points. Any answer about the balance clears it.
inline bool& ADDNUVPOINT_BEING = kv_ClientState<bool>();
const std::string& CARRY_NUV_POINT();  // the last balance
void ReqestGetNUVPoint(kv_Call<> onSuccess = nullptr, kv_Call<> onFailure = nullptr);

void reset();  // of the kit, as at the start of the program

constexpr std::uint32_t TID_LOGIN_FAILED = 7120799;

}  // namespace NUVHelper
