#pragma once

#include "base/events/event_dispatcher.h"
#include "base/maths/facing.h"
#include "base/maths/numbers.h"
#include "effect/effect_owner.h"
#include "render/color_matrix.h"
#include "render/renderable.h"
#include "world/entities/entity.h"

class kv_IGeometryWorld;

struct kv_EventType_CoreEntity {
  // Comes late, and once for all the moves since the last one.
  static inline const kv_EventType<> UPDATE_BOUNDS{"update_bounds"};
};

// The root of everything that stands on a map. Update() and Render() are fixed; kinds fill their hooks. Whoever calls
// them holds the entity meanwhile, since it may dispose of itself. After dispose() it does nothing, but can still be
// read.
//
// On the map y points up; z is added to the screen's y. It has two positions: the logical one, and the displayed one,
// which is that plus what leaps and lunges add in this frame.
class kv_CoreEntity : public kv_EventDispatcher,
                      public virtual kv_IEntity,
                      public kv_IRenderable,
                      public kv_IRenderableProperty,
                      public kv_EffectOwner {
 public:
  kv_CoreEntity(std::uint32_t id, int cid, int entityType, int alliance);
  void dispose() override;

  // --- Who it is ---

  int VitalTag() const final { return kv_IBase::VitalTag(); }
  std::uint32_t ID() const final { return m_id; }
  int CID() const final { return m_cid; }
  int EType() const final { return m_entityType; }
  int Alliance() const final { return m_alliance; }
  void setAlliance(int alliance) final { m_alliance = alliance; }
  using kv_IEntity::Stats;
  kv_Parameter& Stats() override;  // both are errors unless a kind answers them
  bool IsAlive() const override;

  void SetCreateTag() { SetVitalTag(kv_VitalType::CREATE); }
  void SetReadyTag() { SetVitalTag(kv_VitalType::READY); }
  void SetDeadTag() { SetVitalTag(kv_VitalType::DEAD); }
  void SetPreDeletingTag() { SetVitalTag(kv_VitalType::PRE_DELETE); }

  // --- Where it is. A position that is not finite is refused. ---

  const kv_Vector3D& CurPos() const final { return m_displayed; }
  const kv_Vector3D& OrgPos() const { return m_logical; }
  void setCurPos(const kv_Vector3D& position) { moveTo(position); }         // a step on its way
  virtual void ResetPos(const kv_Vector3D& position) { moveTo(position); }  // and it stays there
  void ResetPosFromPoint(kv_Point point) { ResetPos({point.x, point.y, 0}); }

  const kv_Vector3D& Veloc() const { return m_veloc; }  // its last step
  void setVeloc(const kv_Vector3D& veloc) { m_veloc = veloc; }
  std::uint32_t DIR() const { return m_dir; }  // a kv_eDIR
  virtual void setDIR(std::uint32_t dir) { m_dir = dir; }
  std::uint32_t CollisionRadius() const override { return m_collisionRadius; }
  void setCollisionRadius(std::uint32_t radius) override { m_collisionRadius = radius; }

  const kv_Rectangle& Bounds() const { return m_bounds; }  // on the map: y is the lower edge
  virtual void SetInBound(bool inView) { m_isInBound = inView; }
  bool IsInBound() const { return m_isInBound; }
  // A larger one lies further back.
  virtual int Depth() const { return kv_ToInt(m_displayed.y + m_displayed.z + m_depthPriority); }
  int DepthPriority() const { return m_depthPriority; }
  void setDepthPriority(int priority) { m_depthPriority = priority; }

  // --- How it looks ---

  const kv_Matrix3D& LocalMatrix() const final { return m_localMatrix; }
  void setLocalMatrix(const kv_Matrix3D& matrix) final { m_localMatrix = matrix; }
  const kv_ColorMatrix& LocalColor() const final { return m_localColor; }
  void setLocalColor(const kv_ColorMatrix& color) final { m_localColor = color; }
  kv_Point LocalScale() const { return m_localScale; }  // a negative x mirrors it
  void setLocalScale(kv_Point scale) { m_localScale = scale; }
  double LocalAlpha() const { return m_localAlpha; }
  void setLocalAlpha(double alpha) { m_localAlpha = alpha; }
  bool Visible() const { return m_visible; }
  void setVisible(bool visible) { m_visible = visible; }
  bool VisibleShadow() const { return m_visibleShadow; }
  void setVisibleShadow(bool visible) { m_visibleShadow = visible; }
  bool VisibleEffect() const { return m_visibleEffect; }
  void setVisibleEffect(bool visible) { m_visibleEffect = visible; }
  bool Enabled() const { return m_enabled; }  // is updated and can be picked
  void setEnabled(bool enabled) { m_enabled = enabled; }

  virtual void UpdateScreenGeometry(const kv_IGeometryWorld& world);
  kv_Point ScreenPosition() const { return m_screenPosition; }  // of the ground below it: drawing adds the height
  kv_Point PerspectiveScale() const { return {}; }      // what is added to a scale of 1: maps have no perspective
  double ScreenAlpha() const { return m_screenAlpha; }  // with which it was last drawn

  virtual kv_Matrix3D GetEffectOrigin() { return {}; }  // where attached effects are anchored
  kv_EffectArgs& GetArgs(int depthType) override;

  // --- The frame ---

  void Update(double elapsed);  // seconds
  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) final;
  void RenderShadow(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) {
    if (m_visibleShadow) RenderShadowCall(renderer, args);
  }
  virtual void RenderGUI(kv_IRenderer&, const kv_IRenderableArgs* = nullptr) {}  // above all entities
  virtual bool CanPicking(kv_Point /*screen*/, const kv_IGeometryWorld&) { return false; }

  // --- What the registry and the scene tell it ---

  virtual void OnEnteringCall() {}  // it has been registered
  virtual void OnLeavingCall() {}   // it is about to be removed
  virtual void OnOverlap_Enter(kv_CoreEntity&) {}
  virtual void OnOverlap_Leave() {}
  virtual void OnPortalStart() {}
  virtual void OnPortalComplete() {}
  virtual void OnLoadingScreenComplete() {}

 protected:
  bool moveTo(const kv_Vector3D& position);  // false when it is refused
  const kv_Rectangle& localBounds() const { return m_localBounds; }
  void setLocalBounds(const kv_Rectangle& bounds);

  virtual bool BeginUpdate(double /*elapsed*/) { return m_enabled; }  // false: nothing else in this frame
  virtual void InUpdatePhysicalEffect(double /*elapsed*/, kv_Vector3D& /*displayed*/) {}
  virtual void InUpdate(double /*elapsed*/) {}
  virtual void EndUpdate(double /*elapsed*/) {}

  // True: it has pushed matrix and colour, so that the origin is its foot, until EndRender().
  virtual bool BeginRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args);
  virtual void InRender(kv_IRenderer&, const kv_IRenderableArgs*) {}
  virtual void EndRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args);
  virtual void RenderShadowCall(kv_IRenderer&, const kv_IRenderableArgs*) {}
  virtual kv_Matrix3D CalcLocalMatrix() { return m_localMatrix; }
  virtual void ApplyAmbientColor() {}  // to the current colour

 private:
  void updateBounds();
  void prependPlace(kv_Matrix3D& matrix) const;

  const std::uint32_t m_id;
  const int m_cid, m_entityType;
  int m_alliance;
  int m_depthPriority = 0;
  std::uint32_t m_dir = kv_eDIR::DEFAULT;
  std::uint32_t m_collisionRadius = 32;
  bool m_visible = true, m_visibleShadow = true, m_visibleEffect = true, m_enabled = true;
  bool m_isInBound = false, m_isBoundsEventDue = false;

  kv_Vector3D m_logical, m_displayed, m_veloc{1, 0, 0};
  kv_Rectangle m_localBounds{-32, 0, 64, 64}, m_bounds = m_localBounds;
  kv_Point m_screenPosition, m_localScale{1, 1};
  double m_localAlpha = 1, m_screenAlpha = 1;
  kv_Matrix3D m_localMatrix;
  kv_ColorMatrix m_localColor;
};
