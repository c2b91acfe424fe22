#pragma once

#include <string>
#include <vector>

#include "platform/loop.h"
#include "platform/system/facts.h"

// Whether the outside can be reached, and the way to the user's own browser.
namespace platform {

// One request. Any answer of a web server counts, whatever its status.
void checkReachable(const std::string& url, kv_Call<bool> answer);

// While one lives, application() tells when a network interface has come, gone or changed its state.
inline const kv_EventType<> NETWORK_CHANGE{"networkChange"};
class NetworkWatch {
 public:
  static constexpr int PERIOD_MS = 2000;
  NetworkWatch();

 private:
  void look();
  std::vector<NetworkInterface> m_known = networkInterfaces(), m_found;
  Timer m_timer{PERIOD_MS};
};

// Opens an http or https address in the external browser. False for any other text, and when there is no browser.
bool openUrl(const std::string& url);
void setUrlOpener(kv_Call<const std::string&> opener);  // for tests; nullptr: the browser again

}  // namespace platform
