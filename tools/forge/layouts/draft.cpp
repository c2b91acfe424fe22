/*
 * Writes an arranged document as XML: a header, a body of nested controls and the forms. Drafter
 * goes down the tree and hands each node a Parent, which says where new elements go and what
 * containers without a control pass on. Boxes stay in document coordinates until add turns them
 * into offsets from the parent's origin. A control is added, filled by its kind together with its
 * children, and then completed, in this order, since completing overwrites what add has set. Forms
 * are gathered on the way and put in order at the end.
 */
#include "forge/layouts/draft.h"

#include <fmt/format.h>

#include "forge/layouts/animations.h"

namespace layouts {

namespace {

constexpr const char* CLICK_SOUND = "{click:{n:click,k:1,c:3,p:0,t:5,a:,d:0}}";  // 196609, at a press
constexpr int WIDEST_TAB = 240;
// The custom id of the inserted group, and the name by which the animations find it.
constexpr const char* ANIMATED_CONTENT = "animated_content";

// By axis.
constexpr struct {
  // Looked up by number, so X comes before Y here, and anchors and paddings keep the order START,
  // MIDDLE, END.
  const char *size, *position, *scale, *pivot, *align, *stretch, *anchors[3], *paddings[3];
} WORDS[] = {{"width",
              "tx",
              "sx",
              "pivot_x",
              "align_h",
              "stretch_h",
              {"left", "center", "right"},
              {"padding_left", "padding_center", "padding_right"}},
             {"height",
              "ty",
              "sy",
              "pivot_y",
              "align_v",
              "stretch_v",
              {"top", "middle", "bottom"},
              {"padding_top", "padding_middle", "padding_bottom"}}};

// An attribute that is there is overwritten, not doubled, so the last call wins. Much below counts
// on it, complete above all.
template <class T>
void set(pugi::xml_node element, const char* name, const T& value) {
  pugi::xml_attribute attribute = element.attribute(name);
  if (!attribute) attribute = element.append_attribute(name);
  if constexpr (std::is_same_v<T, std::string>) attribute = value.c_str();
  else attribute = value;
}

struct Box {
  Pair position, size;  // in the document
};
Box boxOf(const Node& node) { return {node.position, node.size}; }

// The control that takes the next ones, and what containers without a control hand down to them.
struct Parent {
  pugi::xml_node element;
  Box box;
  // Also in the document: the corner of the box, or its middle if the control is centred. Offsets
  // of the children count from here.
  Pair origin;
  bool isHidden = false, keepsInput = false;
};

// Before and after are the free pixels on both sides. In the middle, half their difference remains
// as a shift: 30 and 10 leave 10 from the centre.
void setAlignment(pugi::xml_node element, Axis axis, bool stretches, Anchor anchor, int before, int after) {
  const auto& words = WORDS[axis];
  set(element, words.align, stretches ? words.stretch : words.anchors[int(anchor)]);
  if (stretches || anchor == Anchor::START) set(element, words.paddings[0], before);
  if (stretches || anchor == Anchor::END) set(element, words.paddings[2], after);
  if (!stretches && anchor == Anchor::MIDDLE) set(element, words.paddings[1], (before - after) / 2);
}

class Drafter {
 public:
  Drafter(const Skin& skin, Supplies& supplies, Draft& draft) : m_skin(skin), m_supplies(supplies), m_draft(draft) {}

  void addDocument(const Node& node) {
    pugi::xml_node root = m_draft.xml.append_child("kv"), header = root.append_child("header");
    header.append_child("magiccode").text() = "KUI";
    header.append_child("version").text() = "2.0.1";
    m_body = root.append_child("body");
    m_forms = root.append_child("forms");

    Parent layer = add({m_body, boxOf(node), {}}, "LAYER", boxOf(node), node.isCentred);
    // Kept because layer may become the inner group below, while the attributes of the document
    // belong to the outer element.
    const pugi::xml_node element = layer.element;
    for (const auto& words : WORDS) set(element, words.position, 0);  // its origin is where its host puts it
    // A move of 10 goes in as 10 before and -10 after, which gives the same shift from the start,
    // from the end and, by (10 + 10) / 2, from the middle.
    if (node.kind == Kind::SCREEN)
      for (const Axis axis : {X, Y})
        setAlignment(element, axis, node.stretches[axis], node.anchor[axis], node.move[axis], -node.move[axis]);
    Animated animated{"this", "this", 0, node.isCentred};
    if (!node.animates.empty()) {
      if (movesOrScales(node)) node.fail("can only fade what it animates");
      animated.object = node.animates;
    }
    if (!node.isCentred && movesOrScales(node)) layer = addAnimatedContent(node, layer, animated);
    addContent(node, layer);
    complete(node, element, {});
    addAnimations(node, animated, m_body);
    // The maps run by number, so appending the forms anew puts them in order, data before events.
    // They are moved and not copied, which keeps the handles in sources good.
    for (const auto& forms : {m_data, m_events})
      for (const auto& [number, form] : forms) m_forms.append_move(form);
  }

