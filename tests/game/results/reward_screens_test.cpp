/*
 * Checks the two screens that tell what a mission gives: the preview and the explanation of its
 * time attack. The tests open a screen for a named mission and read its labels, icons and list,
 * partly after changing table rows to get missions with poor or unknown rewards. limits() packs
 * the three time grades into one line of text, so that a single comparison shows what is left over
 * from the mission before.
 */
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/items/reward_tables.h"
#include "data/tables/world/mission_tables.h"
#include "game/fillers/items/item_icon.h"
#include "game/results/time_attack_explanation.h"
#include "game/worldmap/reward_preview_screen.h"
#include "support/changed_row.h"
#include "support/journeys/online_robot.h"
#include "support/robot/list_hand.h"
#include "support/robot/middle.h"
#include "ui/lists/list_control.h"
#include "ui/ui_mgr.h"

namespace {

constexpr auto PREVIEW = UIFileCID::RewardPreview;
int missionNamed(const char* name) { return MissionCID::names().value(name); }
const kv_MissionRewardExInfoType* rewardsOf(const char* name) {
  return kv_DataFactory::MissionRewardExInfo().Get(MissionRewardCID::names().value(name));
}

struct RewardScreens : testing::Test {
  // Called again, it gives the preview another mission; a test that does so also checks that
  // nothing of the former one stays.
  void show(const char* mission) {
    kv_UIMgr::INST->ckey_active<MissionReward_PreviewUI>(
        PREVIEW, &robot.client(),
        [&](MissionReward_PreviewUI& preview) { preview.SetMissionReward(missionNamed(mission)); });
    robot.wait(300);
  }
  // Each with the size of its prize.
  std::string limits() {
    std::string all;
    for (const std::string grade : {"1", "2", "3"}) {
      const int prize =
          dynamic_cast<const kv_ItemIcon&>(robot.control({PREVIEW, "itemicon_timeatk_rwd0" + grade})).stack;
      // A grade reads "04:00x1" with a limit and one prize, "04:00!" with a limit but the label
      // for no prize, and "-" if the mission has no reward at all.
      all += robot.text(PREVIEW, "label_timeatk_limit0" + grade) + (prize > 0 ? "x" + std::to_string(prize) : "") +
             (robot.sees(PREVIEW, "label_timeatk_empty0" + grade) ? "! " : " ");
    }
    return all;
  }
  std::size_t rows() {
    // The rows are counted in the data behind the list, so those outside the visible part count
    // too.
    return std::size_t(ListHand(robot, {PREVIEW, "list_normal_reward"}).control().DataProvider().length());
  }

  OnlineRobot robot;
};

TEST_F(RewardScreens, ThePreviewShowsWhatAMissionGivesAndATapTellsMore) {
  show("forest_01");
  robot.picture("forest");
  EXPECT_EQ(rows(), 7u);
  EXPECT_EQ(limits(), "04:00x1 02:30x2 01:30x3 ");
  EXPECT_TRUE(robot.sees(PREVIEW, "label_special_empty"));
  robot.tap(PREVIEW, "itemicon_timeatk_rwd01");
  robot.until([&] { return robot.sees("Whetstone"); });
  robot.picture("whetstone");
  robot.back();
  // The item's popup must be gone before the next mission is shown, or its text would spoil the
  // later check for "Whetstone".
  robot.until([&] { return !robot.sees("Whetstone"); });

  // Without a time attack, and then without any reward: nothing of the first is left.
  show("dragon_01");
  robot.picture("dragon");
  EXPECT_EQ(rows(), 6u);
  EXPECT_EQ(limits(), "00:00! 00:00! 00:00! ");
  EXPECT_FALSE(robot.sees(PREVIEW, "label_special_empty"));
  // The tap goes to the place where the icon with the whetstone was. It must not open the item of
  // the mission shown before.
  robot.tapAt(middleOf(robot, {PREVIEW, "itemicon_timeatk_rwd01"}));
  robot.wait(300);
  EXPECT_FALSE(robot.sees("Whetstone"));
  const ChangedRow poor(kv_DataFactory::MissionEx().Get(MissionCID::names().value("bridge_at_dusk")));
  // With the id 0 the mission points to no reward row, which is a different case from a row whose
  // rewards are empty.
  poor->m_cidMissionRewardCID = 0;
  show("bridge_at_dusk");
  EXPECT_EQ(rows(), 0u);
  EXPECT_EQ(limits(), "- - - ");

  robot.tap(PREVIEW, "btn_confirm");
  robot.until([&] { return !robot.isOpen(PREVIEW); });
}

TEST_F(RewardScreens, RewardsThatNoTableHasAreLeftOut) {
  const ChangedRow row(rewardsOf("forest_01"));
  // One time reward is left, with an id that leads nowhere, and the other two grades have none.
  // The limits are still shown, as they do not depend on the prizes, and all three grades count as
  // empty.
  row->m_vecTimeAtkReward.resize(1);
  row->m_vecTimeAtkReward.front().m_RewardCID = "nobody knows";
  // Emptied first, so that the unknown id is all that the special reward holds.
  row->m_SpecialReward = {};
  row->m_SpecialReward.m_RewardCID = "nor this";
  show("forest_01");
  EXPECT_EQ(limits(), "04:00! 02:30! 01:30! ");
}

TEST_F(RewardScreens, TheExplanationClosesByItsPage) {
  // The layer is created from its path here, so the test addresses its controls through the layer
  // itself and not through a screen id.
  const auto layer = kv_UIMgr::INST->CreateUI_Immediately("media/ui/bin/popup/timeatk_pop.ui.xml",
                                                          makeScreen<MissionTimeAttackExplan>, UILayerGroup::TOP);
  kv_UIMgr::INST->Active(layer->GetID());
  dynamic_cast<MissionTimeAttackExplan&>(*layer).SetMissionReward(missionNamed("forest_01"));
  robot.wait(300);
  robot.picture("explanation");
  EXPECT_EQ(robot.text({*layer, "label_timeatk_limit03"}), "01:30");
  robot.tap({*layer, "btn_confirm"});  // the page is not there
  robot.wait(300);
  // The button alone does not close the layer; that is left to the page that would have opened it.
  EXPECT_TRUE(layer->IsActivated());
}

}  // namespace
