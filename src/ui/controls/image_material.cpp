/*
 * Draws a cell of the render arguments' material, or a rectangle within it, at a scale that is
 * either 1 or fitted to the control's size. Turning boundfit on only marks the fit as pending,
 * because the material is at hand only while drawing; InRender has takeFit settle it once the cell
 * is found.
 */
#include "ui/controls/image_material.h"

#include <algorithm>

#include "render/render_stacks.h"
#include "ui/core/property.h"
#include "ui/core/ui_args.h"
#include "ui/core/ui_helper.h"
#include "ui/documents/ui_record.h"

void kv_ImageMaterial::setBoundfit(bool on) {
  if (std::exchange(m_boundfit, on) == on) return;
  m_isFitPending = on;
  m_fit = {1, 1};
}

// Beyond the cell lie its neighbours.
void kv_ImageMaterial::SetUVOffsetRate(double u0, double v0, double u1, double v1, bool staysInPlace) {
  // NaN fails the comparison and becomes 0 too; -0.2 becomes 0 and 1.3 becomes 1.
  const auto inCell = [](double rate) { return rate > 0 ? std::min(rate, 1.0) : 0; };
  m_rates = {inCell(u0), inCell(v0), inCell(u1), inCell(v1)};
  m_staysInPlace = staysInPlace;
}

void kv_ImageMaterial::takeFit(const kv_Resource_Material& material) {
  m_fit = {material.GetScaleFitX(m_cell, width()), material.GetScaleFitY(m_cell, height())};
  // A scale of 0 or less is not final: it is asked for again at the next drawing.
  m_isFitPending = m_fit.x <= 0 || m_fit.y <= 0;
}

void kv_ImageMaterial::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  // An empty part, such as a gauge at rate 0, ends here, before a pending fit is taken.
  if (m_cell < 0 || m_rates.u0 == m_rates.u1 || m_rates.v0 == m_rates.v1) return;
  const kv_Resource_Material* material = kv_MaterialArgs::readyMaterial(args);
  const kv_MaterialUV* cell = material ? kv_ExpectedCell(*material, m_cell) : nullptr;
  if (!cell) return;
  if (m_isFitPending) takeFit(*material);

  kv_TextureProxy& texture = *material->Core()->DeviceTexture();
  const double du = cell->u1 - cell->u0, dv = cell->v1 - cell->v0;
  const double sx = flip_h ? -m_fit.x : m_fit.x, sy = flip_v ? -m_fit.y : m_fit.y;
  // A cell 64 texels wide with u0 = 0.25 and a scale of 2 gives 32, or -32 when flipped, rounded
  // to a whole number.
  const int x = m_staysInPlace ? kv_ToInt(kv_Round(du * m_rates.u0 * texture.width() * sx)) : 0;
  const int y = m_staysInPlace ? kv_ToInt(kv_Round(dv * m_rates.v0 * texture.height() * sy)) : 0;
  const kv_PushedOrigin corner(localPivot().x, localPivot().y);
  qd_UIHelper::RenderUtil(renderer, texture, cell->u0 + du * m_rates.u0, cell->v0 + dv * m_rates.v0,
                          cell->u0 + du * m_rates.u1, cell->v0 + dv * m_rates.v1, x, y, sx, sy);
}

const kv_PropertyTable& kv_ImageMaterial::properties() const {
  using I = kv_ImageMaterial;
  static const kv_PropertyTable table(kv_CoreControl::properties(),
                                      {kv_Property::of<&I::material, &I::setMaterial>("material"),
                                       kv_Property::of<&I::boundfit, &I::setBoundfit>("boundfit")});
  return table;
}

void kv_ImageMaterial::describeBody(kv_UIRecord& record) {
  kv_CoreControl::describeBody(record);
  record.fieldOr("imat", m_cell, 0);
  // Read into a copy and handed to the setter, since a change must also mark the fit as pending.
  bool fits = m_boundfit;
  record.fieldOr("boundfit", fits, false);
  setBoundfit(fits);
}
