/*
 * Answers the game's calls to the ranking service in place of a server, for as long as the object
 * lives. The constructor hooks answer() into the helper, which then hands each call over with its
 * reply. Lists and new scores go into the log that take() empties, while questions for a score are
 * answered at once or, with isSlow, kept until answerAll().
 */
#pragma once

#include <fmt/format.h>

#include <nlohmann/json.hpp>
#include <string>
#include <utility>
#include <vector>

#include "game/social/dunnet/dunnet_helper.h"

// A player in ongoing rankings of the social service. The score in each is a hundred times its id at first.
struct RankedPlayer {
  using Json = nlohmann::json;

  RankedPlayer() {
    qd_DunnetHelper::reset();
    qd_DunnetHelper::standIn = [this](const std::string& api, const Json& fields, const auto& reply) {
      answer(api, fields, reply);
    };
  }
  // The hook holds a pointer to this object, so it must not outlive it.
  ~RankedPlayer() { qd_DunnetHelper::standIn = nullptr, qd_DunnetHelper::reset(); }

  void add(int id, int category, const Json& rule = nullptr) {
    list.push_back({{"ranking_id", id}, {"category", category}, {"json", rule}});
  }
  std::string take() { return std::exchange(log, {}); }
  // The queue is emptied before the first reply, so a question that a reply raises waits for the
  // next call and doesn't disturb the loop.
  void answerAll() {
    for (const auto& [id, reply] : std::exchange(unanswered, {})) tellScore(id, reply);
  }

  Json list = Json::array();
  bool isSlow = false;  // it keeps questions for the score
  std::vector<std::pair<int, qd_DunnetHelper::Reply>> unanswered;

 private:
  static void tellScore(int id, const qd_DunnetHelper::Reply& reply) {
    reply.onSuccess(kv_WebValue(Json{{"score", id * 100}}.dump()));
  }
  void answer(const std::string& api, const Json& fields, const qd_DunnetHelper::Reply& reply) {
    if (api == "/ranking/master/holding/list") {
      log += "list ";
      reply.onSuccess(kv_WebValue(Json{{"ranking_list", list}}.dump()));
    } else if (api == "/ranking/user/detail") {
      if (isSlow) unanswered.emplace_back(fields.at("ranking_id"), reply);
      else tellScore(fields.at("ranking_id"), reply);
    } else if (api == "/ranking/user/modify") {
      // Ranking 3 with a score of 500 logs "3=500 ". The score isn't stored: a later detail still
      // tells 300.
      log += fmt::format("{}={} ", fields.at("ranking_id").dump(), fields.at("ranking_score").dump());
      reply.onSuccess(kv_WebValue("{}"));
    }
  }

  std::string log;
};
