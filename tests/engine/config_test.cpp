/*
 * Loads the configuration from a local file and from an HTTP server inside the test, and checks
 * values, failures and file names; the style sheet parser is tested on its own. The fixture sets
 * the folder and the version before a configuration is made, since they decide where it looks.
 * writeLocal() has to run before load(), as the local file holds the address of the server, and
 * load() turns the loop until an event comes.
 */
#include <gtest/gtest.h>

#include "base/debugger.h"
#include "base/time/time_helper.h"
#include "engine/core_config.h"
#include "engine/style_sheet.h"
#include "files/domain.h"
#include "files/pack_factory.h"
#include "files/path_helper.h"
#include "fresh_folder.h"
#include "platform/deflate.h"
#include "platform/files.h"
#include "platform/loop.h"
#include "platform/system/facts.h"
#include "server/http_server.h"
#include "support/turns.h"

namespace {

const std::string GOOD = R"(<config><patchinfo address="https://patch.example" key="live/main"/>
  <server address="game.example" port="7000"/><use_pyx_login>true</use_pyx_login><use_netcafe>True</use_netcafe>
  <api_request>https://api.example</api_request></config>)";

struct ConfigTest : testing::Test {
  ConfigTest() {
    platform::setAppFolder(folder.path());
    platform::setStorageFolder(folder.path() + "/storage");
    platform::Facts facts = platform::facts();
    // Shows up as 1_002_003 in the name of the remote file.
    facts.versionNumber = "1.2.3";
    platform::setFacts(facts);
  }
  void writeLocal(const std::string& core) {
    platform::writeFile(folder.path() + "/config_local.xml", "<kv>" + core + "</kv>");
  }

  // Loads the configuration and waits for its end; gives the events.
  std::string load() {
    struct Listener : kv_IBase {
      void onComplete() { heard += "complete "; }
      void onError() { heard += "error "; }
      std::string heard;
    };
    config = kv_Make<kv_CoreConfig>();
    const auto listener = kv_Make<Listener>();
    config->add<&Listener::onComplete>(kv_CoreConfig::COMPLETE_REMOTE_CONFIG, listener.get());
    config->add<&Listener::onError>(kv_CoreConfig::ERROR_REMOTE_CONFIG, listener.get());
    turnsUntil([&] { return !listener->heard.empty(); });
    // Goes on after the first event, so that a second one would show up in the string.
    platform::turn(10);
    return listener->heard;
  }

