#pragma once

#include <tuple>

#include "forge/layouts/skin.h"

class kv_TextGraphics;

namespace layouts {

// Measures texts as a label lays them out, each only once.
class Ruler {
 public:
  Ruler();
  ~Ruler();

  // Of the letters alone. With a width, that of the label, the text is wrapped.
  struct Measure {
    Pair size;
    int lines;
  };
  Measure measure(const std::string& text, const TextStyle& style, int width = 0);

  // The text with the widest numbers that are no larger than its own: for "Lv99" that is "Lv44".
  std::string widest(const std::string& text, const TextStyle& style);

 private:
  const kv_Ref<kv_TextGraphics> m_graphics;
  std::map<std::tuple<const TextStyle*, int, std::string>, Measure> m_known;
};

}  // namespace layouts
