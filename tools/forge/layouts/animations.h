#pragma once

#include "forge/layouts/node.h"

// The stock animations: play="ACTIVE:pop_in".
namespace layouts {

// A screen that is aligned in the view cannot be scaled or moved itself: a group around its content is.
bool movesOrScales(const Node& node);

struct Animated {
  std::string owner, object;  // as the document names them
  int y;                      // where the object rests
  bool isCentred;
};
// Append the node's animations, and their play infos.
void addAnimations(const Node& node, const Animated& animated, pugi::xml_node body);

}  // namespace layouts
