/*
 * Accepts the calls for web pages and does nothing: no page opens, no callback is called, and none
 * counts as open.
 */
#include "game/scenes/web_view_helper.h"

namespace WebViewHelper {

void LoadUrlViewWebPage(const std::string&, kv_Call<>, int, const std::string&, bool, kv_Call<>) {}
void CloseWebView() {}
bool IsOpenWebView() { return false; }

}  // namespace WebViewHelper
