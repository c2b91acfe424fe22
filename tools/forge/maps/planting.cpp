/*
 * Fills a plan with props that the source doesn't place singly: first the lines of the rim, then
 * the scatters at random places. The planter begins by noting the ground that the plan's things
 * already take, and notes each prop it adds, so that scatters keep clear of both. The rim's lines
 * ask only the terrain, not what stands there. One sequence of dice serves them all, so an
 * additional draw anywhere changes what is planted after it.
 */
#include "forge/maps/planting.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "forge/dice.h"
#include "forge/source_file.h"

namespace {

using Thing = MapPlan::Thing;

constexpr double PERSON = 112;

bool meet(const kv_Rectangle& a, const kv_Rectangle& b) { return !a.intersection(b).isEmpty(); }

kv_Rectangle grown(const kv_Rectangle& box, double by) {
  return {box.x - by, box.y - by, box.width + 2 * by, box.height + 2 * by};
}

// The ground that a prop takes, whether it blocks or not.
kv_Rectangle standOf(const Thing& thing) {
  return thing.prop->foot.isEmpty() ? around(thing.at(), thing.picture().width / 2, 12) : thing.foot();
}

class Planter {
 public:
  Planter(MapPlan& plan, const Terrain& terrain, Catalogue& catalogue)
      : m_plan(plan), m_terrain(terrain), m_catalogue(catalogue), m_dice(plan.seed), m_placed(plan.blocks) {
    // Of a prop only the stand counts, so pictures may still cover it. Portals and the rest go
    // with a margin of 24 into the list that pictures must not cover either. A PROP entry without
    // a prop takes nothing.
    for (const Thing& thing : plan.things)
      if (thing.prop) m_stands.push_back(standOf(thing));
      else if (!thing.portalBox.isEmpty()) m_placed.push_back(grown(thing.portalBox, 24));
      else if (thing.entry->m_eEntityType != EntityType::PROP)
        m_placed.push_back(around(thing.at(), thing.entry->m_nRadius + 24, thing.entry->m_nRadius + 24));
  }

  // Trees stand behind and beside the map. Before it they would hide it, so there is only the hedge.
  void plantRim() {
    const double width = m_plan.size.width, height = m_plan.size.height;
    const kv_Rectangle inside = m_plan.inside();
    const double front = inside.y - 24, back = inside.bottom() + 20;
    const Look& look = *m_plan.look;
    plantLine(look.rim, {30, height - 56}, {width - 30, height - 56}, 120);
    plantLine(look.rim, {90, back + 48}, {width - 90, back + 48}, 135);
    plantLine(look.hedge, {inside.x, back}, {inside.right(), back}, 120);
    for (const auto& [border, inwards] : {std::pair(0.0, 1.0), {width, -1.0}}) {
      const double outer = border + inwards * 40, inner = border + inwards * (inside.x - 30);
      plantLine(look.rim, {outer, 20}, {outer, back}, 120);
      plantLine(look.hedge, {inner, front}, {inner, back}, 74);
    }
    plantLine(look.hedge, {inside.x, front}, {inside.right(), front}, 84);
    plantLine(look.hedge, {inside.x - 40, front - 44}, {inside.right() + 40, front - 44}, 76);
  }

  void scatter(const MapPlan::Scatter& scatter) {
    constexpr int TRIES = 3000;
    const kv_Rectangle inside = grown(m_plan.inside(), -24);
    for (int planted = 0, tries = 0; planted < scatter.count;) {
      if (++tries > TRIES)
        throw SourceFile::Error(scatter.place, fmt::format("there is room for only {} of them", planted));
      const Point at{m_dice.between(inside.x, inside.right()), m_dice.between(inside.y, inside.bottom())};
      // The keys take turns, and a failed try doesn't move on: 14 props of three kinds make 5, 5
      // and 4. Since a success sets the tries back, the limit holds for one prop, not for the
      // whole scatter.
      Thing thing = varied(scatter.props[std::size_t(planted) % scatter.props.size()], at, 0.85, 1.1);
      if (!hasRoom(thing, scatter.on)) continue;
      add(std::move(thing));
      ++planted, tries = 0;
    }
  }

