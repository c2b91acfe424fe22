/*
 * Sets the dragon to a tier, level and experience, runs a filler on the dragon panel and reads the
 * labels, arrows and bars. The panel stays open for the whole of a test, so later fills also show
 * whether a filler clears what an earlier one wrote. Several tests depend on that order, and
 * values needed later are read before the next fill replaces them.
 */
#include "game/fillers/characters/dragon_tier_fillers.h"

#include "data/constants/const_vars.h"
#include "player/status_model.h"
#include "protocol/messages/dragon_messages.h"
#include "support/stages/item_stage.h"
#include "ui/controls/image_material.h"

namespace {

using namespace qd_UIDataSettingHelper;

struct DragonTierFillers : testing::Test {
  static void become(int tier, int level, int exp) {
    kv_UserDB::UserStatusModel().UpdateDragonLevelUp({.m_sTier = tier, .m_sLevel = level, .m_nExp = exp});
  }
  std::string text(const char* id) const { return screen.FindCustomId_Safety<kv_TextLabel>(id).text(); }
  bool shows(const char* id) const { return screen.FindCustomId_Safety(id).visible(); }
  // A bar has two halves, each with a width from 0 to 1, and their mean is the whole: a full left
  // half and a right one at 0.5 make 0.75.
  double filled(const std::string& bar) const {
    const auto width = [&](const char* half) {
      const auto& part = screen.FindCustomId_Safety<kv_ImageMaterial>(bar + half).rates();
      return part.u1 - part.u0;
    };
    return (width("_left") + width("_right")) / 2;
  }

