/*
 * Fills a list tile from its Row and opens the mission's brief from the challenge button.
 * InitializedCall sets what does not depend on the row, while setData refills the rest and enables
 * the button only if the entering condition holds. challenge checks row and selection itself
 * before it hands mission and event to the MultiMatch screen.
 */
#include "game/multiplayer/multi_tile.h"

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/enums/screen_ids.h"
#include "data/tables/world/mission_tables.h"
#include "game/multiplayer/match_list_screen.h"
#include "game/scenes/panel.h"
#include "objects/result.h"
#include "rules/missions/game_event_helper.h"
#include "rules/missions/mission_helper.h"
#include "ui/controls/bitmap_button.h"
#include "ui/documents/data_forms.h"
#include "ui/text/text_markup.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;

void kv_TileMulti::InitializedCall() {
  Panel(this).text("ID_lvText", kv_ConstVars::TILEMULTI_TEXT_LEVEL);
  DataFormContainer().setEventFormSource({{this, [this] { challenge(); }}});
}

void kv_TileMulti::setData(kv_ListItem item) {
  MarkedTile::setData(item);
  const Row* row = dataAs<Row>();
  const kv_MissionExInfoType* mission = row ? row->missionData : nullptr;
  SetEnableUI(this, mission != nullptr);
  // A tile without a mission is disabled and keeps the texts of the row it showed before.
  if (!mission) return;

  Set_UILabelText("ID_limit_level_b", localText(mission->m_nLevel));
  Set_UILabelText("ID_mission_name", localText(mission->m_Desc.m_nName_TID));
  Set_UIIcon_Index("ID_mission_elemental", mission->m_eElemental);
  fillEvent(row->eventData);

  auto& button = FindCustomId_Safety<kv_BitmapButton>("ID_btn_challenge");
  const bool mayEnter = kv_MissionHelper::CheckMissionEnteringCondition(*mission) == kv_S_OK;
  button.SetEnable(mayEnter);
  button.SetInputEnable(mayEnter);
}

// With an event exactly one of the two icons is visible, without one neither; the title then falls
// back to a fixed text and the remaining time is empty.
void kv_TileMulti::fillEvent(const std::optional<CGameEventData>& event) {
  Set_UIControlVisible("ID_icon_guerrilla", event && event->m_bIsEmergency);
  Set_UIControlVisible("ID_icon_new", event && !event->m_bIsEmergency);
  Set_UILabelText("ID_event_title",
                  event ? kv_TextMarkup::plain(event->m_wstrTitle) : localText(kv_ConstTIDs::TILEMULTI_EVENT_TITLE));
  Set_UILabelText("ID_event_remain_time", event ? GameEventHelper::GetRemainTimeString(event->m_nExpiredDate) : "");
}

void kv_TileMulti::challenge() {
  // The brief gets a reference and a pointer taken from the row, so the item is held until
  // ViewMultiBrief has returned.
  const kv_ListItem held = data();  // the screen may rebuild its list
  const Row* row = dataAs<Row>();
  if (!row || !row->missionData || !wasSelected()) return;
  if (auto* screen = kv_WakeScreen<MultiMatch_UI>(UIFileCID::MultiMatch))
    screen->ViewMultiBrief(*row->missionData, row->eventData ? &*row->eventData : nullptr);
}
