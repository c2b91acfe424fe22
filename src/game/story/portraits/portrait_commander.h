#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "game/story/portraits/portrait_effect_type.h"

class PortraitController;

// Where the speed of a text changes.
struct PortraitTextSpeed {
  std::size_t at = 0;  // a place in the text, in bytes
  bool stops = false;  // it waits there for so many seconds, and with 0 until a tap
  double seconds = 0;  // else each character takes so long from there on; 0 is the usual speed
};

struct PortraitTag {
  enum Kind { EFFECT, RENDER_EFFECT, RENDER_EFFECT2, CUT, CUT_OFF };  // which operation of the scene player takes it
  Kind kind = EFFECT;
  EPortraitEffectType effect;
  std::string values;
};

struct PortraitText {
  std::string text;  // without the tags
  std::vector<PortraitTextSpeed> speeds;
  std::vector<PortraitTag> tags;
};

// Reads the tags in the texts of a story: "@word(values)" with blanks between the values. The word is
//   - one of kv_ConstVars' PORTRAITCOMMANDER_…, with the slot first where a portrait is meant:
//     "@in[left](right 800)", "@shaking[cha](center 8 6 0.5)", "@textspeed[stop](0.5)",
//   - a name of EPortraitEffectType in small letters: "@fadeoutall(1)", "@flashfade(0xFFFFFF 0.2 0 0.3 1)",
//   - "cut", with the path of a picture or "off".
// A tag that nobody knows is dropped, and the log says so. An "@" that begins no tag is text.
namespace PortraitCommander {

PortraitText parse(std::string_view text);

// Hands the page's message to the dialogue window, and what its tags say to the scene player.
void ParsingText(PortraitController& scene, std::string_view text, int page, const std::string& speaker);

}  // namespace PortraitCommander
