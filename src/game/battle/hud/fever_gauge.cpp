/*
 * Shows the player's limit points in three bars and turns a tap on its button into a request for
 * the dragon form. Points come in through OnUpdateLp or, during the form, from showTimeLeft, which
 * converts the remaining seconds; both end in UpdateLp, which sets the step, the button, the bars
 * and the effects. After the server's notice the button stays locked until StartDecrease or until
 * the wait runs out. Update then drains the gauge while the form lasts, and otherwise watches for
 * a tap held back by a skill.
 */
#include "game/battle/hud/fever_gauge.h"

#include <algorithm>

#include "data/constants/const_vars.h"
#include "data/constants/constant_table.h"
#include "data/data_factory.h"
#include "data/tables/characters/dragon_tables.h"
#include "effect/effect_mgr.h"
#include "engine/engine_helper.h"
#include "game/actors/actor_events.h"
#include "game/actors/dragon/transformer.h"
#include "game/actors/players/net_user.h"
#include "game/actors/props/instant_entity_manager.h"
#include "game/actors/skills/skill_manager.h"
#include "game/places/step_core_running.h"
#include "player/progress/information_model.h"
#include "player/user_db.h"
#include "protocol/messages/dragon_messages.h"
#include "protocol/network_util.h"
#include "protocol/sockets/send_locker.h"
#include "render/render_stacks.h"
#include "sound/effect_players.h"
#include "ui/controls/bitmap_button.h"
#include "ui/controls/image_material.h"
#include "ui/core/ui_helper.h"
#include "world/maps/map.h"

namespace {

using Vars = kv_ConstVars;

constexpr std::string_view BUTTON = "btn_transform", SUMMON_MARK = "icon_summon";
constexpr double RESERVED_SCALE = 0.8, DISABLED_ALPHA = 0.5;

int elementCell(int element) {
  switch (element) {
    case ElementalType::Fire:
      return Vars::FEVERGAUGE_BTN_ELEMENT_IMG_INDEX_FIRE;
    case ElementalType::Water:
      return Vars::FEVERGAUGE_BTN_ELEMENT_IMG_INDEX_WATER;
    case ElementalType::Wind:
      return Vars::FEVERGAUGE_BTN_ELEMENT_IMG_INDEX_WIND;
    case ElementalType::Earth:
      return Vars::FEVERGAUGE_BTN_ELEMENT_IMG_INDEX_EARTH;
    case ElementalType::Dark:
      return Vars::FEVERGAUGE_BTN_ELEMENT_IMG_INDEX_DARK;
    case ElementalType::Light:
      return Vars::FEVERGAUGE_BTN_ELEMENT_IMG_INDEX_LIGHT;
    default:
      return Vars::FEVERGAUGE_BTN_ELEMENT_IMG_INDEX_ZERO;
  }
}

// The server knows of it from the request on.
bool isUsingSkill(const Net_User& user) { return user.isCasting() || user.SkillManager().isRequestUnderWay(); }

}  // namespace

// --- Life ---

void BattleFeverGauge::InitializedCall() {
  inputenable = false;
  belongToPlace();
  bind("group_effect_target_btn", m_GrpEffTargetBtn);
  bind("group_eff_target_gage", m_GrpEffTargetGage);
  bind("group_dragon_rune", m_grpDragonRune);
  for (std::size_t i = 0; i < STEPS; ++i) {
    bind("img_step_" + std::to_string(i), m_vStepImgList[i]);
    bind("rune_" + std::to_string(i), m_runes[i].image);
  }
  // The place from the document is kept because reserveTap moves the button and reckons from here,
  // so repeated moves do not add up.
  m_buttonPlace = m_GrpEffTargetBtn->localpos();
  ViewRealDragonRune(false);
  onClick(BUTTON, [this] { _OnStartTrasform(); });
}

void BattleFeverGauge::RegistCaching() {
  if (kv_SoundManager::INST)
    for (const int sound : {Vars::FEVERGAUGE_SND_GAUGESTEP_01, Vars::FEVERGAUGE_SND_GAUGESTEP_02,
                            Vars::FEVERGAUGE_SND_GAUGESTEP_03, Vars::FEVERGAUGE_SND_CLICK})
      kv_SoundManager::INST->CacheFromKey(sound);
  if (kv_EffectMgr::INST)
    for (const int key :
         {Vars::FEVERGAUGE_EFF_TRANSFORM_ON, Vars::FEVERGAUGE_EFF_TRANSFORM_STATE, Vars::FEVERGAUGE_EFF_TRANSFORM_CLICK,
          Vars::FEVERGAUGE_EFF_FEVER_GET, Vars::FEVERGAUGE_EFF_GAUGESTEP_01, Vars::FEVERGAUGE_EFF_GAUGESTEP_02,
          Vars::FEVERGAUGE_EFF_GAUGESTEP_03, Vars::FEVERGAUGE_EFF_SUMMON_DRA_START,
          Vars::FEVERGAUGE_EFF_SUMMON_DRA_READY, Vars::FEVERGAUGE_EFF_SUMMON_DRA_USE})
      kv_EffectMgr::INST->RegistFromKey(key);
}

