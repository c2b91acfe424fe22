/*
 * Hands the field from one partnered actor to the other. Whose turn it is stands in UserTables by
 * actor ID, not in the actors. RequestTag() hides the one that leaves and passes the turn on; the
 * partner appears with its own AcceptTag(). In between and afterwards, whoever has the turn
 * carries the other along in InUpdate().
 */
#include "data/constants/const_vars.h"
#include "effect/effect_mgr.h"
#include "game/actors/actor_events.h"
#include "game/actors/players/net_user.h"
#include "game/actors/players/user_tables.h"
#include "render/texture_proxy.h"

Net_User* Net_User::GetPartnerAsNetUser() const { return m_Partner.lock().get(); }

void Net_User::SetPartner(kv_ITagTeam* partner) {
  // A partner of another type than Net_User is stored as null, just like no partner.
  m_Partner = dynamic_cast<Net_User*>(partner);
  PreCachingSwitchEffect();
}

// A partner waits at first.
bool Net_User::IsMyTurn() const { return UserTables::find(UserTables::UserSwitchingTable, ID(), Info() != nullptr); }

// --- The hand-over ---

void Net_User::RequestTag() {
  if (!GetPartner()) return;
  leaveField();
  DispatchHideEvent();
}

void Net_User::leaveField() {
  UserTables::UserSwitchingTable[ID()] = false;
  setVisible(false);
  // Needs a partner, which RequestTag() has checked before it calls this.
  GetPartner()->ReadyToAcceptTag();
}

void Net_User::ReadyToAcceptTag() {
  if (GetPartner()) UserTables::UserSwitchingTable[ID()] = true;
}

void Net_User::AcceptTag() {
  // The turn is not written here, since ReadyToAcceptTag() has already taken it.
  if (!GetPartner()) return;
  setVisible(true);
  playSwitchEffects();
  DispatchShowEvent();
}

void Net_User::SetToMyTurn() {
  // Changes just this actor's entry and tells the listeners; visibility and the partner's entry
  // stay as they are.
  UserTables::UserSwitchingTable[ID()] = true;
  DispatchShowEvent();
}

void Net_User::SetToPartnerTurn() {
  UserTables::UserSwitchingTable[ID()] = false;
  DispatchHideEvent();
}

void Net_User::OnLoadingScreenComplete() {
  OnLoadingScreenCompleteInFellowSwitching();
  if (UserTables::IsLoadedByPortal) OnLoadingScreenCompleteInDragonForm();
}

void Net_User::InUpdate(double elapsed) {
  Net_CoreEntity::InUpdate(elapsed);
  Net_User* const partner = IsMyTurn() ? GetPartnerAsNetUser() : nullptr;
  if (!partner) return;
  partner->ResetPos(CurPos());
  partner->StopSynchToRemotePos();  // or it walks back to where it left the field
}

// --- What it shows and tells ---

void Net_User::PreCachingSwitchEffect() {
  if (!kv_EffectMgr::INST) return;
  kv_EffectMgr::INST->RegistFromKey(kv_ConstVars::FELLOW_SWITCH_EFFECT_1);
  kv_EffectMgr::INST->RegistFromKey(kv_ConstVars::FELLOW_SWITCH_EFFECT_2);
}

void Net_User::playSwitchEffects() {
  if (!kv_EffectMgr::INST) return;
  kv_EffectMgr::INST->PlayFromKey(this, kv_ConstVars::FELLOW_SWITCH_EFFECT_1, DepthType::front);
  kv_EffectMgr::INST->PlayFromKey(this, kv_ConstVars::FELLOW_SWITCH_EFFECT_2, DepthType::back);
}

kv_TextureProxy* Net_User::GetPartnerSnapshot() const {
  const Net_User* const partner = GetPartnerAsNetUser();
  return partner ? partner->Snapshot() : nullptr;
}

void Net_User::DispatchHideEvent() {
  // Without a face to show for the partner no event goes out, whereas DispatchShowEvent() sends
  // even a null snapshot.
  if (kv_TextureProxy* const face = GetPartnerSnapshot())
    dispatchEventWith(kv_EventType_NetEntity::FELLOW_SWITCH_TO_PARTNER, face);
}

void Net_User::DispatchShowEvent() { dispatchEventWith(kv_EventType_NetEntity::FELLOW_SWITCH_TO_PLAYER, m_snapshot); }
