/*
 * Builds and keeps the two-line label over a user in the metropolis. The colour functions compare
 * the user with the player's friend and guild models, and SetMetroEntityHeaderText turns the
 * results into text formats that the marked-up text refers to by number. MetroHeader creates the
 * label when the user comes into view, disposes of it when the user leaves, and rebuilds it when
 * its colour is out of date.
 */
#include "game/actors/players/metropolis/metro_header.h"

#include "data/constants/const_vars.h"
#include "game/actors/players/metropolis/metro_user.h"
#include "game/actors/players/player.h"
#include "player/social/friend_model.h"
#include "player/social/guild_model.h"
#include "player/user_db.h"
#include "ui/core/control_factory.h"
#include "ui/text/text_label.h"
#include "ui/text/text_markup.h"

namespace {

bool isPlayer(const Net_User& user) { return dynamic_cast<const IPlayer*>(&user) != nullptr; }

// The player is no Metro_User, so its guild comes from the guild model; a user of any other type
// counts as having none.
std::string guildOf(const Net_User& user) {
  if (isPlayer(user)) return kv_UserDB::GuildModel().GuildName();
  const auto* const other = dynamic_cast<const Metro_User*>(&user);
  return other ? other->GuildName() : "";
}

kv_TextFormat formatIn(std::uint32_t color) {
  kv_TextFormat format;
  format.size = 18;
  format.color = color;
  format.align = kv_TextAlignType::CENTER;
  format.bold = true;
  format.leading = format.letterSpacing = format.leftMargin = 0;
  format.rightMargin = 40;
  return format;
}

}  // namespace

namespace EntityHelper {

std::uint32_t GetMetroHeaderTextColor(const Net_User& user) {
  if (isPlayer(user)) return kv_ConstVars::ENTITYHELPER_METRO_COLOR_SELF;
  return kv_UserDB::FriendModel().IsAcceptExist(user.Name()) ? kv_ConstVars::ENTITYHELPER_METRO_COLOR_FRIEND
                                                             : kv_ConstVars::ENTITYHELPER_METRO_COLOR_OTHER;
}

std::uint32_t GetMetroHeaderGuildTextColor(const Net_User& user) {
  const std::string guild = guildOf(user);
  // Tested before the comparison, or two users without a guild would pass for members of the same
  // one.
  if (guild.empty()) return 0;
  return guild == kv_UserDB::GuildModel().GuildName() ? kv_ConstVars::GUILD_METRO_USER_SAME_GUILD_COLOR
                                                      : kv_ConstVars::GUILD_METRO_USER_GUILD_COLOR;
}

// Other people chose these names, so marks in them are only text.
std::string GetMetroHeaderText(const Net_User& user) {
  // A user Ann of the guild Owls gives {#1Owls#}, a line break and {#0Ann#}. Without a guild the
  // first line is empty and the name stays on the second.
  return "{#1" + kv_TextMarkup::plain(guildOf(user)) + "#}\n{#0" + kv_TextMarkup::plain(user.Name()) + "#}";
}

void SetMetroEntityHeaderText(const Net_User& user, kv_TextLabel& label) {
  kv_TextGraphics& text = label.textGraphic();
  // The old formats go first because the numbers in the text follow the order of adding: 0 is the
  // name, 1 the guild.
  text.RemoveTextFormatAll();
  text.AddFormat(formatIn(GetMetroHeaderTextColor(user)));
  text.AddFormat(formatIn(GetMetroHeaderGuildTextColor(user)));
  label.setText(GetMetroHeaderText(user));
  label.Field().setMultiline(true);
  label.setTextHAlign(kv_TextAlignType::CENTER);
  label.setTextVAlign(kv_TextAlignType::BOTTOM);
  text.setTextEllipsis(false);
  label.Field().setAutoSize(platform::TextField::AutoSize::Left);
  label.AddFilter({.color = 0x000000, .alpha = 1, .blurX = 3, .blurY = 3, .strength = 4, .quality = 1});
  // Measured only after text, formats and auto-size are set, and rounded up so that a width of
  // 80.2 gets 81 and nothing is cut off.
  label.setWidth(int(std::ceil(label.Field().width())));
  label.setHeight(int(std::ceil(label.Field().height())));
  text.Flush();
}

}  // namespace EntityHelper

void MetroHeader::setInView(bool inView) {
  if (inView && !m_label) {
    m_label = kv_ControlFactory::Create<kv_TextLabel>();
    EntityHelper::SetMetroEntityHeaderText(m_user, *m_label);
  } else if (!inView && m_label) {
    std::exchange(m_label, nullptr)->dispose();
  }
}

void MetroHeader::invalidate(bool force) {
  // Only the name's colour is compared, so a change of guild alone needs force. Without a label
  // there is nothing to do, as the next one is built from current data.
  if (!m_label || (!force && m_label->DefaultFormat().color == EntityHelper::GetMetroHeaderTextColor(m_user))) return;
  setInView(false);
  setInView(true);
}
