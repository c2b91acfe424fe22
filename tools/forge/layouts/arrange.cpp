/*
 * Gives each node its size and position, one axis at a time. Measuring stores two figures in a
 * node: least, below which its content does not fit, and need, which it would like to have.
 * Placing hands the room down through the tree, notes how each node stretches and is anchored, and
 * fails where the room is under the least. Icons are squared at the end, as that takes the sizes
 * of both axes.
 */
#include "forge/layouts/arrange.h"

#include <fmt/format.h>

#include <algorithm>

#include "platform/display/text_field.h"

namespace layouts {

namespace {

constexpr int GUTTERS = 2 * int(platform::TextField::GUTTER);
constexpr int BUTTON_HEIGHT = 56, NARROWEST_CAPTIONED = 128, BESIDE_CAPTION = 2 * 20, BESIDE_PICTURE = 2 * 8;
constexpr const char* EXTENT[] = {"width", "height"};

// Three items of 50 with a gap of 10 span 170. With 0 for each, only the gaps are left, 20; no
// items give 0 and not a negative gap.
int spanOf(int count, int each, int gap) { return count == 0 ? 0 : count * each + (count - 1) * gap; }

bool hasText(const Node& node) {
  return node.isText() || !node.text.empty() || !node.like.empty() || std::ranges::any_of(node.children, hasText);
}

// One axis of a document.
class Arranger {
 public:
  Arranger(Axis axis, Ruler& ruler) : m_axis(axis), m_ruler(ruler) {}

  // Children come first, as contentOf reads their figures, and least comes before need, as wishOf
  // reads it. A fixed node gets a least from its content too, which lets place find a box that is
  // too small.
  void measure(Node& node) const {
    for (Node& child : node.children) measure(child);
    node.least[m_axis] = contentOf(node) + node.padding(m_axis);
    node.need[m_axis] = isFixed(node) ? node.length[m_axis].pixels : wishOf(node);
  }

  // The children start from the moved position, so a move takes along what is in the node, while
  // its siblings stay where they are.
  void place(Node& node, int position, int size) const {
    node.position[m_axis] = position + node.move[m_axis];
    node.size[m_axis] = size;
    const int from = node.position[m_axis] + node.padBefore[m_axis], room = size - node.padding(m_axis);
    if (node.least[m_axis] > size) failForRoom(node, room);
    if (isAlong(node)) placeAlong(node, from, room);
    else if (node.kind == Kind::GRID) placeInGrid(node, from, room);
    else
      for (Node& child : node.children) placeWithin(child, node, from, room);
  }

 private:
  bool isFixed(const Node& node) const { return node.length[m_axis].rule == Length::FIXED; }
  bool isAlong(const Node& node) const { return node.kind == (m_axis == X ? Kind::ROW : Kind::COLUMN); }

  // What has no size of its own takes what there is.
  bool takesShare(const Node& node) const {
    if (node.length[m_axis].rule != Length::NEEDED) return node.length[m_axis].rule == Length::SHARE;
    const bool isElastic = node.kind == Kind::SPACE || node.kind == Kind::PANEL || node.kind == Kind::IMAGE ||
                           node.kind == Kind::GAUGE || node.kind == Kind::PICTURE || node.kind == Kind::CONTROL;
    return isElastic && node.natural[m_axis] == 0;
  }

  // The first rule that fits decides. Since at is looked at late, it keeps a container or a plain
  // line of text from filling, but not a share or a wrapped text on X.
  bool fills(const Node& node, const Node& parent) const {
    if (isFixed(node)) return false;
    if (takesShare(node) || node.kind == Kind::STATE || node.kind == Kind::TAB) return true;
    if (node.isText() && node.wraps && m_axis == X) return true;
    if (node.at) return false;
    if (node.isContainer() || node.kind == Kind::TABS) return true;
    if (node.isText()) return m_axis == X && (parent.kind == Kind::COLUMN || parent.kind == Kind::EITHER);
    return node.isButton() && (parent.kind == Kind::EITHER || parent.kind == Kind::GRID);
  }

  // --- Measuring ---

