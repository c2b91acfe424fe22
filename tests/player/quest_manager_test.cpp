/*
 * Feeds server packets and direct answers to the quest manager and compares its open, started and
 * completed sets and the event text it causes. The status notices move a quest between the open
 * and started sets, action notices raise the counts of its purposes, and a successful completion
 * ends it. The fixture listens before anything is delivered, and taking the events empties the
 * log, so each check sees what happened since the last one. The tests also cover lists that come
 * in parts, follow-up callbacks, deletion and quests that are repeated.
 */
#include "player/progress/quest_manager.h"

#include <gtest/gtest.h>

#include "data/data_factory.h"
#include "data/tables/world/quest_tables.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/quest_messages.h"
#include "support/changed_row.h"
#include "support/stages/player_stage.h"

namespace {

using Event = kv_EventType_Quest;
using Status = QuestStatusType;

class Quests : public testing::Test, public PlayerStage {
 protected:
  Quests() {
    events.hear(Event::INIT_QUEST, Event::OPEN_QUEST, Event::START_QUEST, Event::COMPLETE_QUEST, Event::DELETE_QUEST,
                Event::UPDATE_QUEST_STATUS, Event::UPDATE_QUEST_ACTION);
  }
  void setStatus(int quest, int status) { deliver(CPacket_UPDATE_QUEST_STATUS_NOTIFY{{{quest, status}}}); }

