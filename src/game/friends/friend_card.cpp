#include "game/friends/friend_card.h"

#include "game/fillers/characters/character_fillers.h"
#include "protocol/records/profile_records.h"
#include "ui/controls/icon.h"
#include "ui/screens/layer_ui.h"
#include "ui/text/text_markup.h"

void FriendCard::show(kv_CoreLayerUI& layer, const COtherUserData& user, std::string_view classIcon,
                      std::string_view dragonIcon) {
  const auto looks = qd_UIDataSettingHelper::looksOf(user.m_nClass, user.m_sGender, user.m_nEquipWeaponItemCID);
  const auto icon = [&](std::string_view id, int category, int index) {
    layer.Set_UIIcon_Category_Index(id, kv_IconCategoryName(category), index);
  };
  icon(classIcon, IconType::CLASS, looks.classIcon);
  icon(dragonIcon, IconType::ELEMENTAL_DRAGON, looks.dragonIcon);
  icon("ID_friend_skill_icon", IconType::SKILL, looks.skillIcon);
  layer.Set_UILabelText("ID_friend_skill_name", looks.skillName);
  layer.Set_UILabelText("ID_pc_lv", levelText(user.m_sLevel));
  layer.Set_UILabelText("ID_pc_name", kv_TextMarkup::plain(user.m_wstrOtherUserName));
  layer.Set_UIControlVisible("ID_mark_pyx", user.m_bIsPYX_User);
  layer.Set_UIControlVisible("ID_group_online", user.m_bIsOnline);
  layer.Set_UIControlVisible("ID_group_offline", !user.m_bIsOnline);
}

std::string FriendCard::levelText(int level) { return "{#1Lv#}{#0" + std::to_string(level) + "#}"; }
