#pragma once

#include <string>

#include "platform/connections/http.h"

namespace qd_URLLoaderHelper {

// One POST to a web service, which is answered with a text or an error.
void TryToRequest(const std::string& url, const kv_Call<std::string&>& returnComplete,
                  const kv_Call<const platform::IoError&>& returnError, const platform::HttpFields& urlparams = {},
                  const platform::HttpFields& reqHeader = {});

}  // namespace qd_URLLoaderHelper
