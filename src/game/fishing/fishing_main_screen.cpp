/*
 * Shows the angler's stats, progress, catches and gear, and opens the popup that changes rod or
 * lure. InitializedCall makes the popup and ties the buttons to it, and dispose destroys it before
 * the base is disposed. The figures are read afresh from the player's models on each redraw, so
 * the screen keeps no copy that could go stale.
 */
#include "game/fishing/fishing_main_screen.h"

#include <fmt/format.h>

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/world/fishing_tables.h"
#include "data/text_l10n.h"
#include "game/fillers/fishing_gear.h"
#include "game/fishing/fishing_equip_popup.h"
#include "game/menu/back_home.h"
#include "game/menu/navi_manager.h"
#include "game/menu/navi_node_ids.h"
#include "game/scenes/panel.h"
#include "player/pastimes/fishing_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "rules/stats/experience.h"
#include "rules/stats/total_stats.h"
#include "ui/screens/owned_screen.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;

namespace {

// The experience, counted from the very start, at which a level is complete. A level without a row
// gives 0, which showExperience relies on.
int totalExp(int fishingLevel) {
  const auto* const row = kv_DataFactory::PCFishingExpInfo().Get(fishingLevel);
  return row ? row->m_nPC_FishingLevel_Exp : 0;
}

}  // namespace

FishingMain_UI::FishingMain_UI() { SetBackKey(kv_BackKey_BackHome::INST()); }
FishingMain_UI::~FishingMain_UI() = default;

void FishingMain_UI::InitializedCall() {
  SetFullScreen(true);
  isPatternBG = true;
  // Making the popup can fail, so both buttons test it before use.
  m_equip =
      kv_UIMgr::INST->CreateUI_Immediately<FishingEquip_UI>(kv_ConstVars::FISHING_EQUIP_POPUP_RES, UILayerGroup::TOP);
  bindFishingGear(*this);
  onClick("btn_change_rod", [this] {
    if (m_equip) m_equip->OpenFishingRod();
  });
  onClick("btn_change_lure", [this] {
    if (m_equip) m_equip->OpenFishingLure();
  });
}

void FishingMain_UI::dispose() {
  kv_DestroyOwned(m_equip);
  kv_CoreLayerUI::dispose();
}

void FishingMain_UI::ActivatingCall() {
  kv_CoreLayerUI::ActivatingCall();
  NaviManager::INSTANCE().ActiveNode(NaviNodeId::FISHING_BAR);
  redraw();
}

void FishingMain_UI::redraw() {
  showStats();
  showExperience();
  const kv_FishingModel& caught = kv_UserDB::FishingModel();
  Set_UILabelText("label_catch_fishtype", GetNumberStringByComma(caught.GetFishTypeCatchCount()));
  Set_UILabelText("label_catch_fish", GetNumberStringByComma(caught.GetFishCatchCount()));
  showFishingGear(*this);
}

void FishingMain_UI::showStats() {
  using namespace qd_CharStatsHelper;
  // The name is the middle of the label's name: "power" fills label_pc_stat_power_base,
  // label_pc_stat_power_item and label_pc_stat_power_buff.
  constexpr struct {
    const char* name;
    StatKey total, rod;
  } STATS[] = {{"power", E_STAT_TYPE_FISHING_POWER_TOTAL, E_STAT_TYPE_ITEM_FISHING_POWER},
               {"casting", E_STAT_TYPE_FISHING_CASTING_TOTAL, E_STAT_TYPE_ITEM_FISHING_CASTING},
               {"tension", E_STAT_TYPE_FISHING_LINESTRENGTH_TOTAL, E_STAT_TYPE_ITEM_FISHING_LINESTRENGTH}};
  const kv_StatDictionary stats = GetFishingStat(kv_UserDB::UserStatusModel().FishingLevel());
  for (const auto& stat : STATS) {
    const auto write = [&](std::string_view share, const std::string& text) {
      Set_UILabelText(fmt::format("label_pc_stat_{}_{}", stat.name, share), text);
    };
    write("base", ConvertBaseValueToString(stats[stat.total], true));
    // An empty text clears what an earlier rod has left in the label.
    write("item", stats[stat.rod] > 0 ? "(+" + ConvertBaseValueToString(stats[stat.rod], true) + ')' : "");
    write("buff", "");  // there are none for anglers
  }
}

void FishingMain_UI::showExperience() {
  const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  // Level 0 is shown as level 1, so that the start of the level is not looked up for -1.
  const int level = std::max(player.FishingLevel(), 1);
  const std::int64_t start = totalExp(level - 1);
  // Totals are turned into progress within the level. If level 1 ends at 100 and level 2 at 250, a
  // player of level 2 with 180 has 80 of 150.
  const std::int64_t have = player.FishingLevelExp() - start, need = totalExp(level) - start;
  Set_UILabelText("label_fishing_level", kv_TextL10N::INST().GetFormat(kv_ConstTIDs::FISHING_MAIN_LEVEL, level));
  // Where the level has no row, need is not above 0: the text then says that the level is the
  // highest, and the bar is full without a division by need.
  Set_UILabelText("label_fishing_exp",
                  need > 0 ? fmt::format("{}/{}", have, need) : localText(kv_ConstTIDs::UIDATASETTINGHELPER_MAX));
  Panel(this).halves("img_fishing_exp_left", "img_fishing_exp_right",
                     need > 0 ? qd_CharStatsHelper::filledShare(have, need) : 1);
}
