/*
 * Makes the numbers for hits and reuses their entities. PlayDamage takes a DamageEntity from the
 * pool or creates one, listens for its end, starts it and registers it with the running factory;
 * takeBack undoes this and returns it to the pool. The static functions turn a mask into cells,
 * colour and effect, and DamageEntity calls them from Start. A mask may carry several bits, and
 * the first test that matches decides, so the order of the tests matters.
 */
#include "game/actors/display/damage_entity_mgr.h"

#include <charconv>

#include "data/constants/const_vars.h"
#include "effect/effect_mgr.h"
#include "game/actors/display/damage_entity.h"
#include "model/material.h"
#include "resource/resource_factory.h"
#include "world/actors/actor_entity.h"
#include "world/entities/entity_factory.h"

using Bit = kv_EDamageMask;

kv_DamageEntityMgr::kv_DamageEntityMgr()
    : m_pMaterial(kv_ResourceFactory::Create<kv_Resource_Material>(
          kv_ConstVars::DAMAGE_ENTITY_MGR_MATERIAL, kv_ResourceType::MATERIAL, {.dontDestoryForce = true})) {
  INST = this;
}

kv_DamageEntityMgr::~kv_DamageEntityMgr() = default;

void kv_DamageEntityMgr::dispose() {
  m_pMaterial = nullptr;
  Clear();
  // A newer manager may have taken INST over, and then it must stay set.
  if (INST == this) INST = nullptr;
  kv_IBase::dispose();
}

void kv_DamageEntityMgr::Clear() { m_pool.Clear(true); }

// These are the eight keys that MakeEffect can return; a new one there belongs here too.
void kv_DamageEntityMgr::RegistCaching() {
  for (const int key :
       {kv_ConstVars::DAMAGE_EFFECT_CRITICAL, kv_ConstVars::DAMAGE_EFFECT_MISS, kv_ConstVars::DAMAGE_EFFECT_IMMUNE,
        kv_ConstVars::DAMAGE_EFFECT_CONDITION, kv_ConstVars::DAMAGE_EFFECT_POSITIVE,
        kv_ConstVars::DAMAGE_EFFECT_PERIODIC, kv_ConstVars::DAMAGE_EFFECT_OVERKILL, kv_ConstVars::DAMAGE_EFFECT_DAMAGE})
    kv_EffectMgr::INST->RegistFromKey(key);
}

void kv_DamageEntityMgr::PlayDamage(kv_ActorEntity& target, std::uint32_t mask, int value) {
  kv_EntityFactory* const registry = kv_EntityFactory::Running();
  if (!m_pMaterial || !registry) return;
  const kv_Ref<DamageEntity> number = m_pool.IsEmpty() ? kv_Make<DamageEntity>() : m_pool.Dequeue();
  number->ResetPos(target.CurPos() - kv_Vector3D{0, 1, 0});
  // Added before Start, which can end at once, and removed in takeBack, so that a reused number
  // does not gather listeners.
  number->addEventListener<&kv_DamageEntityMgr::takeBack>(kv_EventType_Damage::END_UI_DAMAGE, this);
  number->Start(mask, value, *m_pMaterial, target);
  if (!registry->Register(number)) number->dispose();
}

void kv_DamageEntityMgr::takeBack(DamageEntity* ended) {
  // Holds the number while the factory lets go of it.
  const kv_Ref number(ended);
  number->removeEventListener<&kv_DamageEntityMgr::takeBack>(kv_EventType_Damage::END_UI_DAMAGE, this);
  if (kv_EntityFactory::GetInRunning(number->ID()) == ended) kv_EntityFactory::Running()->Remove(number->ID());
  number->Clear();
  if (!m_pool.Enqueue(number)) number->dispose();
}

// --- What a mask looks like ---

