/*
 * Turns a wish such as "row 17" into finger gestures on a list, and judges them by where the list
 * then stands. reach() waits for rest and repeats drag() by the distance from wayTo() until the
 * row lies in the clip; a text that no row holds yet is first sought page by page in search().
 * Distances run along the list's axis in units of the view, and a positive way leads towards the
 * end. Only the Target is stored, so control() looks the list up anew at each call.
 */
#include "support/robot/list_hand.h"

#include <fmt/format.h>

#include <algorithm>

#include "support/robot/reach.h"
#include "support/robot/sight.h"
#include "ui/lists/list_control.h"

namespace {

constexpr double MARGIN = 4;     // between the finger and an edge
constexpr double SLACK = 1;      // by which a row may lie outside the clip
constexpr double TO_START = 32;  // a move that starts a drag, and so moves nothing yet
// How far the finger must travel in all so that letting go is no click.
constexpr double NO_CLICK = kv_CoreControl::CLICK_AREA + MARGIN;
// One more than the list saves, so that by the release the samples of earlier frames have been
// pushed out: by standing still in drag(), by even motion in fling().
constexpr int FRAMES_OF_SPEED = kv_VelocitySamples::MAXIMUM_SAVED_VELOCITY_COUNT + 1;

std::string nameOf(const ListHand::Row& row) {
  const int* index = std::get_if<int>(&row);
  return index ? fmt::format("row {}", *index) : fmt::format("the row with \"{}\"", std::get<std::string>(row));
}

// The children need not stand in the order of their items, hence the sort. A negative dataIndex
// marks a row without an item, which is left out.
std::vector<kv_ItemRenderer*> rowsWithItems(const kv_ListControl& list) {
  std::vector<kv_ItemRenderer*> rows;
  for (const auto& child : list.Children())
    if (auto* row = dynamic_cast<kv_ItemRenderer*>(child.get()); row && row->dataIndex >= 0) rows.push_back(row);
  std::ranges::sort(rows, {}, &kv_ItemRenderer::dataIndex);
  return rows;
}

// A text must equal the whole text of one part: "bow" does not find "Heron bow".
bool isMeant(kv_ItemRenderer& row, const ListHand::Row& which) {
  if (const int* index = std::get_if<int>(&which)) return row.dataIndex == *index;
  bool hasText = false;
  sight::eachShown(row,
                   [&](kv_CoreControl& part, int) { hasText |= sight::ownText(part) == std::get<std::string>(which); });
  return hasText;
}

}  // namespace

kv_ListControl& ListHand::control() const {
  auto* list = dynamic_cast<kv_ListControl*>(&m_robot.control(m_list));
  if (!list) m_robot.fail(m_list.name + " is no list", m_list.where);
  return *list;
}

// --- Measures ---

ListHand::Span ListHand::along(const kv_Rectangle& box) const {
  return control().horizontalLayout() ? Span{box.left(), box.right()} : Span{box.top(), box.bottom()};
}

// The first child knows the clip that cuts the rows. A list without children has none to ask, so
// its own box stands in.
ListHand::Span ListHand::clip() const {
  const kv_ListControl& list = control();
  return along(list.Children().empty() ? sight::boxOf(list) : sight::clipOf(*list.Children().front()));
}

// Units of the view per unit of the list: a list 200 long that covers 100 of the view gives 0.5,
// and a scroll position of 40 then counts as 20.
double ListHand::scale() const {
  const kv_ListControl& list = control();
  return along(sight::boxOf(list)).length() / along(list.GetLocalBound()).length();
}

double ListHand::position() const {
  const kv_ListControl& list = control();
  return scale() * (list.horizontalLayout() ? list.horizontalScrollPosition() : list.verticalScrollPosition());
}

double ListHand::slot() const {
  const kv_ListControl& list = control();
  return scale() * (list.horizontalLayout() ? list.GetSlotWidth() : list.GetSlotHeight());
}

// --- Asking ---

