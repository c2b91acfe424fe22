/*
 * Checks helpers that shorten text in a field, count visible lines and copy one field to another.
 * The field function builds a multiline field with a fixed font size, and the helpers then work on
 * it by reference.
 */
#include "base/text/text_field_helper.h"

#include <gtest/gtest.h>

#include "platform/display/text_field.h"

namespace {

using namespace qd_TextFieldHelper;

kv_Ref<platform::TextField> field(const std::string& text, double width, double height) {
  const auto made = kv_Make<platform::TextField>();
  made->setFormat({.size = 20});
  made->setMultiline(true);
  made->setText(text);
  made->setSize(width, height);
  return made;
}

TEST(TextFieldHelper, CutsLinesThatAreTooMany) {
  const auto text = field("one\ntwö\nthree\nfour\nfive", 300, 300);
  EXPECT_TRUE(TruncateText(*text, 2));
  // The ellipsis takes the place of the last character kept, even where the line had room. A
  // second call finds nothing to cut and returns false.
  EXPECT_EQ(text->text(), "one\ntw…");
  EXPECT_FALSE(TruncateText(*text, 2));
  EXPECT_EQ(text->text(), "one\ntw…");
}

TEST(TextFieldHelper, CutsTheOnlyLineWhereItsFieldEnds) {
  for (const double height : {30, 200}) {
    const auto text = field("漢字漢字漢字漢字漢字", 90, height);
    EXPECT_TRUE(TruncateText(*text, 1));
    // How many characters fit beside the ellipsis depends on the font, so both results are
    // accepted.
    EXPECT_TRUE(text->text() == "漢字漢…" || text->text() == "漢字漢字…") << text->text();
    EXPECT_EQ(text->maxScrollH(), 0);
    EXPECT_FALSE(TruncateText(*text, 1));
  }
}

TEST(TextFieldHelper, CountsTheLinesThatFit) {
  const auto text = field("1\n2\n3\n4\n5", 300, 0);
  const double line = text->line(0).height;
  text->setSize(300, 4 + 2 * line);
  EXPECT_EQ(GetVisibleLine(*text), 2);
  EXPECT_EQ(GetScrollV(*text), 4);
  text->setAutoSize(true);
  EXPECT_EQ(GetVisibleLine(*text), 5);
  EXPECT_EQ(GetScrollV(*text), 1);
}

TEST(TextFieldHelper, CopiesTheTextWithItsTags) {
  const auto from = field("", 300, 300), to = field("old", 10, 10);
  from->setHtmlText("a <b>b</b>");
  from->mouseEnabled = false;
  CopyTo(*from, *to);
  EXPECT_EQ(to->htmlText(), from->htmlText());
  EXPECT_FALSE(to->mouseEnabled);
  from->setText("plain");
  // CopyFrom names the destination first, the reverse of CopyTo.
  CopyFrom(*to, *from);
  // Joining both texts also proves that the tags of the earlier copy are gone.
  EXPECT_EQ(to->htmlText() + to->text(), "plain");
}

}  // namespace
