/*
 * Draws one portrait and carries it through its fades, shakes and slides. Once the picture has
 * loaded, an update steps the alpha, both shakes and the slide; rendering then adds the offset of
 * shakes and slide to the resting place, which follows from the picture's size and slot. A slide
 * is kept as a distance covered, while its direction and length are worked out from its type when
 * needed. Fades and shakes are started from outside through the public fields, a slide out through
 * startSlideOut().
 */
#include "game/story/portraits/portrait_entity.h"

#include <numbers>

#include "engine/core_engine.h"
#include "game/story/portraits/portrait_effect_type.h"
#include "game/story/portraits/portrait_fade.h"
#include "game/story/portraits/portrait_picture.h"
#include "render/render_stacks.h"
#include "resource/resource_factory.h"
#include "resource/resource_helper.h"
#include "resource/texture.h"

namespace {

enum : int { RIGHT = 1, LEFT };                            // of posType
constexpr double SLOT_CENTRES[] = {0.5, 0.78, 0.22, 0.5};  // parts of the view's width, by posType
constexpr double DARKENED = 0.55;                          // of the brightness, out of focus

std::string pictureOf(const std::string& portrait, PortraitEmotionType emotion) {
  const std::string path = portrait + "_" + std::string(PortraitEmotionType::names().name(emotion)) + ".png";
  return kv_ResourceFiles::CONTENT.exists(path) ? path : portrait + "_Normal.png";
}

// Relies on the order of the enum: each way has three types in a row, one a slot, and the ways
// follow as left, right, up, down. SLIDE_IN_UP_LEFTENTITY is the eighth slide in, so 7 / 3 = 2
// gives {0, -1}, which is up.
kv_Point directionOf(int slideType) {
  using Type = EPortraitEffectType;
  const int first =
      slideType < Type::SLIDE_OUT_LEFT_RIGHTENTITY ? Type::SLIDE_IN_LEFT_RIGHTENTITY : Type::SLIDE_OUT_LEFT_RIGHTENTITY;
  constexpr kv_Point directions[] = {{-1, 0}, {1, 0}, {0, -1}, {0, 1}};
  return directions[(slideType - first) / 3 % 4];
}

// The sine begins at 0, so a shake sets in without a jump. With power 2 and pixelArea 10 it is 10
// points out after an eighth of a second.
double swing(const PortraitShake& shake) {
  return shake.isOn ? shake.pixelArea * std::sin(2 * std::numbers::pi * shake.power * shake.elapsed) : 0;
}

void advance(PortraitShake& shake, double elapsed) {
  if (shake.isOn && (shake.elapsed += elapsed) >= shake.time) shake.isOn = false;
}

}  // namespace

UI_PortraitEntity::UI_PortraitEntity(std::uint32_t id, int cid, int entityType, int alliance, std::string name)
    : UI_ScreenEntity(id, cid, entityType, alliance), m_name(std::move(name)) {}

UI_PortraitEntity::~UI_PortraitEntity() = default;

void UI_PortraitEntity::dispose() {
  m_picture = nullptr;
  UI_ScreenEntity::dispose();
}

void UI_PortraitEntity::SetData(const std::string& portrait, PortraitEmotionType emotion) {
  // An invalid name leaves the picture as it was.
  if (!qd_ResourceHelper::IsValidResource(portrait)) return;
  m_picture = kv_ResourceFactory::Create<kv_Resource_Texture>(pictureOf(portrait, emotion), kv_ResourceType::TEXTURE,
                                                              {.dontDestoryForce = true});
}

bool UI_PortraitEntity::isLoading() const {
  return qd_ResourceHelper::IsValid(m_picture.get()) && !m_picture->IsReady();
}

// --- The frame ---

void UI_PortraitEntity::InUpdate(double elapsed) {
  // Time spent loading must not count, or a fade or slide could be over before there is anything
  // to see.
  if (isLoading()) return;
  if (FadeIn && fadeInPlay) {
    m_alpha = std::min(m_alpha + fadeStep(elapsed, FadeInTime), 1.0);
    if (m_alpha == 1) FadeIn = fadeInPlay = false;
  }
  if (fadeOutPlay) {
    m_alpha = std::max(m_alpha - fadeStep(elapsed, fadeOutTime), 0.0);
    if (m_alpha == 0) fadeOutPlay = false;
  }
  advance(shake, elapsed);
  advance(shakeDown, elapsed);
  slide(elapsed);
}

void UI_PortraitEntity::startSlideOut() {
  if (!slideOutType) return;
  m_isSlidingOut = true;
  // A slide in that still goes on is dropped, and the way out begins at the resting place.
  slideInType = 0;
  m_slid = 0;
}

void UI_PortraitEntity::slide(double elapsed) {
  if (!slideInType && !m_isSlidingOut) return;
  const double speed = m_isSlidingOut ? slideOutSpeed : slideInSpeed;
  const kv_Point direction = directionOf(m_isSlidingOut ? slideOutType : slideInType);
  const double way = m_isSlidingOut ? wayOut(direction) : wayOut({-direction.x, -direction.y});
  m_slid += speed * elapsed;
  // A speed of 0 or less ends the slide at its first update.
  if (speed > 0 && m_slid < way) return;
  m_slid = 0;
  m_isAway = m_isSlidingOut;
  slideInType = 0;
  m_isSlidingOut = false;
}

// From its place until nothing of it is seen.
double UI_PortraitEntity::wayOut(kv_Point direction) const {
  const kv_Rectangle place = home(), view = kv_EngineINST->GetViewPort();
  if (direction.x != 0) return direction.x < 0 ? place.x + place.width : view.width - place.x;
  return direction.y < 0 ? place.y + place.height : view.height - place.y;
}

kv_Rectangle UI_PortraitEntity::home() const {
  const kv_Point size = sizeOfPicture(m_picture.get());
  const double width = kv_EngineINST->GetViewPort().width;
  // In a view 1000 wide, a picture of 200 in the right slot begins at 780 - 100 = 680, or at 800
  // in the corner.
  double x = SLOT_CENTRES[std::clamp(posType, 0, 3)] * width - size.x / 2;
  if (IsPosCorner && posType == RIGHT) x = width - size.x;
  if (IsPosCorner && posType == LEFT) x = 0;
  return {x, m_ground - size.y, size.x, size.y};
}

kv_Point UI_PortraitEntity::offset() const {
  kv_Point offset{swing(shake), swing(shakeDown)};
  if (!slideInType && !m_isSlidingOut) return offset;
  const kv_Point direction = directionOf(m_isSlidingOut ? slideOutType : slideInType);
  // Below 0 until a slide in ends. For that picture at 680, sliding to the left, the way is 320,
  // so it starts 320 points to the right, at 1000, just out of sight.
  const double slid = m_isSlidingOut ? m_slid : m_slid - wayOut({-direction.x, -direction.y});
  return {offset.x + direction.x * slid, offset.y + direction.y * slid};
}

void UI_PortraitEntity::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs*) {
  if (!m_picture || m_isAway) return;
  kv_Rectangle place = home();
  const kv_Point moved = offset();
  place.x += moved.x, place.y += moved.y;
  const double bright = m_isShadow ? 0 : focusOff ? DARKENED : 1;
  const kv_Pushed pushed;
  kv_ColorStack::Current().concatToARGBColor(m_alpha, bright, bright, bright);
  renderPicture(*m_picture, renderer, place, posType == RIGHT);
}
