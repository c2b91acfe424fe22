/*
 * Takes a user through the dragon form, from the casting to the way back. Transform() sets two
 * late calls, one that changes the model and one that ends the casting; after the second, Update()
 * counts the seconds down to EndTransform(). Whether the form is on stands in UserTransformedTable
 * under the owner's id, so it is still known when the actor has been disposed of. dispose() leaves
 * the remaining time to the registry, and OnMovedByPortal() of the next actor goes on from there
 * without a casting. SetProperties() has to come first, since Transform() does nothing without a
 * row.
 */
#include "game/actors/dragon/dragon_born.h"

#include "base/events/event_helper.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/characters/dragon_tables.h"
#include "data/tables/world/mission_tables.h"
#include "effect/effect_mgr.h"
#include "game/actors/dragon/transformer_entity_manager.h"
#include "game/actors/hud_receivers.h"
#include "game/actors/players/net_player.h"
#include "game/actors/players/user_tables.h"
#include "game/scenes/place.h"
#include "player/progress/information_model.h"
#include "player/progress/mission_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "resource/icon_factory.h"
#include "resource/resource_factory.h"
#include "ui/ui_mgr.h"
#include "world/actors/status_helper.h"
#include "world/states/core_fsm_mgr.h"

namespace {

constexpr int MODEL_CHANGE_MS = 2000;

}  // namespace

// One of the three conditions is enough. A mission without a row can still pass by the last two,
// and once the qualifying mission is complete the answer is yes for every mission.
bool kv_Transformer_DragonBorn::IsDragonPossible(int missionCid) {
  const kv_MissionExInfoType* const mission = kv_DataFactory::MissionEx().Get(missionCid);
  return (mission && mission->m_eMultiPlay == MissionPlayType::Multi) ||
         missionCid == kv_ConstVars::TRANSFORMERDRAGORNBORN_TRANSFORM_QUALIFICATION_FIRE_DRAGON_BATTLE_MISSION_CID ||
         kv_UserDB::MissionModel().IsCompleteMission(
             kv_ConstVars::TRANSFORMERDRAGORNBORN_TRANSFORM_QUALIFICATION_CLEAR_MISSION_CID);
}

kv_Transformer_DragonBorn::kv_Transformer_DragonBorn(Actor_CoreEntity& owner) : m_pOwner(&owner) {}

kv_Transformer_DragonBorn::~kv_Transformer_DragonBorn() = default;

void kv_Transformer_DragonBorn::dispose() {
  if (IsGone()) return;
  const GamePlace* const place = GamePlace::running();
  const bool isPlaceLeft = !place || place->GetSceneState() == GamePlace::STATE_LEAVING;
  // This has to run while m_pOwner is set, as IsTransformed() needs it. The cast drops the
  // fraction, so 12.7 seconds go on as 12. A form that is still casting is left with its full
  // time. When the place itself is being left, nothing is carried over.
  if (IsTransformed() && m_pDragonInfo && !isPlaceLeft)
    kv_TransformerEntityManager::Regist(owner(), m_pDragonInfo->m_cidKey, int(m_TransformDuration));
  cancelSteps();
  stopScreenEffects();
  // Each member is emptied before its instance is disposed of, so nothing that this sets off can
  // find a half-disposed model here.
  for (kv_Ref<kv_Resource_Inst>* held :
       {&m_PreloadedTransformModel, &m_PreloadedTransformEquip, &m_PreloadedOriginModel})
    if (const auto instance = std::exchange(*held, nullptr)) instance->dispose();
  m_pDragonInfo = nullptr;
  m_OnCompleteTranformEffect = nullptr;
  m_DragonSnapShot = nullptr;
  m_pOwner = nullptr;
  kv_IBase::dispose();
}

bool kv_Transformer_DragonBorn::isOwnerThere() const { return m_pOwner && !m_pOwner->IsGone(); }

bool kv_Transformer_DragonBorn::isLocalPlayer() const {
  return m_pOwner && m_pOwner->ID() == kv_UserDB::UserStatusModel().UID();
}

