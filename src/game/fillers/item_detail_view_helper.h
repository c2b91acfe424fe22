#pragma once

#include <cstdint>

class kv_CoreControl;

// The popups that tell all about an item. There are none yet.
namespace ItemDetailViewHelper {

inline void Show(kv_CoreControl* /*target*/, int /*itemCid*/, std::uint32_t /*itemUid*/) {}

}  // namespace ItemDetailViewHelper
