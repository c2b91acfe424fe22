/*
 * Declares a control that paints its own rectangle in one ARGB colour, opaque white until it is
 * changed.
 */
#pragma once

#include "ui/core/control.h"

// Its box, filled with one colour.
class kv_ColorPanel : public kv_CoreControl {
 public:
  static constexpr int TYPE = kv_EControlType::COLORPANEL;

  std::uint32_t fillColor = 0xFFFFFFFF;  // ARGB

  const kv_PropertyTable& properties() const override;

 protected:
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;
  void describeBody(kv_UIRecord& record) override;
};
