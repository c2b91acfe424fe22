/*
 * Runs the frame of an online scene: the world and the entities move first, then come dropped
 * items, speech bubbles and the mail and gift requests, and the scroll follows last, when
 * positions are settled.
 */
#include "game/scenes/step_core_online.h"

#include "game/battle/speech_bubble_mgr.h"
#include "game/mail/gift_box_helper.h"
#include "game/mail/mail_helper.h"
#include "game/scenes/props/instant_entity_manager.h"
#include "game/scenes/running/scroll_mover.h"
#include "world/entities/entity_factory.h"
#include "world/maps/map.h"

Step_CoreOnline::Step_CoreOnline() = default;
Step_CoreOnline::~Step_CoreOnline() = default;

void Step_CoreOnline::dispose() {
  m_player = nullptr;
  Step_CoreRunning::dispose();
}

kv_CoreEntity* Step_CoreOnline::Player() const { return nullptr; }

int Step_CoreOnline::OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) {
  Step_CoreRunning::OnKeyboardEventProc(keyboard, device);
  // The base's answer is dropped: the key goes no further, whatever it did.
  return kv_ReturnCodeType::S_OK_BREAK;
}

bool Step_CoreOnline::CreatePlayer(const kv_Vector3D&) { return false; }

void Step_CoreOnline::InUpdate(double elapsed) {
  if (World()) World()->Update(elapsed);
  // The temporary reference keeps the factory alive until its update returns, even if an entity
  // ends this scene meanwhile.
  kv_Ref(EntityFactory())->Update(elapsed);
  if (IsGone()) return;  // an entity has changed the place
  InstantEntityMgr()->Update(elapsed, World(), *EntityFactory());
  kv_SpeechBubbleMgr::INST().Update(elapsed);
  MailHelper::MailInfoReq_OneMinuteCycle(elapsed);
  GiftBoxHelper::GiftInfoReq_OneMinuteCycle(elapsed);
  ScrollMover()->Update(Player(), World());
}
