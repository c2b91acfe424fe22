#pragma once

#include <cstdint>
#include <string_view>

#include "objects/call.h"

// The standard popups of every flow, at most one of each kind. While one is open that will end the application, nothing
// else opens.
namespace PopupHelper {

// The error table's message for a code. False when nothing is shown: the table has no row, there are no screens yet, or
// the application is about to end. A ban has a message of its own, which waits for those that are open and ends it.
bool OpenErrorMsgPopup(int errorMsgKey, bool bAplicationExit = false);

// For hooks: if (PopupHelper::refused(answer.m_sErrorCode)) return;
inline bool refused(int code) {
  if (code != 0) OpenErrorMsgPopup(code);
  return code != 0;
}

// Without a text for the second button there is none. The back key always cancels.
void OpenPopupStype1InputString(std::string_view title, std::string_view message, std::uint32_t agreeButtonTextTid = 0,
                                std::uint32_t cancelButtonTextTid = 0, bool bAplicationExit = false,
                                kv_Call<> endEvtFnc = nullptr);

// One button, which the back key presses too. A title of 0 is none, a button of 0 is "OK".
void OpenPopupStype1InputTextTID(std::uint32_t nTitleTID, std::uint32_t nMessageTID, bool bAplicationExit = false,
                                 std::uint32_t nButtonTID = 0);

// Takes the error popup's place. For WebViewHelper::BBS the second button opens the inquiry page over it, for any other
// kind of page it cancels. Screens can still open while it is up, even if it will end the application.
void OpenPopup_CancelButtonBindWebView(std::string_view strErrorMsg, int eBindWebPage, bool bAplicationExit = false);

// With OK, and with Cancel, which the back key says too. Neither call runs once its owner is gone.
void confirm(std::string_view question, kv_Call<> onYes, kv_Call<> onNo = nullptr);

void askToExit(std::string_view question);  // with OK and Cancel; it is neither kept nor counted

void Except_PopupClose();  // destroys them all; no handler runs

// Of those that are open now, and those that callers count for popups of their own.
int PopupOpenCnt();
void AddPopupOpenCnt();
void MinPopupOpenCnt();
// Now, or once there are none: what ends the game does not push aside what the player is reading, but comes next.
void whenRead(kv_Call<> call);

}  // namespace PopupHelper

// Popups lie under both loading overlays, and the small one locks the input.
void endLoadingOverlays();

void showErrorCode(int code, bool exits);  // ends them too; the code alone when the table has no text for it
void endForLostContent();                  // a document, a map or a table: the next start looks what else is lost
