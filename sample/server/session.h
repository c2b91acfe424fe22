#pragma once

#include <algorithm>
#include <memory>

#include "base/bytes.h"
#include "protocol/net_packet.h"
#include "server/tcp.h"
#include "server/world.h"

class GameServer;
struct Room;

enum class Place { HomeTown, Mission, Metropolis };

struct CityPlace {
  int channel = 1, sector = 0;
  kv_Point at;  // or on the way there
};

// One client's connection. It may be gone after any poll: keep the account's name instead.
class Session {
 public:
  Session(GameServer& server, TcpConnection connection) : m_server(server), m_connection(std::move(connection)) {}

  GameServer& server() const { return m_server; }

  bool versionAccepted = false;
  Place place = Place::HomeTown;  // movePlayer() changes it
  CityPlace city;                 // while the player is in the metropolis
  std::string guildInvitation;    // the latest: the guild's name
  std::shared_ptr<Room> room;     // for a multiplayer mission (game/missions/rooms.cpp); null outside
  void logIn(const std::string& account) { m_account = account; }
  bool loggedIn() const { return !m_account.empty(); }
  const std::string& accountName() const { return m_account; }
  Account& account() const;  // once it is logged in; what is changed there is saved

  // It leaves at the end of the poll, when the world is saved.
  void send(kv_MessageView message);
  void sendBytes(std::string_view bytes) { m_out.bytes += bytes; }

  // A long list: sends what message(part, partsLeft) makes of each part, and of one empty part if it is empty.
  template <class Record, class Make>
  void sendInParts(const kv_List<Record>& list, Make message) {
    constexpr std::ptrdiff_t PART = 100;
    for (auto next = list.begin();;) {
      const auto begin = std::exchange(next, next + std::min(PART, list.end() - next));
      send(message(kv_List<Record>(begin, next), int((list.end() - next + PART - 1) / PART)));
      if (next == list.end()) return;
    }
  }

  // Nothing more is served or sent. close() first lets out what was sent before, drop() does not.
  void close() { m_state = std::max(m_state, Closing); }
  void drop() { m_state = Gone; }
  bool open() const { return m_state == Open; }

 private:
  friend class GameServer;
  enum State { Open, Closing, Gone };

  void read(std::size_t most);
  void write(std::size_t most);

  GameServer& m_server;
  TcpConnection m_connection;
  State m_state = Open;
  bool m_peerEnded = false;
  std::string m_account, m_in;
  kv_ByteWriter m_out;
};
