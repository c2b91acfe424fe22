/*
 * Draws layout documents into pictures and checks them, once for anything that was missing and
 * once pixel by pixel.
 */
#include <gtest/gtest.h>

#include "gallery/document_show.h"
#include "game/fillers/items/item_icon.h"
#include "ui/core/control_factory.h"

namespace {

TEST(Gallery, EveryDocumentOfTheSampleIsDrawnWithoutAMiss) {
  kv_ControlFactory::Register<kv_ItemIcon>();
  std::vector<std::string> names = DocumentShow::names();
  std::erase_if(names, [](const std::string& name) { return name.starts_with("test/"); });  // some provoke one
  ASSERT_FALSE(names.empty());
  DocumentShow show(names, {.width = 284, .height = 160});
  // Drawing comes before the question for misses, so that what it fails to find is counted.
  show.picture();
  EXPECT_EQ(show.misses(), std::set<std::string>());
}

TEST(Gallery, AStretchedPanelShowsNoSeams) {
  DocumentShow show({"common/popup_layout01"}, {.width = 1301, .height = 733});
  const auto picture = show.picture();
  // A blended edge between two slices would differ from this one colour.
  for (int x = 358; x < 944; ++x) ASSERT_EQ(picture->pixel(x, 400), 0xFFFBF3E2) << x;
  for (int y = 300; y < 500; ++y) ASSERT_EQ(picture->pixel(650, y), 0xFFFBF3E2) << y;
}

}  // namespace
