/*
 * Runs the city from entering to leaving: creates the player's actor, sets up the ring, HUD and
 * navigation, and takes them down again. CreatePlayer makes the actor, OnEntering hooks its
 * selection event to the scene, and FUNC_Loaded announces the city and lets the per-frame check
 * begin. That check compares a count of changes in the player's data with the last one seen, and
 * refreshes banner, guild and name labels when they differ. OnLeaving undoes the shared listeners,
 * and dispose lets go of the scene's own objects.
 */
#include "game/town/metropolis/step_metropolis.h"

#include "data/constants/const_vars.h"
#include "data/enums/screen_ids.h"
#include "data/enums/screen_types.h"
#include "effect/effect_mgr.h"
#include "engine/core_engine.h"
#include "game/actors/bubbles/speech_bubble_helper.h"
#include "game/actors/entities/local_player.h"
#include "game/actors/marks/cursor_effect.h"
#include "game/actors/players/metropolis/metro_player.h"
#include "game/chat/chat_manager.h"
#include "game/menu/navi_handler.h"
#include "game/menu/navi_manager.h"
#include "game/places/hud_handler.h"
#include "game/places/minimap/map_guide_indicator.h"
#include "game/social/dunnet/dunnet_helper.h"
#include "game/town/game_events.h"
#include "game/town/place_change.h"
#include "game/worldmap/energy_gauge_screen.h"
#include "player/monitors.h"
#include "player/pastimes/gacha_model.h"
#include "player/progress/game_event_model.h"
#include "player/social/friend_model.h"
#include "player/social/guild_model.h"
#include "player/town/hometown_model.h"
#include "player/user_db.h"
#include "protocol/messages/shop_messages.h"
#include "protocol/network_util.h"
#include "sound/ducking.h"
#include "ui/ui_mgr.h"
#include "world/entities/entity_factory.h"
#include "world/entities/uid_range.h"
#include "world/maps/world.h"

// The city's life. The rest is beside this file.

Step_MetroPolis* Step_MetroPolis::running() { return dynamic_cast<Step_MetroPolis*>(kv_RunningScene()); }

// Defined here because the header merely declares the classes that the kv_Ref members hold, while
// this file includes them in full.
Step_MetroPolis::Step_MetroPolis() = default;
Step_MetroPolis::~Step_MetroPolis() = default;

void Step_MetroPolis::dropGuide() {
  // The member is emptied before the guide is disposed, so the second call, from dispose after
  // OnLeaving, finds nothing to do.
  if (const auto guide = std::exchange(m_MapGuideIndicator, nullptr)) guide->dispose();
}

void Step_MetroPolis::dispose() {
  dropGuide();
  if (const auto cursor = std::exchange(m_pTargetIndicator, nullptr)) cursor->dispose();
  m_metroPlayer = nullptr;
  Step_CoreOnline::dispose();
}

kv_CoreEntity* Step_MetroPolis::Player() const { return m_metroPlayer.get(); }

bool Step_MetroPolis::CreatePlayer(const kv_Vector3D& position) {
  m_metroPlayer = makeLocalPlayer<Metro_Player>(PlayerModel::Simple);
  if (!m_metroPlayer) return false;
  // Placed before it is registered, so that the factory gets it at its proper position.
  m_metroPlayer->ResetPos(position);
  EntityFactory()->Register(m_metroPlayer);
  EntityFactory()->SetOverlap(m_metroPlayer.get());
  return true;
}

