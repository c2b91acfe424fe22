/*
 * Checks the layout, HTML reading, drawing and limits of text fields, without a window. Most tests
 * set a text and a format and then ask for lines, character boxes or the drawn picture. Offsets
 * count bytes of UTF-8, not characters, and positions include a border of 2 pixels on each side of
 * the text.
 */
#include "platform/display/text_field.h"

#include <gtest/gtest.h>

#include <ctime>

#include "platform/input/input.h"

namespace {

using platform::TextField;

kv_Ref<TextField> field(const std::string& text) {
  const auto made = kv_Make<TextField>();
  // Red is what shows() looks for in channel 0, so a test can tell this format from a colour set
  // by HTML.
  made->setFormat({.size = 20, .color = 0xFF0000});
  made->setText(text);
  return made;
}

// Whether the picture has pixels that are mostly of this channel: 0 red, 2 blue.
bool shows(const TextField& text, int channel) {
  const auto picture = text.draw();
  // Pixels hold alpha in the top byte, then red, green and blue. The shift by 16 - channel * 8 is
  // 16 for red and 0 for blue, and nearly clear pixels don't count.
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
  // Offsets run on through the whole text, so the second line begins where the first one's length
  // ends.
  EXPECT_EQ(second.offset, text->line(0).length);
  EXPECT_GE(second.height, 20);
  // A line that doesn't exist is answered with an empty one, not with a failure.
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
  // The entity is decoded, the break becomes a line feed, the image leaves nothing, and tags
  // closed in the wrong order do no harm.
  EXPECT_EQ(text->text(), "A < B\nC");
  EXPECT_TRUE(shows(*text, 2));
  text->setMultiline(true);
  EXPECT_EQ(text->numLines(), 2);
  text->setHtmlText("A & B&nbsp;<b>&C &#33; &quot; 1 < 2");
  // A lone "&" or "<" that starts no entity or tag stays as it was written.
  EXPECT_EQ(text->text(), "A & B\u00A0&C ! \" 1 < 2");
  text->setText("again");
  // Setting a plain text drops the HTML.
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
  EXPECT_GT(picture->height(), 36);  // whole
}

TEST(TextField, PlacesLinesByTheirParagraphsFormat) {
  using enum platform::TextFormat::Align;
  // The line break takes offsets 2 and 3, so the second line begins at 4 and the text ends at 6.
  const auto text = field("HH\r\nHH");
  text->setMultiline(true);
  // Less the borders this leaves 200 by 100. The right edge is thus at 202, or 192 with the margin
  // of 10, and the left one with margin and indent at 2 + 7 + 5 = 14.
  text->setSize(204, 104);
  const double wide = text->textWidth(), high = text->line(0).height;
  const struct {
    platform::TextFormat format;
    double x, y;  // of the second line
  } cases[] = {{{}, 2, 2 + high},
               {{.align = Center}, 2 + std::floor((200 - wide) / 2), 2 + high},
               {{.align = Right, .rightMargin = 10}, 192 - wide, 2 + high},
               {{.leftMargin = 7, .indent = 5}, 14, 2 + high}};
  for (auto [format, x, y] : cases) {
    format.size = 20;
    text->setFormat(format);
    EXPECT_EQ(text->charBox(4)->x, x);
    EXPECT_EQ(text->charBox(4)->y, y);
    EXPECT_EQ(text->charAt(x + 1, y + 1), 4);
  }
  // Neither the line break nor the end of the text has a box.
  EXPECT_FALSE(text->charBox(2) || text->charBox(6));
  text->setFormat({.size = 20, .leading = 9, .letterSpacing = 4});
  // The leading counts once, between the two lines, and not after the last.
  EXPECT_EQ(text->textHeight(), 2 * high + 9);
  EXPECT_GE(text->textWidth(), wide + 4);

  text->setFormat({.size = 20});
  text->setVerticalAlign(1);
  // Aligned to the bottom, the last line ends at the lower border: 104 - 2 = 102.
  EXPECT_EQ(text->line(1).top + high, 102);
  // Lines to scroll to count from 1, so the second line, at offset 4, moves to the top.
  text->setScrollV(2);
  text->setVerticalAlign(0);
  EXPECT_EQ(text->charAt(3, 3), 4);
  text->setAutoSize(TextField::AutoSize::Center);
  // The field shrinks around its middle, which stays at 204 / 2 = 102.
  EXPECT_NEAR(text->box().x + text->width() / 2, 102, 0.5);
}

// Even an empty text is one line high, and glyphs from other fonts don't raise it.
TEST(TextField, LinesAreAsHighInEveryScript) { EXPECT_EQ(field("名前 🔴")->textHeight(), field("")->textHeight()); }

TEST(TextField, APasswordShowsADotForEachCharacter) {
  const auto text = field("iö漢😀"), dots = field("••••");
  text->setDisplayAsPassword(true);
  EXPECT_EQ(text->draw()->pixels().bytes, dots->draw()->pixels().bytes);
  // The four characters take 1, 2, 3 and 4 bytes, and each dot takes 3. The fourth dot is at
  // offset 9 of the dots, but a hit on it must give the offset in the real text: 1 + 2 + 3 = 6.
  EXPECT_EQ(text->charAt(dots->charBox(9)->x + 1, 10), 6);
}

TEST(TextField, ALongParagraphWrapsWithoutSeams) {
  std::string words;
  for (int count = 0; count < 900; ++count) words += "wörd ";
  const auto text = field(words);
  text->setWordWrap(true);
  text->setSize(400, 100);
  // All words are alike, so each full line holds equally many. A paragraph laid out in pieces
  // would show a shorter line at a joint. The last line may be shorter and is left out.
  for (int index = 0; index + 1 < text->numLines(); ++index) {
    ASSERT_EQ(text->line(index).length, text->line(0).length) << index;
    ASSERT_EQ(text->line(index + 1).offset, text->line(index).offset + text->line(index).length);
  }
}

TEST(TextField, HostileTextsTakeLittleTimeAndRoom) {
  const auto repeated = [](const std::string& piece, int count) {
    std::string text;
    while (count-- > 0) text += piece;
    return text;
  };
  std::string manyFonts;
  for (int count = 0; count < 3000; ++count) manyFonts += "<font face='" + std::to_string(count) + "'>a</font>";
  // The last text gives its length of 7, as it has a zero byte in the middle and ends in a
  // character cut short.
  const std::string texts[] = {manyFonts,
                               repeated("W", 60000),
                               "<font size='9999'>" + repeated("W", 500),
                               repeated("<br>", 60000),
                               repeated("<b>a</b>&", 20000),
                               repeated("<u>", 60000) + "a",
                               "a" + repeated("\u0301", 30000),
                               std::string("\xFF\xC3 \0 \xE2\x80", 7) + "\u2028\u2029\u202Eabc"};
  // Sizes that are huge, infinite or no number must not reach the size of the picture or the time
  // to draw it.
  const platform::Glow glow{.blurX = 1e9, .blurY = NAN, .strength = INFINITY, .quality = 1 << 30};
  for (const std::string& html : texts)
    for (const bool wraps : {false, true}) {
      // clock() counts the processor time of this process, so waiting for other programs doesn't
      // use up the two seconds.
      const std::clock_t start = std::clock();
      const auto text = field("");
      text->setMultiline(true);
      text->setWordWrap(wraps);
      text->setAutoSize(true);
      text->setHtmlText(html);
      EXPECT_LE(text->draw()->height(), 4096);
      if (const auto picture = text->picture({.maxSide = 512, .glows = {&glow, 1}}).bitmap) {
        EXPECT_LE(std::max(picture->width(), picture->height()), 512);
      }
      EXPECT_LT(std::clock() - start, 2 * CLOCKS_PER_SEC) << html.substr(0, 20);
    }
}

TEST(TextField, KeepsThePointer) {
  const auto stage = kv_Make<platform::Stage>(400, 300);
  const auto text = field("name");
  stage->addChild(text);
  EXPECT_EQ(stage->targetOf(50, 50), text.get());
  text->mouseEnabled = false;
  // The point lies on the field, but with mouseEnabled off the pointer goes to the stage behind
  // it.
  EXPECT_EQ(stage->targetOf(50, 50), stage.get());
}

}  // namespace
