/*
 * Declares the entry points through which features attach themselves to the server. serveFeatures
 * calls the others, and each of them hands its feature's handlers to GameServer, whose on() gets
 * just the functions, so the packet type in a handler's signature has to tell which request it
 * serves.
 */
#pragma once

#include "server/game_server.h"

// A feature is a file below this folder, a line here and a line in features.cpp.
void serveFeatures(GameServer& server);

// A declaration alone has no effect: without its call in serveFeatures the program still builds,
// but the handlers of that feature are not registered. The handlers themselves can stay in unnamed
// namespaces, since only these functions are called from outside.
void serveLogin(GameServer& server);
void serveCharacter(GameServer& server);
void serveMaking(GameServer& server);
void serveChat(GameServer& server);
void serveItems(GameServer& server);
void serveEquipment(GameServer& server);
void serveRepairs(GameServer& server);
void serveFellows(GameServer& server);
void serveFellowGrowth(GameServer& server);
void serveDragon(GameServer& server);
void serveFriends(GameServer& server);
void serveEnergy(GameServer& server);
void serveHometown(GameServer& server);
void serveQuests(GameServer& server);
void serveInteractions(GameServer& server);
void serveAchievements(GameServer& server);
void serveMissions(GameServer& server);
void serveMissionRewards(GameServer& server);
void serveMetropolis(GameServer& server);
void serveFight(GameServer& server);
void serveRooms(GameServer& server);
void serveGuilds(GameServer& server);
void serveStores(GameServer& server);
void serveWarehouse(GameServer& server);
void serveCrafting(GameServer& server);
void serveShop(GameServer& server);
void serveCoupons(GameServer& server);
void serveLotteries(GameServer& server);
void serveGameEvents(GameServer& server);
void serveCampaigns(GameServer& server);
void serveOptions(GameServer& server);
void serveLoginBonus(GameServer& server);
void serveMail(GameServer& server);
void serveFishing(GameServer& server);
