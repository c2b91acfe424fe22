/*
 * Runs the guide's panel in a client driven by a robot and reads back what can be seen on it. The
 * fixture starts the robot, then activates the screen, and the tests feed the panel table rows
 * made by one helper. SetLayout() picks the content, SetCursorState() decides how a tap is
 * answered.
 */
#include "data/data_factory.h"
#include "data/tables/client/guide_tables.h"
#include "game/story/information_layout_screen.h"
#include "game/story/information_manager.h"
#include "player/progress/information_model.h"
#include "player/user_db.h"
#include "support/robot/robot.h"
#include "ui/controls/skinable.h"
#include "ui/ui_mgr.h"

namespace {

constexpr UIFileCID LAYOUT = UIFileCID::InformationLayout;

struct Taps : kv_IBase {
  void onTap() { ++count; }
  int count = 0;
};

struct Guide : testing::Test {
  Guide() { robot.start(), kv_UIMgr::INST->ckey_active(LAYOUT); }
  static InformationLayout_UI& panel() { return *kv_UIMgr::INST->ckey_find<InformationLayout_UI>(LAYOUT); }
  static kv_InformationLayoutType row(int type) {
    kv_InformationLayoutType row;
    row.m_eLayoutType = type;
    // The values differ in wording, so the text on the screen tells which of them a layout has
    // used.
    row.m_LayoutValue01 = "7120607";
    row.m_LayoutValue02 = "Open the menu of your hero.", row.m_LayoutValue03 = "Take a weapon with you.";
    row.m_LayoutValue04 = row.m_LayoutValue05 = "Any weapon.";
    return row;
  }
  Robot robot;
};

TEST_F(Guide, EachLayoutHasItsContentAndThePanelFollowsIt) {
  for (const int type : {2, 5, 6, 7, 8}) {
    auto step = row(type);
    if (type == 2) step.m_LayoutValue03 = "None";  // a picture
    panel().SetLayout(step);
    panel().SetCursorState(InformationLayout_UI::E_CURSOR_READY);
    robot.wait(300);
    // Type 8 is the talk: it shows the third value where the others show the second, and it alone
    // makes isTalking() true.
    EXPECT_TRUE(robot.sees(type == 8 ? "Take a weapon with you." : "Open the menu of your hero.")) << type;
    EXPECT_EQ(robot.sees("This service is being looked after."), type != 8);
    EXPECT_GT(panel().height(), panel().FindCustomId_Safety<kv_Skinable>("skinable_content").height());
    EXPECT_EQ(kv_InformationManager::isTalking(), type == 8);
    robot.picture("layout" + std::to_string(type));
  }
}

TEST_F(Guide, AContentWithoutItsValueLeavesTheOneBefore) {
  panel().SetLayout(row(6));
  auto next = row(2);
  // "None" takes the text from a layout of type 2, so the sentence of the type 6 row before it has
  // to stay on the screen.
  next.m_LayoutValue01 = "7110038", next.m_LayoutValue02 = "None";
  panel().SetLayout(next);
  robot.step();
  EXPECT_TRUE(robot.sees("Open the menu of your hero.") && robot.sees("OK"));
}

TEST_F(Guide, TheBackKeyIsATapAndAPushIsShownBeforeItCounts) {
  const auto taps = kv_Make<Taps>();
  kv_UserDB::AddEventListener<&Taps::onTap>(kv_EventType_Information::TOUCH_ANYWHERE, taps.get());
  robot.back();
  robot.wait(100);
  EXPECT_EQ(taps->count, 1);
  // The callback is held back while the cursor's picture is shown: the count is still 1 right
  // after this call and becomes 2 some frames later.
  panel().SetCursorState(InformationLayout_UI::E_CURSOR_PUSH, {taps.get(), [&] { taps->onTap(); }});
  EXPECT_TRUE(robot.sees(LAYOUT, "image_cursor"));
  EXPECT_EQ(taps->count, 1);
  robot.until([&] { return taps->count == 2; });
  robot.wait(100);
  EXPECT_FALSE(robot.sees(LAYOUT, "image_cursor"));
}

}  // namespace
