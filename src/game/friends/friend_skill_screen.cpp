/*
 * Lets the player choose whose skill to take into a mission. InitFriendSkill stores the mission
 * and the call that starts it, then asks the server for strangers unless the model has them. The
 * answer, a time limit or a request that is not sent all lead to refresh, which lists ready
 * friends and then strangers. confirm stores the chosen name in the friend model before it starts
 * the mission. A wait locks the input, so each way out of it has to go through endWaiting.
 */
#include "game/friends/friend_skill_screen.h"

#include <algorithm>

#include "base/events/event_helper.h"
#include "base/time/time_helper.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/world/mission_tables.h"
#include "game/fillers/characters/character_fillers.h"
#include "game/friends/friend_helper.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "player/social/friend_model.h"
#include "player/user_db.h"
#include "ui/lists/list_control.h"
#include "ui/text/text_markup.h"

namespace {

// One who lends a skill, as a row of the list.
class Lender final : public kv_FormItem {
 public:
  Lender(std::string userName, int login, std::vector<kv_UIValue> values)
      : kv_FormItem(std::move(values)), name(std::move(userName)), lastLogin(login) {}
  // The name as the model knows it, for comparing and for SetFriendSkillUser. The row's values
  // hold it prepared as text for the label.
  const std::string name;
  const int lastLogin;
};
using Lenders = std::vector<kv_Ref<Lender>>;

// Nothing for a class without a row, and for a name that is listed already.
template <class User>
void add(Lenders& lenders, const User& user, const std::string& name, bool isFriend, int lastLogin,
         const kv_MissionExInfoType& mission) {
  if (!kv_DataFactory::Class().Get(user.m_nClass) ||
      std::ranges::any_of(lenders, [&](const auto& lender) { return lender->name == name; }))
    return;
  const auto looks = qd_UIDataSettingHelper::looksOf(user.m_nClass, user.m_sGender, user.m_nEquipWeaponItemCID);
  // The values have no names, so their order must fit the tile's layout. The last two are
  // opposites, for the parts that differ between friends and strangers.
  lenders.push_back(kv_Make<Lender>(
      name, lastLogin,
      std::vector<kv_UIValue>{looks.classIcon, "Lv", user.m_sClassLevel, "Lv", user.m_sLevel,
                              kv_TextMarkup::plain(name), looks.skillName,
                              "+" + std::to_string(FriendHelper::pointsFor(isFriend, &mission)), isFriend, !isFriend}));
}

Lenders readyFriends(const kv_MissionExInfoType& mission) {
  Lenders lenders;
  // Whole seconds, rounded down: 5999 becomes 5, which is enough for a skill ready at 5 but not
  // for one ready at 6.
  const std::int64_t now = qd_TimeHelper::GetRealTickCount() / 1000;
  kv_UserDB::FriendModel().ForEach([&](const FriendDataEx& user) {
    if (user.isFriend() && now >= user.GetFriendSkillReusedTime())
      add(lenders, user, user.m_wstrUserName, true, user.m_nLastLoginTime, mission);
    return true;
  });
  // Latest login first. This must precede the cut below, so that those who played most recently
  // are the ones kept.
  std::ranges::stable_sort(lenders, std::greater{}, [](const auto& lender) { return lender->lastLogin; });
  // A negative constant counts as 0. Cast directly, -1 would become a huge number and nothing
  // would be cut.
  const auto most = std::size_t(std::max(kv_ConstVars::FRIENDSKILL_MAX_VISIBLE_FRIEND, 0));
  if (lenders.size() > most) lenders.erase(lenders.begin() + std::ptrdiff_t(most), lenders.end());
  return lenders;
}

// One more than the constant says is looked at, whether it is listed or not.
void addStrangers(Lenders& lenders, const kv_MissionExInfoType& mission) {
  int seen = 0;
  kv_UserDB::FriendModel().ForEach_RandomUser([&](const COtherUserData& user) {
    // Friends are in the list already, so a stranger of the same name is dropped and the friend's
    // points stand. The login of 0 has no effect, as strangers are not sorted.
    add(lenders, user, user.m_wstrOtherUserName, false, 0, mission);
    // With a constant of 3, seen reaches 1, 2 and 3 and the loop goes on; at 4 it stops, after
    // four users. A constant of 0 still looks at one.
    return ++seen <= kv_ConstVars::FRIENDSKILL_MAX_VISIBLE_RANDOM;
  });
}

}  // namespace

Friend_Skill_UI::Friend_Skill_UI() {
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { close(); }}));
}

void Friend_Skill_UI::dispose() {
  // A screen closed during the wait would otherwise leave the indicator behind, and the input
  // locked.
  endWaiting();
  kv_CoreLayerUI::dispose();
}