Target ListHand::row(const Row& which, const std::string& path, Where where) const {
  // Captures copies, so the target may outlive this hand. It searches again at each use, and so
  // follows the item when another row comes to show it.
  const auto finder = [which, path, findList = m_list.find](platform::Stage& stage) {
    Target::Found found = findList(stage);
    const auto* list =
        found.things.size() == 1 ? dynamic_cast<kv_ListControl*>(found.things[0].control.get()) : nullptr;
    if (!list) return Target::Found{.whyNone = found.things.empty() ? found.whyNone : "that is not one list"};
    found = {.whyNone = "no row shows it now"};
    for (kv_ItemRenderer* row : rowsWithItems(*list))
      if (isMeant(*row, which)) found.things.push_back({row});
    // With no fitting row or several, the path is not followed: the caller gets the rows as found,
    // and can tell what is wrong.
    return found.things.size() == 1 ? Target::below(*found.things[0].control, path) : found;
  };
  return {(path.empty() ? "" : path + " in ") + nameOf(which) + " of " + m_list.name, finder, where};
}

std::vector<std::string> ListHand::texts() const {
  std::vector<std::string> texts;
  for (kv_ItemRenderer* row : rowsWithItems(control()))
    if (reach::whyUnseen({row}).empty()) texts.push_back(sight::textOf(*row));
  return texts;
}

kv_ItemRenderer* ListHand::find(const Row& which) const {
  for (kv_ItemRenderer* row : rowsWithItems(control()))
    if (isMeant(*row, which)) return row;
  return nullptr;
}

// --- Reaching a row ---

void ListHand::awaitRest(Where where) {
  m_robot.until([&] { return m_robot.sees(m_list) && !control().isMoving(); }, Robot::PATIENCE_MS, where);
  m_robot.step(where);  // rows follow at a drawing
}

Target ListHand::reach(const Row& which, const std::string& path, Where where) {
  const Target target = row(which, path, where);
  awaitRest(where);
  // The data may still be on its way: row 17 waits for at least 18 items. A negative index never
  // passes, and ends as a timeout.
  if (const int* index = std::get_if<int>(&which))
    m_robot.until([&] { return *index >= 0 && *index < control().DataProvider().length(); }, Robot::PATIENCE_MS, where);
  else search(which, where);

  // One drag is limited by the window, and a way to an undrawn row is a guess, so the way is
  // measured again after each.
  for (double way; std::abs(way = wayTo(which)) > SLACK;)
    if (!drag(way, where)) m_robot.fail(fmt::format("Cannot reach {}: the list does not move", target.name), where);
  return target;
}

void ListHand::search(const Row& which, Where where) {
  m_robot.until([&] { return control().DataProvider().length() > 0; }, Robot::PATIENCE_MS, where);
  // At least one slot, or a list that reports no visible element would be dragged by nothing.
  const double page = std::max(control().GetMaxVisibleElement(), 1) * slot();
  // Each direction ends when the text is found or drag() returns false, as it does at the end of
  // the list.
  for (const double way : {page, -page})
    while (!find(which) && drag(way, where)) continue;
  if (!find(which)) m_robot.fail(fmt::format("There is no {}: no row shows that text", row(which).name), where);
}

// How far the content must move, towards the end. For a row outside the grid it is a guess in the right direction.
double ListHand::wayTo(const Row& which) const {
  const Span room = clip();
  if (const kv_ItemRenderer* found = find(which)) {
    const Span box = along(sight::boxOf(*found));
    const double toStart = box.from - room.from, toEnd = box.to - room.to;
    // The nearest way to 0 between both edges' distances. In a clip from 0 to 100, a row at 90 to
    // 110 gives 10, one at -20 to 10 gives -20, and one at 20 to 40 gives 0. A row longer than the
    // clip that covers it gives 0 too.
    return std::clamp(0.0, std::min(toStart, toEnd), std::max(toStart, toEnd));
  }
  const kv_ListControl& list = control();
  const int* index = std::get_if<int>(&which);
  if (!index) return 0;  // its text has changed meanwhile, which whoever uses the target will tell
  const double itemsInView = double(std::max<std::size_t>(list.Children().size(), 1));
  // Item 20, with item 5 first, 10 children and a clip of 300, is guessed 15 / 10 * 300 = 450
  // away. The guess is at least a slot, so reach() does not take a missing row for one in place.
  const double way = (*index - list.GetFirstItemRendererDataIndex()) / itemsInView * room.length();
  return std::copysign(std::max(std::abs(way), slot()), way);
}

