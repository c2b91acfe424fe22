#pragma once

// Web pages over the game. None can be opened yet.
namespace WebViewHelper {

inline void CloseWebView() {}

}  // namespace WebViewHelper
