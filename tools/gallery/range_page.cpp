/*
 * Runs a practice fight between a hero and three wolves. A left click is turned into a walk or an
 * attack, and m_fromAfar holds the deed for targets out of reach. A blow or a leap reports its
 * damage at once under the key of its own action; a shot instead hangs an event on the throw, and
 * that event starts a second action with a new key, launches the bullets and closes the action.
 * Update() keeps the camera on the hero and refills beaten wolves.
 */
#include "gallery/range_page.h"

#include "base/math_helper.h"
#include "effect/effect_mgr.h"
#include "engine/core_engine.h"
#include "sound/sound_manager.h"
#include "world/action_events/battle_event_helper.h"
#include "world/bullets/entity_effect_pool.h"
#include "world/entities/entity_helper.h"
#include "world/maps/world_bg_sound.h"
#include "world/states/core_fsm_mgr.h"

namespace {

constexpr kv_Vector3D START{1400, 400}, DENS[] = {{1160, 330}, {1500, 400}, {1620, 560}};
constexpr double REACH = 120;
constexpr int DAMAGE = 30, HAILSTONES = 5;

// The keys run on from 9002 to 9008 for DUST. open() registers everything from ARROW to DUST, so a
// new effect belongs between those two and the numbers must stay without gaps.
enum Effect { ARROW = 9002, FIREBALL, SHADOW, BLAST, HEAL, BOULDER, DUST };
constexpr double ICY = 0.95;  // the hue that turns fire blue

constexpr std::uint32_t SLASH = kv_FsmType::MakeAnimationType(kv_FsmType::ATTACK, 0);
constexpr std::uint32_t THROW = kv_FsmType::MakeAnimationType(kv_FsmType::SKILL_LAUNCH, 0);
constexpr std::uint32_t JUMP = kv_FsmType::MakeAnimationType(kv_FsmType::SKILL_LAUNCH, 1);

}  // namespace

// Defined here because the header only forward-declares the sound manager, whose full type is
// included above.
RangePage::RangePage() = default;
RangePage::~RangePage() = default;

void RangePage::dispose() {
  ScenePage::dispose();
  // Null when the page was never opened.
  if (m_sounds) m_sounds->dispose();
}

void RangePage::open() {
  // The figures need a world to stand in, so nothing is made when this fails. The page may be
  // opened repeatedly: the figures are made anew, while the sound manager is kept.
  if (!openSector("wolf_wood")) throw std::runtime_error("the wood cannot be opened");
  if (!m_sounds) m_sounds = kv_Make<kv_SoundManager>(kv_PlaceInView);
  for (int key = ARROW; key <= DUST; ++key) kv_EffectMgr::INST->RegistFromKey(key);

  m_wolves.clear();
  for (const kv_Vector3D& den : DENS)
    m_wolves.emplace_back(stand(kv_MakeEntity<Fighter>(EntityType::MONSTER), den))->Load("media/model/wolf.bin");
  m_hero = stand(kv_MakeEntity<Fighter>(EntityType::USER), START);
  dressAsHero(*m_hero);
}

kv_Ref<Fighter> RangePage::stand(kv_Ref<Fighter> fighter, const kv_Vector3D& place) const {
  fighter->ResetPos(place);
  // Wolves look towards the hero's starting place.
  fighter->setDIR(qd_EntityHelper::ConvDirDef_FromTo(place, START));
  EntityFactory()->Register(fighter, true);
  return fighter;
}

// --- Playing ---

void RangePage::key(int code) {
  if (code == 'L') m_fromAfar = LEAP;
  // Relies on the order of Deed: '1' gives MISSILE, '5' gives MISSILE + 4, which is BLIZZARD.
  if (code >= '1' && code <= '5') m_fromAfar = Deed(MISSILE + code - '1');
}

int RangePage::OnMouseEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice& device) {
  // The base class handles hovering. Its own walk on a click does not happen, since it moves the
  // hero set by addHero(), which this page does not use.
  const int answer = ScenePage::OnMouseEventProc(mouse, touch, device);
  if (!mouse.IsKeyDownOnce(kv_MouseType::LBUTTON) || !m_hero) return answer;
  if (m_hero->GetCurAnimationType() == JUMP) return answer;  // he would stay in the air
  const kv_Point pointer = ConvertMousePos(mouse.CurPos());
  auto* wolf = dynamic_cast<Fighter*>(qd_EntityHelper::PickingSimple(pointer));
  // Null means that no Fighter was hit. A click on the hero himself also counts as a click on the
  // ground.
  if (!wolf || wolf == m_hero.get()) sendWalking(*m_hero, World()->ConvScreenToLogic(pointer));
  else attack(*wolf, qd_EntityHelper::Dist_WithEntity(*m_hero, *wolf) <= REACH ? BLOW : m_fromAfar);
  return answer;
}

