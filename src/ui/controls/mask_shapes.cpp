/*
 * Cuts a pie or a disc out of a picture by scaling the four bytes of each texel with the share of
 * it that shows. A pie becomes a closed outline of edges in texels; for each row, Row gathers
 * where the coverage changes and then copies runs of equal share. A disc is worked out texel by
 * texel from the distance to its centre. Both write through copyShare, so texels outside are
 * zeroed.
 */
#include "ui/controls/mask_shapes.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <numbers>

namespace {

constexpr double TURN = 2 * std::numbers::pi;

// Copies so many texels, of which that share shows.
void copyShare(const std::uint8_t* from, std::uint8_t* to, int count, double share) {
  const auto bytes = std::size_t(count) * 4;
  // In 256ths, so a full share is an exact copy: 0.5 gives 128, and a byte of 200 becomes 200 *
  // 128 >> 8 = 100. NaN counts as 0.
  const unsigned weight = share > 0 ? unsigned(std::min(share, 1.0) * 256 + 0.5) : 0;
  if (weight == 0) std::memset(to, 0, bytes);
  else if (weight == 256) std::memcpy(to, from, bytes);
  else
    for (std::size_t i = 0; i < bytes; ++i) to[i] = std::uint8_t(from[i] * weight >> 8);
}

struct Edge {
  double top, bottom, xAtTop, slope;
  double sign;  // 1 where the outline goes down
};

// How much of each texel of one row lies inside an outline. Only the columns where that changes are looked at.
class Row {
 public:
  explicit Row(int width) : m_width(width) {}

  // Everything right of an edge is covered by it, and uncovered again by one that goes the other way.
  void add(const Edge& edge, int y) {
    const double top = std::max<double>(edge.top, y), bottom = std::min<double>(edge.bottom, y + 1);
    if (top >= bottom) return;
    const double xTop = edge.xAtTop + (top - edge.top) * edge.slope, xBottom = xTop + (bottom - top) * edge.slope;
    // The small widening keeps a vertical edge from causing a division by 0 below.
    const double left = std::min(xTop, xBottom), right = std::max(xTop, xBottom) + 1e-4;
    if (!(left < m_width && right > left)) return;
    const double weight = edge.sign * (bottom - top) / (right - left);
    const int last = int(std::clamp<double>(right + 1, 0, m_width - 1));
    double before = 0;
    for (int x = int(std::max(left, 0.0)); x <= last; ++x) {
      // Kept as differences for copy to sum up. A vertical edge at 2.5 through the whole row
      // covers half of texel 2 and all of texel 3, which adds 0.5 to each of these two steps;
      // columns further right need none.
      const double covered = weight * (ramp(x + 1 - left) - ramp(x + 1 - right));
      m_steps[x] += covered - before;
      m_changes[x / 64] |= std::uint64_t(1) << x % 64;
      before = covered;
    }
  }

  // Leaves itself empty, for the next row.
  void copy(const std::uint8_t* from, std::uint8_t* to) {
    int begin = 0;
    double share = 0;
    const auto copyUpTo = [&](int end) {
      // An outline that runs the other way sums to negative shares.
      copyShare(from + begin * 4, to + begin * 4, end - begin, std::abs(share));
      begin = end;
    };
    for (int word = 0; word < int(std::size(m_changes)); ++word)
      for (std::uint64_t& bits = m_changes[word]; bits != 0; bits &= bits - 1) {
        copyUpTo(word * 64 + std::countr_zero(bits));
        // copyUpTo has moved begin to the changed column, so this takes and clears that column's
        // step.
        share += std::exchange(m_steps[begin], 0);
      }
    copyUpTo(m_width);
  }

 private:
  // The integral of clamp(t, 0, 1).
  static double ramp(double t) { return t <= 0 ? 0 : t < 1 ? t * t / 2 : t - 0.5; }

