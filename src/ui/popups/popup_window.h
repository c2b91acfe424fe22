#pragma once

#include "ui/screens/layer_ui.h"

// The frame of the common dialogs. It is a plain layer yet.
class kv_PopupWindow : public kv_CoreLayerUI {};