 private:
  // --- Any control ---

  // It takes no input until it is told to.
  static Parent add(const Parent& parent, const char* type, Box box, bool isCentred = false,
                    const char* name = "Component") {
    pugi::xml_node element = pugi::xml_node(parent.element).append_child(name);
    set(element, "type", type);
    Pair origin = box.position;
    for (const Axis axis : {X, Y}) {
      // The middle is rounded up, to 51 for a width of 101, and the children then count from it:
      // one at 130 in a centred parent from 100 to 200 gets a tx of -20.
      if (isCentred) origin[axis] += (box.size[axis] + 1) / 2;
      set(element, WORDS[axis].size, box.size[axis]);
      set(element, WORDS[axis].position, origin[axis] - parent.origin[axis]);
      if (isCentred) set(element, WORDS[axis].pivot, 0.5);
    }
    set(element, "visible", !parent.isHidden);
    set(element, "inputenable", false);
    // The flags of the parent are not passed on: the new element carries the hidden state itself.
    return {element, box, origin};
  }

  static void alignLive(const Node& node, pugi::xml_node element, Box box, const Parent& parent) {
    for (const Axis axis : {X, Y}) {
      // A parent of 200 at 100 with a child of 60 at 120 leaves 20 before and 200 - 20 - 60 = 120
      // after.
      const int before = box.position[axis] - parent.box.position[axis];
      setAlignment(element, axis, node.stretches[axis], node.anchor[axis], before,
                   parent.box.size[axis] - before - box.size[axis]);
    }
  }

  static bool wantsInput(const Node& node) {
    return node.isButton() || node.kind == Kind::LIST || node.kind == Kind::ITEM || node.kind == Kind::INPUT ||
           node.type == "SCROLLER" || !node.events.empty();
  }

  // What the source says of it, whatever its kind.
  void complete(const Node& node, pugi::xml_node element, const Parent& parent) {
    const bool isHidden = node.isHidden || parent.isHidden;
    // A hidden node is deaf, and its children with it, unless input is asked for by the node or by
    // a hidden container without a control around it.
    const bool isDeaf = isHidden && node.input != true && !parent.keepsInput;
    set(element, "visible", !isHidden);
    set(element, "inputenable", !isDeaf && node.input.value_or(wantsInput(node)));
    set(element, "inputchildren", !isDeaf);
    if (!node.id.empty()) set(element, "customid", node.id);
    for (const auto& [name, value] : node.others.left()) {
      for (const char* own : {"customid", "width", "height", "tx", "ty", "visible", "inputenable", "textid"})
        if (name == own) node.fail("leaves " + name + " to forge: say id, size, at, move, hidden or input");
      set(element, name.c_str(), value);
    }
    // Mirroring flips it to the left of its origin: with tx 10 and a width of 40, tx becomes 50
    // and it covers 10 to 50 again.
    if (element.attribute("sx").as_double() == -1)  // mirrored, and still in its box
      set(element, "tx", element.attribute("tx").as_double() + node.size[X]);
    addForms(node);
    // Points into the tree, which must live as long as sources is used.
    m_draft.sources[element] = &node;
  }

  void addForms(const Node& node) {
    const auto addForm = [&](const char* name, const Form& form) {
      pugi::xml_node made = m_forms.append_child(name);
      set(made, "customid", node.id);
      set(made, "property", form.property);
      m_draft.sources[made] = &node;
      return made;
    };
    // Relies on a number being used once, as checks.cpp demands: a second form would take the
    // first one's place in the map.
    for (const Form& form : node.events) m_events[form.number] = addForm("EventForm", form);
    for (const Form& form : node.data) {
      const pugi::xml_node made = m_data[form.number] = addForm("DataForm", form);
      if (node.empty) set(made, "empty", *node.empty);
    }
  }

