/*
 * Gathers what the features of the game give to the code below them: their packet hooks and their
 * rows of screens. registerFeatures hands one shared packet registry to a row of registering
 * functions, while gameScreens copies the features' tables into a single vector. The two functions
 * share no state and neither calls the other. A new feature is therefore wired up separately in
 * each of them.
 */
#include "app/features.h"

#include <span>

#include "game/battle/dragon_form_hooks.h"
#include "game/battle/entity_hooks.h"
#include "game/battle/hud/battle_screens.h"
#include "game/battle/mission/partner_hooks.h"
#include "game/battle/mission/revival_hooks.h"
#include "game/battle/mission_hooks.h"
#include "game/battle/skill_hooks.h"
#include "game/chat/chat_hooks.h"
#include "game/chat/chat_screens.h"
#include "game/fishing/fishing_hooks.h"
#include "game/fishing/fishing_screens.h"
#include "game/friends/friend_hooks.h"
#include "game/friends/friend_screens.h"
#include "game/growth/dragon/dragon_hooks.h"
#include "game/growth/fellow_growth_hooks.h"
#include "game/growth/growth_screens.h"
#include "game/guild/guild_hooks.h"
#include "game/guild/guild_screens.h"
#include "game/items/item_hooks.h"
#include "game/items/item_screens.h"
#include "game/login/login_screens.h"
#include "game/login/system_hooks.h"
#include "game/mail/mail_hooks.h"
#include "game/mail/mail_screens.h"
#include "game/mail/present_hooks.h"
#include "game/multiplayer/multiplayer_screens.h"
#include "game/multiplayer/room_hooks.h"
#include "game/options/option_hooks.h"
#include "game/options/option_screens.h"
#include "game/party/classes/class_change_hooks.h"
#include "game/party/fellow_hooks.h"
#include "game/party/formation/formation_hooks.h"
#include "game/party/party_screens.h"
#include "game/places/place_screens.h"
#include "game/quests/game_event_hooks.h"
#include "game/quests/quest_hooks.h"
#include "game/quests/quest_screens.h"
#include "game/results/result_hooks.h"
#include "game/results/results_screens.h"
#include "game/session/login_hooks.h"
#include "game/shop/cash_hooks.h"
#include "game/shop/shop_screens.h"
#include "game/social/social_screens.h"
#include "game/story/guides/guide_hooks.h"
#include "game/story/story_hooks.h"
#include "game/story/story_screens.h"
#include "game/town/metropolis/channel_hooks.h"
#include "game/town/metropolis/metropolis_hooks.h"
#include "game/town/town_hooks.h"
#include "game/town/town_screens.h"
#include "game/worldmap/energy_hooks.h"
#include "game/worldmap/worldmap_screens.h"
#include "protocol/client_packets.h"

// A line for each file of hooks. game/login/system_hooks.cpp is a short one to begin from.
void registerFeatures() {
  // Held by reference, because a copy would collect the hooks and be dropped at the end of this
  // function. The same object goes to each call below.
  kv_DefClientPacket& packets = kv_DefClientPacket::INST();
  SOCKET_CAMPAGINCODE::registerHooks(packets);
  SOCKET_CASH::registerHooks(packets);
  SOCKET_CHANNEL::registerHooks(packets);
  SOCKET_CHAT::registerHooks(packets);
  SOCKET_CLASS_CHANGE::registerHooks(packets);
  SOCKET_DRAGON_FORM::registerHooks(packets);
  SOCKET_DRAGON_INFO::registerHooks(packets);
  SOCKET_ENERGY_GAGE::registerHooks(packets);
  SOCKET_ENTITY::registerHooks(packets);
  SOCKET_FELLOW::registerHooks(packets);
  // SOCKET_FELLOW has a second set of hooks with a function of its own. The call above does not
  // stand in for this one, so both lines are needed.
  SOCKET_FELLOW::registerGrowthHooks(packets);
  SOCKET_FISHING::registerHooks(packets);
  SOCKET_FORMATION::registerHooks(packets);
  SOCKET_FRIEND::registerHooks(packets);
  SOCKET_GAMEEVENT::registerHooks(packets);
  SOCKET_GUILD::registerHooks(packets);
  SOCKET_HOMETOWN::registerHooks(packets);
  SOCKET_INFORMATION::registerHooks(packets);
  SOCKET_ITEM::registerHooks(packets);
  SOCKET_LOGIN::registerHooks(packets);
  SOCKET_MAIL::registerHooks(packets);
  SOCKET_MISSION::registerHooks(packets);
  // Also a second set: SOCKET_MISSION registers its metropolis hooks apart from those of the line
  // above.
  SOCKET_MISSION::registerMetropolisHooks(packets);
  SOCKET_MISSION_RESULT::registerHooks(packets);
  SOCKET_NARRATION::registerHooks(packets);
  SOCKET_OPTION::registerHooks(packets);
  SOCKET_PARTNER::registerHooks(packets);
  SOCKET_PRESENT::registerHooks(packets);
  SOCKET_QUEST::registerHooks(packets);
  SOCKET_RESURRECTION::registerHooks(packets);
  SOCKET_ROOM::registerHooks(packets);
  SOCKET_SKILL::registerHooks(packets);
  SOCKET_SYSTEM::registerHooks(packets);
}

// Builds a new vector at each call and returns it by value, so a caller may change its copy
// without touching the features' tables.
std::vector<ScreenDef> gameScreens() {
  // A span only points at rows and does not own them. The functions listed here must therefore
  // give rows that outlive this statement; a vector returned by value would be gone before the
  // loop below reads it.
  const std::vector<std::span<const ScreenDef>> tables = {
      // A line for each feature that has screens.
      // clang-format off
      battleScreens(),
      chatScreens(),
      fishingScreens(),
      friendScreens(),
      growthScreens(),
      guildScreens(),
      itemScreens(),
      loginScreens(),
      mailScreens(),
      multiplayerScreens(),
      optionScreens(),
      partyScreens(),
      placeScreens(),
      questScreens(),
      resultsScreens(),
      shopScreens(),
      socialScreens(),
      storyScreens(),
      townScreens(),
      worldmapScreens(),
      // clang-format on
  };
  std::vector<ScreenDef> rows;
  // Rows keep the order of the list above and are not checked for duplicates. Tables of 3, 0 and 2
  // rows give 5 rows: the first table at 0 to 2, the last at 3 and 4. The loop variable copies a
  // span, not the rows.
  for (const auto table : tables) rows.insert(rows.end(), table.begin(), table.end());
  return rows;
}
