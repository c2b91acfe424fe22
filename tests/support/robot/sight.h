#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "base/maths/geometry.h"
#include "platform/display/text_field.h"
#include "ui/screens/layer_ui.h"

// What the robot sees of the running client. Looking changes nothing, not even which screen was used last. Places are
// in units of the view, as those of controls are.
namespace sight {

kv_Rectangle view();
kv_Point toWindow(kv_Point point);

std::vector<kv_CoreLayerUI*> openLayers();  // from the lowest, without those that lie inside a control
kv_CoreLayerUI* openScreen(int id);         // also while it plays its closing
kv_CoreLayerUI* topPopup();                 // a dialog, or a screen that dims

// All that is drawn of that tree, parents first. Of a button that is one look.
void eachShown(kv_CoreControl& root, const std::function<void(kv_CoreControl&, int depth)>& visit);
std::vector<platform::TextField*> shownFields(platform::DisplayObject& root);  // but the one that edits an input

bool isWithin(const kv_CoreControl* control, const kv_CoreControl& ancestor);  // or that itself
std::string whyUnseen(const kv_CoreControl& control);                          // empty when it is drawn

kv_Rectangle boxOf(const kv_CoreControl& control);
kv_Rectangle boxOf(const platform::TextField& field);
kv_Rectangle clipOf(const kv_CoreControl& control);  // the view, cut by the lists and clips around it

// Without marks; while it is edited, what the field holds. A password is a star for each character.
std::optional<std::string> ownText(kv_CoreControl& control);  // none for what shows no text by itself
std::string textOf(kv_CoreControl& control);                  // all that it shows, with blanks between
std::string textOf(const platform::TextField& field);

// For messages.
std::string nameOf(int id);
std::string nameOf(const kv_CoreControl& control);  // "BUTTON btn_buy of StoreBuy"
std::string nameOf(const kv_Rectangle& box);
std::string tree(platform::Stage& stage);

}  // namespace sight
