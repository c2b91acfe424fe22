/*
 * Fills the effect and sound caches ahead of play. RegistCaching_FromScope() picks the keys by
 * scope and sends them through RegistFromKey() to RegistFromPath(), ignoring the results, so that
 * one key without a row does not keep the rest from loading.
 */
#include "data/enums/screen_types.h"
#include "data/tables/combat/hit_tables.h"
#include "effect/effect_mgr.h"
#include "sound/sound_manager.h"

namespace {

using Table = kv_VcommonEffectTable;

constexpr int METROPOLIS_EFFECTS[] = {Table::TELEPORT_ING, Table::TELEPORT_HIDING};
constexpr int MISSION_EFFECTS[] = {
    Table::HIT_EFFECT,           Table::CRITICAL_HIT_EFFECT, Table::FADE_IN_EFFECT,
    Table::FADE_OUT_EFFECT,      Table::TELEPORT_ING,        Table::TELEPORT_HIDING,
    Table::VEFFECT_RANGE_CIRCLE, Table::VEFFECT_RANGE_BEAM,  Table::VEFFECT_RANGE_CONE_85,
    Table::VEFFECT_RANGE_CONE_45};

// Goes through the pairs of both ranges, their last values included.
void cacheHitSounds(kv_SoundManager& sounds) {
  for (int defence = DefenceType::Leather; defence <= DefenceType::Liquid; ++defence)
    for (int hitting = HittingType::Normal; hitting <= HittingType::Miss; ++hitting)
      sounds.CacheFromKey(kv_VhitSoundEffectTable::INST().Find(defence, hitting));
}

// An element without a row is skipped, and RegistFromKey() turns away a resource key of 0 or less.
void cacheElementalHits(kv_EffectMgr& effects) {
  for (int element = ElementalType::Fire; element <= ElementalType::All; ++element)
    if (const kv_VelementalHitInfoType* row = kv_VelementalHitTable::INST().Get(element))
      for (const kv_VElementalHitData& data : row->m_vecElementalHitData)
        for (const kv_VElementalHitRes& hit : data.m_vecElementalHitRes) effects.RegistFromKey(hit.m_nResourceKey);
}

}  // namespace

bool kv_EffectMgr::RegistFromPath(std::string_view path) {
  // Borrowing is what brings the file into the cache. The loan goes straight back and nothing
  // enters m_live, so this does not count towards MAX_EFFECT. After a failure giveBack() gets an
  // empty loan, as it does from Stop() for programmable effects.
  const kv_EffectCache::Loan loan = m_cache.borrow(path);
  kv_EffectCache::giveBack(loan);
  return bool(loan.instance);
}

bool kv_EffectMgr::RegistFromKey(int key) {
  const kv_EffectMetaType* row = key > 0 ? Table::INST().Find(key) : nullptr;
  return row && RegistFromPath(row->m_Resource);
}

void kv_EffectMgr::RegistCaching_FromScope(int scope) {
  if (scope == UIInstanceScope::METROPOLIS)
    for (const int key : METROPOLIS_EFFECTS) RegistFromKey(key);
  if (scope != UIInstanceScope::MISSION) return;
  for (const int key : MISSION_EFFECTS) RegistFromKey(key);
  if (kv_SoundManager::INST) cacheHitSounds(*kv_SoundManager::INST);
  cacheElementalHits(*this);
}
