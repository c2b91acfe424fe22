#include "player/progress/information_model.h"
#include "protocol/messages/hometown_messages.h"
#include "support/player_events.h"
#include "support/town_robot.h"
#include "ui/text/text_label.h"

namespace {

using Id = UIFileCID;

TEST(HomeTownLevelUp, TellsOfTheLatestLevelAndScrollsALineForEachMove) {
  TownRobot robot;
  robot.signIn();
  for (const int level : {2, 3}) robot.server.push("veteran", CPacket_HOMETOWN_LEVELUP_NOTIFY{level});
  const Target description{Id::HomeTownLevelUp, "Desc"};
  robot.until([&] { return robot.text(description) == "The brook runs again, and people come to see it."; });
  robot.wait(500);
  robot.picture("the third level");

  auto& label = dynamic_cast<kv_TextLabel&>(robot.control(description));
  label.setText("One.\nTwo.\nThree.\nFour.\nFive.\nSix.\nSeven.\nEight.");
  robot.wait(100);
  const auto line = [&] { return label.Field().scrollV(); };
  ASSERT_EQ(line(), 1);
  const kv_Point from = robot.press(description);
  robot.moveTo({from.x, from.y + 1});
  EXPECT_EQ(line(), 2);
  robot.moveTo({from.x, from.y + 40});
  EXPECT_EQ(line(), 3) << "however far it goes";
  robot.picture("scrolled");
  robot.moveTo({from.x, from.y + 30});
  EXPECT_EQ(line(), 2);
  robot.release();
  robot.moveTo({from.x, from.y + 50});
  EXPECT_EQ(line(), 2);

  PlayerEvents events;
  events.hear(kv_EventType_Information::TRIGGER);
  robot.back();
  robot.until([&] { return !robot.isOpen(Id::HomeTownLevelUp); });
  EXPECT_EQ(events.take(), "trigger(OpenMetro) ");
}

}  // namespace
