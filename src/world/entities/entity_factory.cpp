/*
 * Keeps the entities of a scene under their ids and takes them through each frame. An entity sits
 * in a proxy that m_all owns, while the quad tree and the lists of forced, visible and overlapped
 * ones only point to it. When it goes, its proxy leaves the tree at once but stays in the lists,
 * empty, until Update sweeps it out. Update then finds what is in view, reports comings and
 * goings, runs the entities and tracks the buildings around the overlap target. Reset has to come
 * first, since it makes the tree that registration needs.
 */
#include "world/entities/entity_factory.h"

#include <algorithm>

#include "base/maths/quad_tree.h"
#include "data/enums/character_types.h"
#include "engine/core_engine.h"
#include "engine/guarded_turn.h"
#include "world/entities/entity_proxy.h"
#include "world/entities/fsm_entity.h"
#include "world/maps/map.h"

namespace {

constexpr std::uint32_t TREE_DEPTH = 8, SMALLEST_TREE_CELL = 256;

// The world's position is the corner where the view starts, and a smaller scaling widens it: a
// viewport 1200 wide at 0.5 shows 2400 on the map.
kv_Rectangle cameraView(const kv_IGeometryWorld& world) {
  const kv_Rectangle viewport = kv_EngineINST->GetViewPort();
  const double scaling = kv_RunningScene()->GetSceneScaling();
  return {world.CurPos().x, world.CurPos().y, viewport.width / scaling, viewport.height / scaling};
}

// A building counts only once its model is ready, and a target that is itself a building does not
// stand in itself.
bool standsIn(const kv_CoreEntity& target, const kv_CoreEntity& building) {
  if (building.EType() != EntityType::BUILDINGLEVEL_PROP || &building == &target) return false;
  const auto* withModel = dynamic_cast<const kv_FsmEntity*>(&building);
  return withModel && withModel->IsModelReady() && building.Enabled() && building.Visible() &&
         qd_RectangleHelper::IsInVector3D(building.Bounds(), target.CurPos());
}

}  // namespace

kv_EntityFactory* kv_EntityFactory::Running() {
  return kv_RunningScene() ? kv_RunningScene()->EntityFactory() : nullptr;
}

kv_CoreEntity* kv_EntityFactory::GetInRunning(std::uint32_t id) { return Running() ? Running()->Find(id) : nullptr; }

// --- Coming and going ---

kv_EntityFactory::kv_EntityFactory() = default;
kv_EntityFactory::~kv_EntityFactory() { disposeEntities(); }

void kv_EntityFactory::Reset(int worldWidth, int worldHeight) {
  const Walk walk(*this);
  disposeEntities();
  m_qTree = std::make_unique<kv_QuadTree<Proxy>>(TREE_DEPTH, SMALLEST_TREE_CELL,
                                                 kv_Rectangle{0, 0, double(worldWidth), double(worldHeight)});
}

void kv_EntityFactory::dispose() {
  const Walk walk(*this);
  // Forgotten first, so that code run by the disposals below gets neither of them from the
  // getters.
  m_mouseOver = m_overlapTarget = {};
  disposeEntities();
  m_qTree = nullptr;
  kv_IBase::dispose();
}

void kv_EntityFactory::disposeEntities() {
  // Register refuses while this is set, or a disposal could add entities behind the loop's back.
  // The former value is put back at the end, so that a nested call does not open the registry too
  // early.
  const bool wasClosed = std::exchange(m_isClosed, true);
  // Each proxy is emptied before its entity is disposed of, so look-ups made meanwhile no longer
  // find it. The empty proxies wait in m_all for the next sweep.
  for (std::size_t i = m_all.size(); i-- > 0;)
    if (const auto entity = unfile(*m_all[i]); entity && entity->VitalTag() != kv_VitalType::DELETE) entity->dispose();
  m_isClosed = wasClosed;
}

