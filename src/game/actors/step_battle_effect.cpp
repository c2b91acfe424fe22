/*
 * Shows a skill's cut-in as a layer over the scene: it darkens the picture and draws the caster
 * and the targets again on top, with effects and voice text above them. PlayDarkness fades in,
 * waits and leaves by itself, while PlayFading runs a single fade and leaves the next step to its
 * callback. fadeTo drives m_fading between 1, clear, and 0, dark. The hidden UI and the paused
 * game are shared with other cut-ins on the stack, so letGo gives them back only when no other one
 * needs them.
 */
#include "game/actors/step_battle_effect.h"

#include <algorithm>
#include <ranges>

#include "base/events/event_helper.h"
#include "base/events/event_schedule.h"
#include "base/maths/math_helper.h"
#include "base/time/time_helper.h"
#include "base/time/tween.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/character_types.h"
#include "data/enums/screen_ids.h"
#include "data/tables/characters/player_tables.h"
#include "data/tables/items/item_tables.h"
#include "effect/effect_mgr.h"
#include "engine/core_engine.h"
#include "engine/vars.h"
#include "game/actors/players/net_user.h"
#include "game/scenes/darkness.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "render/render_stacks.h"
#include "sound/ducking.h"
#include "sound/effect_players.h"
#include "ui/core/ui_args.h"
#include "ui/ui_mgr.h"
#include "world/actors/act_helper.h"
#include "world/bullets/entity_emitter.h"
#include "world/entities/entity_factory.h"

using Vars = kv_ConstVars;

namespace {

constexpr int LIFT = 10000;  // how far in front of all others its actors stand
constexpr int VOICE_TEXT_DISTANCE = 60;
constexpr std::size_t MAX_FRIEND_VOICES = 3;
constexpr double FRIEND_VOICE_SECONDS = 3, DUCKING_RETURN_SECONDS = 0.1;

std::vector<int> friendVoices;  // ids of sounds

// What a new character of that gender can choose to speak with: one at random, or 0.
int randomVoiceAct(int gender) {
  // Whatever is not Female chooses among the male voices.
  const int wanted = gender == GenderType::Female ? GenderType::Female : GenderType::Male;
  std::vector<int> acts;
  for (const kv_CharacterMakingInfoType& row : kv_DataFactory::CharacterMaingInfo()) {
    if (row.m_eCategoryType != CharacterMakingCategoryType::Voice || row.m_eGender != wanted) continue;
    const auto* appearance = kv_DataFactory::ItemAppearanceInfo().Get(row.m_cidItemAppearance);
    if (appearance && !appearance->m_vecVoiceAct.empty()) acts.push_back(appearance->m_vecVoiceAct[0].m_cidActCID);
  }
  return acts.empty() ? 0 : acts[std::size_t(qd_MathHelper::RandomRangeInt(0, int(acts.size()) - 1))];
}

std::vector<int> chooseFriendVoices(int gender) {
  std::vector<int> voices;
  qd_ActHelper::ForEachActResListWithoutCondition(randomVoiceAct(gender),
                                                  qd_ActHelper::StrToCidSituation("Friends_skills"),
                                                  [&](const kv_ActResourceInfoType& act) {
                                                    const int sound = kv_LeadingInt(act.m_Value);
                                                    if (act.m_eResType == ActResourceType::Sound && sound > 0)
                                                      voices.push_back(sound);
                                                    return voices.size() < MAX_FRIEND_VOICES;
                                                  });
  return voices;
}

// Of those that are on the stack. Several can be.
bool isAnyCutIn(const std::function<bool(const Step_BattleEffect&)>& test) {
  if (!kv_EngineINST) return false;
  for (std::size_t index = 0; const kv_IScene* layer = kv_EngineINST->FindFromTop(index); ++index)
    if (const auto* cutIn = dynamic_cast<const Step_BattleEffect*>(layer); cutIn && test(*cutIn)) return true;
  return false;
}

void playEffect(UI_ScreenEntity& carrier, int key, kv_Point position, kv_Call<> ended = nullptr) {
  carrier.setScreenPosition(position);
  if (kv_EffectMgr::INST)
    kv_EffectMgr::INST->PlayFromKey(&carrier, key, DepthType::front, {.leaving = std::move(ended)});
}

}  // namespace