  // --- Containers ---

  // The inner group undoes the origin of the outer one, so that positions stay those of the document.
  static Parent addAnimatedContent(const Node& node, const Parent& layer, Animated& animated) {
    if (node.stretches[X] || node.stretches[Y]) node.fail("is as large as the view: animate a group in it");
    // With the document at 0 and 400 wide, the outer group has its origin at 200 and the inner one
    // lies at -200.
    const Parent outer = add(layer, "GROUP", layer.box, true);
    set(outer.element, "customid", ANIMATED_CONTENT);
    // From here on the animations go to the group: its middle is where it rests, and being centred
    // it may be scaled.
    animated = {"this", ANIMATED_CONTENT, outer.origin[Y], true};
    return add(outer, "GROUP", layer.box);
  }

  pugi::xml_node addPanel(const Node& node, const Parent& parent) {
    const pugi::xml_node panel = add(parent, "SLICE9PANEL", boxOf(node)).element;
    set(panel, "itemplate", m_supplies.slices(*node.look));
    return panel;
  }

  void addContent(const Node& node, const Parent& group) {
    if (node.look) {
      // Comes before the children, so that they are drawn on top of it.
      const pugi::xml_node panel = addPanel(node, group);
      // Where the group can change its size, the panel has to be tied to its edges, or it would
      // keep the size drafted here.
      if (node.isLive || (node.isDocument() && node.stretches != std::array{false, false}))
        for (const Axis axis : {X, Y}) setAlignment(panel, axis, true, {}, 0, 0);
    }
    for (const Node& child : node.children) addNode(child, group);
  }

  // Its panel is all that it leaves, and takes the input in its place.
  void addUnnamed(const Node& node, Parent parent) {
    // The parent is a copy, so the flags reach the children of this node and not its siblings.
    parent.isHidden |= node.isHidden;
    parent.keepsInput |= node.isHidden && node.input == true;
    // A hidden one passes: it has only to keep the input of its children alive.
    if (node.input == true && !node.look && !node.isHidden) node.fail("needs an id or a look to take input");
    if (node.look) {
      const pugi::xml_node panel = addPanel(node, parent);
      set(panel, "inputenable", node.input == true);
      if (node.isLive) alignLive(node, panel, boxOf(node), parent);
    }
    for (const Node& child : node.children) addNode(child, parent);
  }

  void addNode(const Node& node, const Parent& parent) {
    if (!node.isControl()) return addUnnamed(node, parent);
    const Parent made = node.origin.at([&] { return addControl(node, parent); });
    if (node.isLive) alignLive(node, made.element, made.box, parent);
    // Comes after the filling, so attributes from the source win over those set by kind.
    complete(node, made.element, parent);
    if (node.plays.empty()) return;
    if (node.id.empty()) node.fail("needs an id to be animated");
    // Y is counted from the parent's origin, as add does for ty.
    addAnimations(node, {node.id, "this", made.origin[Y] - parent.origin[Y], node.isCentred}, m_body);
  }

  Parent addControl(const Node& node, const Parent& parent) {
    if (node.isText()) return addLabel(node, parent);
    if (node.isFigure()) return addFigure(node, parent);
    const Parent made = add(parent, typeOf(node), boxOf(node), node.isCentred);
    switch (node.kind) {
      case Kind::BUTTON:
        fillButton(node, made);
        break;
      case Kind::SIMPLE_BUTTON:
        fillSimpleButton(node, made.element);
        break;
      case Kind::TABS:
        fillTabs(node, made);
        break;
      case Kind::PANEL:
        set(made.element, "itemplate", m_supplies.slices(*node.look));
        break;
      case Kind::IMAGE:
      case Kind::GAUGE:
        set(made.element, "imat", m_supplies.cell(*node.look, node.size));
        break;
      case Kind::ICON:
        fillIcon(node, made.element);
        break;
      case Kind::ITEM:
        fillItem(node, made.element);
        break;
      case Kind::LIST:
        fillList(node, made.element);
        break;
      case Kind::PICTURE:
      case Kind::CONTROL:
        fillOther(node, made.element);
        break;
      default:
        addContent(node, made);
    }
    return made;
  }