  const int m_width;
  double m_steps[kv_MASK_MAX_SIDE] = {};
  std::uint64_t m_changes[kv_MASK_MAX_SIDE / 64] = {};
};

// From the centre to a corner: with 4 sides and a radius of 10 that is 10 / cos(45 degrees) =
// 14.14.
double cornerDistance(const kv_PieShape& pie) { return pie.radius / std::cos(TURN / 2 / pie.sides); }

void outline(const kv_PieShape& pie, kv_Point scale, std::vector<Edge>& edges) {
  const kv_Point centre{pie.centre.x * scale.x, pie.centre.y * scale.y};
  const double outer = cornerDistance(pie);
  kv_Point pen = centre;
  const auto lineTo = [&](kv_Point to) {
    const kv_Point from = std::exchange(pen, to);
    const kv_Point upper = from.y < to.y ? from : to, lower = from.y < to.y ? to : from;
    const double slope = (lower.x - upper.x) / (lower.y - upper.y);
    // A level line has an infinite or NaN slope and is left out: it has no height, so it changes
    // no coverage.
    if (std::isfinite(slope)) edges.push_back({upper.y, lower.y, upper.x, slope, from.y < to.y ? 1.0 : -1.0});
  };
  const auto lineToTurn = [&](double turn) {
    const double angle = pie.rotation + turn * TURN * pie.direction;
    lineTo({centre.x + std::cos(angle) * outer * scale.x, centre.y + std::sin(angle) * outer * scale.y});
  };

  const double wholeSides = std::floor(pie.fraction * pie.sides);
  for (double corner = 0; corner <= wholeSides; ++corner) lineToTurn(corner / pie.sides);
  // With 4 sides and a fraction of 0.625, the corners at 0, 0.25 and 0.5 are followed by a last
  // point at 0.625.
  if (pie.fraction * pie.sides != wholeSides) lineToTurn(pie.fraction);
  lineTo(centre);
}

}  // namespace

bool kv_PieShape::looksLike(const kv_PieShape& other) const {
  kv_PieShape moved = other;
  moved.fraction = fraction;
  if (moved != *this) return false;
  if (fraction == 0 || fraction == 1) return fraction == other.fraction;  // no sliver stays at the end
  // With 4 sides and a radius of 20 a corner travels 177.7 pixels in a turn, so fractions less
  // than 0.0028 apart look alike.
  return std::abs((fraction - other.fraction) * TURN * cornerDistance(*this)) < 0.5;
}

void kv_PieShape::cut(const platform::Pixels& texels, kv_Point scale, platform::Pixels& canvas) const {
  // Shared by all calls to keep its memory, so two cuts must not run at once. An outline has at
  // most sides + 2 lines, which the reserve covers up to 64 sides.
  static auto& edges = *new std::vector<Edge>;
  edges.clear();
  edges.reserve(std::size_t(std::min(sides, 64)) + 2);
  outline(*this, scale, edges);
  Row row(texels.width);
  for (int y = 0; y < texels.height; ++y) {
    for (const Edge& edge : edges) row.add(edge, y);
    row.copy(texels.bytes.data() + y * texels.width * 4, canvas.bytes.data() + y * texels.width * 4);
  }
}

void kv_CircleShape::cut(const platform::Pixels& texels, kv_Point scale, platform::Pixels& canvas) const {
  for (int y = 0; y < texels.height; ++y)
    for (int x = 0; x < texels.width; ++x) {
      const double distance = std::hypot((x + 0.5) / scale.x - centre.x, (y + 0.5) / scale.y - centre.y);
      const double ratio = distance / radius * 255;
      // The ends are tested first, so equal ratios make a hard step instead of a division by 0.
      const double way = ratio <= ratios[0]   ? 0
                         : ratio >= ratios[1] ? 1
                                              : (ratio - ratios[0]) / (ratios[1] - ratios[0]);
      // The rim fades over one pixel: at the radius itself half shows, half a pixel further out
      // nothing.
      const double inside = radius > 0 ? std::clamp(radius - distance + 0.5, 0.0, 1.0) : 0;
      const int at = (y * texels.width + x) * 4;
      copyShare(texels.bytes.data() + at, canvas.bytes.data() + at, 1, inside * std::lerp(alphas[0], alphas[1], way));
    }
}
