/*
 * Fills one tile of a mission list from its row. setData decides whether there is anything to
 * show; fill then picks the plain or the legend button, writes the panel, caption and texts into
 * each of its looks, and sets the lock and the marks. Most parts are found by their position among
 * a look's children, so the order of children in the layout has to match the indices used here. A
 * tile may get one row after another, which is why switches are set both ways.
 */
#include "game/worldmap/mission_tile.h"

#include "data/constants/const_vars.h"
#include "data/tables/world/mission_tables.h"
#include "game/scenes/panel.h"
#include "rules/missions/game_event_helper.h"
#include "ui/controls/bitmap_button.h"
#include "ui/controls/icon.h"
#include "ui/controls/image_loadable.h"
#include "ui/controls/slice_panel.h"
#include "ui/text/text_markup.h"

using namespace qd_UIDataSettingHelper;

namespace {

// The looks are the button's first four children, and the last of them must be the disabled one.
constexpr std::size_t LOOKS = 4, DISABLED = 3;  // of a button

struct Style {
  int panel = 0;
  // A view and no copy: the constant it comes from has to outlive the style.
  std::string_view caption;
};

Style styleOf(int progressType) {
  using Type = MissionProgressType;
  using V = kv_ConstVars;
  switch (progressType) {
    case Type::Story:
      return {V::TILEMISSION_UIBUTTOM_PANEL_NORMAL_NORMAL, V::TILEMISSION_UIBUTTOM_IMAGE_TYPE_STORY};
    case Type::Collect:
      return {V::TILEMISSION_UIBUTTOM_PANEL_REPEAT_NORMAL, V::TILEMISSION_UIBUTTOM_IMAGE_TYPE_ITEM};
    case Type::Growth:
    case Type::Challenge:
      return {V::TILEMISSION_UIBUTTOM_PANEL_REPEAT_NORMAL, V::TILEMISSION_UIBUTTOM_IMAGE_TYPE_TRY};
    case Type::Event:
      return {V::TILEMISSION_UIBUTTOM_PANEL_NORMAL_NORMAL, V::TILEMISSION_UIBUTTOM_IMAGE_TYPE_EVENT};
    case Type::Legend:
      return {V::TILEMISSION_UIBUTTOM_PANEL_LEGEND_NORMAL, V::TILEMISSION_UIBUTTOM_IMAGE_TYPE_LEGEND};
    // An unknown type gets panel 0 and an empty caption, which clears the one of an earlier row.
    default:
      return {};
  }
}

// The disabled look keeps the panel of its document.
void SetMissionPanel(const kv_CoreControl& look, bool isDisabled, const Style& style) {
  if (auto* panel = childAt<kv_Slice9Panel>(&look, 0); panel && !isDisabled) panel->templateIndex = style.panel;
  if (auto* caption = childAt<kv_ImageLoadable>(&look, 1)) caption->setImage(style.caption);
}

// The same positions serve two parents: a whole look of the legend button, and the event group
// inside a look of the plain one. Without an event, empty texts are written so that an earlier
// row's title and time do not stay.
void SetLegendMissionName(const kv_CoreControl* texts, const kv_TileMissionData& row) {
  const auto& event = row.gameEvent;
  writeChild(texts, 2, event ? kv_TextMarkup::plain(event->m_wstrTitle) : "");
  writeChild(texts, 3, event ? GameEventHelper::GetRemainTimeString(event->m_nExpiredDate) : "");
  writeChild(texts, 4, localText(row.missionExInfo->m_Desc.m_nName_TID));
}

void SetMissionName(const kv_CoreControl& look, const kv_TileMissionData& row) {
  // Children 2 and 3 are alternatives, and exactly one of them is meant to show: the name alone,
  // or the name with its event.
  auto *plain = childAt<kv_Group>(&look, 2), *ofEvent = childAt<kv_Group>(&look, 3);
  if (plain) plain->setVisible(!row.gameEvent);
  if (ofEvent) ofEvent->setVisible(row.gameEvent.has_value());
  if (row.gameEvent) SetLegendMissionName(ofEvent, row);
  else writeChild(plain, 0, localText(row.missionExInfo->m_Desc.m_nName_TID));
}

}  // namespace

void kv_TileMission::setData(kv_ListItem item) {
  // The base has to take the item first, because dataAs reads the row from what it stored.
  kv_TileControl::setData(item);
  const auto* row = dataAs<kv_TileMissionData>();
  // Without a row or its mission the tile is switched off and left unfilled, so fill may rely on
  // missionExInfo.
  const bool isShown = row && row->missionExInfo;
  SetEnable(isShown);
  SetEnableUI(this, isShown);
  if (isShown) fill(*row);
}

void kv_TileMission::fill(const kv_TileMissionData& row) {
  const kv_MissionExInfoType& mission = *row.missionExInfo;
  const bool isLegend = mission.m_eMissionProgressType == MissionProgressType::Legend;
  auto& plain = FindCustomId_Safety<kv_BitmapButton>("btn_tile_mission");
  auto& legend = FindCustomId_Safety<kv_BitmapButton>("btn_tile_legend");
  // Both buttons are set each time, since the row before may have used the other one.
  SetEnableUI(&plain, !isLegend);
  SetEnableUI(&legend, isLegend);

  kv_BitmapButton& button = isLegend ? legend : plain;
  // Each look is filled now, so a later change of the button's state needs no new fill. A look
  // that the layout lacks is skipped.
  for (std::size_t place = 0; place < LOOKS; ++place) {
    const auto* look = childAt<kv_Group>(&button, place);
    if (!look) continue;
    SetMissionPanel(*look, place == DISABLED, styleOf(mission.m_eMissionProgressType));
    if (isLegend) SetLegendMissionName(look, row);
    else SetMissionName(*look, row);
  }
  // Both the tile and the button inside it are closed to a mission that is not open yet.
  SetInputEnable(row.bIsOpenMission);
  button.SetEnable(row.bIsOpenMission);
  Set_UIControlVisible("img_lock", !row.bIsOpenMission);

  Panel(this).text("ID_limit_level_b", localText(mission.m_nLevel));
  if (auto* icon = FindCustomId<kv_Icon>("icon_element")) icon->index = mission.m_eElemental;
  showMarks(row);
}

void kv_TileMission::showMarks(const kv_TileMissionData& row) {
  // An emergency takes the place of the other marks: an open mission that is both cleared and new
  // shows just the emergency one. A locked mission shows neither clear nor new, but its emergency
  // still appears.
  const bool isEmergency = row.gameEvent && row.gameEvent->m_bIsEmergency;
  const bool hasOwnMarks = !isEmergency && row.bIsOpenMission;
  SetClearMarkVisible(hasOwnMarks && row.bIsClearMission);
  SetNewMarkVisible(hasOwnMarks && row.bIsNewMission);
  Panel(this).enable("img_emergency", isEmergency);
}

void kv_TileMission::SetClearMarkVisible(bool isShown) { Panel(this).enable("img_clear", isShown); }

void kv_TileMission::SetNewMarkVisible(bool isShown) { Panel(this).enable("img_new", isShown); }
