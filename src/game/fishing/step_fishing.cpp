/*
 * Runs the fishing place and stands between the button, FishingRules and the server. Button events
 * and time move the rules, and InUpdate calls enterPhase when the phase differs from m_shown, the
 * one last acted on. Entering Cast or Ended sends a question; its answer counts only while that
 * phase lasts, and then either moves the rules on or leads to startAgain. The screens are made on
 * entering and destroyed on leaving.
 */
#include "game/fishing/step_fishing.h"

#include "base/events/event_helper.h"
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/item_types.h"
#include "data/enums/screen_ids.h"
#include "data/enums/screen_types.h"
#include "data/tables/world/fishing_factors.h"
#include "data/tables/world/fishing_tables.h"
#include "effect/effect_mgr.h"
#include "engine/core_engine.h"
#include "engine/keyboard.h"
#include "game/actors/entities/local_player.h"
#include "game/actors/players/home_player.h"
#include "game/chat/chat_manager.h"
#include "game/fillers/fishing_gear.h"
#include "game/items/worn_items.h"
#include "game/menu/hud_manager.h"
#include "game/menu/navi_handler.h"
#include "game/places/hud_handler.h"
#include "game/scenes/popup_helper.h"
#include "game/town/place_change.h"
#include "game/town/way_home.h"
#include "game/worldmap/fishing_places.h"
#include "platform/clock.h"
#include "player/monitors.h"
#include "player/pastimes/fishing_model.h"
#include "protocol/messages/fishing_messages.h"
#include "protocol/network_util.h"
#include "rules/stats/total_stats.h"
#include "sound/ducking.h"
#include "sound/effect_players.h"
#include "ui/screens/back_key.h"
#include "ui/screens/owned_screen.h"
#include "ui/ui_mgr.h"
#include "world/entities/entity_factory.h"
#include "world/maps/map.h"

namespace {

using Fishing = kv_EventType_Fishing;

// A place without spawn data counts as depth 0. The constructor reads this, so the data has to be
// in the model before the scene is built.
int depthAt(int placeCid) {
  const auto* const water = kv_UserDB::FishingModel().GetFishSpawnInfo(placeCid);
  return water ? water->m_nDepth : 0;
}

template <class Screen>
kv_Ref<Screen> makeLayer(const std::string& document, UILayerGroup group) {
  return kv_UIMgr::INST->CreateUI_Immediately<Screen>("media/ui/bin/" + document, group);
}

// During the pause the rules get no time and no new press, while the world goes on moving.
bool isPaused() { return kv_UIMgr::INST->ckey_isActivated(UIFileCID::FishingConfirm); }

FishingRules::Angler angler() {
  const auto stats = qd_CharStatsHelper::GetFishingStat(kv_UserDB::UserStatusModel().FishingLevel());
  return {stats[qd_CharStatsHelper::E_STAT_TYPE_FISHING_POWER_TOTAL],
          stats[qd_CharStatsHelper::E_STAT_TYPE_FISHING_LINESTRENGTH_TOTAL]};
}

// By the water nobody mends a rod.
bool mayCast() {
  // The tackle comes first, so a player who fails that check is not told about the rod as well.
  if (!checkTackle()) return false;
  if (!wearsBluntItem(ItemCategoryType::Fishing_Rod)) return true;
  PopupHelper::OpenPopupStype1InputTextTID(0, kv_ConstTIDs::FISHING_CONFIRM_ROD_REPARE, false,
                                           kv_ConstTIDs::FISHING_CONFIRM_ROD_REPARE_CLOSE);
  return false;
}

}  // namespace

// --- Coming and going ---

void Step_Fishing::SwitchStepToFishing(int placeCid) {
  // The id is captured by value, so the callback does not depend on this call's argument.
  changePlace([placeCid] { build(placeCid); });
}

