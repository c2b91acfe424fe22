#include "platform/system/secrets.h"

#include <gtest/gtest.h>

#include <vector>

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
  EXPECT_FALSE(secrets().put("key", "open sesame"));
  EXPECT_FALSE(secrets().put("password", "open barley"));
  secrets().remove("password");
  EXPECT_EQ(secrets().get("key"), "open sesame");
  EXPECT_EQ(secrets().get("password"), std::nullopt);
  ASSERT_EQ(traced.size(), 1u);
  EXPECT_EQ(traced[0].find("sesame"), std::string::npos);
  EXPECT_TRUE(listFolder("app-storage:/").empty());

  setSecrets(nullptr);  // the next run
  EXPECT_EQ(secrets().get("key"), std::nullopt);
  setTrace(nullptr);
  setSecrets(kv_Make<MemorySecrets>());
}

TEST(Secrets, TestsKeepTheirsInMemory) {
  ASSERT_TRUE(dynamic_cast<MemorySecrets*>(&secrets()));
  EXPECT_TRUE(secrets().put("key", ""));
  EXPECT_EQ(secrets().get("key"), "");
  secrets().remove("key");
  EXPECT_EQ(secrets().get("key"), std::nullopt);
}

}  // namespace
