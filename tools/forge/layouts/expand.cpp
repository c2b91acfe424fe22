/*
 * Turns a document's XML into a tree of elements in which blocks, repeats and {names} are replaced
 * by what they stand for. Expander walks the XML recursively: add handles the repeat, addOnce
 * fills texts and attributes, and addBlock and addSlot switch between the scope of a block and
 * that of its caller. A block that yields anything but one element travels in a "block" element,
 * which dissolveBlocks removes at the end. Origins point into the source files, so the files must
 * outlive blocks and elements.
 */
#include "forge/layouts/expand.h"

#include <fmt/format.h>

#include <algorithm>
#include <set>

#include "base/text/string_helper.h"
#include "forge/layouts/node.h"

namespace layouts {

namespace {

constexpr int DEEPEST_BLOCK = 16;

// What holds inside one use of a block.
struct Scope {
  Attributes::Map values;
  std::string prefix, suffix;
  std::shared_ptr<const Origin> use;
  const Scope* caller = nullptr;  // the children of the use stand in it
  // Shared, so that a name asked for in a copy of the scope, as a repeat or a button makes it,
  // counts for the block too.
  std::shared_ptr<std::set<std::string>> asked = std::make_shared<std::set<std::string>>();
  // Lets {state} and {n} stay in the text unfilled instead of failing.
  bool isInButton = false;
  int depth = 0;
};

constexpr const char* SLOT = "<slot>";  // among the asked names

// Lines are joined, so that a long text can be broken in the source; "\n" is a line break.
std::string textIn(pugi::xml_node element) {
  std::string text;
  for (const pugi::xml_node child : element.children())
    for (const std::string& line : split(child.value(), '\n'))
      for (const std::string& word : split(line, ' ')) text += (text.empty() ? "" : " ") + word;
  return text;
}

// Other braces belong to the texts' own marks and placeholders.
std::string filled(std::string text, const Scope& scope) {
  for (std::size_t open = text.find('{'); open != text.npos; open = text.find('{', open + 1)) {
    const std::size_t close = text.find_first_not_of("abcdefghijklmnopqrstuvwxyz_", open + 1);
    if (close == text.npos || close == open + 1 || text[close] != '}') continue;
    const std::string name = text.substr(open + 1, close - open - 1);
    if (const auto value = scope.values.find(name); value != scope.values.end()) {
      scope.asked->insert(name);
      text.replace(open, close + 1 - open, value->second);
      // Goes on behind the value, so braces inside it are not filled again. After an empty value
      // this steps back by one, and the search resumes where the mark stood.
      open += value->second.size() - 1;
    } else if (!scope.isInButton || (name != "state" && name != "n")) {
      throw std::runtime_error(fmt::format("nothing fills {{{}}}", name));
    }
  }
  return text;
}

class Expander {
 public:
  explicit Expander(const Blocks& blocks) : m_blocks(blocks) {}

  void add(const Origin& origin, const Scope& scope, std::vector<Element>& into) const {
    origin.at([&] {
      const pugi::xml_attribute repeat = origin.element.attribute("repeat");
      if (!repeat) return addOnce(origin, scope, into);
      // from="1" repeat="3" adds the element with {i} as 1, 2 and 3; a count of zero adds nothing.
      // Both numbers are filled from the outer scope, so an {i} in them belongs to an enclosing
      // repeat.
      const int first = wholeNumber(filled(origin.element.attribute("from").as_string("0"), scope));
      const int count = wholeNumber(filled(repeat.value(), scope));
      Scope counted = scope;
      for (int i = first; i < first + count; ++i) {
        counted.values["i"] = std::to_string(i);
        addOnce(origin, counted, into);
      }
    });
  }

 private:
  void addChildren(const Origin& parent, const Scope& scope, std::vector<Element>& into) const {
    for (const pugi::xml_node child : parent.element.children()) {
      if (child.type() == pugi::node_element) add({parent.file, child, scope.use}, scope, into);
    }
  }

  void addOnce(const Origin& origin, const Scope& scope, std::vector<Element>& into) const {
    Element element{.name = origin.element.name(), .text = filled(textIn(origin.element), scope), .origin = origin};
    for (const pugi::xml_attribute attribute : origin.element.attributes()) {
      // Without this, set would silently let the second value win.
      if (element.attributes.has(attribute.name()))
        throw std::runtime_error(fmt::format("{} is given twice", attribute.name()));
      element.attributes.set(attribute.name(), filled(attribute.value(), scope));
    }
    // add has dealt with both. A from without a repeat stays among the attributes.
    if (element.attributes.take("repeat")) element.attributes.take("from");

    if (element.name == "slot") return addSlot(scope, into);
    if (const auto block = m_blocks.find(element.name); block != m_blocks.end())
      return addBlock(block->second, std::move(element), scope, into);
    if (!kinds().contains(element.name))
      throw std::runtime_error(
          fmt::format("<{}> is no element, and {}", element.name, unknown("block", element.name, m_blocks).what()));

    // The id of a block's use does not get here; addBlock completes it.
    if (const auto id = element.attributes.take("id")) element.attributes.set("id", scope.prefix + *id + scope.suffix);
    if (element.name != "button") addChildren(origin, scope, element.children);
    else addChildren(origin, inButton(scope), element.children);
    into.push_back(std::move(element));
  }

