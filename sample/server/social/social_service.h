#pragma once

#include <functional>
#include <list>
#include <map>
#include <nlohmann/json.hpp>
#include <set>
#include <string>
#include <vector>

#include "server/operator_routes.h"
#include "server/social/live_channel.h"

struct Account;

// The maker's social service, in memory, and what the game's web server does there for a player. Each account of a
// channel has a user; a guest has none. All paths move in turns of the loop.
class SocialService {
 public:
  using Json = nlohmann::json;
  static constexpr int PICTURES = 6;

  struct User {
    std::string id;  // capitals and digits: players type it
    std::string nickname, comment;
    int icon = 1;
    bool isLinked = false;               // the game's account is
    std::map<std::string, int> friends;  // their marks, by id
    std::vector<std::string> requests;   // received
    int points = 300;
    std::vector<Json> exchanges;  // as the history tells them
    std::string netCafeToken, previousToken;
    std::set<std::string> rewardedTrophies;
    std::set<int> clearedTrophies{2};  // of the game's own
    std::set<int> paidOccasions;
    Json pushSettings = Json::object();
  };
  struct Talk {  // between two users
    using Names = std::pair<std::string, std::string>;
    std::vector<Json> chats;  // at least one
    std::map<std::string, int> readUpTo;
    std::set<std::string> removedBy;
  };
  struct Ranking {
    int id, category;
    std::string name, comment;
    bool isEnded;
    std::map<std::string, int> scores = {};  // by user
  };
  // The answer's members. Without a "code" it is a success.
  using Handler = std::function<Json(User&, const Json& fields)>;

  // What the service refuses with.
  enum Refusal {
    EXPIRED = 41003,
    NO_LOGIN = 53001,
    BAD_REQUEST = 40001,
    FORBIDDEN_WORD = 40902,
    SELF = 43001,
    ASKED_ALREADY = 43002,
    NO_REQUEST = 43003
  };
  static Json refused(int code);

  SocialService(WebServer& web, GameServer& game, OperatorProof isOperatorToken);
  SocialService(const SocialService&) = delete;

  void on(const std::string& path, Handler handler);
  User& userOf(const std::string& account);  // makes it
  User* find(const std::string& id);
  void say(User& speaker, User& listener, const std::string& text);  // and pushes it to both
  std::string pictureOf(int icon) const;                             // its address
  static std::string now();                                          // as the service writes times
  void expireSessions();                                             // each key gets EXPIRED from now on

  bool isInMaintenance = false, hasNetCafe = true;
  std::vector<Ranking> rankings;
  LiveChannel live;  // the game server's polls move it

 private:
  struct Login {
    std::string commonKey;
    User* user;
    bool isExpired = false;
  };
  struct Request;

  LiveChannel::Login loginOf(const std::string& sessionKey) const;
  void serveKeys();
  void serveLogins();
  void serveChannel();
  void serveProfiles();
  void serveFriends();
  void serveTalk();
  void serveRankings();
  void serveTrophies();
  void servePoints();
  void serveNetCafe();
  Json exchange(Account& account, int goodId);
  Json giveTrophyReward(Account& account, const std::string& trophy);  // once
  std::vector<std::pair<std::string, int>> order(const Ranking& ranking, const User* friendsOf) const;
  void serveLinks();
  void open(const std::string& path, std::function<Json(const Request&)> answer);
  Json logIn(const Request& request, const std::string& account);

  WebServer& m_web;
  GameServer& m_game;
  const OperatorProof m_isOperatorToken;
  std::map<std::string, std::string> m_commonKeys;  // by temporary key
  std::map<std::string, std::string> m_portalKeys;  // accounts, by key
  std::map<std::string, Login> m_logins;            // by session key
  std::map<std::string, User> m_users;              // by account; the names of absent ones begin with "@"
  std::map<Talk::Names, Talk> m_talks;
};
