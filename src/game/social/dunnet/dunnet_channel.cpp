/*
 * Holds one WebSocket to the social service, passes each message on and opens the connection again
 * when it ends. RequestWebSocket_Connect asks for the servers, connectTo picks one, and from there
 * the socket's callbacks drive the rest: onOpen registers the device and reports a possible gap,
 * onMessage unseals and forwards, onClosed decides between another try and giving up. isUnderWay
 * keeps a second connection from starting beside the first, so a path that ends without a new try
 * has to clear it.
 */
#include "game/social/dunnet/dunnet_channel.h"

#include <fmt/format.h>

#include <algorithm>
#include <nlohmann/json.hpp>
#include <optional>

#include "data/constants/const_vars.h"
#include "data/text_l10n.h"
#include "game/scenes/place.h"
#include "game/social/dunnet/live_question.h"
#include "platform/clock.h"
#include "platform/connections/web_socket.h"
#include "platform/loop.h"
#include "platform/trace.h"
#include "player/town/hometown_model.h"
#include "player/user_db.h"
#include "ui/popups/dialog_closer.h"

namespace qd_DunnetHelper {

namespace {

constexpr int WEBSOCKET_RETRY_TO_CONNECT_NUM = 3, SHORT_MS = 1000;
constexpr std::uint32_t TID_NO_ANSWER = 7120735, TID_OK = 7110038;
constexpr const auto& AT_HOME = kv_EventType_Hometown::BEGIN_HOMETOWN;

struct Channel final : kv_IBase {
  Channel() {
    socket.onOpen = [this] { onOpen(); };
    socket.onClosed = [this] { onClosed(); };
    socket.onMessage = [this](const std::string& text) { onMessage(text); };
    // The flag is cleared first, or RequestWebSocket_Connect would take the old connection for a
    // live one and return.
    pause.onTimer = [this] { isUnderWay = false, RequestWebSocket_Connect(); };
  }

  void onOpen();
  void onClosed();
  void onMessage(const std::string& text);
  void askForNews();
  void connectTo(const kv_WebValue& servers);
  void onHometown();

