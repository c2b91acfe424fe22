/*
 * Kills a client in the middle of its work and looks at what it leaves on disk. The patch tests
 * serve a small patch from a web server, run the real client in a process of its own until a
 * chosen moment, then compare the installed files with the version it has written down. A later
 * client must finish from there. The storage test does the same to a forked child that saves
 * numbers without pause.
 */
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>

#include <filesystem>

#include "app/small_patch.h"
#include "base/bytes.h"
#include "files/local_storage.h"
#include "server/web_server.h"
#include "support/client_process.h"
#include "trials/trial.h"

namespace {

constexpr int FILES_A_PACK = 600;

// A row fills just one of the two: an empty written means that the kill waits for the stalled
// download.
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

struct KilledClient : testing::Test {
  KilledClient() {
    web.prepareClient(folder.path());
    std::filesystem::remove(folder.path() + "/install");  // no logos
  }
  // The client is a local, so it lasts only as long as this call. A failed assertion leaves this
  // function alone, not the test that called it.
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

  // More files than the version names are fine, as a pack may be half unpacked. Fewer are not: the
  // version must be written last.
  void expectWhatItsVersionPromises() const {
    EXPECT_TRUE(std::ranges::includes(SmallPatch::installedIn(storage), patch.upTo(version())));
  }

  // The order matters: storage needs the folder, and web needs the patch.
  const SmallPatch patch{FILES_A_PACK};
  const FreshFolder folder;
  const std::string storage = folder.path() + "/storage";
  std::atomic<bool> isStalled = false;
  WebServer web{patch.folder()};
};
struct KilledLauncher : KilledClient, testing::WithParamInterface<Moment> {};

TEST_P(KilledLauncher, LosesNothingAndLeavesNothing) {
  const Moment& moment = GetParam();
  web.next("/patch/" + moment.stalled, [&](auto& reply) { reply.end = WebServer::Reply::Stall, isStalled = true; });
  runUntil([&] {
    return moment.written.empty() ? isStalled.load() : platform::fileExists(storage + "/sample/" + moment.written);
  });

  // A client that had already finished would prove nothing.
  const std::uint32_t reached = version();
  ASSERT_LT(reached, SmallPatch::VERSION);
  expectWhatItsVersionPromises();

  // Forgets the requests so far, so that the count below is of the second run only.
  web.takePaths("");
  runUntil([&] { return version() == SmallPatch::VERSION; });
  // Now nothing may be left over either, so the sets must be equal.
  EXPECT_TRUE(SmallPatch::installedIn(storage) == patch.upTo(SmallPatch::VERSION));
  EXPECT_EQ(std::ranges::count_if(web.takePaths("/patch/"), [](auto& name) { return name.ends_with("._pk"); }),
            3 - reached);
}

INSTANTIATE_TEST_SUITE_P(, KilledLauncher, testing::ValuesIn(MOMENTS), testing::PrintToStringParamName());

TEST_F(KilledClient, FinishesItsPatchWheneverThatHappens) {
  Trial trial;
  for (int kill = 0; kill < trial.times(2); ++kill) {
    const std::string file =
        fmt::format("{}/sample/p{}/{}._gz", storage, 1 + trial.below(3), trial.below(FILES_A_PACK));
    // A file that is there already ends the wait at once, so the kill then comes right after the
    // start.
    runUntil([&] { return platform::fileExists(file); });
    expectWhatItsVersionPromises();
    // Otherwise the remaining kills would find nothing left to install.
    if (version() == SmallPatch::VERSION) std::filesystem::remove_all(storage);
  }
  runUntil([&] { return version() == SmallPatch::VERSION; });
  EXPECT_TRUE(SmallPatch::installedIn(storage) == patch.upTo(SmallPatch::VERSION));
}

// Each save has the same number in two slots.
[[noreturn]] void saveForEver(std::int32_t number) {
  while (true) {
    ++number;
    for (const std::uint32_t key : {1, 2})
      kv_LocalStorage::INST().Set(kv_StorageType::E_STORAGE_TYPE_CRAFT_NEW, key, number);
    kv_LocalStorage::INST().Flush();
  }
}

TEST(KilledStorage, KeepsAWholeSave) {
  Trial trial;
  const auto saved = [](std::uint32_t key) {
    return int(kv_LocalStorage::INST().GetNumber(kv_StorageType::E_STORAGE_TYPE_CRAFT_NEW, key).value_or(0));
  };
  int before = 0;
  // Goes on beyond the planned kills until one save has survived, since comparing zeros shows
  // nothing.
  for (int kills = 0; kills < trial.times(5) || before == 0; ++kills, before = saved(1)) {
    const pid_t saver = fork();
    // The child must not return from here, or it would run the rest of the tests as well.
    if (saver == 0) saveForEver(before);
    std::this_thread::sleep_for(std::chrono::microseconds(trial.below(50000)));
    kill(saver, SIGKILL), waitpid(saver, nullptr, 0);
    // The child wrote from its own memory, so this process has to load the storage anew to see it.
    kv_LocalStorage::reset();
    ASSERT_GE(saved(1), before);
    ASSERT_EQ(saved(1), saved(2));
  }
}

}  // namespace
