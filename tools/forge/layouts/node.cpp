/*
 * Turns the element tree of a layout document into a tree of nodes, with the attributes parsed,
 * checked and resolved against the skin. Reading goes from the top down: a node takes its own
 * attributes first, then its children are read with it as their parent, since they may inherit its
 * text style. Attributes are taken out as they are read, so what nobody took is left over for the
 * node's control. A button is multiplied into four states, each read from its own copy of the
 * content. Nodes point into the skin, which must therefore outlive them.
 */
#include "forge/layouts/node.h"

#include <fmt/format.h>

#include "base/text/string_helper.h"
#include "forge/layouts/expand.h"
#include "render/color_matrix.h"

namespace layouts {

namespace {

constexpr int ITEM_SIDE = 88, PRESSED_LOWER = 2;

// "*,40" gives a share of the width and a fixed height of 40; "-" asks for what the content needs.
std::array<Length, 2> lengthsOf(const std::string& text) {
  const auto parts = split(text, ',');
  if (parts.size() != 2) throw std::runtime_error("size is \"WIDTH,HEIGHT\", each pixels, * or -");
  const auto length = [](const std::string& part) -> Length {
    if (part == "*" || part == "-") return {part == "*" ? Length::SHARE : Length::NEEDED};
    // A lone "-" has been dealt with above, so a dash here starts a negative number.
    if (part.starts_with('-')) throw std::runtime_error("a size cannot be negative");
    return {Length::FIXED, wholeNumber(part)};
  };
  return {length(parts[X]), length(parts[Y])};
}

// The words may come in any order, and an axis that none of them names stays in the middle: "left"
// alone is left and halfway down.
std::array<Anchor, 2> anchorsOf(const std::string& text) {
  std::array anchors{Anchor::MIDDLE, Anchor::MIDDLE};
  for (const std::string& word : split(text, ' ')) {
    if (word == "left" || word == "right") anchors[X] = word == "left" ? Anchor::START : Anchor::END;
    else if (word == "top" || word == "bottom") anchors[Y] = word == "top" ? Anchor::START : Anchor::END;
    else if (word != "center") throw std::runtime_error("at is left, right, top, bottom or center, not " + word);
  }
  return anchors;
}

void readPlace(Node& node, Attributes& attributes) {
  if (const auto size = attributes.take("size")) node.length = lengthsOf(*size);
  if (const auto at = attributes.take("at")) node.at = anchorsOf(*at);
  if (const auto move = attributes.takeNumbers("move"); move.size() == 2) node.move = {move[X], move[Y]};
  else if (!move.empty()) throw std::runtime_error("move is \"RIGHT,DOWN\"");
  const auto origin = attributes.take("origin");
  // Only one value is allowed, so its presence alone decides the flag below.
  if (origin && origin != "center") throw std::runtime_error("origin can only be \"center\"");
  node.isCentred = origin.has_value();
  node.isLive = attributes.takeFlag("live").value_or(false);
}

void readPadding(Node& node, Attributes& attributes) {
  const std::vector<int> pad = attributes.takeNumbers("pad");
  if (pad.empty()) return;
  if (pad.size() == 3 || pad.size() > 4)
    throw std::runtime_error("pad is \"ALL\", \"X,Y\" or \"LEFT,TOP,RIGHT,BOTTOM\"");
  // The remainders repeat a short list: "4" uses index 0 four times, and "8,4" gives 8 left and
  // right, 4 at the top and the bottom. Three numbers would repeat unevenly, which is why they are
  // refused above.
  node.padBefore = {pad[0], pad[1 % pad.size()]};
  node.padAfter = {pad[2 % pad.size()], pad[3 % pad.size()]};
}

// "1:category 2:index"
std::vector<Form> formsOf(const std::string& text, const std::string& usual) {
  // With "text" as the usual property, "1:category 2" gives category for form 1 and text for form
  // 2.
  std::vector<Form> forms;
  for (const std::string& word : split(text, ' ')) {
    const std::size_t colon = word.find(':');
    forms.push_back({wholeNumber(word.substr(0, colon)), colon == word.npos ? usual : word.substr(colon + 1)});
    if (forms.back().property.empty()) throw std::runtime_error("say which property it is, as in " + word + ":visible");
  }
  return forms;
}

// Goes by the kind and type that readKind settles, so it must not be asked before that has run.
std::string usualProperty(const Node& node) {
  if (node.isText()) return "text";
  if (node.kind == Kind::SIMPLE_BUTTON) return "labelText";
  if (node.kind == Kind::ICON) return "index";
  if (node.kind == Kind::IMAGE) return "material";
  if (node.kind == Kind::PICTURE) return "image";
  return node.type == "SKINABLE" ? "skinres" : "";
}

void readBehaviour(Node& node, Attributes& attributes) {
  node.isHidden = attributes.takeFlag("hidden").value_or(false);
  node.input = attributes.takeFlag("input");
  node.data = formsOf(attributes.take("data", ""), usualProperty(node));
  node.events = formsOf(attributes.take("event", ""), "evt_click");
  // Without data the attribute is not taken and stays among the node's others.
  if (!node.data.empty()) node.empty = attributes.take("empty");
  for (const std::string& word : split(attributes.take("play", ""), ' ')) {
    const auto parts = split(word, ':');
    // A third part counts as a delay only if it is a number; otherwise the word is refused.
    const bool waits = parts.size() == 3 && qd_StringHelper::isDigitNumber(parts[2]);
    if (parts.size() != 2 && !waits)
      throw std::runtime_error("play is \"TRIGGER:animation\", as in ACTIVE:fade_in, or INVISIBLE:fade_out:2000");
    node.plays.push_back({parts[0], parts[1], waits ? std::atoi(parts[2].c_str()) : 0});
  }
  if (node.kind == Kind::SCREEN || node.kind == Kind::PIECE) node.animates = attributes.take("animates", "");
  // Forms find their controls by id.
  if (node.id.empty() && !node.data.empty()) node.id = fmt::format("data_{}", node.data[0].number);
  if (node.id.empty() && !node.events.empty()) node.id = fmt::format("event_{}", node.events[0].number);
}

// A form names one control, so one in a button takes four numbers.
void countOnForms(Node& node, int state) {
  // Only an id that was made from the form's number moves along with it, and it must be compared
  // before the numbers change below. In state 2, "data_5" becomes "data_7" and form 5 becomes 7.
  if (!node.data.empty() && node.id == fmt::format("data_{}", node.data[0].number))
    node.id = fmt::format("data_{}", node.data[0].number + state);
  for (Form& form : node.data) form.number += state;
  for (Node& child : node.children) countOnForms(child, state);
}

std::string greyed() {
  kv_ColorMatrix matrix;
  matrix.setSaturation(-0.9);
  matrix.concatAlpha(0.75);
  return matrix.toString();
}

// Reads one document against one skin; it holds no state of its own between elements, so all that
// passes down goes through the parent node.
class Reader {
 public:
  explicit Reader(const Skin& skin) : m_skin(skin) {}

