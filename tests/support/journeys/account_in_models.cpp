/*
 * Rebuilds the server's records from what the client's models hold, and compares the two as text.
 * The readers fill one Account from the models of kv_UserDB, and worldInModels() adds the events
 * and banners. differencesFromModels() blanks in its copy of the server's account what the models
 * cannot know, writes both worlds out with the same worldText(), and reports the lines that only
 * one side has. A field that the client does not keep must therefore be blanked there, or it shows
 * up as a difference.
 */
#include "support/journeys/account_in_models.h"

#include <gtest/gtest.h>

#include <set>
#include <sstream>

#include "data/enums/screen_types.h"
#include "data/enums/world_types.h"
#include "player/buff_models.h"
#include "player/fellows/fellow_model.h"
#include "player/items/equip_model.h"
#include "player/items/item_model.h"
#include "player/progress/achievement_manager.h"
#include "player/progress/game_event_model.h"
#include "player/progress/information_model.h"
#include "player/progress/mission_model.h"
#include "player/progress/quest_manager.h"
#include "player/social/guild_model.h"
#include "player/status_model.h"
#include "player/town/hometown_model.h"
#include "player/user_db.h"
#include "server/world.h"

namespace {

// Gear and stacked goods share the warehouse and are told apart by their class. What is worn comes
// from the equip model and is added after it, with a stack of 0.
void readItems(Account& seen) {
  const auto addGear = [&](const kv_EquipableItemBase& item, int stack) {
    seen.m_vecGear.push_back({item.itemCID(), item.itemUID(), stack, item.Sharpness()});
    const CItemWEffectData bonuses{item.itemCID(),
                                   item.itemUID(),
                                   int(item.addATK_Random()),
                                   int(item.addDEF_Random()),
                                   int(item.addHP_Random()),
                                   int(item.addCRT_RATE_Random()),
                                   int(item.addCRT_Value_Random())};
    // The bonuses are recorded only for gear that has an effect in the item model, so gear without
    // one gives no line of zeros.
    if (kv_UserDB::ItemModel().GetEquipableItemEffect(item.itemUID())) seen.m_vecBonus.push_back(bonuses);
  };
  for (const auto& item : kv_UserDB::ItemModel().GetWarehouse()) {
    if (const auto* gear = dynamic_cast<const kv_EquipableItemBase*>(item.get())) addGear(*gear, gear->stack());
    else seen.m_vecStack.push_back({item->itemCID(), item->itemUID(), item->stack()});
  }
  // The list can hold null for a place where nothing is worn.
  for (const auto& worn : kv_UserDB::EquipModel().GetEquipItemList(seen.uid(), true))
    if (worn) addGear(*worn, 0);
}

void readFellows(Account& seen) {
  kv_FellowModel& fellows = kv_UserDB::FellowModel();
  for (const auto& [uid, fellow] : fellows.FellowInfos()) seen.m_vecFellow.push_back(fellow);
  // Formations are kept by number in the model but in one flat list in the account, so they are
  // joined; their order does not matter to the comparison.
  for (const auto& [number, formation] : fellows.FormationInfos())
    seen.m_vecFormation.insert(seen.m_vecFormation.end(), formation.begin(), formation.end());
  // Checks the model against itself: its own count must match the fellows it lists.
  EXPECT_EQ(fellows.GetFellowNum(), std::ssize(seen.m_vecFellow));
}

void readTown(Account& seen) {
  const kv_HometownModel& town = kv_UserDB::HometownModel();
  // Each getter fills a list of pointers to the model's own records. They are copied here, so the
  // account does not depend on the model afterwards. The getter is passed as a member pointer, and
  // the record's type follows from the list.
  const auto read = [&]<class Record>(kv_List<Record>& list, auto fill) {
    std::vector<const Record*> held;
    (town.*fill)(held);
    for (const Record* record : held) list.push_back(*record);
  };
  seen.m_Town = {town.Level(), town.Exp(), town.MainZoneCID()};
  read(seen.m_vecBuilding, &kv_HometownModel::GetBuildingDataRefList);
  read(seen.m_vecDecoration, &kv_HometownModel::GetAdormentDataRefList);
  read(seen.m_vecResident, &kv_HometownModel::GetNpcDataRefList);
}

void readProgress(Account& seen) {
  // The quest manager is asked for every cid of the key table, and those it does not have are
  // skipped.
  kv_KeyTable(CIDType::QuestCID).ForEachCIDs([&](int cid) {
    const kv_Quest* const quest = kv_UserDB::QuestManager().GetQuest(cid);
    if (!quest) return;
    seen.m_vecQuest.push_back({cid, quest->Status()});
    if (quest->Status() == QuestStatusType::Complete) return;  // its counts mean nothing any more
    // Counts of 0 are left out, and differencesFromModels() drops them from the server's side too;
    // otherwise an objective not yet begun would count as a difference.
    for (const auto& [index, action] : quest->Action())
      if (action.Count() != 0) seen.m_vecObjective.push_back({cid, index, action.Count()});
  });
  const kv_AchievementManager& achievements = kv_UserDB::AchievementManager();
  // Achievements in progress and completed ones lie apart in the manager, but share one list in
  // the account.
  for (const int id : achievements.sortIndexList()) seen.m_vecAchievement.push_back(*achievements.GetProgressing(id));
  for (const auto& [id, achieved] : achievements.completeList()) seen.m_vecAchievement.push_back(achieved);
  kv_KeyTable(CIDType::MissionCID).ForEachCIDs([&](int cid) {
    if (const auto* cleared = kv_UserDB::MissionModel().GetMissionHistory(cid))
      seen.m_vecClearedMission.push_back(*cleared);
  });
  kv_KeyTable(CIDType::InformationGroupCID).ForEachCIDs([&](int cid) {
    if (kv_UserDB::InformationModel().CheckGroupState(cid, kv_EInformationGroupState::E_COMPLETE))
      seen.m_vecSeenGuide.push_back({cid});
  });
}

// The user's data goes in first, because readItems() asks for the worn gear by the uid it holds.
// The guild's name is then taken from the guild model, so that this model is compared as well.
Account accountInModels() {
  const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  Account seen{player.UserName(), player.userData(), player.formerClasses()};
  seen.m_User.m_UserBasicInfo.m_wstrGuildName = kv_UserDB::GuildModel().GuildName();
  seen.m_vecCoupon = kv_UserDB::CouponModel().GetCouponListData();
  seen.m_vecCouponBuff = kv_UserDB::CouponBuffModel().GetBuffListData();
  seen.m_vecBuff = kv_UserDB::BuffModel().GetBuffListData();
  readItems(seen), readFellows(seen), readTown(seen), readProgress(seen);
  return seen;
}

// The world with that one account.
World worldInModels() {
  const kv_GameEventModel& offers = kv_UserDB::GameEventModel();
  World seen{.m_vecAccount = {accountInModels()}};
  // Both loops include their last type, so a type added after NPC or GACHA would not be read until
  // the bound is moved. A type can have several events but only one banner.
  for (int type = GameEventType::SINGLE_MISSION; type <= GameEventType::NPC; ++type)
    for (const CGameEventData* event : offers.Find_GameEvents(type)) seen.m_vecGameEvent.push_back(*event);
  for (int type = GameBannerType::SINGLE_MISSION; type <= GameBannerType::GACHA; ++type)
    if (const CGameBannerData* banner = offers.Find_GameBanner(type)) seen.m_vecBanner.push_back(*banner);
  return seen;
}

// The lines of its file, in an order that is the same on both sides.
std::multiset<std::string> linesOf(const World& world) {
  // A multiset keeps equal lines apart: a line that stands twice on one side and once on the other
  // still leaves one difference. It is also sorted, which set_difference requires.
  std::multiset<std::string> lines;
  std::istringstream text(worldText(world));
  for (std::string line; std::getline(text, line);) lines.insert(line);
  return lines;
}

}  // namespace

