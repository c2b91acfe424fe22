/*
 * Loads a nested interface document whenever its path is set and keeps the resulting layer as
 * first child. Reading a record goes through the same setter, so documents can nest.
 */
#include "ui/controls/skinable.h"

#include "base/misses.h"
#include "files/pack_factory.h"
#include "ui/core/property.h"
#include "ui/documents/ui_document.h"
#include "ui/documents/ui_record.h"
#include "ui/screens/layer_ui.h"

void kv_Skinable::dispose() {
  m_path.clear();
  kv_CoreControl::dispose();
}

const kv_PropertyTable& kv_Skinable::properties() const {
  static const kv_PropertyTable table(kv_CoreControl::properties(),
                                      {kv_Property::of<&kv_Skinable::skinres, &kv_Skinable::setSkinres>("skinres")});
  return table;
}

kv_CoreLayerUI* kv_Skinable::Content() const {
  return Children().empty() ? nullptr : dynamic_cast<kv_CoreLayerUI*>(Children().front().get());
}

void kv_Skinable::setSkinres(std::string path) {
  kv_SafeDispose(Content());
  // Stored before the checks, so skinres() returns the path even when no layer comes of it.
  m_path = path;
  if (!kv_PackFactory::IsValidResource(path) || isNullObject() || IsGone()) return;
  // A document that hosts itself would otherwise load itself again without end.
  if (kv_UIDocument::isBeingRead(path)) return kv_Misses::report(kv_MissKind::FILE, path);
  const kv_Content document = kv_UIDocument::open(path);
  if (!document) return;

  // What could be read of a damaged one is shown.
  const auto layer = kv_ControlFactory::Create<kv_CoreLayerUI>();
  if (!layer->Deserialize(document, DocumentVer(), path)) kv_Misses::report(kv_MissKind::FILE, path);
  layer->Initialize();
  setWidth(layer->width());
  setHeight(layer->height());
  // Content() looks at the first child alone, so the layer is then moved up until UpHierarchy
  // reports no further step.
  AddChild(layer);
  while (UpHierarchy(layer.get())) continue;
  ValidateNow();
}

void kv_Skinable::describeBody(kv_UIRecord& record) {
  kv_CoreControl::describeBody(record);
  record.property("skinres", *this, &kv_Skinable::skinres, &kv_Skinable::setSkinres);
}
