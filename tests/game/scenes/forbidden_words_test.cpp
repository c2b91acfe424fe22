/*
 * Starts a client to get its list of forbidden words, looks texts up in it, masks the hits and
 * checks that ending the client takes the list away again.
 */
#include "game/scenes/forbidden_words.h"

#include "support/robot/robot.h"

namespace {

TEST(ForbiddenWords, AreThoseOfTheGamesList) {
  Robot robot({.width = 320, .height = 200});
  robot.start();
  ASSERT_TRUE(EtcHelper::FilterChat("You GROBBLE!"));
  EXPECT_EQ(*EtcHelper::FilterChat("You GROBBLE!"), "ｇｒｏｂｂｌｅ");
  EXPECT_FALSE(EtcHelper::FilterChat("You marble!"));
  EXPECT_EQ(EtcHelper::ConvChat("You grobble, grobble!"), "You  [ gr*** ] ,  [ gr*** ] !");
  EXPECT_TRUE(EtcHelper::useSlang());
  robot.end();
  EXPECT_FALSE(EtcHelper::useSlang()) << "the next client knows of it";
}

}  // namespace
