/*
 * Brings the towns into line with the announced game events. For visitors it compares those
 * standing in the registry with those invited, sends away the ones no longer invited and creates
 * the missing ones, so repeated calls add nobody twice. The same refresh switches the emergency
 * marks on the navigation nodes, and a separate one hands the banner image to the matching halls.
 */
#include "game/town/game_events.h"

#include <algorithm>

#include "data/constants/const_vars.h"
#include "data/enums/screen_types.h"
#include "data/enums/world_types.h"
#include "game/actors/bubbles/speech_bubble_helper.h"
#include "game/actors/entities/local_entity.h"
#include "game/menu/navi_manager.h"
#include "game/menu/navi_node_ids.h"
#include "game/quests/interaction_manager.h"
#include "game/town/entities/event_npcs.h"
#include "game/town/entities/home_npc.h"
#include "game/town/step_hometown.h"
#include "player/progress/game_event_model.h"
#include "player/user_db.h"
#include "world/entities/entity_factory.h"

namespace GameEventHelper {
namespace {

// Matches by type, so the permanent townspeople, who are plain Home_Npc, are never counted or
// removed as visitors.
bool isVisitor(const kv_CoreEntity& entity) { return dynamic_cast<const GameEvent_Home_Npc*>(&entity); }

void placeNpcs(Step_Hometown& town) {
  kv_EntityFactory& registry = *town.EntityFactory();
  const auto standing = registry.Find_All(isVisitor);
  if (standing.empty()) EntityHelper::Clear_GameEvent_HOME_NPC_POS();  // they may still be held from the last visit

  std::vector<int> invited;  // each once, though two events may bring the same one
  for (const CGameEventData* event : kv_UserDB::GameEventModel().Find_GameEvents(GameEventType::NPC))
    if (std::ranges::count(invited, event->m_EventCID) == 0) invited.push_back(event->m_EventCID);
  for (const auto& npc : standing) {
    if (std::ranges::count(invited, npc->CID()) > 0) continue;
    // The position is given back by content id before the entity goes, so that a visitor created
    // further down can take it.
    EntityHelper::Delete_GameEvent_HOME_NPC_POS(npc->CID());
    kv_SafeDispose(registry.Remove(npc->ID()).get());
  }
  // Cuts the list from the end: with a limit of 3 and five invited, the first three remain. A
  // negative limit counts as 0. The cut follows the removal above, which has to see everybody who
  // is invited.
  invited.resize(std::size_t(std::clamp(kv_ConstVars::GAMEEVENT_NPC_MAX, 0, int(invited.size()))));
  for (const int cid : invited) {
    // Whoever stood here at the start and is still invited keeps their entity, and with it their
    // position.
    if (std::ranges::count(standing, cid, &kv_CoreEntity::CID) > 0) continue;
    const auto npc = EntityHelper::Create_GameEvent_HOME_NPC(0, cid);
    if (!npc) continue;
    registry.Register(npc);
    qd_SpeechBubbleHelper::CurrentStageSpeechBubbleDataCollect(town, npc.get());
  }
  // Comes last, when the newcomers are registered and those sent away are gone.
  InteractionMgr::INST().BindInteraction();
}

void markEmergencies() {
  const auto mark = [](int key, int eventType) {
    // Sets the mark to the present answer, so it also goes out when the event is over. A node that
    // does not exist is skipped.
    if (NaviNode* const node = NaviManager::INSTANCE().GetNode(key))
      node->setEmergency(kv_UserDB::GameEventModel().Exist_Emergency(eventType));
  };
  for (const int key : {NaviNodeId::HOME_TO_CITY, NaviNodeId::WORLD_TO_CITY}) mark(key, GameEventType::MULTI_MISSION);
  for (const int key : {NaviNodeId::HOME_WORLD, NaviNodeId::CITY_TO_HOME}) mark(key, GameEventType::SINGLE_MISSION);
}

}  // namespace

void Refresh_GameEventNpc() {
  Step_Hometown* const town = Step_Hometown::running();
  // placeNpcs dereferences the registry unchecked and relies on this test.
  if (!town || !town->EntityFactory()) return;
  placeNpcs(*town);
  markEmergencies();
}

void Refresh_MultiBanner() {
  kv_EntityFactory* const entities = kv_EntityFactory::Running();
  if (!entities) return;
  const CGameBannerData* const banner = kv_UserDB::GameEventModel().Find_GameBanner(GameBannerType::MULTI_MISSION);
  entities->ForEach_All([banner](auto& entity) {
    if (auto* const hall = dynamic_cast<Local_MultiMatching*>(&entity))
      hall->LoadExResource(banner ? banner->m_wstrImageURL : "");
    return true;
  });
}

}  // namespace GameEventHelper
