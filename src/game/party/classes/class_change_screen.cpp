/*
 * Lists the classes of the change table, shows three pages about the chosen one and asks the
 * server for the change. m_SelectedClassCID ties these together: the list sets it, and the pages,
 * the button and the request read it. A confirmed dialog sends the packet; the packet hooks then
 * call OnSendChange and, after an accepted answer, OnRecvChange, which opens the cut-in. The
 * result popup closes the round with EndClassChange.
 */
#include "game/party/classes/class_change_screen.h"

#include <algorithm>

#include "data/constants/const_tids.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/characters/class_tables.h"
#include "game/fillers/characters/comparison_fillers.h"
#include "game/fillers/characters/experience_fillers.h"
#include "game/fillers/player_lookups.h"
#include "game/fillers/skills/skill_fillers.h"
#include "game/fillers/skills/skill_panels.h"
#include "game/fillers/skills/skill_tile.h"
#include "game/menu/back_home.h"
#include "game/party/classes/class_change_cut_screens.h"
#include "game/party/classes/class_change_helper.h"
#include "game/party/classes/class_qualification_tile.h"
#include "game/party/classes/class_tile.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/popup_helper.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/network_util.h"
#include "sound/effect_players.h"
#include "ui/lists/list_control.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;

namespace {

constexpr int CHANGED_SOUND = 64;

int presentClass() { return kv_UserDB::UserStatusModel().ClassCID(); }

kv_Ref<ClassData> rowOf(const kv_PCClassChangeInfoType& change) {
  const auto row = kv_Make<ClassData>();
  // Can be null when the class table lacks the class, so readers of clsInfo here test it first.
  row->clsInfo = kv_DataFactory::Class().Get(change.m_cidChange_PCCID);
  row->current = change.m_cidChange_PCCID == presentClass();
  // The present class stays lit even if the player does not meet its conditions.
  row->enable = row->current || UserClassChangeHelper::IsCompleteActive(&change);
  return row;
}

// Missions and quests first, the level in another class last. A class without a row takes nothing.
std::vector<kv_Ref<ClassQualificationData>> qualificationsOf(const kv_PCClassChangeInfoType* change) {
  std::vector<kv_Ref<ClassQualificationData>> rows;
  if (!change) return rows;
  // A null info marks the row about the class level. The class ids and the level are copied into
  // all rows alike.
  const auto add = [&](const kv_PCClassChangeActiveQualificationType* info, bool isComplete) {
    const auto& row = rows.emplace_back(kv_Make<ClassQualificationData>());
    row->qualificationInfo = info;
    row->cls_cid = change->m_cidActive_ClassType;
    row->cls_level = change->m_nActive_ClassLevel;
    row->change_cls_cid = change->m_cidChange_PCCID;
    row->complete = isComplete;
  };
  using Type = PCClassActiveQualificationType;
  // Only a cleared mission is ticked. A quest has its row but stays unticked here, since the
  // server judges it.
  for (const auto& each : change->m_vecActive_Qualification)
    if (each.m_eActiveQualification_Type != Type::None)
      add(&each, each.m_eActiveQualification_Type == Type::Mission &&
                     UserClassChangeHelper::isMissionCleared(each.m_ActiveQualification_Value));
  // A class that asks for no other class gets no level row.
  if (change->m_cidActive_ClassType != 0) add(nullptr, UserClassChangeHelper::IsCompleteActiveClassLevel(*change));
  return rows;
}

}  // namespace

ClassChange_UI::ClassChange_UI() { SetBackKey(kv_BackKey_BackHome::INST()); }

void ClassChange_UI::InitializedCall() {
  SetFullScreen(true);
  isPatternBG = true;
  SetUseItemDetailView();
  m_tabs.add(*this, "btn_tab_changeinfo", "group_changeinfo");
  m_tabs.add(*this, "btn_tab_basicinfo", "group_basicinfo");
  m_tabs.add(*this, "btn_tab_skillinfo", "group_skillinfo");
  bind("list_class", m_classes);
  bind("list_qualification", m_qualifications);
  bind("btn_confirm", m_confirm);
  m_classes->setItemRendererClass<Party_Class_Tile>();
  m_qualifications->setItemRendererClass<ClassChange_Qualification_Tile>();
  m_marks = pageThroughSkills(FindCustomId_Safety<kv_ListControl>("list_skill"));
  on("list_class", kv_EventType_UIEvent::CHANGE_SELECTION, [this] { OnChangeSelectionList(); });
  onClick("btn_confirm", [this] { OnClickBtnConfirm(); });
}

void ClassChange_UI::ActivedCall() {
  kv_CoreLayerUI::ActivedCall();
  // Opening the screen starts from the same state as the end of a change: present class selected,
  // list rebuilt, first page.
  EndClassChange();
}

void ClassChange_UI::DeActivatingCall() {
  kv_CoreLayerUI::DeActivatingCall();
  // No class has this id, and IsCanClassChange is false for it.
  m_SelectedClassCID = -1;
}

// --- The classes ---

