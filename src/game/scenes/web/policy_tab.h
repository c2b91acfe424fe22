#pragma once

#include <string>

// The game's legal pages. The login's gates learn their addresses; they are empty until then.
class ItemrendererPolicyTab {
 public:
  static inline std::string OptionETC_UseAgreeMentPageUrl, OptionETC_PayMentPageUrl, OptionETC_EcommerceWebPageUrl;

  // Over the game, under that title. Without an address it is the default page of the constants.
  static void open(const std::string& address, const std::string& title);
};
