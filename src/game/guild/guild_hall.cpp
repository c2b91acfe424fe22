/*
 * Runs the screens on which a player founds or disbands a guild, and the popup that celebrates a
 * new one. While open, a hall screen listens to the guild model and rebuilds itself through
 * InitUI() on each change. Founding goes in steps: the name is checked by the server, the player
 * confirms, and a successful answer opens the popup, whose closing makes the hall ask for the new
 * guild's data. Requests go out through send(), and the OnSend and OnRecv methods begin and end
 * the lock around them.
 */
#include "game/guild/guild_hall.h"

#include "data/constants/const_tids.h"
#include "data/enums/character_types.h"
#include "data/enums/screen_ids.h"
#include "effect/effect_mgr.h"
#include "game/guild/guild_manager.h"
#include "game/scenes/forbidden_words.h"
#include "game/scenes/panel.h"
#include "game/scenes/popup_helper.h"
#include "player/social/guild_model.h"
#include "player/user_db.h"
#include "protocol/network_util.h"
#include "ui/core/ui_helper.h"
#include "ui/popups/dialog_closer.h"
#include "ui/text/text_markup.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::localText;
using qd_UIDataSettingHelper::Panel;
using TID = kv_ConstTIDs;

namespace {

constexpr std::uint32_t NAME_FREE_TID = 7120333, HAS_GUILD_TID = 7120807, FOUND_TID = 7120809, DISBAND_TID = 7120814,
                        DISBANDED_TID = 7120815;
constexpr std::uint32_t WHITE = 0xFFFFFF, RED = 0xFF0000;

const kv_GuildModel& guild() { return kv_UserDB::GuildModel(); }

void send(kv_MessageRef request) { kv_NetworkUtil::PhysicalSocket().Send(request); }

// The name was typed by a player, so it goes through plain() before it is joined to the question,
// which may carry markup of its own.
void ask(const std::string& name, std::uint32_t questionTid, kv_Call<> onYes) {
  PopupHelper::confirm(kv_TextMarkup::plain(name) + "\n" + localText(questionTid), std::move(onYes));
}

bool IsCanCreateGuild() { return !qd_GuildManager::IsJoinedGuild(); }
// Being in a guild is tested first, so the level in the model counts only while there is a guild.
bool IsCanDestroyGuild() {
  return qd_GuildManager::IsJoinedGuild() && guild().MemberLevel() == GuildMemberLevelType::Master;
}

// Gives callers a function without parameters, which the dialog after disbanding takes as its
// callback.
void askForGuild() { qd_GuildManager::SendGuildInfo(); }

}  // namespace

void GuildHall_UI::ActivedCall() {
  NPC_UI::ActivedCall();
  qd_GuildManager::SendGuildInfo(true);
  kv_UserDB::AddEventListener<&GuildHall_UI::OnUpdateInfo>(kv_EventType_Guild::UPDATE_INFO, this);
  kv_UserDB::AddEventListener<&GuildHall_UI::OnUpdateInfo>(kv_EventType_Guild::KICK, this);
  kv_UserDB::AddEventListener<&GuildHall_UI::OnUpdateMemberList>(kv_EventType_Guild::UPDATE_MEMBER_LIST, this);
  // Draws at once from what the model holds now. The answer to the request above arrives later and
  // draws again through the listeners.
  InitUI();
}

void GuildHall_UI::DeActivedCall() {
  // These must mirror the pairs of event and method in ActivedCall, or the model would go on
  // calling a closed screen.
  kv_UserDB::RemoveEventListener<&GuildHall_UI::OnUpdateInfo>(kv_EventType_Guild::UPDATE_INFO, this);
  kv_UserDB::RemoveEventListener<&GuildHall_UI::OnUpdateInfo>(kv_EventType_Guild::KICK, this);
  kv_UserDB::RemoveEventListener<&GuildHall_UI::OnUpdateMemberList>(kv_EventType_Guild::UPDATE_MEMBER_LIST, this);
  endTalk(true);
  NPC_UI::DeActivedCall();
}

// --- Founding ---