void RangePage::Update(double elapsed) {
  if (!m_hero) return;
  // The base class follows only its own hero, so the camera is set here: before the update, for
  // what that looks up around the camera, and after it, because the hero may have moved.
  World()->OnMoveToCenter(m_hero->OrgPos());
  ScenePage::Update(elapsed);
  World()->OnMoveToCenter(m_hero->OrgPos());
  for (const auto& wolf : m_wolves) {
    if (wolf->shownHp() > 0) continue;
    wolf->refill();
    kv_EffectMgr::INST->PlayFromKey(wolf.get(), HEAL, DepthType::front);
  }
  m_sounds->Update(elapsed);
}

// --- Deeds ---

// No animation of the hero has missiles. So a shot is an action of its own, which the blow of his throw sets off.
void RangePage::attack(Fighter& wolf, Deed deed) {
  const int key = m_hero->newKey();
  m_hero->act(deed == BLOW ? SLASH : deed == LEAP ? JUMP : THROW, wolf.ID(), key);
  if (deed == BLOW || deed == LEAP) return wolf.takeDamage(m_hero->ID(), key, DAMAGE);
  // The event is bound to the key of the throw, while the shot takes its own key only when the
  // event runs. The deed is copied into the callback, but the wolf is held by reference and is
  // also named as the callback's owner.
  kv_BattleEventHelper::AddEvent(m_hero.get(), 0, key, wolf.ID(), kv_ActionPriority::DISPLAY, true,
                                 {&wolf, [=, this, &wolf] {
                                    shoot(wolf, deed, m_hero->newKey());
                                    return kv_ActionEventReturn::PROGRESSED;
                                  }});
}

void RangePage::shoot(Fighter& wolf, Deed deed, int actionKey) const {
  // Time passes between the throw and this call, so the hero may have left meanwhile.
  if (m_hero->IsGone()) return;
  // Splits one hit among the bullets: a blizzard invokes five events of 0.2 each, any other shot a
  // single one of 1. The damage is registered before them under the same key, and the action is
  // ended even when the launch fails.
  const int shares = deed == BLIZZARD ? HAILSTONES : 1;
  wolf.takeDamage(m_hero->ID(), actionKey, DAMAGE);
  if (launch(wolf, deed, actionKey))
    for (int i = 0; i < shares; ++i)
      kv_BattleEventHelper::DoInvoke(m_hero.get(), actionKey, 1.0 / shares, kv_ActionPriority::DISPLAY, 0, true);
  kv_BattleEventHelper::EndAction(m_hero.get(), actionKey);
}

bool RangePage::launch(Fighter& wolf, Deed deed, int actionKey) const {
  kv_EntityEffectPool& pool = *kv_EntityEffectPool::INST;
  kv_MissileLaunch shot{.ld_offsetX = -30, .init_veloc = 3, .eff_shadow = SHADOW, .actionKey = actionKey};
  // Both ends are shifted alike, so these two fly level with the ground.
  if (deed == MISSILE || deed == GUIDED_MISSILE) shot.sourceOffset = shot.targetOffset = {0, 0, -44};
  switch (deed) {
    case MISSILE:
      shot.eff_ing = ARROW, shot.init_veloc = 5;
      return pool.Fire_Missile(*m_hero, wolf.CurPos(), shot);
    case GUIDED_MISSILE:
      shot.eff_ing = FIREBALL, shot.eff_end = BLAST, shot.init_veloc = 1.5, shot.force = 5;
      return pool.Fire_GuidedMissile(*m_hero, wolf, shot);
    case SHELL:
      shot.eff_ing = BOULDER, shot.eff_end = DUST;
      return pool.Fire_Howitzer(*m_hero, wolf.CurPos(), qd_MathHelper::ConvDeg2Rad(62), shot);
    case GROUND_MISSILE:
      shot.eff_ing = DUST;
      return pool.Fire_GroundMissile(*m_hero, wolf.CurPos(), 8, 40, shot);
    // Only BLIZZARD gets here, because attack() settles BLOW and LEAP without a shot. HAILSTONES
    // must be the count that shoot() divides by, so that each stone has its share.
    default:
      shot.eff_ing = FIREBALL, shot.eff_end = BLAST, shot.ing_hue = shot.end_hue = ICY;
      shot.eff_shadow = 0;  // in a steep flight it would not lie on the ground
      return pool.Fire_Blizzard(*m_hero,
                                {.targetOrigin = wolf.CurPos(),
                                 .targetAreaRadius = 40,
                                 .airToTargetAngleH = qd_MathHelper::ConvDeg2Rad(60),
                                 .howFarFromTarget = 240,
                                 .howManySource = HAILSTONES,
                                 .nextStepDelayMs = 160},
                                shot);
  }
}
