/*
 * Fills the home town's build list from the table of building levels and answers a tap on a row
 * with a hint or a popup. UpdateList keeps m_rows in the same order as the list's data, so that a
 * selected index leads to its level through selectedRow. A new selection runs through openDetails,
 * where the state of the tile decides between hint, popup and nothing. The popup's build button
 * ends in build, which reads the selection before closePopup clears it and then hands the level's
 * key to the edit scene.
 */
#include "game/town/editing/build_list_screen.h"

#include <fmt/format.h>

#include "base/text/string_helper.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/characters/npc_tables.h"
#include "data/tables/world/building_tables.h"
#include "engine/core_engine.h"
#include "game/scenes/panel.h"
#include "game/town/editing/placement_tiles.h"
#include "game/town/editing/step_hometown_building.h"
#include "rules/build_checks.h"
#include "ui/controls/slice_panel.h"
#include "ui/lists/list_control.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

using namespace qd_BuildValidateChkHelper;
using qd_UIDataSettingHelper::localText;

namespace {

constexpr int ABOVE_EDGE = 20;
constexpr int BUILDING_SECONDS = 1;  // whatever is built
constexpr std::uint32_t MISSING = 0xFF0000;

// Whole hours, then the whole minutes left over; seconds are cut off. So 3660 gives "1h 1m", and
// the 1 second of BUILDING_SECONDS gives "0h 0m".
std::string timeText(int seconds) { return fmt::format("{}h {}m", seconds / 3600, seconds % 3600 / 60); }

std::string nameOf(int npcCid) {
  const kv_NPCInfoType* const npc = npcCid != 0 ? kv_DataFactory::NPC().Get(npcCid) : nullptr;
  return npc ? localText(npc->m_Text_Info.m_nName_TID) : "";
}

void redden(const kv_CoreLayerUI& content, std::string_view label) {
  content.FindCustomId_Safety<kv_TextLabel>(label).DefaultFormat().color = MISSING;
}

}  // namespace

void Build_ListUI::InitializedCall() {
  bind("group_list_bg", m_listBackground);
  bind("list_building", m_list);
  bind("tooltipbg", m_hintPanel);
  bind("tooltip", m_hint);
  m_list->setItemRendererClass<kv_TileBuild>();
  showHint(-1);
  on("list_building", kv_EventType_UIEvent::CHANGE_SELECTION, [this] { onSelection(); });
}

void Build_ListUI::ActivedCall() {
  kv_CoreLayerUI::ActivedCall();
  place();
  UpdateList();
  showHint(-1);
}

void Build_ListUI::DeActivatingCall() {
  // The popup and the selection go with the screen, so that neither is still there at the next
  // opening.
  closePopup();
  kv_CoreLayerUI::DeActivatingCall();
}

// --- The list ---

void Build_ListUI::place() {
  const kv_Rectangle view = kv_EngineINST->GetViewPort();
  MoveTo(int((view.width - width()) / 2), int(view.height) - height() - ABOVE_EDGE);
}

void Build_ListUI::UpdateList() {
  // Taken before m_rows is cleared, as selectedRow reads it. The pointer is kept rather than the
  // index, because the same index may name another level once rows have come or gone.
  const Row selected = selectedRow();  // its details may be open
  m_rows.clear();
  // An unfinished quest keeps a level out of the list altogether. A missing NPC or too low a
  // player level does not: the tile shows those.
  for (const kv_BuildingLevelInfoType& level : kv_DataFactory::BuildingLevelInfoData())
    if (ChkBuildPositionType(BuildPositionType::Hometown, &level) && ChkQualification_Quest(&level))
      m_rows.push_back(&level);
  kv_FitPlacementBar(*m_list, *m_listBackground, int(m_rows.size()));
  // Fitting has just changed the widths of the list and its background, so the centring is worked
  // out again.
  place();
  m_list->DataProvider().Set(m_rows);
  // With nothing selected before, this looks for null and finds none, since m_rows holds only
  // addresses of table rows. A level that has left the list is not selected again either.
  const auto found = std::ranges::find(m_rows, selected);
  if (found != m_rows.end()) m_list->setSelectedIndex(int(found - m_rows.begin()));
}

