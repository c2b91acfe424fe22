/*
 * Checks which voices and speech bubbles belong to an act and a situation. The Speech fixture
 * fills a table with three rows, and the text() overloads turn a list into one string, so content,
 * order and omissions are compared at once. The table reads the fixture's rows in place: a test
 * that changes a row or `branch` after Create() changes the next answer. The last test goes on to
 * the sound manager and compares volumes.
 */
#include "world/actors/act_helper.h"

#include <gtest/gtest.h>

#include <set>

#include "data/tables/derived_tables.h"
#include "support/stages/plain_actor.h"
#include "support/stages/sound_stage.h"

namespace {

using namespace qd_ActHelper;

constexpr int ACT = 1, GREETING = 1, FAREWELL = 2, ALWAYS = 1, UNKNOWN = 2;

std::string text(const kv_ActResourceInfoType* voice) { return "'" + voice->m_Value + "' "; }
std::string text(const kv_ActBubbleResInfoType* bubble) { return std::to_string(bubble->m_nTextID) + ' '; }
std::string text(const Utterances::value_type& utterance) {
  return std::visit([](const auto* entry) { return text(entry); }, utterance);
}
template <class Entry>
std::string text(const List<Entry>& list) {
  std::string all;
  for (const Entry& entry : list) all += text(entry);
  return all;
}

struct Speech : testing::Test, SoundStage {
  Speech() {
    kv_KeyParser conditions;
    conditions.add("always", ALWAYS), conditions.add("at_night", UNKNOWN);
    kv_SetKeyTable(CIDType::ActConditionFuncCID, std::move(conditions));

    constexpr int SOUND = ActResourceType::Sound;
    rows[0] = {1, ACT, {FAREWELL}};
    rows[1] = {2, ACT, {GREETING}};
    // Same act and situation as rows[1], but without content. The lists show what rows[1] holds,
    // so the first match wins, while GetSituationList() still counts both.
    rows[2] = {3, ACT, {GREETING}};
    rows[1].m_ActSituation.m_ActNoneCondition = {5, {{SOUND, "a"}, {0, "b"}}, {{1, 10}, {1, 0}}};
    branch = {ALWAYS, "", "", ActFunctionType::All};
    branch.m_vecAct = {{0, {{SOUND, "c"}, {SOUND, ""}}, {{1, 11}}}, {}, {0, {{0, "d"}}, {{1, 0}, {1, 12}}}};
    ActCidToSituationActCidTable::INST().Create(rows);
  }

  std::array<kv_CharSituationActInfoType, 3> rows;
  // Refers into rows, so rows has to be declared before it.
  kv_ActConditionType& branch = rows[1].m_ActSituation.m_ActCondition;
};

TEST_F(Speech, EachListHasItsOrderAndItsOmissions) {
  // Here the unconditional entries come first, and 'b' and 'd', which are not of type Sound, are
  // left out. The next two lists put the conditional entries first. The bubble list drops the 0 of
  // a conditional act but keeps the unconditional one.
  EXPECT_EQ(text(GetActAllTypeResList(ACT, GREETING)), "'a' 10 'c' 11 12 ");
  EXPECT_EQ(text(GetActResList(ACT, GREETING)), "'c' 'd' 'a' 'b' ");
  EXPECT_EQ(text(GetActBubbleResList(ACT, GREETING)), "11 12 10 0 ");
  EXPECT_EQ(text(GetActResListDirectly(rows[1].m_ActSituation, 5)), "'a' 'b' ");
  EXPECT_EQ(text(GetActResListDirectly(rows[1].m_ActSituation, 6)), "");
  std::string visited;
  ForEachActResListWithoutCondition(ACT, GREETING, [&](const kv_ActResourceInfoType& voice) {
    visited += text(&voice);
    // Returning false ends the walk, here at the empty value and before 'd'.
    return !voice.m_Value.empty();
  });
  EXPECT_EQ(visited, "'c' '' ");

  EXPECT_EQ(GetSituationList(ACT)->size(), 3u);
  EXPECT_FALSE(GetSituationList(9));
  EXPECT_EQ(text(GetActAllTypeResList(ACT, 9)) + text(GetActResList(9, GREETING)), "");
}

TEST_F(Speech, AnUnknownConditionOrFunctionLeavesWhatIsAlwaysSaid) {
  branch.m_cidActConditionFuncCID = UNKNOWN;
  EXPECT_EQ(text(GetActAllTypeResList(ACT, GREETING)), "'a' 10 ");
  branch.m_cidActConditionFuncCID = ALWAYS, branch.m_eActFunctionType = ActFunctionType::None;
  EXPECT_EQ(text(GetActAllTypeResList(ACT, GREETING)), "'a' 10 ");
}

TEST_F(Speech, OneActIsDrawnAndNeverAnEmptyPlace) {
  branch.m_eActFunctionType = ActFunctionType::OneAtRandom;
  std::set<std::string> heard;
  // A hundred draws from two acts practically cannot miss one, and drawing the empty act would add
  // a third string.
  for (int i = 0; i < 100; ++i) heard.insert(text(*GetActAllTypeResWithCondFunc(branch)));
  EXPECT_EQ(heard, (std::set<std::string>{"'c' 11 ", "'d' 12 "}));
}

TEST_F(Speech, AVoiceComesFromItsSpeakerWhileThatIsThere) {
  rows[0].m_ActSituation.m_ActNoneCondition.m_vecActResource_nc = {{ActResourceType::Sound, std::to_string(NEAR)}};
  preload();
  const auto speaker = kv_MakeEntity<PlainActor>(1u);
  speaker->ResetPos({300, 0});
  PlayVoiceBySituation(ACT, FAREWELL, speaker.get());
  run(500);  // the same sound does not start twice at once
  speaker->dispose();
  PlayVoiceBySituation(ACT, FAREWELL, speaker.get());
  run(20);
  std::vector<int> volumes;
  manager->ForEachChannel(kv_SoundManager::SE, [&](int id, const auto&) { volumes.push_back(percent(id)); });
  ASSERT_EQ(volumes.size(), 2u);
  // The first sound came from the speaker at 300, the second has no place any more and is louder.
  EXPECT_LT(volumes[0], volumes[1]);
}

}  // namespace
