/*
 * Fills a list tile with one condition for a class change. setData() picks the form from the row:
 * without qualificationInfo it is a class with a level, drawn by showClass(); a mission goes to
 * showMission(), which turns the mission's name into an id and looks for the world map spot linked
 * to that id. The spot is drawn by the renderer that InitializedCall() creates, so that call has
 * to come before the first mission row.
 */
#include "game/party/classes/class_qualification_tile.h"

#include <algorithm>

#include "data/constants/const_tids.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/world/mission_tables.h"
#include "data/tables/world/worldmap_tables.h"
#include "data/text_l10n.h"
#include "game/fillers/figures/worldmap_spot.h"
#include "game/scenes/panel.h"
#include "rules/missions/game_event_helper.h"
#include "ui/controls/entity_renderer.h"
#include "ui/controls/icon.h"

using namespace qd_UIDataSettingHelper;

namespace {

// Walks the spots in table order and returns the first one with a link to the mission, or null if
// no spot has one. The result points at the table's own row.
const kv_WorldmapSpotInfoType* spotOf(int missionCid) {
  for (const kv_WorldmapSpotInfoType& spot : kv_DataFactory::WorldmapSpotInfo())
    if (std::ranges::any_of(GameEventHelper::linkedMissions(spot),
                            [=](const auto& link) { return link.m_cidMission == missionCid; }))
      return &spot;
  return nullptr;
}

}  // namespace

void ClassChange_Qualification_Tile::InitializedCall() {
  m_spot = kv_ControlFactory::Create<kv_UIEntityRenderer>();
  FindCustomId_Safety("group_dummy").AddChild(m_spot);
}

void ClassChange_Qualification_Tile::setData(kv_ListItem item) {
  kv_TileControl::setData(item);
  const auto* const row = dataAs<ClassQualificationData>();
  // This comes before the early return so that a tile without a row is disabled too. With a row,
  // change_cls_cid 3 disables it and 4 enables it.
  SetEnableUI(this, row && !isFirstClass(row->change_cls_cid));
  if (!row) return;
  for (const char* id : {"group_class", "group_dummy"}) Set_UIControlVisible(id, false);
  Set_UIControlVisible("img_complete", row->complete);
  if (!row->qualificationInfo) return showClass(row->cls_cid, row->cls_level);
  const bool isMission = row->qualificationInfo->m_eActiveQualification_Type == PCClassActiveQualificationType::Mission;
  // Clears what an earlier row left, because showMission() returns early for an unknown mission
  // and other types write no text.
  for (const char* id : {"label_main_text", "label_sub_text"}) Set_UILabelText(id, "");
  if (isMission) showMission(row->qualificationInfo->m_ActiveQualification_Value);
}

void ClassChange_Qualification_Tile::showMission(const std::string& name) {
  const int cid = MissionCID::names().value(name);
  const kv_MissionExInfoType* const mission = kv_DataFactory::MissionEx().Get(cid);
  if (!mission) return;
  Set_UILabelText("label_sub_text", localText(mission->m_Desc.m_nName_TID));
  const kv_WorldmapSpotInfoType* const spot = spotOf(cid);
  if (!spot) return;
  Set_UILabelText("label_main_text", localText(spot->m_Text_Info.m_nName_TID));
  Set_UIControlVisible("group_dummy", true);
  m_spot->show({spot->m_cidKey}, [spot] { return makeShownSpot(*spot); });
}

void ClassChange_Qualification_Tile::showClass(int classCid, int level) {
  const kv_ClassInfoType* const needed = kv_DataFactory::Class().Get(classCid);
  if (!needed) return;
  Set_UILabelText("label_main_text", localText(needed->m_Text_Info.m_nName_TID));
  Set_UILabelText("label_sub_text",
                  kv_TextL10N::INST().GetFormat(kv_ConstTIDs::CLASSCHANGE_QUALIFICATION_CLASS_LEVEL, level));
  Set_UIControlVisible("group_class", true);
  FindCustomId_Safety<kv_Icon>("icon_class").index = needed->m_Class_Info.m_eClass_Weapon;
}
