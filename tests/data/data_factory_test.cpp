/*
 * Runs a complete load of the data tables from a temporary folder and checks the result through
 * the getters and key tables of kv_DataFactory. The fixture first writes a bare header for each
 * table of the catalogue, a test then replaces the few files it cares about, and start() loads
 * them and returns the codes it was answered with: 0 for success, -1 when a table failed. Loading
 * goes on across turns of the platform loop, so nothing may be read before the answer.
 */
#include "data/data_factory.h"

#include <gtest/gtest.h>

#include <functional>
#include <future>

#include "base/debugger.h"
#include "data/tables/combat/skill_presentation_tables.h"
#include "data/tables/combat/skill_tables.h"
#include "files/domain.h"
#include "fresh_folder.h"
#include "platform/files.h"
#include "platform/loop.h"
#include "server/http_server.h"
#include "support/reports.h"
#include "support/turns.h"

namespace {

// A folder in which every table is there and has nothing but its header, unless the test writes another.
class DataFactoryTest : public testing::Test {
 protected:
  DataFactoryTest() {
    for (const auto& entry : kv_DataFactory::catalogue()) write(entry.path(), "Index,Key\r\n");
  }
  // The factory's tables are static and would otherwise carry over into the next test.
  ~DataFactoryTest() override { kv_DataFactory::reset(); }

  void write(const std::string& path, std::string_view text) { platform::writeFile(temp.path() + "/" + path, text); }

  // What it answers. Files that the folder lacks come from elsewhere, after `meanwhile`.
  std::vector<int> start(
      const std::string& elsewhere = "", const std::function<void()>& meanwhile = [] {}) {
    kv_DOMAIN::SetFolders(elsewhere, temp.path());
    answers.clear();
    kv_DataFactory::Initialize([this](int code) { answers.push_back(code); });
    // The answer must come in a later turn, never from inside Initialize.
    EXPECT_TRUE(answers.empty());
    meanwhile();
    EXPECT_TRUE(turnsUntil([this] { return !answers.empty(); }));
    // Gives a second answer the time to show up, so comparing with a vector of one code also
    // proves that there was just one.
    for (int i = 0; i < 3; ++i) platform::turn(0);
    return answers;
  }

  FreshFolder temp;
  std::vector<int> answers;
};

TEST_F(DataFactoryTest, NamesLeadFromOneTableToAnother) {
  write("data_csv/SkillInfo.csv", "Index,Key\r\n7,Fire,Active\r\n8,Ice,Passive\r\n");
  // Keys are looked up among the names of SkillInfo: Ice becomes 8, Water is unknown and its row
  // is dropped, and the digits 7 stand for the id itself. That leaves two rows.
  write("data_csv/VskillInfo.csv", "Index,Key\r\n1,Ice,3\r\n2,Water,4\r\n3,7,5\r\n");
  // The largest key counts, not the last row: 30 out of 3, 30 and 9.
  write("data_csv/AttackComboDamageRateInfo.csv", "Index\r\n3,1\r\n30,1\r\n9,1\r\n");
  write("data_csv/FriendCodeRewardInfo.csv", "Index\r\n1,x\r\n2,x\r\n");
  write("data_csv/HUDInfo.csv", "Index,Key\r\n90,Story,x\r\n91,Unheard,x\r\n");
  EXPECT_EQ(start(), std::vector{0});

  EXPECT_EQ(kv_DataFactory::Skill().Get(8)->m_eCategory, SkillCategoryType::Passive);
  EXPECT_EQ(kv_DataFactory::VskillInfo().Get(8)->m_nSkill_Icon, 3);
  EXPECT_EQ(kv_DataFactory::VskillInfo().Get(7)->m_nSkill_Icon, 5);
  EXPECT_EQ(kv_DataFactory::VskillInfo().Count(), 2);
  EXPECT_EQ(kv_DataFactory::GetMaxComboCount(), 30);

  const kv_KeyParser& skills = kv_KeyTable(CIDType::SkillCID);
  EXPECT_EQ(skills.FindCid("Fire"), 7);
  EXPECT_EQ(skills.FindStr(8), "Ice");
  EXPECT_EQ(skills.FindCid("None"), 0);
  EXPECT_EQ(skills.FindCid("fire"), -1);
  // This table's names get their position as id, counted from 0, so "2" on the second row is 1.
  EXPECT_EQ(kv_KeyTable(CIDType::FriendCodeRewardInfoCID).FindCid("2"), 1);
  // The id comes from the enumeration and not from the 90 in the file.
  EXPECT_EQ(kv_KeyTable(CIDType::HUDCID).FindCid("Story"), HUDCID::Story);
  EXPECT_EQ(kv_KeyTable(CIDType::SoundCID).count(), 0);
  EXPECT_EQ(kv_KeyTable(CIDType::NIL).count(), 0);
}

TEST_F(DataFactoryTest, AllWaitForAFileThatIsLate) {
  std::promise<void> arrival;
  HttpServer server([&](const HttpServer::Request& request) -> HttpServer::Reply {
    if (!request.target.ends_with("/skillinfo.csv")) return {.status = 404};
    // Holds back the reply until the test lets go, so it must run on another thread than the loop.
    // A promise hands out its future once, which allows for a single request of this file.
    arrival.get_future().wait();
    return {.body = "Index,Key\r\n8,Ice,Passive\r\n"};
  });
  write("data_csv/VskillInfo.csv", "Index,Key\r\n1,Ice,3\r\n");
  // Missing here, the file is fetched from the server, under a name in lower case.
  platform::removeFile(temp.path() + "/data_csv/SkillInfo.csv");
  const auto letTheOthersCome = [&] {
    // Time enough for the local files to be read. VskillInfo needs the names of SkillInfo, so no
    // table may be visible yet.
    for (int i = 0; i < 20; ++i) platform::turn(10);
    EXPECT_TRUE(answers.empty());
    EXPECT_EQ(kv_DataFactory::Skill().Get(8), nullptr);
    arrival.set_value();
  };
  EXPECT_EQ(start(server.address(), letTheOthersCome), std::vector{0});
  EXPECT_EQ(kv_DataFactory::Skill().Get(8)->m_eCategory, SkillCategoryType::Passive);
  EXPECT_EQ(kv_DataFactory::VskillInfo().Get(8)->m_nSkill_Icon, 3);
}

TEST_F(DataFactoryTest, AMissingTableIsEmptyAndReported) {
  Reports reports;
  platform::removeFile(temp.path() + "/data_csv/SkillInfo.csv");
  // A word is no key for a table with numbered rows, so this file fails although it exists.
  write("data_csv/PCBaseExpInfo.csv", "Index\r\nOne,5\r\n");
  EXPECT_EQ(start(), std::vector{-1});
  EXPECT_EQ(kv_DataFactory::Skill().Get(7), nullptr);
  const std::string reported = reports.take();
  for (const char* table : {"PCBaseExpInfo", "SkillInfo"})
    EXPECT_NE(reported.find(std::string("Failed to load data_csv/") + table + ".csv\n"), std::string::npos);
}

}  // namespace
