/*
 * Checks the items around the edge of the screen: which ones a set shows, what they display, which
 * events they raise and where their buttons lead. Tests change sets through the one HudManager; an
 * attached listener writes each event into a log that is compared as text. Refreshes are queued,
 * so the log is complete only after they are flushed, and a test that reads the screen first lets
 * the robot step or wait. HudHandler takes part only in the tests that call listen, and there it
 * fills items with the player's data and opens screens.
 */
#include <fmt/format.h>

#include "base/events/event_helper.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/client/menu_tables.h"
#include "game/menu/hud_manager.h"
#include "game/menu/navi_manager.h"
#include "game/menu/navi_node_ids.h"
#include "game/places/hud_handler.h"
#include "player/social/guild_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "support/changed_row.h"
#include "support/journeys/living_layers.h"
#include "support/robot/robot.h"
#include "ui/animation/animator.h"
#include "ui/documents/data_forms.h"
#include "ui/ui_mgr.h"

namespace {

using Id = HudItemId;
using Event = kv_EventType_HUD;

HudManager& hud() { return HudManager::INSTANCE(); }
// The reference is good only as long as the manager keeps this item, so it is fetched anew for
// each use and not stored across a Restore.
HudItem& item(int id) { return *kv_Ref(hud().GetHUDItem(id)); }
kv_CoreLayerUI& screen(int id) { return *kv_Ref(item(id).HUDItemUI()); }
Target part(int id, const std::string& path = "btn_control", Where where = Where::current()) {
  return {screen(id), path, where};
}

struct Ears : kv_IBase {
  std::string log;
  void onClear() { log += "clear "; }
  void onEvent(kv_Event& event, int id) { log += fmt::format("{}:{} ", event.type.text, id); }
  // Hands out the log and empties it, so each comparison covers the events since the last call.
  std::string take() {
    for (int twice = 0; twice < 2; ++twice) qd_EventHelper::ForceFlush();  // the refreshes, then what they raise
    return std::exchange(log, {});
  }
};

struct Hud : testing::Test {
  Robot robot;
  const kv_Ref<Ears> ears = kv_Make<Ears>();

