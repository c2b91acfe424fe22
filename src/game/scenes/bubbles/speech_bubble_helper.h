#pragma once

#include <string_view>

class kv_FsmEntity;
class kv_IRunningScene;

struct ESpeechBubbleType {
  enum : int {
    NONE,
    NORMAL,
    THINK,
    SHOUT,
    STAGE_HOMETOWN,
    STAGE_METROPOLIS,
    STAGE_MISSION
  };  // begins as the tables' do
};

// Bubbles over entities; without an entity nothing shows. So far they are only traced.
namespace qd_SpeechBubbleHelper {

void DispatchEventSpeechBubbleDrawSituation(kv_IRunningScene& scene, kv_FsmEntity* entity, int situation);
void PlayTextTID_SpeechBubbleUI(kv_IRunningScene& scene, kv_FsmEntity* entity, int textId, int bubbleType);
void PlayStrMessage_SpeechBubbleUI(kv_IRunningScene& scene, kv_FsmEntity* entity, std::string_view text);

// Which entities of a place have something to say.
inline void CurrentStageSpeechBubbleDataCollect(kv_IRunningScene&, kv_FsmEntity*) {}
inline void CurrentStageSpeechBubbleDataDelete(kv_IRunningScene&) {}

}  // namespace qd_SpeechBubbleHelper