  platform::WebSocket socket;
  platform::Timer pause{SHORT_MS, 1};
  bool isUnderWay = false;  // from the question for the servers to the end of the connection
  int websocketReconnectCount = 0;
  std::int64_t openedAt = 0;
  kv_Call<const kv_WebValue&> wsReceivedCallback;
  const kv_Ref<LiveQuestion> news = kv_Make<LiveQuestion>();
};
kv_Ref<Channel>& present = *new kv_Ref<Channel>;

Channel& channel() {
  if (!present) present = kv_Make<Channel>();
  return *present;
}

// --- Servers ---

bool isHost(const std::string& host) {
  return !host.empty() && std::all_of(host.begin(), host.end(), [](unsigned char letter) {
    return std::isalnum(letter) || letter == '.' || letter == '-';
  });
}

bool isPath(const std::string& path) {
  return path.starts_with('/') && std::all_of(path.begin(), path.end(), [](char letter) { return letter > ' '; });
}

// "host:port/path" of the one with the fewest connections.
std::optional<std::string> chooseServer(const kv_WebValue& servers) {
  std::optional<std::string> chosen;
  int fewest = 0;
  for (const kv_WebValue& entry : servers.items()) {
    const std::string host = entry["host"].text(), path = entry["path"].text();
    const int port = entry["port"].integer(), connections = entry["connections"].integer();
    // Entries that would spoil the address are passed over. On a tie the earlier one stays: of 7,
    // 3 and 3 connections the second entry is chosen.
    if (!isHost(host) || !isPath(path) || port < 1 || port > 0xFFFF || (chosen && connections >= fewest)) continue;
    chosen = fmt::format("{}:{}{}", host, port, path);
    fewest = connections;
  }
  return chosen;
}

void tellFailure() {
  const auto& texts = kv_TextL10N::INST();
  kv_DialogCloser::tell("", texts.Get(TID_NO_ANSWER), texts.Get(TID_OK));
}

void send(const char* api) {
  // Says nothing when no channel exists, rather than making one through channel().
  if (present) present->socket.send(fmt::format("api={}&key={}", api, session().sessionKeyPYXCA));
}

}  // namespace

// --- The connection ---

void Channel::connectTo(const kv_WebValue& servers) {
  const auto server = chooseServer(servers);
  // With no usable server there is no connection whose end could clear the flag later, so it is
  // cleared here.
  if (!server) return void(isUnderWay = false);
  socket.open(kv_ConstVars::DUNNETHELPER_WEBSOCKET_SCHEME + *server, kv_ConstVars::DUNNETHELPER_WEBSOCKET_ORIGIN,
              "chat");
}

// What was said before it has not come this way.
void Channel::onOpen() {
  openedAt = platform::nowMs();
  RequestWebSocket_DeviceRegist();
  wsReceivedCallback(kv_WebValue());
  askForNews();
}

// A server that lets everybody in and out again is no better than one that answers nobody.
void Channel::onClosed() {
  // Only a connection of at least SHORT_MS counts as one that lasted; it resets the count and is
  // followed by a new try at once. After a shorter one the timer runs first. With the limit at 3
  // the tries go on while the count is 0 to 3, so the fifth short end in a row gives up.
  const bool hasLasted = openedAt > 0 && platform::nowMs() - openedAt >= SHORT_MS;
  openedAt = 0;
  if (hasLasted) websocketReconnectCount = 0;
  if (websocketReconnectCount > WEBSOCKET_RETRY_TO_CONNECT_NUM) {
    isUnderWay = false;
    // During a mission the message waits until the hometown begins.
    return GamePlace::here() == GamePlace::MISSION ? kv_UserDB::AddEventListener<&Channel::onHometown>(AT_HOME, this)
                                                   : tellFailure();
  }
  ++websocketReconnectCount;
  if (hasLasted) return pause.onTimer();
  pause.reset();
  pause.start();
}

void Channel::onHometown() {
  kv_UserDB::RemoveEventListener<&Channel::onHometown>(AT_HOME, this);
  tellFailure();
}

void Channel::onMessage(const std::string& text) {
  const auto clear = DecryptResponseValue(text);
  platform::trace("[dunnet] a message of {} bytes", text.size());
  // A text that cannot be unsealed is passed on as an empty value, which tells the receiver that
  // something may be missing.
  wsReceivedCallback(kv_WebValue(clear.value_or("")));
  askForNews();
}

void Channel::askForNews() {
  news->ask([](const Reply& ends) { SetNotiCount(), ends.onDropped(); });
}

void RequestWebSocket_GetServerList(Reply reply) {
  RequestWithKey("/resource/wsserver/list", nlohmann::json::object(), std::move(reply), false);
}

void RequestWebSocket_Connect(Reply reply) {
  Channel& here = channel();
  // A call during a connection ends here, and its reply is not called.
  if (here.isUnderWay) return;
  here.isUnderWay = true;
  const auto onList = [reply](const kv_WebValue& answer) {
    channel().connectTo(answer["total"].integer() > 0 ? answer["wsservers"] : kv_WebValue());
    reply.onSuccess(answer);
  };
  const auto onFailed = [reply](const kv_WebValue& answer) {
    channel().isUnderWay = false;
    reply.onFailed(answer);
  };
  const auto onDropped = [reply] {
    channel().isUnderWay = false;
    reply.onDropped();
  };
  RequestWebSocket_GetServerList({{&here, onList}, {&here, onFailed}, {&here, onDropped}});
}

void RequestWebSocket_DeviceRegist() { send("/device/register"); }
void RequestWebSocket_HeartBeat() { send("/heartbeat"); }

void SetWsReceiveCallback(kv_Call<const kv_WebValue&> callback) { channel().wsReceivedCallback = std::move(callback); }

void closeWebSocket() {
  // The channel is taken out of present before it is disposed, so that a send during that finds
  // none and a later call makes a new one.
  if (const auto gone = std::move(present)) gone->dispose();
}

}  // namespace qd_DunnetHelper