void Step_BattleEffect::RegistCaching(kv_CoreEntity* caster) {
  if (!kv_SoundManager::INST) return;
  kv_SoundManager::INST->CacheFromKey(Vars::BATTLEEFFECT_VOICE_CUTIN);
  // Without a caster the friend voices of the one before stay in place.
  if (!caster) return;
  friendVoices = chooseFriendVoices(caster->Stats().GetInt(kv_EStatsBasic::GENDER));
  for (const int voice : friendVoices) kv_SoundManager::INST->CacheFromKey(voice);
}

// Counts on Leave taking the cut-in out of the engine's reach at once; otherwise the search would
// find the same one again.
void Step_BattleEffect::LeaveAll() {
  while (auto* cutIn = kv_EngineINST->FindFromClass<Step_BattleEffect>()) kv_EngineINST->Leave(cutIn);
}

Step_BattleEffect::Step_BattleEffect()
    : m_tween(kv_Make<kv_Tween>()),
      m_cutIn(kv_Make<UI_ScreenEntity>(0, 0, 0, 0)),
      m_centre(kv_Make<UI_ScreenEntity>(0, 0, 0, 0)) {}

void Step_BattleEffect::dispose() {
  // Meant also for a cut-in disposed of without leaving. After OnLeaving there is nothing left to
  // give back, since letGo empties its list and flags as it goes.
  letGo();
  m_voiceText = nullptr;
  m_cutIn->dispose();
  m_centre->dispose();
  kv_CoreScene::dispose();
}

// --- Darkness ---

void Step_BattleEffect::PlayDarkness(kv_CoreEntity* caster, const Entities& targets, int durationMs, double darkness,
                                     kv_Call<> onComplete, bool renderActor, kv_Call<> onDuration) {
  if (IsGone()) return;
  m_leavesByItself = true;
  m_onComplete = std::move(onComplete);
  m_onDuration = std::move(onDuration);
  m_rendersActors = renderActor;
  m_state = FADE_IN;
  // Real ticks, so a paused game does not hold the time up. The duration counts from here and
  // includes the fade-in: with 1500 ms, the fade-out starts at the first update 1500 ms from now
  // or later.
  m_startTick = qd_TimeHelper::GetRealTickCount();
  m_durationMs = durationMs;
  m_darkness = darkness;
  m_fading = 1;
  fadeTo(0, Vars::BATTLEEFFECT_FADING_DARKNESS, &Step_BattleEffect::onDarknessFaded);
  spotlight(caster, targets);
}

void Step_BattleEffect::PlayFading(kv_CoreEntity* caster, const Entities& targets, double seconds, double darkness,
                                   kv_Call<> onComplete, bool renderActor, int fadeTag) {
  if (IsGone()) return;
  m_leavesByItself = false;
  m_onComplete = std::move(onComplete);
  m_rendersActors = renderActor;
  m_state = fadeTag;
  m_darkness = darkness;
  // Another tag keeps m_fading as it is and goes on from there to full darkness.
  if (fadeTag == FADE_IN || fadeTag == FADE_OUT) m_fading = fadeTag == FADE_IN ? 1 : 0;
  fadeTo(fadeTag == FADE_OUT ? 1 : 0, seconds, &Step_BattleEffect::onFaded);
  spotlight(caster, targets);
}

void Step_BattleEffect::ForceLeave() {
  if (IsGone()) return;
  // Begins at full darkness, even when the fade-in has not come to its end.
  m_fading = 0;
  m_state = FADE_OUT;
  fadeTo(1, Vars::BATTLEEFFECT_FADING_LEAVE, &Step_BattleEffect::onDarknessFaded);
}

void Step_BattleEffect::fadeTo(double position, double seconds, void (Step_BattleEffect::*done)()) {
  // One tween serves all fades, so a new one replaces the one that runs. This easing shoots past
  // its end before it settles, so m_fading can briefly lie outside 0 to 1.
  m_tween->clear(seconds, kv_Transitions::EASE_OUT_BACK);
  // Else the pause of PlayEffect would stop the fade.
  m_tween->useRealTime = true;
  m_tween->animate<&Step_BattleEffect::m_fading>(this, position);
  m_tween->onComplete = {this, [this, done] { (this->*done)(); }};
  kv_Juggler::INST->add(m_tween);
}

void Step_BattleEffect::onDarknessFaded() {
  // The callback or Leave may let go of the last reference while this method still runs.
  const kv_Ref held(this);
  if (m_state == FADE_IN) {
    m_state = DURATION;
    m_onDuration();
  } else if (m_state == FADE_OUT) {
    m_state = IDLE;
    m_onComplete();
    kv_EngineINST->Leave(this);
  }
}

