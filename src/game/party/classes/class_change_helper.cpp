/*
 * Decides whether the player may take a class, tells of newly possible ones and keeps the record
 * of former classes. The tests hold a table row against the player's model, cleared missions,
 * completed quests and the warehouse; a list of qualifications counts as met when it is empty. The
 * notice runs through the whole table, marks what is new in local storage and opens one dialog for
 * all of it.
 */
#include "game/party/classes/class_change_helper.h"

#include <algorithm>

#include "data/constants/const_tids.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "files/local_storage.h"
#include "game/menu/navi_handler.h"
#include "game/scenes/panel.h"
#include "player/items/item_model.h"
#include "player/progress/mission_model.h"
#include "player/progress/quest_manager.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "ui/popups/dialog_closer.h"

using qd_UIDataSettingHelper::localText;
using Row = kv_PCClassChangeInfoType;

namespace UserClassChangeHelper {
namespace {

// Kept between calls, so that OpenNewClassNoticePopup can see whether its notice is still open. It
// is allocated and not freed, so no destructor runs for it when the program ends.
kv_DialogCloser& storyNotice = *new kv_DialogCloser;  // m_nNewClassNoticePopup

const kv_UserStatusModel& player() { return kv_UserDB::UserStatusModel(); }

bool isQuestCompleted(const std::string& name) {
  return kv_UserDB::QuestManager().GetCompleteQuestMap().contains(QuestCID::names().value(name));
}

// Looks at the history alone, not at the present class. The default level of 0 asks just whether
// the class is in it.
bool hasBeen(int classCid, int level = 0) {
  return std::ranges::any_of(player().formerClasses(), [=](const CClassData& former) {
    return former.m_ClassCID == classCid && former.m_sClassLevel >= level;
  });
}

// The two lists of a row have records and types of their own.
template <class Type>
bool isMet(Type type, const std::string& name) {
  // Missions and quests are looked up by name; a qualification of another type, such as None,
  // counts as met.
  if (type == Type::Mission) return isMissionCleared(name);
  return type != Type::Quest || isQuestCompleted(name);
}

bool hasItem(const kv_PCClassChangeConsumeItemListType& needed) {
  // An entry without an item id asks for nothing. Otherwise the stack must reach the count: for 10
  // needed, 10 will do, while 9 or no such item will not.
  if (needed.m_cidConsume_Item_CID == 0) return true;
  const kv_ItemBase* const item = kv_UserDB::ItemModel().GetWarehouseItem(needed.m_cidConsume_Item_CID);
  return item && item->stack() >= needed.m_nConsume_Item_Count;
}

// False for one of which the player was told before, on this device.
bool announce(int classCid) {
  // The marks are stored under the class id, one for each class, so a class announced earlier does
  // not hold back the notice of another.
  constexpr int MARKS = kv_StorageType::E_STORAGE_TYPE_CLASS_CHANGE_NEW;
  if (kv_LocalStorage::INST().Has(MARKS, std::uint32_t(classCid))) return false;
  kv_LocalStorage::INST().Set(MARKS, std::uint32_t(classCid), classCid);
  return true;
}

}  // namespace

// --- The notices ---

void CheckNewPcClassChange_NoticePopup() {
  bool isAnyNew = false;
  // The test stands before announce because announce writes the mark: the other way round, a class
  // not yet possible would be marked and its notice lost. The loop does not stop at the first hit,
  // so that all new classes are marked together and do not bring a dialog each on later calls.
  for (const Row& row : kv_DataFactory::PCClassChangeInfo())
    if (isCanUserClassChange(&row) && announce(row.m_cidKey)) isAnyNew = true;
  if (!isAnyNew || !kv_PopupManager::INST) return;
  kv_DialogCloser closer;
  closer.watch(kv_PopupManager::INST->PopupCommonDialog_Style_1(
      "pc_class_change_possible", localText(kv_ConstTIDs::NEW_USERCLASS_POSSIBLE_NOTICE),
      localText(kv_ConstTIDs::BTN_OK), closer.closing([] { NaviHandler::INSTANCE().OnUI_PCClassChange(); }),
      localText(kv_ConstTIDs::BTN_CANCEL), closer.closing()));
}

void OpenNewClassNoticePopup() {
  // Repeated calls while the notice is open do not pile up dialogs.
  if (storyNotice.isOpen()) return;
  storyNotice = kv_DialogCloser::tell("", localText(kv_ConstTIDs::NOT_STORY_CLEAR), localText(kv_ConstTIDs::BTN_OK));
}

// --- The tests ---

bool isMissionCleared(const std::string& missionName) {
  return kv_UserDB::MissionModel().IsCompleteMission(MissionCID::names().value(missionName));
}

bool isCanUserClassChange(const Row* row) {
  // The class level compared here is that of the present class, whichever it is.
  if (!row || player().Level() < row->m_nActive_BaseLevel || player().ClassLevel() < row->m_nActive_ClassLevel)
    return false;
  const int needed = row->m_cidActive_ClassType;
  if (needed != 0 && (player().ClassCID() != needed || !hasBeen(needed))) return false;
  return std::ranges::all_of(row->m_vecActive_Qualification, [](const auto& each) {
    return isMet(each.m_eActiveQualification_Type, each.m_ActiveQualification_Value);
  });
}

bool IsCompleteActive(const Row* row) {
  if (!row || !IsCompleteActiveClassLevel(*row)) return false;
  using Type = PCClassActiveQualificationType;
  const auto& all = row->m_vecActive_Qualification;
  // Entries of type None are passed over and the first real one decides. With None, mission A,
  // mission B, only A has to be cleared; with a quest first, or no real entry at all, the result
  // is true.
  const auto first =
      std::ranges::find_if(all, [](const auto& each) { return each.m_eActiveQualification_Type != Type::None; });
  return first == all.end() || first->m_eActiveQualification_Type != Type::Mission ||
         isMissionCleared(first->m_ActiveQualification_Value);
}

// Whoever has the level has, or had, the class.
bool IsCompleteActiveClassLevel(const Row& row) {
  const int needed = row.m_cidActive_ClassType;
  // Say class 5 is needed at level 30. A player now in class 7 passes with a former record of
  // class 5 at 32 and fails with one at 28; a player now in class 5 passes at 30.
  return needed == 0 || (player().ClassCID() == needed && player().ClassLevel() >= row.m_nActive_ClassLevel) ||
         hasBeen(needed, row.m_nActive_ClassLevel);
}

// Every part must hold: both levels, all qualifications for the change and all items. Unlike
// IsCompleteActive it does count quests, and it goes by the level of the present class.
bool isCanClassJobChange(const Row* row) {
  return row && player().Level() >= row->m_nClassChange_BaseLevel &&
         player().ClassLevel() >= row->m_nClassChange_ClassLevel &&
         std::ranges::all_of(row->m_vecChange_Qualification,
                             [](const auto& each) {
                               return isMet(each.m_eChangeQualification_Type, each.m_ChangeQualification_Value);
                             }) &&
         std::ranges::all_of(row->m_vecConsume_Item, hasItem);
}

// --- The history ---

void UpdateClassPrevInfoData() {
  // Works on a copy, which goes back to the model as a whole at the end.
  kv_List<CClassData> history = player().formerClasses();
  const CClassData present{player().ClassCID(), player().ClassLevel(), player().ClassExp()};
  bool isKnown = false;
  // A known class is overwritten, so it does not appear twice: with class 5 at level 10 in the
  // history, leaving it at 12 turns the entry into 12. A class not found there is appended.
  for (CClassData& former : history)
    if (former.m_ClassCID == present.m_ClassCID) former = present, isKnown = true;
  if (!isKnown) history.push_back(present);
  kv_UserDB::UserStatusModel().setFormerClasses(std::move(history));
}

}  // namespace UserClassChangeHelper
