#pragma once

#include <string>
#include <string_view>

#include "protocol/records/shop_records.h"

// The pages of the campaigns, as texts. A page that lacks one of the places to fill is given back as it is.
namespace HtmlStringHelper {

// The template's row once for each campaign. A tap goes to "parameter=campaginlist_N", counted from 1.
std::string listPage(std::string_view form, const kv_List<CCampaignData>& campaigns);
// Its first button goes to "parameter_code=…" with the typed text, its second to "parameter=back".
std::string contentsPage(std::string_view page);

// The templates. A missing file is an empty text, and looked for again.
const std::string& _campaginListHtmlFrome();
const std::string& HtmlCampaginString();

}  // namespace HtmlStringHelper
