#pragma once

#include "data/enums/enumeration.h"

// What a tag in a line's text does to its page. Texts name these in small letters, as in "@fadeoutall(1)".
//
// What exists once a slot stands in the order right, left, centre. A slide is named by the way in which it moves.
KV_ENUM(EPortraitEffectType,
        // The dialogue window: the page goes on by itself, the window and the speaker's name are hidden.
        AUTO, UIOFF, UION, NAME_SIGN_OFF, NAME_SIGN_ON,
        // Portraits that somebody else outshines.
        FOCUSOFFALL, FOCUSOFFRIGHT, FOCUSOFFLEFT, FOCUSOFFCENTER,
        // Fades, in seconds.
        FADEOUTALL, FADEOUT_RIGHTCHA, FADEOUT_LEFTCHA, FADEOUT_CENTERCHA, FADEOUTBG, FADEINALL, FADEINCHA,
        FADEIN_RIGHTCHA, FADEIN_LEFTCHA, FADEIN_CENTERCHA, FADEINBG,
        // Slides, in points a second.
        SLIDE_IN_LEFT_RIGHTENTITY, SLIDE_IN_LEFT_LEFTENTITY, SLIDE_IN_LEFT_CENTERENTITY, SLIDE_IN_RIGHT_RIGHTENTITY,
        SLIDE_IN_RIGHT_LEFTENTITY, SLIDE_IN_RIGHT_CENTERENTITY, SLIDE_IN_UP_RIGHTENTITY, SLIDE_IN_UP_LEFTENTITY,
        SLIDE_IN_UP_CENTERNTITY, SLIDE_IN_DOWN_RIGHTENTITY, SLIDE_IN_DOWN_LEFTENTITY, SLIDE_IN_DOWN_CENTERENTITY,
        SLIDE_OUT_LEFT_RIGHTENTITY, SLIDE_OUT_LEFT_LEFTENTITY, SLIDE_OUT_LEFT_CENTERENTITY, SLIDE_OUT_RIGHT_RIGHTENTITY,
        SLIDE_OUT_RIGHT_LEFTENTITY, SLIDE_OUT_RIGHT_CENTERENTITY, SLIDE_OUT_UP_RIGHTENTITY, SLIDE_OUT_UP_LEFTENTITY,
        SLIDE_OUT_UP_CENTERENTITY, SLIDE_OUT_DOWN_RIGHTENTITY, SLIDE_OUT_DOWN_LEFTENTITY, SLIDE_OUT_DOWN_CENTERENTITY,
        // The background, which shakes for so many seconds, and the filters that lie on it for this page.
        SHAKEBG, SEPIAON, GRAYSCALEON, POLAROIDON,
        // Sounds by their ids; their fades in ms.
        BGM_CID, BGM_FADE_IN, BGM_FADE_OUT, STANDBY_CID, STANDBY_FADE_IN, STANDBY_FADE_OUT, SOUND_CID,
        // The text id of the place's name, and a file in the folder of the movies.
        MAP, TAG_PLAY_MOVIE,
        // With a list of values: colour, seconds to fade in, to stay and to fade out, greatest alpha; swings a second,
        // reach in points, seconds.
        FLASHFADE, SHAKE_RIGHTCHA, SHAKE_LEFTCHA, SHAKE_CENTERCHA,
        // What the scene player notes for itself: the page has such a fade or slide, or any effect.
        FADEOUT, FADEIN, SLIDE_OUT, EFFECT_FLAG);
