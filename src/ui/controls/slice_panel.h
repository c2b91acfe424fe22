#pragma once

#include "ui/core/control.h"

// A frame of any size: the nine or three pieces of a template (slice_templates.h), stretched over its box while corners
// and ends keep their size. Flips mirror the frame, not the children above it. A template that there is not is a miss.
class kv_Slice9Panel : public kv_CoreControl {
 public:
  static constexpr int TYPE = kv_EControlType::SLICE9PANEL;

  int templateIndex = 0;
  bool static_ = true;  // documents keep it; it changes nothing

  const kv_PropertyTable& properties() const override;

 protected:
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;
  void describeBody(kv_UIRecord& record) override;

 private:
  void renderFrame(kv_IRenderer& renderer, const kv_IRenderableArgs* args) const;
};
