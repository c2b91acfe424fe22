#pragma once

#include "game/social/dunnet/dunnet_helper.h"

namespace qd_DunnetHelper {

// What live messages make the client ask, each of them anew. While a question is under way, the next ones only lead to
// one more after it.
//   m_question->ask({this, [this](const Reply& ends) { Request_ChatRead(…, ends); }});
class LiveQuestion final : public kv_IBase {
 public:
  using Ask = kv_Call<const Reply&>;  // its question ends with one of the three

  void ask(Ask question) {
    if (m_isUnderWay) return void(m_next = std::move(question));
    m_isUnderWay = true;
    const kv_Call<> end{this, [this] {
                          m_isUnderWay = false;
                          if (m_next) ask(std::exchange(m_next, nullptr));
                        }};
    const auto onAnswer = [end](const kv_WebValue&) { end(); };
    question({onAnswer, onAnswer, end});
  }

 private:
  bool m_isUnderWay = false;
  Ask m_next;
};

}  // namespace qd_DunnetHelper
