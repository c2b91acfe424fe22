/*
 * Gives the player's entity its stats and then its full or simple model.
 */
#include "game/scenes/entities/local_player.h"

#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "world/entities/entity_helper.h"

bool loadLocalPlayer(kv_ActorEntity& player, PlayerModel model) {
  const kv_UserStatusModel& user = kv_UserDB::UserStatusModel();
  user.CopyStatusTo(player.Stats());
  if (const auto* row =
          qd_EntityHelper::FindClassResourceInfo(kv_DataFactory::Class().Get(user.ClassCID()), user.Gender())) {
    const kv_ModelResourceType& files = row->m_ModelResource;
    if (player.Load(model == PlayerModel::Full ? files.m_Resource_BinFile : files.m_Simple_BinFile)) return true;
  }
  // A missing class row and a failed load both end here, so after false the entity is disposed of.
  player.dispose();
  return false;
}
