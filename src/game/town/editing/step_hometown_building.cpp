/*
 * Puts up new buildings and acts on standing ones by sending commands to the server, without
 * changing the town itself. A new one lives as a preview until OkCreateBuilding sends its key and
 * place. A tap on a standing one selects it and opens a dialog about finishing at once, whose
 * second choice leads to the one about stopping. The OK methods close the dialogs, send for the
 * selected entity and then end editing, in that order, since ending drops the selection.
 */
#include "game/town/editing/step_hometown_building.h"

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/world/building_tables.h"
#include "game/scenes/panel.h"
#include "game/town/editing/build_select_screen.h"
#include "game/town/editing/hometown_calc_helper.h"
#include "game/town/entities/town_entities.h"
#include "game/town/step_hometown.h"
#include "protocol/messages/hometown_messages.h"
#include "protocol/network_util.h"

using qd_UIDataSettingHelper::localText;

namespace {

// The numbers go over the wire, so the gap matters: STOP is 2, FINISH 3, REMOVE 5 and MOVE 6.
enum : int { PLACE = 1, STOP, FINISH, REMOVE = 5, MOVE };  // commands of CPacket_HOMETOWN_COMMAND_REQ

// The cast of a null pointer is null, so a selection that has vanished gives 0, just like an
// entity that is no building.
int levelOf(const Home_CoreEntity* entity) {
  const auto* const building = dynamic_cast<const Home_Building*>(entity);
  return building ? building->BuildLevelCID() : 0;
}

// Goes from the level's row to the row of its building, and gives null when either is missing. The
// dialogs rely on that to stay closed.
const kv_BuildingInfoType* buildingOf(int buildingLevelCid) {
  const kv_BuildingLevelInfoType* const level = kv_DataFactory::BuildingLevelInfoData().Get(buildingLevelCid);
  return level ? kv_DataFactory::BuildingInfoData().Get(level->m_cidBuildingCID) : nullptr;
}

// In place of an open one of its kind.
void open(kv_DialogCloser& dialog, std::string_view skin, kv_PopupContent content, int options) {
  dialog.close();
  if (kv_PopupManager::INST)
    dialog.watch(
        kv_PopupManager::INST->Popup(kv_PopupManager::E_POPUP_STYLE01, skin, std::move(content), {.options = options}));
}

}  // namespace

Step_HomeTown_Building::Step_HomeTown_Building()
    : Step_HometownBuildBase(UIFileCID::HometownBuildList, EntityType::BUILDINGLEVEL_PROP) {}

void Step_HomeTown_Building::OnLeaving() {
  closeDialogs();
  Step_HometownBuildBase::OnLeaving();
}

void Step_HomeTown_Building::closeDialogs() {
  for (const kv_DialogCloser* const dialog : {&m_rapidDialog, &m_stopDialog, &m_deleteDialog}) dialog->close();
}

// --- A new building ---

void Step_HomeTown_Building::CreateTempBuildingEntity(int buildingLevelCID) {
  // Showing a building's row records levels 9 to 12 as the home's forge, and a preview would do so
  // too. The value is saved and put back, so a previewed level 10 does not pass for the forge the
  // player owns.
  const int forge = Step_Hometown::homeForgeLevelCID();  // stays that of the forge that stands
  showPreview(ActorCreateHelper::CreateBuildingProp(0, buildingLevelCID, viewCentre(), buildingLevelCID, 1,
                                                    Home_Building::CREATE, false));
  Step_Hometown::setHomeForgeLevelCID(forge);
  offerPlacing(STATE_NEW, Build_SelectUI::E_STATE_NEW_BUILDING);
}

void Step_HomeTown_Building::OkCreateBuilding() {
  // On bad ground the preview and its buttons stay, so the player can move it and confirm again.
  if (!preview() || !IsBuildable(*preview())) return;
  kv_NetworkUtil::PhysicalSocket().Send(
      CPacket_HOMETOWN_COMMAND_REQ{.m_sCommand = PLACE,
                                   .m_ObjectCID = {preview()->CID()},
                                   .m_vPos = {preview()->CurPos().x, preview()->CurPos().y}});
  // Follows the request because it disposes the preview, from which the key and the position are
  // read.
  CancelCreateBuilding();
}

void Step_HomeTown_Building::CancelCreateBuilding() {
  ReleasePrevEntity();
  SetState(STATE_NORMAL);
}

// --- One that stands ---

void Step_HomeTown_Building::ProcessPickingEntity(Home_CoreEntity& target) {
  // The selection comes first because the dialog takes its level from it. The touch is forgotten
  // before the dialog opens, or the map would still count as being dragged afterwards.
  select(target);
  forgetTouch();
  askRapidBuild();
}

void Step_HomeTown_Building::askRapidBuild() {
  const int level = levelOf(selected().get());
  const kv_BuildingInfoType* const building = buildingOf(level);
  // Without a row no dialog opens, and the entity stays selected until something else releases it.
  if (!building) return;
  // For display only: OKRapidBuild works the price out again when the player agrees.
  const std::string cost = std::to_string(kv_HometownCalcHelper::CalcRapidCash(level, 1));
  open(m_rapidDialog, kv_ConstVars::STEPHOMETOWNBUILDING_RAPID_DIALOG,
       {.title = localText(building->m_nNameTID),
        .data = {localText(building->m_nDescription_TID), cost},
        .handlers = {{this, [this] { OKRapidBuild(); }}, {this, [this] { askStopBuild(); }}}},
       kv_PopupManager::E_OPT_SHOW_CLOSE);
}

void Step_HomeTown_Building::askStopBuild() {
  if (buildingOf(levelOf(selected().get())))
    open(m_stopDialog, kv_ConstVars::STEPHOMETOWNBUILDING_CANCEL_DIALOG,
         {.title = "Cancel Build",
          .data = {"0", "0", -1, "0", -1, "0", -1},
          .handlers = {{this, [this] { OKStopBuild(); }}}},
         kv_PopupManager::E_OPT_CLICKOUT_CLOSE);
}

void Step_HomeTown_Building::DelBuilding(int buildingLevelCID) {
  // The argument only provides the title. What gets removed is the selected entity, so the caller
  // has to pass the level of that one.
  if (const kv_BuildingInfoType* const building = buildingOf(buildingLevelCID))
    open(m_deleteDialog, kv_ConstVars::STEPHOMETOWNBUILDING_DELETE_DIALOG,
         {.title = localText(building->m_nNameTID),
          .handlers = {{this, [this] { OKDelBuild(); }}, m_deleteDialog.closing()}},
         kv_PopupManager::E_OPT_SHOW_TITLE | kv_PopupManager::E_OPT_SHOW_CLOSE);
}

void Step_HomeTown_Building::OKRapidBuild() {
  closeDialogs();
  // Reckoned from the level the selected building has now. If it has vanished in the meantime,
  // sendCommand sends nothing and editing just ends.
  sendCommand(FINISH, {}, kv_HometownCalcHelper::CalcRapidCash(levelOf(selected().get()), 1));
  endEditing();
}

void Step_HomeTown_Building::OKStopBuild() {
  closeDialogs();
  sendCommand(STOP);
  endEditing();
}

void Step_HomeTown_Building::OKDelBuild() {
  closeDialogs();
  sendCommand(REMOVE);
  endEditing();
}

void Step_HomeTown_Building::OkEditBuilding() { endMove(MOVE); }

void Step_HomeTown_Building::CancelEditBuilding() {
  closeDialogs();
  endEditing();
}