  // Takes the element by value because reading uses it up: attributes are taken, text and children
  // are moved out.
  Node read(Element element, const Node* parent) const {
    Node node{.kind = kinds().at(element.name), .name = element.name, .origin = element.origin};
    if (parent && parent->kind != Kind::TABS) node.style = parent->style;  // a button's holds for the labels in it
    node.origin.at([&] {
      node.id = element.attributes.take("id", "");
      checkParent(node, parent);
      readPlace(node, element.attributes);
      // Must come before readBehaviour: it can change the kind, on which the usual property
      // depends, and a button's caption may take the data away from the button.
      readKind(node, element);
      readBehaviour(node, element.attributes);
    });
    // Labels, inputs and buttons have moved their text out by now, so whatever is still here
    // belongs to an element that cannot show it.
    if (!element.text.empty()) node.fail("holds no text: put it into a <label>");
    // Relies on the order of Kind, where those without children come last. A simple button falls
    // under this too, as it has no states to hold them.
    if (node.kind >= Kind::SPACE && !element.children.empty()) node.fail("holds no elements");
    // For a button with states this loop finds nothing, since readButton has read the children
    // already.
    for (Element& child : element.children) node.children.push_back(read(std::move(child), &node));
    if (node.kind == Kind::EITHER)
      for (std::size_t i = 1; i < node.children.size(); ++i) node.children[i].isHidden = true;
    // Rounds up, so that a last row that is not full counts: 7 children in 3 columns make 3 rows.
    // The columns are at least 1, as readKind checks.
    if (node.kind == Kind::GRID) node.count[Y] = (int(node.children.size()) + node.count[X] - 1) / node.count[X];
    node.others = std::move(element.attributes);
    return node;
  }

