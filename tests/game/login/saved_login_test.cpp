/*
 * Checks what the login helper keeps between runs: the channel file, the operator's flag and the
 * key that skips the login, and also how a server is chosen by its load. Renewing the client
 * states plays a restart, as the values must then be read again from the folder or the secrets.
 */
#include <gtest/gtest.h>

#include "fresh_folder.h"
#include "game/login/login_helper.h"
#include "game/login/server_login.h"
#include "objects/client_state.h"
#include "platform/files.h"
#include "platform/system/secrets.h"
#include "protocol/web_answer.h"

using namespace qd_LoginHelper;
using namespace std::string_literals;

namespace {

const std::string KEY = "app-storage:/login._key_", INFO = "app-storage:/login._info_",
                  FLAG = "app-storage:/login_nuv._flag_";

struct SavedLogin : testing::Test {
  // Folder and secrets are replaced before the states are renewed, so nothing read from elsewhere
  // remains.
  SavedLogin() {
    platform::setStorageFolder(folder.path());
    platform::setSecrets(secrets);
    kv_RenewClientStates();
  }
  ~SavedLogin() override { kv_RenewClientStates(); }

  FreshFolder folder;
  kv_Ref<platform::MemorySecrets> secrets = kv_Make<platform::MemorySecrets>();
};

TEST_F(SavedLogin, TheChannelsFileCarriesItsTimeAlong) {
  // The s suffix keeps the zero bytes, at the first of which a plain literal would end. Five of
  // the eight bytes are too few, so the type reads as 0.
  platform::writeFile(INFO, "\2\0\0\0\1"s);  // cut short
  EXPECT_EQ(ChannelType(), 0);
  platform::writeFile(INFO, "\2\0\0\0\1\2\3\4"s);
  EXPECT_FALSE(HasLogInChanneInfo());
  EXPECT_EQ(ChannelType(), 2);
  setChannelType(3);
  // Only the type changes from 2 to 3, and the bytes behind it stay.
  EXPECT_EQ(platform::readFile(INFO), "\3\0\0\0\1\2\3\4"s);

  kv_RenewClientStates();
  setChannelTypeUnsaved(2);
  EXPECT_EQ(ChannelType(), 2);
  // Memory already holds 2, so nothing is written and the file keeps its 3.
  setChannelType(2);
  EXPECT_EQ(platform::readFile(INFO), "\3\0\0\0\1\2\3\4"s);
}

TEST_F(SavedLogin, TheOperatorsFlagIsTheFifthByte) {
  setChannelType(3);
  SetToNuvLoggedIn();
  EXPECT_EQ(platform::readFile(FLAG), "\3\0\0\0\1"s);
  // Four bytes have no flag and count as false, while 7 counts as true even with a type of 0.
  for (const auto& [bytes, flag] : {std::pair{"\3\0\0\0\0"s, false}, {"\3\0\0\0"s, false}, {"\0\0\0\0\7"s, true}}) {
    kv_RenewClientStates();
    platform::writeFile(FLAG, bytes);
    EXPECT_EQ(IsNuvLoggedIn(), flag);
  }
  DeleteIsNuvLoggedInFlag();
  EXPECT_FALSE(IsNuvLoggedIn() || platform::fileExists(FLAG));
}

TEST_F(SavedLogin, AGuestsKeyGoesOnlyByForce) {
  setChannelType(kv_LoginChannelType::GUEST);
  setLoginSkipKey("abc");
  kv_RenewClientStates();
  DeleteLoginSkipKey(), DeleteLoginInfo();
  EXPECT_EQ(LoginSkipKey(), "abc");
  EXPECT_TRUE(platform::fileExists(INFO));
  DeleteLoginSkipKey(true);
  EXPECT_FALSE(HasLoginSkipKey() || platform::fileExists(INFO));
  EXPECT_TRUE(IsGuestLogin());  // for the rest of the run
}

TEST_F(SavedLogin, AnOldKeyFileGoesOnlyOnceTheSecretsKeepIt) {
  platform::writeFile(KEY, "abc");
  // Secrets that cannot store the key must not cost the player the old file.
  secrets->keeps = false;
  EXPECT_EQ(LoginSkipKey(), "abc");
  EXPECT_TRUE(platform::fileExists(KEY));

  kv_RenewClientStates();
  secrets->values.clear(), secrets->keeps = true;
  EXPECT_EQ(LoginSkipKey(), "abc");
  EXPECT_FALSE(platform::fileExists(KEY));
  EXPECT_EQ(secrets->get("login._key_"), "abc");
}

TEST(ServerChoice, TakesTheFirstWithTheLeastLoad) {
  // Equal loads go to the first, 20.9 ties with 20 as its fraction is dropped, text counts as 0,
  // and a negative load is passed over.
  const std::pair<std::vector<std::string>, int> cases[] = {
      {{"40", "20", "20"}, 1}, {{"20.9", "\"20\""}, 0}, {{"10", "\"abc\""}, 1}, {{"-1", "50"}, 1}, {{}, 0}};
  for (const auto& [loads, index] : cases) {
    std::string entries;
    for (const std::string& load : loads) entries += (entries.empty() ? "" : ",") + ("{\"PERCENT\":" + load + "}");
    SetServerList(kv_WebValue("{\"server_list\":[" + entries + "]}"));
    EXPECT_EQ(ServerList().size(), loads.size());
    EXPECT_EQ(FindOptimizeServerIndex(), index) << entries;
  }
  resetServerLogin();
}

}  // namespace