  ItemStage stage;
  kv_CoreLayerUI& screen = stage.open("dragon_panel");
};

TEST_F(DragonTierFillers, FeedingShowsTheLevelThatItLeadsTo) {
  // Level 5 starts at a total of 1600, so adding 10000 gives 11600, which is 2000 into level 11,
  // or 0.8 of its 2500. Once a level is gained the bar for the present is empty. At the last level
  // the expected bar is full however much is left over.
  const struct {
    int level, exp, added;
    const char *exps, *result;
    double now, expected;
  } cases[] = {
      {6, 450, 0, "450/900", "", 0.5, 0.5},
      {6, 450, 225, "450/900", "", 0.5, 0.75},
      {5, 0, 10000, "2000/2500", "Dragon Lv11", 0, 0.8},  // level 11 goes from 9600 to 12100
      {18, 0, 99999, "86439/7900", "Dragon Lv20 MAX", 0, 1},
      {20, 70, 0, "51300/51300", "", 1, 0.009},
      {6, 1000, 0, "100/1140", "Dragon Lv7", 0, 0.088},  // more than the level needs
  };
  for (const auto& [level, exp, added, exps, result, now, expected] : cases) {
    SCOPED_TRACE(added);
    become(1, level, exp);
    SetDragonExpInfo(&screen, added);
    SetPromoteExpectInfo(&screen, added);
    EXPECT_EQ(text("label_exp"), exps);
    EXPECT_EQ(text("label_result_level"), result);
    EXPECT_EQ(shows("img_levelup_mark"), *result != 0);
    EXPECT_NEAR(filled("img_exp"), now, 0.001);
    EXPECT_NEAR(filled("img_exp_expect"), expected, 0.001);
  }
}

TEST_F(DragonTierFillers, ALevelWithoutARowHasOnlyItsName) {
  int& levels = kv_ConstVars::DRAGONFARM_PROMOTE_MAX_LEVEL_PER_TIER;
  // The higher limit allows level 41, for which there is no row. The bar is then full and the mark
  // for a new level stays hidden.
  const int before = std::exchange(levels, 30);  // the table ends at level 40
  become(2, 40, 100);
  SetDragonExpInfo(&screen, 99999);
  SetPromoteExpectInfo(&screen, 99999);
  EXPECT_EQ(text("label_exp") + ' ' + text("label_result_level"), "100/31500 Dragon Lv41");
  EXPECT_FALSE(shows("img_levelup_mark"));
  EXPECT_NEAR(filled("img_exp_expect"), 1, 0.001);
  // The limit is shared by the whole program and must be put back. The checks above are EXPECT,
  // which go on after a failure; an ASSERT would return early and leave 30 for other tests.
  levels = before;
}

TEST_F(DragonTierFillers, CompareTheDragonWithItselfAtAnotherLevel) {
  become(1, 10, 0);
  SetPromoteComparisonInfo(&screen, 10, 12);
  EXPECT_EQ(text("label_promote_before_base_level") + text("label_promote_after_base_level"), "Lv10Lv12");
  EXPECT_TRUE(shows("img_hp_up") && shows("label_hp_compare"));
  EXPECT_EQ(text("label_crtd_compare").substr(0, 2), "(+");
  // A target below the present level is raised to it, so both labels read Lv12 and the arrows and
  // differences of the first comparison must go.
  SetPromoteComparisonInfo(&screen, 12, 10);
  EXPECT_EQ(text("label_promote_before_base_level") + text("label_promote_after_base_level"), "Lv12Lv12");
  EXPECT_FALSE(shows("img_hp_up") || shows("img_hp_down") || shows("label_hp_compare"));
}

TEST_F(DragonTierFillers, TheTierPanelHasTheImageOfTheFormAtOnePlaceInAllLayouts) {
  become(1, 20, 0);
  // Read before any fill, as the place in the layout. The first state moves the image 50 to the
  // left and the second must bring it back, so shifts must not add up.
  const int place = screen.Get_UIControl_pos_x("zero_dragon");
  for (const auto& [state, x] : {std::pair{int(DRAGON_TIER_UP), place - 50}, {int(DRAGON_TIER_MAX), place}}) {
    SetDragonTierUpGroupInfo(&screen, state);
    EXPECT_EQ(screen.Get_UIControl_pos_x("zero_dragon"), x);
  }
  EXPECT_TRUE(shows("zero_dragon") && !shows("fire_dragon"));
  EXPECT_EQ(text("label_grouptier_exp") + text("label_grouptier_level"), "MAX/51300Dragon Lv20 MAX");

  const int message = screen.Get_UIControl_pos_x("label_tierup_guide_centermessage");
  // The shifted position comes first, so the centred one also proves that the message returns to
  // where it was.
  for (const bool isCentred : {false, true}) {
    SetDragonTierUpCenterLabelPostion(&screen, isCentred);
    EXPECT_EQ(screen.Get_UIControl_pos_x("label_tierup_guide_centermessage"), isCentred ? message : message - 80);
  }
}

TEST_F(DragonTierFillers, TheDetailsTellWhatTheNextFormWillBe) {
  const auto hp = [&](const char* id) { return std::stoi(text(id)); };
  const auto show = [&](int tier, int level) {
    become(tier, level, 0);
    SetDragonTierUpDetailInfo(&screen);
    return hp("label_hp_before");
  };
  // The order matters: the panel is left at level 20, which the names and values read below belong
  // to.
  const int young = show(1, 1), grown = show(1, 20);
  // 19 levels lie between 1 and 20, each worth 40 HP, so the difference is 760.
  EXPECT_EQ(grown - young, 19 * 40);
  EXPECT_EQ(text("prev_dragon_name") + ", " + text("after_dragon_name"), "Brookwyrm, Great Brookwyrm");
  SetDragonTierUpStatGroupVisible(&screen);
  EXPECT_EQ(hp("dragontierup_label_hp"), grown);
  // The range of the next form, from its level 20 to its level 40. Both ends are kept here because
  // the next fill overwrites the labels.
  const int first = hp("label_hp_after_left"), last = hp("label_hp_after_right");
  EXPECT_EQ(show(2, 20), first);
  EXPECT_EQ(show(2, 40), last);  // there is no form after it
  // In the last form the value for afterwards is the present one, and both names are the same.
  EXPECT_EQ(hp("label_hp_after_left"), last);
  EXPECT_EQ(text("prev_dragon_name") + ", " + text("after_dragon_name"), "Great Brookwyrm, Great Brookwyrm");
}

}  // namespace
