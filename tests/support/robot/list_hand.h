#pragma once

#include <string>
#include <variant>
#include <vector>

#include "support/robot/robot.h"

class kv_ItemRenderer;
class kv_ListControl;

// What the robot does with one list. A row is named by the index of its item, or by the whole of a text in it; a path
// leads to a control inside that row.
//   ListHand goods(robot, {UIFileCID::StoreBuy, "list_item"});
//   goods.tap("Heron bow", "btn_buy");
//   EXPECT_EQ(robot.text(goods.reach(17, "label_cost")), "40");
class ListHand {
 public:
  using Row = std::variant<int, std::string>;

  ListHand(Robot& robot, Target list) : m_robot(robot), m_list(std::move(list)) {}
  kv_ListControl& control() const;  // fails without one

  // --- Asking, which neither scrolls nor steps ---

  Target row(const Row& which, const std::string& path = "", Where where = Where::current()) const;
  std::vector<std::string> texts() const;  // of each row with an item that shows at least in part, in their order

  // --- Acting ---

  // Drags until the row lies inside the clip and the list rests, and neither selects nor clicks on the way. A text that
  // is in no row yet is looked for up to the end, and then back to the start.
  Target reach(const Row& which, const std::string& path = "", Where where = Where::current());
  void tap(const Row& which, const std::string& path = "", Where where = Where::current()) {
    m_robot.tap(reach(which, path, where));
  }
  // A button that acts only in a selected row: the first tap on it selects.
  void tapInSelected(const Row& which, const std::string& button, Where where = Where::current());
  // Lets go while the finger moves, in points a millisecond; positive: towards the end. The list is left moving.
  void fling(double speed, Where where = Where::current());
  void awaitRest(Where where = Where::current());

 private:
  // Along the list's axis, in units of the view.
  struct Span {
    double from, to;
    double length() const { return to - from; }
  };

  Span along(const kv_Rectangle& box) const;
  Span clip() const;
  double position() const;
  double slot() const;
  double scale() const;

  kv_ItemRenderer* find(const Row& which) const;
  void search(const Row& which, Where where);
  double wayTo(const Row& which) const;
  kv_Point pressFor(double way, Where where);
  kv_Point moved(kv_Point point, double way) const;
  bool drag(double way, Where where);

  Robot& m_robot;
  const Target m_list;
};