void BattleFeverGauge::ActivedCall() {
  kv_CoreLayerUI::ActivedCall();
  const Step_CoreRunning* const scene = Step_CoreRunning::running();
  auto* const owner = scene ? dynamic_cast<Net_User*>(scene->Player()) : nullptr;
  if (!owner) return;
  m_pOwner = owner;
  // An entity manager that InitInstantMgr has already supplied is kept; the scene's own is taken
  // only if there is none.
  if (!m_pInstantEntityMgr.lock()) InitInstantMgr(scene->InstantEntityMgr(), scene->World());
  owner->addEventListener<&BattleFeverGauge::OnUpdateLp>(kv_EventType_NetEntity::UPDATE_LP, this);
  showElement(*owner);
  // The maximum must be known before OnUpdateLp runs below, since UpdateLp clamps to it and it
  // starts at 0.
  m_MaxLp = owner->Stats().GetInt(kv_EStatsUser::MAX_LIMIT_POINT);
  const int longest = kv_ConstantTable::INST().m_DragonForm_MaxTime;
  // Whole-number division: 300 points over 20 seconds make 15 a second, and 100 over 30 make 3. A
  // longest time of 0 gives 0 instead of a division by zero.
  m_TempTime = longest > 0 ? m_MaxLp / longest : 0;
  resetSummon();
  OnUpdateLp();
}

void BattleFeverGauge::DeActivedCall() {
  if (const auto owner = m_pOwner.lock())
    owner->removeEventListener<&BattleFeverGauge::OnUpdateLp>(kv_EventType_NetEntity::UPDATE_LP, this);
  // Without an owner, Update and OnUpdateLp return early, so the gauge rests until it is activated
  // again.
  m_pOwner = {};
  resetSummon();
  kv_CoreLayerUI::DeActivedCall();
}

void BattleFeverGauge::showElement(const Net_User& owner) {
  if (const auto* const form = kv_DataFactory::DragonFormInfo().Get(owner.GetDragonCid()))
    Set_UIButtonImage(BUTTON, 1, elementCell(form->m_eDP_Elemental_Type));
}

// --- Limit points ---

void BattleFeverGauge::OnUpdateLp() {
  const auto owner = m_pOwner.lock();
  // During the form the bars stand for time, so changes in the points are passed over;
  // showTimeLeft calls this again once the form is over.
  if (!owner || m_bTransformActivated) return;
  const int points = owner->Stats().GetInt(kv_EStatsUser::LIMIT_POINT);
  // The id also serves as a latch: while the effect runs, further gains start no second one, and
  // its end sets the id back to 0.
  if (points > m_Lp && m_gainEffId == 0)
    m_gainEffId = play(*m_GrpEffTargetBtn, Vars::FEVERGAUGE_EFF_FEVER_GET, false, {this, [this] { m_gainEffId = 0; }});
  UpdateLp(points);
}

void BattleFeverGauge::UpdateLp(double newLp) {
  const int stepSize = kv_ConstantTable::INST().m_DragonForm_StepSize, stepBefore = m_Step;
  // The inner max keeps the upper bound from falling below the lower one, which std::clamp does
  // not allow.
  m_Lp = std::clamp(kv_ToInt(newLp), 0, std::max(m_MaxLp, 0));
  // With a step size of 100, 250 points make step 2, and 450 would make 4 but are held at 3, the
  // number of bars.
  m_Step = stepSize > 0 ? std::min(m_Lp / stepSize, STEPS) : 0;
  if (m_Step != stepBefore) OnChangeGaugeStep(m_Step);
  if (m_Step > 0 && !m_bTransformActivated) {
    ActivateTransformBtn();
    // Only the way up from step 0 sends the trigger; going from step 1 to 2 does not.
    if (stepBefore <= 0)
      kv_UserDB::InformationModel().DispatchEventNow(kv_EventType_Information::TRIGGER,
                                                     Vars::TRANSFORMERDRAGONBORN_CAN_INFORMATION_TRIGGER);
  } else {
    DeactivateTranformBtn();
  }
  // The bars get the unrounded value, so they also move between whole points while the form
  // drains.
  UpdateGaugeUI(newLp);
  // Comes last because isAvailable reads the step set above.
  StartAvailableEffect();
}

