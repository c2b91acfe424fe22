/*
 * Stops an actor's movement with an error code, first answering a user where that is asked.
 */
#include "vserver/states/state_base.h"

#include "vserver/network/notices.h"

void vs_State_Base::StopMovingError(vs_ActorEntity& actor, int errorCode, bool sendsAnswer) {
  if (sendsAnswer && actor.EType() == EntityType::USER) qdvs_NetworkHelper::BroadCastMoveRes(actor, errorCode);
  actor.movement().OnStop(errorCode);
}
