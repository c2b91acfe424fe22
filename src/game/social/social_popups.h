#pragma once

#include <string>

#include "objects/call.h"

// The service's common dialogs. What other people wrote is shown as it is.
namespace SocialPopups {

struct About {  // whom a question is about
  std::string nickName, iconUrl;
};
// OK goes on; both buttons close it and call `onClosed` first.
void PopupRequestFriends(const std::string& title, const About& user, const std::string& msg, kv_Call<> onYes,
                         kv_Call<> onClosed = nullptr);
void PopupNoti(const std::string& msg);  // the next one takes its place
void explain(int titleTid, int textTid);

}  // namespace SocialPopups