int kv_DamageEntityMgr::MakeNumber(std::uint32_t mask, std::int64_t value, int mostDigits, std::span<int> cells) {
  // Overkill, immune and miss are a single cell without digits, the last two only when neither
  // critical nor positive is set; those two are prefixes. Critical with 120 gives the critical
  // cell, then BEGIN_NUM + 1, + 2 and + 0, so 4 cells.
  std::size_t count = 0;
  const auto add = [&](int cell) {
    if (count < cells.size()) cells[count++] = cell;
    return int(count);
  };
  if (InvokeMask(mask, Bit::BM_OVERKILL)) return add(kv_ConstVars::DAMAGE_MATERIAL_OVERKILL);
  if (InvokeMask(mask, Bit::BM_CRITICAL)) add(kv_ConstVars::DAMAGE_MATERIAL_CRITICAL);
  else if (InvokeMask(mask, Bit::BM_POSITIVE)) add(kv_ConstVars::DAMAGE_MATERIAL_POSITIVE);
  else if (InvokeMask(mask, Bit::BM_IMMUNE)) return add(kv_ConstVars::DAMAGE_MATERIAL_IMMUNE);
  else if (InvokeMask(mask, Bit::BM_MISS)) return add(kv_ConstVars::DAMAGE_MATERIAL_MISS);

  char text[20];
  const std::string_view digits(text, std::to_chars(text, std::end(text), value).ptr);
  // Keeps the leading digits: 12345 with a limit of 3 shows 123. A negative limit counts as 0.
  for (const char digit : digits.substr(0, std::size_t(std::max(mostDigits, 0)))) {
    const int cell = kv_ConstVars::DAMAGE_MATERIAL_BEGIN_NUM + (digit - '0');
    // A minus sign lies three below '0', so its cell falls under the range and the result is 0,
    // even if a prefix was already written.
    if (cell < kv_ConstVars::DAMAGE_MATERIAL_BEGIN_NUM || cell > kv_ConstVars::DAMAGE_MATERIAL_END_NUM) return 0;
    add(cell);
  }
  return int(count);
}

kv_ColorMatrix kv_DamageEntityMgr::MakeColor(std::uint32_t mask) {
  if (InvokeMask(mask, Bit::BM_OVERKILL)) return {};
  if (InvokeMask(mask, Bit::BM_IMMUNE)) return kv_ColorMatrix::tint(1, 1, 2, 1);
  // Positive comes before critical here, the reverse of MakeNumber: with both bits the critical
  // cell takes the positive colour.
  if (InvokeMask(mask, Bit::BM_POSITIVE)) return kv_ColorMatrix::tint(0.5, 2, 0, 1);
  if (InvokeMask(mask, Bit::BM_CRITICAL)) return kv_ColorMatrix::tint(2, 0.7, 0, 1);
  if (InvokeMask(mask, Bit::BM_DAMAGE_TO_MOB))
    return InvokeMask(mask, Bit::BM_CONDITION) ? kv_ColorMatrix::tint(2, 1, 0, 1) : kv_ColorMatrix();
  if (InvokeMask(mask, Bit::BM_DAMAGE_TO_PC)) return kv_ColorMatrix::tint(2, 0.25, 0, 1);
  return {};
}

int kv_DamageEntityMgr::MakeEffect(std::uint32_t mask) {
  if (InvokeMask(mask, Bit::BM_OVERKILL)) return kv_ConstVars::DAMAGE_EFFECT_OVERKILL;
  if (InvokeMask(mask, Bit::BM_CRITICAL)) return kv_ConstVars::DAMAGE_EFFECT_CRITICAL;
  // With both miss and immune set the miss effect plays, while MakeNumber picks the immune cell.
  if (InvokeMask(mask, Bit::BM_MISS)) return kv_ConstVars::DAMAGE_EFFECT_MISS;
  if (InvokeMask(mask, Bit::BM_IMMUNE)) return kv_ConstVars::DAMAGE_EFFECT_IMMUNE;
  if (InvokeMask(mask, Bit::BM_CONDITION)) return kv_ConstVars::DAMAGE_EFFECT_CONDITION;
  if (InvokeMask(mask, Bit::BM_POSITIVE)) return kv_ConstVars::DAMAGE_EFFECT_POSITIVE;
  if (InvokeMask(mask, Bit::BM_PERIODIC)) return kv_ConstVars::DAMAGE_EFFECT_PERIODIC;
  return kv_ConstVars::DAMAGE_EFFECT_DAMAGE;
}

kv_DamageEntityMgr::Size kv_DamageEntityMgr::MakeNumberSize(const kv_Resource_Material& material,
                                                            std::span<const int> cells, std::span<int> widths) {
  Size total;
  for (std::size_t i = 0; i < std::min(cells.size(), widths.size()); ++i) {
    const kv_MaterialUV* const cell = material.Get(cells[i], false);
    // A missing cell adds 0: widths 20, missing and 18 make 38. The height is that of the tallest
    // cell.
    total.width += widths[i] = cell ? kv_ToInt(cell->width) : 0;
    if (cell) total.height = std::max(total.height, kv_ToInt(cell->height));
  }
  return total;
}
