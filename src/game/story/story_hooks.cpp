#include "game/story/story_hooks.h"

#include "game/quests/interaction_manager.h"
#include "game/scenes/popup_helper.h"
#include "game/story/portrait_manager.h"
#include "protocol/client_packets.h"
#include "protocol/messages/quest_messages.h"
#include "rules/missions/mission_hooks.h"

namespace SOCKET_NARRATION {
namespace {

// A refusal, too, ends the wait for it.
void Recv_COMPLETE_STORY_SCENE_RES(const CPacket_COMPLETE_STORY_SCENE_RES&) {
  if (PortraitMgr::INST) PortraitMgr::INST->Recv_StorySceneComplete();
}

void Recv_NPC_INTERACTION_INFO_RES(const CPacket_NPC_INTERACTION_INFO_RES& answer) {
  if (!PopupHelper::refused(answer.m_sErrorCode))
    InteractionMgr::INST().SetInteractionInfo(answer.m_InteractionDataVec);
}

void Recv_ADD_NPC_INTERACTION_RES(const CPacket_ADD_NPC_INTERACTION_RES& answer) {
  if (answer.m_sErrorCode != 0) return InteractionMgr::INST().failCompletion(answer.m_sErrorCode);
  InteractionMgr::INST().SetCompleteInteractionInfo(answer.m_InteractionCID);
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) {
  packets.onAnswers(Recv_COMPLETE_STORY_SCENE_RES, Recv_NPC_INTERACTION_INFO_RES, Recv_ADD_NPC_INTERACTION_RES);
  kv_MissionHooks::INST().isInteractionComplete = [](int interactionCid) {
    return InteractionMgr::INST().IsCompleteInteraction(interactionCid);
  };
}

}  // namespace SOCKET_NARRATION