  // An icon shrinks, and a line of text does without its free pixels above and below.
  int leastRoomFor(const Node& child) const {
    return !isFixed(child) && (child.kind == Kind::ICON || child.isText() || child.isContainer() || child.isButton() ||
                               child.kind == Kind::STATE || child.kind == Kind::TAB)
               ? child.least[m_axis]
               : child.need[m_axis];
  }

  // Shares are split evenly, so each counts as much as the widest. In a row with needs 40 and 60,
  // shares of 30 and 50 and a gap of 10 this makes 100 + 2 * 50 + 30 = 230. Where children lie
  // over each other, only the widest counts.
  template <class Length>
  int childrenOf(const Node& node, Length lengthOf) const {
    int widest = 0, sum = 0, shares = 0;
    for (const Node& child : node.children) {
      if (isAlong(node) && !takesShare(child)) sum += child.need[m_axis];
      else widest = std::max(widest, lengthOf(child)), ++shares;
    }
    if (isAlong(node)) return sum + shares * widest + spanOf(int(node.children.size()), 0, node.gap);
    return node.kind == Kind::GRID ? spanOf(node.count[m_axis], widest, node.gap) : widest;
  }

  int contentOf(const Node& node) const {
    if (node.isText() || node.kind == Kind::SIMPLE_BUTTON) return textOf(node);
    if (node.kind == Kind::LIST) return spanOf(node.count[m_axis], node.natural[m_axis], node.gap);
    if (node.kind == Kind::CONTROL) return node.natural[m_axis];
    const int children = childrenOf(node, [&](const Node& child) { return leastRoomFor(child); });
    return node.kind == Kind::TABS && m_axis == X ? std::max(children, headersOf(node)) : children;
  }

  int wishOf(const Node& node) const {
    if (node.isButton()) return buttonOf(node);
    // Takes back the gutters that textOf left out of a single line's least, so they are the first
    // to go when height is short.
    if (node.isText()) return node.least[m_axis] + (m_axis == Y && isOneLine(node) ? GUTTERS : 0);
    if (node.children.empty()) return std::max(node.least[m_axis], node.natural[m_axis]);
    const int children = childrenOf(node, [&](const Node& child) { return child.need[m_axis]; });
    return std::max(children + node.padding(m_axis), node.least[m_axis]);
  }

  // The first state stands for them all. With a caption, content of 70 makes 110 and is raised to
  // 128, and 100 makes 140.
  int buttonOf(const Node& button) const {
    const int content = button.children.empty() ? button.least[m_axis] : button.children[0].need[m_axis];
    if (m_axis == Y) return std::max(content, BUTTON_HEIGHT);
    return hasText(button) ? std::max(content + BESIDE_CAPTION, NARROWEST_CAPTIONED)
                           : std::max(content + BESIDE_PICTURE, BUTTON_HEIGHT);
  }

  Ruler::Measure measured(const Node& label, const std::string& text) const {
    // Reads the width that placing on X has set. It is at least 1, because 0 asks for no wrapping.
    const int width = label.wraps ? std::max(label.size[X] - label.padding(X), 1) : 0;
    return label.origin.at([&] { return m_ruler.measure(text, *label.style, width); });
  }
  Ruler::Measure measuredLike(const Node& label) const {
    return measured(label, m_ruler.widest(label.like, *label.style));
  }
  bool isOneLine(const Node& label) const {
    return measured(label, label.text).lines <= 1 && measuredLike(label).lines <= 1;
  }
  int textOf(const Node& label) const {
    if (label.wraps && m_axis == X) return 0;
    const int letters = std::max(measured(label, label.text).size[m_axis], measuredLike(label).size[m_axis]);
    return letters + (m_axis == Y && isOneLine(label) ? 0 : GUTTERS);
  }

  // Headers are equally wide, so the longest caption sets them all: three tabs and a caption of 80
  // need 3 * (80 + 40) = 360.
  int headersOf(const Node& tabs) const {
    int widest = 0;
    for (const Node& tab : tabs.children) widest = std::max(widest, measured(tabs, tab.text).size[X]);
    return int(tabs.children.size()) * (widest + BESIDE_CAPTION);
  }

  // --- Placing ---

