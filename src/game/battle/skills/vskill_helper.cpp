#include "game/battle/skills/vskill_helper.h"

#include <fmt/format.h>

#include "game/battle/actors/net_core_entity.h"
#include "platform/trace.h"

void qd_VSkillHelper::ActivateDamageEffect(Net_CoreEntity* receiver, Net_CoreEntity*, const DamageShow& show) {
  if (receiver) platform::trace(fmt::format("Damage {} {}", receiver->ID(), show.isHit ? show.amount : 0));
}
