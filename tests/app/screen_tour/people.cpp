// Friends, guild, letters, quests, and what the town tells.
#include "app/screen_tour/screen_tour.h"
#include "data/data_factory.h"
#include "data/tables/client/guide_tables.h"
#include "data/tables/world/building_tables.h"
#include "game/chat/chat_manager.h"
#include "game/friends/friend_code_popup.h"
#include "game/friends/profile_screen.h"
#include "game/guild/guild_invite_popups.h"
#include "game/guild/guild_manager.h"
#include "game/guild/guild_rank_popups.h"
#include "game/mail/letter_screen.h"
#include "game/mail/login_bonus_screen.h"
#include "game/quests/quest_icons.h"
#include "game/quests/quest_reward_screen.h"
#include "game/scenes/ticker/system_messages.h"
#include "game/story/information_layout_screen.h"
#include "game/town/step_hometown.h"
#include "player/progress/quest_manager.h"
#include "player/social/guild_model.h"
#include "player/user_db.h"
#include "protocol/network_util.h"
#include "support/journeys/town_robot.h"

// Tours what connects the player with others and with the town: friends, letters, chat, guild,
// quests, daily gifts and messages. Where a screen shows what somebody else did, that is supplied
// first, by a chat line, a server's packet or a direct setter, and then the screen is opened and
// looked at. Screens the back key closes are left by visit() or leave(), the stubborn ones by a
// named button, and a few are simply deactivated. tourGuildHall() changes the server's world, as
// it removes the guilds.
void ScreenTour::tourFriends() {
  navigation().OnUI_Friend(), visit(Id::FriendMain);
  wake<FriendCodePopup_UI>(Id::FriendCodePopup, [](auto& popup) { popup.setVisibleMode(popup.CONFIRM_MODE); });
  visit(Id::FriendCodePopup);
  wake<UserInfo_UI>(Id::UserInfo, [](auto& profile) { profile.SetMyUserData(); });
  visit(Id::UserInfo);

  navigation().OnUI_PostBox();
  see(Id::Postbox);
  Postbox_Write_UI::write("Osric"), visit(Id::Postbox_Write);
  leave(Id::Postbox);

  // Both lines are pushed before the chat opens, one from another player and one from ann, who is
  // the player here.
  Chatting_Mgr::INST().SetPushChattingMsg("Osric", "Who has seen my whetstone?", Chatting_Mgr::E_CHAT_TYPE_COMMON);
  Chatting_Mgr::INST().SetPushChattingMsg("ann", "It is in the mill.", Chatting_Mgr::E_CHAT_TYPE_COMMON);
  navigation().OnUI_Chat(), see(Id::ChattingMain);
  tap(Id::ChattingMain, "btn_chat_input");
  visit(Id::ChattingInput);
}

void ScreenTour::tourGuild() {
  navigation().OnUI_GuildMenu();
  see(Id::GuildMenu);
  const auto& members = kv_UserDB::GuildModel().MemberList();
  // The search compares the name inside each entry and not its key. Osric has to be a member of
  // the sample guild for this.
  const auto other = std::ranges::find(members, "Osric", [](auto& entry) { return entry.second.m_wstrUserName; });
  wake<GuildMemberLevelManage_UI>(Id::GuildMemberLevelManage, [=](auto& popup) { popup.setData(other->second); });
  see(Id::GuildMemberLevelManage);
  wake(Id::GuildMasterHandover), visit(Id::GuildMasterHandover, "btn_close");
  // The popup stayed open under the handover, which was woken above it, and can be left now that
  // the handover is closed.
  leave(Id::GuildMemberLevelManage, {Id::GuildMemberLevelManage, "btn_close"});
  wake(Id::GuildInvite), see(Id::GuildInvite);
  tap(Id::GuildInvite, "input_name"), type("hazel");
  wait(200);
  // Here the button that closes the popup is the one that confirms, so hazel's name must be typed
  // before. The confirmation then opens by itself.
  leave(Id::GuildInvite, {Id::GuildInvite, "btn_confirm"});
  visit(Id::GuildInviteConfirm, "btn_close");
  leave(Id::GuildMenu, TownRobot::hudItem(HudItemId::BACK));
}

