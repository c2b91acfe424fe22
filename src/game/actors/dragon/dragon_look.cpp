// What a dragon form looks and sounds like.

#include "base/align_type.h"
#include "base/events/event_schedule.h"
#include "base/maths/numbers.h"
#include "base/time/transitions.h"
#include "data/constants/const_vars.h"
#include "data/constants/constant_table.h"
#include "data/data_factory.h"
#include "data/tables/characters/dragon_tables.h"
#include "data/tables/items/item_tables.h"
#include "effect/effect_mgr.h"
#include "engine/core_engine.h"
#include "game/actors/actor_core_entity.h"
#include "game/actors/dragon/dragon_born.h"
#include "game/actors/entities/actor_cash_manager.h"
#include "game/actors/step_battle_effect.h"
#include "game/scenes/icon_defs.h"
#include "model/model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "resource/icon_factory.h"
#include "resource/resource_factory.h"
#include "resource/resource_helper.h"
#include "sound/sound_manager.h"
#include "world/actions/action_setup.h"
#include "world/actors/act_helper.h"
#include "world/effect_helper.h"
#include "world/states/core_fsm_mgr.h"

namespace {

constexpr int TRANSFORMATION_VOICE = 134;  // an ActSituationCID
// The tint is limited to these two layers, and both the darkening and the brightening use the same
// mask, so what was tinted is also restored.
constexpr std::uint32_t BEHIND_THE_ACTORS = kv_CoreEngine::AMBIENT_GROUND | kv_CoreEngine::AMBIENT_GARBAGE;
constexpr double DARKENING_SECONDS = 5, BRIGHTENING_SECONDS = 1;

// Start 0, change 1 and duration 1 map the ratio onto 0 to 1, slow at both ends: after a quarter
// of the time about 1.6 percent of the change is done, after half of it 50 percent.
double gently(double ratio) { return Lerp::easeInOutQuint(ratio, 0, 1, 1); }

kv_ColorMatrix greyMap() {
  kv_ColorMatrix color;
  color.concatSaturation(-1);
  color.concatBrightness(-0.2);
  return color;
}

// Used for caching as well as for playing, so both get the same key. An element without a case
// gets the zero effect.
int FindModeEffect(int element) {
  switch (element) {
    case ElementalType::Fire:
      return kv_ConstVars::EFFECT_MODE_EFFECT_FIRE;
    case ElementalType::Water:
      return kv_ConstVars::EFFECT_MODE_EFFECT_FROZEN;
    case ElementalType::Wind:
      return kv_ConstVars::EFFECT_MODE_EFFECT_THUNDER;
    case ElementalType::Earth:
      return kv_ConstVars::EFFECT_MODE_EFFECT_POISON;
    default:
      return kv_ConstVars::EFFECT_MODE_EFFECT_ZERO;
  }
}

// The voice style in the stats is the key of an appearance row, and its first voice act is taken.
// 0 means that there is no voice, which PlayCutInEffect() tests for.
int voiceOf(const Actor_CoreEntity& owner) {
  const auto* const voice = kv_DataFactory::ItemAppearanceInfo().Get(owner.Stats().GetInt(kv_EStatsUser::VOICE_STYLE));
  return voice ? int(voice->m_vecVoiceAct[0].m_cidActCID) : 0;
}

void play(Actor_CoreEntity& owner, int effectKey, int depthType, const kv_Matrix3D* matrix = nullptr) {
  if (kv_EffectMgr::INST) kv_EffectMgr::INST->PlayFromKey(&owner, effectKey, depthType, {.matrix = matrix});
}

// Of the act's resources only the sounds are cached, for the same situation that PlayCutInEffect()
// plays later.
void preloadVoice(int act) {
  for (const kv_ActResourceInfoType* const voice : qd_ActHelper::GetActResList(act, TRANSFORMATION_VOICE))
    if (voice->m_eResType == ActResourceType::Sound && kv_SoundManager::INST)
      kv_SoundManager::INST->CacheFromKey(kv_LeadingInt(voice->m_Value));
}

// Auras are looked up as skills too, so all three lists go the same way. A cid without a skill row
// is passed over there.
void preloadSkills(const kv_DragonFormInfoType& form) {
  ActorCashManager* const cache = ActorCashManager::INST;
  if (!cache) return;
  for (const auto& skill : form.m_vecDragonPassiveSkillListInfo)
    cache->RegistCaching_Skill(skill.m_cidPassive_Skill_ID);
  for (const auto& aura : form.m_vecDragonAuraListInfo) cache->RegistCaching_Skill(aura.m_cidTransform_AuraEffectCID);
  for (const auto& skill : form.m_vecDragonActiveSkillListInfo) cache->RegistCaching_Skill(skill.m_cidActive_Skill_ID);
}

// Which casting, ending or cut-in will be needed is not settled yet, so all of them are
// registered. Only the mode effect is known beforehand, from the element of the form.
void preloadEffects(int modeEffect) {
  using Vars = kv_ConstVars;
  if (!kv_EffectMgr::INST) return;
  for (const int key :
       {Vars::EFFECT_TRANFORM_CASTING_1_TOP, Vars::EFFECT_TRANFORM_CASTING_1_BOT, Vars::EFFECT_TRANFORM_CASTING_2_TOP,
        Vars::EFFECT_TRANFORM_CASTING_2_BOT, Vars::EFFECT_TRANFORM_CASTING_3_TOP, Vars::EFFECT_TRANFORM_CASTING_3_BOT,
        Vars::EFFECT_MARK_ZERO, Vars::EFFECT_TRANSFORM_END_TIMES_UP, Vars::EFFECT_TRANSFORM_END_DIE,
        Vars::EFFECT_CUTIN_PC_DRAGON_MALE, Vars::EFFECT_CUTIN_PC_DRAGON_FEMALE, modeEffect})
    kv_EffectMgr::INST->RegistFromKey(key);
}

}  // namespace

