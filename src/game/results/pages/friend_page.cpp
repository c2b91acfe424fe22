/*
 * Fills the list of players met on a mission. RecvMissionRewardPoint() empties the list and takes
 * one of two paths: after a single mission it sends a request and waits for
 * RecvOtherUserInfoResponse(), after a multiplayer one it reads the running mission's party at
 * once. Both paths end in add(), which builds a row with the button handler that sends the friend
 * request. add() reads m_cidMission, so the mission must be stored before either path starts.
 */
#include "game/results/pages/friend_page.h"

#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/dragon_tables.h"
#include "data/tables/world/mission_tables.h"
#include "game/battle/step_mission_play.h"
#include "game/fillers/characters/character_fillers.h"
#include "game/friends/friend_helper.h"
#include "game/results/pages/friend_invite_tile.h"
#include "player/social/friend_model.h"
#include "player/user_db.h"
#include "protocol/messages/friend_messages.h"
#include "protocol/network_util.h"
#include "rules/stats/elements.h"
#include "ui/lists/list_control.h"
#include "ui/text/text_markup.h"
#include "ui/ui_mgr.h"

namespace {

// The element follows from the class and the equipped weapon, and together with the tier it gives
// the dragon's id. The result may be null, which formsOf() allows for.
const kv_DragonFormInfoType* dragonOf(const COtherUserData& user) {
  const int element = qd_CharStatsHelper::GetCharElementalType(user.m_nClass, user.m_nEquipWeaponItemCID);
  return kv_DataFactory::DragonFormInfo().Get(qd_CharStatsHelper::GetDragonCid(element, user.m_sDragonTier));
}

// In the order of the row document's forms.
std::vector<kv_UIValue> formsOf(const COtherUserData& user, const kv_ClassInfoType& itsClass,
                                const kv_MissionExInfoType* mission) {
  using namespace qd_UIDataSettingHelper;
  const bool isFriend = kv_UserDB::FriendModel().IsAcceptExist(user.m_wstrOtherUserName);
  // This form is for display. The friend lookup above and the request in add() use the raw name.
  const std::string name = kv_TextMarkup::plain(user.m_wstrOtherUserName);
  const auto* const dragon = dragonOf(user);
  const Looks looks = looksOf(user.m_nClass, user.m_sGender, user.m_nEquipWeaponItemCID);
  // Values are matched by position, so one inserted in the middle shifts all that follow. Without
  // a dragon the name falls back to text id 0 and the element to -1.
  return {looks.classIcon,
          shortLevelText(user.m_sClassLevel),
          localText(itsClass.m_Text_Info.m_nName_TID),
          !isFriend,
          shortLevelText(user.m_sLevel),
          name,
          isFriend,
          name,
          shortLevelText(user.m_sDragonLv),
          localText(dragon ? dragon->m_nName_TID : 0),
          dragon ? int(dragon->m_eDP_Elemental_Type) : -1,
          looks.skillIcon,
          looks.skillName,
          FriendHelper::pointsFor(isFriend, mission),
          isFriend,
          !isFriend,
          !isFriend};
}

}  // namespace

void MissionRewardResult_Friend::InitializedCall() {
  FriendResultPage::InitializedCall();
  isPatternBG = true;
  bind("list_friends", m_list_friends);
  m_list_friends->setItemRendererClass<Friend_Invite_Tile>();
}

// Those that were left are still open underneath.
void MissionRewardResult_Friend::DeActivatingCall() {
  for (const UIFileCID page : {UIFileCID::MissionResult_Win, UIFileCID::RewardResult_Exp, UIFileCID::RewardResult_Money,
                               UIFileCID::RewardResult_Item})
    kv_UIMgr::INST->ckey_deActive(page);
  // awaits() is false while this is empty, so an answer that comes after closing is not claimed by
  // this page.
  m_awaited.clear();
  FriendResultPage::DeActivatingCall();
}

void MissionRewardResult_Friend::RecvMissionRewardPoint(int missionCid, bool isSingleMission, int /*friendPoint*/) {
  m_cidMission = missionCid;
  m_awaited.clear();
  m_list_friends->DataProvider().removeAll();
  if (isSingleMission) askForHelper();
  else listParty();
}

// --- After a single mission ---

void MissionRewardResult_Friend::askForHelper() {
  const FriendSkillUserData* const helper = kv_UserDB::FriendModel().GetActiveFriendSkillData();
  if (!helper) return;
  // Stored before sending, because awaits() compares the incoming answer with this name.
  m_awaited = helper->username;
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_OTHER_USER_INFO_REQ{.m_wstrOtherUserName = m_awaited});
}

void MissionRewardResult_Friend::RecvOtherUserInfoResponse(const CPacket_OTHER_USER_INFO_RES& answer) {
  // The wait is over whether the answer is good or an error, so this comes before the check.
  m_awaited.clear();
  if (answer.m_sErrorCode == 0) add(answer.m_OtherUserData, 0, true);  // else the page stays empty
}

// --- After a multiplayer mission ---

void MissionRewardResult_Friend::listParty() {
  const Step_MissionPlay* const mission = Step_MissionPlay::running();
  if (!mission) return;
  // profileOf() turns party data into the type that the server's answer carries, so add() can
  // serve both paths.
  for (const MultiUserInfo& user : mission->party().presentUsers())
    add(FriendHelper::profileOf(user.UserData, user.WeaponItemCID), user.m_infoUID, false);
  centreList();
}

void MissionRewardResult_Friend::centreList() {
  kv_ListControl& list = *m_list_friends;
  const kv_ItemRenderer* const row = list.GetItemRenderer(list.GetFirstItemRendererDataIndex());
  const int count = list.DataProvider().length();
  if (!row || count == 0 || !list.Parent()) return;
  // There is one gap fewer than rows: three rows of 200 with gaps of 10 take 620, and in a parent
  // 1000 wide the list starts at 190.
  const int length = row->width() * count + list.itemgab() * (count - 1);
  Set_UIControl_pos_x("list_friends", (list.Parent()->width() - length) / 2);
}

// --- Rows ---

// Nobody without a class that the tables know.
void MissionRewardResult_Friend::add(const COtherUserData& user, std::uint32_t uid, bool isSingle) {
  const auto* const itsClass = kv_DataFactory::Class().Get(user.m_nClass);
  if (!itsClass) return;
  const auto row = kv_Make<FriendInvitation>();
  row->dataform = formsOf(user, *itsClass, kv_DataFactory::MissionEx().Get(m_cidMission));
  // The handler keeps its own copy of the name, since the user is a reference that may be gone
  // when the button is pressed.
  row->eventform = {{this, [this, name = user.m_wstrOtherUserName] { sendRequest(name); }}};
  row->user_uid = uid;
  row->is_single = isSingle;
  row->comment = user.m_wstrComment;
  row->user_name = user.m_wstrOtherUserName;
  m_list_friends->DataProvider().addItem(row);
}

// Goes by name and not by uid, so it also works for the helper of a single mission, whose uid is
// 0.
void MissionRewardResult_Friend::sendRequest(const std::string& userName) {
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_FRIEND_CONTACT_REQ{.m_wstrUserName = userName});
}