  FreshFolder folder;
  kv_Ref<kv_CoreConfig> config;
};

TEST_F(ConfigTest, SecondRequestMayServe) {
  int requests = 0;
  // The first request fails and the second one serves. The body has to be deflated: the same text
  // sent plain is an error in the next test.
  HttpServer server([&](auto&) {
    return requests++ == 0 ? HttpServer::Reply{.status = 503} : HttpServer::Reply{.body = platform::deflate(GOOD)};
  });
  writeLocal(
      "<core pack_mode='ACCESS_FILE_TO_PATCH'><referencedir path=''/><workingdir path='../work'/><remote_config_url>" +
      server.address() + "/configs/</remote_config_url><remote_config_key>k</remote_config_key></core>");
  EXPECT_EQ(load(), "complete ");
  EXPECT_TRUE(config->is_loaded_remote_config());
  ASSERT_EQ(server.requests().size(), 2u);
  EXPECT_TRUE(server.requests()[1].target.starts_with("/configs/1_002_003_k._gz?random="));
  EXPECT_EQ(config->server_address(), "game.example");
  EXPECT_EQ(config->server_port(), 7000);
  EXPECT_TRUE(config->use_pyx_login());
  // The file says True for this one, and the capital letter makes it false.
  EXPECT_FALSE(config->use_netcafe());
  EXPECT_EQ(kv_DefPatch::KEY_PATH(), "live/main");
  EXPECT_EQ(kv_PackFactory::INST().Mode(), kv_PackFactory::ACCESS_FILE_TO_PATCH);
  EXPECT_EQ(config->ReferenceDir(), "app:/");
  // ../work starts from the app folder, which gives its parent plus /work/.
  EXPECT_EQ(config->WorkingDir(), folder.path().substr(0, folder.path().rfind('/')) + "/work/");
  EXPECT_TRUE(config->IsInWorkingDir(config->WorkingDir() + "a.xml") && config->IsInValidDir("app:/a.xml"));
  // The app folder is valid under the name app:/ but not under its real path.
  EXPECT_FALSE(config->IsInValidDir(config->AppDir() + "a.xml"));
}

TEST_F(ConfigTest, EveryFailureIsTold) {
  EXPECT_EQ(load(), "error ");  // no local file
  EXPECT_TRUE(config->is_failed_remote_config());

  std::string answer;
  // Reads answer at each request; while it is empty the status is 404, which VitalTag gives as
  // -404 after two tries.
  HttpServer server([&](auto&) { return HttpServer::Reply{.status = answer.empty() ? 404 : 200, .body = answer}; });
  writeLocal("<core><remote_config_url>" + server.address() + "/</remote_config_url></core>");
  EXPECT_EQ(load(), "error ");
  EXPECT_EQ(config->VitalTag(), -404);
  EXPECT_EQ(server.requests().size(), 2u);

  // In order: not deflated, no XML, a key that climbs out of its folder, and the good XML with a
  // mebibyte of blanks behind it, which is small when deflated but too large unpacked.
  for (const std::string& broken :
       {GOOD, platform::deflate("no XML"), platform::deflate("<c><patchinfo key='../../home'/></c>"),
        platform::deflate(GOOD + std::string(1 << 20, ' '))}) {
    answer = broken;
    EXPECT_EQ(load(), "error ");
    EXPECT_TRUE(config->is_failed_remote_config());
  }
}

TEST_F(ConfigTest, CrashReportsGoWhereTheLocalFileSays) {
  const HttpServer server([](auto&) { return HttpServer::Reply{.body = platform::deflate(GOOD)}; });
  writeLocal("<core><remote_config_url>" + server.address() + "/</remote_config_url><crash_report_url>" +
             server.address() + "</crash_report_url></core>");
  EXPECT_EQ(load(), "complete ");
  ASSERT_TRUE(turnsUntil([] { return qd_TimeHelper::GetRealTickCount() > 1000; }));  // none goes in the first second
  kv_Debugger::FatalPrint(kv_BugReportCategory::Crash, "broken");
  // The first request was for the configuration, so the report is the second.
  ASSERT_TRUE(turnsUntil([&] { return server.requests().size() == 2; }));
  EXPECT_EQ(server.requests()[1].target, "/error/insert");
  // The debugger is shared and would keep the address of a server that ends with this test.
  kv_Debugger::reset();
}

TEST_F(ConfigTest, BuilderCommandsAreOffUnlessTheLocalFileAllowsThem) {
  const HttpServer server([](auto&) { return HttpServer::Reply{.body = platform::deflate(GOOD)}; });
  // The remote answer is the same in both rounds, so the difference comes from the local
  // attribute.
  for (const std::string attribute : {"", " builder_commands='true'"}) {
    writeLocal("<core" + attribute + "><remote_config_url>" + server.address() + "/</remote_config_url></core>");
    EXPECT_EQ(load(), "complete ");
    EXPECT_EQ(config->allowsBuilderCommands(), !attribute.empty());
  }
}

TEST(RemoteConfig, FileNames) {
  EXPECT_EQ(kv_RemoteConfig::fileName("1.002.003", ""), "1_002_003._gz");
  // The third part is not always copied: here 145 becomes 000, while 1.002.003 keeps its 003.
  EXPECT_EQ(kv_RemoteConfig::fileName("0.100.145", ""), "0_100_000._gz");
  EXPECT_EQ(kv_RemoteConfig::fileName("10.002.003", "k"), "10_002_003_k._gz");
}

TEST(StyleSheet, ParsesRulesAndSkipsWhatIsDamaged) {
  // The brace in the comment opens nothing, both selectors get the first rule, and the later
  // .title replaces the colour but keeps the font size. The extra semicolon, the word bad and the
  // open comment are passed over.
  const auto sheet =
      kv_StyleSheet::parse("/* { */ p, .title { color: #FF0000; font-size:14 } .title{color:#00ff00;;bad} /* open");
  EXPECT_EQ(sheet.find("p")->find("color")->second, "#FF0000");
  EXPECT_EQ(sheet.find(".title")->find("color")->second, "#00ff00");
  EXPECT_EQ(sheet.find(".title")->find("font-size")->second, "14");
  EXPECT_FALSE(sheet.find("a"));
}

TEST(StyleSheet, StopsBeforeItsCopiesFillTheMemory) {
  std::string selectors, values;
  // 5001 selectors with 5000 values each would make about 25 million copies, so that rule is
  // dropped while p before it stays.
  for (int i = 0; i < 5000; ++i) selectors += "s" + std::to_string(i) + ",", values += "v" + std::to_string(i) + ":1;";
  const auto sheet = kv_StyleSheet::parse("p{color:red}" + selectors + "last{" + values + "}");
  EXPECT_TRUE(sheet.find("p"));
  EXPECT_FALSE(sheet.find("last"));
}

}  // namespace
