/*
 * Puts the account files of sample/server/accounts through the game's own types and checks that
 * nothing in them is lost or points nowhere. Each file is loaded into a World of its own, the
 * World is written back as XML, and expectAllRead walks the two trees side by side. The game
 * tables must be loaded before that, because ids are looked up in them. A second test compares two
 * accounts made from such files.
 */
#include <gtest/gtest.h>

#include <pugixml.hpp>

#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "forged_sample.h"
#include "platform/files.h"
#include "support/sample_server.h"
#include "tables/game_data.h"

namespace {

// The reader passes over names that it does not know, so a misspelt one would leave its member at 0.
void expectAllRead(pugi::xml_node written, pugi::xml_node saved) {
  // A missing counterpart is an empty node, for which pugixml returns empty attributes and
  // children, so the walk goes on and lists what lies below it as well.
  EXPECT_TRUE(saved) << written.path();
  for (const pugi::xml_attribute attribute : written.attributes())
    EXPECT_TRUE(saved.attribute(attribute.name()) || attribute.name() == std::string("like"))
        << written.path() << ' ' << attribute.name();
  for (const pugi::xml_node child : written) {  // each with its own, since what has its usual value is not saved
    const std::string name = child.name();
    pugi::xml_node same = saved.child(name.c_str());
    // Pairs by position among nodes of one name: the third has two before it, so the saved side
    // also moves on twice from its first.
    for (auto before = child.previous_sibling(name.c_str()); before; before = before.previous_sibling(name.c_str()))
      same = same.next_sibling(name.c_str());
    expectAllRead(child, same);
  }
}

TEST(StartingAccounts, EveryNameIsAMemberAndEveryIdHasARow) {
  ASSERT_TRUE(loadGameData(forgedSample()));
  const auto files = platform::listFolder("sample/server/accounts");
  // Without a lower bound, an empty or misplaced folder would pass, as the loop would have nothing
  // to check.
  EXPECT_GE(files.size(), 4u);
  for (const platform::FolderEntry& file : files) {
    SCOPED_TRACE(file.name);
    World world;
    const Account& account = world.add("ann", std::filesystem::path(file.name).stem());  // throws on an unknown id
    pugi::xml_document written, saved;
    written.load_file(("sample/server/accounts/" + file.name).c_str());
    saved.load_string(worldText(world).c_str());
    expectAllRead(written.document_element(), saved.document_element().child("Account"));

    // These two ids are plain numbers in their records.
    if (account.uid() != 0) {
      // Accounts with uid 0 skip this check.
      const CUserData& character = account.m_User.m_UserBasicInfo;
      const auto* const class_ = kv_DataFactory::PCClassChangeInfo().Get(character.m_nClass);
      ASSERT_TRUE(class_);
      EXPECT_EQ(character.m_ActorBasicInfo.m_cid, class_->m_cidChange_PCCID);
    }
    for (const CBuffData& buff : account.m_vecBuff) EXPECT_NE(kv_KeyTable(CIDType::BuffCID).FindStr(buff.m_stype), "");
  }
}

TEST(StartingAccounts, TheNeighbourOwnsWhatTheVeteranOwns) {
  SampleServer server;
  const Account ann = server.add("ann", "veteran"), bob = server.add("bob", "neighbour");
  EXPECT_NE(bob.uid(), ann.uid());
  EXPECT_NE(bob.m_User.m_UserBasicInfo.m_sGender, ann.m_User.m_UserBasicInfo.m_sGender);
  EXPECT_EQ(bob.m_User.m_UserBasicInfo.m_sLevel, ann.m_User.m_UserBasicInfo.m_sLevel);
  EXPECT_EQ(bob.m_vecGear.size(), ann.m_vecGear.size());
}

}  // namespace