void BattleFeverGauge::OnChangeGaugeStep(int step) {
  const int effects[] = {Vars::FEVERGAUGE_EFF_GAUGESTEP_01, Vars::FEVERGAUGE_EFF_GAUGESTEP_02,
                         Vars::FEVERGAUGE_EFF_GAUGESTEP_03};
  const int sounds[] = {Vars::FEVERGAUGE_SND_GAUGESTEP_01, Vars::FEVERGAUGE_SND_GAUGESTEP_02,
                        Vars::FEVERGAUGE_SND_GAUGESTEP_03};
  // A falling step counts as a change too: from 3 to 2 the effect of step 2 plays, while the fall
  // to 0 is silent. This return also keeps the index below from becoming -1.
  if (step < 1) return;
  play(*m_GrpEffTargetGage, effects[step - 1]);
  kv_PlayerSe::Play(sounds[step - 1]);
}

// Also beyond the maximum: the bars show what they are given.
void BattleFeverGauge::UpdateGaugeUI(double newLp) {
  const double stepSize = kv_ConstantTable::INST().m_DragonForm_StepSize;
  for (std::size_t i = 0; i < STEPS; ++i) {
    // Each bar covers one step of its own. With a step size of 100, 250 points give 2.5, 1.5 and
    // 0.5, which the clamp turns into two full bars and a half.
    const double filled = stepSize > 0 ? (newLp - stepSize * double(i)) / stepSize : 0;
    m_vStepImgList[i]->SetUVOffsetRate(0, 0, std::clamp(filled, 0.0, 1.0), 1);
  }
}

// --- The form ---

bool BattleFeverGauge::Recv_DRAGON_FORM_NOTIFY(const CPacket_DRAGON_FORM_NOTIFY&) {
  // Starts the lock that isAvailable and ActivateTransformBtn respect. Update counts it down, so
  // the button is freed even if StartDecrease does not come.
  m_TimeForPacketWaitTime = Vars::FEVERGAUGE_TIME_TRANSFORM_REQ_WAITING;
  StopAvailableEffect();
  DeactivateTranformBtn();
  return true;
}

void BattleFeverGauge::SetDuration(double seconds) {
  if (const auto owner = m_pOwner.lock()) owner->SetDragonTime(seconds);
}

void BattleFeverGauge::StartDecrease() {
  // Ends the lock and reads the time left at once, without waiting for the next Update.
  m_TimeForPacketWaitTime = 0;
  if (const auto owner = m_pOwner.lock()) showTimeLeft(*owner);
}

void BattleFeverGauge::Update(double elapsed) {
  kv_CoreLayerUI::Update(elapsed);
  const auto owner = m_pOwner.lock();
  if (IsGone() || !owner) return;
  m_TimeForPacketWaitTime = std::max(m_TimeForPacketWaitTime - elapsed, 0.0);
  if (m_bTransformActivated) showTimeLeft(*owner);
  else watchSkills();
}

// A fall ends the form before its time.
void BattleFeverGauge::showTimeLeft(const Net_User& dragon) {
  const double seconds = dragon.TransFormer()->secondsLeft();
  // The flag has to change before the branch, because OnUpdateLp does nothing while it is set. At
  // 15 points a second, 10 seconds left are shown as 150 points.
  m_bTransformActivated = seconds > 0;
  if (m_bTransformActivated) UpdateLp(seconds * m_TempTime);
  else OnUpdateLp();
}

void BattleFeverGauge::watchSkills() {
  if (!m_bTranformReserved || isUsingSkill(*m_pOwner.lock())) return;
  // The reservation is dropped before the tap is repeated; otherwise the tap would be repeated in
  // every frame.
  reserveTap(false);
  _OnStartTrasform();
}

// --- The button ---

bool BattleFeverGauge::isAvailable() const {
  return m_Step > 0 && !m_bTransformActivated && m_TimeForPacketWaitTime <= 0 && IsEnable();
}

void BattleFeverGauge::ActivateTransformBtn() {
  // UpdateLp comes here whenever the points change, so without this test a change during the lock
  // would free the button early.
  if (m_TimeForPacketWaitTime > 0) return;
  Set_UIEnable(BUTTON, true);
  Set_UIControlVisible(SUMMON_MARK, m_nStateRealDragon && IsEnable());
}

void BattleFeverGauge::DeactivateTranformBtn() {
  StopAvailableEffect();
  // While the button summons it stays enabled, whatever the limit points are.
  Set_UIEnable(BUTTON, m_nStateRealDragon);
  Set_UIControlVisible(SUMMON_MARK, m_nStateRealDragon && IsEnable());
}

// The effect has two stages: one that plays once, then one that repeats. An id other than 0 in
// either stage blocks a new start. The button may have become unavailable during the first stage,
// so its end asks again before starting the second.
void BattleFeverGauge::StartAvailableEffect() {
  if (!isAvailable() || m_OnAvailableEffId != 0 || m_AvailableEffId != 0) return;
  const kv_Call<> announced{this, [this] {
                              m_OnAvailableEffId = 0;
                              if (isAvailable() && m_AvailableEffId == 0)
                                m_AvailableEffId = play(*m_GrpEffTargetBtn, Vars::FEVERGAUGE_EFF_TRANSFORM_STATE, true);
                            }};
  m_OnAvailableEffId = play(*m_GrpEffTargetBtn, Vars::FEVERGAUGE_EFF_TRANSFORM_ON, false, announced);
}