bool kv_EntityFactory::Register(const kv_Ref<kv_CoreEntity>& entity, bool forceUpdating) {
  if (!m_qTree || m_isClosed || !entity || entity->VitalTag() == kv_VitalType::DELETE) return false;
  // A proxy that still holds the id for a disposed entity gives way to the new one.
  if (Proxy* other = m_qTree->Get(entity->ID())) {
    if (other->isThere()) return false;
    unfile(*other);
  }
  Proxy& proxy = *m_all.emplace_back(std::make_unique<Proxy>(entity, ++m_registrations, forceUpdating));
  m_qTree->Insert(proxy);
  if (forceUpdating) m_forced.push_back(&proxy);
  entity->addEventListener<&kv_EntityFactory::onBoundsChanged>(kv_EventType_CoreEntity::UPDATE_BOUNDS, this);
  // Comes last, when the entity can already be found, since the call may remove it again. The
  // copied reference keeps it alive even if the caller's own is cleared meanwhile.
  kv_Ref(entity)->OnEnteringCall();
  return true;
}

kv_Ref<kv_CoreEntity> kv_EntityFactory::Remove(std::uint32_t id) {
  Proxy* proxy = m_qTree ? m_qTree->Get(id) : nullptr;
  if (!proxy) return nullptr;
  // Keeps a nested Update from sweeping the proxy away during OnLeavingCall.
  const Walk walk(*this);
  // Held here because OnLeavingCall may remove the same id itself: the proxy is then empty, unfile
  // does nothing, and the caller still gets the entity.
  const kv_Ref<kv_CoreEntity> entity = proxy->entity;
  // The flag is set before the call, so a nested Remove does not announce the departure twice.
  if (proxy->isThere() && !std::exchange(proxy->isLeaving, true)) entity->OnLeavingCall();
  unfile(*proxy);
  return entity;
}

// Does nothing for an empty proxy, so it may be called again. A filled one implies a tree:
// Register needs one to fill it, and dispose empties them all before it drops the tree.
kv_Ref<kv_CoreEntity> kv_EntityFactory::unfile(Proxy& proxy) {
  if (!proxy.entity) return nullptr;
  proxy.entity->removeEventListener<&kv_EntityFactory::onBoundsChanged>(kv_EventType_CoreEntity::UPDATE_BOUNDS, this);
  m_qTree->Remove(proxy.ID());
  return std::exchange(proxy.entity, nullptr);
}

// The tree files a proxy by its bounds, so it is taken out and put in again when they change;
// otherwise findInView would look for it in the wrong place.
void kv_EntityFactory::onBoundsChanged(kv_Event& event) {
  const std::uint32_t id = static_cast<kv_CoreEntity&>(event.target).ID();
  Proxy* proxy = m_qTree ? m_qTree->Get(id) : nullptr;
  if (!proxy) return;
  m_qTree->Remove(id);
  m_qTree->Insert(*proxy);
}

// --- Look-ups ---

kv_CoreEntity* kv_EntityFactory::Find(std::uint32_t id) const {
  const Proxy* proxy = m_qTree ? m_qTree->Get(id) : nullptr;
  return proxy && proxy->isThere() ? proxy->entity.get() : nullptr;
}

kv_IEntity* kv_EntityFactory::Get(std::uint32_t id) const { return Find(id); }
fsm_IEntity* kv_EntityFactory::GetMsgReceiver(std::uint32_t id) const { return dynamic_cast<fsm_IEntity*>(Find(id)); }

// Counts one by one, as the size of m_all includes proxies that wait for the sweep.
std::uint32_t kv_EntityFactory::TotalLength() const {
  return std::uint32_t(std::ranges::count_if(m_all, &Proxy::isThere));
}

bool kv_EntityFactory::ForEach_All(const Visitor& visit) {
  return m_qTree && Walk(*this).forwards(m_all, [&](kv_CoreEntity& entity, Proxy&) { return visit(entity); });
}

kv_EntityFactory::List kv_EntityFactory::Find_All(const Test& test) {
  List found;
  Walk(*this).forwards(m_all, [&](kv_CoreEntity& entity, Proxy&) {
    if (test(entity)) found.push_back(&entity);
  });
  return found;
}

void kv_EntityFactory::GetEntitiesForceUpdate(const Test& test, List& out) {
  Walk(*this).backwards(m_forced, [&](kv_CoreEntity& entity, Proxy&) {
    if (test(entity)) out.push_back(&entity);
  });
}

