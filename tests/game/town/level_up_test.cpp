#include "player/progress/information_model.h"
#include "protocol/messages/hometown_messages.h"
#include "support/journeys/town_robot.h"
#include "support/player_events.h"

namespace {

using Id = UIFileCID;

TEST(HomeTownLevelUp, TellsOfTheLatestLevelAndThenOfTheHarbourTown) {
  TownRobot robot;
  robot.signIn();
  for (const int level : {2, 3}) robot.server.push("veteran", CPacket_HOMETOWN_LEVELUP_NOTIFY{level});
  const Target description{Id::HomeTownLevelUp, "Desc"};
  robot.until([&] { return robot.text(description) == "The brook runs again, and people come to see it."; });
  robot.wait(500);
  robot.picture("the third level");

  PlayerEvents events;
  events.hear(kv_EventType_Information::TRIGGER);
  robot.back();
  robot.until([&] { return !robot.isOpen(Id::HomeTownLevelUp); });
  EXPECT_EQ(events.take(), "trigger(OpenMetro) ");
}

}  // namespace
