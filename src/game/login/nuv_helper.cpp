/*
 * Turns the operator's proof into a game session or a guest's link, then keeps the token alive and
 * fetches the point balance. The proof has to be stored first, because proof() reads it from the
 * shared state whenever a request is built. Requests go out through post, which parts answers with
 * a code from failures. A good login or link goes on to the gates of qd_MaintenanceHelper, which
 * send the session key stored here.
 */
#include "game/login/nuv_helper.h"

#include "base/capabilities_helper.h"
#include "data/constants/const_tids.h"
#include "engine/core_config.h"
#include "files/url_loader_helper.h"
#include "game/login/login_helper.h"
#include "game/login/login_popups.h"
#include "game/login/maintenance_helper.h"
#include "game/login/nuv_request.h"
#include "game/login/steps/step_restore_disconnecting.h"
#include "game/scenes/panel.h"
#include "game/scenes/popup_helper.h"
#include "objects/client_state.h"
#include "protocol/web_request_helper.h"

using qd_UIDataSettingHelper::localText;

namespace NUVHelper {
namespace {

using Channel = kv_LoginChannelType;
using Web = qd_WebRequestHelper;

constexpr double TOKEN_EXTEND_SECONDS = 3600;
constexpr std::uint32_t TID_LINKED_ALREADY = 7120804, TID_LINKED = 7120805, TID_NOT_LINKED = 7120806;

struct State {
  std::string viewerId, oneTimeToken, points = "0";
  double tokenExtendElapsed = 0;
  bool isGuestLinked = false;
};
State& state = kv_ClientState<State>();

platform::HttpFields proof() { return {{"viewer_id", state.viewerId}, {"onetime_token", state.oneTimeToken}}; }

// The login's answer names the channel by a word, the link's by a number, which takeChannel reads.
// An unknown word leaves the channel as it was.
void takeChannelWord(const std::string& word) {
  for (const int channel : {Channel::GUEST, Channel::PYX, Channel::NUV})
    if (word == Channel::toString(channel)) qd_LoginHelper::setChannelType(channel);
}

// Once refusesAccount has taken a code, nothing more is done here. Of the rest, only "001" and
// "002" also delete the stored login.
void refuseLogin(const std::string& code) {
  if (refusesAccount(code)) return;
  if (code == "001" || code == "002") {
    loginDeadEnd(localText(TID_LOGIN_FAILED));
    qd_LoginHelper::DeleteIsNuvLoggedInFlag();
    qd_LoginHelper::DeleteLoginInfo();
  } else if (code == "500") {
    const std::string text = "ErrorCode(500) : Server Error";
    if (!Step_RestoreDisconnecting::DoingRestoreDisconnecting()) PopupHelper::OpenPopupStype1InputString("", text);
    loginDeadEnd("", text, "OK");
  } else {
    loginDeadEnd("", "ErrorCode(" + code + ")", "OK");
  }
}

void onLoginAnswer(const kv_WebAnswer& answer, const kv_Call<>& completeEvt) {
  if (!answer.succeeded()) return refuseLogin(answer.code());
  const kv_WebValue payload = answer.payload();
  const std::string key = payload["game_session_key"].decoded();
  // Success without a session key is still a dead end, as the gates that follow send that key with
  // their requests.
  if (key.empty()) return loginDeadEnd(answer);
  qd_LoginHelper::setGameSessionKey(key);
  qd_LoginHelper::setUniqueId(payload["unique_id"].decoded());
  takeChannelWord(payload["channel_type"].decoded());
  qd_LoginHelper::SetToNuvLoggedIn();
  qd_MaintenanceHelper::RequestMaintenance(completeEvt);
}

// The kit's success has started the loading screen, which would hide the popup.
void tellOfLink(const std::string& text) {
  endLoadingOverlays();
  PopupHelper::OpenPopupStype1InputString("", text, kv_ConstTIDs::BTN_OK);
}

void onLinkAnswer(const kv_WebAnswer& answer) {
  if (answer.code() == "001") return tellOfLink(localText(TID_NOT_LINKED));
  if (answer.code() == "002") return tellOfLink(localText(TID_LINKED_ALREADY));
  if (!answer.succeeded()) return tellOfLink("ErrorCode(" + answer.code() + ")");
  takeChannel(answer);
  state.isGuestLinked = true;
  // The state changes only after the gates, since they recognise a link by
  // LOGINSTATE_NUV_IDLINK_FLOW. Set earlier, it would bring on the ban check, and finish would ask
  // for the server list instead of running this callback.
  qd_MaintenanceHelper::RequestMaintenance([] {
    qd_LoginHelper::setLoginState(LOGINSTATE_NUV_SMARTDEVICE);
    tellOfLink(localText(TID_LINKED));
  });
}

}  // namespace

// The session key is read when the request is made, so one stored later is not sent with it. A
// body without a code gives the general login text whatever was asked, while a broken transfer
// passes on its own text.
void post(const std::string& url, const platform::HttpFields& form, kv_Call<const kv_WebAnswer&> answered,
          kv_Call<const std::string&> failed) {
  const auto complete = [answered = std::move(answered), failed](std::string& text) {
    const kv_WebAnswer answer(text);
    if (answer.code().empty()) failed(localText(TID_LOGIN_FAILED));
    else answered(answer);
  };
  const auto ioError = [failed](const platform::IoError& error) { failed(error.text); };
  qd_URLLoaderHelper::TryToRequest(url, {Web::INST, complete}, {Web::INST, ioError}, form,
                                   {{"Gsk", qd_LoginHelper::GameSessionKey()}});
}

void takeChannel(const kv_WebAnswer& answer) {
  const std::string number = answer.payload()["channel_type"].decoded();
  for (const int channel : {Channel::PYX, Channel::NUV})
    if (number == std::to_string(channel)) qd_LoginHelper::setChannelType(channel);
}

// False as well while no configuration exists.
bool IsNUV() { return kv_CoreConfig::INST && kv_CoreConfig::INST->use_nuv_login(); }

// --- The proof ---

void SetNUVLogInInfo(const std::string& strViewID, const std::string& strOnetimeToken) {
  SetViewerID(strViewID);
  SetOneTimeTokenID(strOnetimeToken);
  // During a link only the proof is stored. The state has to stay, because the kit's
  // takeCredential tests it right afterwards to choose between link and login.
  if (qd_LoginHelper::LoginState() == LOGINSTATE_NUV_IDLINK_FLOW) return;
  qd_LoginHelper::setLoginState(qd_CapabilitiesHelper::IsMobile() ? LOGINSTATE_NUV_SMARTDEVICE : LOGINSTATE_NUV_PC);
  qd_CapabilitiesHelper::SetChannelType(Channel::NUV);
  qd_LoginHelper::setChannelType(Channel::NUV);
}

void SetViewerID(std::string id) { state.viewerId = std::move(id); }
const std::string& GetViewerID() { return state.viewerId; }
void SetOneTimeTokenID(std::string token) { state.oneTimeToken = std::move(token); }
const std::string& GetOneTimeTokenID() { return state.oneTimeToken; }

// --- Login and link ---

void RequestNUVLoginCheck_C2QAVWEB(kv_Call<> completeEvt) {
  awaitLogin();
  platform::HttpFields form = proof();
  form.emplace_back("platform", qd_CapabilitiesHelper::platformTypeString());
  post(
      Web::APIRequestURL() + "/auth/nuv_login", form,
      [completeEvt = std::move(completeEvt)](const kv_WebAnswer& answer) { onLoginAnswer(answer, completeEvt); },
      [](const std::string& reason) { loginDeadEnd(reason); });
}

// A refusal and a broken transfer both end in tellOfLink's popup, not in loginDeadEnd, so a failed
// link does not end the guest's session.
void RequestGuestToNuvIDLink() { post(Web::APIRequestURL() + "/auth/nuv_link", proof(), &onLinkAnswer, &tellOfLink); }

bool isGuesetNuvLink() { return state.isGuestLinked; }
void setGuesetNuvLink(bool linked) { state.isGuestLinked = linked; }

// --- In the game ---

void RequestNUVTokenExtend(double elapsed) {
  // Time counts only while the player is logged in through the operator's channel; otherwise the
  // sum stands still.
  if (!IsNUV() || !qd_LoginHelper::isLoginUserInfoRecvSucess() || qd_LoginHelper::ChannelType() != Channel::NUV) return;
  // The frame is added before the comparison: 3599.99 plus 0.02 passes 3600 and asks in that same
  // frame.
  if ((state.tokenExtendElapsed += elapsed) < TOKEN_EXTEND_SECONDS) return;
  // Without this reset the next frame would ask again while the answer is under way. The handlers
  // reset once more, so the next hour runs from the answer or the failure.
  state.tokenExtendElapsed = 0;
  const auto answered = [](const kv_WebAnswer& answer) {
    // Other refusals pass silently.
    if (answer.code() == "001") PopupHelper::OpenPopupStype1InputTextTID(0, kv_ConstTIDs::NUV_TOKEN_EXTEND_BAD_REQUEST);
    state.tokenExtendElapsed = 0;
  };
  post(Web::APIRequestURL() + "/auth/nuv_extend", proof(), answered,
       [](const std::string&) { state.tokenExtendElapsed = 0; });
}

const std::string& CARRY_NUV_POINT() { return state.points; }

// The balance is stored before onSuccess, which can therefore read it through CARRY_NUV_POINT.
// ADDNUVPOINT_BEING is cleared after the callbacks, so they still see the old value. A failed
// transfer changes neither the balance nor the flag.
void ReqestGetNUVPoint(kv_Call<> onSuccess, kv_Call<> onFailure) {
  const auto answered = [=](const kv_WebAnswer& answer) {
    if (answer.succeeded()) state.points = answer.payload()["point"].decoded();
    answer.succeeded() ? onSuccess() : onFailure();
    ADDNUVPOINT_BEING = false;
  };
  post(Web::BillingRequestURL() + "/user/get_point", {}, answered, [onFailure](const std::string&) { onFailure(); });
}

}  // namespace NUVHelper