bool Step_MetroPolis::OnEntering() {
  // If the base class fails, nothing below has been set up yet and the caller gets false.
  if (!Step_CoreOnline::OnEntering()) return false;
  if (m_metroPlayer)
    m_metroPlayer->addEventListener<&Step_MetroPolis::onSelectionChanged>(kv_EventType_Selection::CHANGE_SELECTION,
                                                                          this);
  if (kv_EffectMgr::INST) kv_EffectMgr::INST->RegistCaching_FromScope(UIInstanceScope::METROPOLIS);
  kv_UIMgr::INST->ckey_force_awake(UIFileCID::Formation, nullptr);
  m_pTargetIndicator = kv_Make<CursorEffect>(kv_UID_RANGE::NewNextEmptyUID(EntityType::EFFECT), "None",
                                             kv_ConstVars::METROPOLIS_EFFECT_NPCINDICATOR);
  // Nobody is selected at first: selectedUser reads this id.
  m_pTargetIndicator->setTargetID(0);
  kv_UIMgr::INST->ckey_active<EnergyGage_UI>(UIFileCID::EnergyGauge, this,
                                             [](EnergyGage_UI& gauge) { gauge.SendDemandGageInfo(); });
  Chatting_Mgr::INST().setWindowMode(Chatting_Mgr::CHAT_WINDOW_DEFAULT);
  m_MapGuideIndicator = kv_Make<MapGuideIndicator>();
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_CASHITEM_EVENT_LIST_REQ{kv_UserDB::GachaModel().GetRevision()});
  // Both ends are singletons that outlast the city, so OnLeaving has to remove this listener
  // again; otherwise it would stay on after the city has gone.
  NaviManager::INSTANCE().addEventListener<&NaviHandler::OnNavigationFunc>(kv_EventType_Navigation::BUTTON_FUNC,
                                                                           &NaviHandler::INSTANCE());
  HudHandler::INSTANCE().listen();
  NaviHandler::INSTANCE().OnUI_Root(false);
  qd_DunnetHelper::SetNotiCount();
  return true;
}

void Step_MetroPolis::FUNC_Loaded(bool teleport) {
  if (!World()) return;
  Step_CoreOnline::FUNC_Loaded(teleport);
  // A teleport to another sector stays within the same city, so it just returns to the
  // navigation's root. The begin event is sent for the first load, and OnLeaving sends its
  // counterpart.
  if (teleport) NaviHandler::INSTANCE().OnUI_Root();
  else kv_UserDB::HometownModel().DispatchEventWith(kv_EventType_Metropolis::BEGIN_METROPOLIS);
  // Gives the optional a value, which switches followPlayer on. As 0 differs from any count that
  // followPlayer acts on, the next frame with a count refreshes everything once; after a teleport
  // this happens again.
  m_playerData = 0;
}

void Step_MetroPolis::OnLoadingComplete(bool teleport) {
  Step_CoreOnline::OnLoadingComplete(teleport);
  if (!IsGone()) kv_UIMgr::INST->ckey_active(UIFileCID::MapTitle);
}

void Step_MetroPolis::OnLeaving() {
  dropGuide();
  if (kv_EffectMgr::INST) kv_EffectMgr::INST->DestoryForce();
  if (kv_SoundDuckingManager::INST) kv_SoundDuckingManager::INST->Reset();
  qd_SpeechBubbleHelper::CurrentStageSpeechBubbleDataDelete(*this);
  kv_UserDB::HometownModel().DispatchEventWith(kv_EventType_Metropolis::END_METROPOLIS);
  NaviManager::INSTANCE().removeEventListener<&NaviHandler::OnNavigationFunc>(kv_EventType_Navigation::BUTTON_FUNC,
                                                                              &NaviHandler::INSTANCE());
  // The HUD and the navigation are released before the base class leaves the scene.
  HudHandler::INSTANCE().leave();
  Step_CoreOnline::OnLeaving();
}

// --- The frame ---

void Step_MetroPolis::InUpdate(double elapsed) {
  followPlayer();
  Step_CoreOnline::InUpdate(elapsed);
}

// The guild shows on the HUD, in the menu and over the users; friends have names of another colour.
void Step_MetroPolis::followPlayer() {
  const unsigned data = kv_UserDB::changes(kv_UserDB::GuildModel, kv_UserDB::FriendModel, kv_UserDB::GameEventModel);
  // Nothing happens before the city has loaded, or while the count is 0. The exchange stores the
  // new count and yields the old: with 0 stored and 5 counted the refresh runs, the next frame
  // finds 5 and 5 and returns, and a later 6 runs it again.
  if (!m_playerData || data == 0 || std::exchange(*m_playerData, data) == data) return;
  GameEventHelper::Refresh_MultiBanner();
  showGuildNews();
  const std::string& guild = kv_UserDB::GuildModel().GuildName();
  // Compares the name shown so far with the present one and stores the latter in one step, so the
  // labels are told of a new guild just once.
  const bool isOtherGuild = std::exchange(m_shownGuild, guild) != guild;  // else only colours may have changed
  EntityFactory()->ForEach_All([=](auto& entity) {
    if (auto* const user = dynamic_cast<Net_User*>(&entity)) user->Invalidate_HeaderText(isOtherGuild);
    // Goes on to the next entity; false would end the loop at the first one.
    return true;
  });
}
