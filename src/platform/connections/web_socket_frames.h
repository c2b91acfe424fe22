#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct wslay_event_context;

namespace platform {

// What either end of a web socket does after the greeting: texts to frames in a buffer of bytes, and back.
class WebSocketFrames {
 public:
  enum End { Client, Server };
  WebSocketFrames(End end, std::string& incoming, std::string& outgoing);  // both must outlive it
  WebSocketFrames(const WebSocketFrames&) = delete;

  bool turn();  // takes what has come, and puts what is to go. False: it is over
  bool send(std::string_view text);
  void close();

  std::vector<std::string> messages;  // the texts that have come

  // For the greeting: the client's key, and what the server answers to it.
  static std::string newKey();
  static std::string acceptKeyOf(const std::string& key);

 private:
  struct Callbacks;

  std::string &m_incoming, &m_outgoing;
  std::unique_ptr<wslay_event_context, void (*)(wslay_event_context*)> m_context;
};

}  // namespace platform
