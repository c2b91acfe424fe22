#pragma once

#include "forge/layouts/node.h"

namespace layouts {

// Fails for what a player or the screen's code would stumble over in a document that has been arranged.
void check(const Node& document);

}  // namespace layouts
