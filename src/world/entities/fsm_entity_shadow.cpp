/*
 * Draws an entity's shadow in one of two ways: in real mode its current animation again, flattened
 * and grey, otherwise a ready-made blot scaled by its radius. RenderShadowCall() makes sure that
 * the model is ready, and both ways rely on that.
 */
#include "model/model.h"
#include "model/shared_resource.h"
#include "render/render_stacks.h"
#include "world/entities/fsm_entity.h"
#include "world/maps/shadow_blot.h"
#include "world/maps/shadow_renderer.h"

namespace {

constexpr int _ShadowColor = 96;  // how much of 255 a silhouette takes away
// Lay a figure onto the ground, leaning to the left.
const kv_Matrix3D _ShadowGeo{kv_Pair{1, 0}, kv_Pair{0.45, 0.25}, kv_Pair{0, 0}};
// The x axis is reversed but the lean is not: the point (10, -100) lands at (-55, -25), and at
// (-35, -25) without the flip.
const kv_Matrix3D _ShadowGeoFlip{kv_Pair{-1, 0}, kv_Pair{0.45, 0.25}, kv_Pair{0, 0}};

// Keeps a scale positive where the subtraction would bring it to zero or below.
double aboveZero(double scale) { return scale > 0 ? scale : 0.0001; }

}  // namespace

void kv_FsmEntity::RenderShadowCall(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  if (!Visible() || !IsModelReady()) return;
  if (kv_ShadowRenderer::Mode() == kv_ShadowRenderer::MODE_REAL) renderSilhouette(renderer, args);
  else renderSimpleShadow(renderer);
}

void kv_FsmEntity::renderSilhouette(kv_IRenderer& renderer, const kv_IRenderableArgs* args) const {
  kv_Resource_MeshANI* animation = GetCurAnimation();
  if (!animation) return;
  const kv_Pushed pushed;
  kv_MatrixStack::Current().prependTranslation(ScreenPosition().x, ScreenPosition().y);
  kv_MatrixStack::Current().prepend(LocalScale().x > 0 ? _ShadowGeo : _ShadowGeoFlip);
  // Fades with the entity: at an alpha of 0.5 the grey is 48.
  const int grey = kv_ToInt(_ShadowColor * ScreenAlpha());
  kv_ColorStack::Current().setAdvanceColor(1, 1, 1, 255, grey, grey, grey, 255 * 255);
  // The lock covers just this one render and must be released on every way out, or later drawing
  // would find the stack locked.
  kv_ColorStack::lock();
  animation->Render(renderer, args ? args : m_EquipArgs.get());
  kv_ColorStack::unLock();
}

// A blot under its foot, twice as wide as its radius.
void kv_FsmEntity::renderSimpleShadow(kv_IRenderer& renderer) const {
  const qd_SharedResource* shared = qd_SharedResource::INST;
  if (!shared) return;
  const kv_ShadowBlot blot(EType() == EntityType::USER ? shared->UserShadow() : shared->CommonShadow());
  if (!blot.isReady()) return;
  const double scale = blot.scaleFor(m_model->Core()->Radius());
  // The perspective scale is subtracted, not multiplied: 1.2 with a perspective of 0.3 gives 0.9.
  blot.render(renderer, ScreenPosition(),
              {aboveZero(scale - PerspectiveScale().x), aboveZero(scale - PerspectiveScale().y)});
}
