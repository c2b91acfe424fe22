/*
 * Paints a planned map's ground, and from that its minimap. The ground grows in layers that cover
 * each other: the map's own look and its marks, the patches in the order of the source, the dark
 * rim, and last the shadows of props. One Dice, seeded by the plan, serves marks and paving alike,
 * so a further throw anywhere changes what is strewn after it. The minimap shrinks the finished
 * ground and draws the props over it.
 */
#include "forge/maps/ground.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "forge/dice.h"

namespace {

using Patch = MapPlan::Patch;
using platform::Bitmap;
using platform::Shape;

constexpr std::uint32_t SHADE = 0x244448;

class GroundPainter {
 public:
  GroundPainter(const MapPlan& plan, const Terrain& terrain) : m_plan(plan), m_terrain(terrain), m_dice(plan.seed) {}

  kv_Ref<Bitmap> paint() {
    // A copy, because colorsOf keeps its picture as the fill for patches of the same look;
    // painting into that one would show marks and other patches through them.
    m_ground = colorsOf(*m_plan.look)->clone();
    strewMarks(*m_plan.look);
    for (auto first = m_plan.patches.begin(), end = m_plan.patches.end(); first != end;) {
      const auto last = std::find_if(first, end, [&](const Patch& patch) { return patch.look != first->look; });
      paintTogether({first, last});
      // strewMarks goes over the whole map, so a look waits for its last run. With patches of
      // looks A, A, B, A the marks of A come once, after the third run.
      if (std::none_of(last, end, [&](const Patch& patch) { return patch.look == first->look; }))
        strewMarks(*first->look);
      first = last;
    }
    shadeRim();
    shadeProps();
    return m_ground;
  }

 private:
  // The map's y goes up from the bottom edge, a picture's goes down from the top. On a map 1024
  // high the place (100, 1000) is the pixel (50, 12).
  Point pixelOf(Point place) const { return {place.x / Look::PIXEL, (m_plan.size.height - place.y) / Look::PIXEL}; }

  Points pixelsOf(Points places, double lift = 0) const {
    for (Point& place : places) place = pixelOf({place.x, place.y + lift});
    return places;
  }

  // As large as the ground, so that nothing repeats and patches that touch continue each other.
  const kv_Ref<Bitmap>& colorsOf(const Look& look) {
    auto& picture = m_colors[&look];
    if (picture) return picture;
    Mottling colors = look.colors;
    // Adding the colour gives looks of different colours different mottling, though they share the
    // map's seed.
    colors.seed = m_plan.seed + colors.color;
    picture = colors.picture(int(m_plan.size.width / Look::PIXEL), int(m_plan.size.height / Look::PIXEL));
    // Paving goes into the kept picture rather than onto the ground, so that filling an outline
    // with it cuts the stones off there.
    pave(look, *picture);
    return picture;
  }

  // Neighbours in the source that have one look get their edges first: then a crossing has none in its middle.
  void paintTogether(std::span<const Patch> patches) {
    const Look& look = *patches.front().look;
    Shape shape;
    for (const Look::Edge& edge : look.edges) {
      for (const Patch& patch : patches) shape.path(pixelsOf(patch.outline, edge.lift), true);
      // A stroke lies half inside its outline, and the fill below covers that half; hence twice
      // the width. An edge of 12 is stroked 12 pixels wide, and the 6 outside are 12 on the map.
      shape.stroke(2 * edge.width / Look::PIXEL, edge.color, true, true);
    }
    for (const Patch& patch : patches) {
      shape.path(pixelsOf(patch.outline), true);
      // One colour without paving needs no picture as large as the ground.
      if (look.colors.second == look.colors.color && look.paving.empty()) shape.fill(look.colors.color);
      else shape.fill(colorsOf(look));
      if (look.boardWidth >= Look::PIXEL && !patch.left.empty()) addBoards(shape, patch);
    }
    m_ground->draw(shape);
  }

  void addBoards(Shape& shape, const Patch& way) const {
    const Points left = pixelsOf(evenlyAlong(way.left, way.look->boardWidth)), right = pixelsOf(way.right);
    // Joins each left point, but for the two ends, to the same share of the way on the right,
    // between two points if need be. With 5 points on the left and 4 on the right, the third gets
    // 2 * 3 / 4 = 1.5, halfway from right[1] to right[2]. As the last left point is left out, the
    // index plus one stays in range.
    for (std::size_t i = 1; i + 1 < left.size(); ++i) {
      const double along = double(i * (right.size() - 1)) / double(left.size() - 1);
      const Point a = right[std::size_t(along)], b = right[std::size_t(along) + 1];
      const double share = along - std::floor(along);
      shape.line(left[i].x, left[i].y, std::lerp(a.x, b.x, share), std::lerp(a.y, b.y, share));
    }
    shape.stroke(1.2, way.look->boardColor);
  }

  // Only where they lie wholly on their look. The edges of later patches still cover them.
  void strewMarks(const Look& look) {
    const auto fits = [&](const kv_Rectangle& box) {
      return m_terrain.allOver(box, [&](const Look* under) { return under == &look; });
    };
    for (const Look::Marks& marks : look.marks) stamp(marks, *m_ground, fits);
  }

  void pave(const Look& look, Bitmap& colors) {
    const auto shows = [&](const kv_Rectangle& box) {
      // Is true as soon as some of the box has this look, where marks need all of it; the outline
      // cuts off the rest.
      return !m_terrain.allOver(box, [&](const Look* under) { return under != &look; });
    };
    for (const Look::Marks& paving : look.paving) stamp(paving, colors, shows);
  }