  void SetUp() override {
    robot.start();
    hud().addEventListener<&Ears::onClear>(Event::CLEAR_HUD, ears.get());
    for (const auto* event : {&Event::ACTIVE_HUD, &Event::ACTIVE_HUD_ITEM, &Event::INACTIVE_HUD_ITEM,
                              &Event::UPDATE_HUD_ITEM, &Event::BUTTON_FUNC})
      hud().addEventListener<&Ears::onEvent>(*event, ears.get());
  }
  // Brings a set to rest and throws its events away, so that a test begins with an empty log.
  void show(int set) { hud().ActiveHUD(set), robot.wait(300), ears->take(); }
};

TEST_F(Hud, AChangeOfTheSetShowsAndHidesEachItemOnce) {
  show(HUDCID::MissionPlay_Stage);
  hud().ActiveHUD(HUDCID::Fishing_Basic);
  // PAUSE is already on its way out with the change of the set. Asking again must not raise a
  // second event: the log below holds inactivehuditem:5 once.
  hud().InactiveHUDItem(Id::PAUSE);
  // It takes no input from this moment on, although it is still to be seen until the queued
  // refresh has run.
  EXPECT_FALSE(screen(Id::PAUSE).inputchildren);
  EXPECT_TRUE(robot.sees(part(Id::PAUSE)));
  EXPECT_EQ(ears->take(), "clear activehud:16 inactivehuditem:5 activehuditem:9 activehuditem:2 ");
  // CHAT is neither shown nor hidden by this change, as the log proves, so it must stay fully
  // visible and not fade in anew.
  EXPECT_FALSE(screen(Id::CHAT).animator()->IsPlayedAnimation());
  EXPECT_EQ(screen(Id::CHAT).getProperty("LocalColor.MA").number(), 1);
  EXPECT_FALSE(robot.sees(part(Id::PAUSE)));

  item(Id::MAIL).setIsActivated(true);  // behind the manager's back
  // The log below has the showing of 21 but no hiding of it, since the manager did not show this
  // item itself.
  hud().InactiveHUDItem(Id::MAIL);
  // No set has this number: the old items are hidden, no activehud event is raised, and there is
  // no current set afterwards.
  hud().ActiveHUD(99);
  EXPECT_EQ(ears->take(), "clear activehuditem:21 inactivehuditem:2 inactivehuditem:9 ");
  EXPECT_EQ(hud().CurHUD(), nullptr);
}

TEST_F(Hud, CountsAndAlarmsShowAndComeToTheTop) {
  show(HUDCID::HomeTown_Stage);
  EXPECT_FALSE(robot.sees(part(Id::FRIENDS, "group_noti")));
  // The second round sets the same values again and must stay silent, while the screen goes on
  // showing them.
  for (const char* const told : {"updatehuditem:8 updatehuditem:3 ", ""}) {  // the second time nothing is new
    item(Id::FRIENDS).setNotiCount(150), item(Id::BUILDINGS).setAlarm(true);
    EXPECT_EQ(ears->take(), told);
    // The label stops at 99; the item itself keeps the 150, as is checked further down.
    EXPECT_EQ(robot.text(part(Id::FRIENDS, "label_noti")), "99");
    EXPECT_TRUE(robot.sees(part(Id::BUILDINGS, "group_alarm")));
  }

  hud().RestoreZOrder();
  robot.step();
  // Gives a place in the list of active layers, where a later one lies above an earlier one. The
  // list holds kv_Refs, so get is applied to compare plain pointers.
  const auto height = [&](int id) {
    return std::ranges::find(kv_UIMgr::INST->ActivatedUIs(), &screen(id), &kv_Ref<kv_CoreLayerUI>::get);
  };
  EXPECT_GT(height(Id::FRIENDS), height(Id::BUILD));  // which the set names last

  // Restore builds the screens anew, and what the old ones displayed has to be carried over.
  hud().Restore();
  EXPECT_EQ(item(Id::FRIENDS).NotiCount(), 150u) << "a change of place is no news";
  EXPECT_TRUE(item(Id::BUILDINGS).Alarm());
  show(HUDCID::HomeTown_Stage);
  item(Id::FRIENDS).setNotiCount(0);
  EXPECT_FALSE(robot.sees(part(Id::FRIENDS, "group_noti")));
}

TEST_F(Hud, TwentyRestoresWithRefreshesQueuedLeaveNothingBehindButAGuestScreen) {
  const auto guest = kv_UIMgr::INST->CreateUI_Immediately("None", nullptr, UILayerGroup::NORMAL);
  const auto before = livingLayers();
  for (int entry = 0; entry < 20; ++entry) {
    // Added afresh in each round, because Restore has done away with the CHAT screen that held it
    // before. The guest belongs to somebody else and must not go with its parent.
    screen(Id::CHAT).AddChild(guest);
    hud().ActiveHUD(HUDCID::HomeTown_Stage);
    // Even rounds restore with the first set's refreshes still queued. Odd rounds let them run and
    // queue those of a second set, so both cases meet a Restore.
    if (entry % 2) ears->take(), hud().ActiveHUD(HUDCID::HomeTown_Content);
    hud().Restore();
    // A refresh left over from before must not report on items that have been replaced.
    EXPECT_EQ(ears->take().find("huditem"), std::string::npos);
  }
  EXPECT_EQ(livingLayers(), before);
  EXPECT_TRUE(kv_UIMgr::INST->ActivatedUIs().empty());
  EXPECT_FALSE(guest->IsGone());
}

TEST_F(Hud, AnItemWithoutItsDocumentOnlyKeepsItsFlags) {
  const ChangedRow row(kv_DataFactory::HUDItemInfo().Get(Id::MONEY));
  row->m_Layout = "media/ui/bin/lost.ui.xml";
  // The missing file is reported as trouble, which would otherwise count against the test.
  robot.expect(Trouble::FILE, row->m_Layout);
  HudHandler::INSTANCE().listen();
  // Comes after the change of the row, since the items read their layout as they are made.
  hud().Restore();
  hud().ActiveHUD(HUDCID::Metropolis_Content);
  item(Id::MONEY).setNotiCount(1);
  // One clear comes from Restore and one from ActiveHUD. MONEY, 2, still reports its new count but
  // is never announced as shown, having no screen.
  EXPECT_EQ(ears->take(), "clear clear activehud:4 updatehuditem:2 activehuditem:12 ");
  EXPECT_TRUE(item(Id::MONEY).IsActivated());
}

TEST_F(Hud, NoItemOfTheSampleCoversAnotherOrTheMenu) {
  // Lets the item for net cafes appear too, which is then part of the comparison.
  hud().hasNetCafe = [] { return true; };
  for (const kv_HUDInfoType& set : kv_DataFactory::HUDInfo()) {
    hud().ActiveHUD(set.m_cidKey);
    NaviManager::INSTANCE().ClearActiveNodeAll();
    // These sets share the screen with two bars of the menu, so the bars have to be up when the
    // boxes are compared.
    if (set.m_cidKey == HUDCID::HomeTown_Stage || set.m_cidKey == HUDCID::Metropolis_Stage) {
      EXPECT_TRUE(item(Id::NET_CAFE).IsActivated());
      for (const int bar : {NaviNodeId::HOME_BAR, NaviNodeId::BUILDINGS_BAR}) NaviManager::INSTANCE().ActiveNode(bar);
    } else if (item(Id::BACK).IsActivated() && !item(Id::ENERGY).IsActivated()) {
      NaviManager::INSTANCE().ActiveNode(NaviNodeId::FORMATION);
    }
    robot.wait(300);
    std::vector<kv_Rectangle> boxes;
    for (const auto& layer : kv_UIMgr::INST->ActivatedUIs()) {
      // Where a layer has such a list, the list's own box is compared and not that of the whole
      // layer.
      kv_CoreControl* const list = layer->FindCustomId("list_child");
      const kv_Rectangle box = robot.box(list ? *list : *layer);
      // Compared with the boxes before it only, which covers each pair once.
      for (const kv_Rectangle& other : boxes) EXPECT_TRUE(box.intersection(other).isEmpty()) << layer->GetRes();
      boxes.push_back(box);
    }
  }
}

TEST_F(Hud, TheHandlerFillsItemsAndOffersSomeOnlyAtTimes) {
  HudHandler::INSTANCE().listen();
  show(HUDCID::HomeTown_Stage);
  CLoginUserData user;
  user.m_UserBasicInfo.m_wstrUserName = "Robin";
  user.m_UserBasicInfo.m_sLevel = 12;
  user.m_StatusInfo.m_nBrem = 1234567;
  kv_UserDB::UserStatusModel().UpdateLevelUp(user);
  robot.step();
  EXPECT_EQ(robot.text(part(Id::MONEY, "label_name")), "Robin");
  EXPECT_EQ(robot.text(part(Id::MONEY, "label_lv")), "12");
  EXPECT_EQ(robot.text(part(Id::MONEY, "label_brem")), "1,234,567");

  // Replaces the text's source by a fixed one, since the real one would change with time.
  screen(Id::ENERGY).DataFormContainer().setDataFormSource({"(02:30) 8/50"});
  item(Id::ENERGY).Update();
  robot.step();
  EXPECT_TRUE(robot.sees("(02:30) 8/50"));

  for (const int id : {Id::CHANNEL, Id::GUILD, Id::GUILD_INVITATION}) EXPECT_FALSE(robot.sees(part(id))) << id;
  ears->take();
  // The item is active but not visible. A tap 20 in from its corner must raise no event.
  const kv_Rectangle unseen = robot.box(part(Id::GUILD));
  robot.tapAt({unseen.x + 20, unseen.y + 20});
  EXPECT_EQ(ears->take(), "");

  kv_UserDB::GuildModel().OnRecvInviteNotify({});
  item(Id::GUILD).Update();
  robot.step();
  EXPECT_TRUE(robot.sees(part(Id::GUILD_INVITATION)));
  kv_UserDB::GuildModel().OnRecvInfo({.m_wstrGuildName = "Owls", .m_sMemberCount = 1, .m_sMaxMemberCount = 30});
  // Update makes the handler look at the guild again. The invitation depends on that too, and now
  // that there is a guild it must hide.
  item(Id::GUILD).Update();
  robot.step();
  EXPECT_FALSE(robot.sees(part(Id::GUILD_INVITATION))) << "no member can follow it";
  kv_UserDB::GuildModel().ClearAll();
  kv_UserDB::GuildModel().ClearInviteNotify();
  item(Id::GUILD).Update();
  robot.step();
  EXPECT_FALSE(robot.sees(part(Id::GUILD_INVITATION)));
}

TEST_F(Hud, ATapThatIsStillUnderWayAsThePlaceIsLeftOpensNothing) {
  kv_UIMgr::INST->ckey_registCid(UIFileCID::OptionSetting, nullptr, "None", UILayerGroup::TOP);
  for (const bool isLeft : {false, true}) {
    HudHandler::INSTANCE().listen();
    show(HUDCID::HomeTown_Stage);
    // Raises the event a tap would raise. Its effect comes later, and leave gets in between: the
    // screen may open only in the round without it.
    hud().dispatchEventWith(Event::BUTTON_FUNC, Id::OPTIONS);
    if (isLeft) HudHandler::INSTANCE().leave();
    robot.wait(300);
    EXPECT_EQ(robot.isOpen(UIFileCID::OptionSetting), !isLeft);
    kv_UIMgr::INST->ckey_force_sleep(UIFileCID::OptionSetting);
  }
}

TEST_F(Hud, ButtonsLeadToTheirScreens) {
  HudHandler::INSTANCE().listen();
  kv_UserDB::GuildModel().OnRecvInviteNotify({});
  const std::pair<int, UIFileCID> ways[] = {
      {Id::OPTIONS, UIFileCID::OptionSetting}, {Id::FRIENDS, UIFileCID::FriendMain},
      {Id::MISSIONS, UIFileCID::MultiMatch},   {Id::MAIL, UIFileCID::Postbox},
      {Id::NET_CAFE, UIFileCID::NetCafePop},   {Id::GUILD_INVITATION, UIFileCID::GuildInviteNotify}};
  for (const auto& [id, target] : ways) {
    kv_UIMgr::INST->ckey_registCid(target, nullptr, "None", UILayerGroup::TOP);  // unless it is built by now
    // With a single item left on the screen, no other can lie over the button that is tapped.
    hud().ClearHUD();
    hud().ActiveHUDItem(id);
    robot.tap(part(id));
    robot.until([&, target = target] { return robot.isOpen(target); });
    kv_UIMgr::INST->ckey_force_sleep(target);
  }

  // The same button opens its bar and closes it again.
  show(HUDCID::HomeTown_Stage);
  for (const bool opens : {true, false}) {
    robot.tap(part(Id::BUILDINGS));
    robot.wait(300);
    EXPECT_EQ(robot.sees("Decorate"), opens);
  }
}

}  // namespace
