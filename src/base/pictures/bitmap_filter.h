#pragma once

#include <memory>

#include "objects/ref.h"

namespace platform {
class BitmapView;
}

// Filters that change a picture in its place.

struct kv_BitmapFilterType {
  enum : int { NONE, GRAY };
};

class kv_IBitmapFilter {
 public:
  virtual ~kv_IBitmapFilter() = default;
  virtual void SetImage(kv_Ref<platform::BitmapView> image) = 0;
  virtual bool Process() = 0;  // false without a picture
};

namespace kv_BitmapFilterFactory {

std::unique_ptr<kv_IBitmapFilter> Create(int type);  // null when there is no such filter

}  // namespace kv_BitmapFilterFactory
