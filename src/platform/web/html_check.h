#pragma once

#include <string>

namespace platform::web {

// Whether a text can be given to the layout library, which has no limits of its own: it goes as deep on the stack as
// the tags are nested, and its parser gives up on some mixtures of tables and foreign tags.
bool isHarmlessHtml(const std::string& html);

}  // namespace platform::web
