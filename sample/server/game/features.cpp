/*
 * Registers the handlers of all features with the server, by one call for each. Some features also
 * append to lists such as atLogin and atLoadComplete, so the order here is the order of their
 * entries, and a second call would add an entry twice.
 */
#include "server/game/features.h"

void serveFeatures(GameServer& server) {
  serveLogin(server);
  serveCharacter(server);
  serveMaking(server);
  serveChat(server);
  serveItems(server);
  serveEquipment(server);
  serveRepairs(server);
  serveFellows(server);
  serveFellowGrowth(server);
  serveDragon(server);
  serveFriends(server);
  serveEnergy(server);
  serveHometown(server);
  serveAchievements(server);
  serveQuests(server);
  serveInteractions(server);
  serveMissions(server);
  serveMissionRewards(server);
  serveMetropolis(server);
  serveFight(server);
  serveRooms(server);
  serveGuilds(server);
  serveStores(server);
  serveWarehouse(server);
  serveCrafting(server);
  serveShop(server);
  serveCoupons(server);
  serveLotteries(server);
  serveGameEvents(server);
  serveCampaigns(server);
  serveOptions(server);
  serveLoginBonus(server);
  serveMail(server);
  serveFishing(server);
}