void Step_Fishing::build(int placeCid) {
  // The old place is given up before the new one is known to work, so each failure below ends in
  // leadHome.
  leavePlace();
  if (const auto* const place = kv_DataFactory::FishingPlaceInfo().Get(placeCid)) {
    kv_FishingHelper::SetNowFishingPlaceInfo(*place);  // of which the pause tells
    const auto water = kv_Make<Step_Fishing>(*place);
    if (water->CreateFromZoneEx(place->m_cidZone) && kv_EngineINST->EnterRunning(water)) return;
    // Reached when the zone could not be created or the engine did not enter the scene.
    water->dispose();
  }
  leadHome(kv_E_FAIL, true);
}

// Null in any other scene, which the handlers of late answers rely on.
Step_Fishing* Step_Fishing::running() { return dynamic_cast<Step_Fishing*>(kv_RunningScene()); }

// The place's own bar size is the per cent of the good part, so places can differ in how hard a
// good cast is.
Step_Fishing::Step_Fishing(const kv_FishingPlaceInfoType& place)
    : m_depth(depthAt(place.m_cidKey)),
      m_rules(FishingFactorTable::INSTANCE(), place.m_Casting.m_nCasting_Bar_Basic_Size) {}

Step_Fishing::~Step_Fishing() = default;

void Step_Fishing::dispose() {
  kv_DestroyOwned(m_play);
  kv_DestroyOwned(m_result);
  // Without the figure, pose does nothing, even when the delayed call after a cast still comes.
  m_player = nullptr;
  Step_CoreRunning::dispose();
}

kv_CoreEntity* Step_Fishing::Player() const { return m_player.get(); }

bool Step_Fishing::CreatePlayer(const kv_Vector3D& position) {
  m_player = makeLocalPlayer<Home_Player>(PlayerModel::Simple);
  if (!m_player) return false;
  // The figure is put in its place before it is registered.
  m_player->ResetPos(position);
  registerPlayer(*m_player);
  return true;
}

bool Step_Fishing::OnEntering() {
  Step_CoreRunning::OnEntering();
  HudHandler::INSTANCE().listen();
  HudManager::INSTANCE().ActiveHUD(HUDCID::Fishing_Basic);
  m_play = makeLayer<FishingPlay_UI>(kv_ConstVars::FISHING_RESRC_PLAY, UILayerGroup::NORMAL);
  m_result = makeLayer<FishingResult_UI>(kv_ConstVars::FISHING_RESRC_RESULT_FISH, UILayerGroup::TOP);
  // Without the play's screen the scene is still entered, only with no button; InUpdate tests for
  // this too.
  if (!m_play) return true;
  m_play->addEventListener<&Step_Fishing::onPress>(Fishing::CONTROL_DOWN, this);
  m_play->addEventListener<&Step_Fishing::onRelease>(Fishing::CONTROL_UP, this);
  m_play->addEventListener<&Step_Fishing::onCancel>(Fishing::CONTROL_CANCEL, this);
  kv_UIMgr::INST->Active(m_play->GetID());
  return true;
}

void Step_Fishing::OnLoadingComplete(bool teleport) {
  Step_CoreRunning::OnLoadingComplete(teleport);
  Chatting_Mgr::INST().DeActiveCurrentChattingUI();
  pose(kv_FsmType::FISHING_IDLE);
  // Raised only now, not in OnEntering, so listeners hear of the place once it has loaded.
  kv_UserDB::FishingModel().DispatchEventWith(Fishing::ENTER_FISHING);
}

void Step_Fishing::OnLeaving() {
  // The open question goes first, so that waiting for an answer does not outlast the scene.
  m_question.clear();
  kv_DestroyOwned(m_play);
  kv_DestroyOwned(m_result);
  if (kv_EffectMgr::INST) kv_EffectMgr::INST->DestoryForce();
  if (kv_SoundDuckingManager::INST) kv_SoundDuckingManager::INST->Reset();
  kv_UserDB::FishingModel().DispatchEventWith(Fishing::EXIT_FISHING);
  Chatting_Mgr::INST().DeActiveCurrentChattingUI();
  HudHandler::INSTANCE().leave();
  Step_CoreRunning::OnLeaving();
}

