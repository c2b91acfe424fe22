#pragma once

#include <atomic>

#include "server/http_server.h"

// The sample's web services, all on one port: the remote configuration, the patch server (/patch/…), the checks at the
// start, and what features add under /api, /billing and /social. Paths count without their query, and any other is 404.
// Handlers run on threads of the server.
class WebServer {
 public:
  using Request = HttpServer::Request;
  using Reply = HttpServer::Reply;
  using Handler = std::function<Reply(const Request&)>;

  // Without a patch folder the data has version 0, and there are no lists.
  explicit WebServer(std::string patchFolder = "", int port = 0);

  void on(const std::string& path, Handler handler);  // adds it, or replaces the one there is
  void setGamePort(int port) { m_gamePort = port; }   // for the remote configuration

  // For a handler that touches the game server: it runs in a turn of the loop. Without one in time the answer is 503.
  void onMainThread(const std::string& path, Handler handler);
  static std::string field(const Request& request, const std::string& name);  // of a form; empty when absent

  // Fills an application folder: the configuration files, which lead here, and the sample's install/. A client without
  // a content folder has only what it installs.
  void prepareClient(const std::string& appFolder, const std::string& contentFolder = "") const;

  // For tests. Each changes one answer for that path before it leaves, in the order of asking; it may also wait.
  void next(const std::string& path, std::function<void(Reply&)> change);
  std::vector<Request> requests() const { return m_http.requests(); }
  void forget() { takePaths(""), m_http.forget(); }               // what was asked
  std::vector<std::string> takePaths(const std::string& prefix);  // asked since the last time, without the prefix

  const std::string& address() const { return m_http.address(); }

 private:
  Reply answer(const Request& request);
  Reply route(const std::string& path, const Request& request) const;
  Reply patchFile(const std::string& name) const;
  std::string configuration(const std::string& name) const;

  const std::string m_patchFolder;
  std::atomic<int> m_gamePort = 0;
  mutable std::mutex m_mutex;
  std::map<std::string, Handler> m_handlers;
  std::multimap<std::string, std::function<void(Reply&)>> m_changes;
  std::vector<std::string> m_paths;
  HttpServer m_http;  // last: its threads use all the rest
};