 private:
  static void checkParent(const Node& node, const Node* parent) {
    // A tab must have tabs as its parent, and tabs take no other child; the comparison below
    // covers both.
    if (node.isDocument() && parent) node.fail("cannot stand inside a document");
    if (parent && (node.kind == Kind::TAB) != (parent->kind == Kind::TABS))
      node.fail("is out of place: <tabs> holds <tab>, and nothing else does");
  }

  void readKind(Node& node, Element& element) const {
    Attributes& attributes = element.attributes;
    // First, because a control of type TEXT_INPUT becomes an INPUT here and then goes through
    // padding, look and label like any other.
    if (node.kind == Kind::CONTROL) readControl(node, attributes);
    if (node.isContainer() || node.isText() || node.kind == Kind::TAB) readPadding(node, attributes);
    // The kinds up to GRID are those whose children lie side by side, so this too depends on the
    // order of Kind.
    if (node.kind <= Kind::GRID || node.kind == Kind::LIST) node.gap = attributes.takeNumber("gap", 0);
    // Returns before readLook because the look of a button names a button style, not a plain look.
    if (node.kind == Kind::BUTTON) return readButton(node, element);
    readLook(node, attributes);
    switch (node.kind) {
      case Kind::SCREEN:
      case Kind::PIECE:
        node.of = attributes.take("file", "");
        break;
      case Kind::GRID:
        node.count[X] = attributes.takeNumber("columns", 0);
        if (node.count[X] < 1) node.fail("needs its number of columns");
        break;
      case Kind::LABEL:
      case Kind::INPUT:
        return readLabel(node, element);
      case Kind::ICON:
        node.of = attributes.take("of", "");
        break;
      case Kind::ITEM:
        node.natural = {ITEM_SIDE, ITEM_SIDE};
        break;
      case Kind::LIST:
        return readList(node, attributes);
      case Kind::TABS:
        return readTabs(node);
      case Kind::TAB:
        node.text = attributes.take("title", "");
        break;
      default:
        break;
    }
  }

  static void readControl(Node& node, Attributes& attributes) {
    node.type = node.name == "figure" ? "UI_ENTITY" : attributes.take("type", "");
    if (node.isFigure()) node.scale = attributes.take("scale", "1");
    if (node.type == "TEXT_INPUT") node.kind = Kind::INPUT;
    if (node.type == "SKINABLE") node.of = attributes.take("of", "");
  }

  void readLook(Node& node, Attributes& attributes) const {
    // Images and gauges are shown at the look's own size, which becomes their natural one. All
    // others stretch their look to fit, so they refuse one with a fixed size.
    const bool isCell = node.kind == Kind::IMAGE || node.kind == Kind::GAUGE,
               needsOne = isCell || node.kind == Kind::PANEL;
    if (!needsOne && !node.isContainer() && !node.isText() && node.kind != Kind::TABS && node.kind != Kind::TAB) return;
    const auto name = needsOne ? attributes.take("look", "") : attributes.take("look");
    if (!name) return;
    // Points at the skin's own entry; nothing is copied.
    node.look = &m_skin.look(*name);
    if (isCell) node.natural = node.look->size.value_or(Pair{});
    else if (node.look->size) node.fail("cannot stretch \"" + *name + "\", which has a size: show it as an <image>");
  }