// --- The button ---

void Step_Fishing::onPress() {
  // The tackle matters only for the press that begins a cast. One that answers a bite must not be
  // refused for a blunt rod.
  if (isPaused() || (m_rules.phase() == Phase::Ready && !mayCast())) return;
  m_rules.press(angler());
}

// A release during the pause still has to let go of the button, but must not cast, so it counts as
// a cancel.
void Step_Fishing::onRelease() { isPaused() ? m_rules.cancel() : m_rules.release(); }
void Step_Fishing::onCancel() { m_rules.cancel(); }

int Step_Fishing::OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) {
  Step_CoreRunning::OnKeyboardEventProc(keyboard, device);
  if (keyboard.IsKeyUpOnce(kv_BackKey::KEY)) NaviHandler::INSTANCE().OnUI_FishingPausePopup();
  // Each key counts as handled here, whether or not it opened the pause.
  return kv_ReturnCodeType::S_OK_BREAK;
}

// --- The play ---

void Step_Fishing::enterPhase(Phase phase) {
  // All phases between Ready and Result share the simple HUD. It is switched only when that border
  // is crossed, so going from Waiting to Bite leaves it alone.
  const bool isCasting = phase != Phase::Ready && phase != Phase::Result;
  const bool wasCasting = m_shown != Phase::Ready && m_shown != Phase::Result;
  // Set before the switch, because a failed send in Cast or Ended comes back into this method
  // through startAgain. Set later, it would overwrite the Ready of that inner call.
  m_shown = phase;
  if (isCasting != wasCasting)
    HudManager::INSTANCE().ActiveHUD(isCasting ? HUDCID::Fishing_Simple : HUDCID::Fishing_Basic);
  switch (phase) {
    case Phase::Ready:
      return pose(kv_FsmType::FISHING_IDLE);
    case Phase::Cast:
      return sendCast();
    case Phase::Bite:
      kv_PlayerSe::Play(kv_ConstVars::FISHING_SOUND_HOOK);
      return;
    case Phase::Fight:
      return pose(kv_FsmType::FISHING_REELING);
    case Phase::Ended:
      return sendEnd();
    default:
      return;
  }
}

// At once: before the next frame the player may have cast again.
void Step_Fishing::startAgain(Hint word) {
  // The word is the hint shown while Ready, so the outcome of the last cast stays readable until
  // the next press.
  m_word = word;
  m_rules.reset();
  enterPhase(Phase::Ready);
}

void Step_Fishing::ask(kv_MessageRef question) {
  // In Cast and Ended only an answer moves the rules on, so a question that was not sent must
  // start the play again or it would stand still.
  if (kv_NetworkUtil::PhysicalSocket().Send(question)) m_question.begin();
  else startAgain(Hint::Ready);
}

void Step_Fishing::sendCast() {
  // The pose comes before the question, since a failed send sets the idle pose, which has to be
  // the last one.
  pose(kv_FsmType::FISHING_CASTING);
  ask(CPacket_FISHING_CASTING_REQ{m_rules.castResult(), m_depth});
}

void Step_Fishing::OnRecvCasting(const CPacket_FISHING_CASTING_RES& answer) {
  // Any answer ends the waiting, even one that is refused or comes too late to count.
  m_question.end();
  if (m_rules.phase() != Phase::Cast) return;
  if (PopupHelper::refused(answer.m_sErrorCode)) return startAgain(Hint::Ready);
  // No error and no fish means that nothing bit.
  if (answer.m_FishCID == 0) return startAgain(Hint::NoBite);
  // The random number picks the moment of the bite between the shortest and the longest delay.
  m_rules.hook(answer.m_nFishSize, platform::random());
}

