#pragma once

#include "ui/core/control.h"

class kv_Resource_Material;

// One cell of the material that the render arguments carry, or a part of it: that is how gauges fill. Its children are
// not drawn. A cell that the material lacks is a miss.
class kv_ImageMaterial : public kv_CoreControl {
 public:
  static constexpr int TYPE = kv_EControlType::IMAGE;

  int material() const { return m_cell; }  // below 0: none
  void setMaterial(int cell) { m_cell = cell; }

  // The scale that fills the box is taken once, at the next drawing; a later size or cell does not change it.
  bool boundfit() const { return m_boundfit; }
  void setBoundfit(bool on);

  // The part, in fractions of the cell from 0 to 1. It is drawn at the box's corner, or where it lies in the cell.
  //   fills from the left: (0, 0, rate, 1); from the right: (1 - rate, 0, 1, 1, true)
  struct Rates {
    double u0 = 0, v0 = 0, u1 = 1, v1 = 1;
  };
  const Rates& rates() const { return m_rates; }
  void SetUVOffsetRate(double u0, double v0, double u1, double v1, bool staysInPlace = false);
  void ResetImageUV() { m_rates = {}; }

  const kv_PropertyTable& properties() const override;

 protected:
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;
  void describeBody(kv_UIRecord& record) override;

 private:
  void takeFit(const kv_Resource_Material& material);

  int m_cell = -1;
  Rates m_rates;
  bool m_staysInPlace = false, m_boundfit = false, m_isFitPending = false;
  kv_Point m_fit{1, 1};
};
