/*
 * Checks the store of secrets in three settings: with no service to reach, with the real libsecret
 * writing to a file, and with MemorySecrets. Here setSecrets(nullptr) stands for a new run of the
 * program. The tests that use it put MemorySecrets back, because the last test relies on finding
 * it.
 */
#include "platform/system/secrets.h"

#include <dlfcn.h>
#include <gtest/gtest.h>
#include <sanitizer/lsan_interface.h>

#include <vector>

#include "fresh_folder.h"
#include "platform/files.h"
#include "platform/trace.h"

namespace {

using namespace platform;

std::vector<std::string> traced;

TEST(Secrets, WithoutAServiceLastForTheRunAndSaySoOnce) {
  setenv("DBUS_SESSION_BUS_ADDRESS", "unix:path=/nowhere", 1);  // never the developer's own key ring
  setTrace([](std::string_view line) { traced.emplace_back(line); });
  setSecrets(nullptr);
  EXPECT_EQ(secrets().get("key"), std::nullopt);
  // False doesn't mean that the value is lost: it is still readable below, but won't outlast the
  // run.
  EXPECT_FALSE(secrets().put("key", "open sesame"));
  EXPECT_FALSE(secrets().put("password", "open barley"));
  secrets().remove("password");
  EXPECT_EQ(secrets().get("key"), "open sesame");
  EXPECT_EQ(secrets().get("password"), std::nullopt);
  // Six calls have met the missing service by now, and one line tells of it. That line must not
  // contain the secret.
  ASSERT_EQ(traced.size(), 1u);
  EXPECT_EQ(traced[0].find("sesame"), std::string::npos);
  EXPECT_TRUE(listFolder("app-storage:/").empty());

  setSecrets(nullptr);  // the next run
  EXPECT_EQ(secrets().get("key"), std::nullopt);
  setTrace(nullptr);
  setSecrets(kv_Make<MemorySecrets>());
}

// The real library, which here keeps a file of its own in place of the desktop's service.
struct KeyRing : testing::Test {
  KeyRing() {
    for (const auto& [name, value] : settings) setenv(name.c_str(), value.c_str(), 1);
    nextRun();
  }
  ~KeyRing() override {
    // The variables go first, so that the library no longer finds the file's settings when it
    // starts anew.
    for (const auto& [name, value] : settings) unsetenv(name.c_str());
    nextRun();
    setSecrets(kv_Make<MemorySecrets>());
  }
  static void nextRun() {  // which reads that file anew
    const auto forget =
        reinterpret_cast<void (*)()>(dlsym(dlopen("libsecret-1.so.0", RTLD_LAZY), "secret_service_disconnect"));
    ASSERT_TRUE(forget);
    forget();
    setSecrets(nullptr);
  }

  const __lsan::ScopedDisabler leaks;  // its files keep a few bytes each
  // The folder must be declared before the settings, whose initializer asks for its path.
  const FreshFolder folder;
  const std::map<std::string, std::string> settings = {{"SECRET_BACKEND", "file"},
                                                       {"SECRET_FILE_TEST_PATH", folder.path() + "/test.keyring"},
                                                       {"SECRET_FILE_TEST_PASSWORD", "only for this test"}};
};

TEST_F(KeyRing, KeepsWhatIsPutAndForgetsWhatIsRemoved) {
  // The length is given because the text starts with a zero byte, at which a C string would end: 3
  // bytes and the 11 of "open sesame" make 14.
  const std::string key("\0\xFF open sesame", 14);
  EXPECT_TRUE(secrets().put("key", key));
  EXPECT_TRUE(secrets().put("password", "open barley"));
  nextRun();
  EXPECT_EQ(secrets().get("key"), key);
  EXPECT_EQ(secrets().get("password"), "open barley");
  secrets().remove("password");
  nextRun();
  EXPECT_EQ(secrets().get("password"), std::nullopt);
  EXPECT_EQ(secrets().get("key"), key);
}

TEST(Secrets, TestsKeepTheirsInMemory) {
  // This stops the test before it could write to a real key ring.
  ASSERT_TRUE(dynamic_cast<MemorySecrets*>(&secrets()));
  EXPECT_TRUE(secrets().put("key", ""));
  EXPECT_EQ(secrets().get("key"), "");
  secrets().remove("key");
  EXPECT_EQ(secrets().get("key"), std::nullopt);
}

}  // namespace
