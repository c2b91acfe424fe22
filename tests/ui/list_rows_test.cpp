/*
 * Checks a list that keeps a few row controls and gives them other items as its position moves.
 * Most tests show a list through the stage, scroll it or change its items, and compare its rows,
 * written as text, with what the sizes demand. Scrolling reaches the rows at the next draw(),
 * while a change of the items rebinds them inside the call, so where a draw() stands or is left
 * out matters to what is checked. Hooks and events go to one log, failed loads to another.
 */
#include <random>

#include "list_stage.h"
#include "ui/animation/animation_record.h"
#include "ui/animation/animator.h"
#include "ui/animation/play_info.h"
#include "ui/documents/data_forms.h"
#include "ui/lists/kept_places.h"

namespace {

using ListRows = ListStage;

TEST_F(ListRows, TheGridFollowsFromTheBoxTheGapsAndTheItems) {
  // Rows are 100 by 40, and the range is the content less the box: 20 rows in a width of 250 give
  // 20 * 100 - 250 = 1750. Position 250 then starts with item 2 at 2 * 100 - 250 = -50. A clipped
  // list that can scroll has one row more than fill its box, here 3 + 1; with two items it has
  // just the 3, the last one empty.
  const struct {
    const char* attributes;
    int items;
    double position, range;
    const char* rows;
  } CASES[] = {
      {"layout_h='true' width='250'", 2, 0, 0, "0@0,0 1@100,0 -@200,0"},
      {"layout_h='true' width='250'", 20, 250, 1750, "2@-50,0 3@50,0 4@150,0 5@250,0"},
      {"layout_h='true' width='250'", 20, -30, 1750, "0@30,0 1@130,0 2@230,0 3@330,0"},
      {"layout_h='true' width='100'", 20, -130, 1900, "0@130,0 1@230,0"},
      {"layout_h='true' layout_v='true' width='210' itemgab='10'", 3, 110, 110, "1@0,0 2@110,0 -@220,0"},
      {"layout_h='true' width='250' clipcontent='false'", 20, 150, 1750, "1@0,0 2@100,0"},
      {"layout_h='true' width='50' clipcontent='false'", 1, 0, 50, ""},
      {"layout_h='true' multiline='true' width='100' height='85' linegab='5'", 9, 100, 800,
       "1@0,0 2@100,0 3@0,45 4@100,45"},
      {"layout_v='true' multiline='true' width='206' height='40' itemgab='4' linegab='6'", 5, 50, 88,
       "2@0,-6 3@106,-6 4@0,38 -@106,38"},
      {"layout_v='true' height='40'", 0, 0, 0, "-@0,0"},
  };
  for (const auto& [attributes, items, position, range, rows] : CASES) {
    SCOPED_TRACE(attributes);
    showList(attributes, items);
    const bool isAcross = list->horizontalLayout();
    list->scrollToPosition(isAcross ? position : 0, isAcross ? 0 : position);
    draw();
    EXPECT_EQ(rowsOf(*list), rows);
    EXPECT_EQ(isAcross ? list->maxHorizontalScrollPosition() : list->maxVerticalScrollPosition(), range);
  }
}

// A width of 550 takes 6 + 1 rows. From position 0 to 250 they go from items 0 to 6 to items 2 to
// 8, so the two that held 0 and 1 get 7 and 8, and the other five are not touched.
TEST_F(ListRows, OnlyThoseThatGoRoundGetAnotherItem) {
  showList("layout_h='true' width='550'", 20);
  NumberTile::onHook = [&](NumberTile& tile, std::string_view hook) {
    if (hook == "data" || hook == "made") log->add(std::to_string(tile.number()));
  };
  const auto boundAt = [&](double position) {
    return list->setHorizontalScrollPosition(position), draw(), log->take();
  };
  EXPECT_EQ(boundAt(250), "7 8");
  EXPECT_EQ(boundAt(150), "1");
  EXPECT_EQ(boundAt(200), "8");
  EXPECT_EQ(boundAt(299), "");
  // This position is replaced before a draw, so it binds nothing: the rows go straight from 2 to 8
  // to 5 to 11.
  list->setHorizontalScrollPosition(0);
  EXPECT_EQ(boundAt(500), "9 10 11");
  EXPECT_EQ(items(), "5 6 7 8 9 10 11");
  EXPECT_FALSE(list->GetItemRenderer(4) || list->GetItemRenderer(12));

  list->DataProvider().setItemAt(kv_ToListItem(60), 6), list->DataProvider().setItemAt(kv_ToListItem(10), 1);
  EXPECT_EQ(log->take(), "60");
  // Index 19 ends at the last position, 20 * 100 - 550 = 1450; 20 and -1 name no item and leave it
  // there.
  for (const int index : {19, 20, -1}) list->scrollToIndex(index);
  EXPECT_EQ(list->horizontalScrollPosition(), 1450);
}

// Several things happen between two drawings.
TEST_F(ListRows, AreAlwaysThoseOfAFreshList) {
  const char* LAYOUTS[] = {ACROSS_4,
                           DOWN_4,
                           "layout_h='true' width='350' height='40' itemgab='7' elasticitem='true'",
                           "layout_h='true' multiline='true' width='330' height='130' itemgab='-9' linegab='5'",
                           "layout_v='true' multiline='true' width='310' height='190' itemgab='3' linegab='5'",
                           "layout_v='true' multiline='true' width='250' height='190' clipcontent='false'"};
  std::mt19937 dice(18);
  const auto below = [&](int limit) { return int(dice() % unsigned(limit)); };
  for (const std::string layout : LAYOUTS) {
    showList(layout, 60);
    kv_ListCollection& data = list->DataProvider();
    // A second list with the same attributes, which gets its state in one go. Where the two
    // differ, the first has kept something from its earlier deeds.
    const auto fresh =
        kv_Ref(make(uiDocument("", "<Component type='LIST' customid='list' itemrenderer='row.ui.xml' " + layout + "/>"))
                   ->FindCustomId<kv_ListControl>("list"));
    const auto moveFinger = [&] { input.move(below(400), below(200)), stepUnseen(5 + below(40)); };
    // Some indices lie outside the items: a removal may name the one just behind the end, a
    // selection one that is long gone. The + 1 also keeps the limit above zero for an empty list,
    // as below() divides by it.
    const std::function<void()> DEEDS[] = {
        [&] { press(below(100), below(40)), moveFinger(), moveFinger(); },
        moveFinger,
        [&] { release(below(400), below(200)); },
        [&] { tap(below(400), below(200)); },
        [&] { stepUnseen(below(300)); },
        [&] { list->scrollToIndex(below(60)); },
        [&] { list->scrollToPosition(list->horizontalScrollPosition() + below(301) - 150, below(9) * 40); },
        [&] { fill(below(80), below(1000)); },
        [&] { data.addItemAt(kv_ToListItem(below(1000)), below(data.length() + 1)); },
        [&] { data.removeItemAt(below(data.length() + 1)); },
        [&] { data.setItemAt(kv_ToListItem(below(1000)), list->GetFirstItemRendererDataIndex() + below(8)); },
        [&] { list->setSelectedIndex(list->GetFirstItemRendererDataIndex() + below(8)); },
        [&] {
          list->addSelection({below(30), below(30)});
        },
        [&] { list->setMultiLine(list->multiLine()); },
    };
    for (int round = 0; round < 250; ++round) {
      for (int deeds = 1 + below(3); deeds > 0; --deeds) DEEDS[below(std::size(DEEDS))]();
      draw();
      // Copied after the draw, which may still move the position, as when fewer items have
      // shortened the range.
      fresh->scrollToPosition(list->horizontalScrollPosition(), list->verticalScrollPosition());
      fresh->setItemRendererClass<NumberTile>();
      fresh->DataProvider().Set(data.data());
      fresh->setSelectedIndices(list->selectedIndices());
      fresh->ValidateList();
      ASSERT_EQ(rowsOf(*list), rowsOf(*fresh)) << layout << ", round " << round;
      for (const auto& child : list->Children()) {
        const auto& tile = static_cast<const NumberTile&>(*child);
        ASSERT_EQ(tile.data().get(), data.getItemAt(list->GetFirstItemRendererDataIndex() + tile.index));
        // addSelection() may be given the same index twice, so the count can be above one.
        ASSERT_EQ(tile.selected, tile.data() && std::ranges::count(list->selectedIndices(), tile.dataIndex) > 0);
      }
    }
    release(0, 0);
  }
}

TEST_F(ListRows, AChangeOfTheItemsShowsInsideTheCall) {
  showList(DOWN_4, 30);
  kv_ListCollection& data = list->DataProvider();
  list->scrollToIndex(20), list->setSelectedIndices({21, 23});
  data.removeAll(), fill(30, 100);
  EXPECT_EQ(items(), "120 121 122 123 124") << "the position stays, the selection goes";

  list->setSelectedIndices({21, 23});
  // Index 21 leaves the selection with its item, while 23 stays 23 and so marks 124, which has
  // moved up from 24.
  data.removeItemAt(21);
  EXPECT_EQ(items(), "120 122 123 124* 125") << "indices are not renumbered";

  // The position is still 800, past the six items, until the draw brings it down to the new end, 6
  // * 40 - 160 = 80, where item 2 comes first.
  fill(6);
  EXPECT_EQ(items(), "- - - - -");
  draw();
  EXPECT_EQ(items(), "2 3 4 5 -") << "back in range";
  // Five items end at 5 * 40 - 160 = 40, so index 1 comes first, and that is the number 2 again.
  data.removeItemAt(0);
  EXPECT_EQ(items(), "2 3 4 5 -");
  EXPECT_EQ(log->take(), "");
}

TEST_F(ListRows, ItemsAndSharedSequencesOutliveTheirList) {
  showList(DOWN_4, 0);
  const auto shared = kv_Make<kv_ListOf<kv_ListValue<int>>>();
  for (int i = 0; i < 20; ++i) shared->items.push_back(kv_Make<kv_ListValue<int>>(i));
  kv_ListCollection& data = list->DataProvider();
  data.SetReference(shared);
  EXPECT_FALSE(data.addItem(kv_ToListItem(std::string("another kind"))));
  EXPECT_FALSE(list->GetItemRenderer(0)->dataAs<std::string>() || list->GetItemRenderer(0)->dataAs<kv_FormItem>());

  // The list still has the range of 20 items, so position 200 holds and index 5 comes first, but
  // the rows read the sequence itself and find just 5 and 6.
  shared->items.resize(7);  // and no reset
  list->setVerticalScrollPosition(200), draw();
  EXPECT_EQ(items(), "5 6 - - -");

  // removeAll() lets go of the shared sequence without emptying it: its 7 items are still there at
  // the end.
  data.removeAll(), data.SetReference(shared);
  list->setItemRendererClass<kv_ItemRenderer>(), draw();
  ui->Destroy(screen.get());
  ASSERT_EQ(shared->length(), 7);
  for (const auto& item : shared->items) EXPECT_FALSE(item->IsGone());
}

// The sanitizers watch, and no row may be left behind.
TEST_F(ListRows, EveryHookMayDoAnythingToItsList) {
  struct OtherTile : NumberTile {};
  const std::function<void(NumberTile&)> DEEDS[] = {
      [&](NumberTile&) { list->DataProvider().removeAll(); },
      [&](NumberTile&) { fill(40, 100); },
      [&](NumberTile&) { list->DataProvider().removeItemAt(0); },
      [&](NumberTile&) { list->setItemRendererClass<OtherTile>(); },
      [&](NumberTile&) { list->setSelectedIndex(2), list->scrollToIndex(1), list->ValidateList(); },
      [&](NumberTile&) { list->dispose(); },
      [&](NumberTile&) { ui->Destroy(screen.get()); },
  };
  for (const std::string_view wanted : {"click", "select", "unselect", "data", "empty", "made", "active", "inactive"})
    for (std::size_t deed = 0; deed < 2 * std::size(DEEDS); ++deed) {
      SCOPED_TRACE(std::string(wanted) + ' ' + std::to_string(deed));
      showList(DOWN_4, 3);
      std::vector<kv_Ref<NumberTile>> tiles;
      // Deed 5, for example, is DEEDS[2] at the second call. The count goes on below zero, so the
      // deed runs once even if it sets off the same hook again.
      int calls = deed % 2 ? 2 : 1;  // the first call of the hook does it, or the second
      NumberTile::onHook = [&](NumberTile& tile, std::string_view hook) {
        tiles.emplace_back(&tile);
        if (hook == wanted && --calls == 0) DEEDS[deed / 2](tile);
      };
      // The taps hit rows 1 and 2, so the second also unselects the first; the longer list then
      // needs a fifth tile.
      for (const int y : {50, 90}) tap(50, y), step();
      fill(30), step();
      if (!list->IsGone()) list->setItemRendererClass<NumberTile>();
      step(), step();
      EXPECT_LE(calls, 0);
      if (!list->IsGone()) {
        EXPECT_EQ(list->Children().size(), list->maxVerticalScrollPosition() > 0 ? 5u : 4u);
        for (const auto& child : list->Children()) {
          const auto& tile = static_cast<const NumberTile&>(*child);
          EXPECT_EQ(tile.data().get(),
                    list->DataProvider().getItemAt(list->GetFirstItemRendererDataIndex() + tile.index));
          EXPECT_TRUE(tile.IsActivated());
        }
      }
      // The hook refers to locals of this pass, so it has to go before they do and before the next
      // list is shown.
      NumberTile::onHook = nullptr;
      ui->DestoryForce();
      for (const auto& tile : tiles) EXPECT_TRUE(tile->IsGone());
    }
}

TEST_F(ListRows, AListThatCannotShowItsItemsIsAMiss) {
  write("broken.ui.xml", uiDocument("", "<Component type='NOTHING'/>")), kv_DOMAIN::Refresh();
  showList(DOWN_4, 3, "missing.ui.xml");
  EXPECT_EQ(misses->take(), "file:missing.ui.xml list:list");
  EXPECT_EQ(list->GetFirstItemRendererDataIndex(), -1);
  EXPECT_EQ(list->GetSlotWidth() * list->GetSlotHeight() * list->GetMaxVisibleElement(), 1);
  // None of this reports the miss again, as the next take() shows.
  tap(10, 10), list->scrollToIndex(1), step();
  showList(DOWN_4, 3, "broken.ui.xml");
  EXPECT_EQ(misses->take(), "file:broken.ui.xml list:list");
  showList("", 3);
  EXPECT_EQ(misses->take(), "list:list");
  EXPECT_EQ(items(), "");

  showList(DOWN_4, 0);
  list->setItemRendererClass(makeControl<kv_CoreControl>);
  fill(9), draw();
  EXPECT_EQ(misses->take(), "list:list");

  fill(9), list->setItemRendererClass<NumberTile>(), draw();  // too late for the range, but no miss
  EXPECT_EQ(items(), "0 1 2 3");
  EXPECT_EQ(list->maxVerticalScrollPosition(), 0);
}

TEST_F(ListRows, SlotsOfNoSizeAndWildPositionsEndSomewhere) {
  write("thin.ui.xml", uiDocument("width='0' height='0'")), kv_DOMAIN::Refresh();
  // With rows of 0 by 0 the gap alone sets them apart: by nothing, backwards, or by the ends of a
  // 32-bit int. The number of rows must stay bounded all the same.
  for (const std::string gap : {"0", "-50", "2147483647", "-2147483648"}) {
    showList("layout_v='true' multiline='true' width='400' height='200' itemgab='" + gap + "' linegab='" + gap + "'", 9,
             "thin.ui.xml");
    EXPECT_LE(std::ssize(list->Children()), kv_RowGrid::MAX_CELLS);
    for (const double position : {1e300, -1e300, double(NAN), double(INFINITY)})
      list->setVerticalScrollPosition(position), draw(), list->GetItemRenderer(INT32_MAX);
    EXPECT_EQ(list->verticalScrollPosition(), 0);
  }
}

TEST_F(ListRows, APlainRowFillsItsFormsAndEmptiesThem) {
  write("forms.ui.xml", uiDocument("width='100' height='40'", "<Component type='GROUP' customid='box'/>",
                                   "<DataForm customid='box' property='width' value='7' empty='1'/>"
                                   "<DataForm customid='box' property='height' value='38' empty='2'/>"
                                   "<EventForm customid='box' property='evt_click'/>"));
  kv_DOMAIN::Refresh();
  showList(DOWN_4, 0, "forms.ui.xml");
  list->setItemRendererClass<kv_ItemRenderer>();
  const kv_UIHandler buy = [&] { log->add("bought"); };
  // Row 0 takes its width from the item, 60, and its height from the form, as the item brings one
  // value. Row 1 has an item without forms and gets both form values, 7x38, and row 2 has no item
  // and gets the empty ones, 1x2.
  list->DataProvider().Set({kv_Make<kv_FormItem>(std::vector<kv_UIValue>{60}, std::vector{buy}), kv_ToListItem(5)});
  for (const int index : {0, 1, 2}) {
    const kv_CoreControl& box = *list->GetItemRenderer(index)->FindCustomId("box");
    log->add(std::to_string(box.width()) + 'x' + std::to_string(box.height()));
  }
  tap(10, 10);
  EXPECT_EQ(log->take(), "60x38 7x38 1x2 changesel bought");
}

TEST_F(ListRows, ThoseThatAreStillNeededGoOnWhileTheirPageRedraws) {
  showList(DOWN_4, 30);
  const kv_Ref tile = list->GetItemRenderer(2);
  kv_AnimationRecord{.name = "blink", .objects = {{.tracks = {{"LocalColor.MA", {{100, 0, 1}}}}}}}.insertInto(*tile);
  tile->GetAnimationPlayInfo()["VISIBLE"] = {.TargetName = "blink", .LoopCount = -1};
  tile->setVisible(true);
  NumberTile::onHook = [&](NumberTile& row, std::string_view hook) {
    if (hook == "active" || hook == "inactive") log->add(std::string(hook) + std::to_string(row.index));
  };
  const auto redrawWith = [&](int items) {
    // It lives to the end of the lambda and so spans the whole fill().
    const kv_KeptPlaces redrawing;
    fill(items);
  };
  redrawWith(30);
  EXPECT_EQ(log->take(), "");
  EXPECT_EQ(list->GetItemRenderer(2), tile.get());
  EXPECT_TRUE(tile->GetAnimator().IsPlayedAnimation());
  // Three items still get the four rows that fill the box, so row 3 stays active without an item,
  // and the fifth row goes.
  redrawWith(3);
  EXPECT_EQ(log->take(), "inactive4");
  redrawWith(30);
  EXPECT_EQ(log->take(), "inactive3 active3 active4") << "row 3 was empty, so it comes in anew";
}

TEST_F(ListRows, ATileWaitsItsDelayOnceForEachRow) {
  showList(DOWN_4, 30);
  const kv_Ref tile = list->GetItemRenderer(3);
  kv_AnimationRecord{.name = "fade", .objects = {{.tracks = {{"LocalColor.MA", {{100, 0, 1}}}}}}}.insertInto(*tile);
  tile->GetAnimationPlayInfo()["SHOW"] = {.TargetName = "fade", .DelayTime = 50, .LoopCount = 0, .PlaySpeed = 9};
  // The wait depends on the row's place: row 3 is still unseen after 240 ms, though the delay
  // itself is 50, and is about half faded in at 300.
  ASSERT_TRUE(tile->OnAnimationPlayInfo("SHOW"));
  pass(240);
  EXPECT_EQ(tile->LocalColor().MA(), 0);
  pass(60);
  EXPECT_NEAR(tile->LocalColor().MA(), 0.5, 0.11);
}

// --- The picture ---

TEST_F(ListRows, PicturesDoNotBlinkAtAReset) {
  paint("dot.png", "g");
  write("pictured.ui.xml", uiDocument("width='8' height='8'", "<Component type='IMAGELOADABLE' image='dot.png'/>"));
  kv_DOMAIN::Refresh();
  showList("layout_h='true' width='24' height='8'", 3, "pictured.ui.xml");
  ASSERT_EQ(spots(), "ggg");
  for (int reset = 0; reset < 3; ++reset) {
    fill(3);
    EXPECT_EQ(spotsNow(), "ggg");
  }
}

TEST_F(ListRows, AreClippedWithTheSelectionWhileBarAndArrowsAreNot) {
  writePanel("small", "width='16' height='8'", 0xFFFF0000);
  // Rows of 8 with a gap of 8 stand 16 apart, so the range is 12 * 16 - 8 - 48 = 136. The clip
  // begins 4 below the list's top and cuts into row 0, which is why the first red is row 1.
  showList(
      "layout_v='true' tx='4' ty='4' width='16' height='48' itemgab='8' arrow_top='true' arrow_bottom='true' "
      "clip_left='-4' clip_top='4' clip_right='16' clip_bottom='44'",
      12, "small.ui.xml");
  EXPECT_EQ(spotsNow(), "//rr//rr// y");

  // Item 5 stands at 5 * 16 - 64 = 16; position 80 moves it to 0, position 48 to 32.
  list->setSelectedIndex(5), list->setVerticalScrollPosition(64);
  EXPECT_EQ(spotsNow(), " y//bb//rr// y");
  list->setVerticalScrollPosition(80);
  EXPECT_EQ(spotsNow(), " y//rr//rr// y") << "the selected row lies outside the clip";
  // This is the end of the range, so the lower arrow goes, just as the upper one is missing at 0.
  list->setVerticalScrollPosition(136), list->setScrollbaralpha(1);
  EXPECT_EQ(spotsNow(), " y/rr//rr/  g/rrg");
  list->setVerticalScrollPosition(48), list->setScrollbaralpha(0);
  EXPECT_EQ(spotsNow(), " y//rr//bb// y") << "it comes back with its item";

  list->setTopScrollArrowSkin("media/ui/bin/common/scrollbar01_v.ui.xml");
  list->setSelectedIndices({});
  EXPECT_EQ(spotsNow(), " g/ g/rr//rr// y");
  // Unclipped, a fourth row shows at 48, past the box, and the arrows are no longer drawn.
  list->scissorClipping.reset();
  EXPECT_EQ(spotsNow(), "rr//rr//rr//rr");
}

}  // namespace