void ClassChange_UI::UpdateClassList() {
  std::vector<kv_Ref<ClassData>> rows;
  for (const kv_PCClassChangeInfoType& change : kv_DataFactory::PCClassChangeInfo()) rows.push_back(rowOf(change));
  // The rows are new objects on each call, so the selection is found again by class id and not by
  // object. Its place in the list is its index: the third row gives 2.
  const auto selected = std::ranges::find_if(
      rows, [this](const auto& row) { return row->clsInfo && row->clsInfo->m_cidKey == m_SelectedClassCID; });
  m_classes->DataProvider().Set(rows);
  if (selected != rows.end()) m_classes->setSelectedIndex(int(selected - rows.begin()));
  // Called here as well, so that the pages and the button are up to date even when no row matches
  // the selection.
  updatePages();
}

void ClassChange_UI::OnChangeSelectionList() {
  const auto* const row = m_classes->DataProvider().getItemAt<ClassData>(m_classes->selectedIndex());
  // An empty selection, or a row without class data, keeps the class chosen before.
  if (!row || !row->clsInfo) return;
  m_SelectedClassCID = row->clsInfo->m_cidKey;
  updatePages();
}

// --- The pages ---

void ClassChange_UI::updatePages() {
  UpdateChangeInfo();
  UpdateBasicInfo();
  UpdateSkillInfo();
  UpdateConfirmButton();
}

void ClassChange_UI::UpdateChangeInfo() {
  // The two lookups can fail separately: without a change row the guide text is hidden and the
  // qualifications are empty, while the description needs just the class.
  const auto* const change = selectedRow();
  const auto* const selected = kv_DataFactory::Class().Get(m_SelectedClassCID);
  Set_UIControlVisible("class_qualification_guide_text",
                       change && !ClassChange_Qualification_Tile::isFirstClass(change->m_cidChange_PCCID));
  // Replaces the whole list, so no qualification of the class chosen before remains.
  m_qualifications->DataProvider().Set(qualificationsOf(change));
  Set_UILabelText("label_desc", selected ? localText(selected->m_Text_Info.m_nDescription_TID) : "");
}

void ClassChange_UI::UpdateBasicInfo() {
  const auto* const selected = kv_DataFactory::Class().Get(m_SelectedClassCID);
  SetClassComparisonInfo(this, selected);
  SetPlayerExpInfo({this, "base_"});
  qd_UIDataSettingHelper_Tab::SetStat_RoleIcons(this, selected);
}

void ClassChange_UI::UpdateSkillInfo() {
  // The level is the one the player has in the chosen class, which may differ from the level in
  // the present one.
  qd_UIDataSettingHelper_Tab::SetSkillListAuto(this, m_SelectedClassCID,
                                               playerStandingIn(m_SelectedClassCID).m_sClassLevel);
}

// --- The change ---

const kv_PCClassChangeInfoType* ClassChange_UI::selectedRow() const {
  // Looks the change up by class id, although the list takes its classes from m_cidChange_PCCID.
  // The key of a row must therefore equal the class it leads to, or the pages and the request
  // would not match the tile.
  return kv_DataFactory::PCClassChangeInfo().Get(m_SelectedClassCID);
}

// Uses the same test as the tiles, so a lit tile other than the present class can be confirmed.
// Items and quests are not looked at here, and the server may still refuse.
bool ClassChange_UI::IsCanClassChange() const {
  return m_SelectedClassCID > 0 && m_SelectedClassCID != presentClass() &&
         UserClassChangeHelper::IsCompleteActive(selectedRow());
}

void ClassChange_UI::UpdateConfirmButton() { m_confirm->SetEnable(IsCanClassChange()); }

void ClassChange_UI::OnClickBtnConfirm() {
  if (!IsCanClassChange()) return;
  // Off while the dialog is open, so that a second tap does not open another. Cancelling runs the
  // test again and sets the button by its result.
  m_confirm->SetEnable(false);
  PopupHelper::confirm(localText(kv_ConstTIDs::CLASSCHANGE_SIGN), {this, [this] { send(); }},
                       {this, [this] { UpdateConfirmButton(); }});
}

// After a refusal the button stays off until the player's data change or another class is chosen.
void ClassChange_UI::send() {
  // Tested again because the choice or the player's data may have changed while the dialog was
  // open.
  if (IsCanClassChange())
    kv_NetworkUtil::PhysicalSocket().Send(CPacket_PC_CLASS_CHANGE_REQ{ClassCID(m_SelectedClassCID)});
}

void ClassChange_UI::OnSendChange() { qd_LoadingBarHelper::AwaitAnswer(); }

void ClassChange_UI::OnRecvChange(int formerClass) {
  kv_PlayerSe::Play(CHANGED_SOUND);
  kv_UIMgr::INST->ckey_active<ClassChange_Cut_UI>(UIFileCID::ClassChange_Cut, this,
                                                  [formerClass](ClassChange_Cut_UI& cut) {
                                                    // Set before StartCut, which draws the old class at
                                                    // once. The number is captured by value, so it does
                                                    // not depend on this call still running.
                                                    cut.OrgClass = formerClass;
                                                    cut.StartCut();
                                                  });
}

void ClassChange_UI::EndClassChange() {
  // Has to come before UpdateClassList, which searches its rows for this id. After a change the
  // model already holds the new class, so that one is selected.
  m_SelectedClassCID = presentClass();
  UpdateClassList();
  m_tabs.show(CHANGE_INFO);
}
