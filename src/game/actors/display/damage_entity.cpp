/*
 * Shows one damage number as a row of material cells near a target while an effect runs on it.
 * Start turns mask and value into cells, picks an anchor and plays the effect; BeginRender draws
 * the row on that anchor; End hides it and reports END_UI_DAMAGE. The entity can be started again,
 * so m_ends tells callbacks of earlier runs from those of the current one.
 */
#include "game/actors/display/damage_entity.h"

#include "base/maths/math_helper.h"
#include "base/time/time_helper.h"
#include "data/constants/const_vars.h"
#include "data/enums/character_types.h"
#include "effect/effect_mgr.h"
#include "game/actors/display/damage_entity_mgr.h"
#include "model/material.h"
#include "render/render_stacks.h"
#include "resource/resource_helper.h"
#include "world/actors/actor_entity.h"
#include "world/entities/uid_range.h"

DamageEntity::DamageEntity()
    : kv_CoreEntity(kv_UID_RANGE::NewNextEmptyUID(EntityType::EFFECT), 0, EntityType::EFFECT, AllianceType::None) {
  setVisible(false);
}

DamageEntity::~DamageEntity() = default;

void DamageEntity::dispose() {
  Clear();
  kv_CoreEntity::dispose();
}

void DamageEntity::Clear() {
  m_pMaterial = nullptr;
  m_numLength = 0;
  m_startPt = m_offsetPt = {};
}

void DamageEntity::Start(std::uint32_t mask, int value, kv_Resource_Material& material, kv_ActorEntity& target) {
  if (IsGone()) return;
  if (!qd_ResourceHelper::IsValid(&material)) return End();
  m_pMaterial = &material;
  m_shown = {target.ID(), mask, value, qd_TimeHelper::GetTickCount()};
  setVisible(true);
  // Widened before abs, because the lowest int has no positive counterpart: -2147483648 becomes
  // ten digits, which with a prefix fill all 11 cells.
  m_numLength = std::size_t(kv_DamageEntityMgr::MakeNumber(mask, std::abs(std::int64_t(value)),
                                                           kv_ConstVars::DAMAGE_ENTITY_NUM_LENGTH, m_vecNumber));
  if (m_numLength == 0) return End();
  const auto size =
      kv_DamageEntityMgr::MakeNumberSize(material, std::span(m_vecNumber).first(m_numLength), m_vecNumSize);

  const kv_Rectangle* const box = target.ViewAABB();
  setDepthPriority(box ? -kv_ToInt(box->height) : 0);
  const kv_Vector3D origin = target.GetEffectOrigin().transformVector({});
  const double spread = kv_ConstVars::DAMAGE_ENTITY_RADIUS_SPREAD;
  // The random shift makes it unlikely that numbers of one target lie exactly on each other.
  m_startPt = {origin.x + qd_MathHelper::RandomRangeNumber(-spread, spread),
               origin.y + qd_MathHelper::RandomRangeNumber(-spread, spread)};
  // Centres the row and puts its lower edge on the anchor: 60 by 20 gives (-30, -20).
  m_offsetPt = {-size.width / 2.0, -double(size.height)};

  // A refused effect calls back too, perhaps when this number shows something else already.
  const kv_Call<> leaving{this, [this, ends = m_ends] {
                            // End raises m_ends, so a second call finds, say, 4 against 5 and does
                            // nothing.
                            if (ends == m_ends) End();
                          }};
  const kv_ColorMatrix color = kv_DamageEntityMgr::MakeColor(mask);
  if (kv_EffectMgr::INST->PlayFromKey(this, kv_DamageEntityMgr::MakeEffect(mask), DepthType::back,
                                      {.color = &color, .leaving = leaving}) == kv_EffectMgr::REFUSED)
    leaving();
}

void DamageEntity::End() {
  ++m_ends;
  setVisible(false);
  dispatchEventWith(kv_EventType_Damage::END_UI_DAMAGE, this);
}

bool DamageEntity::BeginRender(kv_IRenderer& renderer, const kv_IRenderableArgs*) {
  // Nothing is pushed when this returns false; after true both stacks are still pushed.
  if (!Visible() || !m_pMaterial) return false;
  kv_MatrixStack::Push();
  kv_ColorStack::Push();
  kv_MatrixStack::Current().prependTranslation(ScreenPosition().x, ScreenPosition().y);
  kv_MatrixStack::Current().prepend(LocalMatrix());
  kv_MatrixStack::Current().prependTranslation(0, CurPos().z);
  kv_MatrixStack::Current().prependScale((1 + PerspectiveScale().x) * LocalScale().x,
                                         (1 + PerspectiveScale().y) * LocalScale().y);
  kv_MatrixStack::Current().prependTranslation(m_startPt.x, m_startPt.y);
  // Drawn before the offset, so the effects sit on the anchor and not on the row's corner.
  renderEffects(renderer, DepthType::back);

  kv_MatrixStack::Current().prependTranslation(m_offsetPt.x, m_offsetPt.y);
  int left = 0;
  // With widths 20 and 18 and a gap of -2, the first three cells start at 0, 18 and 34.
  for (std::size_t i = 0; i < m_numLength; ++i) {
    m_pMaterial->RenderUtil(renderer, m_vecNumber[i], left, 0);
    left += m_vecNumSize[i] + kv_ConstVars::DAMAGE_ENTITY_SIZE_GAB;
  }
  return true;
}