  void readLabel(Node& node, Element& element) const {
    const auto withBreaks = [](const std::string& text) { return qd_StringHelper::ReplaceAll(text, "\\n", "\n"); };
    // A label in a button keeps the inherited style unless it names its own; one that inherits
    // none falls back to "body".
    if (!node.style || element.attributes.has("text"))
      node.style = &m_skin.text(element.attributes.take("text", "body"));
    // Moves the text out of the element, or read would take it for text in the wrong place. A
    // backslash followed by n in the source becomes a line break.
    node.text = withBreaks(std::exchange(element.text, {}));
    node.like = withBreaks(element.attributes.take("like", ""));
    node.wraps = element.attributes.takeFlag("wrap").value_or(false);
    node.align = element.attributes.take("align", "left");
    if (node.align != "left" && node.align != "center" && node.align != "right")
      node.fail("is aligned left, center or right, not " + node.align);
  }

  static void readList(Node& node, Attributes& attributes) {
    node.of = attributes.take("of", "");
    node.isAcross = attributes.has("across");
    // The attribute that gives the columns also tells the direction: across="5" shows 5 columns
    // and scrolls sideways, while columns="5" does not.
    node.count = {attributes.takeNumber(node.isAcross ? "across" : "columns", 1), attributes.takeNumber("rows", 1)};
    if (node.of.empty()) node.fail("needs the document of its rows: of=\"itemrenderer/…\"");
    if (node.count[X] < 1 || node.count[Y] < 1) node.fail("shows at least one row");
  }

  void readTabs(Node& node) const {
    node.style = m_skin.button("tab").text;
    // Keeps the row of tabs free above the content: 52 + 8 = 60 pixels at the top, 8 on the other
    // sides.
    node.padBefore = {TAB_MARGIN, TAB_HEIGHT + TAB_MARGIN};
    node.padAfter = {TAB_MARGIN, TAB_MARGIN};
  }

  // Prepares the content once, caption included, and then reads it once for each state. The
  // button's own node keeps id, place and behaviour.
  void readButton(Node& node, Element& element) const {
    Attributes& attributes = element.attributes;
    const auto name = attributes.take("look");
    const ButtonStyle look = name ? m_skin.button(*name) : ButtonStyle{nullptr, nullptr, &m_skin.text("name")};
    const auto style = attributes.take("text");
    // A text style given on the button wins over that of its look.
    node.style = style ? &m_skin.text(*style) : look.text;
    node.text = std::exchange(element.text, {});
    node.like = attributes.take("like", "");
    if (attributes.takeFlag("simple") == true) {
      // The changed kind makes read treat it as a control without children, and its data forms
      // then mean "labelText".
      node.kind = Kind::SIMPLE_BUTTON, node.look = look.look, node.isCentred = true;
      return;
    }
    // The text was moved out above and lives on as a label among the children, so each state gets
    // its own caption. Sample text alone is enough to get one.
    if (!node.text.empty() || !node.like.empty()) element.children.push_back(captionOf(node, element));
    const auto pad = attributes.take("pad");
    for (int state = 0; state < 4; ++state) node.children.push_back(stateOf(node, element, look, state, pad));
    // The states have read their copies; left here, the children would be read again as the
    // button's own.
    element.children.clear();
  }

  // A data form that names no property means the button's text.
  static Element captionOf(const Node& button, Element& element) {
    Element label{.name = "label", .text = button.text, .origin = button.origin};
    label.attributes.left() = {{"like", button.like}, {"align", "center"}, {"size", "*,*"}};
    // data="5" moves to the caption together with "empty", and data="5:visible" stays with the
    // button. One colon anywhere keeps the whole list there.
    if (const auto data = element.attributes.left().find("data");
        data != element.attributes.left().end() && data->second.find(':') == std::string::npos)
      for (const char* name : {"data", "empty"})
        if (const auto value = element.attributes.take(name)) label.attributes.set(name, *value);
    return label;
  }

