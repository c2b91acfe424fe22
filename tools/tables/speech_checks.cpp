/*
 * Looks for acts, triggers and event functions that would have no effect or name something
 * missing. checkSpeech goes through the situations of characters and tests their sounds and
 * conditions. checkAI looks at triggers and functions separately, with doesSomething judging a
 * function by the process that its type selects.
 */
#include <fmt/format.h>

#include "base/maths/numbers.h"
#include "data/data_factory.h"
#include "data/tables/characters/act_tables.h"
#include "data/tables/combat/ai_tables.h"
#include "data/text_l10n.h"
#include "tables/checks.h"

namespace {

// Only resources of type Sound are looked up, by the number read from their text; the finding
// shows the whole text.
void checkSounds(Findings& findings, int row, const auto& resources) {
  for (const kv_ActResourceInfoType& resource : resources)
    if (resource.m_eResType == ActResourceType::Sound)
      if (!kv_DataFactory::SoundList().Get(std::uint32_t(kv_LeadingInt(resource.m_Value))))
        findings.add("CharSituationActInfo", row, fmt::format("there is no sound \"{}\"", resource.m_Value));
}

// Only the process of the function's own type counts: a Combat function with nothing but an actor
// process does nothing.
bool doesSomething(const kv_EventFuncExInfoType& function) {
  switch (function.m_eEventTypeInfo) {
    case EventFuncType::Mission:
      return function.m_MissionProc.m_eMissionProcessTypeInfo > 0;
    case EventFuncType::Count:
      // Counting needs both a process and a way to sum.
      return function.m_CountProc.m_eCountProcessTypeInfo > 0 && function.m_CountProc.m_eSubValue_SumType > 0;
    case EventFuncType::Combat:
      return function.m_CombatProc.m_eCombatProcessTypeInfo > 0;
    case EventFuncType::Actor:
      return function.m_ActorProc.m_eActorProcessTypeInfo > 0;
    default:
      return false;
  }
}

}  // namespace

void checkSpeech(Findings& findings) {
  for (const auto& row : kv_DataFactory::CharSituationAct()) {
    const kv_ActConditionType& condition = row.m_ActSituation.m_ActCondition;
    if (!row.m_cidCharActCID || !row.m_ActSituation.m_cidActSituationCID)
      findings.add("CharSituationActInfo", row.m_cidKey, "it needs an act and a situation");
    checkSounds(findings, row.m_cidKey, row.m_ActSituation.m_ActNoneCondition.m_vecActResource_nc);
    for (const kv_ActType& act : condition.m_vecAct) {
      checkSounds(findings, row.m_cidKey, act.m_vecActResource);
      // The first resource and the first bubble decide whether the act speaks, so both lists need
      // at least one entry.
      const bool speaks = !act.m_vecActResource[0].m_Value.empty() || act.m_vecActBubbleResource[0].m_nTextID != 0;
      if (speaks && (!condition.m_cidActConditionFuncCID || !condition.m_eActFunctionType))
        findings.add("CharSituationActInfo", row.m_cidKey, "without a condition and an act function it stays silent");
    }
  }
}

void checkAI(Findings& findings) {
  for (const auto& trigger : kv_DataFactory::EventTriggerEx())
    if (!trigger.m_EventProc.m_cidProcess) findings.add("EventTriggerExInfo", trigger.m_cidKey, "it runs no function");
  for (const auto& function : kv_DataFactory::EventFuncEx()) {
    const kv_ActorProcExType& actor = function.m_ActorProc;
    if (!doesSomething(function)) findings.add("EventFuncExInfo", function.m_cidKey, "it does nothing");
    // Asked whatever the function's type is, so one function may be reported both for doing
    // nothing and for its text.
    if (actor.m_eActorProcessTypeInfo == ActorProcessType::SpeechBubble &&
        !kv_TextL10N::INST().GetInfo(std::uint32_t(actor.m_nSubValue_Value)))
      findings.add("EventFuncExInfo", function.m_cidKey, fmt::format("there is no text {}", actor.m_nSubValue_Value));
  }
}