// --- In advance ---

void kv_Transformer_DragonBorn::RegistCaching() {
  // May be called again and again: ChangeModel() does so for a form that was not prepared. hold()
  // creates only what is not validly held yet, and a path without a valid resource leaves the
  // member as it is.
  if (!isOwnerThere() || !m_pDragonInfo) return;
  const auto hold = [](kv_Ref<kv_Resource_Inst>& held, std::string_view path, std::uint32_t type) {
    if (!qd_ResourceHelper::IsValid(held.get()) && qd_ResourceHelper::IsValidResource(path))
      held = kv_ResourceFactory::Create(path, type);
  };
  // Only while the user has its own body. Later the owner's model is the dragon's, and
  // ChangeModelBack() would take that for the original.
  if (!m_hasDragonModel && qd_ResourceHelper::IsValid(owner().Model()))
    hold(m_PreloadedOriginModel, owner().Model()->core()->GetURL(), kv_ResourceType::MODEL);
  hold(m_PreloadedTransformModel, m_pDragonInfo->m_Resource_BinFile, kv_ResourceType::MODEL);
  hold(m_PreloadedTransformEquip, m_pDragonInfo->m_Resource_Body_Equip, kv_ResourceType::EQUIP);
  if (const auto model = dynamic_cast<kv_Resource_Model*>(m_PreloadedTransformModel.get()))
    kv_ResourceFactory::ReserveEvent({this, [this, model = kv_Weak(model)] {
                                        const auto loaded = model.lock();
                                        if (isOwnerThere() && qd_ResourceHelper::IsValid(loaded.get()))
                                          qd_ResourceHelper::RegistCaching_Signals(owner(), loaded.get());
                                      }});
  preloadEffects(FindModeEffect(m_pDragonInfo->m_eDP_Elemental_Type));
  preloadVoice(voiceOf(owner()));
  preloadSkills(*m_pDragonInfo);
}

// --- While it casts ---

