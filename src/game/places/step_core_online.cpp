/*
 * Gives a running scene its networked player and the content of its frame. The base calls
 * CreatePlayer while building, and m_player then answers Player(), on which the base's portals,
 * orders and camera depend. InUpdate goes from the world to the entities, the instant props and
 * the speech bubbles; the camera comes last, so that it follows where the player has got to in the
 * same frame.
 */
#include "game/places/step_core_online.h"

#include "data/enums/screen_ids.h"
#include "engine/vars.h"
#include "game/actors/bubbles/speech_bubble_mgr.h"
#include "game/actors/entities/local_player.h"
#include "game/actors/players/net_player.h"
#include "game/actors/props/instant_entity_manager.h"
#include "game/places/running/scroll_mover.h"
#include "ui/ui_mgr.h"
#include "world/entities/entity_factory.h"
#include "world/maps/map.h"

namespace {
constexpr int HP_SET_ON_ENTERING = 10;  // the reason of that change
}

Step_CoreOnline::Step_CoreOnline() = default;
Step_CoreOnline::~Step_CoreOnline() = default;

void Step_CoreOnline::dispose() {
  // From here on Player() is null, also for whatever the base calls while it disposes of the rest.
  m_player = nullptr;
  Step_CoreRunning::dispose();
}

kv_CoreEntity* Step_CoreOnline::Player() const { return m_player.get(); }

int Step_CoreOnline::OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) {
  Step_CoreRunning::OnKeyboardEventProc(keyboard, device);
  return kv_ReturnCodeType::S_OK_BREAK;
}

bool Step_CoreOnline::CreatePlayer(const kv_Vector3D& position) {
  m_player = makeLocalPlayer<Net_Player>(PlayerModel::Full);
  if (!m_player) return false;
  m_player->ResetHP(m_player->Stats().GetInt(kv_EStatsBasic::MAXHP), HP_SET_ON_ENTERING, false);
  m_player->Stats().Set(kv_EStatsUser::LIMIT_POINT, 0);
  // The position is set before registering, so that the registry never sees the player at an unset
  // place.
  m_player->ResetPos(position);
  registerPlayer(*m_player);
  InstantEntityMgr()->RegistHost(*m_player);
  return true;
}

// Collected items fly above the fever gauge, which draws them as long as it is seen.
void Step_CoreOnline::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  renderWorld(renderer, args);
  if (!kv_Vars::ViewUI || !kv_UIMgr::INST->ckey_isActivated(UIFileCID::MissionLPBar))
    InstantEntityMgr()->Render(renderer, World());
}

void Step_CoreOnline::InUpdate(double elapsed) {
  if (World()) World()->Update(elapsed);
  // The extra reference keeps the registry alive through its own update, as an entity may dispose
  // of this place and with it the registry's owner.
  kv_Ref(EntityFactory())->Update(elapsed);
  if (IsGone()) return;  // an entity has changed the place
  InstantEntityMgr()->Update(elapsed, World(), *EntityFactory());
  kv_SpeechBubbleMgr::INST().Update(elapsed);
  ScrollMover()->Update(Player(), World());
}
