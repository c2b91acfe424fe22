/*
 * Opens the service's dialogs through one helper and gives each a closer, whose handlers close the
 * window before or while the caller's work goes on. A question and an explanation have a closer
 * per call, while notices share one that lasts between calls.
 */
#include "game/social/social_popups.h"

#include "base/text/string_helper.h"
#include "data/constants/const_vars.h"
#include "game/scenes/panel.h"
#include "ui/popups/dialog_closer.h"
#include "ui/text/text_markup.h"

using qd_UIDataSettingHelper::localText;

namespace SocialPopups {

namespace {

using Popups = kv_PopupManager;

kv_Ref<kv_PopupWindow> open(int style, const std::string& content, std::vector<kv_UIValue> data,
                            std::vector<kv_UIHandler> handlers, int options = 0) {
  return Popups::INST->Popup(style, content, {.data = std::move(data), .handlers = std::move(handlers)},
                             {.options = options});
}

}  // namespace

void PopupRequestFriends(const std::string& title, const About& user, const std::string& msg, kv_Call<> onYes,
                         kv_Call<> onClosed) {
  kv_DialogCloser closer;
  // onClosed comes first, so the caller's clean-up is done before onYes starts something new.
  const auto goOn = [onYes = std::move(onYes), onClosed] {
    onClosed();
    onYes();
  };
  const auto window = open(Popups::E_POPUP_STYLE02, kv_ConstVars::DUNTOMO_REQUEST_FRIENDS_POPUP,
                           {title, kv_TextMarkup::plain(user.nickName), user.iconUrl, msg},
                           {closer.closing(onClosed), closer.closing(goOn)});
  // A refusal is treated like the first button: onClosed is called and onYes is not.
  if (window) window->SetRefusal(closer.closing(onClosed));
  closer.watch(window);
}

void PopupNoti(const std::string& msg) {
  static kv_DialogCloser& latest = *new kv_DialogCloser;
  // The earlier notice is closed through its own closer, which is then replaced by a fresh one for
  // the new window. Replacing it first would lose the hold on the old window.
  latest.close();
  latest = kv_DialogCloser();
  // A text of exactly the maximum length still gets the normal window; one unit more gets the
  // large one.
  const bool isLong = int(qd_StringHelper::unitLength(msg)) > kv_ConstVars::DUNTOMO_NOTI_POPUP_CHAR_MAX;
  latest.watch(open(Popups::E_POPUP_STYLE02,
                    isLong ? kv_ConstVars::DUNTOMO_NOTI_POPUP_LARGE : kv_ConstVars::DUNTOMO_NOTI_POPUP, {msg}, {},
                    Popups::E_OPT_CLICK_ANYWHERE_CLOSE));
}

void explain(int titleTid, int textTid) {
  kv_DialogCloser closer;
  closer.watch(open(Popups::E_POPUP_STYLE03, kv_ConstVars::DUNNET_COMMON_INFO_POPUP,
                    {localText(titleTid), localText(textTid)}, {closer.closing()}));
}

}  // namespace SocialPopups
