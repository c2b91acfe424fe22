/*
 * Lets a test write AI scripts into the sample's tables and run them. group() turns each Trigger
 * into a trigger row and a function row, overwriting one pair of ROWS for each, and lists them in
 * an event group. scriptedWolf() hands such a group to a single wolf, while perform() runs one
 * function on an actor directly, without a trigger. The edits go through stage into rows that are
 * shared, so a row has to be written before the monster that reads it is added.
 */
#pragma once

#include <gtest/gtest.h>

#include "data/tables/characters/monster_tables.h"
#include "data/tables/combat/ai_tables.h"
#include "protocol/messages/chat_messages.h"
#include "support/fights/battle_stage.h"
#include "vserver/ai/ai_return_code.h"
#include "vserver/ai/core_ai.h"
#include "vserver/ai/procedure.h"

// An arena whose wolves have no AI but what a test writes for them, over the sample's rows.
struct AiScript : testing::Test {
  struct Trigger {
    kv_EventFuncExInfoType does;
    int when = EventCategoryType::Always;
    int cycleMs = 0, restMs = 0, delayMs = 0, rate = 100;
  };

  AiScript() { wolfRow.m_AI_Info.m_cidAIEventGroupID = 0; }

  static kv_EventFuncExInfoType combat(kv_CombatProcExType record) {
    return {.m_eEventTypeInfo = EventFuncType::Combat, .m_CombatProc = record};
  }
  static kv_EventFuncExInfoType count(int counter, int sum, int value = 0) {
    return {.m_eEventTypeInfo = EventFuncType::Count, .m_CountProc = {counter, sum, value}};
  }
  static kv_EventFuncExInfoType countOwn() { return count(CountProcessType::Actor, CountSumType::Increase); }
  static kv_EventFuncExInfoType say(int number) {  // it takes no turn
    return {.m_eEventTypeInfo = EventFuncType::Actor,
            .m_ActorProc = {ActorProcessType::SpeechBubble, 0, SpeechBubbleType::Shout, number}};
  }

  // Gives the group's id. A test has six triggers in all.
  int group(std::string_view key, const std::vector<Trigger>& triggers) {
    auto& row = stage.edit(kv_DataFactory::AIEventGroup().Get(idOf<AIEventGroupCID>(key)));
    row.m_vecEventTriggerInfo = {};
    for (const Trigger& trigger : triggers) {
      // m_usedRows goes on counting over several groups of a test, so at() throws on the seventh
      // trigger instead of overwriting an earlier one.
      const auto& [triggerKey, functionKey] = ROWS.at(m_usedRows++);
      const int cid = idOf<EventTriggerExCID>(triggerKey);
      stage.edit(kv_DataFactory::EventTriggerEx().Get(cid)) = {
          .m_cidKey = cid,
          .m_eEventCategoryInfo = trigger.when,
          .m_nCycle_TimeMs = trigger.cycleMs,
          .m_nCycle_CoolTimeMs = trigger.restMs,
          .m_nLaunchRate = trigger.rate,
          .m_EventProc = {function(functionKey, trigger.does), trigger.delayMs}};
      row.m_vecEventTriggerInfo.push_back({cid});
    }
    return row.m_cidKey;
  }

  vs_Monster& scriptedWolf(const std::vector<Trigger>& triggers) {
    wolfRow.m_AI_Info.m_cidAIEventGroupID = group("boss", triggers);
    vs_Monster& wolf = stage.addMonster("wolf", 1500, 500);
    // The group is in the row only while this wolf is added, so wolves added afterwards are
    // without a script again.
    wolfRow.m_AI_Info.m_cidAIEventGroupID = 0;
    return wolf;
  }

  // As a trigger would; gives the vs_AIReturnCode.
  int perform(vs_ActorEntity& actor, const kv_EventFuncExInfoType& does, int delayMs = 0) {
    // Writes its function into the row that the sixth trigger also uses, so a test with six
    // triggers would lose its last function here.
    return vs_Procedure({function("mission_success", does), delayMs}).DoProcedure(actor, *actor.BrainAI());
  }

  std::string said() {  // the numbers of say(), since the last time
    std::string numbers;
    for (const auto& line : stage.heard<CPacket_CHAT_MESSAGE_RES>()) {
      const std::string& text = line.m_wstrMessage;
      // Takes what follows the last comma: "SpeechBubbleFromTID,3,123" gives "123".
      if (text.starts_with("SpeechBubble")) numbers += text.substr(text.rfind(',') + 1);
    }
    stage.forget();
    return numbers;
  }

  // Must stay above wolfRow, whose initializer already calls stage.edit().
  BattleStage stage;
  kv_MonsterExInfoType& wolfRow = stage.edit(kv_DataFactory::Monster().Get(idOf<MonsterCID>("wolf")));

 private:
  static constexpr std::array<std::pair<std::string_view, std::string_view>, 6> ROWS = {
      {{"counts", "count_own"},
       {"cries", "battle_cry"},
       {"uses_skill", "first_skill"},
       {"strikes", "attack"},
       {"sees_enemy", "choose_nearest"},
       {"dies", "mission_success"}}};

  int function(std::string_view key, kv_EventFuncExInfoType does) {
    // The row is replaced as a whole, so it needs its own key put back first.
    does.m_cidKey = idOf<EventFuncExCID>(key);
    stage.edit(kv_DataFactory::EventFuncEx().Get(does.m_cidKey)) = does;
    return does.m_cidKey;
  }

  std::size_t m_usedRows = 0;
};
