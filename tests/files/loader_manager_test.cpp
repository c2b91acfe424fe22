/*
 * Drives the shared loader with files and a local web server to pin when its callbacks run.
 * Requests beyond MAX_LOADER wait in a queue, and answers are handed out by platform::turn, so the
 * tests must keep turning to receive them. Pauses, throwing callbacks, slow callbacks, a stalled
 * connection and disposal are each set against that flow. The loader is a singleton and outlives a
 * single test, while the folder is new for each one.
 */
#include "files/loader_manager.h"

#include <gtest/gtest.h>

#include <atomic>
#include <stdexcept>
#include <thread>

#include "base/events/event_helper.h"
#include "files/patch_records.h"
#include "fresh_folder.h"
#include "platform/deflate.h"
#include "platform/files.h"
#include "server/http_server.h"
#include "support/turns.h"

namespace {

class Loader : public testing::Test {
 protected:
  Loader() { platform::setStorageFolder(m_folder.path()); }
  kv_LoaderManager& m_loader = kv_LoaderManager::INST();
  FreshFolder m_folder;
};

// Some missing, a pause in the middle, and callbacks that fail.
TEST_F(Loader, EveryRequestIsAnsweredOnce) {
  constexpr int COUNT = 5000;
  const auto path = [](int i) { return "app-storage:/" + std::to_string(i); };
  // One in a hundred has no file: 7, 107, 207 and so on, 50 of the 5000.
  const auto isMissing = [](int i) { return i % 100 == 7; };
  for (int i = 0; i < COUNT; ++i)
    if (!isMissing(i)) platform::writeFile(path(i), std::to_string(i));

  std::vector<int> answers(COUNT);
  int answered = 0, wrong = 0;
  bool paused = false;
  for (int i = 0; i < COUNT; ++i)
    m_loader.Load(path(i), {}, [&, i](kv_Loaded& loaded) {
      const std::string content = loaded.content ? *loaded.content.bytes : "missing";
      // An answer is wrong if it comes during the pause, brings another file's content, or reports
      // ENOENT for a file that exists or fails to do so for a missing one.
      wrong += paused || content != (isMissing(i) ? "missing" : std::to_string(i)) ||
               (loaded.error.id == ENOENT) != isMissing(i);
      ++answers[i];
      ++answered;
      // Thrown after the counting, by requests 0, 1000, 2000, 3000 and 4000. The loader has to
      // survive it and go on with the others.
      if (i % 1000 == 0) throw std::runtime_error("broken callback");
    });
  // No turn has run yet, so Load itself has started the first MAX_LOADER requests and queued the
  // rest.
  EXPECT_EQ(m_loader.readyToLoadCount(), COUNT - kv_LoaderManager::MAX_LOADER);

  ASSERT_TRUE(turnsUntil([&] { return answered > COUNT / 2; }));
  // The flag is set before setPause runs, and cleared before the pause ends further down, so an
  // answer given from within either call is judged correctly.
  qd_EventHelper::setPause(paused = true);
  for (int i = 0; i < 20; ++i) platform::turn(1);
  const int before = answered;
  platform::turn(1);
  EXPECT_EQ(answered, before);
  paused = false;
  qd_EventHelper::setPause(false);

  EXPECT_TRUE(turnsUntil([&] { return answered == COUNT; }));
  // The total alone would hide a request answered twice beside one never answered; counting the
  // ones does not.
  EXPECT_EQ(std::ranges::count(answers, 1), COUNT);
  EXPECT_EQ(wrong, 0);
  EXPECT_EQ(m_loader.readyToLoadCount(), 0);
}

TEST_F(Loader, AnswersLeaveTimeForFrames) {
  platform::writeFile("app-storage:/a", "a");
  int answered = 0, mostInATurn = 0;
  for (int i = 0; i < 30; ++i)
    m_loader.Load("app-storage:/a", {}, [&](kv_Loaded&) {
      // Slow callbacks use up a turn's time. All 30 files may be ready at once, yet the loader
      // must stop after at most two and leave the rest to later turns.
      std::this_thread::sleep_for(std::chrono::milliseconds(2));
      ++answered;
    });
  while (answered < 30) {
    const int before = answered;
    platform::turn(5);
    mostInATurn = std::max(mostInATurn, answered - before);
  }
  EXPECT_LE(mostInATurn, 2);
}

TEST_F(Loader, RequestsOfAPauseStartAtItsEnd) {
  platform::writeFile("app-storage:/a", "a");
  qd_EventHelper::setPause(true);
  int answered = 0;
  for (int i = 0; i < 3; ++i) m_loader.Load("app-storage:/a", {}, [&](kv_Loaded&) { ++answered; });
  platform::turn(0);
  // Not one of the three has left the queue, although a turn has passed; during a pause nothing
  // new is started.
  EXPECT_EQ(m_loader.readyToLoadCount(), 3);
  qd_EventHelper::setPause(false);
  EXPECT_TRUE(turnsUntil([&] { return answered == 3; }));
}

TEST_F(Loader, WebFilesAreDecodedAndAStalledOneHoldsNothingUp) {
  // The server's handler watches this while the test goes on turning, so it is shared between
  // threads and must be atomic. It is declared before the server because the handler refers to it.
  std::atomic<bool> isStalled = true;
  const HttpServer server([&](const HttpServer::Request& request) -> HttpServer::Reply {
    // The comparison is exact, so the address must reach the server with its capitals and query
    // intact.
    if (request.target == "/Table.csv?Key=Ab") return {.body = platform::deflate("a,b\r\nc,d")};
    while (request.target == "/stall" && isStalled) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    return {.status = 404, .body = "Not found"};
  });
  const kv_ContentKind table{kv_ECompressType::DEFLATED, kv_EPatchFileType::CSV};
  std::string log;
  int answered = 0;
  const auto load = [&](const char* target) {
    m_loader.Load(server.address() + target, table, [&](kv_Loaded& loaded) {
      log += loaded.content.csv ? std::to_string(loaded.content.csv->GetRowCount()) + " rows " : "";
      log += loaded.error.id ? "error " + std::to_string(loaded.error.id) + ' ' : "";
      ++answered;
    });
  };
  load("/stall");
  load("/none");
  // An EXPECT, not an ASSERT: returning here would leave isStalled set and the handler waiting.
  EXPECT_TRUE(turnsUntil([&] { return answered == 1; }));
  load("/Table.csv?Key=Ab");
  EXPECT_TRUE(turnsUntil([&] { return answered == 2; }));
  isStalled = false;
  EXPECT_TRUE(turnsUntil([&] { return answered == 3; }));
  // /stall was requested first and is answered last, once it is released. The table is inflated
  // and parsed into two rows in between.
  EXPECT_EQ(log, "error 404 2 rows error 404 ");
}

TEST_F(Loader, DisposedManagerAnswersNobody) {
  int answered = 0;
  for (int i = 0; i < 30; ++i) m_loader.Load("app-storage:/none", {}, [&](kv_Loaded&) { ++answered; });
  m_loader.dispose();
  // Adding 100 tells this answer from the 30 dropped ones: any of those would push the total past
  // exactly 100. The five turns below give stragglers the time to show up.
  kv_LoaderManager::INST().Load("app-storage:/none", {}, [&](kv_Loaded&) { answered += 100; });
  ASSERT_TRUE(turnsUntil([&] { return answered >= 100; }));
  for (int i = 0; i < 5; ++i) platform::turn(1);
  EXPECT_EQ(answered, 100);
}

}  // namespace
