#pragma once

#include "forge/layouts/node.h"
#include "forge/layouts/ruler.h"

namespace layouts {

// The second and the third pass: what each node needs, from the leaves up, and where it lies, from the document down.
// First all widths and then all heights, since a wrapped text is as high as its width makes it. Fails when content
// needs more than its box.
void arrange(Node& document, Ruler& ruler);

}  // namespace layouts