  // Content comes by value, so that filling in and moving out its children leaves the other
  // states' copies whole.
  Node stateOf(const Node& button, Element content, const ButtonStyle& look, int index,
               const std::optional<std::string>& pad) const {
    constexpr const char* STATES[] = {"normal", "over", "hit", "disable"};
    static const std::string PRESSED = kv_ColorMatrix::tint(0.86, 0.86, 0.86, 1).toString(), GREY = greyed();
    const bool isPressed = index == 2, isDisabled = index == 3;
    Node state{.kind = Kind::STATE, .name = "button", .origin = button.origin, .type = STATES[index]};
    // A disabled button takes its own look if the style has one; otherwise it keeps the normal
    // look and is greyed by the colour matrix below.
    state.look = isDisabled && look.disabled ? look.disabled : look.look;
    if (isPressed) state.stateColor = PRESSED, state.move = {0, PRESSED_LOWER};
    if (isDisabled && !look.disabled) state.stateColor = GREY;
    // Keeps the content off the lip, so that it centres on the face of the button.
    state.padAfter[Y] = look.look ? look.look->lip : 0;
    // The pad goes back into this copy to be parsed like any other, and its values replace the
    // padding set above.
    if (pad) content.attributes.set("pad", *pad), readPadding(state, content.attributes);

    // Has to happen before the children are moved out and read below.
    fillIn(content, "state", STATES[index]);
    fillIn(content, "n", std::to_string(index));
    state.style = button.style;
    for (Element& child : content.children) state.children.push_back(read(std::move(child), &state));
    // Needs the finished children, as their forms are known only now. A caption on form 5 uses 5,
    // 6, 7 and 8 over the four states.
    countOnForms(state, index);
    return state;
  }

  const Skin& m_skin;
};

}  // namespace

// STATE and SIMPLE_BUTTON have no element here, since readButton makes them. "figure" shares its
// kind with "control" and is told apart by its type.
const std::map<std::string_view, Kind>& kinds() {
  using enum Kind;
  static const std::map<std::string_view, Kind> kinds{
      {"screen", SCREEN}, {"piece", PIECE},     {"row", ROW},     {"column", COLUMN},   {"grid", GRID},
      {"stack", STACK},   {"either", EITHER},   {"space", SPACE}, {"label", LABEL},     {"input", INPUT},
      {"button", BUTTON}, {"panel", PANEL},     {"image", IMAGE}, {"gauge", GAUGE},     {"icon", ICON},
      {"item", ITEM},     {"picture", PICTURE}, {"list", LIST},   {"control", CONTROL}, {"tabs", TABS},
      {"tab", TAB},       {"figure", CONTROL}};
  return kinds;
}

// Falls back from the id to the text, then to the sample text, and last to the bare name, so that
// an error points at something recognisable.
std::string Node::title() const {
  if (!id.empty()) return fmt::format("<{} id=\"{}\">", name, id);
  const std::string& shown = text.empty() ? like : text;
  return shown.empty() ? fmt::format("<{}>", name) : fmt::format("<{}> \"{}\"", name, shown);
}

void Node::fail(const std::string& what) const { origin.fail(title() + ' ' + what); }

// What lies in a screen that is as large as the view follows it, but for what code places from the corner.
static void followView(Node& screen) {
  const auto isShare = [](const Length& length) { return length.rule == Length::SHARE; };
  // Applies only to a screen of size "*,*"; one with a fixed or needed side keeps its children as
  // they are.
  if (screen.kind != Kind::SCREEN || !std::ranges::all_of(screen.length, isShare)) return;
  for (Node& child : screen.children) {
    // A child without "at" does not equal this pair, so it follows the view as well.
    if (child.at == std::array{Anchor::START, Anchor::START}) continue;
    child.isLive = true;
    // Makes a container count as a control even without an id.
    child.isGroup = child.isContainer();
  }
}

// Takes over the document; the skin must live as long as the result.
Node understand(Element document, const Skin& skin) {
  Node node = Reader(skin).read(std::move(document), nullptr);
  followView(node);
  return node;
}

}  // namespace layouts
