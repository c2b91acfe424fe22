// What each button of the navigation does.
#include "game/scenes/navigation/navi_handler.h"
#include "game/scenes/navigation/navi_manager.h"
#include "game/scenes/navigation/navi_node_ids.h"
#include "rules/missions/mission_helper.h"

using namespace NaviNodeId;

namespace {

// A key without a node passes quietly, so the dispatcher can clear the mark without first asking
// whether that button exists.
void clearEmergency(int key) {
  if (NaviNode* const node = NaviManager::INSTANCE().GetNode(key)) node->setEmergency(false);
}

}  // namespace

// Maps a pressed button to its target. Buttons on the home, city and world bars share a case where
// they lead to the same feature, and the target itself picks the node to highlight. There is no
// default case, so an id without a row only stops the player.
void NaviHandler::OnNavigationFunc(int naviNodeCID) {
  // This comes before the switch, so the player halts even when the target then declines to open,
  // for example while an NPC is talking.
  StopPlayer();
  // clang-format off
  switch (naviNodeCID) {
    // The comma runs the target first and clears the emergency mark second. In the metropolis
    // OnUI_WorldMap() only asks for the home town and returns, and the mark is cleared all the
    // same.
    case HOME_WORLD:                       return OnUI_WorldMap(), clearEmergency(naviNodeCID);
    case CITY_TO_HOME:                     return requestHomeTown(), clearEmergency(naviNodeCID);
    case HOME_TO_CITY: case WORLD_TO_CITY: return kv_MissionHelper::GoMetropolis(), clearEmergency(naviNodeCID);
    // False is needed here: with the default argument OnUI_Root() would see IsWorld() and show the
    // world map again instead of going home.
    case WORLD_TO_HOME:                    return OnUI_Root(false);

    case HOME_HERO: case CITY_HERO: case WORLD_HERO:
    // OnUI_Equip() highlights by place, not by button: FISHING_EQUIPMENT ends up lighting
    // CITY_EQUIPMENT in the metropolis and EQUIPMENT elsewhere.
    case EQUIPMENT: case CITY_EQUIPMENT: case FISHING_EQUIPMENT: return OnUI_Equip();
    case DRAGONS: case CITY_DRAGONS:                             return OnUI_DragonPromoto();
    case CLASS_CHANGE: case CITY_CLASS_CHANGE:                   return OnUI_PCClassChange();
    case HERO_INFO: case CITY_HERO_INFO:                         return OnUI_PCInfo();

    case HOME_FELLOWS: case WORLD_FELLOWS: case FORMATION: return OnUI_Formation();
    case REINFORCE:                                        return OnUI_Reinforce();
    case COMBINE:                                          return OnUI_Combine();
    case FELLOW_INFO:                                      return OnUI_FellowInfo();
    case BREAKTHROUGH:                                     return OnUI_FellowElavation();
    case PARTNER:                                          return OnUI_FellowSwitch();
    case GRINDING: case CITY_GRINDING:                     return OnUI_FellowGrind();
    case FELLOWS_GRINDING:                                 return OnUI_FellowGrindFromMenu();

    case HOME_BAG: case CITY_BAG: case WORLD_BAG: case INVENTORY: return OnUI_Inventory();
    case COUPON_BOX:                                              return OnUI_CouponBox();

    case DECORATE:     return OnUI_Deco();
    case ITEM_UPGRADE: return OnUI_ItemUpgrade();
    case FORGE:        return OnUI_Forge();
    case ITEM_STORE:   return OnUI_ItemStore();
    case ALCHEMY:      return OnUI_Alchemy();
    case ACADEMY:      return OnUI_Academy();

    // No building is passed from a navigation button, so openStore() skips SetInfo().
    case STORE_BUY:         return OnUI_StoreBuy();
    case STORE_SELL:        return OnUI_StoreSell();
    case STORE_CRAFT:       return OnUI_StoreCraft();
    case STORE_REPAIR:      return OnUI_StoreRepair();
    case FELLOW_POINT_BUY:  return OnUI_StoreFellowPoint();
    case FELLOW_POINT_SELL: return OnUI_StoreFellowPointSell();

    case HOME_LOTTERY: case CITY_LOTTERY: case WORLD_LOTTERY: case LOTTERY: return OnUI_GachaStore();
    case COUPON_STORE:                                                      return OnUI_CouponStore();
    case STONE_STORE:                                                       return OnUI_DragonStoneStore();
    case FELLOW_POINT_LOTTERY:                                              return OnUI_FellowPointStore();

    case HERO_FISHING: case FISHING_HUT: case FISHING_TACKLE: return OnUI_FishingMain();
    case FISH_BOOK:                                           return OnUI_FishBook();
    case FISH_BOX:                                            return OnUI_FishBox();
    // The null building is replaced by the fishing hut's first level inside the target, unlike in
    // the general stores above.
    case FISHING_CRAFT:                                       return OnUI_FishCraft();
    case FISHING_REPAIR:                                      return OnUI_FishRepare();

    case HOME_GUILD: case CITY_GUILD: case WORLD_GUILD: case GUILD_MENU: return OnUI_GuildMenu();
    case GUILD_CREATE:                                                   return OnUI_GuildCreate();
    case GUILD_DESTROY:                                                  return OnUI_GuildDestroy();
  }
  // clang-format on
}
