#pragma once

#include "game/social/dunnet/dunnet_helper.h"
#include "platform/loop.h"

namespace qd_DunnetHelper {

// What live messages make the client ask, each of them anew. While a question is under way, and for some seconds after
// it, the next ones only lead to one more: they may come all the time, and each answer be large.
//   m_question->ask({this, [this](const Reply& ends) { Request_ChatRead(…, ends); }});
class LiveQuestion final : public kv_IBase {
 public:
  using Ask = kv_Call<const Reply&>;  // its question ends with one of the three

  LiveQuestion() {
    m_pause.onTimer = [this] { askNext(); };
  }
  void ask(Ask question) {
    m_next = std::move(question);
    if (!m_pause.running()) askNext();
  }
  void askNext() {  // without a pause
    if (m_isUnderWay || !m_next) return;
    m_isUnderWay = true;
    const kv_Call<> end{this, [this] {
                          m_isUnderWay = false;
                          m_pause.reset(), m_pause.start();
                        }};
    const auto onAnswer = [end](const kv_WebValue&) { end(); };
    std::exchange(m_next, nullptr)({onAnswer, onAnswer, end});
  }

 private:
  platform::Timer m_pause{3000, 1};
  bool m_isUnderWay = false;
  Ask m_next;
};

}  // namespace qd_DunnetHelper