  // An entity stands on the corner of its control. So that is a point, with room below it for the shadow.
  static Parent addFigure(const Node& node, const Parent& parent) {
    // In a box of 100 by 160 the foot is at 50, 140, with 20 left below.
    const Pair foot{node.position[X] + node.size[X] / 2, node.position[Y] + node.size[Y] * 7 / 8};
    const Parent made = add(parent, typeOf(node), {foot, {}});
    for (const auto& words : WORDS) set(made.element, words.scale, node.scale);
    return made;
  }

  static const char* typeOf(const Node& node) {
    using enum Kind;
    static const std::map<Kind, const char*> types{{BUTTON, "BUTTON"},
                                                   {SIMPLE_BUTTON, "SIMPLE_BUTTON"},
                                                   {TABS, "TAB_NAVIGATOR"},
                                                   {PANEL, "SLICE9PANEL"},
                                                   {IMAGE, "IMAGE"},
                                                   {GAUGE, "IMAGE"},
                                                   {ICON, "ICON"},
                                                   {ITEM, "ITEM_ICON"},
                                                   {PICTURE, "IMAGELOADABLE"},
                                                   {LIST, "LIST"}};
    // A CONTROL names its type itself; a kind that is not in the table becomes a plain group.
    return node.kind == CONTROL ? node.type.c_str() : types.contains(node.kind) ? types.at(node.kind) : "GROUP";
  }

  // --- Texts and buttons ---

  Parent addLabel(const Node& node, Parent parent) {
    // The panel is a sibling of the label and not its parent, so it has to be hidden on its own.
    parent.isHidden |= node.isHidden;
    if (node.look) {
      const pugi::xml_node panel = addPanel(node, parent);
      if (node.isLive) alignLive(node, panel, boxOf(node), parent);
    }
    const Box inner{{node.position[X] + node.padBefore[X], node.position[Y] + node.padBefore[Y]},
                    {node.size[X] - node.padding(X), node.size[Y] - node.padding(Y)}};
    const Parent label = add(parent, node.kind == Kind::INPUT ? "TEXT_INPUT" : "LABEL", inner, node.isCentred);
    addFormats(node, label.element);
    set(label.element, "text_halign", node.align);
    set(label.element, "text_valign", "middle");
    set(label.element, "text_wordwrap", node.wraps);
    set(label.element, "text_ellipsis", node.kind == Kind::LABEL);
    if (!node.text.empty()) set(label.element, "textid", m_supplies.textId(node.text));
    return label;
  }

  // Code takes the colours of formats 1 and 2 for what is met and unmet.
  void addFormats(const Node& node, pugi::xml_node label) const {
    const TextStyle& style = *node.style;
    // The order is fixed, because the formats are found by their place: 0 is the plain colour, and
    // more begins at 3.
    std::vector<std::uint32_t> colors{style.color, style.met, style.unmet};
    colors.insert(colors.end(), style.more.begin(), style.more.end());
    for (const std::uint32_t color : colors) {
      const pugi::xml_node format = label.append_child("textformat");
      set(format, "fontalias", style.font);
      set(format, "size", style.size);
      set(format, "color", color);
      set(format, "align", node.align);
    }
    if (!style.glow) return;
    const pugi::xml_node glow = label.append_child("filter");
    set(glow, "type", "GlowFilter");
    for (const char* blur : {"blur_x", "blur_y"}) set(glow, blur, 3);
    set(glow, "strength", 8);
    set(glow, "quality", 2);
    set(glow, "color", *style.glow);
  }

  void fillButton(const Node& node, const Parent& button) {
    set(button.element, "sound", CLICK_SOUND);
    for (const Node& state : node.children) {
      // Each state is a State element in the button, and with inputchildren off its contents take
      // no input away from the button.
      const Parent group = add(button, state.type.c_str(), boxOf(state), false, "State");
      set(group.element, "inputchildren", false);
      if (!state.stateColor.empty()) set(group.element, "color", state.stateColor);
      addContent(state, group);
    }
  }

  // Its text always glows: where the style does not, in the colour of the face.
  static std::uint32_t glowOn(const Look* face, const TextStyle& style) {
    // The mask drops the alpha of the face and leaves its red, green and blue; without a face the
    // glow is black.
    return style.glow.value_or(face ? face->to & 0xFFFFFF : 0);
  }