void Step_Fishing::sendEnd() {
  pose(kv_FsmType::FISHING_IDLE);
  const bool isCaught = m_rules.isCaught();
  kv_PlayerSe::Play(isCaught ? kv_ConstVars::FISHING_SOUND_SUCCESS : kv_ConstVars::FISHING_SOUND_FAIL);
  // Only the outcome is sent; which fish it was, and its size, come back with the answer.
  ask(CPacket_FISHING_CATCH_FISH_REQ{isCaught});
}

void Step_Fishing::OnRecvCatchFish(const CPacket_FISHING_CATCH_FISH_RES& answer) {
  m_question.end();
  if (m_rules.phase() != Phase::Ended) return;
  if (PopupHelper::refused(answer.m_sErrorCode)) return startAgain(Hint::Ready);
  const kv_FishInfoType* const fish = kv_DataFactory::FishInfo().Get(answer.m_FishCID);
  // Only an id of 0 says that the fish was lost. A fish without a row, or a missing result screen,
  // skips the display and makes the play ready again.
  if (!fish || !m_result) return startAgain(answer.m_FishCID == 0 ? Hint::Lost : Hint::Ready);
  // In Result a press does nothing, so no new cast begins before the popup's end calls startAgain.
  m_rules.showResult();
  m_result->show(*fish, answer.m_nFishSize, {this, [this] { startAgain(Hint::Ready); }});
  kv_UIMgr::INST->Active(m_result->GetID());
}

Step_Fishing::Hint Step_Fishing::hint() const {
  switch (m_rules.phase()) {
    case Phase::Ready:
      return m_word;
    case Phase::Aiming:
      return Hint::Aim;
    case Phase::Cast:
      return Hint::Cast;
    case Phase::Waiting:
      return Hint::Wait;
    case Phase::Bite:
      return Hint::Bite;
    case Phase::Fight:
      return Hint::Fight;
    default:
      return Hint::None;
  }
}

// --- The figure ---

// A cast is a single movement, after which it stands and waits.
void Step_Fishing::pose(std::uint32_t state) {
  if (!m_player) return;
  const std::uint32_t animation = kv_FsmType::MakeAnimationType(state, 0);
  const bool isCast = state == kv_FsmType::FISHING_CASTING;
  m_player->SetCurStateType(int(state), animation);
  m_player->Reset_Animation(animation, 1, !isCast);
  if (!isCast) return;
  // After the length of the cast the figure goes idle, unless another animation has replaced it.
  // If the player is already reeling, the comparison fails and that pose stays.
  qd_EventHelper::DispatchEvent(m_player->GetAnimationTotalTick(animation),
                                {this, [this, animation] {
                                   if (m_player && m_player->GetCurAnimationType() == animation)
                                     pose(kv_FsmType::FISHING_IDLE);
                                 }});
}

// --- The frame ---

void Step_Fishing::InUpdate(double elapsed) {
  if (!World()) return;
  World()->Update(elapsed);
  // The temporary reference keeps the factory alive during its own Update, even if the scene lets
  // go of it meanwhile.
  kv_Ref(EntityFactory())->Update(elapsed);
  // The updates above can end this scene, so it is tested before the camera and the rules are
  // touched.
  if (IsGone()) return;
  aimCamera();
  // Only time stops in the pause. The loop below still runs, because an answer from the server can
  // change the phase meanwhile.
  if (!isPaused()) m_rules.Update(elapsed);
  while (m_shown != m_rules.phase()) enterPhase(m_rules.phase());
  if (m_play && m_play->IsActivated()) m_play->show(m_rules, hint());  // a change of place destroys it first
}

void Step_Fishing::aimCamera() {
  const kv_Rectangle* const box = m_player ? m_player->ViewAABB() : nullptr;
  // The offset is a third of the figure's height, turned into world units: a box 90 high at a
  // scale of 1.5 gives 20. Without a box the camera stays where it is.
  if (box) World()->OnMoveToCenter(m_player->CurPos() + kv_Vector3D{0, box->height / 3 / SceneScale(), 0});
}

void Step_Fishing::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) { renderWorld(renderer, args); }
