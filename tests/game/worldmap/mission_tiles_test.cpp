/*
 * Builds rows for the mission lists, lets the real tiles draw them and compares the texts and
 * pictures they show with expected strings. The helpers at the top make a table row, an event and
 * a list item out of short arguments; the two fixtures differ in the stage they load. After the
 * look of the tiles comes their behaviour under the robot's taps: which rows can be selected, and
 * when a button opens the next screen.
 */
#include "base/time/utc_helper.h"
#include "data/enums/screen_ids.h"
#include "data/tables/world/mission_tables.h"
#include "game/multiplayer/multi_tile.h"
#include "game/worldmap/mission_tile.h"
#include "support/stages/tile_stage.h"
#include "ui/controls/slice_panel.h"

namespace {

const kv_MissionExInfoType* missionNamed(std::string_view key) {
  return kv_DataFactory::MissionEx().Get(MissionCID::names().value(key));
}

CGameEventData eventCalled(const std::string& title, bool isEmergency, int secondsLeft) {
  CGameEventData event;
  event.m_wstrTitle = title, event.m_bIsEmergency = isEmergency;
  // Counted from the current time, so a negative number gives an event that has already ended.
  event.m_nExpiredDate = int(qd_UTCHelper::RemoteUTCSeconds()) + secondsLeft;
  return event;
}

kv_ListItem offer(std::string_view key, std::optional<CGameEventData> event, const std::string& state) {
  const auto row = kv_Make<kv_TileMissionData>();
  row->missionExInfo = missionNamed(key), row->gameEvent = std::move(event);
  // The state is read from both ends: "locked new" is closed and new, "clear" is open and cleared,
  // and an empty text is open without a mark.
  row->bIsOpenMission = !state.starts_with("locked");
  row->bIsNewMission = state.ends_with("new"), row->bIsClearMission = state.ends_with("clear");
  return row;
}

struct MissionTiles : TileStage {
  MissionTiles() : TileStage("mission_rows") {}
};

TEST_F(MissionTiles, TellTheirKindTheirEventAndOneMark) {
  ChangedRow unknown(missionNamed("forest_01"));
  // Changed before the list is built. forest_01 is the sixth item and has no expected string
  // below: a progress type without a picture only has to get through the drawing.
  unknown->m_eMissionProgressType = -1;
  auto& missions =
      list<kv_TileMission>("list_missions", {offer("bridge_at_dusk", {}, "clear"), offer("bog_01", {}, "new"),
                                             offer("wolf_moon", eventCalled("Moon", true, 9000), "locked new"),
                                             offer("old_thirst", eventCalled("Thirst", false, -1), ""),
                                             offer("dragon_01", {}, "locked clear"), offer("forest_01", {}, "")});
  robot.picture("missions");
  // The events have 9000 seconds and -1 second left, which read "2 h", rounded down, and "over".
  // The locked rows, the third and the fifth, show neither new.png nor clear.png although their
  // states ask for one.
  const char* rows[] = {
      "normal.png|The bridge at dusk|ELEMENTAL 3|Lv 1|clear.png|", "normal.png|The low bog|ELEMENTAL 2|Lv 4|new.png|",
      "normal.png|icon|icon|Moon|2 h|Wolf moon|ELEMENTAL 3|Lv 5|",
      "normal.png|Thirst|over|The old thirst|icon|icon|ELEMENTAL 1|Lv 12|", "normal.png|The spring|ELEMENTAL 1|Lv 8|"};
  for (int i = 0; i < int(std::size(rows)); ++i) {
    const kv_ItemRenderer& tile = *missions.GetItemRenderer(i);
    EXPECT_EQ(dump(tile), rows[i]);
    // The lock belongs to indices 2 and 4, the emergency sign to index 2 alone: the event of index
    // 3 is no emergency.
    EXPECT_EQ(std::pair(tile.Is_UIControlVisible("img_lock"), tile.Is_UIControlVisible("img_emergency")),
              std::pair(i == 2 || i == 4, i == 2));
  }
  expectReusable(missions);

  ListHand hand(robot, missions);
  hand.tap("The low bog");
  robot.until([&] { return missions.selectedIndex() == 1; });
  // Row 4 is locked. The tap lands inside it, and the selection must stay on row 1.
  robot.tapAt({robot.box(hand.row(4)).x + 200, robot.box(hand.row(4)).y + 50});
  robot.wait(200);
  EXPECT_EQ(missions.selectedIndex(), 1);
}

struct MultiTiles : TileStage {
  MultiTiles() : TileStage("multi_rows") {}
};

TEST_F(MultiTiles, ASecondTapOnTheButtonOpensTheBriefOfWhatMayBeEntered) {
  using Row = kv_TileMulti::Row;
  const auto* wood = missionNamed("forest_01");
  ChangedRow mill(missionNamed("mill_01"));
  mill->m_Condition.m_eEntering_Condition_Type = MissionConditionType::BaseLv;
  // A level the player does not have, so the third row stays closed and its button must be off,
  // both to the eye and to input.
  mill->m_Condition.m_nEntering_Condition_Value = 99;
  auto& missions =
      list<kv_TileMulti>("list_missions", {kv_ToListItem(Row{wood, eventCalled("Wolves", false, 90000)}),
                                           kv_ToListItem(Row{missionNamed("bog_01"), eventCalled("Rain", true, 90)}),
                                           kv_ToListItem(Row{missionNamed("mill_01"), {}})});
  const auto& button = missions.GetItemRenderer(2)->FindCustomId_Safety("ID_btn_challenge");
  EXPECT_EQ(std::pair(button.IsEnable(), button.inputenable), std::pair(false, false));
  // 90 seconds read as "1 min", again rounded down. The row without an event says that it is open
  // at all times and leaves the field for the time empty.
  EXPECT_EQ(dump(*missions.GetItemRenderer(1)), "ELEMENTAL 2|Rain|1 min|The low bog|Lv 4|Challenge|");
  EXPECT_EQ(dump(*missions.GetItemRenderer(2)), "ELEMENTAL 4|Open at all times||The mill race|Lv 6|Challenge|");
  expectReusable(missions);
  ListHand hand(robot, missions);
  // The first tap on the button must not open the brief yet; the second one on the same row does.
  hand.tap(0, "ID_btn_challenge");
  robot.wait(200);
  EXPECT_FALSE(robot.isOpen(UIFileCID::MultiMissionBrief));
  robot.picture("multi");
  hand.tap(0, "ID_btn_challenge");
  robot.until([&] { return robot.isOpen(UIFileCID::MultiMissionBrief); });
}

}  // namespace
