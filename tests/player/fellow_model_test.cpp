/*
 * Feeds the fellow model with server messages and direct calls, then reads back its fellows, its
 * formations and the events it announced. The fixture starts with three fellows, 1 and 2 in
 * formation 1 and fellow 2 also in formation 5. It begins to listen only after that first list, so
 * the tests see just the events they cause.
 */
#include "player/fellows/fellow_model.h"

#include <gtest/gtest.h>

#include "player/progress/mission_events.h"
#include "protocol/messages/fellow_messages.h"
#include "protocol/messages/login_messages.h"
#include "support/stages/player_stage.h"

namespace {

using Event = kv_EventType_Fellow;

class Fellows : public testing::Test, public PlayerStage {
 protected:
  Fellows() {
    deliver(CPacket_FELLOW_INFO_RES{0, {{1}, {2}, {3}}, {{1, 1, 1}, {2, 1, 2}, {2, 5, 1}}});
    events.hear(Event::INIT_FELLOW_DATAMODEL, Event::ADD_FORMATION, Event::REMOVE_FORMATION, Event::REPLACE_FORMATION,
                Event::ADD_FELLOWDATA);
  }
  // Writes the current formation as fellow@slot in list order; the fixture's start reads "1@1 2@2
  // ".
  std::string party() const {
    std::string text;
    for (const CFormationData& place : *model.CurrentFormationInfo())
      text += std::to_string(place.m_FellowUID) + "@" + std::to_string(place.m_sSlot) + " ";
    return text;
  }
  kv_FellowModel& model = kv_UserDB::FellowModel();
};

TEST_F(Fellows, AListInPartsReplacesTheOldOneAndIsAnnouncedOnce) {
  model.AddPlayingFellow(1, 77);
  // A failed answer leaves the old list as it was.
  deliver(CPacket_FELLOW_INFO_RES{.m_sErrorCode = -1});
  EXPECT_EQ(model.GetFellowNum(), 3);

  // The last number counts the parts still to come, so the list is complete, and announced, only
  // at 0.
  deliver(CPacket_FELLOW_INFO_RES{0, {{3}, {4}}, {}, 2});
  deliver(CPacket_FELLOW_INFO_RES{0, {{.m_FellowUID = 4, .m_sLevel = 9}}, {}, 1});
  EXPECT_EQ(events.take(), "");
  deliver(CPacket_FELLOW_INFO_RES{0, {{5}}, {{5, 1, 3}}, 0});
  EXPECT_EQ(events.take(), "initfellowmodel ");
  EXPECT_EQ(model.GetFellowNum(), 3);
  EXPECT_EQ(model.GetFellowData(1), nullptr);
  // Fellow 4 came in two parts and the later record won, which leaves 3, 4 and 5.
  EXPECT_EQ(model.GetFellowData(4)->m_sLevel, 9);
  EXPECT_EQ(party(), "5@3 ");

  EXPECT_EQ(model.PlayingUIDByFellowID().size(), 1u);
  // The new list had left the playing fellow in place; the end of the mission clears it.
  model.DispatchEventNow(kv_EventType_Mission::END_MISSION, 1);
  EXPECT_TRUE(model.PlayingUIDByFellowID().empty());
}

TEST_F(Fellows, AListThatWasCutOffIsReplacedByTheNextLogin) {
  // One more part is promised here but never comes; the login's list must not be added to this
  // one.
  deliver(CPacket_FELLOW_INFO_RES{0, {{7}}, {{7, 1, 3}}, 1});
  ASSERT_TRUE(logIn());
  EXPECT_EQ(model.GetFellowData(7), nullptr);
  EXPECT_EQ(model.CurrentFormationInfo()->size(), account().m_vecFormation.size());
}

TEST_F(Fellows, ComeAndGoByTheirNoticesAndLeaveEveryFormation) {
  deliver(CPacket_ADD_FELLOW_RES{0, {4}});
  deliver(CPacket_ADD_FELLOW_RES{0, {.m_FellowUID = 4, .m_sLevel = 9}});
  deliver(CPacket_ADD_FELLOW_RES{-1, {5}});
  EXPECT_EQ(events.take(), "addfellowdata addfellowdata ");
  // The second notice for fellow 4 is announced as well, but the record held first stays.
  EXPECT_EQ(model.GetFellowData(4)->m_sLevel, 0);

  deliver(CPacket_DEL_FELLOW_RES{-1, 1});
  deliver(CPacket_DEL_FELLOW_RES{0, 99});
  deliver(CPacket_DEL_FELLOW_RES{0, 2});
  // Two events for one fellow, since 2 stood in formations 1 and 5. The failed answer and the
  // unknown 99 are silent.
  EXPECT_EQ(events.take(), "removeformation(?) removeformation(?) ");
  EXPECT_EQ(model.GetFellowNum(), 3);
  EXPECT_EQ(party(), "1@1 ");
  EXPECT_TRUE(model.FormationInfos()[5].empty());
}

TEST_F(Fellows, AReplacementSwapsPlacesInTheListButNoSlots) {
  // Fellow 3 has no place in formation 1 and 9 does not exist, so nothing is replaced or
  // announced.
  model.ReplaceFormationInfo({0, 1, 3, 1});
  model.ReplaceFormationInfo({0, 9, 2, 1});
  model.RemoveFormationFellow(9, 1);
  EXPECT_EQ(events.take(), "");
  model.ReplaceFormationInfo({0, 1, 2, 1});
  EXPECT_EQ(events.take(), "replaceformation ");
  // From "1@1 2@2 " the entries change order, but each fellow keeps its own slot.
  EXPECT_EQ(party(), "2@2 1@1 ");
}

TEST_F(Fellows, AListenerMayFillTheSlotThatWasJustEmptied) {
  struct Screen : kv_IBase {
    // Runs inside the removal. The slot must be free by then, or fellow 3 could not take it.
    void refill(const std::optional<CFormationData>& removed) {
      if (removed) kv_UserDB::FellowModel().AddFormationInfo({0, removed->m_sNumber, 3, removed->m_sSlot});
      else ++misses;
    }
    int misses = 0;
  };
  const auto screen = kv_Make<Screen>();
  kv_UserDB::AddEventListener<&Screen::refill>(Event::REMOVE_FORMATION, screen.get());
  model.RemoveFormationInfo({0, 1, 1, 1});
  // Fellow 1 is gone by now, so the listener gets an empty value, and fellow 3 stays in the slot
  // that 1 had.
  model.RemoveFormationInfo({0, 1, 1, 1});
  EXPECT_EQ(party(), "2@2 3@1 ");
  EXPECT_EQ(screen->misses, 1);
}

TEST_F(Fellows, GrowthConsumesOthersAndThePartnerFollows) {
  model.DispatchEventNow(Event::SET_MULTI_SWITCH_FELLOW, CPartnerData{.m_PartnerData = {1}});
  const auto partner = [&] { return model.GetPartnerData()->m_PartnerData; };

  // Bonus 1 adds to HP, 2 to ATK and 3 to DEF, once per call, while 0 and 4 add to none of them.
  // That gives 1, 2 and 3. Material 2 is used up by the first call; later calls find it missing,
  // as they do 99.
  for (int bonus : {0, 1, 2, 2, 3, 3, 3, 4}) model.ReinforceFellow({0, 1, 0, 4, bonus, {{2}, {99}}});
  EXPECT_EQ(std::tuple(partner().m_sClassLevel, partner().m_sBonusStatsHP, partner().m_sBonusStatsATK,
                       partner().m_sBonusStatsDEF),
            std::tuple(4, 1, 2, 3));
  EXPECT_EQ(model.GetFellowNum(), 2);
  // Being consumed does not clear a place in the formation, unlike a deletion notice.
  EXPECT_NE(model.GetCurrentFormationFellow(2), nullptr);

  model.CombineFellow({0, 1, 0, false, 7, 500});
  EXPECT_EQ(std::tuple(partner().m_sLevel, partner().m_unExp), std::tuple(7, 500u));
  model.setLevel({1, 8, 600});
  EXPECT_EQ(std::tuple(partner().m_sLevel, partner().m_unExp), std::tuple(8, 600u));

  // Set on the held fellow, to show that the upgrade leaves it alone and that the partner shows
  // it.
  model.GetFellowData(1)->m_FellowOriginCID = 6;
  model.ClassUpgradeFellow({0, 1, 8, 9, 1, 2, 333});
  EXPECT_EQ(std::tuple(partner().m_FellowCID.id, partner().m_FellowOriginCID.id, partner().m_sLevel, partner().m_unExp,
                       partner().m_sBonusStatsDEF),
            std::tuple(8, 6, 2, 0u, 0));

  model.ClassUpgradeFellow({0, 99});
  // Fellow 99 is unknown, yet its material 1 is consumed. Fellow 1 was the partner, so the partner
  // goes too, and only fellow 3 is left.
  model.CombineFellow({0, 99, 0, false, 7, 500, {{1}}});
  EXPECT_FALSE(model.HasPartnerData());
  EXPECT_EQ(model.GetFellowNum(), 1);
}

}  // namespace
