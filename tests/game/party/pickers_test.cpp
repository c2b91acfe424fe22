/*
 * Runs one check over a table of fellow pickers: open one, compare its rows and its confirm button
 * with the table, close it. Fellow 3 is made the partner first, because the lists mark or leave
 * out the partner and the party.
 */
#include "game/party/own_fellows.h"
#include "game/party/partner_screen.h"

namespace {

struct Picker {
  const char* name;
  void (*open)();
  const char* rows;  // as pickerRows() tells them
  bool canConfirm = true;
};

// Each instance is a plain function without captures, which is what the table's function pointer
// can hold.
template <int SCREEN>
void open() {
  kv_UIMgr::INST->ckey_active(SCREEN);
}
FellowSwitch_Main_UI& partners() { return *kv_WakeScreen<FellowSwitch_Main_UI>(UIFileCID::FellowSwitching); }

// The veteran's first two fellows are the party, and the third is the partner.
const Picker PICKERS[] = {
    {"party", open<UIFileCID::Formation_Input>, "5* 3p 4"},
    {"change of the party", open<UIFileCID::Formation_Change>, "5 3 4", false},
    {"all fellows", open<UIFileCID::FellowInfo>, "2*f 5 3p 1f 4"},
    {"partner", [] { partners().ActivateSelectFellowUI(nullptr); }, "2*f 5 3 1f 4"},
    {"change of the partner", [] { partners().ActivateChangeFellowUI(OwnFellows::fellow(3)); }, "2f 5 1f 4", false},
};

// The two change pickers open with no row selected, hence no star and a disabled confirm button.
// The party's pickers leave out its members 1 and 2, and the change of the partner leaves out 3.
struct Pickers : OwnFellows {};

TEST_F(Pickers, EachListsMarksAndSelectsByItsOwnRules) {
  kv_UserDB::FellowModel().DispatchEventNow(kv_EventType_Fellow::SET_MULTI_SWITCH_FELLOW,
                                            CPartnerData{.m_PartnerData = *fellow(3)});
  for (const Picker& picker : PICKERS) {
    SCOPED_TRACE(picker.name);
    picker.open();
    robot.wait(300);
    kv_CoreLayerUI& screen = *kv_UIMgr::INST->ActivatedUIs().back();
    EXPECT_EQ(pickerRows(ListHand(robot, {screen, "list_fellow"}).control()), picker.rows);
    if (const auto* const confirm = screen.FindCustomId("btn_confirm"))
      EXPECT_EQ(confirm->IsEnable(), picker.canConfirm);
    // The next round takes the last active screen as its picker, so this one has to be gone by
    // then.
    screen.close();
    robot.wait(300);
  }
}

}  // namespace
