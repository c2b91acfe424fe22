#pragma once

#include "forge/layouts/element.h"

// The first pass: blocks, repeats and {names} are written out.
namespace layouts {

using Blocks = std::map<std::string, Origin, std::less<>>;

void addBlocks(const SourceFile& file, Blocks& blocks);  // those that stand at its top level
Element expand(const Origin& document, const Blocks& blocks);

// Replaces {name} in the texts and attributes of all that lies inside.
void fillIn(Element& element, std::string_view name, std::string_view value);

}  // namespace layouts
