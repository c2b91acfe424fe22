/*
 * Plays a scripted timeline and compares its whole transcript with the expected text, then follows
 * one failing late call into the error log in app storage and into the report that an HTTP server
 * receives.
 */
#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

#include "base/debugger.h"
#include "platform/files.h"
#include "server/http_server.h"
#include "support/turns.h"
#include "timeline/script.h"

namespace {

TEST(Timeline, HappensInOrderAndItsErrorIsReported) {
  HttpServer reports;
  kv_Debugger::reset();
  kv_Debugger::SetServer(reports.address());
  std::ostringstream expected;
  expected << std::ifstream("tests/tools/timeline.txt").rdbuf();
  EXPECT_EQ(playTimeline(), expected.str());

  const std::string log = platform::readFile("app-storage:/errdb.dat").value_or("");
  EXPECT_NE(log.find("Exception! on kv_DoFunction.DoExecute\r\nstd::runtime_error: a late call that fails"), log.npos);
  // The report comes over HTTP, so turns must pass first.
  ASSERT_TRUE(turnsUntil([&] { return !reports.requests().empty(); }));
  EXPECT_NE(reports.requests()[0].body.find("a%20late%20call%20that%20fails"), std::string::npos);
  kv_Debugger::reset();
}

}  // namespace
