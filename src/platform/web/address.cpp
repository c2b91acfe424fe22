/*
 * Resolves web addresses and decides which may be fetched. All but the simplest cases go through
 * Url, which escapes an address and lets curl take it apart. An address that curl refuses yields
 * empty parts, so fetchable answers with an empty string.
 */
#include "platform/web/address.h"

#include <curl/curl.h>
#include <glib.h>

#include <memory>

#include "platform/web/web_view.h"

namespace platform::web {

namespace {

// Read by the library that will fetch it, so that both mean the same host.
class Url {
 public:
  explicit Url(const std::string& address) { go(address); }

  // On a handle that already holds an address, curl resolves a relative one against it. "%" is
  // left alone, so "a b%20c" becomes "a%20b%20c" and nothing is escaped twice.
  bool go(const std::string& reference) {
    const std::unique_ptr<char, decltype(&g_free)> escaped(
        g_uri_escape_string(reference.c_str(),
                            G_URI_RESERVED_CHARS_GENERIC_DELIMITERS G_URI_RESERVED_CHARS_SUBCOMPONENT_DELIMITERS "%",
                            false),
        g_free);
    return curl_url_set(m_url.get(), CURLUPART_URL, escaped.get(), 0) == CURLUE_OK;
  }

  std::string part(CURLUPart which) const {
    char* text = nullptr;
    curl_url_get(m_url.get(), which, &text, 0);
    const std::unique_ptr<char, decltype(&curl_free)> owned(text, curl_free);
    return text ? text : "";
  }

 private:
  std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> m_url{curl_url(), curl_url_cleanup};
};

}  // namespace

std::string resolve(const std::string& base, const std::string& reference) {
  if (base.empty() || g_uri_peek_scheme(reference.c_str())) return reference;
  // Only the fragment changes: "a?b#c" with "#d" gives "a?b#d".
  if (reference.empty() || reference.starts_with('#')) return base.substr(0, base.find('#')) + reference;
  Url url(base);
  return url.go(reference) ? url.part(CURLUPART_URL) : reference;
}

bool isBridge(const std::string& address) {
  std::string host = Url(address).part(CURLUPART_HOST);
  // A final dot names the same host.
  if (host.ends_with('.')) host.pop_back();
  return g_ascii_strcasecmp(host.c_str(), BRIDGE_HOST) == 0;
}

std::string fetchable(const std::string& address) {
  const Url url(address);
  const std::string scheme = url.part(CURLUPART_SCHEME);
  // Returns the address as curl read it, so that what is fetched is what was checked.
  return (scheme == "http" || scheme == "https") && !isBridge(address) ? url.part(CURLUPART_URL) : "";
}

}  // namespace platform::web
