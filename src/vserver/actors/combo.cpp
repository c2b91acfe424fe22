/*
 * Counts hits up to a limit, starting again at 1 after too long a gap, and turns the count into a
 * damage percentage.
 */
#include "vserver/actors/combo.h"

#include "data/data_factory.h"
#include "data/tables/combat/skill_tables.h"
#include "vserver/actors/tuning.h"

void vs_Combo::addHit(std::int64_t now) {
  if (now - m_lastHit >= vs_Tuning::COMBO_GAP_MS) m_count = 0;
  if (m_count < m_limit) ++m_count;
  m_lastHit = now;
}

int vs_Combo::damagePercent() const {
  const kv_AttackComboDamageRateInfoType* highest = nullptr;
  // The rows may come in any order: with keys 10 and 20, a count of 15 takes the row of 10.
  for (const auto& row : kv_DataFactory::AttackComboDamageRate())
    if (row.m_cidKey <= m_count && (!highest || row.m_cidKey > highest->m_cidKey)) highest = &row;
  return highest ? highest->m_nCombo_Damage : 100;
}