void ListHand::tapInSelected(const Row& which, const std::string& button, Where where) {
  reach(which, button, where);
  if (!find(which)->isSelect()) tap(which, button, where);
  tap(which, button, where);
}

// --- The finger ---

kv_Point ListHand::moved(kv_Point point, double way) const {
  const Span window = along(sight::view());
  double& place = control().horizontalLayout() ? point.x : point.y;
  // Content follows the finger, so moving towards the end takes the finger back, hence the minus.
  // The clamp shortens a long way: from 300 by 500, in a window that begins at 0, the finger stops
  // at 4.
  place = std::clamp(place - way, window.from + MARGIN, window.to - MARGIN);
  return point;
}

// At the edge from which it has the most room.
kv_Point ListHand::pressFor(double way, Where where) {
  const Thing list{&control()};
  const auto isReady = [&] { return reach::whyNotReady(list).empty() && !reach::isAnimated(list); };
  // An animation is waited for but does not fail the drag when patience ends; only a reason from
  // whyNotReady() does.
  for (int waited = 0; !isReady() && waited < Robot::PATIENCE_MS; waited += Robot::FRAME_MS) m_robot.step(where);
  if (const std::string why = reach::whyNotReady(list); !why.empty())
    m_robot.fail(fmt::format("Cannot drag {}: {}", m_list.name, why), where);

  kv_Point spot = reach::spotOn(list);
  (control().horizontalLayout() ? spot.x : spot.y) = way > 0 ? clip().to - MARGIN : clip().from + MARGIN;
  m_robot.pressAt(spot);
  if (!control().IsDragReady())
    m_robot.fail(fmt::format("Cannot drag {}: {}", m_list.name, reach::whyNotPressed(control())), where);
  return spot;
}

// Whether the list has come to rest further that way. The finger stands still before it lets go, so nothing is thrown.
bool ListHand::drag(double way, Where where) {
  const kv_ListControl& list = control();
  const double before = position();
  const double end =
      scale() * (list.horizontalLayout() ? list.maxHorizontalScrollPosition() : list.maxVerticalScrollPosition());
  double goal = before + way;
  // Here the goal is rounded outwards to a whole slot: with slots of 50, from 100 by 30 goes to
  // 150, and by -30 to 50.
  if (list.hasElasticItemEdge || !list.clipContent)
    goal = (way > 0 ? std::ceil(goal / slot()) : std::floor(goal / slot())) * slot();
  // Cut to the scroll range. At either end nothing remains, and false comes back without a press,
  // which is what stops search().
  way = std::clamp(goal, 0.0, end) - before;
  if (std::abs(way) < SLACK) return false;

  // The first move only starts the drag. It grows beyond TO_START when the way is so short that
  // both moves together would stay below NO_CLICK.
  const kv_Point start = moved(pressFor(way, where), std::copysign(std::max(TO_START, NO_CLICK - std::abs(way)), way));
  m_robot.moveTo(start);
  m_robot.moveTo(moved(start, way));
  m_robot.wait(FRAMES_OF_SPEED * Robot::FRAME_MS, where);
  m_robot.release();
  awaitRest(where);
  // Positive only if the list moved in the wanted direction; one that sprang back or stood still
  // gives false.
  return (position() - before) * way > 0;
}

void ListHand::fling(double speed, Where where) {
  kv_Point finger = pressFor(speed, where);
  const double stride = speed * Robot::FRAME_MS;
  // Goes on until the saved speeds all come from this motion and the finger has left the click
  // area.
  for (int frames = 0; frames < FRAMES_OF_SPEED || frames * std::abs(stride) < NO_CLICK; ++frames) {
    const kv_Point next = moved(finger, stride);
    // At the window's edge moved() returns a shorter step. Stopping before it keeps the last
    // speeds even. A stride of 0 would never cover the distance, so it ends here too.
    if (qd_PointHelper::DistSQ(finger, next) < stride * stride - SLACK || stride == 0) break;  // the window ends
    m_robot.moveTo(finger = next);
  }
  m_robot.release();
}
