/*
 * Checks how a panel is put together from the pieces of a template, and how the templates are read
 * and written. The picture is compared as text, a letter for each cell of 8 by 8 pixels and a
 * slash between rows, so a box of 40 by 32 gives four rows of five letters. The last test replaces
 * the template file and reloads it, while the others use the stage's own.
 */
#include "ui/controls/slice_panel.h"

#include "control_stage.h"
#include "support/reports.h"

namespace {

using SlicePanel = ControlStage;

// The yellow corner shows which way a panel is turned: flip_h moves it to the right, flip_v to the
// bottom. In the second case the pivot at the right edge puts the left one at 32 - 24 = 8, hence
// one empty column, and ty one empty row.
TEST_F(SlicePanel, StretchesItsPiecesOverTheBox) {
  const struct {
    const char *attributes, *spots;
  } cases[] = {
      {"itemplate='1' width='40' height='32'", "ygggr/gbbbg/gbbbg/rgggr"},
      {"itemplate='1' width='24' height='24' tx='32' ty='8' pivot_x='1'", "/ ygr/ gbg/ rgr"},
      {"itemplate='1' width='32' height='24' flip_h='true'", "rggy/gbbg/rggr"},
      {"itemplate='1' width='32' height='24' flip_v='true'", "rggr/gbbg/yggr"},
      {"itemplate='1' width='16' height='24'", "yr/gg/rr"},
      {"itemplate='1' width='8' height='16'", "r/r"},  // the corners overlap
      {"itemplate='2' width='32' height='16'", "rbbg/rbbg"},
      {"itemplate='3' width='16' height='32'", "rr/bb/bb/gg"},
      {"itemplate='4' width='32' height='32'", "brrg/brrg/b  g/b  g"},  // the middle scales as the left end does
      {"itemplate='5' width='24' height='24'", "rgr/g g/rgr"},
      {"", ""},
      {"itemplate='-1'", ""},
  };
  for (const auto& [attributes, expected] : cases) {
    show(std::string("type='SLICE9PANEL' ") + attributes);
    EXPECT_EQ(spots(), expected) << attributes;
  }
}

TEST_F(SlicePanel, ChildrenLieOnTopUnmirroredAndShowWithoutATemplate) {
  const auto dot = show("type='COLORPANEL' width='8' height='8' fill_color='4278190335'");
  screen->RemoveChild(dot.get());
  // Mirrored, the template's "rbbg" would read "gbbr". The blue dot covers the leftmost cell, so
  // "bbbr" shows that the child has not moved to the other side.
  const auto panel = show<kv_Slice9Panel>("type='SLICE9PANEL' itemplate='2' width='32' height='8' flip_h='true'");
  panel->AddChild(dot);
  EXPECT_EQ(spots(), "bbbr");
  // There is no template with this index. The panel's own pieces vanish and the miss is noted, but
  // the child is still drawn.
  panel->templateIndex = 6;
  EXPECT_EQ(spotsNow(), "b");
  EXPECT_EQ(misses->take(), "file:slice template 6");
}

TEST_F(SlicePanel, ABadTemplateKeepsItsPlaceAndTheOthersAreMeasured) {
  ResourceStage::loaded();
  clock.advance(1000);  // the log takes only so many entries a second, and another test may have filled this one
  Reports reports;
  // The first template has an unknown type and the second too few slices. Both keep their places,
  // so the third is found under index 2, whatever its id says.
  write("media/ui/template/slice_template02.xml",
        "<kv><body><template type='SLICE9'/><template type='SLICE_9' id='7'><slice imat='1'/></template>"
        "<template type='slice_3_h' id='9' label='bar'><slice imat='5' flip_h='-1'/><slice imat='77'/>"
        "<slice imat='3'/></template></body></kv>");
  kv_Slice9PanelFactory::Reload();
  EXPECT_NE(reports.take(), "");
  show("type='SLICE9PANEL' itemplate='2' width='32' height='8'");
  EXPECT_EQ(spots(), "rgbb");
  EXPECT_EQ(misses->take(), "file:cell 77");

  pugi::xml_document file;
  // Bad templates are written as unset, with their ids. The slices of the third keep the order of
  // the file, in which the middle comes last.
  slices->SerializeXMLs(file.append_child("any"));
  std::ostringstream text;
  file.print(text, "", pugi::format_raw | pugi::format_attribute_single_quote);
  EXPECT_EQ(text.str(),
            "<kv><header><magiccode>KTMPLT</magiccode><version>1.0.0</version></header><body>"
            "<template type='SLICE_UNSET' id='0' label=''/><template type='SLICE_UNSET' id='7' label=''/>"
            "<template type='SLICE_3_H' id='9' label='bar'><slice type='Left' imat='5' flip_h='1' flip_v='1'/>"
            "<slice type='Right' imat='77' flip_h='1' flip_v='1'/><slice type='Middle' imat='3' flip_h='1' flip_v='1'/>"
            "</template></body></kv>");
}

}  // namespace
