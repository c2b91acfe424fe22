/*
 * Lets the leader of a wait room tick friends in a list and passes their names to that room. Each
 * activation fills the list from the friend model, filtered by the room's mission and by who is
 * already there. Two parallel arrays hold the choice, as row indexes and as names, and must change
 * together, since the same position in both means the same friend. Inviting hands over the names,
 * cancelling tells the room so, and both then close the screen.
 */
#include "game/multiplayer/invite_friend_screen.h"

#include <algorithm>

#include "data/enums/screen_ids.h"
#include "data/tables/world/mission_tables.h"
#include "engine/second_tap.h"
#include "game/multiplayer/wait_room_screen.h"
#include "objects/result.h"
#include "player/social/friend_model.h"
#include "player/user_db.h"
#include "ui/documents/data_forms.h"
#include "ui/lists/list_control.h"
#include "ui/ui_mgr.h"

InviteFriend_UI::InviteFriend_UI() {
  modeless = false;
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { OnClickCancel(); }}));
}

void InviteFriend_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  bind("list_friend", m_list);
  bindOptional("label_nobody", m_nobody);
  m_list->setItemRendererClass<kv_TileFriendList>();
  on("list_friend", kv_EventType_UIEvent::CHANGE_SELECTION, [this] { OnListSelect(); });
  DataFormContainer().setEventFormSource({{this, [this] { OnClickCancel(); }}, {this, [this] { OnClickInvite(); }}});
}

void InviteFriend_UI::ActivedCall() {
  kv_CoreLayerUI::ActivedCall();
  InitFriendList();
  enableInviting(false);
}

void InviteFriend_UI::DeActivatingCall() {
  ClearFriendArray();
  enableInviting(false);
  kv_CoreLayerUI::DeActivatingCall();
}

void InviteFriend_UI::enableInviting(bool isEnabled) {
  Set_UIEnable("btn_2", isEnabled);
  Set_UIControlInputEnable("btn_2", isEnabled, isEnabled);
}

// --- Who can come ---

int InviteFriend_UI::CheckMissionEnteringLevel(const kv_MissionExInfoType& mission, int friendLevel) {
  const kv_MissionOpenConditionType& needs = mission.m_Condition;
  // Only a BaseLv condition looks at the friend's level, and meeting the value is enough: with 20
  // needed, level 19 fails and 20 passes.
  const bool isTooLow = needs.m_eEntering_Condition_Type == MissionConditionType::BaseLv &&
                        friendLevel < needs.m_nEntering_Condition_Value;
  return isTooLow ? kv_E_FAIL : kv_S_OK;
}

// The list that the brief has asked for may arrive while an older one shows.
void InviteFriend_UI::redraw() {
  // A refill renumbers the rows, and the choice is kept as row numbers, so ticks would then point
  // to other friends.
  if (m_arrSelectFriend.empty()) InitFriendList();
}

void InviteFriend_UI::InitFriendList() {
  m_list->setVisible(true);
  auto* const room = kv_WakeScreen<Multi_WaitRoom_UI>(UIFileCID::MultiReady);
  const kv_MissionExInfoType* const mission = room ? room->GetMissionInfo() : nullptr;
  if (!mission) return;
  std::vector<kv_TileFriendList::Row> rows;
  kv_UserDB::FriendModel().ForEach([&](const FriendDataEx& user) {
    // The index counts the rows that passed, not the friends looked at: if the second of three is
    // offline, the third gets 1.
    if (user.isFriend() && user.m_bIsOnline && !room->isHere(user.m_wstrUserName) &&
        CheckMissionEnteringLevel(*mission, user.m_sLevel) == kv_S_OK)
      rows.push_back({user, int(rows.size())});
    return true;
  });
  m_list->DataProvider().Set(rows);
  m_list->setVisible(!rows.empty());
  if (m_nobody) m_nobody->setVisible(rows.empty());
}

void InviteFriend_UI::ClearFriendArray() {
  m_list->DataProvider().removeAll();
  m_arrSelectFriend.clear();
  m_arrSelectFriendName.clear();
}

// --- Choosing ---

void InviteFriend_UI::OnListSelect() {
  const auto* const row = m_list->DataProvider().getItemAt<kv_TileFriendList::Row>(m_list->selectedIndex());
  if (!row) return;
  kv_SecondTap::noteDeed();  // a tick
  const auto chosen = std::ranges::find(m_arrSelectFriend, row->friendIndex);
  if (chosen != m_arrSelectFriend.end()) {
    // With rows 4, 7 and 2 chosen, a tap on 7 finds position 1, so name 1 goes too. The name goes
    // first because erasing the index invalidates the iterator.
    m_arrSelectFriendName.erase(m_arrSelectFriendName.begin() + (chosen - m_arrSelectFriend.begin()));
    m_arrSelectFriend.erase(chosen);
  } else if (m_arrSelectFriend.size() < MAX_CHOSEN) {
    // Once ten are chosen, a tap on a further row adds nothing, though a chosen one can still be
    // taken off.
    m_arrSelectFriend.push_back(row->friendIndex);
    m_arrSelectFriendName.push_back(row->friendData.m_wstrUserName);
  }
  if (!m_arrSelectFriend.empty()) enableInviting(true);
}

void InviteFriend_UI::OnClickInvite() {
  if (auto* const room = kv_WakeScreen<Multi_WaitRoom_UI>(UIFileCID::MultiReady))
    room->InviteWaiting(m_arrSelectFriendName);
  close();
}

void InviteFriend_UI::OnClickCancel() {
  ClearFriendArray();
  if (auto* const room = kv_AwakeScreen<Multi_WaitRoom_UI>(UIFileCID::MultiReady)) room->InviteCancel();
  close();
}
