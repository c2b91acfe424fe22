#include "platform/connections/socket.h"

#include <curl/curl.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>

#include <atomic>
#include <thread>

#include "platform/connections/http.h"
#include "platform/loop.h"
#include "platform/real_work.h"

namespace platform {

// Shared with the connecting thread, which has libcurl's part to itself until it posts its result.
struct Socket::Link {
  explicit Link(Socket* socket) : owner(socket) {
    [[maybe_unused]] static const CURLcode once = curl_global_init(CURL_GLOBAL_DEFAULT);
    easy.reset(curl_easy_init());
    if (!easy || !url) throw std::bad_alloc();
  }

  bool setAddress(const std::string& host, int port, Security security);
  void setOptions(const std::string& trustedFile);
  void conclude(CURLcode result);

  std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> url{curl_url(), curl_url_cleanup};
  char reason[CURL_ERROR_SIZE] = "";
  std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> easy{nullptr, curl_easy_cleanup};
  std::atomic<Socket*> owner;  // null once it is closed
  const unsigned silenceMs = unsigned(httpSettings().stallSeconds) * 1000;
  bool connected = false, loopback = false, broken = false;
  // TLS wants what it could not finish offered again at the same address, and the caller's bytes move.
  char outgoing[1 << 14];
};

// Both come from outside, so neither may say more than a host and a port.
bool Socket::Link::setAddress(const std::string& host, int port, Security security) {
  const bool ipv6 = host.find(':') != host.npos;
  const std::string_view allowed =
      ipv6 ? "0123456789abcdefABCDEF:." : "0123456789abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ.-_";
  if (host.empty() || host.find_first_not_of(allowed) != host.npos || port < 1 || port > 0xFFFF) return false;
  const auto set = [this](CURLUPart part, const std::string& text) {
    return curl_url_set(url.get(), part, text.c_str(), 0) == CURLUE_OK;
  };
  return set(CURLUPART_SCHEME, security == Tls ? "https" : "http") &&
         set(CURLUPART_HOST, ipv6 ? '[' + host + ']' : host) && set(CURLUPART_PORT, std::to_string(port));
}

void Socket::Link::setOptions(const std::string& trustedFile) {
  const curl_xferinfo_callback abandoned = [](void* link, curl_off_t, curl_off_t, curl_off_t, curl_off_t) {
    return int(static_cast<Link*>(link)->owner == nullptr);
  };
  // A line that has gone without a word, as when a phone changes its network, would else be noticed after a quarter of
  // an hour.
  const curl_sockopt_callback limitSilence = [](void* link, curl_socket_t socket, curlsocktype) {
    const unsigned ms = static_cast<Link*>(link)->silenceMs;
    setsockopt(socket, IPPROTO_TCP, TCP_USER_TIMEOUT, &ms, sizeof ms);
    return int(CURL_SOCKOPT_OK);
  };
  CURL* const handle = easy.get();
  curl_easy_setopt(handle, CURLOPT_CURLU, url.get());
  curl_easy_setopt(handle, CURLOPT_CONNECT_ONLY, 1L);
  curl_easy_setopt(handle, CURLOPT_ERRORBUFFER, reason);
  curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
  curl_easy_setopt(handle, CURLOPT_QUICK_EXIT, 1L);
  curl_easy_setopt(handle, CURLOPT_PROXY, "");
  curl_easy_setopt(handle, CURLOPT_TCP_NODELAY, 1L);
  curl_easy_setopt(handle, CURLOPT_SOCKOPTFUNCTION, limitSilence);
  curl_easy_setopt(handle, CURLOPT_SOCKOPTDATA, this);
  curl_easy_setopt(handle, CURLOPT_SSL_ENABLE_ALPN, 0L);  // else the peer may choose HTTP/2
  curl_easy_setopt(handle, CURLOPT_CONNECTTIMEOUT, long(httpSettings().connectSeconds));
  if (!trustedFile.empty()) curl_easy_setopt(handle, CURLOPT_CAINFO, trustedFile.c_str());
  curl_easy_setopt(handle, CURLOPT_NOPROGRESS, 0L);
  curl_easy_setopt(handle, CURLOPT_XFERINFOFUNCTION, abandoned);
  curl_easy_setopt(handle, CURLOPT_XFERINFODATA, this);
}

void Socket::Link::conclude(CURLcode result) {
  Socket* const socket = owner;
  if (!socket) return;
  IoError error;
  connected = result == CURLE_OK;
  if (connected) {
    const char* peer = nullptr;
    curl_easy_getinfo(easy.get(), CURLINFO_PRIMARY_IP, &peer);
    const std::string_view address = peer ? peer : "";
    loopback = address.starts_with("127.") || address == "::1";
  } else {
    error = {int(result), *reason ? reason : curl_easy_strerror(result)};
  }
  std::exchange(socket->m_done, nullptr)(error);
}

void Socket::connect(const std::string& host, int port, kv_Call<const IoError&> done, Security security) {
  close();
  m_link = std::make_shared<Link>(this);
  m_done = std::move(done);
  if (!m_link->setAddress(host, port, security)) return post([link = m_link] { link->conclude(CURLE_URL_MALFORMAT); });
  m_link->setOptions(trustedFile);
  std::thread([link = m_link, counted = RealWork(RealWork::NETWORK)]() mutable {
    const CURLcode result = curl_easy_perform(link->easy.get());
    post([link = std::move(link), result] { link->conclude(result); });
  }).detach();
}

void Socket::close() {
  if (m_link) std::exchange(m_link, nullptr)->owner = nullptr;
  m_done = nullptr;
}

bool Socket::connected() const { return m_link && m_link->connected; }
bool Socket::loopback() const { return m_link && m_link->loopback; }

// What the peer said before the break is still to be read, so only receive() ends the connection.
std::size_t Socket::send(std::string_view bytes) {
  std::size_t taken = 0;
  while (taken < bytes.size() && connected() && !m_link->broken) {
    const std::size_t offered = bytes.copy(m_link->outgoing, sizeof m_link->outgoing, taken);
    std::size_t size = 0;
    const CURLcode result = curl_easy_send(m_link->easy.get(), m_link->outgoing, offered, &size);
    if (result == CURLE_AGAIN) break;
    m_link->broken = result != CURLE_OK;
    taken += size;
  }
  return taken;
}

bool Socket::receive(std::string& bytes) {
  constexpr std::size_t MOST_AT_ONCE = 4 << 20;  // a peer that never pauses must not hold the frame
  if (!connected()) return false;
  char piece[1 << 14];
  for (std::size_t total = 0, size = 0; total < MOST_AT_ONCE; total += size) {
    const CURLcode result = curl_easy_recv(m_link->easy.get(), piece, sizeof piece, &size);
    if (result == CURLE_AGAIN && !m_link->broken) break;
    if (result != CURLE_OK || size == 0) return close(), false;
    bytes.append(piece, size);
  }
  return true;
}

}  // namespace platform
