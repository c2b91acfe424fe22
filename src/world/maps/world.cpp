/*
 * Builds one map out of its file and the files that one names, keeps a camera on it and draws it
 * layer by layer. Deserialize() empties the world, lets Create() make blank parts, then swaps in
 * the real ground and reads the companions. The camera is a single position, the view's corner
 * with the smallest x and y: the moves clamp it, and the conversions and the renderer read it.
 * Render() leaves the foreground to RenderAfter().
 */
#include "world/maps/world.h"

#include <algorithm>

#include "base/maths/math_helper.h"
#include "engine/core_engine.h"
#include "engine/render_helper.h"
#include "files/pack_factory.h"
#include "files/path_helper.h"
#include "render/context3d_manager.h"
#include "render/render_stacks.h"
#include "world/maps/collision_mgr.h"
#include "world/maps/foreground_layer.h"
#include "world/maps/tile_layer.h"
#include "world/maps/world_bg_sound.h"
#include "world/maps/world_env.h"

namespace {

constexpr double EDGE = 32;  // that the camera keeps from the map's
constexpr int NO_GRID = -2;

// Without a running scene the view is empty, and the camera's sums go on with a width and height
// of 0.
kv_Rectangle viewPort() { return kv_RunningScene() ? kv_RunningScene()->GetSceneViewPort() : kv_Rectangle{}; }

// A map 2000 wide under a view 800 wide lets the camera go from 32 to 1168. A map of 640 gives a
// negative limit: 640 - 32 - 800 = -192.
double farthest(double side, double view) { return std::trunc(side - EDGE - view); }

// The far limit wins over the near one, and not-a-number goes to the near one.
double within(double position, double farLimit) { return std::trunc(std::min(farLimit, std::max(EDGE, position))); }

void disposeOf(const kv_Ref<kv_IMapLayer>& layer) { kv_SafeDispose(kv_BaseOf(layer.get())); }

}  // namespace

kv_IMap* kv_RunningWorld() { return kv_RunningScene() ? kv_RunningScene()->World() : nullptr; }

// --- Life ---

kv_World::kv_World() = default;
kv_World::~kv_World() { release(); }

bool kv_World::Create(std::uint32_t width, std::uint32_t height, std::string path) {
  const kv_MapSize size{width, height};
  // Checked before release(), so a bad size leaves the present world as it was and only sends the
  // event.
  if (!size.isValid()) {
    dispatchEventWith(kv_WorldEvent::CREATED, NO_GRID);
    return false;
  }
  release();
  m_strPath = std::move(path);
  m_strKey = qd_PathHelper::ToLower(qd_PathHelper::FindFileName(m_strPath));
  m_size = size;
  m_CollisionMgr = kv_Make<kv_CollisionMgr>(size);
  InsertMapLayer(kv_Make<kv_OneTileLayer>(size));
  // The sound reads the environment through the world without a null check, so the two are made
  // and dropped together.
  m_EnvProp = std::make_unique<kv_WorldEnv>();
  m_BgSound = kv_Make<kv_WorldBGSound>(*this);
  dispatchEventWith(kv_WorldEvent::CREATED, kv_S_OK);
  return true;
}

void kv_World::Destory() {
  release();
  dispatchEventWith(kv_WorldEvent::DESTORY, kv_S_OK);
}

void kv_World::dispose() {
  if (IsGone()) return;
  release();
  dispatchEventNow(kv_WorldEvent::DESTORY, kv_S_OK);  // a late one would find the world gone
  kv_EventDispatcher::dispose();
}

// Also runs on a world that holds nothing yet. The sound, the layers and the collision manager
// leave their fields before they are disposed of, so whatever that sets off finds null or an empty
// list. Path, key and size stay.
void kv_World::release() {
  m_vCurPos = {};
  kv_SafeDispose(std::exchange(m_BgSound, nullptr).get());
  for (const auto& layer : std::exchange(m_Maplayers, {})) disposeOf(layer);
  kv_SafeDispose(std::exchange(m_CollisionMgr, nullptr).get());
  m_entityLayer = {};
  m_EnvProp = nullptr;
}

// --- Files ---

