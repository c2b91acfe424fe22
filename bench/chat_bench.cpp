#include "game/chat/chat_manager.h"
#include "game/chat/chat_screens.h"
#include "sample_bench_stage.h"

// Both channels are full, and the window with all lines is open. The goal: a new line costs well under a millisecond
// more than a frame at rest.

namespace {

struct Chat : SampleBenchStage {
  Chat() {
    ui->registerScreens(chatScreens());
    for (int i = 0; i < 100; ++i) say(0), say(1);
    Chatting_Mgr::INST().setWindowMode(Chatting_Mgr::CHAT_WINDOW_SHOWMESSAGE);
    if (!Chatting_Mgr::INST().isActive()) throw std::runtime_error("the window is not open");
    awaitResources();
  }

  void say(int channel) {
    ++m_count;
    Chatting_Mgr::INST().SetPushChattingMsg("player" + std::to_string(m_count % 50),
                                            "This is line " + std::to_string(m_count), channel);
  }

 private:
  int m_count = 0;
};

Chat& theChat() {
  static Chat& chat = *new Chat;
  return chat;
}

void atRest(benchmark::State& state) {
  measure(state, [] { theChat().frame(); });
}
BENCHMARK(atRest)->Unit(benchmark::kMicrosecond);

void withANewLine(benchmark::State& state) {
  measure(state, [] { theChat().say(0), theChat().frame(); });
}
BENCHMARK(withANewLine)->Unit(benchmark::kMicrosecond);

}  // namespace
