#pragma once

#include "data/tables/characters/act_tables.h"

// The kinds of bubbles are those of the tables. The stages are the places that keep apart who can say what.
struct ESpeechBubbleType {
  enum : int {
    NONE = SpeechBubbleType::None,
    NORMAL = SpeechBubbleType::Normal,
    THINK = SpeechBubbleType::Think,
    SHOUT = SpeechBubbleType::Shout,
    STAGE_HOMETOWN,
    STAGE_METROPOLIS,
    STAGE_MISSION
  };
};