// The duration may change at any time, even while it runs down. The row is taken only while no
// casting or countdown is under way, and a cid without a row leaves the former one in place.
void kv_Transformer_DragonBorn::SetProperties(const kv_TransformerProperties& properties) {
  if (properties.dragon_duration) m_TransformDuration = *properties.dragon_duration;
  const auto* const form =
      properties.dragon_cid && !isUnderWay() ? kv_DataFactory::DragonFormInfo().Get(*properties.dragon_cid) : nullptr;
  if (form) m_pDragonInfo = form;
}

bool kv_Transformer_DragonBorn::IsTransformed() const {
  return m_pOwner && UserTables::find(UserTables::UserTransformedTable, owner().ID(), false);
}

void kv_Transformer_DragonBorn::setActivated(bool activated) {
  UserTables::UserTransformedTable[owner().ID()] = activated;
}

// --- The casting ---

void kv_Transformer_DragonBorn::Transform(kv_Call<> castingEnded) {
  // A refusal is silent: castingEnded is dropped without being called.
  if (!isOwnerThere() || !m_bMissionDoing || !m_pDragonInfo || !owner().IsAlive()) return;
  // A second call during the casting starts it over, instead of leaving two pairs of late calls.
  cancelSteps();
  owner().SetLockOnTarget(0);
  owner().StopMoving();
  if (owner().FSM()) owner().FSM()->TryChangeState(kv_FsmType::IDLE);

  // IsTransformed() is true from here on, although the user still has its own body. The countdown
  // waits for the end of the casting.
  setActivated(true);
  m_bStartDecrease = false;
  m_OnCompleteTranformEffect = std::move(castingEnded);
  m_castingEnd = qd_EventHelper::DispatchEvent(kv_ConstVars::TRANSFORM_CASTING_TIME * 1000.0,
                                               {this, [this] { OnTransformEffectEnd(); }});
  // The effects are chosen by the limit points, which are read here before the stats are changed
  // below.
  playCastingEffects();
  m_modelChange = qd_EventHelper::DispatchEvent(MODEL_CHANGE_MS, {this, [this] { OnTranformCastingEnd(); }});
  qd_StatusHelper::ChangeToDragonStats(m_pDragonInfo, owner().Stats());
  owner().dispatchEventWith(kv_EventType_NetEntity::TRANSFORMER_DRAGON_TRANSFORM);
  if (isLocalPlayer()) showOnScreen();
}

void kv_Transformer_DragonBorn::OnTranformCastingEnd() {
  // Reset before showButtons(), because hasOwnSkills() is false as long as this call is pending.
  m_modelChange = NOTHING;
  if (!isOwnerThere()) return;
  showButtons();
  ChangeModel();
}

void kv_Transformer_DragonBorn::OnTransformEffectEnd() {
  m_castingEnd = NOTHING;
  if (!isOwnerThere()) return;
  if (isLocalPlayer()) showModeEffect();
  // From here Update() takes time off and secondsLeft() tells it. The flag also keeps isUnderWay()
  // true now that the casting id is gone.
  m_bStartDecrease = true;
  // The member is emptied before the call, so a callback runs once at most, and one that
  // transforms again can store its successor.
  std::exchange(m_OnCompleteTranformEffect, nullptr)();
  if (isLocalPlayer())
    kv_UserDB::InformationModel().DispatchEventNow(kv_EventType_Information::TRIGGER,
                                                   kv_ConstVars::TRANSFORMERDRAGONBORN_END_INFORMATION_TRIGGER);
}

void kv_Transformer_DragonBorn::cancelSteps() {
  for (int* const step : {&m_modelChange, &m_castingEnd}) qd_EventHelper::CancelEvent(std::exchange(*step, NOTHING));
}

// --- The form, and its end ---

void kv_Transformer_DragonBorn::Update(double elapsed) {
  if (!m_bStartDecrease || !isOwnerThere()) return;
  // A fallen dragon loses all its time at once. The lower bound makes the test for exactly 0 work:
  // with 0.3 seconds left and 0.5 elapsed the result is 0, not -0.2.
  m_TransformDuration = owner().IsAlive() ? std::max(m_TransformDuration - elapsed, 0.0) : 0;
  if (m_TransformDuration == 0) EndTransform();
}