// The account comes by value, so the blanking below does not touch the server's own. Every blanked
// field must get the value that accountInModels() leaves in it, since even an unlike default would
// make a line differ.
std::string differencesFromModels(const World& world, Account account) {
  // The models give the user's name in place of the account's, so the server's side takes it too.
  account.m_strName = account.m_User.m_UserBasicInfo.m_wstrUserName;  // all that the client knows
  account.m_nEnergyDate = 0;                                          // what no model holds
  account.m_nLoginDate = 0;
  account.m_unPartnerUID = 0;
  account.m_StartingGuild = {};
  account.m_Contacts = {};                                    // they are asked for when the player is in the town
  account.m_vecFish.clear();                                  // and these by the pond
  account.m_vecLetter.clear(), account.m_vecPresent.clear();  // the mailbox is no model
  account.m_Run = {};
  account.m_vecInteraction.clear();
  // The counterpart of readProgress(), which skips counts of 0.
  std::erase_if(account.m_vecObjective, [](const auto& objective) { return objective.m_sCount == 0; });
  account.m_DailyBonus = {}, account.m_nCouponDate = 0, account.m_vecDraws.clear();
  account.m_Ledger = {}, account.m_nPlatform = 0;
  // The points go back to the default of a new Account instead of a literal, as that is what the
  // client's side has.
  account.m_bAcceptedTerms = false, account.m_nPoints = Account{}.m_nPoints, account.m_nAgeBracket = 0;
  // Only this account is written, whatever others the world has; the events and banners are the
  // world's.
  const auto server =
      linesOf({.m_vecGameEvent = world.m_vecGameEvent, .m_vecBanner = world.m_vecBanner, .m_vecAccount = {account}});
  const auto client = linesOf(worldInModels());
  std::string text;
  // Called once in each direction, as set_difference gives only what the first range has beyond
  // the second.
  const auto note = [&](const char* side, const auto& these, const auto& others) {
    std::vector<std::string> only;
    std::ranges::set_difference(these, others, std::back_inserter(only));
    for (const std::string& line : only) text += side + line + "\n";
  };
  note("only the server:", server, client), note("only the client:", client, server);
  return text;
}
