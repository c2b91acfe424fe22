#pragma once

#include "player/status_model.h"
#include "player/user_db.h"
#include "world/actors/actor_entity.h"

enum class PlayerModel { Full, Simple };  // the light one is for towns

// Gives the actor the player's stats and begins to load its class's model. False, and disposed, when there is none.
bool loadLocalPlayer(kv_ActorEntity& player, PlayerModel model);

// Gives the player who stands in the running scene, if any, the look of their present class.
void dressLocalPlayer();

// The person at the device as an actor of that kind, as the player's data has it now. It is nowhere yet.
template <class Actor>
kv_Ref<Actor> makeLocalPlayer(PlayerModel model) {
  const kv_UserStatusModel& user = kv_UserDB::UserStatusModel();
  const kv_Ref<Actor> player = kv_MakeEntity<Actor>(user.UID(), user.CID(), user.ClassCID(), user.Level(),
                                                    user.ClassLevel(), user.Gender(), user.UserName());
  return player && loadLocalPlayer(*player, model) ? player : nullptr;
}
