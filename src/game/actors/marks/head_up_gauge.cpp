/*
 * Draws the marks over an actor's head from a few stored values and the time that has passed since
 * each was set. Render compares the hit points with those of the last drawing, and a difference
 * restarts the clock that the bar's trail and fading are reckoned from. Number, casting and bar
 * share one place above the head, but only the bar fades. The revive mark is drawn by a call of
 * its own and also answers taps.
 */
#include "game/actors/marks/head_up_gauge.h"

#include <algorithm>
#include <numbers>

#include "base/time/time_helper.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_types.h"
#include "data/tables/combat/skill_presentation_tables.h"
#include "game/actors/display/damage_entity_mgr.h"
#include "game/actors/players/player.h"
#include "model/material.h"
#include "objects/result.h"
#include "render/render_stacks.h"
#include "resource/icon_factory.h"
#include "rules/skills/skill_checks.h"
#include "world/actors/actor_entity.h"
#include "world/entities/stats.h"

namespace {

constexpr std::uint32_t FRAME = 0xFF30263A, FRIEND = 0xFF7FD858, FOE = 0xFFEE5F55, TRAIL = 0xFFFFE9B0,
                        WARNING = 0xFFFF4030, OFFERED = 0xFFF6BF4F, AT_WORK = 0xFF6CC4FF, CASTING = 0xFFFFC94D;
constexpr int HEAD_GAP = 6, BAR_HEIGHT = 6, NARROWEST = 52, WIDEST = 120, RIM = 2, MARK_SIDE = 44, LIFT = 6;
constexpr double TRAIL_WAIT = 0.25, TRAIL_TIME = 0.3, RESULT_TIME = 1;  // seconds
constexpr double NUMBER_SCALE = 0.55;

// Ticks are milliseconds.
double secondsSince(std::int64_t tick) { return double(qd_TimeHelper::GetTickCount() - tick) / 1000; }

// From 0 to 1 and back.
double pulse(double period) {
  // With a period of 2 it is 0 at the start, 1 after one second and 0 again after two. All pulses
  // of one period run in step, as they count from tick 0. A period of 0 or less gives a steady 1.
  return period > 0 ? 0.5 - 0.5 * std::cos(2 * std::numbers::pi * secondsSince(0) / period) : 1;
}

double shareOf(const kv_ActorEntity& actor) {
  const double hp = actor.Stats().Get(kv_EStatsBasic::HP), most = actor.Stats().Get(kv_EStatsBasic::MAXHP);
  // 150 of 200 gives 0.75. Without hit points or a positive maximum it is 0, which also avoids the
  // division.
  return hp > 0 && most > 0 ? std::min(hp / most, 1.0) : 0;
}

// With its corners cut off.
void drawFrame(kv_IRenderer& renderer, int x, int y, int width, int height, std::uint32_t argb) {
  // The two outer columns are a pixel shorter at each end than the middle. The rim lies outside
  // the given size: 52 by 6 covers 56 by 10.
  renderer.FillRect(x - RIM, y - RIM + 1, 1, height + 2 * RIM - 2, argb, true);
  renderer.FillRect(x - RIM + 1, y - RIM, width + 2 * RIM - 2, height + 2 * RIM, argb, true);
  renderer.FillRect(x + width + RIM - 1, y - RIM + 1, 1, height + 2 * RIM - 2, argb, true);
}

kv_Point placeOver(const kv_ActorEntity& actor) {
  const double top = actor.GetLocalPosFromUV(0, 1).value_or(kv_Vector3D()).y * actor.LocalScale().y;
  // Smaller y is higher on the screen, so the gap is subtracted.
  return {actor.ScreenPosition().x, actor.ScreenPosition().y + actor.CurPos().z + top - HEAD_GAP};
}

void moveOver(const kv_ActorEntity& actor) {
  const kv_Point place = placeOver(actor);
  kv_MatrixStack::Current().prependTranslation(place.x, place.y);
  kv_ColorStack::Current().concatAlpha(actor.LocalAlpha());
}

}  // namespace

void HeadUpGauge_DataRenderer::AttachTarget(kv_ActorEntity& actor) {
  // Attaching again while attached changes nothing, so a running trail goes on.
  if (std::exchange(m_isAttached, true)) return;
  m_share = m_trailFrom = shareOf(actor);
  m_changeTick.reset();
}

void HeadUpGauge_DataRenderer::Render(kv_IRenderer& renderer, const kv_IRenderableArgs*, kv_ActorEntity& actor) {
  if (!actor.VisibleEffect()) return;  // its outline is being drawn
  // This must come before barAlpha, which reads the tick that a change sets.
  if (m_isAttached) watch(actor);
  const double alpha = barAlpha();
  if (alpha <= 0 && m_number <= 0 && m_castingSeconds <= 0) return;

  const kv_Pushed pushed;
  moveOver(actor);
  if (m_number > 0) drawNumber(renderer);
  if (m_castingSeconds > 0) drawCasting(renderer);
  // Multiplied in only after number and casting are drawn, so that these keep their full strength.
  kv_ColorStack::Current().concatAlpha(alpha);
  if (alpha > 0) drawBar(renderer, actor);
}