void kv_Transformer_DragonBorn::playCastingEffects() const {
  using Vars = kv_ConstVars;
  // The maximum is tested first, so full points give the third casting whatever the step is. With
  // a step of 100 and a maximum of 300, 300 points give the third, 250 the second, 120 the first
  // and 80 none.
  const int points = owner().Stats().GetInt(kv_EStatsUser::LIMIT_POINT);
  const int step = kv_ConstantTable::INST().m_DragonForm_StepSize;
  const auto cast = [this](int top, int bottom) {
    play(owner(), top, DepthType::front);
    play(owner(), bottom, DepthType::back);
  };
  if (points >= owner().Stats().GetInt(kv_EStatsUser::MAX_LIMIT_POINT))
    cast(Vars::EFFECT_TRANFORM_CASTING_3_TOP, Vars::EFFECT_TRANFORM_CASTING_3_BOT);
  else if (points >= 2 * step) cast(Vars::EFFECT_TRANFORM_CASTING_2_TOP, Vars::EFFECT_TRANFORM_CASTING_2_BOT);
  else if (points >= step) cast(Vars::EFFECT_TRANFORM_CASTING_1_TOP, Vars::EFFECT_TRANFORM_CASTING_1_BOT);
  // Played at every level, also when the points were too few for a casting effect.
  play(owner(), Vars::EFFECT_MARK_ZERO, DepthType::front);
}

void kv_Transformer_DragonBorn::showOnScreen() {
  PlayCutInEffect();
  // One overlay at a time: if the engine already has one, no second darkness is laid over it. The
  // constant is in seconds and PlayDarkness() gets it times 1000, as the late call in Transform()
  // does, so the darkness lasts as long as the casting.
  if (!kv_EngineINST->FindFromClass<Step_BattleEffect>()) {
    const auto overlay = kv_Make<Step_BattleEffect>();
    overlay->PlayDarkness(m_pOwner, {}, kv_ConstVars::TRANSFORM_CASTING_TIME * 1000, kv_ConstVars::DARKNESS_INTENSITY);
    kv_EngineINST->Enter(overlay);
  }
  darkenMap(true);
  CreateDragonSkillGroup();
}

void kv_Transformer_DragonBorn::PlayCutInEffect() {
  const int gender = owner().Stats().GetInt(kv_EStatsBasic::GENDER);
  // Any other gender gets no cut-in, but still its voice. The id is kept for stopScreenEffects(),
  // which ends a cut-in that is still playing.
  if (kv_EffectMgr::INST && (gender == GenderType::Male || gender == GenderType::Female))
    m_GenderEffectId =
        kv_EffectMgr::INST->PlayScreenFromKey(gender == GenderType::Male ? kv_ConstVars::EFFECT_CUTIN_PC_DRAGON_MALE
                                                                         : kv_ConstVars::EFFECT_CUTIN_PC_DRAGON_FEMALE,
                                              DepthType::top, kv_EAlignType::CENTER_MIDDLE);
  // The act is found now and captured by value, so the delayed call need not ask an owner who may
  // be gone by then.
  if (const int act = voiceOf(owner()); act > 0 && kv_EventScheduleMgr::INST)
    kv_EventScheduleMgr::INST->RegistDuration(
        kv_ConstVars::EFFECT_CUTIN_VOICE_DELAY,
        {this, [act] { qd_ActHelper::PlayVoiceBySituation(act, TRANSFORMATION_VOICE); }});
}

void kv_Transformer_DragonBorn::darkenMap(bool slowly) {
  // The slow way is for the casting. Behind a portal the form is already on, so the grey is set in
  // one step.
  if (slowly) return qd_EffectHelper::TweenAmbientColor(BEHIND_THE_ACTORS, greyMap(), gently, DARKENING_SECONDS);
  kv_EngineINST->ResetAmbientColor(BEHIND_THE_ACTORS, greyMap());
}

void kv_Transformer_DragonBorn::brightenMap() {
  // The identity matrix changes no colour, so the tween ends at the map's own look.
  qd_EffectHelper::TweenAmbientColor(BEHIND_THE_ACTORS, kv_ColorMatrix::IDENTITY, gently, BRIGHTENING_SECONDS);
}

// --- Its effects as a dragon ---

void kv_Transformer_DragonBorn::showModeEffect() {
  // It repeats until it is stopped, so its id must not be lost.
  if (kv_EffectMgr::INST)
    m_ModeEffectId =
        kv_EffectMgr::INST->PlayScreenFromKey(FindModeEffect(m_pDragonInfo->m_eDP_Elemental_Type), DepthType::top,
                                              kv_EAlignType::RIGHT_MIDDLE, {.repeat = true});
}

