/*
 * Opens a legal page in the full view, without an end callback, and puts the default address in
 * place of an empty one.
 */
#include "game/scenes/web/policy_tab.h"

#include "data/constants/constant_table.h"
#include "game/scenes/web/step_web_view.h"
#include "game/scenes/web/web_view_helper.h"

void ItemrendererPolicyTab::open(const std::string& address, const std::string& title) {
  WebViewHelper::LoadUrlViewWebPage(address.empty() ? kv_ConstantTable::INST().DefaultUrl() : address, nullptr,
                                    Step_WebView::FULLVIEW_MODE, title);
}
