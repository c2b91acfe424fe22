#pragma once

namespace qd_questIconHelper {

int GetQuestIconIndex(int npcCID);  // of the NPC's head among the icons QUEST_NPC; 0 for one without

}  // namespace qd_questIconHelper