  void fillSimpleButton(const Node& node, pugi::xml_node element) {
    if (node.look) set(element, "btn_panel", m_supplies.slices(*node.look));
    // Half the lip upwards: a lip of 8 gives -4.
    if (node.look) set(element, "text_padding_middle", -node.look->lip / 2);
    // Without a text id it would make no label.
    if (!node.text.empty() || !node.like.empty()) set(element, "text_id", m_supplies.textId(node.text));
    set(element, "font_size", node.style->size);
    set(element, "font_color", node.style->color);
    set(element, "filter_color", glowOn(node.look, *node.style));
  }

  void fillTabs(const Node& node, const Parent& tabs) {
    // Headers look like the skin's button "tab". The chosen one takes its disabled look, if there
    // is one.
    const ButtonStyle& header = m_skin.button("tab");
    set(tabs.element, "header_height", TAB_HEIGHT);
    set(tabs.element, "body_padding", TAB_MARGIN);
    if (node.look) set(tabs.element, "body_panel", m_supplies.slices(*node.look));
    set(tabs.element, "tab_panel", m_supplies.slices(*header.look));
    set(tabs.element, "tab_sel_panel", m_supplies.slices(header.disabled ? *header.disabled : *header.look));
    set(tabs.element, "header_font_size", header.text->size);
    set(tabs.element, "header_font_color", header.text->color);
    set(tabs.element, "header_filter_color", glowOn(header.look, *header.text));
    // Tabs share the width up to a limit: at 600 wide three get 200 each, at 900 they stop at 240
    // and not 300.
    for (const Node& tab : node.children) {
      const Parent content = add(tabs, "TAB_CONTENT", boxOf(tab), false, "content");
      set(content.element, "tabtid", m_supplies.textId(tab.text));
      set(content.element, "tabsize", std::min(tab.size[X] / int(node.children.size()), WIDEST_TAB));
      addContent(tab, content);
      complete(tab, content.element, tabs);
    }
  }

  // --- Pictures and lists ---

  void fillIcon(const Node& node, pugi::xml_node element) {
    set(element, "boundfit", true);
    if (node.of.empty()) return;
    const Supplies::Icon icon = m_supplies.icon(node.of);
    set(element, "category", icon.category);
    set(element, "index", icon.index);
  }

  // It draws itself at one size, whatever its box.
  static void fillItem(const Node& node, pugi::xml_node element) {
    // Takes the place of the size that add has written: a natural 64 in a box of 96 stays 64 with
    // a scale of 1.5. The natural size must not be 0.
    for (const Axis axis : {X, Y}) {
      set(element, WORDS[axis].size, node.natural[axis]);
      set(element, WORDS[axis].scale, double(node.size[axis]) / node.natural[axis]);
    }
  }

  // More than one line across the running direction makes it multiline; the clip is the list's own
  // box, counted from its corner.
  static void fillList(const Node& node, pugi::xml_node element) {
    set(element, "itemrenderer", keyOfDocument(node.of));
    set(element, node.isAcross ? "layout_h" : "layout_v", true);
    set(element, "multiline", node.count[node.isAcross ? Y : X] > 1);
    for (const char* gap : {"itemgab", "linegab"}) set(element, gap, node.gap);
    set(element, "default_selection", false);
    set(element, "clipcontent", true);
    for (const char* edge : {"clip_left", "clip_top"}) set(element, edge, 0);
    set(element, "clip_right", node.size[X]);
    set(element, "clip_bottom", node.size[Y]);
  }

  void fillOther(const Node& node, pugi::xml_node element) const {
    if (node.kind == Kind::PICTURE) set(element, "boundfit", true), set(element, "keepratio", true);
    if (!node.of.empty()) set(element, "skinres", keyOfDocument(node.of));
    // Only looked up here; complete writes the attribute itself.
    if (const auto image = node.others.left().find("image");
        image != node.others.left().end() && !m_supplies.hasFile(image->second))
      node.fail("shows " + image->second + ", which the sample lacks");
  }

  const Skin& m_skin;
  Supplies& m_supplies;
  Draft& m_draft;
  pugi::xml_node m_body, m_forms;
  std::map<int, pugi::xml_node> m_data, m_events;  // a form's number is its place among them
};

}  // namespace

Draft draft(const Node& document, const Skin& skin, Supplies& supplies) {
  Draft made;
  Drafter(skin, supplies, made).addDocument(document);
  return made;
}

// The key under which one document refers to another: "shop" gives media/ui/bin/shop.ui.xml.
std::string keyOfDocument(const std::string& file) { return "media/ui/bin/" + file + ".ui.xml"; }

}  // namespace layouts
