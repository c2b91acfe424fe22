#pragma once

#include "effect/seq_layer.h"
#include "forge/pictures/sketch.h"

// What an <effect> consists of, from the back to the front. Units are those of the figures; y points down.
//   <layer show="ring" tint="gold" blend="Additive" scale="0.4 1.4" alpha="1 1 0" ease="easeOut" end="200"/>
//   <burst show="star" count="6" reach="50" fall="20" scale="0.6 0.2"/>
//   <owner alpha="1 0"/>                     moves, tints and fades whom the effect plays on, at depth 2
// All take begin and end (ms; else the whole effect), tint, and lists of values that spread evenly over that time: x,
// y, scale, scaleX, scaleY, turn (degrees), alpha, flash (added light). "ease" bends the time of place, size and turn.
//
// A burst throws its pieces up to "reach" far, differently in each variant, and lets them sink by "fall". They fly
// within "spread" degrees (360) round "toward" (0 is right, -90 up) from somewhere in area="w,h"; "flat" squeezes their
// ways to the ground. They turn by up to "spin" degrees, point along their way with aim="true", start up to the share
// "stagger" of the time late, and take several tints in turn.

struct EffectPicture {
  std::string material;
  int cell;
  Point pivot;
};

struct EffectStock {  // what all sources share
  Sketch::Palette palette;
  std::map<std::string, EffectPicture, std::less<>> pictures;
};

struct EffectLayer {
  kv_SeqEff_Layer layer;
  bool isTinted;  // and so takes the tint of an effect that is like its own
};

// Those of one such element. The seed scatters a burst. Throws std::runtime_error.
std::vector<EffectLayer> effectLayers(const pugi::xml_node& element, const EffectStock& stock, int effectMs,
                                      std::uint32_t seed);

void tint(kv_SeqEff_Layer& layer, std::uint32_t rgb);
double numberOr(const pugi::xml_node& element, const char* name, double otherwise);
