#include <gtest/gtest.h>

#include "app/code_tessel.h"
#include "fresh_folder.h"
#include "platform/deflate.h"
#include "platform/edit_field.h"
#include "platform/files.h"
#include "platform/loop.h"
#include "server/http_server.h"
#include "support/offscreen.h"
#include "support/turns.h"
#include "ui/core/control_factory.h"
#include "ui/text/caret_manager.h"
#include "ui/text/text_input.h"
#include "ui/ui_mgr.h"

namespace {

// Runs the document class as main() does, in a folder with this configuration.
struct StartTest : testing::Test {
  StartTest() {
    platform::setAppFolder(folder.path());
    platform::setStorageFolder(folder.path() + "/storage");
    const std::string url = "<kv><core><remote_config_url>" + server.address() + "/</remote_config_url></core></kv>";
    platform::writeFile(folder.path() + "/config_local.xml", url);
    platform::setFrame(60, {stage.get(), [this] { stage->frame(); }});
  }
  ~StartTest() override { platform::setFrame(0, nullptr); }

  const FreshFolder folder;
  std::string answer = platform::deflate("<config/>");
  HttpServer server{[this](auto&) { return HttpServer::Reply{.body = answer}; }};
  kv_Ref<platform::Stage> stage =
      kv_Make<platform::Stage>(400, 200, kv_Make<platform::GpuLayer>(offscreenWindow(400, 200)));
  kv_Ref<code_tessel> client = kv_Make<code_tessel>();
};

TEST_F(StartTest, StartsWithoutContentRunsFramesAndEnds) {
  stage->addChild(client);
  EXPECT_TRUE(turnsUntil([&] { return client->initialized(); }));
  EXPECT_TRUE(client->IsExist(kv_UIMgr::INST));
  EXPECT_TRUE(turnsUntil([&] { return client->FrameCounter() > 3; }));
  EXPECT_EQ(client->GetViewPort(), (kv_Rectangle{0, 0, 1280, 640}));  // the window is wider than the design
  client->DestoryResourceAll();
  client->dispose();
  EXPECT_FALSE(kv_UIMgr::INST);
}

TEST_F(StartTest, TheEditedFieldShowsUnderALockAndAfterALostContext) {
  stage->addChild(client);
  ASSERT_TRUE(turnsUntil([&] { return client->initialized(); }));
  const auto input = kv_ControlFactory::Create<kv_TextInput>();
  input->MoveTo(320, 160);  // at 100, 50 of the window, and 31.25 pixels a side
  input->Field().background = true;
  input->Field().backgroundColor = 0x123456;
  kv_CaretManager::BeginEdit(*input);
  EXPECT_EQ(stage->targetOf(131, 81), &kv_CaretManager::Field());
  EXPECT_NE(stage->targetOf(132, 81), &kv_CaretManager::Field());

  const auto shows = [&] {
    stage->frame();
    const auto picture = stage->gpuLayer()->context()->readWindow();
    return picture && picture->pixel(120, 70) == 0xFF123456;
  };
  EXPECT_TRUE(shows());
  client->OnLock_Render();
  EXPECT_TRUE(shows());
  stage->gpuLayer()->context()->lose();
  EXPECT_TRUE(turnsUntil(shows));
  input->dispose();
  EXPECT_FALSE(shows());
  client->dispose();
}

TEST_F(StartTest, EndsWithAMessageWhenTheAtlasesCannotBeRead) {
  platform::writeFile(folder.path() + "/config_atlas.xml", "<kv><atlas_config>");
  stage->addChild(client);
  EXPECT_EQ(platform::run(), 0);
  EXPECT_FALSE(client->initialized());
  client->dispose();
}

TEST_F(StartTest, EndsWithAMessageWithoutAConfiguration) {
  answer = "damaged";
  stage->addChild(client);
  EXPECT_EQ(platform::run(), 0);
  EXPECT_FALSE(client->initialized());
  client->dispose();
}

}  // namespace
