#include "game/quests/quest_icon_helper.h"

#include "data/constants/const_vars.h"

int qd_questIconHelper::GetQuestIconIndex(int npcCID) {
  using Vars = kv_ConstVars;
  switch (npcCID) {
    case 1:
      return Vars::QUESTICONHELPER_ICON_MAUD;
    case 2:
      return Vars::QUESTICONHELPER_ICON_GERRIT;
    case 3:
      return Vars::QUESTICONHELPER_ICON_ILSE;
    case 5:
      return Vars::QUESTICONHELPER_ICON_WREN;
    case 6:
      return Vars::QUESTICONHELPER_ICON_JASPER;
    case 8:
      return Vars::QUESTICONHELPER_ICON_LENA;
    case 9:
      return Vars::QUESTICONHELPER_ICON_OSKAR;
    case 10:
      return Vars::QUESTICONHELPER_ICON_MIRELLE;
    case 11:
      return Vars::QUESTICONHELPER_ICON_HUGH;
    default:
      return 0;
  }
}
