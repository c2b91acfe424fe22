/*
 * Tests reachability with one HTTP request, watches the network interfaces by comparing two lists
 * on a timer, and opens web addresses. openUrl() turns away all but http and https, then prefers
 * an opener set by setUrlOpener() to SDL.
 */
#include "platform/network.h"

#include <SDL.h>

#include <algorithm>

#include "platform/connections/http.h"

namespace platform {

namespace {

kv_Call<const std::string&>& openerInstead = *new kv_Call<const std::string&>;

bool isWebAddress(const std::string& url) {
  const auto beginsWith = [&](std::string_view scheme) {
    return url.size() > scheme.size() && SDL_strncasecmp(url.c_str(), scheme.data(), scheme.size()) == 0;
  };
  const auto isControl = [](unsigned char letter) { return letter < ' ' || letter == 0x7F; };
  return (beginsWith("http://") || beginsWith("https://")) && std::ranges::none_of(url, isControl);
}

}  // namespace

void checkReachable(const std::string& url, kv_Call<bool> answer) {
  httpGet(url, [answer](const HttpAnswer& page) { answer(page.status != 0); });
}

NetworkWatch::NetworkWatch() {
  m_timer.onTimer = [this] { look(); };
  m_timer.start();
}

void NetworkWatch::look() {
  readNetworkInterfaces(m_found);
  if (m_found == m_known) return;
  // Swapped before telling, so that one change is told once; the old list is filled anew at the
  // next look.
  m_known.swap(m_found);
  application().dispatch(NETWORK_CHANGE);
}

// SDL hands the address to the desktop's opener as one argument.
bool openUrl(const std::string& url) {
  if (!isWebAddress(url)) return false;
  if (openerInstead) return openerInstead(url), true;
  return SDL_OpenURL(url.c_str()) == 0;
}

void setUrlOpener(kv_Call<const std::string&> opener) { openerInstead = std::move(opener); }

}  // namespace platform
