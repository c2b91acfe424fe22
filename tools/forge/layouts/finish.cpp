// From a draft to the file, through the client's own reader and writer.

#include <fmt/format.h>

#include <sstream>

#include "forge/layouts/draft.h"
#include "forge/layouts/item_fields.h"
#include "ui/core/control_factory.h"
#include "ui/core/property.h"
#include "ui/screens/layer_ui.h"

namespace layouts {

namespace {

struct Layer {
  const kv_Ref<kv_CoreLayerUI> control = kv_ControlFactory::Create<kv_CoreLayerUI>();
  // Runs on every way out of finish, also when a check throws.
  ~Layer() { control->dispose(); }
};

// Comes before the reader, so that an unregistered type is told with its place and a list of the
// registered ones. The sources hold forms as well, hence the look at the element's name.
void checkTypes(const Draft& draft) {
  for (const auto& [element, node] : draft.sources) {
    if (element.name() != std::string_view("Component")) continue;
    const std::string type = element.attribute("type").value();
    if (kv_ControlFactory::IDENTITY(kv_EControlType::toUint(type))) continue;
    std::map<std::string_view, int> known;
    kv_EControlType::names().forEach([&](std::string_view name, int value) {
      if (kv_ControlFactory::IDENTITY(value)) known[name] = value;
    });
    node->origin.fail(unknown("control type", type, known).what());
  }
}

// The writer has every attribute that the reader knows.
void checkAttributes(const Node& node, pugi::xml_node written) {
  for (const auto& [name, value] : node.others.left()) {
    const pugi::xml_attribute attribute = written.attribute(name.c_str());
    const std::string_view read = attribute.value();
    if (!attribute) {
      std::string known;
      for (const pugi::xml_attribute other : written.attributes()) known += fmt::format(" {}", other.name());
      node.fail(fmt::format("has no attribute {}. Its control reads:{}", name, known));
    }
    // A different spelling alone is no fault: "05" that comes back as "5" passes. "yes" that comes
    // back as "false" fails, since the written value no longer says what the layout said.
    if (read != value && (read == "true" || read == "false" || read.empty() || read == "None"))
      node.fail(fmt::format("does not understand {}=\"{}\"", name, value));
  }
}

// Both trees have the same controls in the same order.
void compare(const Draft& draft, pugi::xml_node drafted, pugi::xml_node written) {
  // Nodes are compared by identity, so only handles into draft.xml itself are found here. An
  // element without an entry is not checked, but its children are still visited.
  if (const auto source = draft.sources.find(drafted); source != draft.sources.end()) {
    const Node& node = *source->second;
    checkAttributes(node, written);
    if (!node.like.empty() && node.text.empty() && node.kind != Kind::BUTTON)
      written.append_attribute("like") = node.like.c_str();
  }
  // Pairs the children name by name, the second State with the second State, so the order between
  // different names does not matter.
  for (const char* name : {"Component", "State", "content"}) {
    pugi::xml_node twin = written.child(name);
    for (const pugi::xml_node child : drafted.children(name))
      compare(draft, child, twin), twin = twin.next_sibling(name);
  }
}

// Reading a document gives each data form's value to its control, so the value is what the control has without forms.
void addForms(const Draft& draft, kv_CoreLayerUI& layer, pugi::xml_node body) {
  for (const char* name : {"DataForm", "EventForm"})
    for (const pugi::xml_node form : draft.xml.first_child().child("forms").children(name)) {
      // Throws for a form without an entry, so the draft has to record its forms as well as its
      // controls.
      const Node& node = *draft.sources.at(form);
      const std::string property = form.attribute("property").value();
      kv_CoreControl& control = *layer.FindCustomId(node.id);
      if (!control.findProperty(property)) node.fail("has no property " + property);
      // Forms go before the first Animation, in the order of this loop. Without an Animation the
      // insertion gives an empty node, and the form is appended instead.
      pugi::xml_node copy = body.insert_copy_before(form, body.child("Animation"));
      if (!copy) copy = body.append_copy(form);
      if (name != std::string_view("DataForm")) continue;
      // A text comes from the layout's node, any other value from the control that has read the
      // document.
      const bool isText = property == "text" || property == "labelText";
      copy.insert_attribute_after("value", copy.attribute("property")) =
          (isText ? node.text : control.getProperty(property).text()).c_str();
    }
}

}  // namespace

std::string finish(const Draft& draft, const Node& document) {
  // Has to come first: checkTypes refuses a type that is not registered, and the item icon's may
  // be missing until now.
  ItemFields::registerOnce();
  checkTypes(draft);
  const Layer layer;
  pugi::xml_document file;
  if (!layer.control->DeserializeXMLs(draft.xml.first_child()) ||
      !layer.control->SerializeXMLs(file.append_child("kv")))
    document.fail("cannot be read and written by the client");
  const pugi::xml_node body = file.first_child().child("body");
  compare(draft, draft.xml.first_child().child("body"), body);
  addForms(draft, *layer.control, body);
  std::ostringstream text;
  file.save(text, " ");
  return text.str();
}

}  // namespace layouts
