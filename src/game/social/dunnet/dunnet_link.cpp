/*
 * Sends form requests to the game's own web server and turns the answers into session state and
 * callbacks. Most requests go through `post`, which unescapes the text where needed, reads the
 * code and notes a maintenance before the caller's handler runs. Linking writes
 * `Session::IsConnected`, and the trophy requests share one handler that picks the text for the
 * player. Point exchange and push registration go straight to `RequestToAPI` instead.
 */
#include "game/social/dunnet/dunnet_link.h"

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/text_l10n.h"
#include "game/social/dunnet/dunnet_helper.h"
#include "platform/trace.h"

namespace qd_DunnetHelper {

namespace {

using Web = qd_WebRequestHelper;
using Vars = kv_ConstVars;

// Serves for lost answers and also for refusals that bring no usable message of their own.
constexpr std::uint32_t TID_NO_ANSWER = 7120735;

// Only some answers are escaped.
enum class Escaping { None, Undone };

// `failed` is for transport errors only. Any text that arrives, even an unreadable one, goes to
// `answered`, so each handler has to sort out refusals itself.
void post(const std::string& path, const Web::Form& form, Escaping escaping, kv_Call<const kv_WebAnswer&> answered,
          kv_Call<> failed) {
  const auto onText = [=](const std::string& text) {
    const kv_WebAnswer answer(escaping == Escaping::Undone ? Web::DeCodeURL(text) : text);
    // Raised before `answered` runs, so callbacks already see it. It is only raised here, since a
    // later ordinary answer does not lower it.
    if (answer.code() == Vars::DUNNETHELPER_RESULT_CODE_MAINTENANCE) session().IsMaintenance = true;
    answered(answer);
  };
  Web::INST->RequestToAPI(path, form, {onText, [failed](const platform::IoError&) { failed(); }});
}

// A success without payload, or a code not listed here, leaves the link state as it was. The four
// listed codes clear `IsConnected` but keep the portal's key.
void takeLink(const kv_WebAnswer& answer) {
  const std::string code = answer.code();
  Session& present = session();
  if (answer.succeeded()) {
    const kv_WebValue payload = answer.payload();
    if (!payload.isPresent()) return;
    // Replaced only when the answer brings one, so an earlier key survives an answer without it.
    if (payload["channel_session_key"].isPresent()) present.pyxKey = payload["channel_session_key"].text();
    present.IsConnected = payload["is_dunnet"].text() == "Y";
  } else if (code == Vars::DUNNETHELPER_RESULT_CODE_BAD_REQUEST || code == Vars::DUNNETHELPER_RESULT_CODE_MAINTENANCE ||
             code == Vars::DUNNETHELPER_RESULT_CODE_SERVER_ERROR || code == Vars::DUNNETHELPER_RESULT_CODE_DB_ERROR) {
    present.IsConnected = false;
  }
}

// Differs from the list in `takeLink`: a database error is missing here, so a join that ends in
// one counts as dropped and leaves `IsConnected` alone.
bool refusesLink(const std::string& code) {
  return code == Vars::DUNNETHELPER_RESULT_CODE_BAD_REQUEST || code == Vars::DUNNETHELPER_RESULT_CODE_IS_USE ||
         code == Vars::DUNNETHELPER_RESULT_CODE_TROPHY_NONE || code == Vars::DUNNETHELPER_RESULT_CODE_SERVER_ERROR ||
         code == Vars::DUNNETHELPER_RESULT_CODE_MAINTENANCE;
}

std::string noAnswer() { return kv_TextL10N::INST().Get(TID_NO_ANSWER); }

// The failure text is settled in steps: first the general one, then the server's message for a bad
// request or server error, and last whatever `explain` puts in its place. A lost answer skips all
// this and gives the general text.
void requestTrophy(const std::string& path, const Web::Form& form, kv_Call<> onSuccess, TrophyFailure onFailed,
                   kv_Call<const kv_WebAnswer&, std::string&> explain = nullptr) {
  const auto answered = [=](const kv_WebAnswer& answer) {
    if (answer.succeeded()) return onSuccess();
    const std::string code = answer.code();
    std::string text = noAnswer();
    if ((code == Vars::DUNNETHELPER_RESULT_CODE_BAD_REQUEST || code == Vars::DUNNETHELPER_RESULT_CODE_SERVER_ERROR) &&
        !answer.message().empty())
      text = answer.message();
    explain(answer, text);
    onFailed(text);
  };
  post(path, form, Escaping::None, answered, [onFailed] { onFailed(noAnswer()); });
}

}  // namespace

// `onComplete` follows every readable answer, refusals included. An unreadable one changes neither
// link nor key and goes to `onDropped`.
void RequestCheckConnectedWithPYX(kv_Call<> onComplete, kv_Call<> onError, kv_Call<> onDropped) {
  const auto answered = [=](const kv_WebAnswer& answer) {
    if (!answer.isReadable()) return onDropped();
    takeLink(answer);
    onComplete();
  };
  session().IsMaintenance = false;  // the answer tells anew
  post(Vars::LINK_DUNNETLOGIN, {}, Escaping::Undone, answered, onError);
}

void RequestConnectWithPyxOnJoin(const std::string& uniqueId, kv_Call<> onComplete, kv_Call<> onFailed,
                                 kv_Call<> onDropped) {
  const auto answered = [=](const kv_WebAnswer& answer) {
    if (answer.succeeded()) {
      session().IsConnected = true;
      // Both syncs start without callbacks, so their outcome reaches nobody here and `onComplete`
      // does not wait for it. `IsConnected` is set before them.
      RequestAchievement_Flag_Sync();
      RequestAchievement_Reward_Sync();
      onComplete();
    } else if (refusesLink(answer.code())) {
      session().IsConnected = false;
      onFailed();
    } else {
      onDropped();
    }
  };
  post("/dunnet/join", {{"unique_id", uniqueId}}, Escaping::Undone, answered, onFailed);
}

void RequestAchievement_Reward_Sync(kv_Call<> onSuccess, TrophyFailure onFailed) {
  requestTrophy("/dunnet/set_trophy_item_sync?", {}, std::move(onSuccess), std::move(onFailed));
}

void RequestAchievement_Flag_Sync(kv_Call<> onSuccess, TrophyFailure onFailed) {
  requestTrophy("/dunnet/set_trophy_flag_sync?", {}, std::move(onSuccess), std::move(onFailed));
}

void RequestAchievement_GetItem(const std::string& contentId, const std::string& achievementId, kv_Call<> onSuccess,
                                TrophyFailure onFailed) {
  // Adds two cases to the general handling: an item in use has its own text, and the not-linked
  // code shows the server's message if there is one.
  const auto explain = [](const kv_WebAnswer& answer, std::string& text) {
    if (answer.code() == Vars::DUNNETHELPER_RESULT_CODE_IS_USE)
      text = kv_TextL10N::INST().Get(kv_ConstTIDs::DUNTROPHY_GETITEM_FAIL_USE);
    if (answer.code() == Vars::DUNNETHELPER_RESULT_CODE_NOT_DUNNET && !answer.message().empty())
      text = answer.message();
  };
  requestTrophy("/dunnet/get_trophy_item?", {{"content_id", contentId}, {"achievement_id", achievementId}},
                std::move(onSuccess), std::move(onFailed), explain);
}

void RequestAchievement_SetComplete(const std::string& achievementId, kv_Call<> onSuccess, kv_Call<> onFailed,
                                    kv_Call<> onDropped) {
  const auto answered = [=](const kv_WebAnswer& answer) {
    const std::string code = answer.code();
    if (answer.succeeded()) return onSuccess();
    // Dropped means a readable answer that is no verdict on the trophy: maintenance, or a code
    // outside `refusesLink` such as a database error. An unreadable answer, the not-linked code
    // and the other refusals are failures.
    if (answer.isReadable() && code != Vars::DUNNETHELPER_RESULT_CODE_NOT_DUNNET &&
        (!refusesLink(code) || code == Vars::DUNNETHELPER_RESULT_CODE_MAINTENANCE))
      return onDropped();
    platform::trace("[dunnet] a trophy was not taken: " + (answer.message().empty() ? noAnswer() : answer.message()));
    onFailed();
  };
  post("/dunnet/set_trophy_flag?", {{"achievement_cid", achievementId}}, Escaping::None, answered, onFailed);
}

// A repeated purchase could take the points twice, hence `POST_ONCE`. As `post` is bypassed, a
// maintenance code is not noted in the session here.
void RequestPointExchange(int itemID, int itemAmount, Web::Loader loader) {
  Web::INST->RequestToAPI("/dunnet/buy_point_item?",
                          {{"id", std::to_string(itemID)}, {"count", std::to_string(itemAmount)}}, std::move(loader),
                          Web::POST_ONCE);
}

void RequestPushRegister(const std::string& deviceKey) {
  if (!deviceKey.empty()) Web::INST->RequestToAPI("/dunnet/push_resister?", {{"device_key", deviceKey}}, {});
}

}  // namespace qd_DunnetHelper
