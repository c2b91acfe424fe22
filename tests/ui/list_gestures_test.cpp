/*
 * Plays taps, drags, throws and wheel turns on a list and checks its scroll position, its
 * selection and the events it logs. The stage shows a list of numbered tiles; hold, slide and
 * letGo make up a drag, step and pass let time go by, and settle waits for the movement to end.
 * Rows in a DOWN_4 list are 40 high and four are in view, so ten items end at 240; in ACROSS_4 a
 * slot is 100 wide. The slide that starts a drag does not move the content itself, which the
 * expected positions allow for.
 */
#include "list_stage.h"
#include "ui/lists/page_controller.h"

namespace {

// throwUp moves by frameMs points in every frame: with 10 that is 15 slides of 10, from 155 up to
// 5, and with 75 just two of 75.
struct ListGestures : ListStage {
  double down() const { return list->verticalScrollPosition(); }
  double across() const { return list->horizontalScrollPosition(); }
  // At a point a millisecond, in a list of DOWN_4.
  void throwUp(int frameMs = 10) { hold(50, 155), slide(0, -frameMs, 150 / frameMs, frameMs), letGo(); }
};

// In the rows a star marks a selected tile and a dash an empty slot. A wobble of 20 still taps,
// while a drag of 25 does not, even when it returns to its start. Row 1 ends at 80, so slipping
// from 75 to 85 is no tap either. A quick second tap is dropped when other items have come under
// it, but counts when the same ones were merely filled in anew.
TEST_F(ListGestures, TapsSelectAndDragsDoNot) {
  const auto multi = [&] { list->multiSelection = true, list->beginMultiSelect(), list->setSelectedIndices({0, 2}); };
  const struct {
    const char *name, *attributes;
    std::function<void()> gesture;
    const char *log, *rows;
  } CASES[] = {
      {"tap", "", [&] { tap(50, 50); }, "click1 changesel", "0 1* 2 -"},
      {"tap again", "", [&] { tap(50, 50), tap(50, 50); }, "click1 changesel click1 changesel", "0 1* 2 -"},
      {"double tap on a row that the first has replaced", "",
       [&] { tap(50, 50), fill(3, 10), step(), tap(50, 50), wait(300), tap(50, 50); },
       "click1 changesel click11 changesel", "10 11* 12 -"},
      {"quick taps on two rows", "", [&] { tap(50, 50), fill(3), step(), tap(50, 90); },
       "click1 changesel click2 changesel", "0 1 2* -"},
      {"tap another", "", [&] { list->setSelectedIndex(0), step(), tap(50, 90); }, "click2 changesel", "0 1 2* -"},
      {"wobble", "", [&] { hold(50, 50), slide(20, 0), letGo(); }, "click1 changesel", "0 1* 2 -"},
      {"drag of 25", "", [&] { hold(50, 50), slide(25, 0), slide(-25, 0), letGo(); }, "", "0 1 2 -"},
      {"slip to the next row", "", [&] { list->setSelectedIndex(1), hold(50, 75), slide(0, 10), letGo(); }, "",
       "0 1 2 -"},
      {"release outside, and a later one on the row", "",
       [&] { hold(95, 50), slide(10, 0), letGo(), hold(105, 50), slide(-10, 0), letGo(); }, "", "0 1 2 -"},
      {"release over another screen", "",
       [&] { open(uiDocument("tx='60' height='200'")), hold(55, 50), slide(10, 0), letGo(); }, "", "0 1 2 -"},
      {"empty row", "",
       [&] { list->setSelectedIndex(1), tap(50, 130), log->add(std::to_string(list->selectedIndices().size())); },
       "click-1 changesel 0", "0 1 2 -"},
      {"direct input off", "direct_input='false'", [&] { tap(50, 50), tap(50, 50); }, "changesel click1 changesel",
       "0 1* 2 -"},
      {"several", "", [&] { multi(), tap(50, 90), tap(50, 50), log->add(std::to_string(list->selectedIndex())); },
       "click2 changesel click1 changesel 1", "0* 1* 2 -"},
      {"several, and a double tap", "", [&] { multi(), tap(50, 50), tap(50, 50); }, "click1 changesel", "0* 1* 2* -"},
      {"several, and an empty row", "", [&] { multi(), tap(50, 130); }, "click-1", "0* 1 2* -"},
      {"several are not allowed", "", [&] { list->beginMultiSelect(), tap(50, 10), tap(50, 50); },
       "click0 changesel click1 changesel", "0 1* 2 -"},
      {"out of range", "",
       [&] {
         // Three items make 0 to 2 the valid range, so 3 is out although an empty slot is shown
         // there.
         list->setSelectedIndices({3, 99, -1});
       },
       "", "0 1 2 -"},
      {"hook", "", [&] { list->OnMouseDownBefor = [&] { log->add("hook"); }, tap(300, 50), tap(50, 50); },
       "hook click1 changesel", "0 1* 2 -"},
      {"other items under the finger", "", [&] { hold(50, 50), fill(3, 10), letGo(); }, "", "10 11 12 -"},
      {"the same ones anew", "", [&] { hold(50, 50), fill(0), fill(3), step(), letGo(); }, "click1 changesel",
       "0 1* 2 -"},
      {"in the last row", "", [&] { fill(4), step(), hold(50, 130), fill(4), letGo(); }, "click3 changesel",
       "0 1 2 3*"},
      {"a double tap with the same ones anew between", "", [&] { tap(50, 50), fill(3), step(), tap(50, 50); },
       "click1 changesel click1 changesel", "0 1* 2 -"},
      {"policy on", "scrollpolicy_v='on'", [&] { hold(50, 50), slide(0, 30, 2), restAndLetGo(), settle(); },
       "scrollstart scrollOnBegin scrollcomplete", "0 1 2 -"},
  };
  // Logs the number on the tile and not its index: after fill(3, 10) the tile at index 1 logs
  // click11.
  NumberTile::onHook = [&](NumberTile& tile, std::string_view hook) {
    if (hook == "click") log->add("click" + std::to_string(tile.number()));
  };
  for (const auto& each : CASES) {
    SCOPED_TRACE(each.name);
    showList(std::string(DOWN_4) + ' ' + each.attributes, 3);
    // The step lets the list bring its rows up to date before they are read.
    each.gesture(), step();
    EXPECT_EQ(log->take(), each.log);
    EXPECT_EQ(items(), each.rows);
  }
}

// The first digit is IsCollision, the second IsListCollision. The point 60, 50 lies between two
// tiles one below the other and passes the second test alone; 120, 20, between two tiles side by
// side, passes neither. The last two points lie outside the list.
TEST_F(ListGestures, TheGapsOfALineCountOnlyForTheWiderHitTest) {
  showList("layout_v='true' multiline='true' tx='10' width='220' height='100' itemgab='20' linegab='20'", 9);
  for (const kv_Point point : {kv_Point{60, 20}, {60, 50}, {120, 20}, {60, 130}, {5, 20}})
    log->add(std::to_string(list->IsCollision(point)) + std::to_string(list->IsListCollision(point)));
  EXPECT_EQ(log->take(), "11 01 00 00 00");
}

// Past the edge the content follows by 0.33: a pull of 100 shows 33. At 170 it would be 56.1, but
// the limit is one short of a slot, 39.
TEST_F(ListGestures, APullPastAnEdgeShowsAThirdAndLessThanASlot) {
  showList(DOWN_4, 5);
  hold(50, 0), slide(0, 21), slide(0, 100);
  EXPECT_NEAR(down(), -33, 1e-9);
  slide(0, 70);
  EXPECT_EQ(down(), -39);
  letGo(), settle();
  EXPECT_EQ(log->take(), "scrollstart scrollOnBegin scrollcomplete");

  // Five items end at 40. After the starting slide the finger goes up by 110, which is 70 past the
  // end. Going back by 90 returns to the inside, so the last slide passes the edge anew and
  // scrollOnEnd comes a second time; the slide of 10 further out adds none.
  hold(50, 155), slide(0, -25), slide(0, -100), slide(0, -10), slide(0, 90), slide(0, -90);
  EXPECT_NEAR(down(), 40 + 70 * 0.33, 1e-9);
  EXPECT_EQ(log->take(), "scrollstart scrollOnEnd scrollOnEnd");
  letGo(), pass(220);
  EXPECT_EQ(log->take(), "");
  pass(20);
  EXPECT_EQ(down(), 40);
  EXPECT_EQ(log->take(), "scrollcomplete");
}

TEST_F(ListGestures, AThrowEndsAtAboutTheSamePlaceAtAnyFrameRate) {
  for (const int frameMs : {8, 16, 33}) {
    showList(ACROSS_4, 1000);
    // Far enough from the start that the throw, which runs back towards it, is not cut short by
    // the edge.
    list->scrollToIndex(100);
    hold(5, 20), slide(frameMs, 0, 240 / frameMs, frameMs), release(250, 20);
    const double from = across();
    int ms = 0;
    for (; list->isMoving(); ms += frameMs) step(frameMs);
    EXPECT_NEAR(from - across(), 489.5, 0.1) << frameMs;
    EXPECT_NEAR(ms, 1954, frameMs);
    EXPECT_EQ(log->take(), "scrollstart scrollcomplete");
  }
}

TEST_F(ListGestures, AThrowPassesTheEndAndComesBackUnlessTheEdgesAreHard) {
  for (const bool isElastic : {true, false}) {
    showList(DOWN_4, 10);
    list->hasElasticEdges = isElastic;
    throwUp();
    double farthest = 0;
    for (; list->isMoving(); step()) {
      // The text is only looked at, not taken. A throw that passes the end logs no scrollOnEnd,
      // unlike a pull by the finger.
      ASSERT_EQ(log->text, "scrollstart");
      farthest = std::max(farthest, down());
    }
    EXPECT_EQ(farthest > 250, isElastic);
    EXPECT_EQ(down(), 240);
    EXPECT_EQ(log->take(), "scrollstart scrollcomplete");
  }
}

TEST_F(ListGestures, OnlyAPressOnTheListStopsAThrow) {
  showList(DOWN_4, 1000);
  throwUp(), settle();
  const double undisturbed = down();
  // Back to the same start, so that the two throws can be compared. A tap beside the list and a
  // pointer that leaves must not change where the second one ends.
  list->scrollToPosition(0, 0);
  throwUp(), pass(300), tap(300, 100), input.leave(), settle();
  EXPECT_EQ(down(), undisturbed);

  throwUp(), pass(300), log->take();
  const double stopped = down();
  tap(50, 50), pass(100);
  EXPECT_EQ(down(), stopped);
  EXPECT_EQ(log->take(), "changesel scrollcomplete");

  throwUp(), pass(20);
  const double stoppedSoon = down();
  tap(50, 100), pass(100);
  EXPECT_EQ(down(), stoppedSoon) << "no double tap";
  log->take();

  list->scrollToPosition(0, 0, 1), pass(300), tap(50, 50);
  EXPECT_EQ(log->take(), "scrollstart changesel scrollcomplete");
}

TEST_F(ListGestures, WhoeverScrollsRightAfterATapThatOpenedSomethingTapsNothing) {
  for (const int frameMs : {10, 75}) {
    showList(DOWN_4, 1000);
    // The noted deed makes the press that follows a suspect second tap. It must still scroll, even
    // at 75 ms a frame, where the whole drag is over in two moves.
    tap(50, 150), kv_SecondTap::noteDeed(true), log->take();
    throwUp(frameMs), settle();
    EXPECT_GT(down(), 100);
    EXPECT_EQ(log->take(), "scrollstart scrollcomplete");
  }
}

TEST_F(ListGestures, TheContentFollowsWhileTheClockStandsButIsNotThrown) {
  showList(DOWN_4, 1000);
  qd_TimeHelper::PauseTick(1);
  // The first of the five slides starts the drag and the other four move the content by 30 each,
  // which makes 120. With no time passing there is no speed to go on with, so the list stays there
  // and completes at once.
  hold(50, 155), slide(0, -30, 5), letGo();
  EXPECT_EQ(down(), 120);
  EXPECT_EQ(log->take(), "scrollstart scrollcomplete");
}

TEST_F(ListGestures, TheNextPageArrivesUnderTheFingerWithoutAJump) {
  showList(DOWN_4, 5);
  // Three slides of 25 count, so the list stands 35 past its end of 40, at 40 + 35 * 0.33. With
  // more items that place lies inside, and the next 5 points move it by the full 5 from where it
  // stood.
  hold(50, 155), slide(0, -25, 4);
  EXPECT_EQ(log->take(), "scrollstart scrollOnEnd");
  const double before = down();
  fill(50), slide(0, -5);
  EXPECT_NEAR(down(), before + 5, 1e-9);
}

TEST_F(ListGestures, TheWheelMovesFromItsSecondNotchOn) {
  showList(DOWN_4, 1000);
  // The first notch merely starts the movement and each later one adds 30. About a second without
  // a notch completes it, after which the next series begins with an idle notch again: of the two
  // below just one counts, from 60 to 90.
  for (const double expected : {0, 30, 60}) {
    input.wheel(-2, 50, 50), step();
    EXPECT_EQ(down(), expected);
  }
  pass(990);
  EXPECT_EQ(log->take(), "scrollstart");
  step();
  EXPECT_EQ(log->take(), "scrollcomplete");

  for (int i = 0; i < 2; ++i) input.wheel(-2, 50, 50), step();
  tap(300, 50), pass(100);
  EXPECT_EQ(down(), 90) << "a click elsewhere throws nothing";
}

TEST_F(ListGestures, ItemsSnapByTheRuleOfTheirAxis) {
  // perScroll is the share of a slot that a drag across must pass to go on to the next: at 0.5 a
  // drag of 45 returns to 1900 and one of 55 goes on to 2000, at 0.15 a drag of 20 is enough. Down
  // the page, 30 back from 120 still ends at 120. Without a drag, 200.5 stays across, whereas
  // 120.5 goes to 120 down.
  const struct {
    const char* layout;
    double perScroll, from, by, to;
  } CASES[] = {{ACROSS_4, 0.5, 1900, 45, 1900}, {ACROSS_4, 0.5, 1900, 55, 2000},  {ACROSS_4, 0.15, 200, 20, 300},
               {ACROSS_4, 0.15, 300, -80, 200}, {ACROSS_4, 0.5, 200.5, 0, 200.5}, {DOWN_4, 0.15, 120, -30, 120},
               {DOWN_4, 0.5, 120.5, 0, 120}};
  for (const auto& [layout, perScroll, from, by, to] : CASES) {
    showList(std::string(layout) + " elasticitem='true'", 50);
    list->perScroll = perScroll;
    // One body serves both axes: the unit vector puts the movement on one of them, and the
    // position on the other stays 0, so the sum below is the one that counts.
    const kv_Point along = list->horizontalLayout() ? kv_Point{1, 0} : kv_Point{0, 1};
    list->scrollToPosition(from * along.x, from * along.y), step();
    const double start = by > 0 ? -25 : 25;  // of the drag, which moves nothing yet
    hold(20 + 180 * along.x, 20 + 80 * along.y), slide(start * along.x, start * along.y),
        slide(-by * along.x, -by * along.y);
    letGo(), settle();
    EXPECT_EQ(across() + down(), to) << from << " by " << by;
  }
}

TEST_F(ListGestures, StepsAddUpFromTheLastTargetAndPagesWaitForTheUpdate) {
  showList(std::string(ACROSS_4) + " elasticitem='true'", 7);
  list->setHorizontalScrollPosition(250);
  // The steps are added to the last target and not to the position of 250: 0 + 1 + 1 is slot 2, at
  // 200, and both share one start and one end. Two more would be 400, but seven items end at 300.
  list->scrollThrowTo(1), pass(20), tap(200, 150), list->scrollThrowTo(1), settle();
  EXPECT_EQ(across(), 200);
  list->scrollThrowTo(2), settle();
  EXPECT_EQ(across(), 300);
  EXPECT_EQ(log->take(), "scrollstart scrollcomplete scrollstart scrollcomplete");
  list->scrollToIndex(0), list->scrollThrowTo(1), settle();
  EXPECT_EQ(across(), 100) << "a jump counts as the last movement";
  log->take();

  list->pageWidth = 200;
  // The page is asked for while another scroll is under way, and it replaces that. Until the step
  // the page index still says 0.
  list->scrollToPosition(0, 0, 1), list->scrollToPageIndex(1, -1, 0.1);
  EXPECT_EQ(list->horizontalPageIndex(), 0);
  step(), settle();
  EXPECT_EQ(across(), 200);
  EXPECT_EQ(list->horizontalPageIndex(), 1);
}

TEST_F(ListGestures, TheBarShowsFromTheStartUntilASecondAfterTheEnd) {
  showList(DOWN_4, 1000);
  EXPECT_EQ(list->scrollbaralpha(), 0);
  hold(50, 155), slide(0, -30, 2), pass(300), letGo(), pass(980);
  EXPECT_EQ(list->scrollbaralpha(), 1);
  pass(330);
  EXPECT_EQ(list->scrollbaralpha(), 0);

  list->scrollBarDisplayMode = "fixed", fill(1000);
  throwUp(), settle(), pass(1500);
  EXPECT_EQ(list->scrollbaralpha(), 1);
}

TEST_F(ListGestures, AMovementEndsWhenItsJugglerOrItsScreenDoes) {
  showList(DOWN_4, 5);
  // The juggler loses the movement back from the pull. The list must still return to 0, log its
  // end and let the bar fade, or it would hang past its edge.
  hold(50, 0), slide(0, 40, 3), letGo(), juggler->clear();
  step(), settle(), pass(1400);
  EXPECT_EQ(down(), 0);
  EXPECT_EQ(list->scrollbaralpha(), 0);
  EXPECT_EQ(log->take(), "scrollstart scrollOnBegin scrollcomplete");

  hold(50, 0), slide(0, 40, 3), screen->close(), letGo(), settle();
  EXPECT_EQ(down(), 0) << "closed under the finger";

  showList(DOWN_4, 1000);
  throwUp(), log->take();
  // The test's own handles go too, so that nothing here keeps the list alive while its throw would
  // still be running.
  ui->Destroy(screen.get()), list = nullptr, screen = nullptr;
  pass(3000);
  EXPECT_EQ(log->take(), "");
}

TEST_F(ListGestures, PageMarksGrowFromTheMiddleAndLightTheItemInView) {
  // With more pairs than items the marks stand in the middle, and an odd rest goes to the right: 6
  // pairs for 3 items leave one free on the left and two on the right. The light changes between
  // 129 and 131, not at half a slot. Item 3 has no mark among two pairs, so none is lit, and five
  // items on two pairs show no marks at all.
  const struct {
    int pairs, items;
    double position;
    const char* marks;  // from the left: 'o' plain, '*' lit
  } CASES[] = {{4, 3, 0, "*oo."}, {6, 3, 129, ".o*o.."}, {6, 3, 131, ".oo*.."}, {5, 5, 400, "oooo*"},
               {1, 1, 0, "*"},    {2, 4, 300, "oo"},     {2, 5, 0, ".."},       {3, 0, 0, "..."}};
  for (const auto& [pairs, items, position, marks] : CASES) {
    std::string children = "<Component type='LIST' customid='list' itemrenderer='row.ui.xml' layout_h='true'/>";
    for (int i = 0; i < 2 * pairs; ++i)
      children += "<Component type='IMAGE' imat='1' ty='150' tx='" + std::to_string(i / 2 * 10) + "'/>";
    const auto group = show("type='GROUP'", children);
    list = screen->FindCustomId<kv_ListControl>("list");
    list->setItemRendererClass<NumberTile>();
    const auto pages = kv_Make<kv_ScrollPageController>(list.get());
    list->setHorizontalScrollPosition(77), fill(items);
    EXPECT_EQ(across(), 0);
    list->scrollToPosition(position, 0, 0.1), step(), settle();

    std::string shown;
    // Child 0 is the list. After it come pairs in the same place, the lit image first and the
    // plain one second, so i steps by 2 and a hidden plain image means that the pair is unused.
    for (std::size_t i = 1; i < group->Children().size(); i += 2)
      shown += !group->Children()[i + 1]->visible() ? '.' : group->Children()[i]->visible() ? '*' : 'o';
    EXPECT_EQ(shown, marks) << items << " items at " << position;
    pages->dispose();
  }
}

}  // namespace
