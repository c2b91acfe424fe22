/*
 * Forges figure sources and reads the models and animations back, first for the sample's figures
 * and then for tiny sources whose numbers can be followed by hand. A model names its animations by
 * key in its links, so a test reads the model first and passes those keys to read() again. Faulty
 * sources are expected to throw, and the message is searched for the fault.
 */
#include <gtest/gtest.h>

#include <set>

#include "files/content.h"
#include "forge/format.h"
#include "fresh_folder.h"
#include "model/mesh_ani_file.h"
#include "model/model_file.h"
#include "platform/files.h"

namespace {

class ForgedFigures : public testing::Test {
 protected:
  // Picks the input by the key: one ending in .xml is parsed into content.xml, another goes in as
  // bytes, so both forms of a model can pass through the same checks. A missing file counts as
  // empty, and the result of File::read then decides. After a failure the test goes on with
  // whatever was read.
  template <class File>
  File read(const std::string& key) const {
    std::string message;
    std::string bytes = platform::readFile(folder.path() + "/" + key).value_or("");
    kv_Content content;
    if (key.ends_with(".xml")) content.xml = kv_ParseXml(std::move(bytes), message);
    else content.bytes = std::make_shared<std::string>(std::move(bytes));
    File file;
    EXPECT_EQ(file.read(content), 0) << key;
    return file;
  }
  FreshFolder folder;
};

TEST_F(ForgedFigures, OfTheSampleDoWhatBattlesNeed) {
  // The target repeats the path media/model, because the links in the models are read relative to
  // the folder itself.
  forgeFolder("sample/asset/media/model", folder.path() + "/media/model");
  for (const std::string name : {"man", "woman", "wolf", "bog_sprite", "ashwing"})
    for (const std::string end : {".bin", ".bin.xml"}) {
      const auto model = read<kv_ModelFile>("media/model/" + name + end);
      std::set<std::string> actions;
      for (const auto& action : model.actions) {
        actions.insert(kv_FsmType::AnimationTypeToString(action.key));
        EXPECT_EQ(action.links.size(), 4u);  // one for each facing
        for (const auto& link : action.links) {
          const auto animation = read<kv_MeshAniFile>(link.animation);
          EXPECT_GT(animation.frames.at(0).poses.size(), 8u) << link.animation;
          for (const auto& block : action.blocks) EXPECT_LE(block.m_endMS, animation.total) << link.animation;
        }
      }
      for (const char* needed : {"IDLE_000", "MOVE_000", "ATTACK_000", "DAMAGE_000", "SKILL_CASTING_000",
                                 "SKILL_LAUNCH_000", "ABNORMAL_255", "DIE_000", "SNAPSHOT_000"})
        EXPECT_TRUE(actions.contains(needed)) << name << ' ' << needed;
    }
}

TEST_F(ForgedFigures, StandOnTheGroundAndHaveNoFaceBehind) {
  platform::writeFile(folder.path() + "/source/a.figures.xml",
                      "<figures><part name='spot'><ellipse at='0,0' size='2,2' line='none' fill='#FF0000'/></part>"
                      "<figure name='doll'><rig><bone name='leg' at='0,-10' show='spot' sole='-2,2,10'/>"
                      "<bone name='face' on='leg' depth='1'/><view name='back'><bone name='face' hidden='true'/></view>"
                      "<action id='IDLE' ms='100'><key at='0' leg='0,0,5' face='0 spot'/><key at='50' leg='0'/>"
                      "<key at='0' view='back' leg='0,0,-7,1,1,50'/></action></rig></figure></figures>");
  forgeFolder(folder.path() + "/source", folder.path());
  // Up is negative. The leg's joint is at -10 and its sole 10 below, so it stands at 0. The key
  // pushes it down by 5, and pose 0 is lifted to -5 to keep the sole on the ground.
  const auto front = read<kv_MeshAniFile>("doll/IDLE_front.ani").frames.at(0).poses;
  const auto back = read<kv_MeshAniFile>("doll/IDLE_back.ani").frames.at(0).poses;
  EXPECT_EQ(front.at(0).at.ty, -5);
  EXPECT_GE(front.at(2).cell, 0);
  EXPECT_EQ(back.at(0).at.ty, 0);  // it jumps
  // Moved up by 7 in the back view, the leg is not pulled down to the ground again.
  EXPECT_LT(back.at(1).at.ty, front.at(1).at.ty);
  // A hidden picture has the cell -1.
  EXPECT_EQ(back.at(2).cell, -1);
  // The face's own depth of 1 is added to the 50 that the key gives the leg it hangs on.
  EXPECT_EQ(back.at(2).depth, 51);
}

TEST_F(ForgedFigures, APropSwaysOverItsFoot) {
  platform::writeFile(folder.path() + "/source/a.figures.xml",
                      "<figures><prop name='tree' sway='5'>"
                      "<ellipse at='0,-50' size='20,50' line='none' fill='#00FF00'/></prop></figures>");
  forgeFolder(folder.path() + "/source", folder.path() + "/media");
  const auto model = read<kv_ModelFile>("media/tree.bin");
  // An ellipse's size is its half axes: centred at -50 with 20,50 it reaches from -100 to 0 and is
  // 40 wide.
  EXPECT_NEAR(model.pickBox.y, -100, 1);
  EXPECT_NEAR(model.pickBox.width, 40, 2);
  double farthest = 0;
  for (const auto& frame : read<kv_MeshAniFile>(model.actions.at(0).links.at(0).animation).frames) {
    const kv_MeshPose& pose = frame.poses.at(0);
    // The right end of the foot stays at x 20 in each frame, so the sway does not shift the tree
    // along the ground.
    EXPECT_EQ(pose.at.transform({40, 0}), (kv_Point{20, 0}));
    // The corner above it, at the top of the picture. At rest it is at 20; a lean of 5 degrees
    // over a height of 100 takes it about 8.7 further, which is just over the limit of 28 below.
    farthest = std::max(farthest, pose.at.transform({40, -pose.pivot.y}).x);
  }
  EXPECT_GT(farthest, 28);
  // The view box has to hold the widest lean, not just the tree at rest.
  EXPECT_LE(farthest, model.viewBox.right());
}

TEST_F(ForgedFigures, SayWhatIsWrong) {
  const std::pair<const char*, const char*> cases[] = {
      {"<figure name='a'><rig><bone name='b' show='c'/><action id='IDLE' ms='1'/></rig></figure>", "no such part: c"},
      {"<figure name='a'><rig><action id='SLEEP' ms='1'/></rig></figure>", "no such action: SLEEP"},
      {"<figure name='a'><rig><bone name='b' length='1'/><action id='IDLE' ms='1'/></rig></figure>",
       "a bone has no length"},
      {"<figure name='a'><rig><bone name='b' on='b' sole='0,1,2'/><action id='IDLE' ms='1'/></rig></figure>",
       "b hangs on no bone before it: b"},
      {"<figure name='a'><rig><action id='IDLE'/></rig></figure>", "IDLE lasts no time"},
      {"<figure name='a'><rig><action id='IDLE' ms='1'><roar/></action></rig></figure>",
       "IDLE: an action has no <roar>"},
      {"<figure name='a'><rig><action id='IDLE' ms='1'><leap block='1'/></action></rig></figure>", "no block 1"},
      {"<figure name='a'><rig><action id='IDLE' ms='1'><lunge out='0 1'/></action></rig></figure>",
       "back needs a begin"},
      {"<clothes name='a'><wear slot='b'><part><ellipse at='0,0' size='1,1' line='none' "
       "fill='red'/></part></wear></clothes>",
       "no such colour: red"},
      {"<clothes name='a'><wear slot='b'><part><ellipse at='0'/></part></wear></clothes>", "needs 2 numbers"},
      {"<clothes name='a'><wear slot='b'><part><glyph of='g' at='0,0' size='20' line='none'/></part></wear></clothes>",
       "no such glyph: g"},
      {"<prop name='a'><ellipse at='0,0' size='9,520' line='none' fill='#000000'/></prop>", "begin another source"},
      {"<clothes name='a'><use name='b'/></clothes>", "no such clothes before: b"},
      {"<clothes", "Error"},
  };
  // Each case overwrites the same source, so no fault of an earlier one is left. The last case
  // leaves its tag open and so reaches the error of the XML parser.
  for (const auto& [source, message] : cases) {
    platform::writeFile(folder.path() + "/source/a.figures.xml", "<figures>" + std::string(source) + "</figures>");
    try {
      forgeFolder(folder.path() + "/source", folder.path() + "/target");
      ADD_FAILURE() << message;
    } catch (const std::runtime_error& error) {
      EXPECT_NE(std::string(error.what()).find(message), std::string::npos) << error.what();
    }
  }
}

}  // namespace
