/*
 * Turns the raw text of a story line into a plain message, a list of tags and a list of speed
 * changes, and passes them on. PortraitCommander::parse() cuts the text at each '@', and readTag()
 * sorts what it finds, with tagOf() and tagOfSlot() turning a word into an effect. ParsingText()
 * applies the tags to the page first and pushes the message last. The views that the helpers pass
 * around point into the caller's text, so what the result keeps is copied into strings.
 */
#include "game/story/portraits/portrait_commander.h"

#include <algorithm>
#include <iterator>
#include <optional>

#include "base/maths/numbers.h"
#include "data/constants/const_vars.h"
#include "game/story/portraits/portrait_controller.h"
#include "game/story/portraits/portrait_screen.h"
#include "platform/trace.h"

using Effect = EPortraitEffectType;
using Vars = kv_ConstVars;

namespace {

constexpr std::string_view BLANKS = " \t\r\n";

// Text of blanks alone comes out empty: at the front npos is capped to the size, and at the back
// npos + 1 wraps to 0.
std::string_view trimmed(std::string_view text) {
  text.remove_prefix(std::min(text.find_first_not_of(BLANKS), text.size()));
  return text.substr(0, text.find_last_not_of(BLANKS) + 1);
}

// Of values without blanks around them.
std::string_view takeWord(std::string_view& values) {
  const std::string_view word = values.substr(0, values.find_first_of(BLANKS));
  values = trimmed(values.substr(word.size()));
  return word;
}

double number(std::string_view text) { return kv_FiniteOrZero(kv_TextNumber(text)); }

// The keywords whose first value is a slot, with the effect of the right one; those of the other slots follow it.
std::optional<PortraitTag> tagOfSlot(std::string_view word, std::string_view values) {
  struct Row {
    const std::string& keyword;
    Effect ofRight;
    PortraitTag::Kind kind = PortraitTag::EFFECT;
  };
  static const Row rows[] = {
      {Vars::PORTRAITCOMMANDER_SLIDEINLEFT, Effect::SLIDE_IN_LEFT_RIGHTENTITY},
      {Vars::PORTRAITCOMMANDER_SLIDEINRIGHT, Effect::SLIDE_IN_RIGHT_RIGHTENTITY},
      {Vars::PORTRAITCOMMANDER_SLIDEINUP, Effect::SLIDE_IN_UP_RIGHTENTITY},
      {Vars::PORTRAITCOMMANDER_SLIDEINDOWN, Effect::SLIDE_IN_DOWN_RIGHTENTITY},
      {Vars::PORTRAITCOMMANDER_SLIDEOUTLEFT, Effect::SLIDE_OUT_LEFT_RIGHTENTITY},
      {Vars::PORTRAITCOMMANDER_SLIDEOUTRIGHT, Effect::SLIDE_OUT_RIGHT_RIGHTENTITY},
      {Vars::PORTRAITCOMMANDER_SLIDEOUTUP, Effect::SLIDE_OUT_UP_RIGHTENTITY},
      {Vars::PORTRAITCOMMANDER_SLIDEOUTDOWN, Effect::SLIDE_OUT_DOWN_RIGHTENTITY},
      {Vars::PORTRAITCOMMANDER_SHAKECHA, Effect::SHAKE_RIGHTCHA, PortraitTag::RENDER_EFFECT},
      {Vars::PORTRAITCOMMANDER_SHAKECHAUPDOWN, Effect::SHAKE_RIGHTCHA, PortraitTag::RENDER_EFFECT2},
  };
  const auto row = std::ranges::find_if(rows, [&](const Row& known) { return known.keyword == word; });
  if (row == std::end(rows)) return {};
  constexpr std::string_view slots[] = {"right", "left", "center"};
  const auto slot = std::ranges::find(slots, takeWord(values));
  if (slot == std::end(slots)) return {};
  // The slots count from the right one, so "center 8 6 0.5" adds 2 to SHAKE_RIGHTCHA and leaves "8
  // 6 0.5", since takeWord() has cut the slot off.
  return PortraitTag{row->kind, row->ofRight + int(slot - slots), std::string(values)};
}

std::optional<PortraitTag> tagOf(std::string_view word, std::string_view values) {
  if (word == Vars::PORTRAITCOMMANDER_SHAKEBG)
    return PortraitTag{PortraitTag::EFFECT, Effect::SHAKEBG, std::string(values)};
  if (word == "cut") {
    if (values == "off") return PortraitTag{PortraitTag::CUT_OFF};
    return PortraitTag{PortraitTag::CUT, {}, std::string(values)};
  }
  const Effect effect = Effect::names().valueInAnyCase(word);
  // Names from FADEOUT on cannot be written as tags; such a word can still be a slot keyword.
  if (effect == Effect::NIL || effect >= Effect::FADEOUT) return tagOfSlot(word, values);
  const bool hasList = effect >= Effect::FLASHFADE;
  return PortraitTag{hasList ? PortraitTag::RENDER_EFFECT : PortraitTag::EFFECT, effect, std::string(values)};
}

// Needs trimmed values, because an empty word ends the list and a leading blank would give one at
// once. A word without a finite number counts as 0, so those behind it keep their places.
std::vector<double> numbers(std::string_view values) {
  std::vector<double> list;
  for (auto word = takeWord(values); !word.empty(); word = takeWord(values)) list.push_back(number(word));
  return list;
}

void apply(PortraitController& scene, int page, const PortraitTag& tag) {
  switch (tag.kind) {
    case PortraitTag::EFFECT:
      return scene.SetPortraitEffect(page, tag.effect, tag.values);
    case PortraitTag::RENDER_EFFECT:
      return scene.SetRenderEffect(page, tag.effect, numbers(tag.values));
    case PortraitTag::RENDER_EFFECT2:
      return scene.SetRenderEffect2(page, tag.effect, numbers(tag.values));
    case PortraitTag::CUT:
      scene.SetCutScene(page, tag.values);
      return scene.OnInsertCut(page);
    case PortraitTag::CUT_OFF:
      return scene.OffInsertCut(page);
  }
}

bool isWord(std::string_view text) {
  return !text.empty() && std::ranges::all_of(text, [](char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_' || c == '[' ||
           c == ']';
  });
}

// Has to run before the text behind the tag is appended: the size so far is the place of a speed
// change. In "Hi@textspeed[stop](0.5) there" that is 2.
void readTag(std::string_view word, std::string_view values, PortraitText& result) {
  const bool stops = word == Vars::PORTRAITCOMMANDER_TEXTSTOP;
  if (stops || word == Vars::PORTRAITCOMMANDER_CHANGETEXTSPEED)
    result.speeds.push_back({result.text.size(), stops, number(values)});
  else if (auto tag = tagOf(word, values)) result.tags.push_back(std::move(*tag));
  else platform::trace("[story] no such tag: @{}({})", word, values);
}

}  // namespace

PortraitText PortraitCommander::parse(std::string_view text) {
  PortraitText result;
  while (!text.empty()) {
    // From 1, so that an '@' at the front does not find itself; the piece then has at least one
    // byte and the loop moves on.
    const std::size_t next = text.find('@', 1);  // an unclosed tag does not swallow it
    const std::string_view piece = text.substr(0, next);
    const std::size_t open = piece.find('('), close = piece.find(')');
    // Without a '(' open is npos, which is not below any close; a lone '(' is caught by the check
    // of close. "@(5)" has an empty word and stays text.
    if (piece[0] != '@' || open >= close || close == piece.npos || !isWord(piece.substr(1, open - 1))) {
      result.text += piece;
    } else {
      readTag(piece.substr(1, open - 1), trimmed(piece.substr(open + 1, close - open - 1)), result);
      result.text += piece.substr(close + 1);
    }
    text.remove_prefix(piece.size());
  }
  return result;
}

void PortraitCommander::ParsingText(PortraitController& scene, std::string_view text, int page,
                                    const std::string& speaker) {
  const PortraitText parsed = parse(text);
  // Tags act on the page as a whole, in the order written, wherever they stand in the text; only
  // the speeds keep a place.
  for (const PortraitTag& tag : parsed.tags) apply(scene, page, tag);
  scene.GetPortraitUI()->SetMsg_Element_Push(parsed.text, false, page, speaker, parsed.speeds);
}
