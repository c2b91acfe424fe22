/*
 * Checks what the quest manager makes of a notice with bad entries: of {3, 0}, {0, 2} and {4, 2},
 * quest 4 alone is kept, and one error window names quest 3.
 */
#include "player/progress/quest_manager.h"
#include "player/user_db.h"
#include "protocol/messages/quest_messages.h"
#include "support/stages/answer_stage.h"

using QuestNotices = AnswerStage;

TEST_F(QuestNotices, NewQuestsWithoutAnIdOrAStatusAreSkippedAndShownOnce) {
  answer(CPacket_UPDATE_QUEST_STATUS_NOTIFY{{{3, 0}, {0, 2}, {4, 2}}});
  EXPECT_EQ(kv_UserDB::QuestManager().GetQuest(3), nullptr);
  EXPECT_EQ(kv_UserDB::QuestManager().GetOpenQuestMap(), std::set{4});
  robot.wait(500);
  robot.picture("quest_error");
  robot.tap("QuestError : 3");
  robot.until([&] { return !robot.sees("Quit"); });  // there was only one
}