  void stamp(const Look::Marks& marks, Bitmap& picture, auto isWanted) {
    const Point every = marks.every;
    // Every second row starts half a step in: with steps of 90 and 50, row 0 stands at 0, 90, 180
    // and row 1, 50 higher, at 45, 135.
    for (int row = 0; row * every.y < m_plan.size.height; ++row)
      for (double x = row % 2 * every.x / 2; x < m_plan.size.width; x += every.x) {
        if (!m_dice.chance(marks.share)) continue;
        const Point at{x + m_dice.within(marks.jitter * every.x / 2),
                       row * every.y + m_dice.within(marks.jitter * every.y / 2)};
        const Bitmap& mark = *m_dice.oneOf(marks.pictures);
        const Point half{mark.width() / 2.0, mark.height() / 2.0}, pixel = pixelOf(at);
        // The test is made in lengths of the map, so the mark's pixels are scaled up; the drawing
        // is made at whole pixels, which keeps the mark from being blurred.
        if (isWanted(around(at, half.x * Look::PIXEL, half.y * Look::PIXEL)))
          picture.draw(mark, {.tx = std::round(pixel.x - half.x), .ty = std::round(pixel.y - half.y)});
      }
  }

  // Darker towards the borders, under the trees.
  void shadeRim() {
    const double width = m_ground->width(), height = m_ground->height();
    // The band is made for the top border, dark at 0 and clear at its depth. The transforms lay it
    // on the other three: the first mirrors it down, the second swaps x and y for the left, the
    // third also mirrors it for the right.
    const auto shade = [&](platform::Transform2D inwards, double length, double rim) {
      const double depth = (rim + 50) / Look::PIXEL;
      Shape band;
      band.rectangle(0, 0, length, depth);
      band.fill(0x50000000 | SHADE, SHADE, 0, depth);
      m_ground->draw(band, inwards);
    };
    shade({}, width, MapPlan::RIM_TOP);
    shade({1, 0, 0, -1, 0, height}, width, MapPlan::RIM_BOTTOM);
    shade({0, 1, 1, 0, 0, 0}, height, MapPlan::RIM_SIDE);
    shade({0, 1, -1, 0, width, 0}, height, MapPlan::RIM_SIDE);
  }

  void shadeProps() {
    Shape shadow;
    // The circles lie in each other, so the faint fills add up: six in the middle, one at the
    // outside, which makes a soft border.
    for (const double radius : {1.0, 0.95, 0.89, 0.82, 0.73, 0.6}) {
      shadow.circle(0, 0, radius);
      shadow.fill(0x0A000000 | SHADE);
    }
    for (const MapPlan::Thing& thing : m_plan.things) {
      if (!thing.prop) continue;
      const kv_Rectangle picture = thing.picture(), foot = thing.foot();
      // Half the width of the shadow, in pixels. A picture 200 wide on a foot 100 wide gives
      // max(92, 72) / 2 = 46.
      const double across = std::max(picture.width * 0.46, foot.width * 0.72) / Look::PIXEL;
      const double down = std::max(picture.width * 0.17, foot.height * 0.7) / Look::PIXEL;
      const double footMiddle = foot.y + foot.height / 2;
      const Point middle = pixelOf({picture.x + picture.width / 2, (thing.at().y + footMiddle) / 2});
      m_ground->draw(shadow, {across, 0, 0, down, middle.x, middle.y});
    }
  }

  const MapPlan& m_plan;
  const Terrain& m_terrain;
  Dice m_dice;
  kv_Ref<Bitmap> m_ground;
  std::map<const Look*, kv_Ref<Bitmap>> m_colors;
};

}  // namespace

kv_Ref<Bitmap> paintGround(const MapPlan& plan, const Terrain& terrain) { return GroundPainter(plan, terrain).paint(); }

kv_Ref<Bitmap> paintMinimap(const MapPlan& plan, const Bitmap& ground) {
  constexpr double SCALE = 0.25;
  // The ground is half as large as the map already, so it shrinks by 0.25 * 2 = 0.5: a map of 2048
  // has a ground of 1024 and a minimap of 512.
  const auto minimap = kv_Make<Bitmap>(platform::fitted(ground.pixels(), SCALE * Look::PIXEL, SCALE * Look::PIXEL,
                                                        int(plan.size.width * SCALE), int(plan.size.height * SCALE)));
  std::vector<const MapPlan::Thing*> props;
  for (const MapPlan::Thing& thing : plan.things)
    if (thing.prop) props.push_back(&thing);
  // Props higher up on the map are drawn first, so that those further down cover them. Equal
  // heights keep the order of the source.
  std::ranges::stable_sort(props, std::greater(), [](const MapPlan::Thing* thing) { return thing->entry->m_PosY; });
  std::map<const Prop*, kv_Ref<Bitmap>> pictures;
  for (const MapPlan::Thing* thing : props) {
    auto& picture = pictures[thing->prop];
    if (!picture) picture = thing->prop->sketch.picture(SCALE);
    const kv_Rectangle box = thing->picture();
    const double scale = thing->entry->m_Scale;
    const bool isFlipped = thing->entry->m_hFlip;
    // A negative scale draws to the left, so a flipped picture starts at its right side. The box's
    // bottom() is its largest y, which is the upper side on the map.
    minimap->draw(*picture,
                  {isFlipped ? -scale : scale, 0, 0, scale, (isFlipped ? box.right() : box.x) * SCALE,
                   (plan.size.height - box.bottom()) * SCALE},
                  true);
  }
  return minimap;
}
