/*
 * Looks for mistakes in an arranged document and fails at the first one. The tree is flattened in
 * document order, and the checks of sizes, attributes, forms and ids run over that list. Overlaps
 * and colours go through the tree themselves, because they depend on what is nested in what and
 * drawn after what. Sizes and positions must be final by then; nothing here changes them.
 */
#include "forge/layouts/checks.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

namespace layouts {

namespace {

constexpr int SMALLEST_BUTTON = 48, MOST_LEVELS = 11;
constexpr double LEAST_CONTRAST = 3;  // from 1 to 21

using Nodes = std::vector<const Node*>;

// Level is passed by value, so siblings start from the same depth, and nodes that make no control
// do not count.
void collect(const Node& node, Nodes& all, int level) {
  if (node.isControl() && ++level > MOST_LEVELS) node.fail(fmt::format("lies deeper than {} controls", MOST_LEVELS));
  all.push_back(&node);
  for (const Node& child : node.children) collect(child, all, level);
}

std::string sizeOf(Pair size) { return fmt::format("{} x {}", size[X], size[Y]); }

void checkSize(const Node& node) {
  const auto isUnder = [&](Pair least) { return node.size[X] < least[X] || node.size[Y] < least[Y]; };
  if (node.isButton() && isUnder({SMALLEST_BUTTON, SMALLEST_BUTTON}))
    node.fail(fmt::format("is {}: a finger needs {} pixels each way", sizeOf(node.size), SMALLEST_BUTTON));
  if (node.kind == Kind::SCREEN && (node.size[X] > VIEW[X] || node.size[Y] > VIEW[Y]))
    node.fail(fmt::format("is {}, and the view may be only {}", sizeOf(node.size), sizeOf(VIEW)));
  if (node.isText() && node.size[X] - node.padding(X) < node.style->size / 2)
    node.fail("has no room for a text: give it a size, or a text that it is like");
  // Rests on the order of the kinds, as does the comparison with GRID in checkOverlaps: a new kind
  // must go in on the right side of both.
  if (node.kind >= Kind::PANEL && isUnder({1, 1})) node.fail(fmt::format("is {}: give it a size", sizeOf(node.size)));
  if (!node.look || node.kind == Kind::IMAGE || node.kind == Kind::GAUGE) return;
  // Opposite corners must fit side by side: 20 by 20 each need a box of 40 by 40.
  const Pair first = node.look->firstCorner(), last = node.look->lastCorner();
  if (const Pair corners{first[X] + last[X], first[Y] + last[Y]}; isUnder(corners))
    node.fail(
        fmt::format("is {}, and the corners of \"{}\" take {}", sizeOf(node.size), node.look->name, sizeOf(corners)));
}

// With a pixel to spare, a list makes one more line.
void checkList(const Node& list) {
  // A list that runs across gets its rows from its height, another its columns from its width; a
  // single line is not checked.
  const Axis across = list.isAcross ? Y : X;
  if (list.count[across] > 1 && list.size[across] != list.least[across])
    list.fail(fmt::format("takes its {0} from its {1}, which make {2}: leave that size \"-\"",
                          list.isAcross ? "height" : "width", list.isAcross ? "rows" : "columns", list.least[across]));
}

void checkAttributes(const Node& node) {
  // A node without a control has no element to carry these, so they would be lost.
  if (node.isControl()) return;
  if (!node.others.left().empty()) node.fail("has no attribute " + node.others.left().begin()->first);
  if (!node.plays.empty()) node.fail("needs an id to be animated");
  if (node.isCentred) node.fail("needs an id to have an origin");
}

void checkIds(const Nodes& all) {
  std::map<std::string_view, const Node*> known;
  for (const Node* node : all) {
    if (node->id.empty()) continue;
    const auto [first, isNew] = known.emplace(node->id, node);
    if (isNew) continue;
    // Two source elements with one id, as against one element that was made more than once.
    if (first->second->origin.element != node->origin.element)
      node->fail("has the id of the one at " + first->second->origin.place());
    node->fail("is made twice: tell them apart with prefix or suffix, {i} in a repeat, {state} or {n} in a button");
  }
}

void checkForms(const Nodes& all, std::vector<Form> Node::*forms, std::string_view kind) {
  std::map<int, const Node*> byNumber;
  for (const Node* node : all)
    for (const Form& form : node->*forms)
      if (const auto [first, isNew] = byNumber.emplace(form.number, node); !isNew)
        node->fail(fmt::format("has {} {}, as has the one at {}", kind, form.number, first->second->origin.place()));
  // The map goes up in order, so the first number that is not the expected one shows a gap: with
  // 0, 1 and 3, number 3 fails for want of 2.
  for (int next = 0; const auto& [number, node] : byNumber)
    if (number != next++) node->fail(fmt::format("has {0} {1}, but nothing has {0} {2}", kind, number, next - 1));
}

// Boxes that only touch do not overlap, such as 0 to 50 and 50 to 90.
bool overlap(const Node& a, const Node& b) {
  return std::ranges::all_of(std::array{X, Y}, [&](Axis axis) {
    return a.position[axis] < b.position[axis] + b.size[axis] && b.position[axis] < a.position[axis] + a.size[axis];
  });
}

bool showsOne(const Node& node) {
  return node.kind == Kind::EITHER || node.kind == Kind::TABS || node.kind == Kind::BUTTON;
}

// Gives the texts and buttons in it that others must keep clear of. A text may lie on a button.
Nodes checkOverlaps(const Node& node) {
  Nodes found;
  for (const Node& child : node.children) {
    const Nodes own = checkOverlaps(child);
    if (!showsOne(node) && node.kind > Kind::GRID)
      for (const Node* later : own)
        for (const Node* earlier : found)
          if (later->isText() == earlier->isText() && overlap(*later, *earlier))
            later->fail(fmt::format("overlaps {} at {}: put them into a row, a column or an <either>", earlier->title(),
                                    earlier->origin.place()));
    found.insert(found.end(), own.begin(), own.end());
  }
  if (node.isText() || node.isButton()) found.push_back(&node);
  // A moved node reports nothing upwards, so it may lie over others; what is in it has been
  // compared already.
  return node.move == Pair{} ? found : Nodes();
}

// --- Texts that nobody can read ---

double luminance(std::uint32_t rgb) {
  const auto part = [=](int shift) { return std::pow((rgb >> shift & 0xFF) / 255.0, 2.2); };
  return 0.21 * part(16) + 0.72 * part(8) + 0.07 * part(0);
}

double contrast(std::uint32_t a, std::uint32_t b) {
  const auto [dark, light] = std::minmax({luminance(a), luminance(b)});
  // Black and white give 1.05 / 0.05 = 21, equal colours 1.
  return (light + 0.05) / (dark + 0.05);
}

bool covers(const Node& panel, const Node& text) {
  return std::ranges::all_of(std::array{X, Y}, [&](Axis axis) {
    return panel.position[axis] <= text.position[axis] &&
           text.position[axis] + text.size[axis] <= panel.position[axis] + panel.size[axis];
  });
}

// Below are the looks that have been drawn before, the last one on top.
void checkColors(const Node& node, Nodes& below) {
  if (node.look) below.push_back(&node);
  if (node.isText() && !node.style->glow) {
    const auto top =
        std::ranges::find_if(below.rbegin(), below.rend(), [&](auto* look) { return overlap(*look, node); });
    // Only an opaque look that holds the whole text gives a sure ground; otherwise the text
    // passes.
    const Look* const ground = top != below.rend() && covers(**top, node) ? (*top)->look : nullptr;
    if (ground && ground->fill >> 24 == 0xFF && contrast(node.style->color, ground->fill) < LEAST_CONTRAST)
      node.fail(fmt::format("cannot be read on \"{}\": give it another text style, or a look", ground->name));
  }
  const Nodes before = below;
  for (const Node& child : node.children) {
    // Where one child shows at a time, each starts from the looks before them all, not from its
    // sibling's. A hidden child is checked too but leaves nothing for the next ones.
    Nodes drawn = showsOne(node) ? before : below;
    checkColors(child, drawn);
    if (!child.isHidden) below = std::move(drawn);
  }
}

}  // namespace

void check(const Node& document) {
  Nodes all;
  collect(document, all, 0);
  for (const Node* node : all) {
    checkAttributes(*node);
    checkSize(*node);
    if (node->kind == Kind::LIST) checkList(*node);
  }
  checkForms(all, &Node::data, "data");
  checkForms(all, &Node::events, "event");
  checkIds(all);
  checkOverlaps(document);
  Nodes panels;
  checkColors(document, panels);
}

}  // namespace layouts
