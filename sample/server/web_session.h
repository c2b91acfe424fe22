#pragma once

#include <nlohmann/json.hpp>

#include "server/web_server.h"
#include "server/world.h"

class GameServer;

// What the services for signed-in players share.

// By the game session key in the request's header. Null without one that holds.
Account* signedInAccount(GameServer& game, const WebServer::Request& request);

WebServer::Reply coded(const char* code, const nlohmann::json& payload = nlohmann::json::object());
