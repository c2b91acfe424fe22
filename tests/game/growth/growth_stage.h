/*
 * Puts an account with plenty of material on the test server and gives growth tests the steps they
 * share: picking fellows in a picker, confirming, answering questions and sending odd answers.
 * Tests derive from the fixture and drive the client through its robot. Afterwards they can
 * compare two texts of the same form, one built from the client's models and one from the server's
 * account, so a mismatch shows as a differing line. Fellows go by short numbers, which are added
 * to a common base to get the uid.
 */
#pragma once

#include <fmt/format.h>

#include "data/enums/screen_ids.h"
#include "game/growth/fellow_growth_screen.h"
#include "game/growth/material_slots.h"
#include "player/fellows/fellow_model.h"
#include "player/items/item_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "support/journeys/picker_rows.h"
#include "support/journeys/town_robot.h"
#include "support/robot/list_hand.h"
#include "ui/ui_mgr.h"

// The veteran in the town, with enough of everything to grow: money, items, and besides the own five fellows twenty
// Brams from number 100 on. Fellows are called by the last digits of their uids.
struct GrowthStage : testing::Test {
  // A number is added to this base: fellow 2 has uid 0x10000002, and spare 100 has 0x10000064.
  static constexpr std::uint32_t FIRST = 0x10000000;
  static constexpr int SPARE = 100, SPARES = 20;

  explicit GrowthStage(const RigOptions& options = {}) : robot(options) {
    Account& veteran = account();
    veteran.m_User.m_StatusInfo.m_nBrem = 1000000;
    veteran.m_User.m_StatusInfo.m_sMaxFellowSlotCount = 100;
    // Only tops up: a stack of 10 becomes 50, while one of 80 stays at 80.
    for (CItemSData& stack : veteran.m_vecStack) stack.m_nstack = std::max(stack.m_nstack, 50);
    // A copy, not a reference: the changes below must not reach the party's own Bram, and
    // push_back may move the elements.
    CFellowData bram = veteran.m_vecFellow.front();
    bram.m_sLevel = bram.m_sClassLevel = 1, bram.m_unExp = 0;
    for (int i = 0; i < SPARES; ++i) {
      // Gives each copy a uid of its own, from 0x10000064 (100) up to 0x10000077 (119).
      bram.m_FellowUID = FIRST + std::uint32_t(SPARE + i);
      veteran.m_vecFellow.push_back(bram);
    }
  }

  Account& account() { return robot.server.account("veteran"); }
  // Hands out 100, 101 and so on. Only SPARES of them exist, so a test can call this at most
  // twenty times.
  int spare() { return SPARE + m_used++; }  // one that no step has had yet

  static const CFellowData* fellow(int number) {
    return kv_UserDB::FellowModel().GetFellowData(FIRST + std::uint32_t(number));
  }
  // The number must exist, because the result of the search is dereferenced unchecked. The pointer
  // leads into the account's list, so don't keep it across a step that adds or removes fellows.
  CFellowData* stored(int number) {
    return &*std::ranges::find(account().m_vecFellow, FIRST + std::uint32_t(number), &CFellowData::m_FellowUID);
  }
  // Fills slots from the first on: {100, 101} puts 100 in slot 0 and 101 in slot 1. The numbers
  // must differ, since tapping a fellow that is already in takes it out again.
  static MaterialSlots slots(std::initializer_list<int> numbers) {
    MaterialSlots filled(4);
    for (int slot = 0; const int number : numbers) filled.tap(FIRST + std::uint32_t(number), slot++);
    return filled;
  }

  // In an open picker; the last one stays selected.
  void pick(UIFileCID picker, std::initializer_list<int> numbers) {
    // Waiting here lets a caller pick right after the tap that opens the picker. With an empty
    // list of numbers, pick() does nothing but wait.
    robot.until([&] { return robot.isOpen(picker); });
    robot.wait(300);
    ListHand list(robot, {picker, "list_fellow"});
    for (const int number : numbers) {
      // The picker's rows are searched by the short number, without FIRST. A negative row means
      // that the fellow is not listed, and the test fails by name instead of tapping a wrong row.
      const int row = pickerRowOf(list.control(), std::uint32_t(number));
      if (row < 0) robot.fail(fmt::format("the picker lacks fellow {}", number));
      list.tap(row);
      robot.wait(200);
    }
  }
  void confirm(UIFileCID picker) {
    robot.tap(picker, "btn_confirm");
    // Returns only once the picker is gone, so that the next step meets the screen below it.
    robot.until([&] { return !robot.isOpen(picker); });
  }
  void answerYes() {  // to the question that is open, or comes
    robot.tap("OK");
    robot.wait(300);
  }

