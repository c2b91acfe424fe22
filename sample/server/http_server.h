#pragma once

#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

// A web server on loopback, for a test: it answers as told and remembers what it was asked.
//   HttpServer server([](const HttpServer::Request& request) { return HttpServer::Reply{.body = "hello"}; });
class HttpServer {
 public:
  struct Request {
    std::string method, target;
    std::map<std::string, std::string> headers;  // names in lower case
    std::string body;
  };
  struct Reply {
    // After half of the body: closes the connection, says nothing more, or goes on with ten bytes a second. Mute closes
    // it without a word, Kept only when the next request comes on it.
    enum End { Whole, Cut, Stall, Drip, Mute, Kept };

    int status = 200;
    std::string body;
    std::map<std::string, std::string> headers;
    End end = Whole;
  };

  // Replies are made on threads of the server, one a connection. Without a port, or when it is taken, it finds a free
  // one.
  explicit HttpServer(std::function<Reply(const Request&)> reply, int port = 0);
  HttpServer();  // answers 200 without a body
  ~HttpServer();
  HttpServer(const HttpServer&) = delete;
  HttpServer& operator=(const HttpServer&) = delete;

  const std::string& address() const { return m_address; }  // "http://127.0.0.1:port"
  std::vector<Request> requests() const;
  void forget();  // them

 private:
  void accept();
  void serve(int connection);
  void remember(const Request& request);
  void answer(int connection, const Request& request);

  std::function<Reply(const Request&)> m_reply;
  std::string m_address;
  int m_socket;
  mutable std::mutex m_mutex;
  std::vector<Request> m_requests;
  std::vector<int> m_connections;
  std::vector<std::thread> m_threads;
  std::thread m_accepting;
};
