/*
 * Small steps for building an entity: settle its uid, make it at a place with its model loading,
 * then dress it. An entity whose load is refused is disposed of here, so the caller gets either
 * one that is loading or null.
 */
#pragma once

#include "data/tables/characters/npc_tables.h"
#include "world/entities/fsm_entity.h"
#include "world/entities/uid_range.h"

// What the sources of ActorCreateHelper share.
namespace ActorCreateHelper {

// Zero stands for no uid: orFresh(0, type) draws a new one, while orFresh(57, type) gives back 57.
inline std::uint32_t orFresh(std::uint32_t uid, int entityType) {
  return uid ? uid : kv_UID_RANGE::NewNextEmptyUID(entityType);
}

// Nothing when its model cannot begin to load.
template <class Kind, class... Args>
kv_Ref<Kind> withModel(std::string_view path, const kv_Vector3D& position, Args... args) {
  const kv_Ref<Kind> entity = kv_MakeEntity<Kind>(args...);
  if (!entity) return nullptr;
  entity->ResetPosFromPoint({position.x, position.y});
  if (entity->Load(path)) return entity;
  entity->dispose();
  return nullptr;
}

inline void dress(kv_FsmEntity& npc, const kv_ClassEquipResourceType& clothes) {
  npc.TryToEquipItemAppearance(clothes.m_cidItemAppearance_Weapon);
  npc.TryToEquipItemAppearance(clothes.m_cidItemAppearance_Option1);
  npc.TryToEquipItemAppearance(clothes.m_cidItemAppearance_Option2);
  npc.TryToEquipFile(clothes.m_Resource_BodyEquip);
}

}  // namespace ActorCreateHelper
