/*
 * Checks how a line of story text is split into the words to show, the tags with their values and
 * the changes of writing speed. A helper turns each parsed result into one string, so that a table
 * of input and expected output covers the grammar. Text that does not have the form of a tag stays
 * as it was written, while a well-formed tag that is unknown vanishes from the text.
 */
#include "game/story/portraits/portrait_commander.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

namespace {

using Effect = EPortraitEffectType;

// "What is shown | what the tags ask for".
std::string read(std::string_view text) {
  const PortraitText parsed = PortraitCommander::parse(text);
  std::string result = parsed.text + " |";
  // Indexed by tag.kind, so the order has to follow the kinds of PortraitTag. Those below CUT
  // carry an effect, whose name is printed as well.
  constexpr const char* kinds[] = {"", "side ", "down ", "cut", "cut off"};
  for (const PortraitTag& tag : parsed.tags)
    result += fmt::format(" {}{}({})", kinds[tag.kind],
                          tag.kind < PortraitTag::CUT ? Effect::names().name(tag.effect) : "", tag.values);
  for (const PortraitTextSpeed& speed : parsed.speeds)
    result += fmt::format(" {} at {}: {}", speed.stops ? "stop" : "speed", speed.at, speed.seconds);
  return result;
}

TEST(PortraitCommander, ReadsTagsAndLeavesWhatIsNone) {
  // Positions of speeds count bytes of the shown text: the first letter of "Über" takes two in
  // UTF-8, so the stop stands at 5 and the change, after "Übermorgen", at 11. A slot such as
  // "left" becomes part of the effect's name, and only what follows it remains as values.
  constexpr std::pair<std::string_view, std::string_view> cases[] = {
      {"Hello!", "Hello! |"},
      {"@fadeoutall(1.5)Good@bgm_cid(12) night", "Good night | FADEOUTALL(1.5) BGM_CID(12)"},
      {"@in[left](right 800)", " | SLIDE_IN_LEFT_RIGHTENTITY(800)"},
      {"@in[up](  center   800 )", " | SLIDE_IN_UP_CENTERNTITY(800)"},
      {"@out[down](left 9)", " | SLIDE_OUT_DOWN_LEFTENTITY(9)"},
      {"@shaking[bg](0.5)@shaking[cha](center 8 6 0.5)@shaking[cha_down](left 8 6 0.5)",
       " | SHAKEBG(0.5) side SHAKE_CENTERCHA(8 6 0.5) down SHAKE_LEFTCHA(8 6 0.5)"},
      {"@flashfade(0xFFFFFF 0.1 0 0.2 1)", " | side FLASHFADE(0xFFFFFF 0.1 0 0.2 1)"},
      {"@cut(media/a_b.png)@cut(off)", " | cut(media/a_b.png) cut off()"},
      {"Über@textspeed[stop](0.5)morgen@textspeed[change](0.2).", "Übermorgen. | stop at 5: 0.5 speed at 11: 0.2"},
      {"@tag_play_movie(a.webm)@sepiaon()", " | TAG_PLAY_MOVIE(a.webm) SEPIAON()"},

      // Unknown ones go, and so do those without their slot.
      {"A@dance(1)B", "AB |"},
      {"A@in[left](800)B", "AB |"},
      {"A@shaking[cha]()B", "AB |"},
      {"A@fadeout(1)@slide_out(1)@effect_flag(1)B", "AB |"},  // the scene player's own

      // No tags.
      {"me@home (today)", "me@home (today) |"},
      {"@", "@ |"},
      {"@@auto()@", "@@ | AUTO()"},
      {"@fadeoutall(1", "@fadeoutall(1 |"},
      {"@fadeoutall 1)", "@fadeoutall 1) |"},
      {"@(1)", "@(1) |"},
      {"@fadeoutall(@auto()", "@fadeoutall( | AUTO()"},
  };
  for (const auto& [text, expected] : cases) EXPECT_EQ(read(text), expected) << text;
}

}  // namespace
