/*
 * Gives each test freshly loaded sample tables and an empty player store, both of them state that
 * outlives a single fixture. Helpers turn names into ids and ids into rows that can be written to,
 * and changePlayer() sends a login record through the status model.
 */
#pragma once

#include <gtest/gtest.h>

#include "data/data_factory.h"
#include "data/tables/combat/skill_tables.h"
#include "data/tables/combat/state_effect_tables.h"
#include "forged_sample.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "tables/game_data.h"

// The sample's tables, which a test may change: each starts with them as they are forged.
struct SampleRules : testing::Test {
  static constexpr std::uint32_t PLAYER = 77;

  SampleRules() {
    kv_UserDB::reset();
    kv_DataFactory::reset();
    EXPECT_TRUE(loadGameData(forgedSample()));
  }
  ~SampleRules() override { kv_UserDB::reset(); }

  template <class Cid>
  static int id(std::string_view name) {
    const int cid = Cid::names().value(name);
    EXPECT_NE(cid, -1) << name;
    return cid;
  }

  template <class Row>
  static Row& row(const kv_Table<Row>& table, std::string_view name) {
    // The type of the row's key picks the set of names, so a name is looked up among those of its
    // own table.
    return const_cast<Row&>(*table.Get(id<decltype(Row::m_cidKey)>(name)));
  }
  static kv_SkillInfoType& skill(std::string_view name) { return row(kv_DataFactory::Skill(), name); }

  // Makes the player's data, at first with a swordsman of level 8 and class level 3.
  static void changePlayer(const std::function<void(CUserData&, CUserStatusData&)>& change = nullptr) {
    CLoginUserData login;
    CUserData& user = login.m_UserBasicInfo;
    // An existing player is taken up as it stands, so the changes of several calls add up.
    if (kv_UserDB::exists()) {
      login = kv_UserDB::UserStatusModel().userData();
    } else {
      kv_Make<kv_UserDB>();
      user.m_ActorBasicInfo.m_uid = PLAYER;
      user.m_ActorBasicInfo.m_cid = user.m_nClass = id<ClassCID>("swordsman");
      user.m_sLevel = 8, user.m_sClassLevel = 3, user.m_sGender = GenderType::Male;
    }
    if (change) change(user, login.m_StatusInfo);
    kv_UserDB::UserStatusModel().UpdateLevelUp(login);
  }
};