void GuildCreate_UI::InitializedCall() {
  NPC_UI::InitializedCall();
  m_name->bind(*this, "input_guild_name", "label_guild_name",
               {this, [this](const std::string& name) { UpdateButton(name); }});
  onClick("btn_guild_name", [this] { checkName(); });
  onClick("btn_confirm", [this] { askToFound(); });
}

void GuildCreate_UI::dispose() {
  m_name->dispose();
  GuildHall_UI::dispose();
}

void GuildCreate_UI::ActivedCall() {
  GuildHall_UI::ActivedCall();
  UpdateCartoonBox(GREETING);
}

void GuildCreate_UI::DeActivedCall() {
  m_name->close();
  GuildHall_UI::DeActivedCall();
}

void GuildCreate_UI::InitUI() {
  // This runs again on every news of the guild, so a player who gets into one while the screen is
  // open loses the input and sees the reason in red instead.
  const bool mayFound = IsCanCreateGuild();
  m_name->input().DefaultFormat().color = mayFound ? WHITE : RED;
  if (mayFound) m_name->open();
  else m_name->close(), m_name->input().setText(localText(HAS_GUILD_TID));
  // An empty name can't count as passed, so both the check and the confirm button stay off until
  // the player types.
  UpdateButton("");
}

void GuildCreate_UI::UpdateButton(const std::string& name) {
  // Only the exact name that the server accepted may be founded. After "Wolf" has passed, typing
  // "Wolfs" brings the check button back and turns confirm off; going back to "Wolf" restores the
  // passed state without a new request. The test for empty keeps a blank field from matching
  // before any name has passed.
  const bool hasPassed = !m_LastPassedName.empty() && name == m_LastPassedName;
  const Panel panel(this);
  panel.enable("btn_guild_name", !hasPassed);
  Set_UIEnable("btn_guild_name", !name.empty());
  panel.enable("btn_guild_name_activated", hasPassed);
  // The activated button only shows that the name has passed, so it takes no tap in either state.
  Set_UIEnable("btn_guild_name_activated", false);
  Set_UIEnable("btn_confirm", hasPassed);
}

void GuildCreate_UI::checkName() {
  const std::string name = m_name->name();
  // A forbidden word stops the check here, and no request is sent.
  if (const std::string* const word = EtcHelper::FilterChat(name)) warnOfWord(*word);
  else send(CPacket_GUILD_CHECK_NAME_REQ{name});
}

void GuildCreate_UI::OnSendCheckName(const CPacket_GUILD_CHECK_NAME_REQ& request) {
  m_lock->begin();
  // The answer is used only for its code, so the name it belongs to must be kept from the request.
  m_checkedName = request.m_wstrName;
}

void GuildCreate_UI::OnRecvCheckName(const CPacket_GUILD_CHECK_NAME_RES& answer) {
  if (!m_lock->end()) return;  // its page has been left meanwhile
  if (PopupHelper::refused(answer.m_sErrorCode)) return;
  m_LastPassedName = m_checkedName;
  // Compares with what the field holds now, which need not be the name that was checked.
  UpdateButton(m_name->name());
  qd_GuildManager::tell(NAME_FREE_TID);
}

void GuildCreate_UI::askToFound() {
  const std::string name = m_name->name();
  // The name is captured by value, so the guild gets the name shown in the question, whatever the
  // field holds when the player agrees.
  ask(name, FOUND_TID, [name] { send(CPacket_GUILD_MAKE_REQ{name}); });
}

void GuildCreate_UI::OnRecvCreate(const CPacket_GUILD_MAKE_RES& answer) {
  m_lock->end();
  // The hall doesn't ask for the guild's data yet; the popup does that through CompleteCreate()
  // when the player closes it.
  if (!PopupHelper::refused(answer.m_sErrorCode)) kv_UIMgr::INST->ckey_active(UIFileCID::GuildCreate_Complete);
}

void GuildCreate_UI::CompleteCreate() { askForGuild(); }

// --- The news ---

void GuildCreate_Complete_UI::InitializedCall() {
  Popup_UI::InitializedCall();
  onClick("btn_close", [this] { finish(); });
}

