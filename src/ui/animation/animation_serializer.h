#pragma once

class kv_CoreLayerUI;
class kv_UIRecord;

// The last section of a document: the animations and play infos of a layer's tree, but for those of the layers in it,
// which have sections of their own. The layer is aligned first, since values may be offsets from where things lie.
//
// Writing fails when a control that has some is not known to the layer by a custom id: they would come back as the
// layer's. It leaves out what has not the shape of kv_AnimationRecord, such as a bare keyframe that code has bound.
namespace kv_AnimationSerializer {

void describe(kv_UIRecord& record, kv_CoreLayerUI& layer);  // in XML the record is the document's body

}  // namespace kv_AnimationSerializer