  // Answers that make no sense, for a page that has fellow 2. They crash nothing, and are shown only when awaited.
  template <class Answer>
  struct OddAnswer {
    const char* what;
    Answer answer;
    // Whether the cut opens when the answer was awaited; unawaited, it must not open in either
    // case.
    bool isShown;
  };
  // Sends each answer twice, first unawaited and then awaited. The caller's await puts the screen
  // into its waiting state, and cut and result are the popups that a shown answer may open.
  template <class Answer>
  void receive(const std::vector<OddAnswer<Answer>>& answers, FellowGrowthScreen& screen,
               const std::function<void()>& await, UIFileCID cut, UIFileCID result) {
    // A copy, because an answer may alter the fellow in the model or remove it.
    const CFellowData before = *fellow(2);
    for (const auto& [what, answer, isShown] : answers) {
      SCOPED_TRACE(what);
      for (const bool isAwaited : {false, true}) {
        // Puts fellow 2 back as it was, so that no answer builds on the damage of the one before.
        kv_UserDB::FellowModel().FellowInfos()[before.m_FellowUID] = before;
        screen.InputTargetFellow(fellow(2));
        if (isAwaited) await();
        robot.server.push("veteran", answer);
        robot.server.settle();
        robot.wait(300);
        EXPECT_EQ(robot.isOpen(cut), isAwaited && isShown);
      }
      // Closes what the awaited answer opened, so that the next round begins on the growth screen
      // itself.
      for (const UIFileCID popup : {cut, result}) {
        if (robot.isOpen(popup)) robot.back();
        robot.wait(500);
      }
      // Whether the answer was shown or not, the screen must not be left with its input switched
      // off.
      EXPECT_TRUE(screen.inputchildren);
    }
  }

  // What the player has, as the client knows it and as the server does.
  static std::string known() {
    const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
    kv_FellowModel& fellows = kv_UserDB::FellowModel();
    std::string text =
        status(player.Brem(), player.FellowPoint(), player.DragonTier(), player.DragonLv(), player.DragonExp(),
               fellows.HasPartnerData() ? fellows.GetPartnerData()->m_PartnerData.m_FellowUID : 0);
    for (const auto& [uid, fellow] : fellows.FellowInfos()) text += describe(fellow);
    for (const CFormationData& place : *fellows.CurrentFormationInfo()) text += describe(place);
    for (const char* const item : ITEMS)
      text += fmt::format("{} {}\n", item, kv_UserDB::ItemModel().GetItemStackCount(ItemCID::names().value(item)));
    return text;
  }
  std::string stored() {
    const Account& owner = account();
    const auto& [user, status] = owner.m_User;
    // Qualified, because the local name status from the line above hides the function.
    std::string text = GrowthStage::status(status.m_nBrem, status.m_nFellowPoint, user.m_sDragonTier, user.m_sDragonLv,
                                           user.m_nDragonExp, owner.m_unPartnerUID);
    // Sorted by uid to line up with known(), on a copy so that the account keeps its own order.
    auto fellows = owner.m_vecFellow;
    std::ranges::sort(fellows, {}, &CFellowData::m_FellowUID);
    for (const CFellowData& fellow : fellows) text += describe(fellow);
    // Places are not sorted, so client and server must also agree on their order.
    for (const CFormationData& place : owner.m_vecFormation) text += describe(place);
    for (const char* const item : ITEMS) {
      // An item may lie in several stacks, while the client reports one count: stacks of 50 and 20
      // give 70.
      int held = 0;
      for (const CItemSData& stack : owner.m_vecStack)
        if (stack.m_cid == ItemCID::names().value(item)) held += stack.m_nstack;
      text += fmt::format("{} {}\n", item, held);
    }
    return text;
  }

  TownRobot robot;

 private:
  static constexpr const char* ITEMS[] = {"millstone_grit", "dragon_scale"};

  static std::string status(int brem, int points, int tier, int level, int exp, std::uint32_t partner) {
    return fmt::format("{} brem, {} points, dragon {}/{}/{}, partner {:x}\n", brem, points, tier, level, exp, partner);
  }
  // The uid is printed in hex, so fellow 100 appears as 10000064.
  static std::string describe(const CFellowData& fellow) {
    return fmt::format("{:x} {} {} level {} rank {} exp {} won {}{}{}\n", fellow.m_FellowUID, int(fellow.m_FellowCID),
                       int(fellow.m_ClassCID), fellow.m_sLevel, fellow.m_sClassLevel, fellow.m_unExp,
                       fellow.m_sBonusStatsHP, fellow.m_sBonusStatsATK, fellow.m_sBonusStatsDEF);
  }
  static std::string describe(const CFormationData& place) {
    return fmt::format("{:x} in place {}\n", place.m_FellowUID, place.m_sSlot);
  }

  int m_used = 0;
};