  static Scope inButton(Scope scope) { return scope.isInButton = true, scope; }

  void addSlot(const Scope& scope, std::vector<Element>& into) const {
    if (!scope.caller) throw std::runtime_error("<slot/> stands only in a block");
    scope.asked->insert(SLOT);
    // The children were written by the caller, so its values, prefix and suffix apply to them.
    // They still count as inside a button if the slot stands in one.
    addChildren(*scope.use, scope.isInButton ? inButton(*scope.caller) : *scope.caller, into);
  }

  // Attributes that fill no {name} go to the block's only element.
  void addBlock(const Origin& block, Element use, const Scope& caller, std::vector<Element>& into) const {
    // A block that uses itself would recurse without end, so a use inside sixteen nested ones is
    // refused.
    if (caller.depth == DEEPEST_BLOCK) throw std::runtime_error("the block <" + use.name + "> uses itself");
    if (!use.text.empty()) throw std::runtime_error("a block gets its texts as attributes");
    // Prefixes grow inwards: "a_" outside and "b_" inside turn the id "x" into "a_b_x". Suffixes
    // mirror this. Both are taken before the remaining attributes become the block's values.
    Scope scope{.prefix = caller.prefix + use.attributes.take("prefix", ""),
                .suffix = use.attributes.take("suffix", "") + caller.suffix,
                .use = std::make_shared<Origin>(use.origin),
                .caller = &caller,
                .isInButton = caller.isInButton,
                .depth = caller.depth + 1};
    scope.values = use.attributes.left();
    // emplace keeps a value that is already there, so the block's own attributes are defaults for
    // what the use leaves out.
    for (const pugi::xml_attribute preset : block.element.attributes())
      if (preset.name() != std::string_view("name")) scope.values.emplace(preset.name(), preset.value());

    Element made{.name = "block", .origin = use.origin};
    addChildren(block, scope, made.children);
    if (use.origin.element.first_child() && !scope.asked->contains(SLOT))
      throw std::runtime_error("the block <" + use.name + "> has no <slot/> for children");
    // Has to follow addChildren, which collects the asked names. A value passed on replaces the
    // element's own attribute of that name. An id gets the caller's prefix and suffix, not those
    // that this use gives.
    for (const auto& [name, value] : use.attributes.left()) {
      if (scope.asked->contains(name)) continue;
      if (made.children.size() != 1)
        throw std::runtime_error(fmt::format("the block <{}> has no {{{}}}", use.name, name));
      made.children[0].attributes.set(name, name == "id" ? caller.prefix + value + caller.suffix : value);
    }
    into.push_back(std::move(made.children.size() == 1 ? made.children[0] : made));
  }

  const Blocks& m_blocks;
};

// The elements of a block take its place. Only <either> keeps them together, as one of its alternatives.
void dissolveBlocks(Element& element) {
  std::vector<Element> children;
  for (Element& child : element.children) {
    // Inner blocks go first, so what is lifted out below holds no further blocks.
    dissolveBlocks(child);
    if (child.name == "block" && element.name == "either") child.name = "stack";
    if (child.name == "block") std::ranges::move(child.children, std::back_inserter(children));
    else children.push_back(std::move(child));
  }
  element.children = std::move(children);
}

}  // namespace

void addBlocks(const SourceFile& file, Blocks& blocks) {
  for (const pugi::xml_node element : file.root().children("block")) {
    const Origin origin{&file, element};
    const std::string name = element.attribute("name").value();
    if (name.empty() || name == "slot" || name == "block" || kinds().contains(name))
      origin.fail("a block needs a name that no element has");
    // emplace leaves the first block in place. The map may already hold the skin's blocks, so a
    // file cannot redefine those either.
    if (const auto [known, isNew] = blocks.emplace(name, origin); !isNew)
      origin.fail(fmt::format("there is a block <{}> already, at {}", name, known->second.place()));
  }
}

Element expand(const Origin& document, const Blocks& blocks) {
  std::vector<Element> made;
  // The empty scope has no caller, so a <slot/> directly in a document fails.
  Expander(blocks).add(document, {}, made);
  if (made.size() != 1) document.fail("a document cannot be repeated");
  dissolveBlocks(made[0]);
  return std::move(made[0]);
}

void fillIn(Element& element, std::string_view name, std::string_view value) {
  const std::string mark = fmt::format("{{{}}}", name);
  const auto fill = [&](std::string& text) {
    if (text.find(mark) != text.npos) text = qd_StringHelper::ReplaceAll(text, mark, value);
  };
  // The element's own text and attributes stay as they are; only what lies below it changes.
  for (Element& child : element.children) {
    fill(child.text);
    for (auto& attribute : child.attributes.left()) fill(attribute.second);
    fillIn(child, name, value);
  }
}

}  // namespace layouts
