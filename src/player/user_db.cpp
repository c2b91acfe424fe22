/*
 * Makes, hands out and tears down the models listed in player/models.def. That list is included
 * once for each use with KV_MODEL defined anew: for the fields, their making, the accessors,
 * dispose and ClearAll. The accessors reach the models through the one global reference, database.
 */
#include "player/user_db.h"

#include "player/buff_models.h"
#include "player/fellows/fellow_model.h"
#include "player/flag_model.h"
#include "player/items/equip_model.h"
#include "player/items/item_model.h"
#include "player/monitors.h"
#include "player/pastimes/fishing_model.h"
#include "player/pastimes/gacha_model.h"
#include "player/progress/achievement_manager.h"
#include "player/progress/game_event_model.h"
#include "player/progress/information_model.h"
#include "player/progress/mission_model.h"
#include "player/progress/quest_manager.h"
#include "player/social/friend_model.h"
#include "player/social/guild_model.h"
#include "player/status_model.h"
#include "player/town/hometown_model.h"
#include "ui/screens/layer_ui.h"
#include "ui/screens/state_monitor.h"

static kv_Ref<kv_UserDB>& database = *new kv_Ref<kv_UserDB>;

struct kv_UserDB::Models {
#define KV_MODEL(accessor, Class) kv_Ref<Class> accessor;
#include "player/models.def"
#undef KV_MODEL
};

kv_UserDB::kv_UserDB() {
  // A further object stays without models, as the accessors go through the first one.
  if (database) return;
  // Must be set before the accessors below are used, which find the models through it.
  database = this;
  m_models = std::make_unique<Models>();
#define KV_MODEL(accessor, Class) m_models->accessor = kv_Make<Class>(*this);
#include "player/models.def"
#undef KV_MODEL
  UIStateMonitor().InitFlagOn();
  MetroPolisMonitor().InitFlagOn();
  kv_UIStateMonitor::setSink(this);
  kv_CoreLayerUI::setPlayerData(changes);
}

kv_UserDB::~kv_UserDB() = default;

kv_UserDB* kv_UserDB::instance() { return database.get(); }

void kv_UserDB::reset() {
  if (!database) return;
  database->dispose();
// The accessors still need database here, so it is let go only after the last model.
#define KV_MODEL(accessor, Class) accessor().dispose();
#include "player/models.def"
#undef KV_MODEL
  database = nullptr;
  ms_isLoading = false;
}

#define KV_MODEL(accessor, Class) \
  Class& kv_UserDB::accessor() { return *database->m_models->accessor; }
#include "player/models.def"
#undef KV_MODEL

void kv_UserDB::ClearAll() {
#define KV_MODEL(accessor, Class) \
  if (!std::is_same_v<Class, kv_GachaModel>) accessor().ClearAll();
#include "player/models.def"
#undef KV_MODEL
  // Left out of the loop above, so that it is cleared once and after all the others.
  GachaModel().ClearAll();
}
