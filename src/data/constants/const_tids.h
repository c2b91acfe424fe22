#pragma once

#include <cstdint>

// The ids of the texts that code shows, for kv_TextL10N. The constant file sets them once, at start-up; before that,
// and where the file names none, an id is 0 and its text empty.
struct kv_ConstTIDs {
#define KV_TID(name, values) static std::uint32_t name;
#include "data/constants/const_tids.def"
};