void Step_BattleEffect::onFaded() {
  const kv_Ref held(this);
  // Who passes a callback decides when the cut-in leaves. Without one, a fade-out ends in Leave
  // and a fade-in stays dark.
  if (m_onComplete) m_onComplete();
  else if (m_state == FADE_OUT) kv_EngineINST->Leave(this);
}

int Step_BattleEffect::darknessAlpha() const { return kv_DarknessAlpha(m_darkness, m_fading); }

void Step_BattleEffect::InUpdate(double) {
  // The FADE_OUT test keeps ForceLeave from starting the fade-out afresh on each update.
  if (m_leavesByItself && m_state != FADE_OUT && qd_TimeHelper::GetRealTickCount() - m_startTick >= m_durationMs)
    ForceLeave();
}

// --- Whom it shows ---

void Step_BattleEffect::spotlight(kv_CoreEntity* caster, const Entities& targets) {
  m_caster = caster;
  m_targets.assign(targets.begin(), targets.end());
  Entities lit = targets;
  lit.push_back(caster);
  for (kv_CoreEntity* entity : lit) {
    // Passes over a null caster, and lowers an entity just once even when it is named twice or by
    // a second call: from 5 it goes to -9995, and a further step to -19995 would not be undone by
    // the single LIFT that letGo adds.
    if (!entity || std::ranges::any_of(m_lowered, [&](const auto& known) { return known.refersTo(entity); })) continue;
    entity->setDepthPriority(entity->DepthPriority() - LIFT);
    m_lowered.push_back(entity);
  }
}

bool Step_BattleEffect::isLit(const kv_CoreEntity& entity) const {
  if (m_caster.refersTo(&entity)) return true;
  if (std::ranges::any_of(m_targets, [&](const auto& target) { return target.refersTo(&entity); })) return true;
  // An emitter is lit with the caster that hosts it, but not with a target.
  const auto* emitter = dynamic_cast<const kv_CoreEntityEmitter*>(&entity);
  const auto caster = m_caster.lock();
  return emitter && caster && emitter->hostUid == caster->ID();
}

// --- As a layer ---

bool Step_BattleEffect::OnEntering() {
  if (IsGone()) return false;
  kv_CoreScene::OnEntering();
  m_isOnStack = true;
  kv_Vars::ViewUI = false;
  return true;
}

void Step_BattleEffect::OnLeaving() {
  letGo();
  kv_CoreScene::OnLeaving();
  // Dispatched and not called here, as the caller of Leave, such as onDarknessFaded, may still be
  // at work on this object.
  qd_EventHelper::DispatchEvent(0, {this, [this] { dispose(); }});
}

void Step_BattleEffect::letGo() {
  kv_Juggler::INST->remove(m_tween.get());
  // Adds LIFT back and does not restore an old value, so changes made meanwhile survive: 5 becomes
  // -9995, a change of 3 makes it -9992, and it returns to 8.
  for (const auto& lowered : std::exchange(m_lowered, {}))
    if (const auto entity = lowered.lock()) entity->setDepthPriority(entity->DepthPriority() + LIFT);
  resumeGame();
  if (std::exchange(m_isOnStack, false) && !isAnyCutIn([this](const auto& other) { return &other != this; }))
    kv_Vars::ViewUI = true;
}

void Step_BattleEffect::resumeGame() {
  // The flag is cleared before the search, so this cut-in does not count itself. The pause key is
  // common to the cut-ins, and the last one that pauses gives it up.
  if (std::exchange(m_pausesGame, false) && !isAnyCutIn([](const auto& other) { return other.m_pausesGame; }))
    qd_TimeHelper::ResumeTick(qd_TimeHelper::Key_BattleEffect);
}

void Step_BattleEffect::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs*) {
  if (!kv_RunningScene()) return;
  renderSpotlight(renderer);
  m_cutIn->Render(renderer);
  m_centre->Render(renderer);
  if (const auto text = m_voiceText.lock(); text && text->visible()) {
    const kv_UIArgs args;
    text->Render(renderer, &args);
  }
}