// --- The bar ---

void HeadUpGauge_DataRenderer::watch(const kv_ActorEntity& actor) {
  const double share = shareOf(actor);
  if (share == m_share) return;
  // The old trail must be read before share and tick change, since trail() uses both. A second
  // blow to 0.4, while the trail stands at 0.8, goes on from 0.8. After a heal above the trail
  // both ends are equal and none shows.
  m_trailFrom = std::max(trail(), share);
  m_share = share;
  m_changeTick = qd_TimeHelper::GetTickCount();
}

double HeadUpGauge_DataRenderer::trail() const {
  if (!m_changeTick) return m_share;
  // From 1 to 0.5, the trail stands at 1 for 0.25 seconds, at 0.75 after 0.4 and at 0.5 from 0.55
  // on.
  return std::lerp(m_trailFrom, m_share, std::clamp((secondsSince(*m_changeTick) - TRAIL_WAIT) / TRAIL_TIME, 0.0, 1.0));
}

bool HeadUpGauge_DataRenderer::isLow() const {
  // 0 does not count as low, or the bar of an actor without hit points would never fade.
  return m_share > 0 && m_share <= kv_ConstVars::HEADUPGAUGE_RATE_WARNING;
}

// An empty bar only stays for its trail.
double HeadUpGauge_DataRenderer::barAlpha() const {
  if (!m_isAttached || m_hasFallen) return 0;
  if (isLow()) return 1;
  if (!m_changeTick) return 0;
  const double fading =
      secondsSince(*m_changeTick) - (m_share > 0 ? kv_ConstVars::HEADUPGAUGE_TIME_SHOWING : TRAIL_WAIT);
  // Up to here the value is negative while the bar still has time to stay.
  if (fading <= 0) return 1;
  return fading < kv_ConstVars::HEADUPGAUGE_TIME_FADEOUT ? 1 - fading / kv_ConstVars::HEADUPGAUGE_TIME_FADEOUT : 0;
}

void HeadUpGauge_DataRenderer::drawBar(kv_IRenderer& renderer, const kv_ActorEntity& actor) const {
  const kv_Rectangle* const body = actor.PickAABB();
  // A body 100 wide gives 80, one 200 wide is held at 120, and without a box it is 52.
  const int width = std::clamp(body ? kv_ToInt(body->width * 0.8) : 0, NARROWEST, WIDEST);
  const int left = -width / 2, top = -BAR_HEIGHT;
  // Rounded up, so that the smallest share left still fills one pixel.
  const auto length = [width](double share) { return kv_ToInt(std::ceil(width * share)); };
  const bool isFriend = actor.Alliance() == AllianceType::PC || actor.Alliance() == AllianceType::Blue;

  drawFrame(renderer, left, top, width, BAR_HEIGHT, FRAME);
  if (isLow()) {
    const kv_Pushed pushed;
    kv_ColorStack::Current().concatAlpha(
        pulse(std::lerp(kv_ConstVars::HEADUPGAUGE_TIME_WARNING_MIN, kv_ConstVars::HEADUPGAUGE_TIME_WARNING_MAX,
                        m_share / kv_ConstVars::HEADUPGAUGE_RATE_WARNING)));
    drawFrame(renderer, left, top, width, BAR_HEIGHT, WARNING);
    // The inside is covered again, so that the warning shows mainly on the rim.
    renderer.FillRect(left, top, width, BAR_HEIGHT, FRAME, true);
  }
  const int filled = length(m_share);
  // The trail is never below the share, so this width is not negative: shares of 0.5 and 0.75 on a
  // width of 80 give 40 filled and 20 of trail.
  renderer.FillRect(left + filled, top, length(trail()) - filled, BAR_HEIGHT, TRAIL, true);
  renderer.FillRect(left, top, filled, BAR_HEIGHT, isFriend ? FRIEND : FOE, true);
}

// --- The casting, above the bar ---

void HeadUpGauge_DataRenderer::ShowCasting(double seconds) {
  m_castingSeconds = seconds;
  m_castingTick = qd_TimeHelper::GetTickCount();
}

void HeadUpGauge_DataRenderer::drawCasting(kv_IRenderer& renderer) const {
  constexpr int HEIGHT = 4, TOP = -2 * BAR_HEIGHT - 2 * RIM - HEIGHT;
  // Render calls this only for more than 0 seconds, so the division holds. When the time is over
  // the bar stays full until ShowCasting(0).
  const double share = std::clamp(secondsSince(m_castingTick) / m_castingSeconds, 0.0, 1.0);
  drawFrame(renderer, -NARROWEST / 2, TOP, NARROWEST, HEIGHT, FRAME);
  renderer.FillRect(-NARROWEST / 2, TOP, kv_ToInt(NARROWEST * share), HEIGHT, CASTING, true);
}

