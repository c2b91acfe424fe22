/*
 * Puts on the passing effects of a battle. Ambient colour and zoom run as tweens whose ids are
 * kept at file level, so a new call can find the one before it. A shake and a jolt keep their
 * state in pooled objects held by their callbacks. The shake writes the local matrices of its two
 * objects from a tween, whereas the jolt changes the matrix and colour stacks while its host is
 * drawn.
 */
#include "world/effect_helper.h"

#include <cmath>
#include <numbers>

#include "base/maths/math_helper.h"
#include "data/constants/const_vars.h"
#include "data/enums/character_types.h"
#include "effect/effect_mgr.h"
#include "engine/core_engine.h"
#include "engine/tween_mgr.h"
#include "render/render_stacks.h"
#include "sound/effect_players.h"
#include "world/bullets/entity_effect_pool.h"
#include "world/entities/core_entity.h"
#include "world/entities/entity_factory.h"

namespace {

int ambientTween = kv_TweenMgr::NONE, scaleTween = kv_TweenMgr::NONE;

// Goes round by a quarter turn at each step of its tween, however long that step is.
class ShakingObject final : public kv_IBase, public kv_Blocks::Pooled {
 public:
  ShakingObject(kv_IRenderableProperty* target, kv_IRenderableProperty* except, bool isX, bool isY, double power)
      : m_target(target), m_except(except), m_isX(isX), m_isY(isY), m_power(power) {}

  void step(double /*elapsedMs*/) {
    const auto target = m_target.lock(), except = m_except.lock();
    if (!target || !except) return;
    // From a start of 30 degrees the steps give 120, 210, 300 and 30 again. On both axes the
    // offset thus jumps between four points of a circle whose radius is the power.
    m_degrees = (m_degrees + 90) % 360;
    // The cosine of 90 degrees comes out as about 6e-17, and this makes it a true 0.
    const auto exact = [](double value) { return std::abs(value) <= 1e-8 ? 0 : value; };
    const double angle = m_degrees * std::numbers::pi / 180;
    const double c = exact(std::cos(angle)) * m_power, s = exact(std::sin(angle)) * m_power;
    // On a single axis the sum swings to both sides: with power 4, the angles 90, 180, 270 and 0
    // give 4, -4, -4 and 4.
    const kv_Point offset = m_isX && m_isY ? kv_Point{c, s} : m_isX ? kv_Point{c + s, 0} : kv_Point{0, c + s};
    target->setLocalMatrix(kv_Matrix3D::translation(offset.x, offset.y));
    // It inherits the target's shift, and the opposite one cancels it.
    except->setLocalMatrix(kv_Matrix3D::translation(-offset.x, -offset.y));
  }

  // Either object may have gone by now, and the other is still put back.
  void finish() const {
    for (const auto& object : {m_target.lock(), m_except.lock()})
      if (object) object->setLocalMatrix({});
  }

 private:
  const kv_Weak<kv_IRenderableProperty> m_target, m_except;
  const bool m_isX, m_isY;
  const double m_power;
  int m_degrees = qd_MathHelper::RandomRangeInt(0, 90);
};

struct Blow {
  double knock = 0;
  int frames = 0, durationMs = 0;
  double brightness = 0;
};
// The durations outlast the last frame that is shown: 175 ms against 150 for frames 0 to 2, and
// 250 against 200 for frames 0 to 3.
constexpr Blow NORMAL_BLOW{3, 2, 175, 0.3}, CRITICAL_BLOW{20, 3, 250, 0.5};

// Swings back half as far with each of its frames.
class Jolt final : public kv_IBase, public kv_Blocks::Pooled {
 public:
  Jolt(const Blow& blow, const kv_Vector3D& direction) : m_blow(blow), m_offset(direction * blow.knock) {}

  void update(double elapsed) {
    m_ms += elapsed * 1000;
    m_inFrame += elapsed * 1000;
    if (m_inFrame < FRAME_MS) return;
    // A long step still makes only one swing: 120 ms leave 20 here, though the frame that apply()
    // works out from m_ms moves on by two.
    m_inFrame = std::fmod(m_inFrame, FRAME_MS);
    // A knock of 3 goes to -1.5, then to 0.75, which is below 1 and becomes 0. One of 20 goes to
    // -10, 5 and -2.5.
    m_offset = m_offset * -0.5;
    if (m_offset.length() < 1) m_offset = {};
  }

  void apply() const {
    const int frame = kv_ToInt(m_ms / FRAME_MS);
    // The limit itself is still shown, so 2 frames means the numbers 0, 1 and 2.
    if (frame > m_blow.frames) return;
    if (frame == 0) kv_ColorStack::Current().concatBrightness(m_blow.brightness);
    kv_MatrixStack::Current().prependTranslation(m_offset.x, -m_offset.y);
  }

