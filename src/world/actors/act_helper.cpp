/*
 * Finds what an act says in a situation and gathers pointers to the table's entries instead of
 * copies, so a list is good only as long as the rows behind it. The conditional part goes through
 * GetActAllTypeResWithCondFunc, which gets a condition and a function from the factory and feeds
 * them the table's values and the parameters kept in the shared state. Those parameters must
 * therefore be set before the lists are asked for.
 */
#include "world/actors/act_helper.h"

#include <map>

#include "base/maths/numbers.h"
#include "data/tables/derived_tables.h"
#include "objects/client_state.h"
#include "sound/effect_players.h"
#include "world/actors/act_func_factory.h"
#include "world/entities/entity.h"

namespace qd_ActHelper {

namespace {

struct State {
  // Keyed by the condition's id, not by situation: one pair serves every branch that uses the
  // condition.
  std::map<int, std::pair<std::string, std::string>> conditionParams;
  std::map<int, int> functionParams;
};
State& state = kv_ClientState<State>();

bool holds(kv_IActCondition& condition, const kv_ActConditionType& branch) {
  condition.SetDataParam(branch.m_ActConditionValue_1, branch.m_ActConditionValue_2);
  const auto params = state.conditionParams.find(branch.m_cidActConditionFuncCID);
  // A condition that has been given no parameters gets "0" twice, so SetParam is called in either
  // case.
  if (params == state.conditionParams.end()) condition.SetParam("0", "0");
  else condition.SetParam(params->second.first, params->second.second);
  return condition.Apply();
}

void appendBubblesWithText(const std::vector<kv_ActBubbleResInfoType>& bubbles, Utterances& list) {
  for (const kv_ActBubbleResInfoType& bubble : bubbles)
    if (bubble.m_nTextID != 0) list.emplace_back(&bubble);
}

Utterances picked(const kv_ActSituationType& situation) {
  // A condition that fails and a function that picks nothing look the same from here on: both give
  // an empty list.
  return GetActAllTypeResWithCondFunc(situation.m_ActCondition).value_or(Utterances());
}

// Entry selects the kind: utterances of the other kind are dropped, then the whole second list
// follows. The addresses of its elements are stored, so any entries in it must outlive the result.
template <class Entry>
List<const Entry*> joined(const Utterances& first, const std::vector<Entry>& then) {
  List<const Entry*> list;
  for (const auto& utterance : first)
    if (const auto* entry = std::get_if<const Entry*>(&utterance)) list.push_back(*entry);
  for (const Entry& entry : then) list.push_back(&entry);
  return list;
}

}  // namespace

void PlayVoiceBySituation(int actCid, int situationCid, const kv_IEntity* speaker) {
  // A speaker tagged DELETE, or with a tag not above ERROR, isn't asked for its place.
  const bool isThere =
      speaker && speaker->VitalTag() != kv_VitalType::DELETE && speaker->VitalTag() > kv_VitalType::ERROR;
  for (const auto* voice : joined<kv_ActResourceInfoType>(GetActAllTypeResList(actCid, situationCid), {})) {
    const int sound = kv_LeadingInt(voice->m_Value);
    if (isThere) kv_PlayerWorldSe::Play(sound, false, speaker->CurPos());
    else kv_PlayerSe::Play(sound);
  }
}

Utterances GetActAllTypeResList(int actCid, int situationCid) {
  const kv_ActSituationType* situation = GetsituationData(actCid, situationCid);
  if (!situation) return {};
  const auto isSound = [](const kv_ActResourceInfoType& voice) { return voice.m_eResType == ActResourceType::Sound; };
  Utterances list;
  for (const auto& voice : situation->m_ActNoneCondition.m_vecActResource_nc)
    if (isSound(voice)) list.emplace_back(&voice);
  appendBubblesWithText(situation->m_ActNoneCondition.m_vecActBubbleResource_nc, list);
  // Picking drops empty values but not other types of resource, so voices are filtered by type
  // here. Bubbles pass, as their text was checked when they were picked.
  std::ranges::copy_if(picked(*situation), std::back_inserter(list), [&](const auto& utterance) {
    const auto* const voice = std::get_if<const kv_ActResourceInfoType*>(&utterance);
    return !voice || isSound(**voice);
  });
  return list;
}

Voices GetActResList(int actCid, int situationCid) {
  const kv_ActSituationType* situation = GetsituationData(actCid, situationCid);
  return situation ? joined(picked(*situation), situation->m_ActNoneCondition.m_vecActResource_nc) : Voices();
}

Bubbles GetActBubbleResList(int actCid, int situationCid) {
  const kv_ActSituationType* situation = GetsituationData(actCid, situationCid);
  return situation ? joined(picked(*situation), situation->m_ActNoneCondition.m_vecActBubbleResource_nc) : Bubbles();
}

std::optional<Utterances> GetActAllTypeResWithCondFunc(const kv_ActConditionType& branch) {
  const auto condition = kv_ActFuncFactory::makeCondition(branch.m_cidActConditionFuncCID);
  const auto function = kv_ActFuncFactory::makeFunction(branch.m_eActFunctionType);
  // This differs from an empty list, which means that the condition held but no act gave anything
  // to say.
  if (!condition || !function || !holds(*condition, branch)) return std::nullopt;

  // The function must see the whole branch before the loop, because a random choice is drawn here
  // and only compared later. If act 1 of three is drawn, Apply answers false, true, false.
  function->SetRootDataParam(branch.m_nActFunctionValue, branch);
  const auto param = state.functionParams.find(branch.m_eActFunctionType);
  Utterances list;
  int index = 0;
  for (const kv_ActType& act : branch.m_vecAct) {
    // The index advances for skipped acts too, so it stays the position in m_vecAct that the draw
    // refers to.
    function->SetChildDataParam(act.m_nActValue, index++);
    if (param != state.functionParams.end()) function->SetParam(param->second);
    if (!function->Apply()) continue;
    for (const kv_ActResourceInfoType& resource : act.m_vecActResource)
      if (!resource.m_Value.empty()) list.emplace_back(&resource);
    appendBubblesWithText(act.m_vecActBubbleResource, list);
  }
  return list;
}

Voices GetActResListDirectly(const kv_ActSituationType& situation, int actKey) {
  const kv_ActNoneConditionType& always = situation.m_ActNoneCondition;
  // The key belongs to the whole part, so the answer is all of its voices or none.
  return always.m_nActKey_nc == actKey ? joined({}, always.m_vecActResource_nc) : Voices();
}

void ForEachActResListWithoutCondition(int actCid, int situationCid,
                                       const std::function<bool(const kv_ActResourceInfoType&)>& visit) {
  const kv_ActSituationType* situation = GetsituationData(actCid, situationCid);
  if (!situation || !visit) return;
  for (const kv_ActType& act : situation->m_ActCondition.m_vecAct)
    if (!std::ranges::all_of(act.m_vecActResource, std::cref(visit))) return;
}

const kv_ActSituationType* GetsituationData(int actCid, int situationCid) {
  const auto* rows = ActCidToSituationActCidTable::INST().FindInfoList(actCid);
  if (!rows) return nullptr;
  for (const kv_CharSituationActInfoType* row : *rows)
    if (row->m_ActSituation.m_cidActSituationCID == situationCid) return &row->m_ActSituation;
  return nullptr;
}

std::optional<std::vector<const kv_ActSituationType*>> GetSituationList(int actCid) {
  const auto* rows = ActCidToSituationActCidTable::INST().FindInfoList(actCid);
  if (!rows) return std::nullopt;
  std::vector<const kv_ActSituationType*> situations;
  for (const kv_CharSituationActInfoType* row : *rows) situations.push_back(&row->m_ActSituation);
  return situations;
}

void SetActCondFnParam(int conditionCid, std::string param1, std::string param2) {
  // Replaces any earlier pair for this condition.
  state.conditionParams[conditionCid] = {std::move(param1), std::move(param2)};
}

// Kept by function type, so it reaches every branch that picks with that type.
void SetActFnParam(int actFunctionType, int param) { state.functionParams[actFunctionType] = param; }

}  // namespace qd_ActHelper
