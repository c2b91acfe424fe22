/*
 * Follows a text from its markup to the pixels: which format each part gets, how it is measured
 * and shortened, when it is rendered, and how the pictures are shared. A label works out its field
 * when asked, while Flush makes the picture and returns whether it had to. Pictures live in a
 * store with a limit that labels share, so tests that count them clear it first. Numbers can also
 * be put together from pictures of their letters, which must look like the number drawn whole.
 */
#include "ui/text/text_graphics.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include "resource/atlas_factory.h"
#include "support/stages/resource_stage.h"
#include "ui/text/text_markup.h"

namespace {

kv_TextFormat format(std::uint32_t color, int size = 20) {
  kv_TextFormat made;
  made.color = color;
  made.size = size;
  return made;
}

// The formats are numbered from 0, so {#1 is green, shown as FF00 by runsOf, and {#2 is blue,
// shown as FF.
kv_Ref<kv_TextGraphics> graphics(const std::string& text, double width = 200, double height = 30) {
  const auto made = kv_Make<kv_TextGraphics>();
  for (const std::uint32_t color : {0xFF0000, 0x00FF00, 0x0000FF}) made->AddFormat(format(color));
  made->RefreshSize(width, height);
  made->setText(text);
  return made;
}

// The shown text with its runs as "(colour:text)".
std::string runsOf(kv_TextGraphics& text) {
  std::string shown = text.Field().text();
  const auto runs = text.Field().runs();
  // From the last run to the first, and the end of each before its beginning, so that an insertion
  // does not shift the places still to come.
  for (auto run = runs.rbegin(); run != runs.rend(); ++run)
    shown.insert(run->end, ")").insert(run->begin, fmt::format("({:X}:", run->format.color));
  return shown;
}

TEST(TextMarkup, SpansTakeTheirFormats) {
  using kv_TextMarkup::plain;
  // One digit names the format, so {#212#} is "12" in format 2. An unknown format loses its marks
  // but keeps its text, an open span runs to the end, and after a nested one the outer goes on. In
  // the broken bytes, removing U+FDD0 (EF B7 90) once would join its neighbours EF B7 and 90 into
  // the same character again; none of it may remain.
  const std::pair<std::string, std::string> cases[] = {
      {"{#1Lv#}{#212#} x", "(FF00:Lv)(FF:12) x"},
      {"a{#7b#}c", "abc"},
      {"a{#1b\nc", "a(FF00:b\nc)"},
      {"{#1a{#2b#}c#}", "(FF00:a)(FF:b)(FF00:c)"},
      {"#} {# {#x {#", "#} {# {#x {#"},
      {plain("{#1a#}"), "{#1a#}"},
      {"{#1" + plain("a#}{#2b{") + "#}c", "(FF00:a#}{#2b{)c"},
      {"{#1" + plain("a\xEF\xB7\uFDD0\x90") + "#}b", "(FF00:a)b"},
      {"{" + plain("#1a"), "{#1a"},
  };
  for (const auto& [text, runs] : cases) EXPECT_EQ(runsOf(*graphics(text)), runs) << text;

  // In HTML, plain must shield tags and entities too, so a closing tag inside it does not end the
  // font.
  const auto html = graphics("<font color='#00FF00'>" + plain("</font><b>&lt;") + "</font>");
  html->setIsHtmlText(true);
  EXPECT_EQ(runsOf(*html), "(FF00:</font><b>&lt;)");
}

TEST(TextGraphics, MeasuresAtOnceInUnitsOfTheShownText) {
  const auto text = graphics("{#1😀ö#}ab", 200, 100);
  // Units are those of UTF-16: the emoji takes two, the umlaut one, and "ab" two. Index 4 is
  // therefore the last letter, and 5 is already out of range, as is -1.
  EXPECT_EQ(text->length(), 5);
  const kv_Rectangle last = *text->getCharBoundaries(4);
  EXPECT_NEAR(last.right(), 2 + text->Field().textWidth(), 1);
  EXPECT_FALSE(text->getCharBoundaries(5) || text->getCharBoundaries(-1));
  text->setTextValign("BOTTOM");
  text->setTextScaleY(0.5);
  // The field has a margin of 2, which the scale of 0.5 halves, so text at the bottom of a box of
  // 100 ends at 99.
  EXPECT_EQ(text->getCharBoundaries(4)->bottom(), 99);

  const double before = text->Field().textHeight();
  // The format is changed in place, with no Flush in between, and the next measurement must
  // already know of it.
  text->DefFormat().size = 40;
  EXPECT_GT(text->Field().textHeight(), before);
}

TEST(TextGraphics, ShortensWhatDoesNotFitAndKeepsItsFormats) {
  const auto text = graphics("{#1a text that is longer than its box#}", 120, 60);
  text->setTextEllipsis(true);
  // The same label is shortened unwrapped and then wrapped, so the second pass must start from the
  // full text. The ellipsis belongs to the coloured run, and the shortened line leaves nothing to
  // scroll.
  for (const bool wraps : {false, true}) {
    text->Field().setWordWrap(wraps);
    text->Flush();
    EXPECT_FALSE(text->fits());
    EXPECT_TRUE(runsOf(*text).starts_with("(FF00:a text") && runsOf(*text).ends_with("…)")) << runsOf(*text);
    EXPECT_EQ(text->Field().numLines(), wraps ? 2 : 1);
    EXPECT_EQ(text->Field().maxScrollH(), 0);
  }
  // With room enough the whole text returns, so shortening must not have replaced the words that
  // were set.
  text->RefreshSize(500, 30);
  text->Flush();
  EXPECT_TRUE(text->fits());
  EXPECT_TRUE(text->Field().text().ends_with("box"));
}

TEST(TextGraphics, ThePictureOfAnotherLabelSparesNoEllipsisThatIsNeeded) {
  for (const char* words : {"a", "a text that is much too long for its box, in any font"}) {
    const auto cutOff = graphics(words), shortened = graphics(words);
    for (const auto& text : {cutOff, shortened}) text->RefreshSize(100, 30);
    shortened->setTextEllipsis(true);
    // The order matters: the label without an ellipsis leaves its picture in the store first, and
    // the other, with the same words, must still find out for itself whether it needs one.
    cutOff->Flush(), shortened->Flush();
    EXPECT_EQ(shortened->Field().text().ends_with("…"), !cutOff->fits());
    EXPECT_FALSE(shortened->Flush());
  }
}

TEST(TextGraphics, IsRenderedAgainOnlyAfterAChange) {
  const auto text = graphics("same");
  // The empty change stands for a new label, whose first Flush has to render. The others add up on
  // the same label, and each must be noticed although the text stays the same.
  const std::function<void()> changes[] = {
      [] {},
      [&] { text->DefFormat().color = 1; },
      [&] { text->Field().setWordWrap(true); },
      [&] { text->gradientBox.to = 0xFF; },
      [&] { text->AddFilter({}); },
      [&] { text->FreeBuffer(); },
  };
  for (const auto& change : changes) {
    change();
    EXPECT_TRUE(text->Flush());
    // Setting an equal text or merely asking for the field is no change, so the next Flush has
    // nothing to do.
    text->setText("same");
    text->Field();
    EXPECT_FALSE(text->Flush());
  }
}

TEST(TextPictures, AreSharedAndKeepToTheirLimit) {
  const auto text = graphics("shared", 1000, 1000);
  const auto first = kv_TextPictures::of(text->Field(), {});
  EXPECT_EQ(kv_TextPictures::of(graphics("shared", 1000, 1000)->Field(), {}), first);
  // Letters of this size in two lines make large pictures, and each number a new one, so the store
  // fills up and has to drop older ones.
  text->DefFormat().size = 250;
  for (int number = 100; number < 140; ++number) {
    text->setText(fmt::format("{0}\n{0}", number));
    text->Flush();
    ASSERT_LE(kv_TextPictures::bytes(), kv_TextPictures::MOST_BYTES);
  }
  // The first picture is still held here, so a different result means that the store had let go of
  // it and made another.
  EXPECT_NE(kv_TextPictures::of(graphics("shared", 1000, 1000)->Field(), {}), first);
}

std::vector<std::uint8_t> drawn(const std::vector<kv_TextPictures::Letter>& letters) {
  const auto bitmap = kv_Make<platform::Bitmap>(500, 100, true, 0);
  // A picture may start away from its letter's origin, so its own offset is added to the letter's
  // place.
  for (const auto& [text, x] : letters)
    bitmap->draw(*text->picture.bitmap, {1, 0, 0, 1, double(x + text->picture.x), double(text->picture.y)});
  return bitmap->pixels().bytes;
}

// Letters that touch share the pixels of their edges.
bool areAlike(const std::vector<std::uint8_t>& letters, const std::vector<std::uint8_t>& whole) {
  // The bytes are compared as int, so that a difference below zero does not wrap. Lists of
  // different length are not alike.
  return std::ranges::equal(letters, whole, [](int part, int other) { return std::abs(part - other) < 32; });
}

TEST(TextPictures, OfLettersLookLikeTheWholeNumber) {
  struct {
    const char *font, *halign, *valign;
    int size;
    double scale;
  } const cases[] = {{"basicfont", "center", "middle", 22, 1},
                     {"basicfont", "left", "bottom", 30, 2},
                     {"subfont01", "right", "top", 16, 1},
                     {"sysfont", "right", "middle", 12, 2}};
  // Each number is drawn twice with the same options, from its letters and as one picture, under
  // several fonts, alignments and scales. A letter placed wrongly would show as a difference.
  for (const auto& [font, halign, valign, size, scale] : cases)
    for (const char* number : {"0123456789", "9876543210", "1357924680", "(07:41) 30/40", "+1,147.5%", "-11"}) {
      const auto text = graphics(number, 230, 40);
      text->DefFormat().setFontAlias(font);
      text->DefFormat().align = halign;
      text->DefFormat().size = size;
      text->setTextValign(valign);
      const platform::TextPicture::Options options{.scale = scale};
      std::vector<kv_TextPictures::Letter> letters;
      kv_TextPictures::findLetters(text->Field(), options, letters);
      EXPECT_TRUE(areAlike(drawn(letters), drawn({{kv_TextPictures::of(text->Field(), options)}})))
          << font << ' ' << number;
    }
}

TEST(TextPictures, OfLettersAreThereForSimpleNumbersThatFit) {
  const auto text = graphics("7:41");
  std::vector<kv_TextPictures::Letter> letters;
  // The list is emptied first, so its size tells what this one call has found; none means that the
  // number must be drawn whole.
  const auto count = [&] {
    letters.clear();
    kv_TextPictures::findLetters(text->Field(), {}, letters);
    return letters.size();
  };
  EXPECT_EQ(count(), 4u);
  // Refused are a letter that is no part of a number, a span with its own format, 17 digits, and a
  // second line. Further down the same "7:41" is refused for a box of 20.
  for (const char* other : {"7 m", "{#17#}:41", "12345678901234567", "7\n41"}) {
    text->setText(other);
    EXPECT_EQ(count(), 0u) << other;
  }
  text->setText("7:41");
  text->RefreshSize(20, 30);
  EXPECT_EQ(count(), 0u);
}

TEST(TextGraphics, ANumberThatChangesWhileItShowsIsDrawnByItsLetters) {
  ResourceStage stage({});
  const auto factory = kv_Make<kv_AtlasFactory>(kv_AtlasConfig());
  // Pictures left by other labels would be found in the store and spoil the counts of the atlas.
  kv_TextPictures::clear();
  const auto running = graphics("7:42", 60), fresh = graphics("7:41", 60);
  const auto draw = [&](kv_TextGraphics& text) {
    stage.drawn([&] { text.Flush(), text.Render(*stage.renderer); });
    return stage.screen.picture()->pixels().bytes;
  };
  draw(*running);
  EXPECT_EQ(factory->TextAtlas().Length(), 1);
  // The first text went into the atlas as one picture. After the change its four signs are added
  // one by one, while the other label, which shows the same text for the first time, adds one
  // whole picture.
  running->setText("7:41");
  const auto shown = draw(*running);
  EXPECT_EQ(factory->TextAtlas().Length(), 1 + 4);
  EXPECT_TRUE(areAlike(shown, draw(*fresh)));
  EXPECT_EQ(factory->TextAtlas().Length(), 1 + 4 + 1);
  factory->dispose();
}

TEST(TextGraphics, DrawsItsColoursAndReturnsAfterAPurgeOrALostContext) {
  ResourceStage stage({});
  const auto factory = kv_Make<kv_AtlasFactory>(kv_AtlasConfig());
  const auto text = kv_Make<kv_TextGraphics>();
  for (const std::uint32_t color : {0xFF0000, 0x00FF00}) {
    kv_TextFormat block = format(color, 16);
    block.setFontAlias("sysfont");
    text->AddFormat(block);
  }
  text->RefreshSize(64, 24);
  text->setText("█{#1█#}");
  const auto drawn = [&] { return stage.drawn([&] { text->Flush(), text->Render(*stage.renderer); }); };
  const std::string first = drawn();
  EXPECT_TRUE(first.ends_with("/rrg")) << first;
  // The atlas is emptied, and later the context is lost as well. Each time the same label has to
  // bring its picture back without being changed.
  factory->TextAtlas().DestoryForce();
  EXPECT_EQ(drawn(), first);
  ASSERT_TRUE(stage.screen.loseContext());
  EXPECT_EQ(drawn(), first);

  text->AddFilter({.color = 0x0000FF, .blurX = 16, .blurY = 16, .strength = 255, .quality = 2});
  const std::string glowing = drawn();
  EXPECT_NE(glowing.find("/rrgbb/bbbbb/"), glowing.npos) << glowing;  // also below the box
  text->dispose();
  // The label and the store can both keep pictures in the atlas, so both must let go before it is
  // empty.
  kv_TextPictures::clear();
  EXPECT_EQ(factory->TextAtlas().Length(), 0);
  factory->dispose();
}

}  // namespace
