/*
 * Fills a tile with one invitation: the comment of a player who came alone, or else the fellow of
 * the inviting partner. setData() stores the item, and partner() looks the partner up from it each
 * time, for the display and again at a click.
 */
#include "game/results/pages/friend_invite_tile.h"

#include "data/constants/const_tids.h"
#include "game/actors/players/multiplayer/partner_stat_storage.h"
#include "game/fillers/characters/character_fillers.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/fillers/row_item.h"
#include "ui/text/text_markup.h"

using namespace qd_UIDataSettingHelper;

void Friend_Invite_Tile::InitializedCall() {
  kv_TileControl::InitializedCall();
  // Bound only where the layout has the control.
  if (FindCustomId("group_partner_portrait")) onClick("group_partner_portrait", [this] { openPartner(); });
}

void Friend_Invite_Tile::setData(kv_ListItem item) {
  const auto* const invitation = takeItem<FriendInvitation>(*this, std::move(item));
  if (!invitation) return;
  const bool isSingle = invitation->is_single;
  // Has to follow takeItem(), since partner() works from the data stored in the tile.
  showPartner(partner());
  Set_UIControlVisible("group_partner", !isSingle);
  Set_UIControlVisible("group_profile", isSingle);
  const std::string& comment = invitation->comment;
  if (isSingle)
    Set_UILabelText("label_player_profile",
                    comment.empty() ? localText(kv_ConstTIDs::FRIEND_HELLO) : kv_TextMarkup::plain(comment));
}

// Null for one who came alone.
const CPartnerData* Friend_Invite_Tile::partner() const {
  const auto* const invitation = dataAs<FriendInvitation>();
  if (!invitation || invitation->is_single || invitation->user_uid == 0) return nullptr;
  const CPartnerData* const found = kv_SwitchingFellowStatStorage::INST().GetPartnerData(invitation->user_uid, true);
  // A partner whose fellow id is 0 counts as none, so callers get either null or one with a fellow
  // to show.
  return found && found->m_PartnerData.m_FellowUID != 0 ? found : nullptr;
}

void Friend_Invite_Tile::showPartner(const CPartnerData* partner) {
  // Without a partner the fellow's fields are not filled; the lines below switch to the labels for
  // none instead.
  if (partner) SetFellowInfo({this, "", "_partner"}, &partner->m_PartnerData);
  for (const char* const id : {"label_none", "label_no_partner"}) Set_UIControlVisible(id, !partner);
  for (const char* const id : {"icon_portrait_partner", "group_info"}) Set_UIControlVisible(id, partner != nullptr);
}

void Friend_Invite_Tile::openPartner() {
  if (const CPartnerData* const shown = partner())
    ItemDetailViewHelper::ShowFellowInfoByData(shown->m_PartnerData.m_FellowCID, &shown->m_PartnerData);
}
