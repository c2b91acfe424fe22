/*
 * Sets up one list for a test, drives it with a finger and a clock, and writes its rows down as
 * text. showList() builds the list with numbered items, the step functions move time on, and
 * draw() lets the list catch up with its position. Rows report their hooks through one static
 * function that all tiles share, so a test that sets it has to mind how long its captures live.
 * The finger functions keep the last point, so hold() comes before slide() and letGo().
 */
#pragma once

#include <functional>
#include <numeric>

#include "base/time/time_helper.h"
#include "control_stage.h"
#include "ui/lists/list_control.h"

// A row for items that are numbers. A test may hang anything on its hooks.
class NumberTile : public kv_TileControl {
 public:
  static inline std::function<void(NumberTile& tile, std::string_view hook)> onHook;

  // Gives -1 without an item or with one that is no int, so -1 is no good as a number for an item.
  int number() const { return dataAs<int>() ? *dataAs<int>() : -1; }
  void setData(kv_ListItem item) override {
    kv_TileControl::setData(item);
    // Reaches the icon that writePanel() puts into each row, which thus follows the item.
    for (const auto& child : Children()) child->setProperty("index", number());
    tell(item ? "data" : "empty");
  }
  bool isSelect() const override { return selected; }
  void onSelect() override { selected = true, tell("select"); }
  void onRemoveSelect() override { selected = false, tell("unselect"); }

 private:
  void InitializedCall() override { tell("made"); }
  void ActivedCall() override { tell("active"); }
  void DeActivedCall() override { tell("inactive"); }
  void OnClick() override { tell("click"); }
  void tell(std::string_view hook) {
    // Runs a copy, because the hook may replace or clear onHook while it is still running.
    if (const auto run = onHook) run(*this, hook);
  }
};

// One list at the view's corner, with red rows, green bars, yellow arrows and a blue selection; all of plain panels.
class ListStage : public ControlStage {
 public:
  static constexpr const char* ACROSS_4 = "layout_h='true' width='400' height='40'";  // rows are 100 by 40
  static constexpr const char* DOWN_4 = "layout_v='true' width='100' height='160'";

  ListStage() {
    writePanel("row", "width='100' height='40'", 0xFFFF0000);
    writePanel("media/ui/bin/common/scrollbar01_h", "width='16' height='8'", 0xFF00FF00);
    writePanel("media/ui/bin/common/scrollbar01_v", "width='8' height='16'", 0xFF00FF00);
    writePanel("media/ui/bin/common/listselection01", "width='3' height='3'", 0xFF0000FF);
    for (const std::string side : {"top", "bottom", "left", "right"})
      writePanel("media/ui/bin/common/scrollarrow01_" + side, "width='8' height='8' tx='-4' ty='-4'", 0xFFFFFF00);
  }
  ~ListStage() override {
    // Goes first, since destroying the screens sets off hooks of the tiles, and the locals that a
    // test's hook refers to are gone by now.
    NumberTile::onHook = nullptr;
    ui->DestoryForce();
    juggler->dispose();
    kv_ScrollArrows::reset();
    qd_TimeHelper::ResetPauseTick();
  }

  void writePanel(const std::string& name, const std::string& attributes, std::uint32_t color) const {
    write(name + ".ui.xml", uiDocument(attributes,
                                       "<Component type='COLORPANEL' inputenable='false' align_h='STRETCH_H' "
                                       "align_v='STRETCH_V' fill_color='" +
                                           std::to_string(color) + "'/><Component type='ICON'/>"));
    kv_DOMAIN::Refresh();
  }

  // With the items 0, 1, 2 …, and its events in the log.
  void showList(const std::string& attributes, int items, const std::string& row = "row.ui.xml") {
    list = show<kv_ListControl>("type='LIST' customid='list' itemrenderer='" + row + "' " + attributes);
    // The class comes before the items, so the rows that get them are number tiles. The handlers
    // follow after fill(), and what the first filling raises at once is not logged.
    list->setItemRendererClass<NumberTile>();
    fill(items);
    using Event = kv_EventType_UIEvent;
    for (const auto* event : {&Event::SCROLL_START, &Event::SCROLL_COMPLETE, &Event::SCROLL_ON_BEGIN,
                              &Event::SCROLL_ON_END, &Event::CHANGE_SELECTION})
      list->SetEventFormHandler(*event, [this, event] { log->add(event->text); });
    step();
  }
  void fill(int items, int from = 0) const {
    // The count must not be negative, as it becomes an unsigned size.
    std::vector<int> numbers(std::size_t(items), 0);
    std::iota(numbers.begin(), numbers.end(), from);
    list->DataProvider().Set(numbers);
  }

  // A frame with the juggler, and with a drawing that goes nowhere.
  void step(int ms = 10) { stepUnseen(ms), draw(); }
  void stepUnseen(int ms = 10) {
    frame(ms);
    // The juggler counts in seconds, so 10 ms are 0.01; the events flushed next include those that
    // this update has queued.
    juggler->Update(ms / 1000.0);
    qd_EventHelper::ForceFlush();
  }
  void draw() const {
    ui->Render(*engine->Renderer());
    engine->Renderer()->ClearScreen();
  }
  void pass(int ms) {
    // Goes in whole steps of 10, so 25 runs three of them, which is 30 ms.
    for (; ms > 0; ms -= 10) step();
  }
  void settle() {
    // Gives up after 2000 steps, or 20 seconds of the stage's time, so a list that does not come
    // to rest cannot hang the test.
    for (int i = 0; i < 2000 && list->isMoving(); ++i) step();
  }

  // The finger goes on from where it is, by so much in each of so many frames.
  void hold(double x, double y) { m_finger = {x, y}, press(x, y); }
  void slide(double dx, double dy, int frames = 1, int ms = 10) {
    while (frames-- > 0) m_finger = {m_finger.x + dx, m_finger.y + dy}, input.move(m_finger.x, m_finger.y), step(ms);
  }
  void letGo() { release(m_finger.x, m_finger.y), step(); }
  void restAndLetGo() { pass(100), letGo(); }

  // The rows by their numbers in the grid: "3@0,-20 4*@0,20 -@0,60" has item 4 marked, and one row without an item.
  static std::string rowsOf(const kv_ListControl& shown, bool withPlaces = true) {
    std::vector<std::string> rows(shown.Children().size());
    for (const auto& child : shown.Children()) {
      const auto& tile = dynamic_cast<const NumberTile&>(*child);
      // Children may come in another order than the grid, so each text goes to the place its index
      // names. An index outside the rows throws, and so does a child that is no NumberTile at the
      // cast.
      std::string& text = rows.at(std::size_t(tile.index));
      text = (tile.data() ? std::to_string(tile.number()) : "-") + (tile.selected ? "*" : "");
      if (withPlaces) text += '@' + std::to_string(tile.local_x()) + ',' + std::to_string(tile.local_y());
    }
    Log all;
    for (const std::string& row : rows) all.add(row);
    return all.take();
  }
  std::string items() const { return rowsOf(*list, false); }

  kv_Ref<kv_Juggler> juggler = kv_Make<kv_Juggler>();
  kv_Ref<kv_ListControl> list;

 private:
  kv_Point m_finger;
};
