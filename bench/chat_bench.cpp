#include "forged_sample.h"
#include "game/chat/chat_manager.h"
#include "game/chat/chat_screens.h"
#include "model/shared_resource.h"
#include "player/user_db.h"
#include "resource/resource_factory.h"
#include "tables/game_data.h"
#include "ui_bench_stage.h"
#include "world/resource_kinds.h"

// Both channels are full, and the window with all lines is open. The goal: a new line costs well under a millisecond
// more than a frame at rest.

namespace {

struct Chat : UiBenchStage {
  Chat() {
    if (!loadGameData(forgedSample())) throw std::runtime_error("the sample's tables cannot be loaded");
    kv_DOMAIN::SetFolders(forgedSample() + "/", "");
    kv_ResourceFactory::init(resourceKinds(), kv_ResourceFiles::CONTENT);
    ui->registerScreens(chatScreens());
    for (int i = 0; i < 100; ++i) say(0), say(1);
    Chatting_Mgr::INST().setWindowMode(Chatting_Mgr::CHAT_WINDOW_SHOWMESSAGE);
    if (!Chatting_Mgr::INST().isActive()) throw std::runtime_error("the window is not open");
    turnsUntil([] { return kv_ResourceFactory::IsEmpty(); });
  }

  void say(int channel) {
    ++m_count;
    Chatting_Mgr::INST().SetPushChattingMsg("player" + std::to_string(m_count % 50),
                                            "This is line " + std::to_string(m_count), channel);
  }
  void frame() const {
    engine->Run(kv_RunningFilter::NEED_INPUT | kv_RunningFilter::NEED_UPDATE);
    engine->Renderer()->ClearScreen();
    ui->Render(*engine->Renderer());
  }

  kv_Ref<kv_UserDB> player = kv_Make<kv_UserDB>();
  kv_Ref<qd_SharedResource> shared = kv_Make<qd_SharedResource>();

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
