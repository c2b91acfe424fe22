#pragma once

#include <string_view>

#include "game/actors/bubbles/speech_bubble_type.h"

class kv_FsmEntity;
class kv_INpc;
class kv_IRunningScene;
struct kv_Point;

// What the figures of a place say, by the situations of their acts. Only the home town, the metropolis and missions
// have bubbles; without an entity nothing shows.
namespace qd_SpeechBubbleHelper {

int stageOf(const kv_IRunningScene* scene);  // an ESpeechBubbleType; NONE for any other scene

// Who can say what: once for each entity that is placed, and when a place or a sector of it is left.
void CurrentStageSpeechBubbleDataCollect(kv_IRunningScene& scene, kv_FsmEntity* entity);
void CurrentStageSpeechBubbleDataDelete(kv_IRunningScene& scene);

// The bubble of that situation, if the entity has one, and its voices.
void DispatchEventSpeechBubbleDrawSituation(kv_IRunningScene& scene, kv_FsmEntity* entity, int situation);
// Not in the home town.
void PlayTextTID_SpeechBubbleUI(kv_IRunningScene& scene, kv_FsmEntity* entity, int textId, int bubbleType);
void PlayStrMessage_SpeechBubbleUI(kv_IRunningScene& scene, kv_FsmEntity* entity, std::string_view text);

// What the NPC of a store's screen says, at a place of the view.
void PlayStoreNpcMessage_SpeechBubbleUI(int actCid, int situation, kv_Point position);
void StopStoreSpeechBubbleUI();

// While a screen covers the town nobody there speaks for being near. Screens that close give it back.
void silenceTown(bool isSilent);

void PlayNPCActVoice(const kv_INpc* npc, int situation);
void PlayFellowActVoice(const kv_FsmEntity* fellow, int situation);

}  // namespace qd_SpeechBubbleHelper
