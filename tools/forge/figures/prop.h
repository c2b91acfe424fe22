#pragma once

#include <string>

#include "forge/pictures/sketch.h"

// The short form of a figure: one sketch, with its origin at the foot, for what stands on a map.
//   <prop name="oak" foot="48,32" sway="1"> <blob …/> <puff …/> </prop>
// "foot" is the width and depth of the ground that it blocks and, as a third number, how far behind the origin the
// middle of that lies. "sway" is how many degrees it leans in the wind, "work" how many while something is made in it.
// It may hold a <palette> of its own.
struct Prop {
  explicit Prop(const pugi::xml_node& element);

  std::string name;
  Sketch sketch;
  kv_Rectangle foot;          // around the origin, in map directions; empty when one walks through it
  double sway = 0, work = 0;  // sideways for each unit of height
};
