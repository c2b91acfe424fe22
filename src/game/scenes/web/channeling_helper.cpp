/*
 * Picks a web address out of the constants by account channel and kind of page. The notice and
 * about pages differ between the two channels, while the other kinds share one address.
 */
#include "game/scenes/web/channeling_helper.h"

#include "base/capabilities_helper.h"
#include "data/constants/const_vars.h"
#include "protocol/login_session.h"

std::string qd_ChannelingHelper::GetUrlByChannel(int eChannel, std::string_view urlType) {
  const bool isOperator = eChannel == kv_LoginChannelType::NUV;
  // The channel is judged before the kind, so that even the shared addresses stay empty for other
  // channels.
  if (!isOperator && eChannel != kv_LoginChannelType::PYX) return {};
  if (urlType == "NOTICE")
    return isOperator ? kv_ConstVars::WEBURL_QAVM_NOTICE_NUV : kv_ConstVars::WEBURL_QAVM_NOTICE_PYX;
  if (urlType == "ABOUT") return isOperator ? kv_ConstVars::WEBURL_QAVM_ABOUT_NUV : kv_ConstVars::WEBURL_QAVM_ABOUT_PYX;
  if (urlType == "INQUIRY") return kv_ConstVars::WEBURL_QAVM_INQUIRY;
  if (urlType == "MANUAL") return kv_ConstVars::WEBURL_QAVM_MANUAL;
  // Both board kinds lead to the same address.
  if (urlType == "BBS_STAGING" || urlType == "BBS_PRODUCTION") return kv_ConstVars::WEBURL_QAVM_BBS_PRODUCTION;
  return {};
}

std::string qd_ChannelingHelper::GetUrlByCurChannel(std::string_view urlType) {
  return GetUrlByChannel(qd_CapabilitiesHelper::ChannelType(), urlType);
}

const std::string& qd_UrlAddressHelper::GetInQuiryAURLddress() { return kv_ConstVars::WEBURL_QAVM_INQUIRY; }
