/*
 * Finds the icon of an NPC's head in a fixed table of nine NPCs; an id that is not in it, such as
 * 4 or 7, gives 0.
 */
#include "game/quests/quest_icon_helper.h"

#include "base/lists/lookup.h"
#include "data/constants/const_vars.h"

int qd_questIconHelper::GetQuestIconIndex(int npcCID) {
  using Vars = kv_ConstVars;
  struct Head {
    int npc;
    // A reference, since the table is built once: a later change of the constant still shows.
    const int& icon;
  };
  static const Head heads[] = {{1, Vars::QUESTICONHELPER_ICON_MAUD},   {2, Vars::QUESTICONHELPER_ICON_GERRIT},
                               {3, Vars::QUESTICONHELPER_ICON_ILSE},   {5, Vars::QUESTICONHELPER_ICON_WREN},
                               {6, Vars::QUESTICONHELPER_ICON_JASPER}, {8, Vars::QUESTICONHELPER_ICON_LENA},
                               {9, Vars::QUESTICONHELPER_ICON_OSKAR},  {10, Vars::QUESTICONHELPER_ICON_MIRELLE},
                               {11, Vars::QUESTICONHELPER_ICON_HUGH}};
  const Head* const head = kv_FirstWith(heads, &Head::npc, npcCID);
  return head ? head->icon : 0;
}