// --- The player number, left of the bar ---

void HeadUpGauge_DataRenderer::drawNumber(kv_IRenderer& renderer) const {
  const kv_Resource_Material* const digits = kv_DamageEntityMgr::INST ? kv_DamageEntityMgr::INST->material() : nullptr;
  // Only the last digit is shown: 12 appears as 2.
  const int index = kv_ConstVars::DAMAGE_MATERIAL_BEGIN_NUM + m_number % 10;
  if (const kv_MaterialUV* const cell = digits ? digits->Get(index, false) : nullptr)
    digits->RenderUtil(renderer, index, -NARROWEST / 2 - 2 * RIM - kv_ToInt(cell->width * NUMBER_SCALE),
                       -BAR_HEIGHT / 2 - kv_ToInt(cell->height * NUMBER_SCALE / 2), NUMBER_SCALE, NUMBER_SCALE);
}

// --- The revive mark ---

void HeadUpGauge_DataRenderer::ResurrectSkill(int reviveState) {
  // Without a mark the state is dropped. The new tick starts the second in which a result is
  // shown.
  if (m_mark) m_mark->state = reviveState, m_mark->stateTick = qd_TimeHelper::GetTickCount();
}

void HeadUpGauge_DataRenderer::RenderMark(kv_IRenderer& renderer, kv_ActorEntity& actor) const {
  if (!m_mark) return;
  const kv_Pushed pushed;
  moveOver(actor);
  drawMark(renderer);
}

// It bobs while it is on offer, and again a moment after a failure. A success fades.
void HeadUpGauge_DataRenderer::drawMark(kv_IRenderer& renderer) const {
  // Runs from 0 to 1 within RESULT_TIME and stays at 1. Half a second after a success the mark is
  // 15 higher and half faded.
  const double result = std::min(secondsSince(m_mark->stateTick) / RESULT_TIME, 1.0);
  const kv_Pushed pushed;
  std::uint32_t rim = OFFERED;
  double lift = 0;
  if (m_mark->state == ReviveState::BEING_REVIVED) {
    rim = AT_WORK;
    kv_ColorStack::Current().concatAlpha(0.6 + 0.4 * pulse(0.4));
  } else if (m_mark->state == ReviveState::REVIVED) {
    rim = FRIEND, lift = 30 * result;
    kv_ColorStack::Current().concatAlpha(1 - result);
  } else if (m_mark->state == ReviveState::FAILED && result < 1) {
    rim = FOE;
  } else {
    lift = LIFT * pulse(1);
  }
  kv_MatrixStack::Current().prependTranslation(-MARK_SIDE / 2.0, -lift);  // where the head was before the fall
  drawFrame(renderer, 0, 0, MARK_SIDE, MARK_SIDE, FRAME);
  renderer.FillRect(0, 0, MARK_SIDE, MARK_SIDE, rim, true);
  if (const auto* row = kv_DataFactory::VskillInfo().Get(m_mark->skillCid))
    kv_IconFactory::RenderIcon(renderer, IconType::SKILL, row->m_nSkill_Icon, MARK_SIDE, MARK_SIDE);
}

bool HeadUpGauge_DataRenderer::isOffered() const {
  // A failed mark counts as offered, so it can be tapped again at once.
  return m_mark && m_mark->state != ReviveState::BEING_REVIVED && m_mark->state != ReviveState::REVIVED;
}

bool HeadUpGauge_DataRenderer::isReviveMarkAt(kv_Point point, const kv_ActorEntity& fallen) const {
  const kv_Point place = placeOver(fallen);
  // The area reaches 22 to each side and LIFT above the resting place, so a bobbing mark is
  // covered at its highest point too.
  return isOffered() && std::abs(point.x - place.x) <= MARK_SIDE / 2.0 && point.y >= place.y - LIFT &&
         point.y <= place.y + MARK_SIDE;
}

bool HeadUpGauge_DataRenderer::tapReviveMark(kv_ActorEntity& fallen, IPlayer& player, const kv_Call<>& cast) const {
  if (!isOffered()) return false;
  const int refusal = qd_SkillHelper::CheckSkillRevive(player.asActor(), fallen, m_mark->skillCid);
  if (refusal == kv_BattleRefusal::NONE) return cast(), true;
  // Distance is the one refusal that walking can mend; for the others the cast is dropped.
  return refusal == kv_BattleRefusal::OUT_OF_RANGE && player.Reserve_ChaseAction(fallen.ID(), cast) == kv_S_OK;
}