void ScreenTour::tourGuildHall() {
  const auto* const hall = kv_DataFactory::BuildingLevelInfoData().Get(BuildingLevelCID::names().value("guild_hall_1"));
  navigation().OnUI_GuildDestroy(hall), visit(Id::GuildDestroy);
  // Leaving a guild is shown while there is one. Then the server's list is emptied and the client
  // asks again, so that founding a guild is opened by a player without one.
  server->world().m_vecGuild.clear();
  qd_GuildManager::SendGuildInfo();
  navigation().OnUI_GuildCreate(hall), visit(Id::GuildCreate);
  wake(Id::GuildCreate_Complete), see(Id::GuildCreate_Complete);
  wait(1500);
  leave(Id::GuildCreate_Complete, {Id::GuildCreate_Complete, "btn_close"});
  server.push("ann", CPacket_GUILD_INVITE_NOTIFY{"Owls"});
  // The packet takes a while to arrive. The popup is woken after the model holds the invitation,
  // so that it has something to show.
  until([] { return kv_UserDB::GuildModel().InviteNotify(); });
  wake(Id::GuildInviteNotify), visit(Id::GuildInviteNotify, "btn_cancel");
}

void ScreenTour::tourNews() {
  kv_QuestManager& quests = kv_UserDB::QuestManager();
  const int brook = QuestCID::names().value("brook_2");
  screen<QuestIcon_UI>(Id::QuestIcon).OpenQuestInfoUI(brook);
  visit(Id::Quest, "btn_close");
  kv_WakeScreen<QuestReward_UI>(Id::QuestReward)->SetQuestRewardInfo(quests.GetQuest(brook));
  visit(Id::QuestReward);
  navigation().OnUI_Achievement(), visit(Id::Achievement);

  Step_Hometown::FUNC_HomeTownLevelUp(), visit(Id::HomeTownLevelUp);
  kv_WakeScreen<LoginBonus>(Id::LoginBonus)->SetLoginBonusItem(SampleServer::DATE, 1, 3, 2, 0);
  navigation().OnUI_LoginBonus();
  // Either the text or a popup's close button ends the wait. The popup is closed first, and the
  // bonus screen is then visited.
  until([&] { return sees("Days in a row: 3") || sees(Target::inPopup("btn_close")); });
  wait(500);
  look("what today brings", {});
  tap(Target::inPopup("btn_close"));
  visit(Id::LoginBonus);
  wake(Id::OptionSetting), visit(Id::OptionSetting);
  wake(Id::PrepareLogin), see(Id::PrepareLogin);
  // The back key does not close this screen but brings up a question, so visit() will not do here.
  // The question is cancelled and the screen deactivated directly.
  back();  // asks whether to quit
  wait(500);
  look("the way out", {});
  tap("Cancel");
  kv_UIMgr::INST->ckey_deActive(Id::PrepareLogin);

  const auto& guide = *kv_DataFactory::Information().Get(InformationCID::names().value("journey_brook"));
  // The panel gets the layout of a real guide from the tables.
  wake<InformationLayout_UI>(Id::InformationLayout,
                             [&](auto& panel) { panel.SetLayout(guide.m_OpenSituation.m_Layout); });
  see(Id::InformationLayout);
  kv_UIMgr::INST->ckey_deActive(Id::InformationLayout);
  wake(Id::Navigation), see(Id::Navigation);  // which nobody sees: guides ask it for the menu's buttons
  kv_UIMgr::INST->ckey_deActive(Id::Navigation);
  // The message opens its own screen, so nothing is woken before see().
  EtcHelper::PrintSystemMessage("The ferry to Lanternport leaves in ten minutes.");
  see(Id::SystemMessage);
  kv_UIMgr::INST->ckey_deActive(Id::SystemMessage);
}
