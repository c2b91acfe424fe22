#pragma once

#include "forge/layouts/element.h"
#include "forge/layouts/skin.h"

namespace layouts {

enum class Kind {
  // Their children lie side by side.
  ROW,
  COLUMN,
  GRID,
  // Theirs lie one over the other. A button holds its four states, and tabs hold a TAB each.
  SCREEN,
  PIECE,
  STACK,
  EITHER,
  BUTTON,
  STATE,
  TABS,
  TAB,
  // These have none.
  SPACE,
  LABEL,
  INPUT,
  SIMPLE_BUTTON,
  PANEL,
  IMAGE,
  GAUGE,
  ICON,
  ITEM,
  PICTURE,
  LIST,
  CONTROL,
};
const std::map<std::string_view, Kind>& kinds();  // by the names of their elements

enum class Anchor { START, MIDDLE, END };

struct Length {
  enum Rule { NEEDED, FIXED, SHARE } rule = NEEDED;
  int pixels = 0;
};

struct Form {
  int number;
  std::string property;
};

struct Play {
  std::string trigger, animation;
  int delay = 0;  // ms
};

// An element that has been understood, and then measured and placed.
struct Node {
  Kind kind;
  std::string name;  // of its element
  Origin origin;
  std::vector<Node> children;

  std::string id;
  std::array<Length, 2> length;
  std::optional<std::array<Anchor, 2>> at;
  Pair padBefore{}, padAfter{}, move{};
  int gap = 0;
  Pair count{};  // the columns and rows of a grid, or those in view of a list
  bool isHidden = false, isLive = false, isCentred = false;
  bool isGroup = false;  // also without an id
  std::optional<bool> input;

  const Look* look = nullptr;
  const TextStyle* style = nullptr;
  std::string text, like, align;
  bool wraps = false;
  std::string of;          // an icon, or the file of a document: its own, its rows' or the one that it hosts
  Pair natural{};          // the size of an icon, an image or that document
  bool isAcross = false;   // a list that scrolls sideways
  std::string type;        // of a CONTROL or a STATE
  std::string scale;       // of a figure
  std::string stateColor;  // the colour matrix of a button's state

  std::vector<Form> data, events;
  std::optional<std::string> empty;
  std::vector<Play> plays;
  std::string animates;  // the id of what a document's plays change; empty: all of it
  Attributes others;     // for the control's reader

  Pair least{}, need{};     // what its content takes, and what it asks of its parent
  Pair position{}, size{};  // in the document
  std::array<bool, 2> stretches{};
  std::array<Anchor, 2> anchor{};

  bool isDocument() const { return kind == Kind::SCREEN || kind == Kind::PIECE; }
  bool isContainer() const { return kind <= Kind::EITHER; }
  bool isButton() const { return kind == Kind::BUTTON || kind == Kind::SIMPLE_BUTTON; }
  bool isText() const { return kind == Kind::LABEL || kind == Kind::INPUT; }
  bool isFigure() const { return type == "UI_ENTITY"; }
  bool isControl() const { return isDocument() || isGroup || !id.empty() || (!isContainer() && kind != Kind::SPACE); }
  int padding(Axis axis) const { return padBefore[axis] + padAfter[axis]; }

  std::string title() const;                              // <label id="label_name">
  [[noreturn]] void fail(const std::string& what) const;  // "file:line: <label id="label_name"> what"
};

Node understand(Element document, const Skin& skin);

inline constexpr Pair VIEW{1136, 640};  // the least that there is
inline constexpr int TAB_HEIGHT = 52, TAB_MARGIN = 8;

}  // namespace layouts
