#include "platform/text_field.h"

#include <gtest/gtest.h>

#include "platform/input.h"

namespace {

using platform::TextField;

kv_Ref<TextField> field(const std::string& text) {
  const auto made = kv_Make<TextField>();
  made->setFormat({.size = 20, .color = 0xFF0000});
  made->setText(text);
  return made;
}

// Whether the picture has pixels that are mostly of this channel: 0 red, 2 blue.
bool shows(const TextField& text, int channel) {
  const auto picture = text.draw();
  for (int y = 0; y < picture->height(); ++y)
    for (int x = 0; x < picture->width(); ++x)
      if (picture->pixel(x, y) >> 24 > 200 && (picture->pixel(x, y) >> (16 - channel * 8) & 0xFF) > 200) return true;
  return false;
}

TEST(TextField, WrapsAndMeasures) {
  const auto text = field("one two three four five");
  EXPECT_EQ(text->numLines(), 1);
  EXPECT_GT(text->maxScrollH(), 0);
  text->setWordWrap(true);
  text->setMultiline(true);
  ASSERT_GT(text->numLines(), 1);
  EXPECT_EQ(text->maxScrollH(), 0);
  const TextField::Line second = text->line(1);
  EXPECT_EQ(second.offset, text->line(0).length);
  EXPECT_GE(second.height, 20);
  EXPECT_EQ(text->line(9).height, 0);
  EXPECT_EQ(text->charAt(3, 5), 0);
  EXPECT_EQ(text->charAt(3, 5 + second.height), int(second.offset));
  EXPECT_EQ(text->charAt(3, 500), -1);
  text->setAutoSize(true);
  EXPECT_GE(text->height(), text->numLines() * second.height);
}

TEST(TextField, ReadsHtml) {
  const auto text = field("plain");
  EXPECT_TRUE(shows(*text, 0));
  text->setHtmlText("<p>A &lt; <FONT COLOR='#0000FF' size='30'><b>B</b></FONT><br/><img src='x'>C</b></p>");
  EXPECT_EQ(text->text(), "A < B\nC");
  EXPECT_TRUE(shows(*text, 2));
  text->setMultiline(true);
  EXPECT_EQ(text->numLines(), 2);
  text->setHtmlText("A & B&nbsp;<b>&C &#33; &quot; 1 < 2");
  EXPECT_EQ(text->text(), "A & B\u00A0&C ! \" 1 < 2");
  text->setText("again");
  EXPECT_EQ(text->htmlText(), "");
}

TEST(TextField, LeavesColouredGlyphsTheirColours) {
  const auto field = kv_Make<platform::TextField>();
  field->setFormat({.font = "Noto Color Emoji", .size = 32});
  field->setAutoSize(true);
  field->setText("🔴");
  const auto picture = field->draw();
  const std::uint32_t middle = picture->pixel(picture->width() / 2, picture->height() / 2);
  EXPECT_GT(middle >> 16 & 0xFF, 200u);
  EXPECT_LT(middle & 0xFF, 100u);
}

TEST(TextField, KeepsThePointer) {
  const auto stage = kv_Make<platform::Stage>(400, 300);
  const auto text = field("name");
  stage->addChild(text);
  EXPECT_EQ(stage->targetOf(50, 50), text.get());
  text->mouseEnabled = false;
  EXPECT_EQ(stage->targetOf(50, 50), stage.get());
}

}  // namespace
