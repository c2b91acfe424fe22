/*
 * Draws what the last Update found in view, from back to front. Render first leaves out surplus
 * player characters, then sorts the list by depth, and draws shadows, bodies and GUI in that
 * order. The sorted list stays as it is, which is what lets look-ups go from front to back
 * afterwards. Buildings that hide the overlap target are held back from the common pass and drawn
 * together with the target instead.
 */
#include <algorithm>

#include "base/capabilities_helper.h"
#include "data/enums/character_types.h"
#include "engine/core_engine.h"
#include "engine/game_option.h"
#include "render/context3d_manager.h"
#include "render/render_stacks.h"
#include "world/entities/entity_proxy.h"
#include "world/maps/map.h"
#include "world/maps/shadow_renderer.h"

namespace {

constexpr double SEE_THROUGH_ALPHA = 0.5;
// The order matters, as only the first 2, 4 or 8 are used: first the vertical pair, then the
// sides, then the corners.
constexpr kv_Point OUTLINE_OFFSETS[] = {{0, -3}, {0, 3}, {-3, 0}, {3, 0}, {-3, -3}, {-3, 3}, {3, -3}, {3, 3}};

// Each pass draws the whole entity once more, hence fewer of them on mobile devices.
std::size_t outlinePasses() {
  if (!qd_CapabilitiesHelper::IsMobile()) return 8;
  return GameOption::RenderingQuality() == GameOption::RENDERING_QUALITY_LOW ? 2 : 4;
}

// Its shape in yellow, moved a little in each direction; the entity itself then covers the middle.
void RenderOutline(kv_IRenderer& renderer, kv_CoreEntity& entity) {
  const kv_PushedProgram program(kv_Shader2DType::COLOR);
  const kv_Pushed yellow;
  kv_ColorStack::Current().concatAdvanceColor(1, 1, 1, 1, 255, 255, 0, 255);
  entity.setVisibleEffect(false);
  for (const kv_Point offset : std::span(OUTLINE_OFFSETS).first(outlinePasses())) {
    // Undone after each pass, or the offsets would add up and the second would land back on the
    // middle.
    const kv_Pushed moved;
    kv_MatrixStack::Current().prependTranslation(offset.x, offset.y);
    entity.Render(renderer);
  }
  entity.setVisibleEffect(true);
}

// Equal keys stay in the order of registration, so that nothing flickers.
constexpr auto bySortKey = [](const auto* a, const auto* b) {
  // Neither sort nor nth_element keeps equal elements in order, so the unique number decides.
  return a->sortKey != b->sortKey ? a->sortKey < b->sortKey : a->number < b->number;
};

}  // namespace

void kv_EntityFactory::Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  if (!kv_RunningScene() || !kv_EngineINST->Context3DProxy() || !kv_EngineINST->Context3DProxy()->isValid()) return;
  const Walk walk(*this);
  // Has to precede the walk below: it uses sortKey for distances, which are then overwritten with
  // depths.
  cullUsers();
  const kv_IGeometryWorld* world = kv_RunningWorld();
  walk.forwards(m_inView, [world](kv_CoreEntity& entity, Proxy& proxy) {
    if (world && !proxy.isCulled) entity.UpdateScreenGeometry(*world);
    // Negated so that an ascending sort puts the back first: depths 60 and 40 become -60 and -40.
    proxy.sortKey = -double(entity.Depth());
  });
  std::ranges::sort(m_inView, bySortKey);

  if (kv_ShadowRenderer::INST) kv_ShadowRenderer::INST->Render(renderer, args);
  drawEntities(renderer);
  // A pass of its own, so that no body covers the GUI of another entity.
  walk.forwards(m_inView, [&](kv_CoreEntity& entity, Proxy& proxy) {
    if (!proxy.isCulled) entity.RenderGUI(renderer);
  });
}

// Of too many player characters, those farthest from the player are left out.
void kv_EntityFactory::cullUsers() {
  const auto limit = std::size_t(GameOption::LimitRenderingUser());
  // With no more entities than the limit there can't be too many players, so the count is spared.
  if (m_inView.size() <= limit) return;
  const kv_CoreEntity* player = kv_RunningScene()->Player();
  const kv_Vector3D centre =
      player ? player->CurPos() : kv_Vector3D{m_view.x + m_view.width / 2, m_view.y + m_view.height / 2};
  m_users.clear();
  Walk(*this).forwards(m_inView, [&](kv_CoreEntity& entity, Proxy& proxy) {
    if (entity.EType() != EntityType::USER) return;
    // Squared distances are not negative, so -1 puts the player before all others.
    proxy.sortKey = &entity == player ? -1 : qd_Vector3DHelper::DistSQ2D(entity.CurPos(), centre);
    m_users.push_back(&proxy);
  });
  if (m_users.size() <= limit) return;
  // Moves the nearest to the front without a full sort. With a limit of 2 and keys -1, 100, 400
  // and 900, the last two are culled.
  std::ranges::nth_element(m_users, m_users.begin() + std::ptrdiff_t(limit), bySortKey);
  for (std::size_t place = 0; place < m_users.size(); ++place) m_users[place]->isCulled = place >= limit;
}

void kv_EntityFactory::drawEntities(kv_IRenderer& renderer) {
  const kv_Ref<kv_CoreEntity> target = m_overlapTarget.lock();
  const kv_Ref<kv_CoreEntity> outlined = m_bVisibleMouseOver ? m_mouseOver.lock() : nullptr;
  // If the target is out of view or culled, the buildings that hide it are drawn in their usual
  // place.
  const bool isTargetDrawn = target && IsExist_Viewport(*target);
  Walk(*this).forwards(m_inView, [&](kv_CoreEntity& entity, Proxy& proxy) {
    if (proxy.isCulled || (isTargetDrawn && proxy.overlap == Proxy::OverlapType::Back)) return;
    if (&entity == target.get()) return drawThroughBuildings(renderer, entity);
    if (&entity == outlined.get()) RenderOutline(renderer, entity);
    entity.Render(renderer);
  });
}

// The buildings that would hide the target lie whole below it, and once more above it, half transparent.
void kv_EntityFactory::drawThroughBuildings(kv_IRenderer& renderer, kv_CoreEntity& target) {
  const auto drawBuildings = [&] {
    Walk(*this).forwards(m_overlapped, [&](kv_CoreEntity& building, Proxy& proxy) {
      if (proxy.overlap == Proxy::OverlapType::Back) building.Render(renderer);
    });
  };
  drawBuildings();
  target.Render(renderer);
  const kv_Pushed pushed;
  // Applies only to the second drawing. Over the target the two mix by halves; elsewhere a
  // building covers its own picture and looks unchanged.
  kv_ColorStack::Current().setAlpha(SEE_THROUGH_ALPHA);
  drawBuildings();
}
