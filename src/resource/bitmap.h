#pragma once

#include "platform/pictures/bitmap.h"
#include "resource/resource.h"

// A picture file in memory, never on the graphics processor.
class kv_Resource_CoreBitmapData final : public kv_Resource_Core {
 public:
  using kv_Resource_Core::kv_Resource_Core;
  void dispose() override;

  platform::Bitmap* SourceBitmapData() const { return m_image.get(); }
  bool CreateEmpty(int width, int height);      // a transparent one; false when there is one already
  void Refresh(const platform::Bitmap& image);  // takes a copy
  bool Save(const std::string& path);           // as PNG in the working folder, and from then on known by this path

 protected:
  bool Deserialize(const kv_Content& content) override;

 private:
  void hold(kv_Ref<platform::Bitmap> image);
  kv_Ref<platform::Bitmap> m_image;
};

class kv_Resource_Bitmap final : public kv_Resource_Inst {
 public:
  using kv_Resource_Inst::kv_Resource_Inst;
  kv_Resource_CoreBitmapData* Core() const { return static_cast<kv_Resource_CoreBitmapData*>(core()); }
};

namespace qd_ResourceHelper {
// A transparent one that the factory knows nothing of: it lives as long as it is held.
kv_Ref<kv_Resource_Bitmap> CreateEmpty_Resource_Bitmap(std::string key, int width, int height);
}  // namespace qd_ResourceHelper
