#include "app/screen_tour/screen_tour.h"

#include <cstdio>

#include "app/features.h"
#include "support/robot/sight.h"

// Every screen of the game opens where it belongs, shows and closes. Contact sheets of all lie among its pictures. In
// the environment, TOUR=city visits only that part, TOUR_WINDOW=1344x576 gives another window, and with TOUR_LOSE=1 the
// GPU context is lost at each screen, which must come back as it was:
//   TOUR=stores TOUR_WINDOW=1024x768 ./test app -R ScreenTour

namespace {

RigOptions window() {
  RigOptions options{.isSeen = true};
  if (const char* const size = std::getenv("TOUR_WINDOW"))
    EXPECT_EQ(std::sscanf(size, "%dx%d", &options.width, &options.height), 2);
  return options;
}

TEST(ScreenTour, EveryScreenOpensWhereItBelongsAndCloses) {
  const char* const chosen = std::getenv("TOUR");
  ScreenTour tour(window());
  tour.losesContext = std::getenv("TOUR_LOSE");
  tour.arrive();
  for (const auto& [name, play] : ScreenTour::parts())
    if (!chosen || std::string_view(chosen).find(name) != std::string_view::npos) (tour.*play)();
  tour.saveSheets();
  if (!chosen)
    for (const ScreenDef& row : gameScreens()) EXPECT_TRUE(tour.hasSeen(row.id)) << sight::nameOf(row.id);
}

}  // namespace
