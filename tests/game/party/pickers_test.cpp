#include "game/party/formation_pickers.h"
#include "player/fellows/fellow_model.h"
#include "player/user_db.h"
#include "support/online_robot.h"
#include "support/picker_rows.h"
#include "ui/ui_mgr.h"

namespace {

struct Picker {
  UIFileCID screen;
  const char* rows;  // as pickerRows() tells them
  bool canConfirm;
};
// The veteran's first two fellows are the party, and the third is the partner.
constexpr Picker PICKERS[] = {
    {UIFileCID::Formation_Input, "5* 3p 4", true},
    {UIFileCID::Formation_Change, "5 3 4", false},
};

TEST(Pickers, EachListsMarksAndSelectsByItsOwnRules) {
  Party_FellowSelect_UI::resetSort();
  OnlineRobot robot;
  kv_FellowModel& fellows = kv_UserDB::FellowModel();
  fellows.DispatchEventNow(kv_EventType_Fellow::SET_MULTI_SWITCH_FELLOW,
                           CPartnerData{.m_PartnerData = *fellows.GetFellowData(0x10000003)});
  for (const Picker& picker : PICKERS) {
    SCOPED_TRACE(int(picker.screen));
    kv_UIMgr::INST->ckey_active(picker.screen);
    robot.until([&] { return robot.isOpen(picker.screen); });
    robot.wait(300);
    EXPECT_EQ(pickerRows(dynamic_cast<kv_ListControl&>(robot.control({picker.screen, "list_fellow"}))), picker.rows);
    EXPECT_EQ(robot.control({picker.screen, "btn_confirm"}).IsEnable(), picker.canConfirm);
    robot.tap(picker.screen, "btn_close");
    robot.until([&] { return !robot.isOpen(picker.screen); });
  }
}

}  // namespace