kv_ItemRenderer* Build_ListUI::GetBuildWith_BuildCID(std::string_view buildingKey) {
  const auto* const screen = kv_AwakeScreen<Build_ListUI>(UIFileCID::HometownBuildList);
  if (!screen) return nullptr;
  const int building = BuildingCID::names().value(buildingKey);
  const auto found = std::ranges::find(screen->m_rows, building, [](Row row) { return int(row->m_cidBuildingCID); });
  // The position in m_rows serves as the index of the list's row, which holds as long as both are
  // filled together in UpdateList.
  return found == screen->m_rows.end() ? nullptr : screen->m_list->GetItemRenderer(int(found - screen->m_rows.begin()));
}

// --- The selected level ---

Build_ListUI::Row Build_ListUI::selectedRow() const {
  // An index of -1, for no selection, becomes the largest std::size_t here, so the one bounds
  // check below covers it and gives null.
  const auto index = std::size_t(m_list->selectedIndex());
  return index < m_rows.size() ? m_rows[index] : nullptr;
}

void Build_ListUI::onSelection() {
  showHint(-1);
  // The test for a row comes first because openDetails uses the level without a check. When there
  // is nothing to tell, a popup left from an earlier selection is closed.
  if (selectedRow() && !openDetails()) closePopup();
}

// False when there is nothing to tell.
bool Build_ListUI::openDetails() {
  const Row level = selectedRow();
  const auto* const building = kv_DataFactory::BuildingInfoData().Get(level->m_cidBuildingCID);
  const auto* const tile = m_list->GetItemRenderer<kv_TileBuild>(m_list->selectedIndex());
  if (!building || !tile || tile->IsExistBuilding()) return false;
  if (tile->IsLockVisible()) {
    showHint(building->m_nDescription_TID);
    m_list->setSelectedIndex(-1);
  } else {
    // A level for which only the player's level is too low still gets its popup, with the build
    // button disabled.
    openPopup(*level, tile->IsPossibleBuild());
  }
  return true;
}

void Build_ListUI::openPopup(const kv_BuildingLevelInfoType& level, bool canBuild) {
  // Not null here: openDetails has already looked up the same row and turned back without it.
  const auto* const building = kv_DataFactory::BuildingInfoData().Get(level.m_cidBuildingCID);
  const std::string name = localText(building->m_nNameTID);
  const auto popup = kv_PopupManager::INST->Popup(
      kv_PopupManager::E_POPUP_STYLE01, kv_ConstVars::BUILDLIST_POPUP,
      {.title = name,
       .data = {name, localText(building->m_nDescription_TID), nameOf(level.m_cidNPC_CID), level.m_nBuildingLevel,
                timeText(BUILDING_SECONDS), "0", -1, -1, -1, "0", "0", "0"},
       .handlers = {{this, [this] { build(); }}, {this, [this] { closePopup(); }}},
       .refusal = {this, [this] { closePopup(); }}},
      {.options = kv_PopupManager::E_OPT_CLICKOUT_CLOSE});
  // Watched so that closePopup can close it later, whether a button, a refusal or the end of the
  // screen asks for it.
  m_popup.watch(popup);
  if (!popup) return;
  if (!ChkQualification_NPC(&level)) redden(popup->content(), "label_qualification_npc");
  popup->content().Set_UILabelText("label_qualification_home_lv", std::to_string(level.m_nRequire_PCLevel));
  if (!ChkQualification_Userevel(&level)) redden(popup->content(), "label_qualification_home_lv");
  popup->content().Set_UIEnable("btn_build", canBuild);
}

void Build_ListUI::closePopup() {
  m_list->setSelectedIndex(-1);
  m_popup.close();
}

// The scene closes this screen.
void Build_ListUI::build() {
  // Everything that hangs on the selection is worked out before closePopup sets the index to -1.
  // The level itself stays usable afterwards, as it points into the table and not into the list.
  const Row level = selectedRow();
  const auto* const tile = m_list->GetItemRenderer(m_list->selectedIndex());
  auto* const scene = kv_EngineINST->FindFromClass<Step_HomeTown_Building>();
  const bool canBuild = level && tile && tile->IsEnable();
  closePopup();
  if (canBuild && scene) scene->CreateTempBuildingEntity(level->m_cidKey);
}

void Build_ListUI::showHint(int textId) {
  const std::string hint = textId != -1 ? localText(textId) : "";
  m_hint->setText(hint);
  m_hintPanel->setVisible(textId != -1);
  // The panel's width follows the text: the font size times the length that unitLength gives for
  // it.
  m_hintPanel->setWidth(m_hint->DefaultFormat().size * int(qd_StringHelper::unitLength(hint)));
}