void kv_Transformer_DragonBorn::stopScreenEffects() {
  // Each id is reset as it is read, so a second call, such as dispose() after EndTransform(),
  // stops nothing twice.
  for (int* const effect : {&m_ModeEffectId, &m_GenderEffectId})
    if (const int id = std::exchange(*effect, NOTHING); id != NOTHING && kv_EffectMgr::INST)
      kv_EffectMgr::INST->Stop(id);
}

void kv_Transformer_DragonBorn::playEndEffect() const {
  const kv_Rectangle* const view = owner().ViewAABB();
  // Moves the effect by half the height of the view box: a height of 120 gives -60. Without a box
  // it stays at the actor's origin.
  const auto middle = kv_Matrix3D::translation(0, view ? -view->height / 2 : 0);
  play(owner(),
       owner().IsAlive() ? kv_ConstVars::EFFECT_TRANSFORM_END_TIMES_UP : kv_ConstVars::EFFECT_TRANSFORM_END_DIE,
       DepthType::front, &middle);
}

// --- The model ---

// Without the dragon's file the user stays as it is: a model that cannot be loaded would leave nothing to be seen.
void kv_Transformer_DragonBorn::ChangeModel() {
  // Has to come before m_hasDragonModel is set, or the user's own model would not be held for the
  // way back. goOnFrom() relies on this call too, as it does no caching itself.
  RegistCaching();
  if (!isOwnerThere() || !qd_ResourceHelper::IsValid(m_PreloadedTransformModel.get())) return;
  m_hasDragonModel = true;
  owner().TryToUnEquipAll();  // or it would have the user's hair
  owner().Load(m_pDragonInfo->m_Resource_BinFile);
  kv_ResourceFactory::ReserveEvent({this, [this] { onDragonLoaded(); }});
}

void kv_Transformer_DragonBorn::onDragonLoaded() {
  // The form may have ended while the file was loading. ChangeModelBack() has then cleared the
  // flag, and the dragon's equipment must not go onto the user's body.
  if (!isOwnerThere() || !m_hasDragonModel) return;
  if (qd_ResourceHelper::IsValid(m_PreloadedTransformEquip.get()))
    owner().TryToEquipFile(m_pDragonInfo->m_Resource_Body_Equip);
  UpdateSnapShot();
  // APPEAR is entered only by an owner whose states include it.
  if (owner().FSM() && owner().FSM()->Get(kv_FsmType::APPEAR)) owner().FSM()->TryChangeState(kv_FsmType::APPEAR);
}

void kv_Transformer_DragonBorn::ChangeModelBack() {
  // A form that ended before its model change has nothing to undo. Without a valid original the
  // dragon's body stays, and so does the flag, which keeps hasOtherModel() right.
  if (!m_hasDragonModel || !qd_ResourceHelper::IsValid(m_PreloadedOriginModel.get())) return;
  m_hasDragonModel = false;
  owner().TryToUnEquipAll();
  owner().Load(m_PreloadedOriginModel->core()->GetURL());
  // Whoever fell as a dragon is put into DIE once more, now on its own model. The owner may be
  // gone or alive again by then, hence the tests inside.
  kv_ResourceFactory::ReserveEvent({this, [this] {
                                      if (isOwnerThere() && !owner().IsAlive() && owner().FSM() &&
                                          owner().FSM()->Get(kv_FsmType::DIE))
                                        owner().FSM()->TryChangeState(kv_FsmType::DIE);
                                    }});
}

// --- The icon ---

void kv_Transformer_DragonBorn::UpdateSnapShot() {
  if (!isOwnerThere() || !m_pDragonInfo) return;
  // The icon is fetched once and then kept. The event goes out on each call, so buttons rebuilt
  // behind a portal get the same icon again.
  if (!m_DragonSnapShot)
    m_DragonSnapShot = kv_IconFactory::GetIconAtlas(
        IconType::ELEMENTAL_DRAGON, kv_ElementalIconDef::dragonIcon(m_pDragonInfo->m_eDP_Elemental_Type,
                                                                    kv_UserDB::UserStatusModel().DragonTier()));
  owner().dispatchEventWith(kv_EventType_NetEntity::UPDATE_SNAPSHOT_DRAGON,
                            kv_Ref<kv_IRenderableObject>(m_DragonSnapShot.get()));
}
