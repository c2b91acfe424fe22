/*
 * Collects what a run writes and checks that no secret is in it. The constructor empties the trace
 * and hooks into the platform's lines; expectNoneOf then provokes a report, ends the client and
 * searches trace, reports and stored files as one text.
 */
#include "support/journeys/leavings.h"

#include <filesystem>
#include <mutex>

#include "base/debugger.h"
#include "platform/files.h"
#include "platform/trace.h"
#include "protocol/web_request_helper.h"

namespace {

std::mutex mutex;  // workers write lines too
std::string traced;

}  // namespace

Leavings::Leavings(Robot& robot) : m_robot(robot) {
  // The text is shared by the whole file, so a second Leavings would wipe what the first has
  // gathered.
  traced.clear();
  platform::setTrace([](std::string_view line) {
    const std::lock_guard lock(mutex);
    traced += line;
  });
}

void Leavings::expectNoneOf(const std::vector<std::string>& secrets, std::string written) {
  m_robot.expect(Trouble::FATAL, "on purpose");
  kv_Debugger::FatalPrint(kv_BugReportCategory::Unknown, "on purpose");
  // Gives the report time to go out before the client ends.
  m_robot.wait(1000);
  m_robot.end();

  std::string reports;
  for (const auto& request : m_robot.rig().web().requests())
    if (request.target.starts_with("/error/")) reports += request.target + request.body;
  // Without any reports the search would succeed and prove nothing; the same goes for the trace
  // below.
  EXPECT_NE(reports, "");
  const std::lock_guard lock(mutex);
  EXPECT_NE(traced, "");
  // The reports go in decoded as well, since a secret with a space would stand there as %20 and be
  // missed.
  written += traced + reports + qd_WebRequestHelper::DeCodeURL(reports);
  for (const auto& file : std::filesystem::recursive_directory_iterator(m_robot.rig().folder() + "/storage"))
    if (file.is_regular_file()) written += platform::readFile(file.path().string()).value();
  // An empty secret is passed over, because find meets it in every text.
  for (const std::string& secret : secrets)
    EXPECT_TRUE(secret.empty() || written.find(secret) == written.npos) << secret;
}