 private:
  static constexpr double FRAME_MS = 50;
  const Blow m_blow;
  kv_Vector3D m_offset;
  double m_ms = 0, m_inFrame = 0;
};

// Both limits belong to the middle sound: 0.29 s is short, 0.3 and 0.5 are middle, 0.51 is long.
int shakingSound(double seconds) {
  if (seconds < 0.3) return kv_ConstVars::SHAKING_SND_SHORT;
  return seconds <= 0.5 ? kv_ConstVars::SHAKING_SND_MID : kv_ConstVars::SHAKING_SND_LONG;
}

}  // namespace

namespace qd_EffectHelper {

void TweenAmbientColor(std::uint32_t mask, const kv_ColorMatrix& color, kv_Easing easing, double seconds,
                       std::uint32_t* rollbackMask, kv_ColorMatrix* rollbackColor, kv_Call<> finished) {
  // The old tween goes first, or it would keep writing its own colour over the new one.
  kv_TweenMgr::INST().Kill(ambientTween);
  const kv_ColorMatrix from = kv_EngineINST->AmbientColor(), to = color;  // which may be the rollback colour itself
  if (rollbackMask) *rollbackMask = kv_EngineINST->AmbientColorMask();
  if (rollbackColor) *rollbackColor = from;
  kv_EngineINST->ResetAmbientColor(mask);
  ambientTween = kv_TweenMgr::INST().FromTo<&kv_CoreEngine::setAmbientColor>(kv_EngineINST, seconds, from, to, easing,
                                                                             std::move(finished));
}

void TweenSceneScale(double from, double to, kv_Easing easing, double seconds, kv_Call<> finished, bool isStopOnNew) {
  kv_TweenMgr& tweens = kv_TweenMgr::INST();
  if (isStopOnNew) tweens.Stop(scaleTween);
  // Checked even after a stop, since the listener told of it may have started a zoom of its own. A
  // call that returns here never runs its finished callback.
  if (tweens.IsRunning(scaleTween) || !kv_RunningScene()) return;
  scaleTween = tweens.FromTo<&kv_IRunningScene::setSceneScale>(kv_RunningScene(), seconds, from, to, easing,
                                                               std::move(finished));
}

void PlayOnGroundDepth(kv_CoreEntity& target, int effectKey, int depthType, bool attachNode) {
  if (!kv_EntityEffectPool::INST) return;
  kv_Vector3D position = target.CurPos();
  position.y += depthType == DepthType::back ? 1 : -1;
  const kv_Matrix3D matrix = attachNode ? target.GetEffectOrigin() : kv_Matrix3D();
  kv_EntityEffectPool::INST->Play_OnGround(0, effectKey, position, 0, &matrix, nullptr, target.ID());
}

void PlayShaking(kv_IRenderableProperty* target, kv_IRenderableProperty* except, bool isShakeX, bool isShakeY,
                 double power, double seconds) {
  if (!target || !(isShakeX || isShakeY)) return;
  const auto shake = kv_Make<ShakingObject>(target, except, isShakeX, isShakeY, power);
  kv_TweenMgr::INST().FromTo<&ShakingObject::step>(shake.get(), seconds, 0.0, seconds * 1000, nullptr,
                                                   [shake] { shake->finish(); });  // which keeps it alive
  kv_PlayerSe::Play(shakingSound(seconds));
}

void PlayDamageEffectOne(kv_CoreEntity* host, std::uint32_t attackerId, bool, bool isCritical, bool realTimer) {
  if (!host || !host->IsUsable()) return;
  const kv_CoreEntity* attacker = kv_EntityFactory::GetInRunning(attackerId);
  // An attacker who is not in the running scene leaves a blow of zeros, without knock, brightness
  // or duration.
  const Blow blow = !attacker ? Blow() : isCritical ? CRITICAL_BLOW : NORMAL_BLOW;
  const auto jolt = kv_Make<Jolt>(blow, attacker ? (host->CurPos() - attacker->CurPos()).normalized() : kv_Vector3D());
  // Back effects run in BeginRender(), after the host's matrix and colour are pushed and before it
  // is drawn. That is how apply() moves and brightens the host itself, until EndRender() pops
  // both.
  kv_EffectMgr::INST->PlayProgramable(
      host, DepthType::back, realTimer, [jolt](double elapsed) { jolt->update(elapsed); },
      [jolt](kv_IRenderer&, kv_EffectArgs&) { jolt->apply(); }, blow.durationMs);
}

}  // namespace qd_EffectHelper
