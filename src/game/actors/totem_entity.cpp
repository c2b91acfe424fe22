/*
 * Fills a totem from its data row and keeps a pointer to that row for later questions; an unknown
 * id changes nothing else, and such a totem has an empty model path and cannot be targeted.
 */
#include "game/actors/totem_entity.h"

#include "data/data_factory.h"
#include "data/tables/characters/monster_tables.h"

void TotemEntity::SetTotemData(int totemCid) {
  m_info = kv_DataFactory::TotemInfo().Get(totemCid);
  if (!m_info) return;
  m_isColChecking = false;
  setVisible(m_info->m_Is_Visible);
  setVisibleShadow(m_info->m_Resource_Info.m_Display_Shadow);
  tint(m_info->m_Resource_Info.m_ColorMatrix);
  SetDefType(m_info->m_Basic_Battle.m_eBasic_Def_Type);
  Stats().Set(kv_EStatsBasic::BASIC_ELEMENTAL, m_info->m_Basic_Battle.m_eBasic_Elemental_Type);
}

std::string_view TotemEntity::GetResPath() const {
  return m_info ? m_info->m_Resource_Info.m_Resource_BinFile : std::string_view();
}

bool TotemEntity::isTargetable() const { return m_info && m_info->m_Is_Targetable; }
