#include "game/scenes/web/policy_tab.h"

#include "data/constants/constant_table.h"
#include "game/scenes/web/web_view_helper.h"

void ItemrendererPolicyTab::open(const std::string& address, const std::string& title) {
  constexpr int WITH_TITLE_BAR = 2;
  WebViewHelper::LoadUrlViewWebPage(address.empty() ? kv_ConstantTable::INST().DefaultUrl() : address, nullptr,
                                    WITH_TITLE_BAR, title);
}
