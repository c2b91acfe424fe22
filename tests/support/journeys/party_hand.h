#pragma once

#include "data/enums/screen_ids.h"
#include "protocol/records/fellow_records.h"
#include "support/journeys/picker_rows.h"
#include "support/robot/list_hand.h"

// What the robot does on the party's screen. Places count from 1 on; a fellow is called by the last digits of its uid.
//   PartyHand party(robot);
//   party.input(3, TAMSIN);
//   party.change(1, BRAM);
//   party.output(2);
class PartyHand {
 public:
  explicit PartyHand(Robot& robot) : m_robot(robot) {}

  ListHand places() { return {m_robot, {UIFileCID::Formation, "list_fellow_slot"}}; }

  void input(int place, std::uint32_t fellow) {
    places().tap(place - 1, "btn_input");
    choose(UIFileCID::Formation_Input, fellow);
  }
  void change(int place, std::uint32_t fellow) {
    select(place);
    places().tap(place - 1, "btn_change");
    choose(UIFileCID::Formation_Change, fellow);
  }
  void output(int place) {
    select(place);
    places().tap(place - 1, "btn_output");
    m_robot.wait(300);
  }
  void select(int place) {
    if (!m_robot.sees(places().row(place - 1, "panel_selected"))) places().tap(place - 1, "label_name");
    m_robot.wait(100);
  }

 private:
  void choose(int picker, std::uint32_t fellow) {
    m_robot.until([&] { return m_robot.isOpen(picker); });
    m_robot.wait(300);
    ListHand list(m_robot, {picker, "list_fellow"});
    const int row = pickerRowOf(list.control(), fellow);
    if (row < 0) m_robot.fail("the picker lacks fellow " + std::to_string(fellow));
    list.tap(row);
    m_robot.wait(200);
    m_robot.picture("picker");
    m_robot.tap(picker, "btn_confirm");
    m_robot.until([&] { return !m_robot.isOpen(picker); });
    m_robot.wait(300);
  }

  Robot& m_robot;
};

// "5.3": the fellows of the three places. It takes the records of the client and of the server.
template <class Places>
std::string partyText(const Places& places) {
  std::string text = "...";
  for (const CFormationData& place : places)
    text.at(std::size_t(place.m_sSlot - 1)) = char('0' + place.m_FellowUID % 16);
  return text;
}