 private:
  Thing varied(const std::string& key, Point at, double smallest, double largest) {
    Thing thing = propAt(key, at, m_catalogue);
    // Scales are whole 32nds, so rounding can pass the limits a little: 0.85 becomes 27 / 32, or
    // 0.84375.
    thing.entry->m_Scale = std::round(m_dice.between(smallest, largest) * 32) / 32;
    thing.entry->m_hFlip = m_dice.chance(0.5);
    return thing;
  }

  void add(Thing thing) {
    // The stand is worked out first, because the move takes the entry away.
    m_stands.push_back(standOf(thing));
    m_plan.things.push_back(std::move(thing));
  }

  // Seldom the same twice.
  const std::string& another(const std::vector<std::string>& keys, const std::string& last) {
    const std::string& key = m_dice.oneOf(keys);
    return key != last ? key : m_dice.oneOf(keys);
  }

  void plantLine(const std::vector<std::string>& keys, Point from, Point to, double step) {
    if (keys.empty()) return;
    const auto isOpen = [&](const Look* look) { return !isWay(look) && !look->blocks; };
    std::string key;
    for (const Point& place : evenlyAlong({from, to}, step)) {
      key = another(keys, key);
      const Point at{place.x + m_dice.within(18), place.y + m_dice.within(14)};
      Thing thing = varied(key, at, 0.9, 1.2);
      // A tall prop that would cover a way gives its place to hedge, which isn't tested for that
      // again. If the look has no hedge, the tall one is kept.
      if (hidesWay(thing) && !m_plan.look->hedge.empty())
        thing = varied(m_dice.oneOf(m_plan.look->hedge), at, 0.9, 1.2);
      if (m_terrain.allOver(standOf(thing), isOpen)) add(std::move(thing));
    }
  }

  bool isWay(const Look* look) const {
    // Terrain knows looks, not patches, so an area with the look of some way counts as way too.
    // The map's own look is left out, or a way of that look would turn all the bare ground into
    // way.
    return look != m_plan.look &&
           std::ranges::any_of(m_plan.patches, [&](auto& patch) { return patch.look == look && !patch.left.empty(); });
  }

  bool hidesWay(const Thing& thing) const {
    const kv_Rectangle picture = thing.picture();
    // A picture 160 wide loses 40 on every side before the test, so its edges may lap over a way.
    return picture.height > PERSON &&
           !m_terrain.allOver(grown(picture, -picture.width / 4), [&](const Look* look) { return !isWay(look); });
  }

  bool hasRoom(const Thing& thing, const std::vector<const Look*>& on) const {
    const kv_Rectangle stand = standOf(thing), picture = thing.picture();
    const auto isAllowed = [&](const Look* look) { return std::ranges::count(on, look) > 0; };
    if (!m_terrain.allOver(grown(stand, 20), isAllowed) || hidesWay(thing)) return false;
    // Between two things that block, one can pass.
    const kv_Rectangle room = grown(stand, thing.prop->foot.isEmpty() ? 12 : 66);
    // The margin is the new prop's alone: with a foot it stays 66 clear of every stand, without
    // one 12. Its picture may cover other stands, but nothing in m_placed.
    return std::ranges::none_of(m_stands, [&](auto& other) { return meet(room, other); }) &&
           std::ranges::none_of(m_placed, [&](auto& other) { return meet(room, other) || meet(picture, other); });
  }

  MapPlan& m_plan;
  const Terrain& m_terrain;
  Catalogue& m_catalogue;
  Dice m_dice;
  std::vector<kv_Rectangle> m_placed;  // neither stood on nor hidden
  std::vector<kv_Rectangle> m_stands;
};

}  // namespace

void plant(MapPlan& plan, const Terrain& terrain, Catalogue& catalogue) {
  Planter planter(plan, terrain, catalogue);
  planter.plantRim();
  for (const MapPlan::Scatter& scatter : plan.scatters) planter.scatter(scatter);
}
