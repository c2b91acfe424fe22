#pragma once

#include <string_view>

#include "data/enums/enumeration.h"

// The kinds of slice templates, and the places of their pieces in a template's list. The template file holds the names.

// toString is empty for a number that is none of the words.
template <class Words>
struct kv_SliceNames : Words {
  static std::string_view toString(int value) {
    return value >= 0 && value < Words::MAX ? Words::names().name(value) : "";
  }
};

KV_ENUM(kv_SliceTypeWords, SLICE_UNSET, SLICE_9, SLICE_3_H, SLICE_3_V);
struct kv_eSliceType : kv_SliceNames<kv_SliceTypeWords> {
  static int toUint(std::string_view name) {  // in any case; SLICE_UNSET for what is no such name
    const int type = names().valueInAnyCase(name);
    return type > 0 && type < MAX ? type : SLICE_UNSET;
  }
};

// The edges top, bottom, left and right; the corners lower left, lower right, upper left and upper right; the middle.
KV_ENUM(kv_Slice9Words, HT, HD, VL, VR, LD, RD, LU, RU, Fill);
KV_ENUM(kv_Slice3AcrossWords, Left, Right, Middle);
KV_ENUM(kv_Slice3DownWords, Top, Bottom, Middle);
using kv_Slice9SegmentType = kv_SliceNames<kv_Slice9Words>;
using kv_eSlice3SegType_H = kv_SliceNames<kv_Slice3AcrossWords>;
using kv_eSlice3SegType_V = kv_SliceNames<kv_Slice3DownWords>;
