/*
 * Adds and removes the other users in the city, and keeps track of which one is selected. The
 * target id of the indicator is the record of that selection, with 0 for nobody. Selecting sends
 * an event from the player's actor, which comes back to onSelectionChanged and moves the ring,
 * while the popup is opened directly. A user who is replaced or removed is unselected first, so
 * that ring and popup do not outlast the actor.
 */
#include "data/enums/screen_ids.h"
#include "game/actors/entities/actor_create_helper.h"
#include "game/actors/marks/cursor_effect.h"
#include "game/actors/players/metropolis/metro_player.h"
#include "game/actors/players/metropolis/metro_user.h"
#include "game/town/metropolis/step_metropolis.h"
#include "game/town/metropolis/user_info_screen.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/entity_messages.h"
#include "ui/ui_mgr.h"
#include "world/entities/entity_factory.h"

// Those who walk in the city beside the player.

void Step_MetroPolis::setUser(const CPacket_USER_NOTIFY& notice) {
  const CUserData& user = notice.m_UserData;
  const CActorBasicData& basics = user.m_ActorBasicInfo;
  if (!World() || basics.m_uid == 0 || basics.m_uid == kv_UserDB::UserStatusModel().UID()) return;
  // A second notice for the same id replaces the actor instead of updating it. The old one has to
  // vanish before its successor is registered under that id.
  if (const kv_Ref known = dynamic_cast<Metro_User*>(EntityFactory()->Find(basics.m_uid))) {
    forget(basics.m_uid);
    known->vanish();
  }
  const kv_Ref<Metro_User> actor =
      ActorCreateHelper::CreateUserMetro(basics.m_uid, basics.m_cid, user.m_nClass, user.m_sLevel, user.m_sClassLevel,
                                         user.m_sGender, user.m_wstrUserName, &user, &notice.m_EquipItemListVec);
  // Also out of view, or whoever leaves it would not arrive.
  if (actor && !EntityFactory()->Register(actor, true)) actor->dispose();
}

void Step_MetroPolis::removeUser(std::uint32_t uid) {
  // The cast turns away ids that belong to anything but another user, such as an NPC or the
  // player.
  const kv_Ref user = dynamic_cast<Metro_User*>(EntityFactory() ? EntityFactory()->Find(uid) : nullptr);
  if (!user) return;
  forget(uid);
  user->Recv_DELETE_OBJECT();
}

std::uint32_t Step_MetroPolis::selectedUser() const { return m_pTargetIndicator ? m_pTargetIndicator->targetID() : 0; }

void Step_MetroPolis::forget(std::uint32_t uid) {
  if (selectedUser() == uid) unselect();
}

// --- The selected one has a ring round its feet, and a popup ---

void Step_MetroPolis::select(kv_FsmEntity& user) {
  // A second tap on the same user sends no event, but still activates the popup.
  if (m_metroPlayer && selectedUser() != user.ID())
    m_metroPlayer->dispatchEventWith(kv_EventType_Selection::CHANGE_SELECTION, user.ID(), true);
  kv_UIMgr::INST->ckey_active<UserInfoMini_UI>(UIFileCID::UserInfoMini, this,
                                               [user = kv_Weak(&user)](UserInfoMini_UI& popup) {
                                                 // Held weakly, as the user may be gone by the time
                                                 // the popup is ready; it is then left without one.
                                                 if (const kv_Ref shown = dynamic_cast<Net_User*>(user.lock().get()))
                                                   popup.SetUser(*shown);
                                               });
}

void Step_MetroPolis::onSelectionChanged(std::uint32_t targetId, bool shown) {
  if (!shown || !m_pTargetIndicator) return;
  auto* const target = dynamic_cast<kv_FsmEntity*>(EntityFactory()->Find(targetId));
  if (target) m_pTargetIndicator->ShowOnOnlyNpcEffect(target);
  else m_pTargetIndicator->Hide();
}

void Step_MetroPolis::unselect() {
  if (m_pTargetIndicator) {
    m_pTargetIndicator->Hide();
    // Hiding alone would leave the old id in selectedUser, and a new tap on that user would send
    // no event to bring the ring back.
    m_pTargetIndicator->setTargetID(0);
  }
  kv_UIMgr::INST->ckey_deActive(UIFileCID::UserInfoMini);
}
