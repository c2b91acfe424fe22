#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "render/renderable.h"
#include "world/entities/entity.h"
#include "world/states/fsm_interfaces.h"

class kv_CoreEntity;
class kv_IGeometryWorld;
struct kv_Event;
template <class Element>
class kv_QuadTree;

// The entities of one running scene, by id. It owns them, updates those in view, draws them back to front and picks
// them. Nothing is allocated in a frame in which nobody comes.
//
// Entities may register, remove and dispose of themselves and of others from wherever they are called. One that is
// disposed of while it is registered is no longer there for any walk or look-up.
class kv_EntityFactory final : public kv_IBase,
                               public kv_IRenderable,
                               public kv_IEntityFactory,
                               public fsm_IEntityFactory {
 public:
  using List = std::vector<kv_Ref<kv_CoreEntity>>;
  using Test = std::function<bool(kv_CoreEntity&)>;
  using PickTest = std::function<bool(kv_CoreEntity&, kv_Point screen, const kv_IGeometryWorld&)>;

  static kv_EntityFactory* Running();  // that of the running scene, or null
  static kv_CoreEntity* GetInRunning(std::uint32_t id);

  kv_EntityFactory();
  // Both dispose of every entity, without its OnLeavingCall. Nobody can register before the first Reset.
  void Reset(int worldWidth, int worldHeight);
  void dispose() override;

  // A forced one is updated out of view as well. It is in view from the next Update on. False when its id is taken.
  bool Register(const kv_Ref<kv_CoreEntity>& entity, bool forceUpdating = false);
  kv_Ref<kv_CoreEntity> Remove(std::uint32_t id);  // hands it back undisposed

  // --- Look-ups ---

  bool IsExist(std::uint32_t id) const { return Find(id) != nullptr; }
  kv_CoreEntity* Find(std::uint32_t id) const;
  kv_IEntity* Get(std::uint32_t id) const override;
  fsm_IEntity* GetMsgReceiver(std::uint32_t id) const override;
  std::uint32_t TotalLength() const;

  bool ForEach_All(const Visitor& visit) override;
  List Find_All(const Test& test);
  void GetEntitiesForceUpdate(const Test& test, List& out);  // the last registered first

  // Those in view, from the front to the back once they have been drawn. Player characters that were left out of the
  // last picture, since there were too many, count only for GetEntitiesInViewport.
  bool ForEach_Viewport(const Visitor& visit) override;
  bool forEachInView(const Test& visit);  // the same, for those who need more than the interface
  List Find_Viewport(const Test& test);
  bool IsExist_Viewport(const kv_CoreEntity& entity) const;
  void GetEntitiesInViewport(const Test& test, List& out);
  // The enabled ones that pass. None when there are none, an empty list when all of them are of the excluded type.
  std::optional<List> Picking(kv_Point screen, const PickTest& test, int exceptType = 0);

  // Twice the engine's viewport around the camera; unchanged without a world.
  static void GetRectForViewPortDouble(kv_Rectangle& out);

  // --- The frame ---

  void Update(double elapsed, const kv_Rectangle* view = nullptr);  // on the map; else what the camera shows
  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) override;

  // The target shines through the buildings that it stands behind. It and the mouse-over entity are only observed.
  kv_CoreEntity* GetOverlap() const;
  void SetOverlap(kv_CoreEntity* target);
  kv_CoreEntity* GetMouseOver() const;
  void SetMouseOver(kv_CoreEntity* entity);  // it gets an outline; the scene's player is ignored
  bool VisibleMouseOver() const { return m_bVisibleMouseOver; }
  void setVisibleMouseOver(bool visible) { m_bVisibleMouseOver = visible; }

 private:
  struct Proxy;
  class Walk;
  using Proxies = std::vector<Proxy*>;

  ~kv_EntityFactory() override;

  kv_Ref<kv_CoreEntity> unfile(Proxy& proxy);
  void disposeEntities();
  void onBoundsChanged(kv_Event& event);

  void sweep();
  void findInView();
  void trackOverlaps();

  void cullUsers();
  void drawEntities(kv_IRenderer& renderer);
  void drawThroughBuildings(kv_IRenderer& renderer, kv_CoreEntity& target);

  std::unique_ptr<kv_QuadTree<Proxy>> m_qTree;
  // A proxy whose entity has left stays in these lists, empty, until the next Update: so any walk may go on.
  std::vector<std::unique_ptr<Proxy>> m_all;  // in the order of registration
  Proxies m_forced, m_inView, m_overlapped;
  Proxies m_wasInView, m_users;  // storage for Update and Render
  std::uint64_t m_registrations = 0;
  int m_walks = 0;
  bool m_isClosed = false;  // while all are disposed of

  kv_Rectangle m_view;
  kv_Weak<kv_CoreEntity> m_overlapTarget, m_mouseOver;
  bool m_bVisibleMouseOver = true;
};
