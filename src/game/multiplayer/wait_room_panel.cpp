/*
 * Ties a panel of the wait room to its controls and switches what it shows. bindLeader and
 * bindVisitor choose the control ids, share bind and then empty the panel, so one of them has to
 * run before the other methods. showPlayer and show set m_Uid first, since both UpdatePartnerIcon
 * and the click for details look the partner up by it. On a visitor's panel showGroups picks one
 * of three groups: the user, the search, or the button that invites.
 */
#include "game/multiplayer/wait_room_panel.h"

#include "data/constants/const_tids.h"
#include "data/data_factory.h"
#include "data/tables/characters/fellow_tables.h"
#include "game/actors/players/multiplayer/multi_user.h"
#include "game/actors/players/multiplayer/partner_stat_storage.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/multiplayer/wait_room_screen.h"
#include "game/scenes/icon_defs.h"
#include "game/scenes/panel.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "ui/controls/bitmap_button.h"
#include "ui/controls/icon.h"
#include "ui/text/text_label.h"

using qd_UIDataSettingHelper::localText;
using qd_UIDataSettingHelper::SetEnableUI;

void ReadyItem::bind(kv_CoreLayerUI& room, const MemberCard::Ids& ids, const std::string& mark,
                     const std::string& notice, const std::string& click) {
  m_card.bind(room, ids);
  room.bind(mark, m_icn_PartnerIconSub);
  room.bind(notice, m_grp_PartnerSelecting);
  room.FindCustomId_Safety(click).SetInputEnable(true);
  // The callback captures this, so the panel must stay at its address for as long as the room can
  // report clicks.
  room.onClick(click, [this] { showPartnerDetails(); });
}

void ReadyItem::bindLeader(kv_CoreLayerUI& room) {
  bind(room,
       {.classIcon = "ID_UserClassIcon",
        .dragonIcon = "ID_UserDragonIcon",
        .elementIcon = "ID_UserElemental",
        .partnerIcon = "ID_UserPartnerIcon",
        .noPartner = "ID_UserLabel_NoPartner",
        .classLevel = "ID_UserClassLv",
        .dragonLevel = "ID_UserDragonLv",
        .level = "ID_UserLv_1",
        .name = "ID_UserName",
        .comment = "ID_UserComment"},
       "ID_UserPartnerIconSub", "ID_UserPartnerSelectingGroup", "clickInfo");
  InitPlayerState();
}

void ReadyItem::bindVisitor(kv_CoreLayerUI& room, int slot) {
  // Appends the slot to a prefix: for slot 2, "ID_Check_" becomes "ID_Check_2".
  const auto id = [number = std::to_string(slot)](const char* prefix) { return prefix + number; };
  bind(room,
       {.classIcon = id("ID_PlayerIconClass_"),
        .dragonIcon = id("ID_PlayerIconDragon_"),
        .elementIcon = id("ID_PlayerIconElement_"),
        .partnerIcon = id("ID_PlayerPartner_"),
        .noPartner = id("ID_PlayerLabel_NoPartner_"),
        .classLevel = id("ID_PlayerClassLv_"),
        .dragonLevel = id("ID_PlayerDragonLv_"),
        .level = id("ID_PlayerLv1_"),
        .name = id("ID_PlayerName_"),
        .comment = id("ID_PlayerComment_")},
       id("ID_PlayerPartnerSub_"), id("ID_PlayerPartnerSelectingGroup_"), id("clickInfo_"));
  room.bind(id("ID_PlayerState_"), m_grp_PlayerStatus);
  room.bind(id("ID_PlayerMatch_"), m_grp_Match);
  room.bind(id("ID_PlayerMatch_Text_"), m_lb_MatchText);
  room.bind(id("ID_PlayerInvite_"), m_grp_Invite);
  room.bind(id("ID_btnFriend_"), m_btn_InviteFriend);
  room.bind(id("ID_PlayerReady_"), m_grp_StateReady);
  room.bind(id("ID_Check_"), m_img_ReadyCheck);
  // Comes after the bindings, as both calls write to the controls at once.
  InitPlayerState();
  InitGroupState();
}

// --- The user ---

