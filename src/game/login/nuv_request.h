#pragma once

#include "platform/connections/http.h"
#include "protocol/web_answer.h"

// How the operator's edition asks the game's web services, for NUVHelper here and in the features above.
namespace NUVHelper {

// It carries the game session key. An answer without a code is a failure too; the reason is a text for the player.
void post(const std::string& url, const platform::HttpFields& form, kv_Call<const kv_WebAnswer&> answered,
          kv_Call<const std::string&> failed);

void takeChannel(const kv_WebAnswer& answer);  // its "channel_type", if that is the portal's or the operator's number

}  // namespace NUVHelper
