/*
 * Plays movies as steps of a running client and judges them by their pixels and by the events they
 * send. Cinema enters a new step for each path and writes its events into a log, and its stop
 * handler takes the step out of the client again. The tests compare that whole log, so a missing,
 * doubled or misplaced event shows up as a different text.
 */
#include "game/story/movies/step_play_movie.h"
#include "support/robot/robot.h"

namespace {

using Event = kv_EventType_MoviePlayer;

// Enters movies, and writes down what they tell.
struct Cinema final : kv_IBase {
  void play(const std::string& path) {
    log.clear();
    movie = kv_Make<Step_PlayMovie>(path);
    movie->SetMovieLayout(true);
    movie->EventDispatcher().addEventListener<&Cinema::onError>(Event::PLAY_ERROR, this);
    movie->EventDispatcher().addEventListener<&Cinema::onStop>(Event::STOP_MOVIE, this);
    robot.client().Enter(movie);
  }
  void onError() { log += "error "; }
  void onStop() {
    // A second stop for the same movie would read "stop stop ", which the exact comparisons in the
    // tests reject.
    log += "stop ";
    robot.client().Leave(movie.get());
  }

  explicit Cinema(Robot& robot) : robot(robot) {}
  Robot& robot;
  kv_Ref<Step_PlayMovie> movie;
  std::string log;
};

constexpr char SAMPLE[] = "media/movie/PVdemo.flv";
constexpr std::uint32_t BLACK = 0xFF000000;

struct MovieLayer : testing::Test {
  MovieLayer() { robot.start(); }
  std::uint32_t middle() { return robot.picture("movie")->pixel(588, 340); }
  // Counts the black pixels among four points that lie 10 pixels inside the corners, so the result
  // runs from 0 to 4, and 0 means that the picture reaches into all of them.
  int blackCorners() {
    const auto picture = robot.picture("movie");
    const int right = picture->width() - 10, bottom = picture->height() - 10;
    int black = 0;
    for (const auto& [x, y] : {std::pair(10, 10), {right, 10}, {10, bottom}, {right, bottom}})
      black += picture->pixel(x, y) == BLACK;
    return black;
  }
  Robot robot{{.isSeen = true}};
  // Keeps a reference to the robot, so it has to be declared after it: members are destroyed in
  // reverse order.
  const kv_Ref<Cinema> cinema = kv_Make<Cinema>(robot);
};

TEST_F(MovieLayer, PlaysToItsEndAndIsDrawnAgainAfterALostContext) {
  cinema->play(SAMPLE);
  robot.until([&] { return middle() != BLACK; });
  const std::int64_t begin = platform::nowMs();
  EXPECT_EQ(blackCorners(), 0);
  robot.wait(600);
  platform::GpuContext::current()->lose();
  robot.until([&] { return platform::GpuContext::current(); });
  robot.wait(600);
  EXPECT_NE(middle(), BLACK);
  robot.until([&] { return !cinema->log.empty(); });
  // Counted from the first picture that is not black, the end comes after 1750 to 2250 ms, with
  // the lost context and both waits of 600 ms included.
  EXPECT_NEAR(double(platform::nowMs() - begin), 2000, 250);
  robot.wait(300);
  EXPECT_EQ(cinema->log, "stop ");
}

TEST_F(MovieLayer, IsSkippedByATapAndByTheBackKey) {
  const std::function<void()> skips[] = {[&] { robot.tapAt({200, 200}); }, [&] { robot.back(); }};
  for (const auto& skip : skips) {
    cinema->play(SAMPLE);
    robot.until([&] { return middle() != BLACK; });
    skip();
    // The second skip meets a movie that is already ending and must not add another "stop ".
    skip();
    robot.wait(300);
    EXPECT_EQ(cinema->log, "stop ");
  }
  cinema->play(SAMPLE);  // before anything was decoded
  robot.step();
  robot.tapAt({200, 200});
  robot.wait(300);
  EXPECT_EQ(cinema->log, "stop ");
}

TEST_F(MovieLayer, EndsAtOnceWithoutAFileThatCanBePlayed) {
  robot.expect(Trouble::FATAL, "no movie in");
  for (const char* path : {"media/movie/missing.flv", "media/story/brook.png", ""}) {
    cinema->play(path);
    // The error is logged before the stop, so waiting for the stop at the end of the log covers
    // both.
    robot.until([&] { return cinema->log.ends_with("stop "); });
    EXPECT_EQ(cinema->log, "error stop ") << path;
  }
}

}  // namespace
