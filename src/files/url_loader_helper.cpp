/*
 * Sends one POST and hands the outcome to exactly one of two callbacks, tracing the address
 * without its query.
 */
#include "files/url_loader_helper.h"

#include <utility>

#include "platform/trace.h"

void qd_URLLoaderHelper::TryToRequest(const std::string& url, const kv_Call<std::string&>& returnComplete,
                                      const kv_Call<const platform::IoError&>& returnError,
                                      const platform::HttpFields& urlparams, const platform::HttpFields& reqHeader) {
  const std::string address = url.substr(0, url.find('?'));  // what follows may be secret
  // Captures copies of both callbacks and the address, since the caller's references may be gone
  // when the answer comes.
  const auto answered = [=](platform::HttpAnswer& answer) {
    platform::trace("[TryToRequest] " + address + ' ' + (answer.ok() ? "answered" : answer.error.text));
    if (answer.ok()) returnComplete(answer.body);
    else returnError(answer.error);
  };
  platform::httpPost(url, urlparams, answered, reqHeader);
}
