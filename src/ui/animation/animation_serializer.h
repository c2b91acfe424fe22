#pragma once

#include "ui/documents/ui_record.h"

class kv_CoreLayerUI;

// The last section of a document: the animations and play infos of a layer's tree. There are none yet.
namespace kv_AnimationSerializer {

// In XML the record is the document's body.
inline void describe(kv_UIRecord& record, kv_CoreLayerUI&) {
  for (const char* element : {"Animation", "PlayInfo"})
    record.each(element, kv_UIRecord::INT16, 0, [](kv_UIRecord& entry, std::size_t) { entry.fail(); });
}

}  // namespace kv_AnimationSerializer