void ReadyItem::InitPlayerState() {
  m_Uid = 0;
  m_card.clear();
  m_icn_PartnerIconSub->SetCategory(IconType::ETC_64);
  m_icn_PartnerIconSub->index = 0;
  SetSelectingPartnerNotice(false);
}

void ReadyItem::showPlayer() {
  m_Uid = kv_UserDB::UserStatusModel().UID();
  m_card.showPlayer();
  // The card has shown the partner already; this call adds the mark beside it, which belongs to
  // the panel and not to the card.
  UpdatePartnerIcon();
}

void ReadyItem::show(const MultiUser& user) {
  m_Uid = user.m_uid;
  // The user's data must have arrived, since value() is called without a check. A missing weapon
  // is passed as 0.
  m_card.show(user.m_cUser.value(), user.m_cEquipItem ? int(user.m_cEquipItem->m_cid) : 0);
  UpdatePartnerIcon();
}

// A fellow without a row leaves the mark as it is.
void ReadyItem::UpdatePartnerIcon() {
  const int fellowCid = partnerIconOf(m_Uid);
  m_card.showPartner(fellowCid);
  const kv_FellowNPCInfoType* const fellow = kv_DataFactory::Fellow().Get(fellowCid);
  if (!fellow) return;
  // A negative result means that this type has no mark: the control is hidden and its index left
  // alone.
  const int mark = teachingIcon(fellow->m_eFellowSpecificType);
  m_icn_PartnerIconSub->setVisible(mark >= 0);
  if (mark >= 0) m_icn_PartnerIconSub->index = mark;
}

void ReadyItem::SetSelectingPartnerNotice(bool bShow) { m_grp_PartnerSelecting->setVisible(bShow); }

void ReadyItem::showPartnerDetails() const {
  // The storage is asked directly, without the fallback of shownPartnerOf, so a click does nothing
  // until the storage has a partner for m_Uid.
  const CPartnerData* const partner = kv_SwitchingFellowStatStorage::INST().GetPartnerData(m_Uid, true);
  if (partner && partner->m_PartnerData.m_FellowUID != 0)
    ItemDetailViewHelper::ShowFellowInfoByData(partner->m_PartnerData.m_FellowCID, &partner->m_PartnerData);
}

// --- What a visitor's panel shows ---

void ReadyItem::showGroups(const kv_CoreControl* shown) {
  m_grp_PlayerStatus->setVisible(shown == m_grp_PlayerStatus.get());
  SetEnableUI(m_grp_Match.get(), shown == m_grp_Match.get());
  const bool invites = shown == m_grp_Invite.get();
  SetEnableUI(m_grp_Invite.get(), invites);
  SetEnableUI(m_btn_InviteFriend.get(), invites);
  // Also undoes stopInviting the next time DoInvite shows the group.
  m_btn_InviteFriend->SetEnable(invites);
}

void ReadyItem::InitGroupState() {
  showGroups(m_grp_Match.get());
  // showGroups does not touch the check or the ready group, so the check of a former user stays
  // until this resets it.
  m_img_ReadyCheck->setVisible(false);
  SetEnableUI(m_grp_StateReady.get(), false);
}

void ReadyItem::DoMatch(int waitMode) {
  using Room = Multi_WaitRoom_UI;
  showGroups(m_grp_Match.get());
  // A wait mode other than these two leaves the text that was set last.
  if (waitMode == Room::WAIT_MODE_AUTO) m_lb_MatchText->setText(localText(kv_ConstTIDs::MULTIWAITROOM_TEXT_ING_SEARCH));
  if (waitMode == Room::WAIT_MODE_FRIEND)
    m_lb_MatchText->setText(localText(kv_ConstTIDs::MULTIWAITROOM_TEXT_ING_INVITE));
}

void ReadyItem::DoInvite() { showGroups(m_grp_Invite.get()); }
// Asks the group itself, so there is no second flag to keep in step. stopInviting disables only
// the button and does not change this answer.
bool ReadyItem::invites() const { return m_grp_Invite->visible(); }
void ReadyItem::stopInviting() { m_btn_InviteFriend->SetEnable(false); }

void ReadyItem::DoPlayerView() { showGroups(m_grp_PlayerStatus.get()); }
void ReadyItem::showReadyCheck() { m_img_ReadyCheck->setVisible(true); }
