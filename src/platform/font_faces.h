#pragma once

#include <pango/pango.h>

#include "platform/text_format.h"

// What layouts need of the fonts, behind fonts.h.
namespace platform {

// A font in one size and style. Its lines are as high whatever they hold, so that a name in another script neither
// moves the baseline nor bursts its box.
struct FontFace {
  PangoFontDescription* description;
  double ascent, descent;  // whole pixels
};

const FontFace& faceOf(const TextFormat& format);  // holds until the next call
PangoContext* textContext();

}  // namespace platform
