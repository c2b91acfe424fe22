#pragma once

#include <string>
#include <string_view>

// The addresses of an account channel's web pages. The kinds are "NOTICE", "INQUIRY", "ABOUT", "MANUAL", "BBS_STAGING"
// and "BBS_PRODUCTION"; any other, and any channel but the portal's and the operator's, gives an empty text.
namespace qd_ChannelingHelper {

std::string GetUrlByChannel(int eChannel, std::string_view urlType);
// By the channel of the platform's facts, not of the login: guests get the portal's pages.
std::string GetUrlByCurChannel(std::string_view urlType);

}  // namespace qd_ChannelingHelper

namespace qd_UrlAddressHelper {

const std::string& GetInQuiryAURLddress();

}  // namespace qd_UrlAddressHelper