bool kv_World::Deserialize(const kv_Content& source, std::string path) {
  kv_MapFile file;
  if (!file.read(source)) return false;
  // Only a file that could be read gets this far. Create() can still refuse its size, and then the
  // world stays empty.
  Destory();
  if (!Create(file.size.width, file.size.height, std::move(path))) return false;
  // A second layer of the same type would be refused, so the blank ground from Create() has to go
  // first.
  RemoveMapLayerType(kv_MapLayerType::ONETILE);
  InsertMapLayer(kv_Make<kv_OneTileLayer>(m_size, file.ground));
  return readCompanions(file);
}

// Stops at the first failure, so a grid that fails also means no environment and no foreground. In
// pseudo mode each read is still tried, but its failure is passed over.
bool kv_World::readCompanions(const kv_MapFile& file) {
  kv_PackFactory& files = kv_PackFactory::INST();
  const bool mayFail = files.PseudoMode();
  if (!m_entityLayer.Deserialize(files.OpenFile(file.entityLayerPath), file.entityLayerPath) && !mayFail) return false;
  if (!m_CollisionMgr->LoadFromFile(file.collisionPath) && !mayFail) return false;
  if (file.environmentPath.empty()) return true;
  if (!m_EnvProp->Deserialize(files.OpenFile(file.environmentPath), file.environmentPath) && !mayFail) return false;
  addForeground();
  return true;
}

void kv_World::addForeground() {
  const auto foreground = kv_Make<kv_ForegroundLayer>(m_size);
  foreground->Add(m_EnvProp->Foreground_First());
  foreground->Add(m_EnvProp->Foreground_Second());
  InsertMapLayer(foreground);
}

kv_MapFile kv_World::Serialize() const {
  kv_MapFile file;
  file.size = m_size;
  if (const kv_OneTileLayer* ground = OneTileLayer()) file.ground = ground->record();
  file.entityLayerPath = m_entityLayer.Path();
  if (m_CollisionMgr) file.collisionPath = m_CollisionMgr->Path();
  if (m_EnvProp) file.environmentPath = m_EnvProp->Path();
  return file;
}

// --- The camera ---

kv_Vector3D kv_World::CenterPos() const {
  const kv_Rectangle view = viewPort();
  return {m_vCurPos.x + view.width / 2, m_vCurPos.y + view.height / 2};
}

// Where the map is smaller than the view, the far limit is raised to 32 and pins the camera there.
// OnSetMove() does not raise it, so the map of 640 above ends at -192.
void kv_World::OnMove(double dx, double dy) {
  const kv_Rectangle view = viewPort();
  m_vCurPos = {within(m_vCurPos.x + dx, std::max(EDGE, farthest(Width(), view.width))),
               within(m_vCurPos.y + dy, std::max(EDGE, farthest(Height(), view.height)))};
}

void kv_World::OnSetMove(double x, double y) {
  const kv_Rectangle view = viewPort();
  m_vCurPos = {within(x, farthest(Width(), view.width)), within(y, farthest(Height(), view.height))};
}

// Goes through OnMove() as a difference, so the same limits hold: x = 1000 under a view 800 wide
// asks for 600. The other axis moves by 0 but is clamped again, which undoes a negative position
// from OnSetMove().
void kv_World::OnMoveToCenterX(double x) { OnMove(std::trunc(x - viewPort().width / 2) - m_vCurPos.x, 0); }
void kv_World::OnMoveToCenterY(double y) { OnMove(0, std::trunc(y - viewPort().height / 2) - m_vCurPos.y); }

void kv_World::OnMoveToCenter(const kv_Vector3D& point) {
  OnMoveToCenterX(point.x);
  OnMoveToCenterY(point.y);
}

// Map y grows upwards and screen y downwards, and a negative z lifts the point. With the camera at
// (100, 50) and an 800 by 600 view at the origin, (300, 150, 0) lands on (200, 500), and with z =
// -40 on (200, 460).
std::optional<kv_Point> kv_World::ConvLogicToScreen(const kv_Vector3D& point) const {
  if (!kv_RunningScene()) return std::nullopt;
  const kv_Rectangle view = viewPort();
  return kv_Point{std::trunc(view.x + (point.x - m_vCurPos.x)),
                  std::trunc(view.y + (view.height - (point.y - m_vCurPos.y))) + std::trunc(point.z)};
}

