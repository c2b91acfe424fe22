/*
 * Places decorations from the warehouse and moves, stores or removes those that stand. Unlike a
 * building, a tapped decoration stays where it is, selected, while a copy of it is dragged as the
 * preview; OkEditAdorn then sends the copy's place for the original. New ones go out in a message
 * of their own, the rest as commands for the selected entity.
 */
#include "game/town/editing/step_hometown_deco.h"

#include "data/constants/const_tids.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/items/item_tables.h"
#include "game/scenes/panel.h"
#include "game/town/editing/build_select_screen.h"
#include "game/town/entities/town_entities.h"
#include "protocol/messages/hometown_messages.h"
#include "protocol/network_util.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::localText;

namespace {

// REMOVE is 9 and MOVE is 10 here, while buildings use other numbers for the same acts, so the two
// sets cannot be exchanged.
enum : int { TO_WAREHOUSE = 8, REMOVE, MOVE };  // commands of CPacket_HOMETOWN_COMMAND_REQ
constexpr std::uint32_t DELETE_QUESTION = 7110193;

kv_Ref<Home_DecoProp> makePreview(int itemCid, const kv_Vector3D& position) {
  return ActorCreateHelper::CreateHomeDecoProp(0, itemCid, position, ActorCreateHelper::eITEMCID);
}

}  // namespace

Step_HomeTown_Deco::Step_HomeTown_Deco()
    : Step_HometownBuildBase(UIFileCID::HometownDecoPlacement, EntityType::DECO_PROP) {}

void Step_HomeTown_Deco::OnLeaving() {
  m_deleteDialog.close();
  Step_HometownBuildBase::OnLeaving();
}

void Step_HomeTown_Deco::UpdateUI() {
  // The base opens or closes its own screens first. SetState calls this virtual method, so the
  // counter appears with STATE_NEW and STATE_EDIT and goes with the others.
  Step_HometownBuildBase::UpdateUI();
  kv_UIMgr* const screens = kv_UIMgr::INST;
  if (!screens) return;
  if (GetState() == STATE_NEW || GetState() == STATE_EDIT) screens->ckey_active(UIFileCID::DecoCounting);
  else screens->ckey_deActive(UIFileCID::DecoCounting);
}

// --- A new decoration ---

void Step_HomeTown_Deco::CreateTempAdornEntity(int itemCID) {
  showPreview(makePreview(itemCID, viewCentre()));
  // Making the prop can fail; then no buttons open, and the state stays as it was.
  if (preview()) offerPlacing(STATE_NEW, Build_SelectUI::E_STATE_NEW_DECO);
}

void Step_HomeTown_Deco::OkCreateAdorn(const kv_Vector3D&) {
  if (!preview() || !IsBuildable(*preview())) return;
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_HOMETOWN_ADORNMENT_SET_REQ{
      .m_AdornmentCID = {preview()->CID()}, .m_vPos = {preview()->CurPos().x, preview()->CurPos().y}});
  // Comes after the request, which still reads the preview's key and position.
  CancelCreateAdorn();
}

void Step_HomeTown_Deco::CancelCreateAdorn() {
  ReleasePrevEntity();
  SetState(STATE_NORMAL);
}

// --- One that stands ---

void Step_HomeTown_Deco::ProcessPickingEntity(Home_CoreEntity& target) {
  // Made before anything is released, so a failure leaves the current editing alone. After that
  // the order is fixed: select drops the old preview, showPreview sets the copy, and offerPlacing
  // hands it to the buttons.
  const kv_Ref<Home_DecoProp> copy = makePreview(target.CID(), target.CurPos());
  if (!copy) return;
  select(target);
  showPreview(copy);
  offerPlacing(STATE_EDIT, Build_SelectUI::E_STATE_SELECT_DECO);
}

void Step_HomeTown_Deco::OkEditAdorn() { endMove(MOVE); }
void Step_HomeTown_Deco::ToInvenDeco() { command(TO_WAREHOUSE); }
void Step_HomeTown_Deco::OkDelAdorn() { command(REMOVE); }

void Step_HomeTown_Deco::command(int what) {
  // No preview means nothing is being edited, so a late tap on a button does nothing.
  if (!preview()) return;
  sendCommand(what);
  endEditing();
}

void Step_HomeTown_Deco::DelAdorn(int itemCID) {
  // The item's row is used for the title alone; agreeing removes the selected decoration, whatever
  // key was passed.
  const kv_ItemBaseInfoType* const item = kv_DataFactory::ItemBaseInfo().Get(itemCID);
  if (!item || !kv_PopupManager::INST) return;
  m_deleteDialog.watch(kv_PopupManager::INST->PopupCommonDialog_Style_1(
      localText(item->m_nName_TID), localText(DELETE_QUESTION), localText(kv_ConstTIDs::CONFIRM_OK),
      m_deleteDialog.closing({this, [this] { OkDelAdorn(); }}), localText(kv_ConstTIDs::CONFIRM_CANCEL),
      m_deleteDialog.closing(), {.options = kv_PopupManager::E_OPT_SHOW_TITLE}));
}
