#pragma once

#include <string>

// The row of a legal page in the options. The login's gates learn the addresses; they are empty until then.
class ItemrendererPolicyTab {
 public:
  static inline std::string OptionETC_UseAgreeMentPageUrl, OptionETC_PayMentPageUrl, OptionETC_EcommerceWebPageUrl;
};