bool kv_EntityFactory::ForEach_Viewport(const Visitor& visit) { return forEachInView(std::cref(visit)); }

bool kv_EntityFactory::forEachInView(const Test& visit) {
  // A culled one answers true, which passes over it and goes on. Render sorts the list from back
  // to front, so going backwards meets the front-most first.
  return Walk(*this).backwards(m_inView,
                               [&](kv_CoreEntity& entity, Proxy& proxy) { return proxy.isCulled || visit(entity); });
}

kv_EntityFactory::List kv_EntityFactory::Find_Viewport(const Test& test) {
  List found;
  Walk(*this).backwards(m_inView, [&](kv_CoreEntity& entity, Proxy& proxy) {
    if (!proxy.isCulled && test(entity)) found.push_back(&entity);
  });
  return found;
}

bool kv_EntityFactory::IsExist_Viewport(const kv_CoreEntity& entity) const {
  const Proxy* proxy = m_qTree ? m_qTree->Get(entity.ID()) : nullptr;
  // The address is compared too, since another entity may have taken the id.
  return proxy && proxy->entity.get() == &entity && proxy->isShown();
}

void kv_EntityFactory::GetEntitiesInViewport(const Test& test, List& out) {
  Walk(*this).backwards(m_inView, [&](kv_CoreEntity& entity, Proxy&) {
    if (test(entity)) out.push_back(&entity);
  });
}

std::optional<kv_EntityFactory::List> kv_EntityFactory::Picking(kv_Point screen, const PickTest& test, int exceptType) {
  const kv_IGeometryWorld* world = kv_RunningWorld();
  if (!world) return std::nullopt;
  List hit = Find_Viewport([&](kv_CoreEntity& entity) { return entity.Enabled() && test(entity, screen, *world); });
  if (hit.empty()) return std::nullopt;
  // Erased only after the check for no hit, so that the caller can tell the two cases apart. The
  // order is kept, front-most first.
  std::erase_if(hit, [&](const auto& entity) { return entity->EType() == exceptType; });
  return hit;
}

void kv_EntityFactory::GetRectForViewPortDouble(kv_Rectangle& out) {
  const kv_IGeometryWorld* world = kv_RunningWorld();
  if (!world) return;
  const double width = kv_EngineINST->GetViewPort().width * kv_EngineINST->GetViewportScale().x;
  const double height = kv_EngineINST->GetViewPort().height * kv_EngineINST->GetViewportScale().y;
  // Adds half a size on each side: with the world at 1000 and a width of 800 it runs from 600 to
  // 2200, around a view from 1000 to 1800.
  out = {world->CurPos().x - width / 2, world->CurPos().y - height / 2, width * 2, height * 2};
}

kv_CoreEntity* kv_EntityFactory::GetOverlap() const { return m_overlapTarget.lock().get(); }
void kv_EntityFactory::SetOverlap(kv_CoreEntity* target) { m_overlapTarget = target; }
kv_CoreEntity* kv_EntityFactory::GetMouseOver() const { return m_mouseOver.lock().get(); }

void kv_EntityFactory::SetMouseOver(kv_CoreEntity* entity) {
  // Passing the player leaves the former entity in place, while null clears it.
  if (!entity || !kv_RunningScene() || entity != kv_RunningScene()->Player()) m_mouseOver = entity;
}

// --- The update ---

