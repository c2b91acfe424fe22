/*
 * Tests the list from which a fellow is picked, with its sort orders, badges, selection and info
 * panel, and the variant that compares a replacement with the present fellow. Test classes derive
 * from the real pickers and record what they report through Picked and Confirmed. The fixture
 * fills the fellow model with five known fellows, so that each order can be written as a short
 * text: the uids in their rows, "*" for the selected one, "f" for the formation and "p" for the
 * partner.
 */
#include "game/party/fellow_picker.h"

#include "game/party/character_info.h"
#include "player/fellows/fellow_model.h"
#include "support/journeys/picker_rows.h"
#include "support/robot/list_hand.h"
#include "support/robot/middle.h"
#include "support/stages/item_stage.h"
#include "ui/controls/image_material.h"
#include "ui/lists/list_control.h"

namespace {

using Picker = Party_FellowSelect_UI;
using Rules = Picker::Rules;

// The screen is created without arguments for its constructor, so the rules wait here. The
// constructor takes them out and leaves the defaults, which keeps them from reaching a later
// picker.
Rules nextRules;  // of the picker that is made next

struct TestPicker : Picker {
  TestPicker() : Picker(std::exchange(nextRules, {})) {}
  void InitializedCall() override { Picker::InitializedCall(), m_info.InitializedCall(); }
  // Also hands the fellow to the info panel, which would otherwise not follow the selection.
  void Picked(const CFellowData& fellow) override {
    log += std::to_string(fellow.m_FellowUID) + ' ';
    m_info.ChangeFellowSelection(&fellow);
  }
  void Confirmed(const CFellowData* fellow) override { log += fellow ? "confirmed " : "nobody "; }
  std::string log;
  CharacterInfo_UIProc m_info{*this};
};

struct FellowPicker : testing::Test {
  FellowPicker() {
    // The model is shared by the whole program and may still hold fellows from elsewhere.
    kv_UserDB::FellowModel().clearStorage();
    // Numbers 3 and 4 differ in nothing but the uid, which shows how ties are broken: the higher
    // uid comes first in every order.
    add(1, "odile", "minstrel", 2, 1);
    add(2, "tamsin", "archer", 9, 2);
    add(3, "bram", "wrestler", 5, 5);
    add(4, "bram", "wrestler", 5, 5);
    add(5, "odile", "", 7, 3);  // of a class without a row
  }
  static void add(std::uint32_t uid, std::string_view kind, std::string_view itsClass, int level, int classLevel) {
    CFellowData fellow;
    fellow.m_FellowUID = uid;
    fellow.m_FellowCID = fellow.m_FellowOriginCID = FellowCID::names().value(kind);
    // Class 0 stands for having none.
    fellow.m_ClassCID = itsClass.empty() ? 0 : ClassCID::names().value(itsClass);
    fellow.m_sLevel = short(level), fellow.m_sClassLevel = short(classLevel);
    kv_UserDB::FellowModel().AddFellowData(fellow);
  }

  TestPicker& open(Rules rules = {}) {
    // Has to be set before the creation, during which the constructor reads it.
    nextRules = std::move(rules);
    screen =
        kv_UIMgr::INST->CreateUI_Immediately<TestPicker>("media/ui/bin/test/fellow_picker.ui.xml", UILayerGroup::TOP);
    kv_UIMgr::INST->Active(screen->GetID());
    robot.wait(200);
    return *screen;
  }
  ListHand list() { return {robot, {*screen, "list_fellow"}}; }
  // Finds the row by uid, because its position depends on the current order.
  void tap(std::uint32_t uid) {
    const int row = pickerRowOf(list().control(), uid);
    ASSERT_GE(row, 0) << uid << " is not listed";
    list().tap(row), robot.wait(100);
  }
  std::string rows() { return pickerRows(list().control()); }
  // The margins on both sides must match to within 1. On a page 100 wide, visible marks at 31 and
  // 51 pass, as 31 + 51 + 18 is 100.
  static void expectMarksInTheMiddle(const kv_CoreControl& page) {
    std::vector<int> places;
    for (const auto& mark : page.Children())
      if (dynamic_cast<kv_ImageMaterial*>(mark.get()) && mark->visible()) places.push_back(mark->local_x());
    // The smallest and largest of an empty range are undefined, so the test stops here if no mark
    // is visible.
    ASSERT_FALSE(places.empty());
    const auto [first, last] = std::ranges::minmax(places);
    EXPECT_NEAR(first + last + 18, page.width(), 1);
  }