// Can be called at any moment, also in the middle of the casting. The flag in the table is the
// guard, so a second call does nothing.
void kv_Transformer_DragonBorn::EndTransform() {
  if (!IsTransformed() || !isOwnerThere()) return;
  // Keeps this object alive to the last line, whatever the state changes and events below set off.
  const kv_Ref held(this);
  // Otherwise a pending call could put the dragon's model on after the form has ended.
  cancelSteps();
  if (owner().FSM() && owner().FSM()->IsIn(kv_FsmType::SKILL_LAUNCH)) owner().FSM()->TryChangeForce(kv_FsmType::IDLE);
  stopScreenEffects();
  ChangeModelBack();
  if (isLocalPlayer()) brightenMap();
  playEndEffect();
  if (const auto* const user = dynamic_cast<const Net_User*>(m_pOwner); user && user->Info())
    qd_StatusHelper::ChangeToOrginStats(user->ClassInfo(), owner().Stats());
  // Cleared before showButtons() and the event, so that whoever asks then finds the form over. The
  // callback of a casting that was broken off is dropped uncalled.
  setActivated(false);
  m_bStartDecrease = false;
  m_OnCompleteTranformEffect = nullptr;
  showButtons();
  owner().dispatchEventWith(kv_EventType_NetEntity::TRANSFORMER_DRAGON_TRANSFORM_END);
}

void kv_Transformer_DragonBorn::OnMissionEnd() {
  // Set first, so nothing that EndTransform() sets off can begin a new form. It is never set back.
  m_bMissionDoing = false;
  EndTransform();
}

// --- Behind a portal ---

// The new sector has reset the colours and rebuilt the buttons.
void kv_Transformer_DragonBorn::OnPotalLoadingComplete() {
  // The form may end before this is run, so it is tested inside. The colour is set at once,
  // without the slow darkening of the casting.
  kv_ResourceFactory::ReserveEvent({this, [this] {
                                      if (!isOwnerThere() || !IsTransformed()) return;
                                      darkenMap(false);
                                      CreateDragonSkillGroup();
                                      UpdateSnapShot();
                                    }});
}

void kv_Transformer_DragonBorn::goOnFrom(int dragonCid, int seconds) {
  // This has to precede m_bStartDecrease: with the countdown running, SetProperties() would ignore
  // the cid.
  SetProperties({dragonCid, seconds});
  qd_StatusHelper::ChangeToDragonStats(m_pDragonInfo, owner().Stats());
  m_bStartDecrease = true;
  ChangeModel();
}

void kv_Transformer_DragonBorn_User::OnMovedByPortal() {
  if (!isOwnerThere() || !IsTransformed() || isUnderWay()) return;  // under way: this actor has come along
  const std::uint32_t id = owner().ID();
  const auto* const kept = kv_TransformerEntityManager::GetTransformData(id);
  // The table says dragon but no time was left for this id, so there is nothing to go on with and
  // the flag is taken back.
  if (!kept) return setActivated(false);
  goOnFrom(kept->cid, kept->duration);
  // Only now, since kept points into the registry's own entry.
  kv_TransformerEntityManager::Remove(id);
}

// --- The skill buttons ---

void kv_Transformer_DragonBorn::CreateDragonSkillGroup() {
  auto* const skills = m_pDragonInfo ? kv_AwakeScreen<SkillLayerReceiver>(UIFileCID::Skill) : nullptr;
  if (!skills) return;
  // A group that is already the dragon's is kept, so a repeated call does not build it again.
  if (!skills->IsDragonButtonSkillGroup()) skills->CreateSkillButtonGroup_Dragon(m_pOwner, m_pDragonInfo->m_cidKey);
  showButtons();
}

void kv_Transformer_DragonBorn::showButtons() const {
  if (auto* const player = dynamic_cast<Net_Player*>(m_pOwner)) player->showButtons();
}
