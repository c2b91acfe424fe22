/*
 * Checks the error log on disk and the reports sent to a server, and how both are limited when
 * errors come in masses. A test clock decides which second an entry falls into, and a local HTTP
 * server collects the reports. The debugger keeps static state, so the fixture resets it before
 * and after a test and gives it a fresh storage folder.
 */
#include "base/debugger.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "fresh_folder.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "server/http_server.h"
#include "support/turns.h"

namespace {

struct ErrorLog : testing::Test {
  ErrorLog() {
    platform::setStorageFolder(folder.path());
    kv_Debugger::reset();
  }
  ~ErrorLog() override { kv_Debugger::reset(); }
  std::string log() const { return platform::readFile("app-storage:/errdb.dat").value_or(""); }
  int entries() const {
    int count = 0;
    const std::string text = log();
    for (auto at = text.find("[ fatal ]"); at != text.npos; at = text.find("[ fatal ]", at + 1)) ++count;
    return count;
  }
  FreshFolder folder;
};

TEST_F(ErrorLog, SendsOneReportASecondAndSixteenARun) {
  platform::TestClock clock(500);
  HttpServer server;
  kv_Debugger::SetInit();
  kv_Debugger::SetServer(server.address());
  kv_Debugger::FatalPrint(kv_BugReportCategory::Resource, "in the first second");
  // A round takes 1300 ms and logs twice: once a full second after the previous entry and once 300
  // ms later. Eighteen rounds offer more reports than the sixteen allowed.
  for (int i = 0; i < 18; ++i) {
    clock.advance(1000);
    kv_Debugger::FatalPrint(kv_BugReportCategory::Resource, "a & b = " + std::to_string(i));
    clock.advance(300);
    kv_Debugger::FatalPrint(kv_BugReportCategory::Resource, "too soon");
  }
  // The limits apply to reports, not to the log: 1 + 18 * 2 = 37 entries.
  EXPECT_EQ(entries(), 37);
  ASSERT_TRUE(turnsUntil([&] { return server.requests().size() >= 16; }));
  // Gives a seventeenth report time to arrive; without these turns the exact count below could
  // pass too early.
  for (int i = 0; i < 20; ++i) platform::turn(1);
  const auto requests = server.requests();
  ASSERT_EQ(requests.size(), 16u);
  EXPECT_EQ(requests[0].method + requests[0].target, "POST/error/insert");
  int found = 0;
  // The title must be percent-encoded, as a raw "&" or "=" would split the form field.
  for (auto& request : requests) found += request.body.find("title=a%20%26%20b%20%3D%200&") != std::string::npos;
  EXPECT_EQ(found, 1) << requests[0].body;
  for (auto field : {"category=1", "platform=3", "nation_code=2", "desc=%5BCallStack%5D%20None", "device_info=%5B%20"})
    EXPECT_NE(requests[0].body.find(field), std::string::npos) << field << "\n" << requests[0].body;
}

// A server can send any number of broken messages.
TEST_F(ErrorLog, AFloodHasAHundredEntriesASecondAndOneThatSaysSo) {
  platform::TestClock clock(500);
  for (int second = 1; second <= 2; ++second) {
    for (int i = 0; i < 500; ++i) kv_Debugger::FatalPrint(kv_BugReportCategory::Packet, "came too short");
    // A second holds 100 entries and the note about those left out, which counts as an entry
    // itself: 101, then 202.
    EXPECT_EQ(entries(), second * 101);
    EXPECT_TRUE(log().ends_with("too many entries: those of the rest of this second are left out\r\n"));
    clock.advance(1000);
  }
}

TEST_F(ErrorLog, EntriesAreAppendedUntilTheLogIsFull) {
  kv_Debugger::FatalPrint(kv_BugReportCategory::Resource, "no file");
  const std::string text = log();
  const std::string begin = "\r\n\r\n" + std::string(127, '-') + "\r\n";
  EXPECT_TRUE(text.starts_with(begin)) << text;
  EXPECT_TRUE(text.ends_with("\r\n[ fatal ]\r\nno file\r\n[CallStack] None")) << text;

  // The file is filled to exactly the limit. "first" is still appended and takes it over; "second"
  // then starts the log afresh, which leaves one entry.
  platform::writeFile("app-storage:/errdb.dat", std::string(524288, 'x'));
  kv_Debugger::FatalAssert(true, "never");
  kv_Debugger::FatalAssert(false, "first");
  EXPECT_GT(log().size(), 524288u);
  kv_Debugger::FatalAssert(false, "second");
  EXPECT_EQ(entries(), 1);
  EXPECT_NE(log().find("second\r\nsecond\n\tat "), std::string::npos) << log();
}

TEST_F(ErrorLog, DiskThatCannotBeWrittenDoesNoHarm) {
  // Nothing can be created below /proc, so writing the log fails.
  platform::setStorageFolder("/proc/nowhere");
  EXPECT_NO_THROW(kv_Debugger::FatalPrint(kv_BugReportCategory::System, "lost"));
}

}  // namespace
