#pragma once

#include "platform/text/text_format.h"

struct _PangoContext;
struct _PangoFontDescription;

// What layouts need of the fonts, behind fonts.h.
namespace platform {

// A font in one size and style. Its lines are as high whatever they hold, so that a name in another script neither
// moves the baseline nor bursts its box.
struct FontFace {
  _PangoFontDescription* description;
  double ascent, descent;  // whole pixels
};

const FontFace& faceOf(const TextFormat& format);  // holds until the next call
_PangoContext* textContext();

}  // namespace platform
