/*
 * Changes the player's equipment, dragon or buffs in the shared user data, then opens the player
 * screen and checks what it tells. The screen is closed and opened again after a change, so that
 * it is filled from the new data. Reopening also returns to the first page, so a test of another
 * page has to tap its tab again.
 */
#include "data/enums/item_types.h"
#include "data/enums/screen_ids.h"
#include "game/fillers/items/item_icon.h"
#include "game/party/player_info_screen.h"
#include "player/buff_models.h"
#include "player/status_model.h"
#include "protocol/messages/dragon_messages.h"
#include "protocol/messages/shop_messages.h"
#include "support/stages/item_stage.h"

namespace {

struct PlayerInfo : testing::Test {
  PlayerInfo() { open(); }

  // Closing comes first, with time to finish, so that the screen really opens anew instead of
  // staying as it is.
  void open() {
    kv_UIMgr::INST->ckey_deActive(UIFileCID::PlayerInfo);
    robot.wait(300);
    kv_UIMgr::INST->ckey_active(UIFileCID::PlayerInfo);
    robot.wait(300);
  }
  bool sees(const char* id) { return robot.sees(UIFileCID::PlayerInfo, id); }
  // The cast is to a reference, so a control of another type throws instead of giving null.
  kv_ItemIcon& weapon() {
    return dynamic_cast<kv_ItemIcon&>(robot.control({UIFileCID::PlayerInfo, "itemicon_weapon"}));
  }

  ItemStage robot;
};

TEST_F(PlayerInfo, ItHasThreePagesAndOpensOnTheFirst) {
  robot.picture("hero");
  for (const auto& [tab, page] : {std::pair{"btn_tab_skillinfo", "skills"}, {"btn_tab_classinfo", "stats"}})
    robot.tap(UIFileCID::PlayerInfo, tab), robot.wait(200), robot.picture(page);
  EXPECT_TRUE(sees("group_classinfo"));
  // The stats page was the last one shown, yet a new opening must begin with the basic page.
  open();
  EXPECT_TRUE(sees("group_basicinfo"));
  EXPECT_FALSE(sees("group_classinfo"));
}

TEST_F(PlayerInfo, AWeaponShowsThoughThePlayerCannotUseIt) {
  EXPECT_FALSE(sees("group_notapply"));
  setSharpness(NOTCHED_SWORD, 0);
  open();
  const std::string blunt = dump(weapon());
  const auto tint = weapon().LocalColor();
  // A second opening with the same blunt sword must look exactly like the first, so the tint may
  // not build up from one filling to the next.
  open();
  EXPECT_EQ(dump(weapon()), blunt);
  EXPECT_TRUE(weapon().LocalColor() == tint);
  robot.tap(UIFileCID::PlayerInfo, "itemicon_weapon");
  robot.wait(300);
  EXPECT_TRUE(robot.sees("Notched sword"));
  robot.back();
  robot.wait(300);

  // The sword now requires another class than the player's. The icon must stay, with the mark that
  // it cannot be used beside it.
  ChangedRow sword(itemRow("notched_sword"));
  sword->m_cidRequire_Class = ClassCID::names().value("witch");
  open();
  EXPECT_TRUE(sees("group_notapply"));
  EXPECT_EQ(weapon().index(), itemRow("notched_sword")->m_nIconIndex);
  robot.picture("for_witches");

  kv_UserDB::EquipModel().ClearAll();
  open();
  EXPECT_FALSE(sees("group_notapply"));
  // With no weapon the icon's index is -1. The tap that follows tries the empty icon as well.
  EXPECT_EQ(weapon().index(), -1);
  robot.tap(UIFileCID::PlayerInfo, "itemicon_weapon");
  robot.picture("no_weapon");
}

TEST_F(PlayerInfo, WhoeverHasNoDragonYetIsToldSo) {
  EXPECT_FALSE(robot.sees("No dragon yet"));
  // A dragon tier of {0, 0} counts as having no dragon.
  kv_UserDB::UserStatusModel().UpdateDragonTierUp({0, 0});
  open();
  robot.picture("no_dragon");
  EXPECT_TRUE(robot.sees("No dragon yet"));
}

TEST_F(PlayerInfo, OnlyABuffThatRaisesAStatCounts) {
  robot.tap(UIFileCID::PlayerInfo, "btn_tab_classinfo");
  // Clears the buffs before adding a single one, so that the answer depends on this buff alone and
  // not on the call before.
  const auto saysNone = [&](int type, int value) {
    kv_UserDB::BuffModel().ClearAll();
    CPacket_UPDATE_BUFF_NOTIFY notice;
    notice.m_BuffListVec = {{.m_stype = type, .m_nvalue = value}};
    kv_UserDB::BuffModel().UpdateBuffInfoList(notice);
    open();
    robot.tap(UIFileCID::PlayerInfo, "btn_tab_classinfo");
    robot.wait(100);
    return robot.sees("No boost is in force");
  };
  // A money buff leaves the page saying that no boost is in force, while a defence buff of the
  // same 1000 removes that line.
  EXPECT_TRUE(saysNone(kv_BuffModel::MONEY, 1000));
  EXPECT_FALSE(saysNone(kv_BuffModel::DEFENCE, 1000));
  robot.picture("defence");
}

}  // namespace
