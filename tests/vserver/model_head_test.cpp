/*
 * Loads an actor's size and action times from the head of a model file, in binary or XML, and
 * shows that the actions behind it are left unread. Damaged copies of one small model stand for
 * the cases.
 */
#include "vserver/entities/model_head.h"

#include <gtest/gtest.h>

#include "model/model_file.h"
#include "support/fights/battle_stage.h"

namespace {

TEST(ModelHead, GivesAnActorItsSizeAndTimesWithoutReadingTheActions) {
  BattleStage stage;
  stage.beginArena();
  kv_ModelFile file;
  file.radius = 32;
  file.viewBox = {1, 2, 3, 4};
  file.times = {{ModelStateType::Attack, 7, 640}};
  std::string bytes = file.toBinary(), xml = file.toXml();
  // The model has no actions, so this count ends the file. Made huge, it would trip a reader that
  // went on to the actions.
  bytes.replace(bytes.size() - 4, 4, "\xff\xff\xff\x7f");  // the count of its actions
  xml.replace(xml.find("<collision"), 10, "<elsewhere");
  stage.writeFile("whole.bin", bytes);
  stage.writeFile("other.bin", "XXXX" + bytes.substr(4));
  stage.writeFile("bare.xml", xml);

  vs_User& actor = stage.player();
  actor.setCollisionRadius(5);
  EXPECT_FALSE(actor.Load("other.bin", kv_EModelTimeCategory::E_NORMAL));
  EXPECT_FALSE(actor.Load("missing.bin", kv_EModelTimeCategory::E_NORMAL));
  EXPECT_TRUE(actor.Load("bare.xml", kv_EModelTimeCategory::E_DRAGON));
  // A file without a collision entry still loads and leaves the radius as it was.
  EXPECT_EQ(actor.CollisionRadius(), 5u);
  EXPECT_TRUE(actor.ModelTimeContainer().GetTimeData(kv_EModelTimeCategory::E_DRAGON, ModelStateType::Attack, 7));

  EXPECT_TRUE(actor.Load("whole.bin", kv_EModelTimeCategory::E_NORMAL));
  EXPECT_EQ(std::pair(actor.CollisionRadius(), actor.AvoidRadius()), std::pair(32u, 19u));
  EXPECT_EQ(actor.ViewAABB(), file.viewBox);

  stage.writeFile("whole.bin", "");
  EXPECT_TRUE(vs_ModelHead::of("whole.bin")) << "it is read once";
}

}  // namespace
