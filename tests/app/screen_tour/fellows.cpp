// Where fellows, dragon and hero grow.
#include "app/screen_tour/screen_tour.h"
#include "data/records/content_id.h"
#include "game/growth/breakthrough/breakthrough_cut_screens.h"
#include "game/growth/breakthrough/breakthrough_popups.h"
#include "game/growth/combine/combine_cut_screens.h"
#include "game/growth/combine/combine_screen.h"
#include "game/growth/dragon/dragon_farm_cut_screens.h"
#include "game/growth/dragon/dragon_farm_screen.h"
#include "game/growth/grind/grind_screen.h"
#include "game/growth/reinforce/reinforce_cut_screens.h"
#include "game/growth/reinforce/reinforce_screen.h"
#include "game/party/classes/class_change_cut_screens.h"
#include "game/party/formation/formation_screen.h"
#include "player/fellows/fellow_model.h"
#include "player/user_db.h"
#include "support/journeys/town_robot.h"

// Takes the tour through the screens where fellows, the dragon and the hero grow. A stretch opens
// a main screen through navigation(), looks at it with see(), goes through its inner screens with
// visit(), and closes the main screen with leave(), so that the next stretch does not start on top
// of it. Cuts and several popups are woken directly, with sample data handed over in the callback.
// The inner screens depend on what was put into the main one before, so the order within a stretch
// matters.
static constexpr std::uint32_t BRAM = 0x10000001, ODILE = 0x10000002;

static const CFellowData* fellow(std::uint32_t uid) { return kv_UserDB::FellowModel().GetFellowData(uid); }

void ScreenTour::tourFellows() {
  navigation().OnUI_Reinforce();
  see(Id::Reinforce);
  wake(Id::Reinforce_Target), visit(Id::Reinforce_Target);
  // The target goes in before the list for slot 0 opens, so that list opens on a screen that
  // already has its fellow.
  screen<Reinforce_UI>(Id::Reinforce).InputTargetFellow(fellow(ODILE));
  screen<Reinforce_UI>(Id::Reinforce).OpenConsumeFellow(0);
  visit(Id::Reinforce_Consume);
  const Reinforcement reinforcement{.fellow = ODILE, .isExpectBigSuccess = true, .bonusStat = 2};
  // The reinforcement is copied into the callback. Reinforce_Result is not woken here: the next
  // visit but one waits for it once the cut has been left, and fails if nothing brings it.
  wake<Reinforce_Cut_UI>(Id::Reinforce_Cut, [=](auto& cut) { cut.StartCut(reinforcement); });
  visit(Id::Reinforce_Cut);
  visit(Id::Reinforce_Result);
  leave(Id::Reinforce);

  navigation().OnUI_Combine();
  see(Id::Combine);
  wake(Id::Combine_Target), visit(Id::Combine_Target);
  screen<Combine_UI>(Id::Combine).InputTargetFellow(fellow(ODILE));
  screen<Combine_UI>(Id::Combine).OpenConsumeFellow(0);
  visit(Id::Combine_Consume);
  wake<Combine_Cut_UI>(Id::Combine_Cut, [](auto& cut) { cut.StartCut({.fellow = ODILE, .expBefore = 50}); });
  visit(Id::Combine_Cut);
  visit(Id::Combine_Result);
  leave(Id::Combine);

  navigation().OnUI_FellowElavation();
  see(Id::Breakthrough);
  wake(Id::Breakthrough_Target), visit(Id::Breakthrough_Target);
  wake<Breakthrough_Info_UI>(Id::Breakthrough_Info, [](auto& info) { info.show(BRAM, 1); });
  visit(Id::Breakthrough_Info);
  // This cut is seen but not yet left, since the result is woken while it is still open. The two
  // are closed from the top down: result, cut, then the main screen.
  wake<Breakthrough_Cut_UI>(Id::Breakthrough_Cut, [](auto& cut) { cut.StartCut(BRAM); });
  see(Id::Breakthrough_Cut);
  wake<Breakthrough_Result_UI>(Id::Breakthrough_Result, [](auto& result) { result.SetBaseFellowData(fellow(BRAM)); });
  visit(Id::Breakthrough_Result);
  leave(Id::Breakthrough_Cut);
  leave(Id::Breakthrough);

  navigation().OnUI_FellowGrind();
  see(Id::FellowGrind);
  screen<FellowGrind_UI>(Id::FellowGrind).OpenGrindFellow(0);
  // With a button named, visit() also checks that the back key leaves the screen open, and then
  // taps that button.
  visit(Id::FellowGrindSelect, "btn_close");
  wake(Id::FellowGrindHelp), visit(Id::FellowGrindHelp, "btn_close");
  wake<FellowGrindComplete_UI>(Id::FellowGrindComplete, [](auto& popup) { popup.AddFellowPoint(120); });
  visit(Id::FellowGrindComplete, "btn_close");
  // The grinding screen ignores the back key as well, and its way out lies in the HUD and not on
  // the screen itself.
  leave(Id::FellowGrind, TownRobot::hudItem(HudItemId::BACK));

  navigation().OnUI_Formation();
  see(Id::Formation);
  screen<Formation_UI>(Id::Formation).OpenFellowInput(3);
  visit(Id::Formation_Input);
  screen<Formation_UI>(Id::Formation).OpenFellowChange(1, BRAM);
  visit(Id::Formation_Change);
  leave(Id::Formation);
  navigation().OnUI_FellowInfo(), visit(Id::FellowInfo);
}

void ScreenTour::tourHero() {
  navigation().OnUI_DragonPromoto();
  see(Id::DragonFarm);
  screen<DragonFarm_UI>(Id::DragonFarm).OpenConsumeFellow(0);
  visit(Id::DragonFarm_Consume);
  wake<DragonFarm_Cut_UI>(Id::DragonFarm_Cut, [](auto& cut) { cut.StartCut({.exp = 10, .level = 1}); });
  visit(Id::DragonFarm_Cut);
  visit(Id::DragonFarm_Result);
  wake(Id::DragonTierUpSucessEffect);
  // By itself see() looks 300 ms after a screen has opened. Four more seconds let the effect run
  // on before the picture and the tap on its button.
  wait(4000);
  visit(Id::DragonTierUpSucessEffect, "btn_close");
  leave(Id::DragonFarm);

  navigation().OnUI_PCClassChange();
  see(Id::ClassChange);
  wake<ClassChange_Cut_UI>(Id::ClassChange_Cut, [](auto& cut) {
    // The class to change from has to be in place before StartCut().
    cut.OrgClass = ClassCID::names().value("ruffian");
    cut.StartCut();
  });
  visit(Id::ClassChange_Cut);
  visit(Id::ClassChange_Result, "btn_close");
  leave(Id::ClassChange);
  navigation().OnUI_PCInfo(), visit(Id::PlayerInfo);
}
