#include "game/battle/step_mission_play.h"

// The dragon that the users of a multi mission summon together.

void Step_MissionPlay::SetSummonDragonInfo(int summonDragonCid, int, int, int) { m_summonDragonCID = summonDragonCid; }
void Step_MissionPlay::SummonDragonEFFECT() {}
