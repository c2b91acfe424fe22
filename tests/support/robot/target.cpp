/*
 * Turns the ways of naming a thing into a description for messages and a function that looks it up
 * when called, so the same target can be asked again while screens come and go. Ids are followed
 * along a dotted path by below, whether or not the controls are drawn; a text is matched against
 * what is shown. The answer holds all matches and a reason for the case that there are none.
 */
#include "support/robot/target.h"

#include <fmt/format.h>

#include "support/robot/sight.h"
#include "ui/controls/skinable.h"
#include "ui/popups/popup_window.h"

namespace {

// The ids of a nested layer are its own.
void collect(kv_CoreControl& parent, std::string_view id, std::vector<Thing>& things) {
  // Goes on after a match, so duplicates are all found. A nested layer can match by its own id,
  // but is not entered.
  for (const auto& child : parent.Children()) {
    if (child->GetCustomID() == id) things.push_back({child});
    if (!dynamic_cast<kv_CustomIdProvider*>(child.get())) collect(*child, id, things);
  }
}

// A skinned control is searched in its content, when it has one.
std::vector<Thing> named(kv_CoreControl& within, std::string_view id) {
  const auto* skin = dynamic_cast<kv_Skinable*>(&within);
  kv_CoreControl& root = skin && skin->Content() ? *skin->Content() : within;
  std::vector<Thing> things;
  collect(root, id, things);
  // A layer also knows those that are not in its tree now, such as what a closed tab holds.
  const auto* provider = dynamic_cast<kv_CustomIdProvider*>(&root);
  if (kv_CoreControl* known = provider && things.empty() ? provider->FindCustomId(id) : nullptr)
    things.push_back({known});
  return things;
}

// The whole text must be equal: "Yes" does not find "Yes, please". Matches from the display list
// carry a field and a null control.
Target::Found byText(const std::string& text, platform::Stage& stage) {
  Target::Found found{.whyNone = "nothing shows that text"};
  for (kv_CoreLayerUI* layer : sight::openLayers())
    sight::eachShown(*layer, [&](kv_CoreControl& control, int) {
      if (sight::ownText(control) == text) found.things.push_back({&control});
    });
  for (platform::TextField* field : sight::shownFields(stage))
    if (sight::textOf(*field) == text) found.things.push_back({nullptr, field});
  return found;
}

Target::Found onScreen(int id, const std::string& path) {
  kv_CoreLayerUI* screen = sight::openScreen(id);
  return screen ? Target::below(*screen, path) : Target::Found{.whyNone = sight::nameOf(id) + " is not open"};
}

// A dialog is searched in its content too, and the matches are joined. The reason stays that of
// the popup.
Target::Found inTopPopup(const std::string& path) {
  kv_CoreLayerUI* popup = sight::topPopup();
  if (!popup) return {.whyNone = "no popup is open"};
  Target::Found found = Target::below(*popup, path);
  if (const auto* window = dynamic_cast<kv_PopupWindow*>(popup))
    for (Thing& thing : Target::below(window->content(), path).things) found.things.push_back(std::move(thing));
  return found;
}

}  // namespace

// Takes one id at a time and goes deeper only from a single match. For "a.b.c" without a b, the
// reason names b; with two of them, both come back and c is not looked for.
Target::Found Target::below(kv_CoreControl& root, std::string_view path) {
  if (path.empty()) return {{{&root}}};
  const std::size_t dot = path.find('.');
  const std::string_view id = path.substr(0, dot);
  Found found{named(root, id), fmt::format("{} has no {}", sight::nameOf(root), id)};
  return dot == path.npos || found.things.size() != 1 ? found : below(*found.things[0].control, path.substr(dot + 1));
}

Target::Target(const std::string& text, Where where)
    : Target(
          '"' + text + '"', [text](platform::Stage& stage) { return byText(text, stage); }, where) {}

Target::Target(int screen, const std::string& path, Where where)
    : Target(
          path + " of " + sight::nameOf(screen), [=](platform::Stage&) { return onScreen(screen, path); }, where) {}

// Holds a kv_Ref and a copy of the path, because the lookup runs after the constructor's arguments
// are gone.
Target::Target(kv_CoreControl& within, const std::string& path, Where where)
    : Target((path.empty() ? "" : path + " in ") + sight::nameOf(within),
             [root = kv_Ref(&within), path](platform::Stage&) { return below(*root, path); }, where) {}

// The popup is chosen at lookup, so the target may be made before the dialog opens.
Target Target::inPopup(const std::string& path, Where where) {
  return {path + " of the top popup", [path](platform::Stage&) { return inTopPopup(path); }, where};
}
