/*
 * Turns each request into one trace line, such as bubble(120,2), and leaves the scene unused.
 */
#include "game/scenes/bubbles/speech_bubble_helper.h"

#include <fmt/format.h>

#include "platform/trace.h"

namespace qd_SpeechBubbleHelper {

void DispatchEventSpeechBubbleDrawSituation(kv_IRunningScene&, kv_FsmEntity* entity, int situation) {
  if (entity) platform::trace(fmt::format("situation({})", situation));
}

void PlayTextTID_SpeechBubbleUI(kv_IRunningScene&, kv_FsmEntity* entity, int textId, int bubbleType) {
  if (entity) platform::trace(fmt::format("bubble({},{})", textId, bubbleType));
}

// The text is an argument and not the format string, so braces in it are printed as they are.
void PlayStrMessage_SpeechBubbleUI(kv_IRunningScene&, kv_FsmEntity* entity, std::string_view text) {
  if (entity) platform::trace(fmt::format("bubble({})", text));
}

}  // namespace qd_SpeechBubbleHelper
