/*
 * Fills the controls that describe one member: icons, levels, name, greeting and partner. bind
 * must come first, because clear and the show methods write straight through the references it
 * stores. showPlayer hands the local user's data to show, which ends with the partner icon that
 * partnerIconOf derives from shownPartnerOf.
 */
#include "game/multiplayer/member_card.h"

#include "data/actor_records.h"
#include "game/actors/players/multiplayer/partner_stat_storage.h"
#include "game/fillers/characters/character_fillers.h"
#include "game/fillers/player_lookups.h"
#include "player/fellows/fellow_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "ui/controls/icon.h"
#include "ui/screens/custom_id_provider.h"
#include "ui/text/text_label.h"
#include "ui/text/text_markup.h"

using namespace qd_UIDataSettingHelper;

// The condition reads as (told, or not the player) ? told : own. A stored entry thus wins, another
// user without one gives null, and only the player's own uid falls back to FellowModel.
const CPartnerData* shownPartnerOf(std::uint32_t userUid) {
  const CPartnerData* const told = kv_SwitchingFellowStatStorage::INST().GetPartnerData(userUid, true);
  return told || userUid != kv_UserDB::UserStatusModel().UID() ? told : kv_UserDB::FellowModel().GetPartnerData();
}

// A partner record whose m_FellowUID is 0 counts as no partner, and its m_FellowCID is not used.
int partnerIconOf(std::uint32_t userUid) {
  const CPartnerData* const partner = shownPartnerOf(userUid);
  return partner && partner->m_PartnerData.m_FellowUID != 0 ? int(partner->m_PartnerData.m_FellowCID) : 0;
}

void MemberCard::bind(kv_CustomIdProvider& screen, const Ids& ids) {
  screen.bind(ids.classIcon, m_class);
  screen.bind(ids.dragonIcon, m_dragon);
  screen.bind(ids.elementIcon, m_element);
  screen.bind(ids.partnerIcon, m_partner);
  screen.bind(ids.noPartner, m_noPartner);
  screen.bind(ids.classLevel, m_classLevel);
  screen.bind(ids.dragonLevel, m_dragonLevel);
  screen.bind(ids.level, m_level);
  screen.bind(ids.name, m_name);
  screen.bind(ids.comment, m_comment);
  // The categories are set once here. Later calls change only the index, which is a number within
  // the category.
  m_class->SetCategory(IconType::CLASS);
  m_dragon->SetCategory(IconType::ELEMENTAL_DRAGON);
  m_element->SetCategory(IconType::ELEMENTAL);
  m_partner->SetCategory(IconType::FELLOW);
}

// m_noPartner keeps its visibility here, since only showPartner changes it.
void MemberCard::clear() {
  for (const auto& icon : {m_class, m_dragon, m_element, m_partner}) icon->index = 0;
  for (const auto& label : {m_classLevel, m_dragonLevel, m_level, m_name, m_comment}) label->setText("");
}

void MemberCard::showPlayer() {
  constexpr std::uint32_t OWN = 0xFFE933;
  show(kv_UserDB::UserStatusModel().CloneUserData(), playerWeaponCid(), OWN);
}

void MemberCard::show(const CUserData& user, int weaponCid, std::uint32_t nameColour) {
  const Looks looks = looksOf(user.m_nClass, user.m_sGender, weaponCid);
  m_class->index = looks.classIcon;
  m_dragon->index = looks.dragonIcon;
  m_element->index = looks.elementIcon;
  m_classLevel->setText("{#1Lv#} " + std::to_string(user.m_sClassLevel));
  m_dragonLevel->setText("{#1Lv#} " + std::to_string(user.m_sDragonLv));
  m_level->setText(shortLevelText(user.m_sLevel));
  // Set on each call, because a card that showed the player before would otherwise keep that
  // colour for the next member.
  m_name->DefaultFormat().color = nameColour;
  m_name->setText(kv_TextMarkup::plain(user.m_wstrUserName));
  m_comment->setText(greetingOf(user.m_wstrComment));
  showPartner(partnerIconOf(user.m_ActorBasicInfo.m_uid));
}

void MemberCard::showPartner(int fellowCid) {
  m_partner->index = fellowCid;
  m_noPartner->setVisible(fellowCid == 0);
}
