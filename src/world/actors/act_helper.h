#pragma once

#include <functional>
#include <optional>
#include <variant>

#include "data/tables/characters/act_tables.h"
#include "objects/blocks.h"

class kv_IEntity;

// What a character says: voices and speech bubbles, by its act (a CharacterActCID) and the situation (an
// ActSituationCID). A situation has a part that is always said, and one that a condition allows and a function picks
// from, anew at each call. Whatever the tables lack stays silent.
namespace qd_ActHelper {

template <class T>
using List = std::vector<T, kv_Blocks::Allocator<T>>;
using Voices = List<const kv_ActResourceInfoType*>;
using Bubbles = List<const kv_ActBubbleResInfoType*>;
using Utterances = List<std::variant<const kv_ActResourceInfoType*, const kv_ActBubbleResInfoType*>>;

// All at once; where the speaker stands, unless there is none or it is gone.
void PlayVoiceBySituation(int actCid, int situationCid, const kv_IEntity* speaker = nullptr);

// Only sounds, and bubbles with a text: those that are always said first.
Utterances GetActAllTypeResList(int actCid, int situationCid);
// Those that are always said come last and as they stand in the row, empty places too.
Voices GetActResList(int actCid, int situationCid);
Bubbles GetActBubbleResList(int actCid, int situationCid);
// None when the condition does not hold, or it or the function is unknown.
std::optional<Utterances> GetActAllTypeResWithCondFunc(const kv_ActConditionType& branch);

// Without asking condition or function: what is always said, when it has that key; and what could be said besides,
// until the visitor answers false.
Voices GetActResListDirectly(const kv_ActSituationType& situation, int actKey);
void ForEachActResListWithoutCondition(int actCid, int situationCid,
                                       const std::function<bool(const kv_ActResourceInfoType&)>& visit);

const kv_ActSituationType* GetsituationData(int actCid, int situationCid);            // the first, or null
std::optional<std::vector<const kv_ActSituationType*>> GetSituationList(int actCid);  // none for an act without rows

// "None" is 0, a name that nobody has -1.
inline std::string_view CidToStringCharAct(int cid) { return CharacterActCID::names().name(cid); }
inline int StrToCidCharAct(std::string_view name) { return CharacterActCID::names().value(name); }
inline std::string_view CidToStringSituation(int cid) { return ActSituationCID::names().name(cid); }
inline int StrToCidSituation(std::string_view name) { return ActSituationCID::names().value(name); }

// What conditions and functions are told of the game.
void SetActCondFnParam(int conditionCid, std::string param1, std::string param2);
void SetActFnParam(int actFunctionType, int param);

}  // namespace qd_ActHelper
