#pragma once

#include "platform/pictures/bitmap.h"

// The pictures of the launcher's progress display. They are drawn here, so that it shows whatever files are missing.
// Each call makes a new one.
namespace kv_ProgressPictures {

kv_Ref<platform::Bitmap> bar1();      // the fill of the main gauge
kv_Ref<platform::Bitmap> bar2();      // and of the sub gauge
kv_Ref<platform::Bitmap> bg_gages();  // the strip behind them, to be stretched sideways
kv_Ref<platform::Bitmap> touch_btn();
kv_Ref<platform::Bitmap> ui_cursor_test();

}  // namespace kv_ProgressPictures