void BattleFeverGauge::_OnStartTrasform() {
  const auto owner = m_pOwner.lock();
  if (!owner || !owner->IsAlive()) return;
  // Summoning goes first, so neither the send lock nor a running skill is looked at here for it.
  if (m_nStateRealDragon) return requestSummon();
  if (kv_NetSendLocker::INST().IsLock(CPacket_DRAGON_FORM_REQ::ID.number)) return;
  // A tap during a skill is not lost: it is marked as reserved, and watchSkills repeats it once
  // the skill is over.
  if (isUsingSkill(*owner)) {
    StopAvailableEffect();
    return reserveTap(true);
  }
  kv_PlayerSe::Play(Vars::FEVERGAUGE_SND_CLICK);
  play(*m_GrpEffTargetBtn, Vars::FEVERGAUGE_EFF_TRANSFORM_CLICK);
  kv_NetworkUtil::CurrentSocket().Send(CPacket_DRAGON_FORM_REQ{});
}

// The button shrinks towards its middle.
void BattleFeverGauge::reserveTap(bool isReserved) {
  m_bTranformReserved = isReserved;
  const double scale = isReserved ? RESERVED_SCALE : 1;
  kv_CoreControl& button = *m_GrpEffTargetBtn;
  button.setScale_x(scale);
  button.setScale_y(scale);
  // Half of the lost size is added on each side: at scale 0.8 a width of 100 shifts the button by
  // 10. At scale 1 the shift is 0, which restores the original place.
  button.MoveTo(kv_ToInt(m_buttonPlace.x + button.width() * (1 - scale) / 2),
                kv_ToInt(m_buttonPlace.y + button.height() * (1 - scale) / 2));
}

void BattleFeverGauge::SetEnable(bool enable) {
  kv_CoreLayerUI::SetEnable(enable);
  if (!FindCustomId<kv_BitmapButton>(BUTTON)) return;
  const double alpha = enable ? 1 : DISABLED_ALPHA;
  m_GrpEffTargetBtn->LocalColor().setAlpha(alpha);
  for (const int image : {0, 1}) Set_UIButtonImageAlpha(BUTTON, image, alpha);
  // The base class has taken the new state by now, which matters because isAvailable asks
  // IsEnable.
  if (enable) StartAvailableEffect();
  else StopAvailableEffect();
  if (!m_nStateRealDragon) return;
  Set_UIControlVisible(SUMMON_MARK, enable);
  // The old ready effect is stopped before a new one starts, so enabling twice does not leave two
  // running.
  stop(m_nEffSummonReadyId);
  if (enable) m_nEffSummonReadyId = play(*m_GrpEffTargetBtn, Vars::FEVERGAUGE_EFF_SUMMON_DRA_READY, true);
}

// --- Effects and collected items ---

int BattleFeverGauge::play(kv_CoreControl& on, int effectKey, bool repeats, kv_Call<> ended) {
  if (!kv_EffectMgr::INST) return 0;
  const kv_Matrix3D middle = qd_UIHelper::middleOf(on);
  // A negative result becomes 0, so callers need only compare with 0 to know whether an effect
  // runs.
  return std::max(kv_EffectMgr::INST->PlayFromKey(&on, effectKey, DepthType::front,
                                                  {.matrix = &middle, .repeat = repeats, .leaving = std::move(ended)}),
                  0);
}

void BattleFeverGauge::stop(int& effectId) {
  // The id is cleared first, so a second stop does nothing and the field is free for a new effect.
  const int id = std::exchange(effectId, 0);
  if (id != 0 && kv_EffectMgr::INST) kv_EffectMgr::INST->Stop(id);
}

void BattleFeverGauge::InitInstantMgr(InstantEntityManager* items, kv_IMap* world) {
  m_pInstantEntityMgr = items;
  m_pWorld = world;
}

void BattleFeverGauge::Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  // The gauge is drawn before the items, so they appear over it.
  kv_CoreLayerUI::Render(renderer, args);
  const auto items = m_pInstantEntityMgr.lock();
  const auto world = m_pWorld.lock();
  if (!items || !world) return;
  const kv_Pushed pushed;
  // Starting from the identity drops the layer's own position, which would otherwise shift the
  // items.
  kv_MatrixStack::Current().identity();
  qd_EngineHelper::ApplyScalingAll(kv_MatrixStack::Current());  // the items fly through the scene
  items->Render(renderer, world.get());
}
