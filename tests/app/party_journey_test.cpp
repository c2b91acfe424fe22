#include "game/party/fellow_picker.h"
#include "game/scenes/startup/loading_bar_helper.h"
#include "game/town/step_metropolis.h"
#include "player/fellows/fellow_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "support/mission_robot.h"
#include "support/new_classes.h"
#include "support/party_hand.h"
#include "ui/ui_mgr.h"

namespace {

using Id = UIFileCID;

constexpr std::uint32_t BRAM = 1, ODILE = 2, TAMSIN = 3, OLD_TAMSIN = 5;  // the last digits of their uids
constexpr const char* NEW_CLASS = "A new class is open to you. Have a look?";

struct PartyJourney : testing::Test {
  PartyJourney() {
    Party_FellowSelect_UI::resetSort();
    Account& account = robot.server.account("veteran");
    account.m_vecFormation.clear();
    account.m_User.m_StatusInfo.m_nCash = 29;  // room for more fellows costs 10, then 20
  }

  void press(const Target& target) {
    robot.tap(target);
    robot.wait(300);
  }
  static std::string party() { return partyText(*kv_UserDB::FellowModel().CurrentFormationInfo()); }
  static std::string present() { return std::string(ClassCID::names().name(kv_UserDB::UserStatusModel().ClassCID())); }

  void buildParty();
  void lookThroughFellows();
  void choosePartner();
  void changeClass();
  void expectAllAsItWasLeft();

  MissionRobot robot;
};

void PartyJourney::buildParty() {
  robot.open(Id::Formation);
  PartyHand hand(robot);
  hand.input(1, BRAM);
  hand.input(3, ODILE);
  hand.change(3, OLD_TAMSIN);
  hand.output(1);
  EXPECT_EQ(party(), "..5");
  robot.picture("party");
}

void PartyJourney::lookThroughFellows() {
  robot.open(Id::FellowInfo);
  press({Id::FellowInfo, "btn_sort"});
  for (const char* tab : {"btn_tab02", "btn_tab03", "btn_tab01"}) {
    press({Id::FellowInfo, std::string(tab) + ".btn_category"});
    robot.picture(tab);
  }
  press({Id::FellowInfo, "btn_extend"});
  press("Yes");
  EXPECT_EQ(robot.text(Id::FellowInfo, "btn_extend"), "5/25");
  press({Id::FellowInfo, "btn_extend"});
  press("Yes");
  EXPECT_TRUE(robot.sees("You have too few crystals. Go and get more?"));
  robot.picture("too few crystals");
  press("Cancel");
}

void PartyJourney::choosePartner() {
  robot.goToRoot();
  robot.tapNavi(NaviNodeId::HOME_TO_CITY);
  robot.until([&] {
    return Step_MetroPolis::running() && !qd_LoadingBarHelper::NowLoading() && !robot.client().IsLock_Input();
  });
  robot.open(Id::FellowSwitching);
  for (const char* button : {"btn_target_input", "btn_target_change"}) {
    press({Id::FellowSwitching, button});
    kv_CoreLayerUI& picker = *kv_UIMgr::INST->ActivatedUIs().back();
    ListHand list(robot, {picker, "list_fellow"});
    list.tap(pickerRowOf(list.control(), button == std::string("btn_target_input") ? BRAM : TAMSIN));
    robot.wait(200);
    press({picker, "btn_confirm"});
  }
  EXPECT_EQ(robot.text(Id::FellowSwitching, "label_name"), "Tamsin");
  robot.picture("partner");
  robot.goToRoot();
  robot.goHome();
}

void PartyJourney::changeClass() {
  robot.open(Id::ClassChange);
  ListHand(robot, {Id::ClassChange, "list_class"}).tap("Pikewoman");
  press({Id::ClassChange, "btn_confirm"});
  press("Yes");
  robot.until([&] { return robot.isOpen(Id::ClassChange_Cut); });
  robot.until([&] { return robot.isOpen(Id::ClassChange_Result); });
  press({Id::ClassChange_Result, "btn_close"});
  robot.goToRoot();
  robot.wait(500);
  robot.picture("new look");
  robot.open(Id::PlayerInfo);
  robot.wait(300);
  EXPECT_EQ(robot.text(Id::PlayerInfo, "skin_role.class_label_name"), "Pikewoman");
  robot.picture("new class");
}

void PartyJourney::expectAllAsItWasLeft() {
  EXPECT_EQ(party(), "..5");
  EXPECT_EQ(present(), "pikewoman");
  EXPECT_EQ(kv_UserDB::FellowModel().GetPartnerData()->m_PartnerData.m_FellowUID % 16, TAMSIN);
  EXPECT_EQ(kv_UserDB::UserStatusModel().MaxFellowSlot(), 25);
}

TEST_F(PartyJourney, AllIsThereAfterANewLogin) {
  robot.startAtLogin();
  forgetSeenClasses();
  robot.signIn();
  robot.until([&] { return robot.sees(NEW_CLASS); });
  press("Cancel");

  buildParty();
  lookThroughFellows();
  choosePartner();
  changeClass();
  expectAllAsItWasLeft();

  robot.end();
  robot.signIn();
  expectAllAsItWasLeft();
  robot.open(Id::Formation);
  robot.wait(300);
  robot.picture("the next day");
}

}  // namespace
