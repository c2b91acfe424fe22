#pragma once

#include "ui/core/control.h"

// A picture from a file or a texture. It draws nothing yet.
class kv_ImageLoadable : public kv_CoreControl {
 public:
  static constexpr int TYPE = kv_EControlType::IMAGELOADABLE;

  void setImage(std::string_view) {}
  void setExternal_texture(kv_TextureProxy*) {}
};