void GuildCreate_Complete_UI::ActivedCall() {
  Popup_UI::ActivedCall();
  // Set before the effect starts, because showAll() does nothing without it.
  m_isShown = true;
  Set_UIControlVisible("label_complete", false);
  Panel(this).foreignText("label_guild_name", guild().GuildName());
  Set_UIEnable("btn_close", false);
  // Without an effect manager nothing would ever call showAll(), and the close button would stay
  // off.
  if (!kv_EffectMgr::INST) return showAll();
  const auto& words = FindCustomId_Safety("label_complete");
  const kv_Matrix3D place = kv_Matrix3D::translation(words.local_x(), words.local_y());
  // The opening effect plays once, and its end leads to showAll(), which brings the words, the
  // looping effects and the close button.
  kv_EffectMgr::INST->PlayFromPath(&FindCustomId_Safety("group_effect"), "media/effect/ui_guild_make_popup01_1.eff.xml",
                                   DepthType::front, {.matrix = &place, .leaving = {this, [this] { showAll(); }}});
}

// The effect also ends when the popup is closed from outside.
void GuildCreate_Complete_UI::showAll() {
  if (!m_isShown) return;
  const auto& words = FindCustomId_Safety("label_complete");
  auto& back = FindCustomId_Safety("group_bg");
  const kv_Matrix3D place = kv_Matrix3D::translation(words.local_x(), words.local_y());
  const kv_Matrix3D middle = qd_UIHelper::middleOf(back);
  // The words and the button below appear even without effects, so the popup can still be closed.
  if (auto* const effects = kv_EffectMgr::INST) {
    effects->PlayFromPath(&FindCustomId_Safety("group_effect"), "media/effect/ui_guild_make_popup01_2.eff.xml",
                          DepthType::front, {.matrix = &place, .repeat = true});
    effects->PlayFromPath(&back, "media/effect/ui_itemreword_eff001_1.eff.xml", DepthType::back,
                          {.matrix = &middle, .repeat = true});
  }
  Set_UIControlVisible("label_complete", true);
  Set_UIEnable("btn_close", true);
}

void GuildCreate_Complete_UI::finish() {
  // The hall may have been closed meanwhile, and then there is nobody to tell.
  if (auto* const screen = kv_OpenScreen<GuildCreate_UI>(UIFileCID::GuildCreate)) screen->CompleteCreate();
  close();
}

void GuildCreate_Complete_UI::DeActivedCall() {
  // Cleared before the effects are stopped: should stopping the first one run its leaving
  // callback, showAll() returns at once instead of starting the looping effects on a closing
  // popup.
  m_isShown = false;
  for (const char* group : {"group_effect", "group_bg"})
    if (kv_EffectMgr::INST) kv_EffectMgr::INST->StopOwner(&FindCustomId_Safety(group));
  Popup_UI::DeActivedCall();
}

// --- Disbanding ---

void GuildDestroy_UI::InitializedCall() {
  NPC_UI::InitializedCall();
  onClick("btn_check", [this] { tick(true); });
  onClick("btn_checked", [this] { tick(false); });
  // The guild's name is read at the tap, so the question shows the current one.
  onClick("btn_confirm", [] { ask(guild().GuildName(), DISBAND_TID, [] { send(CPacket_GUILD_BREAK_REQ{}); }); });
}

void GuildDestroy_UI::InitUI() {
  // Must come first: tick() enables btn_check whoever the player is, and the next lines then take
  // it away from those who may not disband. News of the guild also lands here and so clears a
  // tick.
  tick(false);
  Panel(this).enable("btn_check", IsCanDestroyGuild());
  Panel(this).enable("label_cant", !IsCanDestroyGuild());
  // The master counts as a member, so 1 means that nobody else is left.
  Set_UIEnable("btn_check", guild().MemberCount() <= 1);
}

void GuildDestroy_UI::tick(bool isTicked) {
  Panel(this).enable("btn_check", !isTicked);
  Panel(this).enable("btn_checked", isTicked);
  Set_UIEnable("btn_confirm", isTicked);
}

void GuildDestroy_UI::OnRecvDestroy(const CPacket_GUILD_BREAK_RES& answer) {
  m_lock->end();
  // The guild is asked for again through the dialog's callback, not as soon as the answer comes.
  if (!PopupHelper::refused(answer.m_sErrorCode))
    kv_DialogCloser::tell("", localText(DISBANDED_TID), localText(TID::CONFIRM_OK), askForGuild);
}
