/*
 * Gives an actor the stats and the class model of the player, as the user status has them. One
 * function prepares an actor and disposes of it on failure; the other reloads the actor already in
 * the scene, and leaves it untouched when a row is missing.
 */
#include "game/actors/entities/local_player.h"

#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "engine/core_engine.h"
#include "world/entities/entity_helper.h"

bool loadLocalPlayer(kv_ActorEntity& player, PlayerModel model) {
  const kv_UserStatusModel& user = kv_UserDB::UserStatusModel();
  user.CopyStatusTo(player.Stats());
  if (const auto* row =
          qd_EntityHelper::FindClassResourceInfo(kv_DataFactory::Class().Get(user.ClassCID()), user.Gender())) {
    const kv_ModelResourceType& files = row->m_ModelResource;
    if (player.Load(model == PlayerModel::Full ? files.m_Resource_BinFile : files.m_Simple_BinFile)) return true;
  }
  // Reached when the class has no look and also when the load is refused, so after false the actor
  // must not be used.
  player.dispose();
  return false;
}

void dressLocalPlayer() {
  const kv_UserStatusModel& user = kv_UserDB::UserStatusModel();
  const kv_IRunningScene* const scene = kv_RunningScene();
  auto* const player = scene ? dynamic_cast<kv_ActorEntity*>(scene->Player()) : nullptr;
  const kv_ClassInfoType* const row = kv_DataFactory::Class().Get(user.ClassCID());
  const auto* const look = qd_EntityHelper::FindClassResourceInfo(row, user.Gender());
  if (!player || !look) return;
  user.CopyStatusTo(player->Stats());
  // Comes after the checks, so the player is not stripped of the old model when there is no row
  // for a new one.
  player->dispose_resource();
  player->Load(look->m_ModelResource.m_Simple_BinFile);
  player->SetDefType(row->m_Class_Battle.m_eClass_Def_Type);
}
