#pragma once

#include <string>

#include "render/renderable.h"

// The label above a portal, for kv_Portal::makeSign.
kv_Ref<kv_IRenderable> kv_MakePortalSign(const std::string& text);
