/*
 * Checks a control that builds a header for each of its contents and shows one content at a time.
 * Its children are the headers and the selected content; the other contents are held aside and
 * must still end with it. Tests select by tap or by index and then read the list of children, the
 * picture or the bounds.
 */
#include "ui/controls/tab_navigator.h"

#include <fmt/format.h>

#include "control_stage.h"

namespace {

struct Tabs : ControlStage {
  // With headers of 24, 16 and 16. Each content shows one cell in its corner.
  kv_Ref<kv_TabNavigator> three(const std::string& attributes = "") {
    std::string contents;
    for (const int tab : {0, 1, 2})
      contents += fmt::format("<content customid='c{}' tabsize='{}'><Component type='IMAGE' imat='{}'/></content>", tab,
                              tab == 0 ? 24 : 16, tab + 1);
    return show<kv_TabNavigator>(
        "type='TAB_NAVIGATOR' width='72' height='48' header_height='8' header_padding='8' body_padding='8' "
        "tab_panel='2' tab_sel_panel='3' " +
            attributes,
        contents);
  }

  // Headers by their left edges, the one that covers the selected one in brackets.
  static std::string childrenOf(const kv_TabNavigator& tabs) {
    std::string text;
    for (const auto& child : tabs.Children()) {
      // The position alone is not the edge, since the bounds may start away from the origin; their
      // sum is what a test can compare.
      const double left = child->local_x() + child->GetLocalBound().x;
      if (child->GetType() == kv_TabContent::TYPE) text += child->GetCustomID() + ' ';
      else text += child->inputenable ? fmt::format("{} ", left) : fmt::format("[{}] ", left);
    }
    return text;
  }
};

// The headers start after the padding at 8, then at 8 + 24 = 32 and 32 + 16 = 48. The tap at 50
// therefore selects the third. Its cover takes no input, so a second tap there changes nothing.
TEST_F(Tabs, AClickChangesTheContentAndCoversItsHeader) {
  const auto tabs = three("body_panel='5'");
  EXPECT_EQ(childrenOf(*tabs), "32 48 c0 [8] ");
  EXPECT_EQ(spots(), "/ gggrgrg/ rgggggr/ g     g/ rgggggr");
  tap(50, 12), move(200, 100);
  EXPECT_EQ(childrenOf(*tabs), "32 [48] 8 c2 ");
  EXPECT_EQ(spots(), "/ rbgrggg/ bgggggr/ g     g/ rgggggr");
  tap(50, 12);
  EXPECT_EQ(childrenOf(*tabs), "32 [48] 8 c2 ");
}

TEST_F(Tabs, AnIndexIsBroughtIntoRangeOrIgnored) {
  const auto tabs = three();
  // 7 is brought down to the last tab, -1 is ignored and leaves the selection, and 1 is taken as
  // it is. The four children are three headers and one content, so repeated changes leave nothing
  // over.
  for (const auto& [index, shown] : {std::pair(7, "c2"), {7, "c2"}, {-1, "c2"}, {1, "c1"}}) {
    tabs->setSeletectedIndex(index);
    EXPECT_EQ(tabs->seletected(), screen->FindCustomId(shown)) << index;
    EXPECT_EQ(tabs->Children().size(), 4u) << index;
  }

  const auto none = show<kv_TabNavigator>("type='TAB_NAVIGATOR'");
  none->setSeletectedIndex(0);
  EXPECT_EQ(none->seletectedIndex(), -1);
  EXPECT_TRUE(!none->seletected() && none->Children().empty());
}

TEST_F(Tabs, ABodyWithoutRoomHasNoSize) {
  // The height is the largest int, so adding the padding to it must not wrap round into a body
  // with a size.
  const auto tabs =
      show<kv_TabNavigator>("type='TAB_NAVIGATOR' header_height='2147483647' body_padding='60'", "<content/>");
  EXPECT_EQ(tabs->seletected()->GetLocalBound(), kv_Rectangle());
}

TEST_F(Tabs, EverythingThatItBuiltGoesWithIt) {
  // Ids are handed out in rising order, so all that is made from here on has a higher one. The
  // loop walks down from a fresh id and must find none of them alive.
  const std::uint32_t first = kv_ControlFactory::AutoGenNextId();
  three("bg_panel='1' body_panel='1'")->setSeletectedIndex(1);
  // This content is not selected and thus not among the children. The reference keeps the object
  // so that it can be asked after the screen has been destroyed.
  const kv_Ref hidden = screen->FindCustomId("c2");
  ui->Destroy(screen.get());
  EXPECT_TRUE(hidden->IsGone());
  for (std::uint32_t id = kv_ControlFactory::AutoGenNextId(); id > first; --id)
    EXPECT_FALSE(kv_ControlFactory::FindControlInst(id)) << id;
}

}  // namespace
