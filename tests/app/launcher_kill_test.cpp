/*
 * Kills the real client in the middle of patching and starts it again on the same folders. After
 * the kill, every file of the version it claims to have reached must be there; after the second
 * run the installed files must match the patch exactly, with no finished pack fetched twice. The
 * web server stays in the test's process, so it outlives the client and can hold back a download.
 */
#include <gtest/gtest.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>

#include <filesystem>

#include "app/small_patch.h"
#include "base/bytes.h"
#include "forged_sample.h"
#include "server/web_server.h"

namespace {

// Numbered from 0, so "p2/599._gz" below is the last file of its pack; the two have to change
// together.
constexpr int FILES_A_PACK = 600;

// The real program, in its own process. It is killed when this goes.
class ClientProcess {
 public:
  ClientProcess(const std::string& appFolder, const std::string& storage) {
    // The child gets its folders through the environment that posix_spawn() hands on, so they are
    // set before it starts.
    setenv("CLIENT_APP_FOLDER", appFolder.c_str(), 1);
    setenv("CLIENT_STORAGE_FOLDER", storage.c_str(), 1);
    std::string program = std::filesystem::path(forgedSample()).parent_path() / "client";
    char* const command[] = {program.data(), nullptr};
    if (posix_spawn(&m_id, command[0], nullptr, nullptr, command, environ) != 0) throw std::runtime_error("no client");
  }
  // SIGKILL leaves the client no chance to tidy up. The wait makes sure that it is gone before
  // anybody reads its files or starts the next one.
  ~ClientProcess() { kill(m_id, SIGKILL), waitpid(m_id, nullptr, 0); }
  ClientProcess(const ClientProcess&) = delete;

 private:
  pid_t m_id = 0;
};

struct Moment {
  std::string name;
  std::string stalled;  // the download in the middle of which it comes,
  std::string written;  // or the file after which it comes at once
  friend void PrintTo(const Moment& moment, std::ostream* out) { *out << moment.name; }
};
const Moment MOMENTS[] = {{"AfterTheLists", "p1._pk"},
                          {"InsideAPack", "", "p2/100._gz"},
                          {"AtTheEndOfAPack", "", "p2/599._gz"},
                          {"BetweenPacks", "p3._pk"},
                          {"AmongTheSingleFiles", "Single/1._gz"}};

struct KilledLauncher : testing::TestWithParam<Moment> {
  // The client lives as long as this call. Whether the condition comes true or the time runs out,
  // leaving the block kills it; the short sleep keeps the kill close to the awaited moment.
  void runUntil(const std::function<bool()>& condition) {
    const ClientProcess client(folder.path(), storage);
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(2);
    while (!condition()) {
      ASSERT_LT(std::chrono::steady_clock::now(), end);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
  }
  std::uint32_t version() const {
    return kv_ByteReader(platform::readFile(storage + "/sample/version.dat").value_or("")).u32();
  }

  const SmallPatch patch{FILES_A_PACK};
  const FreshFolder folder;
  const std::string storage = folder.path() + "/storage";
  // Declared before the server, so it is still there while the server, whose reply handler sets
  // it, is taken down.
  std::atomic<bool> isStalled = false;
  WebServer web{patch.folder()};
};

TEST_P(KilledLauncher, LosesNothingAndLeavesNothing) {
  const Moment& moment = GetParam();
  web.prepareClient(folder.path());
  std::filesystem::remove(folder.path() + "/install");  // no logos
  web.next("/patch/" + moment.stalled, [&](auto& reply) { reply.end = WebServer::Reply::Stall, isStalled = true; });
  runUntil([&] {
    return moment.written.empty() ? isStalled.load() : platform::fileExists(storage + "/sample/" + moment.written);
  });

  const std::uint32_t reached = version();
  ASSERT_LT(reached, SmallPatch::VERSION);
  // More may lie there already, from a pack that was cut off, but nothing of the reached version
  // may be missing.
  EXPECT_TRUE(std::ranges::includes(SmallPatch::installedIn(storage), patch.upTo(reached)));

  web.takePaths("");
  runUntil([&] { return version() == SmallPatch::VERSION; });
  EXPECT_TRUE(SmallPatch::installedIn(storage) == patch.upTo(SmallPatch::VERSION));
  // Packs 1 to 3 each lead to one version: killed at version 1, the client asks for two more, and
  // at version 3 for none.
  EXPECT_EQ(std::ranges::count_if(web.takePaths("/patch/"), [](auto& name) { return name.ends_with("._pk"); }),
            3 - reached);
}

INSTANTIATE_TEST_SUITE_P(, KilledLauncher, testing::ValuesIn(MOMENTS), testing::PrintToStringParamName());

}  // namespace
