#pragma once

#include "forge/layouts/node.h"
#include "forge/layouts/supplies.h"

namespace layouts {

// A document as the client's reader takes it, with the node that each control comes from. Its forms stand apart, in
// <forms>: they get their values from the controls.
struct Draft {
  pugi::xml_document xml;
  std::map<pugi::xml_node, const Node*> sources;
};

Draft draft(const Node& document, const Skin& skin, Supplies& supplies);

// Builds its controls and saves them with the client's writer. Fails for a type, an attribute or a property that the
// client does not know. A label keeps what it is `like`, which only the gallery reads.
std::string finish(const Draft& draft, const Node& document);

std::string keyOfDocument(const std::string& file);  // "hud/back": media/ui/bin/hud/back.ui.xml

}  // namespace layouts
