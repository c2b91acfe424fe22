#include "game/story/story_hooks.h"

#include "game/story/portrait_manager.h"
#include "protocol/client_packets.h"
#include "protocol/messages/quest_messages.h"

namespace SOCKET_NARRATION {
namespace {

// A refusal, too, ends the wait for it.
void Recv_COMPLETE_STORY_SCENE_RES(const CPacket_COMPLETE_STORY_SCENE_RES&) {
  if (PortraitMgr::INST) PortraitMgr::INST->Recv_StorySceneComplete();
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) { packets.onAnswers(Recv_COMPLETE_STORY_SCENE_RES); }

}  // namespace SOCKET_NARRATION