  kv_QuestManager& quests = kv_UserDB::QuestManager();
  // Resolved by name so that the tests do not depend on the ids in the table.
  const int hunt = QuestCID::names().value("brook_2"), mill = QuestCID::names().value("brook_3");  // hunt needs 10
  const std::string id = std::to_string(hunt);
};

TEST_F(Quests, GoFromTheOfferToCompletion) {
  setStatus(hunt, Status::Open);
  EXPECT_EQ(events.take(), "openquest(" + id + ") udate_qstatus([1]) ");
  // The answer to a start is only announced. The quest stays in the open set until the server
  // reports it as ongoing.
  quests.RecvStartQuest(hunt, 0);
  EXPECT_EQ(events.take(), "startquest(" + id + ",0) ");
  EXPECT_EQ(quests.GetOpenQuestMap(), std::set{hunt});

  setStatus(hunt, Status::Ongoing);
  EXPECT_TRUE(quests.GetOpenQuestMap().empty());
  events.take();
  // Two counts for the same purpose in one packet make one event for two changes, and the later 9
  // stands. That is one short of the goal.
  deliver(CPacket_UPDATE_QUEST_ACTION_NOTIFY{{{hunt, 1, 4}, {hunt, 1, 9}}});
  EXPECT_EQ(events.take(), "updateaction([2]) ");
  EXPECT_EQ(quests.GetAction(hunt, 1)->Count(), 9);
  EXPECT_FALSE(quests.GetQuest(hunt)->IsAccomplishedQuest());
  // Neither can be applied: hunt has no purpose 7, and mill has not been started. Nothing is
  // announced.
  deliver(CPacket_UPDATE_QUEST_ACTION_NOTIFY{{{hunt, 7, 10}, {mill, 1, 1}}});
  EXPECT_EQ(events.take(), "");
  deliver(CPacket_UPDATE_QUEST_ACTION_NOTIFY{{{hunt, 1, 10}}});
  EXPECT_TRUE(quests.GetQuest(hunt)->IsAccomplishedQuest());
  events.take();

  // A refusal is announced with its code, but the quest stays started.
  quests.RecvCompleteQuest(hunt, -5);
  EXPECT_EQ(events.take(), "completequest(" + id + ",-5) ");
  EXPECT_EQ(quests.GetStartQuestMap(), std::set{hunt});
  quests.RecvCompleteQuest(hunt, 0);
  // Mill was neither opened nor started here; a successful completion is accepted all the same.
  quests.RecvCompleteQuest(mill, 0);
  EXPECT_EQ(quests.GetCompleteQuestMap(), (std::set{hunt, mill}));
  EXPECT_TRUE(quests.GetStartQuestMap().empty());
}

TEST_F(Quests, AListInPartsReplacesTheOldOneAndIsCheckedBeforeItIsAnnounced) {
  setStatus(hunt, Status::Open);
  // The reference keeps the old quest object reachable after the list is replaced, so that it can
  // be asked below whether it is gone.
  const kv_Ref<kv_Quest> old = quests.GetQuest(hunt);
  events.take();

  // The last field is not 0, so more parts follow and nothing is announced yet. The second part
  // must add to this one: hunt is still there afterwards with its 10 of 10.
  deliver(CPacket_QUEST_INFO_RES{0, {{hunt, Status::Ongoing}}, {{hunt, 1, 10}}, 1});
  EXPECT_EQ(events.take(), "");
  deliver(CPacket_QUEST_INFO_RES{0, {{mill, Status::Add}}, {}, 0});
  EXPECT_TRUE(quests.GetQuest(hunt)->IsAccomplishedQuest());
  EXPECT_EQ(events.take(), "initquest updateaction([1]) ");
  EXPECT_TRUE(quests.VerifyingQuestStatus(hunt, Status::Ongoing));
  EXPECT_TRUE(quests.VerifyingQuestStatus(mill, Status::Add));
  EXPECT_TRUE(old->IsGone());
}

TEST_F(Quests, TheFollowUpRunsOnceAndMaySetTheNext) {
  std::string log;
  // The callback runs after the new status is stored, or it would log "too early". It sets its
  // successor while it is running, and clearing the slot after the call would lose that.
  quests.SetInteractionNextActionEvent([&] {
    log += quests.VerifyingQuestStatus(hunt, Status::Open) ? "first " : "too early ";
    quests.SetInteractionNextActionEvent([&] { log += "second "; });
  });
  setStatus(hunt, Status::Open);
  EXPECT_EQ(log, "first ");
  setStatus(mill, Status::Open);
  // The second callback has already run on the notice before, so this one finds nothing to call.
  setStatus(mill, Status::Ongoing);
  EXPECT_EQ(log, "first second ");
}

TEST_F(Quests, AreDeletedOneByOneOrAll) {
  setStatus(hunt, Status::Open), setStatus(mill, Status::Open), events.take();
  // With false only the given quest goes. With true the id is unused, and the event shows it as 0.
  deliver(CPacket_UPDATE_QUEST_DELETE_NOTIFY{false, hunt});
  EXPECT_EQ(quests.GetOpenQuestMap(), std::set{mill});
  deliver(CPacket_UPDATE_QUEST_DELETE_NOTIFY{true});
  EXPECT_EQ(quests.GetQuest(mill), nullptr);
  EXPECT_TRUE(quests.GetOpenQuestMap().empty());
  EXPECT_EQ(events.take(), "deletequest(0," + id + ") deletequest(1,0) ");
}

// A server may open it in any order, and without deleting it first.
TEST_F(Quests, OneThatComesAgainBeginsAnew) {
  const auto doIt = [&] {
    setStatus(hunt, Status::Ongoing);
    deliver(CPacket_UPDATE_QUEST_ACTION_NOTIFY{{{hunt, 1, 10}}});
    EXPECT_TRUE(quests.GetQuest(hunt)->IsAccomplishedQuest());
  };
  doIt();
  quests.RecvCompleteQuest(hunt, 0);
  // The 10 from the first time must not carry over, or the quest would be accomplished as soon as
  // it begins.
  setStatus(hunt, Status::Ongoing);
  EXPECT_FALSE(quests.GetQuest(hunt)->IsAccomplishedQuest());
  const ChangedRow row(kv_DataFactory::Quest().Get(hunt));
  // For a repeatable quest that is open again, completion leaves it in the open set, ready for
  // another round.
  row->m_Quest_Repeat = true;
  doIt();
  setStatus(hunt, Status::Open);
  quests.RecvCompleteQuest(hunt, 0);
  EXPECT_EQ(quests.GetOpenQuestMap(), std::set{hunt});
}

TEST_F(Quests, OneWithoutPurposesIsAccomplishedButNotAnnounced) {
  ChangedRow row(kv_DataFactory::Quest().Get(hunt));
  // With no purpose to fulfil, the quest is accomplished as soon as it is ongoing, but no
  // updateaction follows the initquest.
  row->m_vecPurpose.clear();
  deliver(CPacket_QUEST_INFO_RES{0, {{hunt, Status::Ongoing}}});
  EXPECT_TRUE(quests.GetQuest(hunt)->IsAccomplishedQuest());
  EXPECT_EQ(events.take(), "initquest ");

  deliver(CPacket_UPDATE_QUEST_DELETE_NOTIFY{true});
  // An open quest is not accomplished even when it has no purposes; the status has to be ongoing
  // as well.
  for (const int status : {Status::Open, Status::Ongoing}) {
    deliver(CPacket_UPDATE_QUEST_STATUS_NOTIFY{{{hunt, status}}});
    EXPECT_EQ(quests.GetQuest(hunt)->IsAccomplishedQuest(), status == Status::Ongoing);
  }
}

}  // namespace