void Friend_Skill_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  modeless = false;
  bind("list_friends", m_list_friends);
  m_list_friends->setItemRendererClass<Friend_Skill_Tile>();
  onClick("btn_confirm", [this] { confirm(); });
  onClick("btn_cancel", [this] { close(); });
  kv_UserDB::AddEventListener<&Friend_Skill_UI::refresh>(kv_EventType_Friend::UPDATE_RANDOM_USER, this);
}

// Needs the list that InitializedCall binds, so it must run after that.
void Friend_Skill_UI::InitFriendSkill(int missionCid, const kv_Call<>& start) {
  m_cidMission = missionCid;
  m_funcClickStart = start;
  askForStrangers();
}

void Friend_Skill_UI::askForStrangers() {
  constexpr double LONGEST_WAIT_MS = 5000;
  m_list_friends->setVisible(false);
  // Old rows go before the question, so a refresh after it finds no earlier choice and selects the
  // first row.
  m_list_friends->DataProvider().removeAll();
  // No wait begins when strangers are at hand or the request was not sent; the list is then filled
  // at once with what there is.
  if (kv_UserDB::FriendModel().IsCapaRandomUser() || !FriendHelper::ReqRandomUserList()) return refresh();
  m_isWaiting = true;
  m_question.begin();
  qd_LoadingBarHelper::StartSemiLoading();
  const auto goOnWithout = [this] {
    // When the answer has come in time, refresh has cleared the question and the timer does
    // nothing. Otherwise the list is shown without new strangers.
    if (m_question.isUnderWay()) refresh();
  };
  qd_EventHelper::DispatchEvent(LONGEST_WAIT_MS, {this, goOnWithout});
}

void Friend_Skill_UI::redraw() {
  // While the question is still under way neither branch applies, and the wait simply goes on.
  if (!m_isWaiting) refresh();
  else if (!m_question.isUnderWay()) askForStrangers();
}

void Friend_Skill_UI::endWaiting() {
  m_question.clear();
  // The flag is cleared as it is read, so the indicator is ended only if this screen was waiting.
  // refresh and dispose can therefore call this at any time.
  if (std::exchange(m_isWaiting, false)) qd_LoadingBarHelper::EndSemiLoading();
}

void Friend_Skill_UI::refresh() {
  endWaiting();
  m_list_friends->setVisible(true);
  // Held by reference count, because the row leaves the list with Set below while its name is
  // still needed for the comparison.
  const kv_Ref chosen(m_list_friends->DataProvider().getItemAt<Lender>(m_list_friends->selectedIndex()));
  Lenders lenders;
  // Without a row for the mission the list stays empty, and confirm then starts with nobody.
  if (const auto* const mission = kv_DataFactory::MissionEx().Get(m_cidMission)) {
    lenders = readyFriends(*mission);
    addStrangers(lenders, *mission);
  }
  m_list_friends->DataProvider().Set(lenders);
  if (lenders.empty()) return;
  const auto again =
      std::ranges::find_if(lenders, [&](auto& lender) { return chosen && lender->name == chosen->name; });
  // Keeps the earlier choice if that player is still listed, else takes the first row, so a filled
  // list has a selection.
  m_list_friends->setSelectedIndex(again == lenders.end() ? 0 : int(again - lenders.begin()));
}

void Friend_Skill_UI::confirm() {
  const kv_ListCollection& rows = m_list_friends->DataProvider();
  const Lender* const chosen = rows.getItemAt<Lender>(m_list_friends->selectedIndex());
  // Rows without a selection stop here. An empty list goes on, with an empty name for nobody.
  if (rows.length() > 0 && !chosen) return;
  // The start call may close or dispose of this screen; the reference keeps it alive until close
  // below.
  const kv_Ref held(this);
  // Set before the start, so that the mission finds the choice already made.
  kv_UserDB::FriendModel().SetFriendSkillUser(chosen ? chosen->name : "");
  // Called through a copy, so the call survives even if the member is replaced while it runs.
  const kv_Call<> start = m_funcClickStart;
  start();
  close();
}

void Friend_Skill_Tile::InitializedCall() {
  kv_ItemRenderer::InitializedCall();
  bind("panel_normal", m_panel_normal);
  bind("panel_selected", m_panel_select);
}

void Friend_Skill_Tile::setData(kv_ListItem item) {
  // Noted before the move, which leaves item empty. A tile without a row is disabled.
  const bool isShown = item != nullptr;
  kv_ItemRenderer::setData(std::move(item));
  qd_UIDataSettingHelper::SetEnableUI(this, isShown);
}

void Friend_Skill_Tile::mark(bool isSelected) {
  m_panel_normal->SetVisible_NoAnim(!isSelected);
  m_panel_select->SetVisible_NoAnim(isSelected);
}