void kv_EntityFactory::Update(double elapsed, const kv_Rectangle* view) {
  const kv_IGeometryWorld* world = kv_RunningWorld();
  // An Update called from within a walk does nothing, since sweep frees proxies on which that walk
  // may still stand.
  if (!world || !m_qTree || m_walks > 0) return;
  const Walk walk(*this);
  m_view = view ? *view : cameraView(*world);
  sweep();
  findInView();

  walk.forwards(m_wasInView, [](kv_CoreEntity& entity, Proxy& proxy) {
    if (!proxy.isInView && entity.IsInBound()) entity.SetInBound(false);
  });
  walk.forwards(m_inView, [](kv_CoreEntity& entity, Proxy&) {
    if (!entity.IsInBound()) entity.SetInBound(true);
  });
  const auto update = [elapsed](kv_CoreEntity& entity) { kv_GuardedTurn([&] { entity.Update(elapsed); }); };
  // Forced ones go first, in view or not, and the walk below passes over them, so that none is
  // updated twice in a frame.
  walk.backwards(m_forced, [&](kv_CoreEntity& entity, Proxy&) { update(entity); });
  walk.backwards(m_inView, [&](kv_CoreEntity& entity, Proxy& proxy) {
    if (!proxy.isForced) update(entity);
  });
  // Runs after the updates, so that it compares the positions and depths that will be drawn.
  trackOverlaps();
}

// Lets go of the entities that were disposed of, and of the proxies that are empty.
void kv_EntityFactory::sweep() {
  bool isAnyEmpty = false;
  for (std::size_t i = 0; i < m_all.size(); ++i) {
    if (m_all[i]->isThere()) continue;
    unfile(*m_all[i]);
    isAnyEmpty = true;
  }
  if (!isAnyEmpty) return;
  const auto isEmpty = [](const auto& proxy) { return !proxy->entity; };
  // The lists are cleaned before m_all, which frees the proxies they point to. m_wasInView and
  // m_users may keep stale pointers, as both are replaced or cleared before they are read again.
  for (Proxies* list : {&m_forced, &m_inView, &m_overlapped}) std::erase_if(*list, isEmpty);
  std::erase_if(m_all, isEmpty);
}

void kv_EntityFactory::findInView() {
  // After the swap m_inView holds the list of two frames ago, possibly with freed proxies, so it
  // is cleared unread.
  m_wasInView.swap(m_inView);
  m_inView.clear();
  // One that was registered again may still believe that it is in view.
  for (auto proxy = m_all.rbegin(); proxy != m_all.rend() && std::exchange((*proxy)->isNew, false); ++proxy)
    m_wasInView.push_back(proxy->get());
  // Culling ends here as well; the next Render decides it anew.
  for (Proxy* proxy : m_wasInView) proxy->isInView = proxy->isCulled = false;
  m_qTree->ForEach(m_view, [this](Proxy& proxy) {
    // The tree may offer proxies that are merely near the view, so their bounds decide.
    proxy.isInView = qd_RectangleHelper::IsInRectPart(proxy.Bounds(), m_view);
    if (proxy.isInView) m_inView.push_back(&proxy);
    return true;
  });
}

void kv_EntityFactory::trackOverlaps() {
  using OverlapType = Proxy::OverlapType;
  const Walk walk(*this);
  const kv_Ref<kv_CoreEntity> target = m_overlapTarget.lock();
  // A greater depth lies further back: with the target at 40, a building at 60 gives Front, while
  // one at 20 or 40 gives Back and is drawn as hiding the target.
  const auto track = [&](kv_CoreEntity& entity, Proxy& proxy) {
    OverlapType now = OverlapType::None;
    if (target && proxy.isInView && standsIn(*target, entity))
      now = entity.Depth() > target->Depth() ? OverlapType::Front : OverlapType::Back;
    // The state belongs to the building: None to Back enters, Back to Front is silent, Front to
    // None leaves. A new target inside the same building changes nothing either.
    const OverlapType before = std::exchange(proxy.overlap, now);
    if (before != OverlapType::None && now == OverlapType::None) entity.OnOverlap_Leave();
    if (before != OverlapType::None || now == OverlapType::None) return;
    m_overlapped.push_back(&proxy);
    entity.OnOverlap_Enter(*target);
  };
  // Known buildings come first, even those now out of view, so that they get their leave. Without
  // a target all of them leave.
  walk.backwards(m_overlapped, track);
  std::erase_if(m_overlapped, [](const Proxy* proxy) { return proxy->overlap == OverlapType::None; });
  if (!target) return;
  walk.backwards(m_inView, [&](kv_CoreEntity& entity, Proxy& proxy) {
    if (proxy.overlap == OverlapType::None) track(entity, proxy);
  });
}
