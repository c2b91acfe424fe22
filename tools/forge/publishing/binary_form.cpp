/*
 * Translates the XML of a file into the binary form of its kind. binaryForm() picks the entry of
 * FORMS by the ending of the key, parses the text and passes it to that entry's function. An
 * ending that is not listed, XML that does not parse and a failed read all give an empty string.
 */
#include "forge/publishing/binary_form.h"

#include <algorithm>

#include "effect/seq_file.h"
#include "files/content.h"
#include "forge/layouts/item_fields.h"
#include "model/equip.h"
#include "model/material.h"
#include "model/material_set.h"
#include "model/mesh_ani_file.h"
#include "model/model_file.h"
#include "ui/documents/ui_document.h"
#include "ui/screens/layer_ui.h"

namespace {

// The type must offer a read() that returns 0 on success, and toBinary().
template <class File>
std::string ofFile(const kv_Content& xml) {
  File file;
  return file.read(xml) == 0 ? file.toBinary() : "";
}

std::string ofScreen(const kv_Content& xml) {
  layouts::ItemFields::registerOnce();
  const auto layer = kv_ControlFactory::Create<kv_CoreLayerUI>();
  std::string bytes = layer->Deserialize(xml) ? kv_UIDocument::toBinary(*layer) : "";
  // The layer is disposed of whether or not it could be read.
  layer->dispose();
  return bytes;
}

// No ending here is the end of another, so the order is free.
constexpr std::pair<std::string_view, std::string (*)(const kv_Content&)> FORMS[] = {
    {".ui.xml", ofScreen},
    {".bin.xml", ofFile<kv_ModelFile>},
    {".ani.xml", ofFile<kv_MeshAniFile>},
    {".mat.xml", ofFile<kv_MaterialFile>},
    {".set.xml", ofFile<kv_MaterialSetFile>},
    {".equip.xml", ofFile<kv_EquipFile>},
    {".eff.xml", ofFile<kv_SeqEffFile>},
};

}  // namespace

std::string binaryForm(std::string_view key, const std::string& xml) {
  const auto form = std::ranges::find_if(FORMS, [&](const auto& entry) { return key.ends_with(entry.first); });
  std::string message;
  // Without a form the content stays empty, and the test below then keeps the end of the table
  // from being called.
  const kv_Content content{.xml = form == std::end(FORMS) ? nullptr : kv_ParseXml(xml, message)};
  return content ? form->second(content) : "";
}
