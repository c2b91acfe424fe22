#pragma once

#include "platform/connections/http.h"

namespace platform {

// A GET that follows no redirect, but tells the whole address that it leads to; empty when the answer is none. A longer
// body is an error.
using HopCall = kv_Call<HttpAnswer&, const std::string&>;
void httpHop(const std::string& url, std::size_t mostBytes, HopCall answered);

}  // namespace platform
