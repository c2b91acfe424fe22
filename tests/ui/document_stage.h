/*
 * Lets a test hand XML text or binary bytes to one reader and compare what is written again.
 */
#pragma once

#include "ui/documents/ui_document.h"
#include "ui_stage.h"

// Reads and writes documents of both forms without files.
struct DocumentStage : UiStage {
  // Null when the document fails.
  static kv_Ref<kv_CoreLayerUI> read(const std::string& file) {
    std::string message;
    kv_Content content;
    // The first character decides: XML starts with an angle bracket, and all else is taken as
    // binary.
    if (file.starts_with('<')) content.xml = kv_ParseXml(file, message);
    else content.bytes = std::make_shared<std::string>(file);
    const auto layer = kv_ControlFactory::Create<kv_CoreLayerUI>();
    if (layer->Deserialize(content)) return layer;
    // Reading may stop halfway, so the layer is disposed before null is returned.
    layer->dispose();
    return nullptr;
  }
  static std::string xml(const kv_Ref<kv_CoreLayerUI>& layer) { return kv_UIDocument::toXml(*layer); }
  static std::string binary(const kv_Ref<kv_CoreLayerUI>& layer) { return kv_UIDocument::toBinary(*layer); }
  static kv_CoreControl& first(const kv_Ref<kv_CoreLayerUI>& layer) { return *layer->Children().at(0); }
};