  void placeWithin(Node& child, const Node& parent, int from, int room) const {
    child.stretches[m_axis] = fills(child, parent);
    child.anchor[m_axis] = child.at ? (*child.at)[m_axis] : Anchor::MIDDLE;
    // A child may get less than it needs; place fails only if that is below its least.
    const int size = child.stretches[m_axis] ? room : std::min(child.need[m_axis], room);
    // With 60 to spare, the three anchors put the child at 0, 30 or 60.
    place(child, from + (room - size) * int(child.anchor[m_axis]) / 2, size);
  }

  void placeAlong(Node& node, int from, int room) const {
    int rest = room - spanOf(int(node.children.size()), 0, node.gap), shares = 0;
    for (const Node& child : node.children) takesShare(child) ? ++shares : rest -= child.need[m_axis];
    bool isBehindShare = false;
    for (Node& child : node.children) {
      const bool isShare = child.stretches[m_axis] = takesShare(child);
      // Dividing by the shares still to come loses no pixel: 100 over three gives 33, 33 and 34.
      const int size = isShare ? rest / shares-- : child.need[m_axis];
      if (isShare) rest -= size, isBehindShare = true;
      child.anchor[m_axis] = isBehindShare ? Anchor::END : Anchor::START;
      place(child, from, size);
      from += size + node.gap;
    }
  }

  void placeInGrid(Node& grid, int from, int room) const {
    // The pitch is a cell with its gap: 320 wide with three columns and a gap of 10 gives 330 / 3
    // = 110, so cells of 100 at 0, 110 and 220.
    const int pitch = (room + grid.gap) / std::max(grid.count[m_axis], 1);
    for (int i = 0; Node & child : grid.children) {
      const int cell = m_axis == X ? i % grid.count[X] : i / grid.count[X];
      placeWithin(child, grid, from + cell * pitch, pitch - grid.gap);
      ++i;
    }
  }

  // Names what takes the room, down to the leaves.
  std::string causeOf(const Node& node) const {
    if (node.children.empty()) return "";
    const auto roomFor = [&](const Node& child) {
      return isAlong(node) && !takesShare(child) ? child.need[m_axis] : leastRoomFor(child);
    };
    const Node& largest = *std::ranges::max_element(node.children, {}, roomFor);
    std::string cause;
    for (const Node& child : node.children)
      if (child.kind != Kind::STATE && (isAlong(node) || &child == &largest))
        cause += fmt::format("\n  {}: {} takes {}", child.origin.place(), child.title(), roomFor(child));
    // Goes on into the largest child only where it alone sets the size and its own fixed length is
    // not the cause.
    return isAlong(node) || isFixed(largest) ? cause : cause + causeOf(largest);
  }

  [[noreturn]] void failForRoom(const Node& node, int room) const {
    const int padding = node.padding(m_axis);
    node.fail(fmt::format("needs a {} of {} and has {}{}{}", EXTENT[m_axis], node.least[m_axis], room + padding,
                          padding ? fmt::format(", {} of it padding", padding) : "", causeOf(node)));
  }

  const Axis m_axis;
  Ruler& m_ruler;
};

// An icon that has shrunk one way stays square.
void squareIcons(Node& node) {
  for (Node& child : node.children) squareIcons(child);
  if (node.kind != Kind::ICON) return;
  const int side = std::min(node.size[X], node.size[Y]);
  for (const Axis axis : {X, Y}) {
    if (node.length[axis].rule != Length::NEEDED) continue;
    // An icon of 48 by 32 anchored in the middle moves 8 to the right and becomes 32 wide.
    node.position[axis] += (node.size[axis] - side) * int(node.anchor[axis]) / 2;
    node.size[axis] = side;
  }
}

}  // namespace

void arrange(Node& document, Ruler& ruler) {
  for (const Axis axis : {X, Y}) {
    const Arranger arranger(axis, ruler);
    arranger.measure(document);
    document.stretches[axis] = document.length[axis].rule == Length::SHARE;
    document.anchor[axis] = document.at ? (*document.at)[axis] : Anchor::MIDDLE;
    // Taking off the move that place adds puts the document itself at 0.
    arranger.place(document, -document.move[axis], document.stretches[axis] ? VIEW[axis] : document.need[axis]);
  }
  squareIcons(document);
}

}  // namespace layouts