  ItemStage robot;
  kv_Ref<TestPicker> screen;
};

TEST_F(FellowPicker, TheSortButtonNamesTheOrderThatAllPickersShare) {
  open();
  // The selection stays on 5 while the rows move. By level the five have 9, 7, 5, 5 and 2, which
  // gives 2 5 4 3 1; by rank it is their class level that counts. The one without a class comes
  // last by class and by element.
  const std::pair<const char*, const char*> orders[] = {{"By stars", "5* 1 2 4 3"},
                                                        {"By level", "2 5* 4 3 1"},
                                                        {"By class", "2 1 4 3 5*"},
                                                        {"By element", "1 4 3 2 5*"},
                                                        {"By rank", "4 3 5* 2 1"}};
  for (const auto& [name, order] : orders) {
    EXPECT_EQ(robot.text({*screen, "btn_sort"}), name);
    EXPECT_EQ(rows(), order) << name;
    robot.tapAt(middleOf(robot, {*screen, "btn_sort"}));  // each of many quick taps is a step
    robot.wait(100);
  }
  // The step after the last order leads back to the first.
  EXPECT_EQ(rows(), orders[0].second);
  robot.tap({*screen, "btn_sort"});
  screen->close();
  // This is a new picker, yet it opens by level, the order the other one was left in. It selects
  // its first row by itself and reports it, hence "2 " in the log.
  open();
  EXPECT_EQ(rows(), "2* 5 4 3 1");
  EXPECT_EQ(screen->log, "2 ");
  robot.picture("by_level");
}

TEST_F(FellowPicker, ItSelectsWhatIsTappedAndForgetsWhoIsGone) {
  kv_FellowModel& fellows = kv_UserDB::FellowModel();
  // Puts 2 into the formation and makes 1 the partner, for one badge of each kind.
  fellows.FormationInfos()[1] = {{.m_FellowUID = 2, .m_sNumber = 1, .m_sSlot = 1}};
  fellows.DispatchEventNow(kv_EventType_Fellow::SET_MULTI_SWITCH_FELLOW,
                           CPartnerData{.m_PartnerData = {.m_FellowUID = 1}});
  open({.badges = Picker::BOTH_BADGES, .startsWith = Picker::NOTHING});
  EXPECT_EQ(rows(), "5 1p 2f 4 3");
  robot.tap({*screen, "btn_confirm"});
  // A second tap on the same fellow reports him again and does not take the selection away.
  tap(2), tap(2);
  EXPECT_EQ(rows(), "5 1p 2*f 4 3");
  robot.picture("chosen");
  EXPECT_EQ(std::exchange(screen->log, {}), "nobody 2 2 ");

  fellows.DeleteFellowData({.m_FellowUID = 2});
  // Checked before any time passes: the selection must not refer to the deleted fellow even for a
  // moment.
  EXPECT_EQ(screen->GetSelectedFellow(), nullptr);
  robot.wait(50);
  robot.tap({*screen, "btn_confirm"});
  robot.tap({*screen, "btn_sort"});
  robot.wait(100);
  EXPECT_EQ(rows(), "5 4 3 1p");
  EXPECT_EQ(screen->log, "nobody ");
}

TEST_F(FellowPicker, ItsPanelKeepsTheTabThatWasOpen) {
  open();
  EXPECT_EQ(robot.text({*screen, "skin_role.label_name"}), "Odile");
  robot.tap({*screen, "btn_tab03.btn_category"});
  robot.wait(200);
  tap(3);
  robot.picture("skills");
  EXPECT_FALSE(robot.sees({*screen, "skin_role"}));
  expectMarksInTheMiddle(*robot.control({*screen, "list_skill"}).Parent());
  screen->close();
  // Activates the same screen instead of calling open(), which would create a new one without a
  // remembered tab.
  kv_UIMgr::INST->Active(screen->GetID());
  robot.wait(200);
  EXPECT_TRUE(robot.sees({*screen, "list_skill"}));
  robot.tap({*screen, "btn_tab02.btn_category"});
  robot.wait(200);
  robot.picture("stats");
}

// Offers only fellows outside the formation, and keeps 0 when it is confirmed without a choice.
struct TestChange final : Party_FellowChange_UI {
  TestChange() : Party_FellowChange_UI({.lists = isOutOfFormation}) {}
  void Confirmed(const CFellowData* fellow) override { chosen = fellow ? fellow->m_FellowUID : 0; }
  std::uint32_t chosen = 0;
};

TEST_F(FellowPicker, AReplacementIsComparedWithWhoIsThere) {
  kv_FellowModel& fellows = kv_UserDB::FellowModel();
  fellows.FormationInfos()[1] = {{.m_FellowUID = 2, .m_sNumber = 1, .m_sSlot = 1}};
  const auto change =
      kv_UIMgr::INST->CreateUI_Immediately<TestChange>("media/ui/bin/test/fellow_change.ui.xml", UILayerGroup::TOP);
  // Who is to be replaced has to be known before the screen is activated and fills its first side.
  change->SetBaseFellowData(fellows.GetFellowData(2));
  kv_UIMgr::INST->Active(change->GetID());
  robot.wait(200);
  EXPECT_EQ(robot.text({*change, "skin_role_a.label_name"}), "Tamsin");
  EXPECT_FALSE(change->FindCustomId("btn_confirm")->IsEnable());
  robot.picture("nobody");

  // Rows count from 0. By stars and without number 2 they are 5 1 4 3, so this is number 4.
  ListHand(robot, {*change, "list_fellow"}).tap(2);
  robot.wait(200);
  robot.tap({*change, "btn_tab02_a.btn_category"});
  robot.tap({*change, "btn_tab02_b.btn_category"});
  robot.wait(200);
  // The differences are shown on the side of the replacement, not on that of the present fellow.
  EXPECT_FALSE(robot.sees({*change, "skin_stat_a.label_hp_compare"}));
  EXPECT_TRUE(robot.sees({*change, "skin_stat_b.label_hp_compare"}));
  robot.picture("compared");
  robot.tap({*change, "btn_confirm"});
  robot.wait(50);
  EXPECT_EQ(change->chosen, 4u);
}

}  // namespace
