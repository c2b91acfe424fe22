/*
 * Keeps the net-cafe bonus running as a loop of requests around one lazily made state.
 * RequestStart() stores the start time and the token and starts the timer; when that fires,
 * RequestAddPoint() asks for a payment, and its answer brings new totals, perhaps a new token, and
 * starts the timer again. An answer that reports no availability stops the timer and hides the HUD
 * button. RequestVerify() stands beside the loop and touches only the token.
 */
#include "game/social/net_cafe_helper.h"

#include <nlohmann/json.hpp>

#include "data/constants/const_vars.h"
#include "engine/core_config.h"
#include "files/url_loader_helper.h"
#include "game/login/login_helper.h"
#include "game/menu/hud_manager.h"
#include "game/social/dunnet/crypto_helper.h"
#include "game/social/dunnet/dunnet_caches.h"
#include "game/social/dunnet/dunnet_helper.h"
#include "platform/loop.h"
#include "protocol/web_request_helper.h"

namespace NetCafeHelper {

namespace {

constexpr int POINT_ID = 3;

struct State final : kv_IBase {
  bool isNetCafe = false;
  std::string startTime, token;
  int totalPoint = 0, addedPoint = 0;
  platform::Timer payments{kv_ConstVars::NETCAFE_REQUEST_CHECKPOINT_DELAYTIME * 1000.0};
};
// The holder is allocated once and never deleted, so no destructor runs for it when the program
// ends; reset() is what empties it.
kv_Ref<State>& state = *new kv_Ref<State>;

// Makes the state at first use and again after reset(), so even a plain getter such as IsNetCafe()
// creates one. The timer is tied to the payment here but does not run until waitForNext().
State& present() {
  if (!state) {
    state = kv_Make<State>();
    state->payments.onTimer = RequestAddPoint;
  }
  return *state;
}

bool isAvailable(const kv_WebValue& answer) { return answer["availability"].integer() == 1; }

void hideButton() { HudManager::INSTANCE().InactiveHUDItem(HudItemId::NET_CAFE); }

void waitForNext() {
  present().payments.reset();
  present().payments.start();
}

// Leaves the token, the start time and the totals as they are; a refused payment clears the token
// itself.
void end() {
  present().isNetCafe = false;
  present().payments.stop();
  hideButton();
}

void takePoints(const kv_WebValue& answer) {
  State& here = present();
  here.addedPoint = answer["added_point"].integer();
  here.totalPoint = answer["total_point"].integer();
  here.isNetCafe = true;
  // Needed at each payment, because a failed one hides the button while isNetCafe stays true.
  HudManager::INSTANCE().showNetCafe();
  waitForNext();
}

void start(const kv_WebValue& answer) {
  if (!isAvailable(answer)) return end();
  present().startTime = answer["start_at"].text();
  present().token = answer["token"].text();
  takePoints(answer);
}

// An answer without a new token keeps the current one, which the next request sends.
void takeToken(const kv_WebValue& answer) {
  if (const std::string token = answer["newtoken"].text(); !token.empty()) present().token = token;
}

bool isPossible() {
  return kv_CoreConfig::INST && kv_CoreConfig::INST->use_netcafe() &&
         !qd_DunnetHelper::session().sessionKeyPYXCA.empty();
}

void ask(qd_DunnetHelper::Reply reply, bool bUseLoadingUI) {
  qd_DunnetHelper::RequestWithKey(kv_ConstVars::NETCAFE_POINTADD, {{"point_id", POINT_ID}, {"token", present().token}},
                                  std::move(reply), bUseLoadingUI);
}

}  // namespace

void RequestStart() {
  if (!isPossible()) return;
  const auto& session = qd_DunnetHelper::session();
  // The key is copied, so the answer is decrypted with the key of its own request even if the
  // session has changed by then.
  const auto onText = [key = session.commonKey](const std::string& text) {
    start(kv_WebValue(qd_CryptoHelper::DecryptResponseValue(key, text).value_or("")));
  };
  qd_URLLoaderHelper::TryToRequest(qd_WebRequestHelper::DunnetRequest() + kv_ConstVars::NETCAFE_START,
                                   {&present(), onText}, nullptr, {{"key", session.sessionKeyPYXCA}},
                                   {{"Gsk", qd_LoginHelper::GameSessionKey()}});
}

// A payment that fails hides the button, and the next one is tried all the same.
void RequestAddPoint() {
  State& here = present();
  const auto onPaid = [](const kv_WebValue& answer) {
    if (!isAvailable(answer)) {
      present().token.clear();
      return end();
    }
    takeToken(answer);
    takePoints(answer);
    // The points screen takes its balance from this cache, so it shows the new total without
    // asking.
    qd_DunnetHelper::caches().Point = present().totalPoint;
  };
  const auto onFailed = [](const kv_WebValue&) {
    hideButton();
    waitForNext();
  };
  ask({{&here, onPaid}, {&here, onFailed}}, false);
}

void RequestVerify() {
  if (!isPossible()) return;
  const auto onAnswer = [](const kv_WebValue& answer) {
    if (isAvailable(answer)) takeToken(answer);
  };
  ask({{&present(), onAnswer}}, true);
}

bool IsNetCafe() { return present().isNetCafe; }
const std::string& StartTime() { return present().startTime; }
int TotalPoint() { return present().totalPoint; }
int AddedPoint() { return present().addedPoint; }

void reset() {
  // The reference is moved out before dispose(), so the next present() builds a fresh state.
  if (const auto gone = std::move(state)) gone->dispose();
}

}  // namespace NetCafeHelper
