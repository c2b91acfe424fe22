/*
 * Opens the common dialogs for errors, notices and questions, and counts those on show. Three weak
 * slots hold at most one popup apiece, and a new one destroys its predecessor. The functions that
 * fill them give up while canOpen() says no. showErrorCode() tries the message table first and
 * falls back to the bare number. whenRead() puts a call off until PopupOpenCnt() is 0, which is
 * how the ban notice waits for the popups before it.
 */
#include "game/scenes/popup_helper.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/stage_helper.h"
#include "data/constants/const_tids.h"
#include "data/data_factory.h"
#include "data/tables/client/message_tables.h"
#include "files/installed_files.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/panel.h"
#include "game/scenes/web/channeling_helper.h"
#include "game/scenes/web/web_view_helper.h"
#include "objects/client_state.h"
#include "objects/result.h"
#include "ui/popups/dialog_closer.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::localText;

namespace PopupHelper {
namespace {

constexpr int BANNED = -31998;

using Slot = kv_Weak<kv_PopupWindow>;
// Allocated and never deleted, so the references that the button callbacks keep stay valid to the
// very end.
Slot& errorSlot = *new Slot;
Slot& stringSlot = *new Slot;
Slot& textIdSlot = *new Slot;
Slot* const SLOTS[] = {&errorSlot, &stringSlot, &textIdSlot};
int& callersPopups = kv_ClientState<int>();
bool& isBanWaiting = kv_ClientState<bool>();

// One that was made while the application was about to end has never been shown.
kv_PopupWindow* shownIn(const Slot& slot) {
  const auto popup = slot.lock();
  return popup && kv_UIMgr::INST->FindActivated(popup->GetID()) ? popup.get() : nullptr;
}

// One that ends the application is the last: another would take its place unseen.
bool canOpen() { return kv_PopupManager::INST && !kv_UIMgr::_existApplicationExit(); }

void destroy(Slot& slot) {
  // The slot is emptied before the popup goes, so code that runs during Destroy() already finds it
  // free.
  if (const auto popup = std::exchange(slot, {}).lock()) kv_UIMgr::INST->Destroy(popup.get());
}

bool fill(Slot& slot, const kv_PopupManager::Window& popup, bool endsApplication) {
  if (!popup) return false;
  slot = popup.get();
  popup->outlivesPages = true;
  if (endsApplication) kv_UIMgr::setExistApplicationExit(popup.get());  // the mark ends with it
  return true;
}

// Acts on whatever popup the slot holds when the button is pressed, not on one fixed at this
// point.
kv_Call<> closing(Slot& slot, bool endsApplication) {
  return [&slot, endsApplication] {
    destroy(slot);
    if (endsApplication) qd_Helper::exit();
  };
}

// One that ends the application outlives a change of place.
bool openNotice(Slot& slot, std::uint32_t title, std::uint32_t message, std::uint32_t button, bool endsApplication) {
  destroy(slot);
  const kv_Call<> confirm = closing(slot, endsApplication);
  const auto popup = kv_PopupManager::INST->PopupCommonDialog_Style_1(title ? localText(title) : "", localText(message),
                                                                      localText(button), confirm, {}, nullptr,
                                                                      {.dontDestroy = endsApplication});
  return fill(slot, popup, endsApplication);
}

void openInquiry(bool endsApplication) {
  // The exit waits until the page is closed, so that the player can still write the inquiry.
  const auto onClose = [endsApplication] {
    if (endsApplication) qd_Helper::exit();
  };
  WebViewHelper::LoadUrlViewWebPage(qd_UrlAddressHelper::GetInQuiryAURLddress(), nullptr, 0,
                                    localText(kv_ConstTIDs::USERSERVICEOPTION_BTN_03), false, onClose);
}

void tellBan() {
  // Popups already on show get the mark of an ending application, so that canOpen() refuses
  // newcomers while the ban notice waits its turn.
  for (const Slot* slot : SLOTS)
    if (auto* popup = shownIn(*slot)) kv_UIMgr::setExistApplicationExit(popup);
  // A ban reported again while the notice waits must not queue a second one.
  if (std::exchange(isBanWaiting, true)) return;
  whenRead([] {
    isBanWaiting = false;
    WebViewHelper::CloseWebView();
    OpenPopupStype1InputString("", localText(kv_ConstTIDs::GAMEBANEXITMESSAGE), 0, 0, true);
  });
}

}  // namespace

bool OpenErrorMsgPopup(int errorMsgKey, bool bAplicationExit) {
  if (!canOpen()) return false;
  // Answered before the table is searched. True means handled, so showErrorCode() adds no popup
  // with the number.
  if (errorMsgKey == BANNED) return tellBan(), true;
  const auto* error = kv_DataFactory::ErrorMessgeInfo().Get(errorMsgKey);
  if (!error) return false;

  // Only now is it certain that there is a message; for an unknown key the function returns with
  // the overlays untouched.
  endLoadingOverlays();
  return openNotice(errorSlot, std::uint32_t(error->m_nTitle_TID), std::uint32_t(error->m_nError_TID),
                    kv_ConstTIDs::ERROR_BTN_OK, bAplicationExit);
}

void OpenPopupStype1InputString(std::string_view title, std::string_view message, std::uint32_t agreeButtonTextTid,
                                std::uint32_t cancelButtonTextTid, bool bAplicationExit, kv_Call<> endEvtFnc) {
  if (!canOpen()) return;
  destroy(stringSlot);
  const kv_Call<> agree = [bAplicationExit, endEvtFnc] {
    destroy(stringSlot);
    if (bAplicationExit) qd_Helper::exit();
    endEvtFnc();
  };
  // Refusing only closes the popup; endEvtFnc belongs to the agree button.
  const kv_Call<> cancel = [] { destroy(stringSlot); };
  // Tid 0 means no name for a cancel button, whereas 0 for the agree button stands for the usual
  // OK.
  const auto cancelName = cancelButtonTextTid ? kv_PopupManager::Name(localText(cancelButtonTextTid)) : std::nullopt;
  const auto popup = kv_PopupManager::INST->PopupCommonDialog_Style_1(
      title, message, localText(agreeButtonTextTid ? agreeButtonTextTid : kv_ConstTIDs::BTN_OK), agree, cancelName,
      cancel);
  if (popup) popup->SetRefusal(cancel);
  fill(stringSlot, popup, bAplicationExit);
}

void OpenPopupStype1InputTextTID(std::uint32_t nTitleTID, std::uint32_t nMessageTID, bool bAplicationExit,
                                 std::uint32_t nButtonTID) {
  if (!canOpen()) return;
  openNotice(textIdSlot, nTitleTID, nMessageTID, nButtonTID ? nButtonTID : kv_ConstTIDs::BTN_OK, bAplicationExit);
}

void OpenPopup_CancelButtonBindWebView(std::string_view strErrorMsg, int eBindWebPage, bool bAplicationExit) {
  if (!canOpen()) return;
  qd_LoadingBarHelper::EndLoading();
  destroy(errorSlot);
  // For BBS the second button opens the inquiry page and leaves the popup in its slot. For any
  // other page it closes the popup, without an exit.
  const bool isInquiry = eBindWebPage == WebViewHelper::BBS;
  const kv_Call<> confirm = closing(errorSlot, bAplicationExit);
  const kv_Call<> inquire = [bAplicationExit] { openInquiry(bAplicationExit); };
  const auto popup = kv_PopupManager::INST->PopupCommonDialog_Style_1(
      "", strErrorMsg, localText(kv_ConstTIDs::ERROR_BTN_OK), confirm,
      localText(isInquiry ? kv_ConstTIDs::USERSERVICEOPTION_BTN_03 : kv_ConstTIDs::BTN_CANCEL),
      isInquiry ? inquire : closing(errorSlot, false), {.buttonSize = kv_PopupManager::POPUP_BUTTONGROUP_SIZE_GRANDE});
  // Refusing counts as confirming here, so it exits too when bAplicationExit is set.
  if (popup) popup->SetRefusal(confirm);
  fill(errorSlot, popup, false);
}

void confirm(std::string_view question, kv_Call<> onYes, kv_Call<> onNo) {
  const auto asked = kv_DialogCloser::ask(question, localText(kv_ConstTIDs::CONFIRM_OK), std::move(onYes),
                                          localText(kv_ConstTIDs::CONFIRM_CANCEL), onNo);
  // When no dialog came up, nobody can answer, so it counts as a no. That is why onNo is copied
  // above while onYes is moved.
  if (!asked.dialog()) onNo();
}

void askToExit(std::string_view question) {
  kv_DialogCloser::ask(
      question, localText(kv_ConstTIDs::BTN_OK), [] { qd_Helper::exit(); }, localText(kv_ConstTIDs::BTN_CANCEL));
}

void Except_PopupClose() {
  for (Slot* slot : SLOTS) destroy(*slot);
}

int PopupOpenCnt() {
  // Adds what callers reported through AddPopupOpenCnt() to the slots on show: one reported popup
  // and a visible error make 2.
  return callersPopups + int(std::ranges::count_if(SLOTS, [](const Slot* slot) { return shownIn(*slot) != nullptr; }));
}

void whenRead(kv_Call<> call) {
  // Without a UI manager the call is dropped, not run at once.
  if (kv_UIMgr::INST) kv_UIMgr::INST->when([] { return PopupOpenCnt() == 0; }, std::move(call));
}

void AddPopupOpenCnt() { ++callersPopups; }
// Stops at 0, so a surplus call cannot cancel out a popup that is reported later.
void MinPopupOpenCnt() { callersPopups = std::max(callersPopups - 1, 0); }

}  // namespace PopupHelper

void endLoadingOverlays() {
  qd_LoadingBarHelper::EndLoading();
  qd_LoadingBarHelper::EndSemiLoading();
}

void showErrorCode(int code, bool exits) {
  endLoadingOverlays();
  // Nothing more is shown once a popup that ends the application stands. Otherwise false from the
  // table leads to the plain text, such as "Error Code : #5" for 5.
  if (kv_UIMgr::_existApplicationExit() || PopupHelper::OpenErrorMsgPopup(code, exits)) return;
  PopupHelper::OpenPopupStype1InputString("", fmt::format("Error Code : #{}", code), 0, 0, exits);
}

void endForLostContent() {
  // Comes first, because the popup's button ends the application.
  kv_InstalledFiles::DoubtVersion();
  showErrorCode(kv_E_FAIL, true);
}