void Step_BattleEffect::renderSpotlight(kv_IRenderer& renderer) const {
  // Falls on what the layers below have drawn, actors included, so those in the light must be
  // drawn once more after it.
  kv_DarkenPicture(renderer, darknessAlpha());
  const kv_IRunningScene& scene = *kv_RunningScene();
  kv_EntityFactory* const registry = m_rendersActors ? scene.EntityFactory() : nullptr;
  if (!registry) return;
  const kv_Pushed pushed;
  // The actors are drawn outside the scene's own rendering and need its scale to cover the same
  // spot as before.
  kv_MatrixStack::Current().prependScale(scene.GetSceneScaling(), scene.GetSceneScaling());
  const auto lit = registry->Find_Viewport([this](const kv_CoreEntity& entity) { return isLit(entity); });
  for (const auto& entity : lit | std::views::reverse) entity->Render(renderer);  // the nearest last
}

// --- Effects and voices ---

void Step_BattleEffect::PlayEffect(int effectKey, bool hasVoiceText, std::string_view title, int voiceTextTid,
                                   bool pauseGame) {
  // Key 0 plays nothing and does not pause the game either, whatever pauseGame says.
  if (effectKey == 0 || IsGone()) return;
  if (const kv_Ref text = kv_WakeScreen<kv_CoreLayerUI>(UIFileCID::SkillVoiceText)) {
    text->setAlign_h(kv_EAlignType::RIGHT);
    text->setAlign_v(kv_EAlignType::TOP);
    text->setPadding_right(VOICE_TEXT_DISTANCE);
    text->setPadding_top(VOICE_TEXT_DISTANCE);
    text->ValidateNow();
    text->setVisible(false);
    m_voiceText = text.get();
  }
  const kv_Rectangle view = kv_EngineINST->GetViewPort();
  // Left of the middle: in a view of 1280 by 720 it stands at 320, 360.
  playEffect(*m_cutIn, effectKey, {view.width / 4, view.height / 2});

  const auto after = [](double seconds, kv_Call<> call) {
    // Real ticks, because endCutIn is what ends the pause; a timer that stood still with the game
    // would never get there.
    kv_EventScheduleMgr::INST->RegistDuration(seconds, std::move(call))->SetUseRealTick(true);
  };
  if (hasVoiceText)
    after(Vars::BATTLEEFFECT_TIME_CUTIN_VOICETXT,
          {this, [this, title = std::string(title), voiceTextTid] { speak(title, voiceTextTid); }});
  after(Vars::BATTLEEFFECT_TIME_CUTIN, {this, [this] { endCutIn(); }});
  if (!pauseGame) return;
  m_pausesGame = true;
  qd_TimeHelper::PauseTick(qd_TimeHelper::Key_BattleEffect);
}

void Step_BattleEffect::speak(const std::string& title, int voiceTextTid) {
  kv_PlayerSe::Play(Vars::BATTLEEFFECT_VOICE_CUTIN);
  PlayFriendSkillVoice();
  const auto text = m_voiceText.lock();
  if (!text) return;
  text->Set_UILabelText("label_user", title);
  text->Set_UILabelText_Key("label_voice_text", std::uint32_t(voiceTextTid));
  text->setVisible(true);
}

void Step_BattleEffect::endCutIn() {
  m_voiceText = nullptr;
  resumeGame();
}

void Step_BattleEffect::PlayFriendSkillVoice() {
  const auto caster = m_caster.lock();
  // The local player's own skills get no friend voice, nor do those of casters that are not a
  // Net_User with Info.
  if (!caster || caster->ID() == kv_UserDB::UserStatusModel().UID()) return;
  const auto* user = dynamic_cast<const Net_User*>(caster.get());
  if (!user || !user->Info() || friendVoices.empty()) return;
  const int choice = qd_MathHelper::RandomRangeInt(0, int(friendVoices.size()) - 1);
  const int voice = kv_PlayerSe::Play(friendVoices[std::size_t(choice)]);
  if (!kv_SoundDuckingManager::INST_VOICE) return;
  kv_SoundDuckingManager::INST_VOICE->SetActiveId(voice);
  kv_SoundDuckingManager::INST_VOICE->SetDuckingInfo(0, 1, FRIEND_VOICE_SECONDS, DUCKING_RETURN_SECONDS);
}

void Step_BattleEffect::PlayEffect_impl(int effectKey, kv_Call<> ended) {
  // Nothing plays for key 0 or once m_centre is gone, and ended is then not called.
  if (effectKey == 0 || m_centre->IsGone()) return;
  const kv_Rectangle view = kv_EngineINST->GetViewPort();
  playEffect(*m_centre, effectKey, {view.width / 2, view.height / 2}, std::move(ended));
}
