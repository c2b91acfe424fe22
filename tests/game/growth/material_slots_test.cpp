/*
 * Checks the slots that hold the fellows chosen as material, without any screen: how a tap changes
 * them and the current slot, and what remains when a fellow leaves the model. The slots look
 * fellows up in the user database, so the fixture builds a new one with nine fellows before each
 * test and drops it afterwards.
 */
#include "game/growth/material_slots.h"

#include <gtest/gtest.h>

#include "player/fellows/fellow_model.h"
#include "player/user_db.h"

namespace {

struct Slots : testing::Test {
  Slots() {
    kv_UserDB::reset();
    kv_Make<kv_UserDB>();
    // Uids stay below 10 because text() shows each as a single digit.
    for (std::uint32_t uid = 1; uid <= 9; ++uid) kv_UserDB::FellowModel().AddFellowData({.m_FellowUID = uid});
  }
  ~Slots() override { kv_UserDB::reset(); }

  // "1.3": who is in which slot.
  std::string text() const {
    std::string shown;
    for (int slot = 0; slot < slots.count(); ++slot)
      shown += slots.fellow(slot) ? char('0' + slots.fellow(slot)->m_FellowUID) : '.';
    return shown;
  }

  MaterialSlots slots{4};
};

TEST_F(Slots, ATapTakesOutOrFillsTheCurrentSlotOrTheFirstEmptyOne) {
  const struct {
    int select, tapped;  // -1: the slot stays current
    const char* after;
    int current;
  } taps[] = {
      {2, 1, "..1.", 2}, {-1, 2, "2.1.", 0}, {-1, 3, "231.", 1}, {-1, 1, "23..", 2}, {-1, 1, "231.", 2},
      {0, 4, "2314", 3}, {-1, 5, "2314", 3}, {-1, 2, ".314", 0}, {3, 5, "5314", 0},
  };
  // Each row goes on from the one before. With 1 in the current slot 2, tapping 2 fills slot 0,
  // the first empty one; tapping 1 later empties slot 2 and makes it current. At "2314" nothing is
  // free, so tapping 5 changes nothing.
  int current = 0;
  for (const auto& tap : taps) {
    if (tap.select != -1) current = tap.select;
    current = slots.tap(std::uint32_t(tap.tapped), current);
    EXPECT_EQ(text(), tap.after) << tap.tapped;
    EXPECT_EQ(current, tap.current) << tap.tapped;
  }
}

TEST_F(Slots, AFellowThatIsGoneLeavesItsSlotEmpty) {
  // All three aim at slot 0, but only the first finds it empty; the others move on to slots 1 and
  // 2.
  for (const std::uint32_t uid : {1u, 2u, 3u}) slots.tap(uid, 0);
  kv_UserDB::FellowModel().DeleteFellowData({.m_FellowUID = 2});
  EXPECT_EQ(text(), "1.3.");
  EXPECT_EQ(slots.request().size(), 2u);
  EXPECT_EQ(slots.firstEmpty(), 1);
  EXPECT_EQ(slots.tap(9, 1), 1);
  EXPECT_EQ(text(), "193.");
}

}  // namespace
