#include "forge/pictures/mottling.h"

#include <algorithm>
#include <cmath>

#include "forge/dice.h"
#include "forge/format.h"
#include "forge/lines.h"
#include "picture_file.h"

namespace {

double eased(double share) { return share * share * (3 - 2 * share); }

// Random heights from 0 to 1 on a lattice that goes round in both directions, and soft slopes between them.
class Hills {
 public:
  Hills(double columns, double rows, Dice& dice)
      : m_columns(std::max(int(columns), 2)), m_rows(std::max(int(rows), 2)), m_left(dice.between(1, 2)) {
    for (int i = 0; i < m_columns * m_rows; ++i) m_heights.push_back(dice.between(0, 1));
  }

  double at(double u, double v) const {  // not negative; 1 is once round
    const double x = u * m_columns + m_left, y = v * m_rows + m_left;
    const int column = int(x), row = int(y);
    const double across = eased(x - column), down = eased(y - row);
    const auto along = [&](int line) {
      return height(column, line) * (1 - across) + height(column + 1, line) * across;
    };
    return along(row) * (1 - down) + along(row + 1) * down;
  }

 private:
  double height(int column, int row) const {
    return m_heights[std::size_t(row % m_rows * m_columns + column % m_columns)];
  }
  const int m_columns, m_rows;
  const double m_left;  // so that the lines of two lattices don't fall together
  std::vector<double> m_heights;
};

std::uint32_t between(std::uint32_t from, std::uint32_t to, double share) {
  std::uint32_t argb = 0;
  for (int shift = 0; shift < 32; shift += 8)
    argb |= std::uint32_t((from >> shift & 0xFF) * (1 - share) + (to >> shift & 0xFF) * share + 0.5) << shift;
  return argb;
}

}  // namespace

// Computed for one pixel in 64 and enlarged, with a margin from the opposite side.
kv_Ref<platform::Bitmap> Mottling::picture(int width, int height) const {
  constexpr int STEP = 8;
  constexpr double STEEPNESS = 5;
  Dice dice(seed);
  const Hills large(width / grain, height / grain, dice), small(2 * width / grain, 2 * height / grain, dice);
  const int columns = width / STEP, rows = height / STEP;
  platform::Bitmap coarse(columns + 2, rows + 2);
  for (int y = 0; y < rows + 2; ++y)
    for (int x = 0; x < columns + 2; ++x) {
      const double u = double(x % columns) / columns, v = double(y % rows) / rows;
      const double level = 0.68 * large.at(u, v) + 0.32 * small.at(u + v, 1 + v - u);  // askew, or the lattice shows
      coarse.setPixel(x, y, between(color, second, eased(std::clamp((share - level) * STEEPNESS + 0.5, 0.0, 1.0))));
    }
  const platform::Pixels wide = platform::fitted(coarse.pixels(), STEP, STEP, width + 2 * STEP, height + 2 * STEP);
  platform::Pixels result{width, height, true, std::vector<std::uint8_t>(std::size_t(width * height) * 4)};
  for (int y = 0; y < height; ++y)
    std::copy_n(&wide.bytes[std::size_t((y + STEP) * wide.width + STEP) * 4], width * 4,
                &result.bytes[std::size_t(y * width) * 4]);
  return kv_Make<platform::Bitmap>(std::move(result));
}

// cloud_shadows.png  1024  2A2850  300 0.4       its side, the colour, the grain and the share of the clouds
void forgeClouds(const std::string& source, const std::string& folder) {
  forEachLine(source, [&](const std::string& name, std::istream& words) {
    int side;
    Mottling clouds;
    if (!(words >> side >> std::hex >> clouds.color >> clouds.grain >> clouds.share)) return false;
    if (side < 8 || side > 2048 || side % 8 != 0 || clouds.grain < 8) return false;
    clouds.second = 0xFF000000 | clouds.color;
    writePictureOrThrow(*clouds.picture(side, side), folder + "/" + name);
    return true;
  });
}
