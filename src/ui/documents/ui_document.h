#pragma once

#include <string>
#include <string_view>

#include "files/content.h"

class kv_CoreLayerUI;

// A UI document is one layer in a file: a header, the tree of its controls, its forms and its animations. It exists as
// XML and as bytes, and a reader goes by what the pack factory hands over, never by the name. Read one with the layer's
// Deserialize; the same content may be read into any number of layers.
namespace kv_UIDocument {

kv_Content open(std::string_view path);  // none, and a miss, when it cannot be opened

// The whole file; empty when a list is longer than the form can say.
std::string toXml(kv_CoreLayerUI& layer);
std::string toBinary(kv_CoreLayerUI& layer);

// Whether a layer is in the middle of that document: whoever read it again now would never end.
bool isBeingRead(std::string_view path);

}  // namespace kv_UIDocument
