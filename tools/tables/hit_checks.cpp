/*
 * Looks for ids in the small hit tables that lead nowhere, and for constants that should hold a
 * web address but do not begin like one. checkHits goes through the values of the enumerations,
 * not through rows, and looks each id up in the table it points to. The findings are written
 * straight into the lines, since their keys are names or pairs and not row numbers.
 */
#include <fmt/format.h>

#include "data/constants/constant_table.h"
#include "data/data_factory.h"
#include "data/tables/combat/hit_tables.h"
#include "data/tables/combat/relation_tables.h"
#include "data/text_l10n.h"
#include "tables/checks.h"

// The small tables that the client has beside the data factory's.

void checkHits(Findings& findings) {
  // Every pair of defence and hit is asked for. A sound of 0 means that the pair has none, which
  // is no finding.
  for (int defence = 0; defence < DefenceType::MAX; ++defence)
    for (int hit = 0; hit < HittingType::MAX; ++hit)
      if (const int sound = kv_VhitSoundEffectTable::INST().Find(defence, hit);
          sound != 0 && !kv_DataFactory::SoundList().Get(std::uint32_t(sound)))
        findings.lines.push_back(fmt::format("VhitSoundEffectTable {}, {}: there is no sound {}",
                                             DefenceType::names().name(defence), HittingType::names().name(hit),
                                             sound));
  // An element without a row is passed over; only effects that a row names are looked up.
  for (int element = 0; element < ElementalType::MAX; ++element)
    if (const auto* row = kv_VelementalHitTable::INST().Get(element))
      for (const kv_VElementalHitData& data : row->m_vecElementalHitData)
        for (const kv_VElementalHitRes& result : data.m_vecElementalHitRes)
          if (const int effect = result.m_nResourceKey; effect != 0 && !kv_VcommonEffectTable::INST().Find(effect))
            findings.lines.push_back(fmt::format("VelementalHitTable {}: there is no effect {}",
                                                 ElementalType::names().name(element), effect));
  for (int attack = 0; attack < AttackType::MAX; ++attack)
    if (const int text = kv_SynastryTable::INST().FindSynastryType(attack)->m_nDescriptTID;
        text != 0 && !kv_TextL10N::INST().GetInfo(std::uint32_t(text)))
      findings.lines.push_back(
          fmt::format("SynastryTable {}: there is no text {}", AttackType::names().name(attack), text));
}

void checkWebPages(Findings& findings) {
  for (const auto& [key, url] : kv_ConstantTable::INST().URLInfo())
    if (!url.empty() && !url.starts_with("https://") && !url.starts_with("http://"))
      findings.lines.push_back(fmt::format("ConstantInfo {}: \"{}\" is no web address", key, url));
}