// The inverse for points on the ground: (200, 500) gives (300, 150) again. Height is lost, so
// (200, 460) comes back as (300, 190).
kv_Vector3D kv_World::ConvScreenToLogic(kv_Point screen) const {
  const kv_Rectangle view = viewPort();
  return {std::trunc(screen.x - view.x + m_vCurPos.x), std::trunc(view.y + view.height + m_vCurPos.y - screen.y)};
}

// --- What is where ---

kv_DijkSearcher* kv_World::RoadFinder() const { return m_CollisionMgr ? &m_CollisionMgr->Dijk() : nullptr; }

// It returns a reference, so a world without a collision manager lends out one shared empty grid.
const kv_CollisionGrid& kv_World::Grid() const {
  static const kv_CollisionGrid none;
  return m_CollisionMgr ? m_CollisionMgr->Grid() : none;
}

std::uint32_t kv_World::CheckCollision(const kv_Vector3D& point) const { return Grid().Check(point.x, point.y); }

std::optional<kv_Vector3D> kv_World::FindDestinationPosition(std::uint32_t index, bool random) const {
  return m_entityLayer.FindDestinationPosition(index, random);
}

// --- Layers ---

kv_IMapLayer* kv_World::FindMapLayer(int type) const {
  const auto found = std::ranges::find(m_Maplayers, type, &kv_IMapLayer::LayerType);
  return found != m_Maplayers.end() ? found->get() : nullptr;
}

// A refused layer leaves the present one in place. New layers go to the end, and Render() draws in
// the order of the list.
bool kv_World::InsertMapLayer(kv_Ref<kv_IMapLayer> layer) {
  if (!layer || IsExistMapLayerType(layer->LayerType())) return false;
  m_Maplayers.push_back(std::move(layer));
  return true;
}

void kv_World::RemoveMapLayerType(int type) {
  const auto found = std::ranges::find(m_Maplayers, type, &kv_IMapLayer::LayerType);
  if (found == m_Maplayers.end()) return;
  disposeOf(*found);
  m_Maplayers.erase(found);
}

kv_OneTileLayer* kv_World::OneTileLayer() const {
  return dynamic_cast<kv_OneTileLayer*>(FindMapLayer(kv_MapLayerType::ONETILE));
}

// A layer must not add or remove layers from its own Update(), since that would invalidate this
// loop.
void kv_World::Update(double elapsed) {
  for (const auto& layer : m_Maplayers) layer->Update(elapsed);
  if (m_BgSound) m_BgSound->Update(elapsed);
}

void kv_World::Render(kv_IRenderer& renderer, const kv_IRenderableArgs*) {
  const kv_PushedProgram program(kv_Shader2DType::BASIC);
  const kv_MapRendererArgs args = rendererArgs();
  const kv_Pushed pushed;
  if (kv_EngineINST) kv_EngineINST->ApplyAmbientColor(kv_CoreEngine::AMBIENT_GROUND, kv_ColorStack::Current());
  for (const auto& layer : m_Maplayers) {
    if (layer->LayerType() == kv_MapLayerType::ONETILE)
      qd_RenderHelper::RenderOptimizedShading(renderer, *layer, &args);
    else if (layer->LayerType() != kv_MapLayerType::FOREGROUND) layer->Render(renderer, &args);
  }
}

void kv_World::RenderAfter(kv_IRenderer& renderer, const kv_IRenderableArgs*) {
  kv_IMapLayer* foreground = FindMapLayer(kv_MapLayerType::FOREGROUND);
  if (!foreground) return;
  const kv_PushedProgram program(kv_Shader2DType::BASIC);
  const kv_MapRendererArgs args = rendererArgs();
  foreground->Render(renderer, &args);
}

// Both passes take the camera from here, so ground and foreground line up as long as it does not
// move in between.
kv_MapRendererArgs kv_World::rendererArgs() const {
  kv_MapRendererArgs args;
  args.m_vCurPos = qd_Vector3DHelper::TrimINT(m_vCurPos);
  args.m_nWidth = Width();
  args.m_nHeight = Height();
  args.m_sceneViewPort = viewPort();
  return args;
}
