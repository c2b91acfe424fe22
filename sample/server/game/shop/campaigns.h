#pragma once

#include <string_view>

class WebServer;

// The one campaign, which gives a present for its code, once an account.
struct Campaign {
  static constexpr int ID = 1;
  static constexpr std::string_view CODE = "HARVEST";
};

void serveCampaignCheck(WebServer& web);  // the web API's: it only tells whether the code is right
