/*
 * Pushes level-up notices for the home town and checks the window they open: its text, what
 * closing it sets off, and how a long text scrolls. The robot signs in first, so that the notices
 * reach a running client.
 */
#include "data/enums/screen_ids.h"
#include "player/progress/information_model.h"
#include "protocol/messages/hometown_messages.h"
#include "support/journeys/town_robot.h"
#include "support/player_events.h"
#include "ui/text/text_label.h"

namespace {

using Id = UIFileCID;

TEST(HomeTownLevelUp, TellsOfTheLatestLevelAndThenOfTheHarbourTown) {
  TownRobot robot;
  robot.signIn();
  // Both notices come in quick succession, and the text waited for belongs to the later one.
  for (const int level : {2, 3}) robot.server.push("veteran", CPacket_HOMETOWN_LEVELUP_NOTIFY{level});
  const Target description{Id::HomeTownLevelUp, "Desc"};
  robot.until([&] { return robot.text(description) == "The brook runs again, and people come to see it."; });
  robot.wait(500);
  robot.picture("the third level");

  PlayerEvents events;
  // Listening starts before the window closes, since the trigger is expected from closing it.
  events.hear(kv_EventType_Information::TRIGGER);
  robot.back();
  robot.until([&] { return !robot.isOpen(Id::HomeTownLevelUp); });
  EXPECT_EQ(events.take(), "trigger(OpenMetro) ");
}

TEST(HomeTownLevelUp, ALongTextCanBeDraggedToItsEnd) {
  TownRobot robot;
  robot.expect(Trouble::LABEL, "Desc");
  robot.signIn();
  robot.server.push("veteran", CPacket_HOMETOWN_LEVELUP_NOTIFY{2});
  const Target description{Id::HomeTownLevelUp, "Desc"};
  robot.until([&] { return robot.sees(description); });
  auto& label = dynamic_cast<kv_TextLabel&>(robot.control(description));
  label.setText("one\ntwo\nthree\nfour\nfive");
  const auto firstLine = [&] { return label.Field().scrollV(); };
  robot.wait(500);
  robot.picture("begins");
  EXPECT_EQ(firstLine(), 1);
  robot.drag(description, {0, 40});
  robot.picture("ends");
  // Lines count from 1 and three fit, so of five lines the third is the last that can stand on
  // top.
  EXPECT_EQ(firstLine(), 3);
  robot.drag(description, {0, -40});
  EXPECT_EQ(firstLine(), 1);
}

}  // namespace
