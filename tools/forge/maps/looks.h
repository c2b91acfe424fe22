#pragma once

#include <map>
#include <string>
#include <vector>

#include "forge/pictures/curves.h"
#include "forge/pictures/mottling.h"

// How the kinds of ground are painted, as looks.xml says it. Lengths are those of the map.
//   <palette grass="#A9C47A"/>
//   <mark name="tuft"><curve …/></mark>                   a sketch, around its middle
//   <look name="water" color="water" mottle="#6FA8C8" grain="200" share="0.5" wobble="4" blocks="true">
//     <edge width="12" color="sand" lift="8"/>            around it, one over the other; lifted, it is a bank
//     <marks of="ripple leaf" every="90,50" jitter="1" share="0.6"/>      on a lattice laid like bricks
//     <paving of="cobble" every="36,22" jitter="0.1"/>    the same, but cut off by the edge
//     <boards every="20" color="bark"/>                   lines across a way
//   </look>
// Without wobble a way has square ends. The look of a whole map names the props along its borders: rim="oak pine", and
// hedge="bush rock" for where those would hide too much.
struct Look {
  static constexpr double PIXEL = 2;  // lengths of the map for a pixel of its ground

  struct Edge {
    double width, lift;
    std::uint32_t color;
  };
  struct Marks {
    std::vector<kv_Ref<platform::Bitmap>> pictures;  // in pixels of the ground
    Point every;
    double jitter, share;
  };

  Mottling colors;
  double wobble = 0;
  bool blocks = false;
  std::vector<Edge> edges;
  std::vector<Marks> marks, paving;
  double boardWidth = 0;
  std::uint32_t boardColor = 0;
  std::vector<std::string> rim, hedge;
};

class Looks {
 public:
  explicit Looks(const std::string& path);
  const Look& named(std::string_view name) const;  // throws

 private:
  std::map<std::string, Look, std::less<>> m_looks;
};
