/*
 * Runs a small HTTP server on the loopback address, with one thread that accepts and one for each
 * connection. A request is read whole, remembered and passed to the given function, whose Reply
 * also chooses whether the answer is complete, cut, stalled or left out. One mutex guards the
 * remembered requests and the open connections. The function runs outside it, so it must bear
 * calls from several threads at once.
 */
#include "server/http_server.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cctype>
#include <chrono>
#include <sstream>
#include <stdexcept>
#include <utility>

namespace {

bool receiveMore(int connection, std::string& text) {
  char bytes[4096];
  const ssize_t size = recv(connection, bytes, sizeof bytes, 0);
  if (size <= 0) return false;
  text.append(bytes, std::size_t(size));
  return true;
}

bool receive(int connection, HttpServer::Request& request) {
  std::string text;
  std::size_t headEnd;
  while ((headEnd = text.find("\r\n\r\n")) == text.npos)
    if (!receiveMore(connection, text)) return false;

  std::istringstream head(text.substr(0, headEnd));
  std::string line;
  head >> request.method >> request.target;
  std::getline(head, line);
  while (std::getline(head, line)) {
    const auto colon = line.find(':');
    std::string name = line.substr(0, colon);
    // HTTP's header names ignore case, so they are kept in lower case for lookups such as the one
    // below.
    std::ranges::transform(name, name.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    const auto value = line.find_first_not_of(' ', colon + 1);
    // The head was cut before its last carriage return, so in the last line find gives npos; the
    // length is then too large and substr takes the rest.
    if (colon != line.npos) request.headers[name] = line.substr(value, line.find('\r') - value);
  }

  // The leading 0 makes a missing header 0 and leaves a number as it is: "012" is read as decimal
  // 12.
  const std::size_t size = std::stoul("0" + request.headers["content-length"]);
  request.body = text.substr(headEnd + 4);
  while (request.body.size() < size)
    if (!receiveMore(connection, request.body)) return false;
  return true;
}

void sendAll(int connection, std::string_view text) {
  for (std::size_t sent = 0; sent < text.size();) {
    // Without MSG_NOSIGNAL, sending to a client that has hung up would raise SIGPIPE, which by
    // default ends the process.
    const ssize_t size = send(connection, text.data() + sent, text.size() - sent, MSG_NOSIGNAL);
    if (size <= 0) return;
    sent += std::size_t(size);
  }
}

}  // namespace

HttpServer::HttpServer(std::function<Reply(const Request&)> reply, int port)
    : m_reply(std::move(reply)), m_socket(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
  sockaddr_in address{};
  socklen_t size = sizeof address;
  address.sin_family = AF_INET;
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  auto* place = reinterpret_cast<sockaddr*>(&address);
  const int isRestart = port != 0;
  setsockopt(m_socket, SOL_SOCKET, SO_REUSEADDR, &isRestart, sizeof isRestart);
  const auto takes = [&](int wanted) {
    address.sin_port = htons(std::uint16_t(wanted));
    return bind(m_socket, place, size) == 0;
  };
  // If the wanted port is taken, any free one will do; getsockname then tells which it became.
  if ((!takes(port) && !takes(0)) || listen(m_socket, 64) != 0 || getsockname(m_socket, place, &size) != 0)
    throw std::runtime_error("the test server finds no port");
  m_address = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port));
  m_accepting = std::thread([this] { accept(); });
}

HttpServer::HttpServer() : HttpServer([](const Request&) { return Reply(); }) {}

HttpServer::~HttpServer() {
  // This wakes accept4. Once its thread is joined no connection or thread is added, so m_threads
  // can be walked without the lock.
  shutdown(m_socket, SHUT_RDWR);
  m_accepting.join();
  {
    // The lock must be released before the joins, since each serve takes it at its end. The
    // shutdowns wake threads that wait in recv.
    const std::lock_guard lock(m_mutex);
    for (const int connection : m_connections) shutdown(connection, SHUT_RDWR);
  }
  for (auto& thread : m_threads) thread.join();
  close(m_socket);
}

std::vector<HttpServer::Request> HttpServer::requests() const {
  const std::lock_guard lock(m_mutex);
  return m_requests;
}

void HttpServer::accept() {
  for (int connection; (connection = ::accept4(m_socket, nullptr, nullptr, SOCK_CLOEXEC)) >= 0;) {
    const std::lock_guard lock(m_mutex);
    m_connections.push_back(connection);
    m_threads.emplace_back([this, connection] { serve(connection); });
  }
}

void HttpServer::serve(int connection) {
  Request request;
  if (receive(connection, request)) answer(connection, request);
  // Erased and closed under one lock, or the destructor could shut down a number that the system
  // has already given to another socket.
  const std::lock_guard lock(m_mutex);
  std::erase(m_connections, connection);
  close(connection);
}

void HttpServer::remember(const Request& request) {
  const std::lock_guard lock(m_mutex);
  m_requests.push_back(request);
}

void HttpServer::forget() {
  const std::lock_guard lock(m_mutex);
  m_requests.clear();
}

void HttpServer::answer(int connection, const Request& request) {
  // Remembered first, so that a client with its answer in hand finds the request in the list.
  remember(request);
  const Reply reply = m_reply(request);
  if (reply.end == Reply::Mute) return;
  std::string text = "HTTP/1.1 " + std::to_string(reply.status) +
                     " Reply\r\nContent-Length: " + std::to_string(reply.body.size()) + "\r\n";
  if (reply.end != Reply::Kept) text += "Connection: close\r\n";
  for (auto& [name, value] : reply.headers) text += name + ": " + value + "\r\n";
  const bool isWhole = reply.end == Reply::Whole || reply.end == Reply::Kept;
  sendAll(connection, text + "\r\n");
  // A cut answer has promised the full length but sends half: of 10 bytes, 5.
  sendAll(connection, std::string_view(reply.body).substr(0, reply.body.size() / (isWhole ? 1 : 2)));
  while (reply.end == Reply::Drip && send(connection, "x", 1, MSG_NOSIGNAL) == 1)
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
  char nothing;
  if (reply.end == Reply::Stall) recv(connection, &nothing, 1, 0);  // until either side gives up
  // The next request on a kept connection is remembered but gets no answer.
  if (Request next; reply.end == Reply::Kept && receive(connection, next)) remember(next);
}
