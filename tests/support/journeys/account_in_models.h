#pragma once

#include <string>

struct Account;
struct World;

// What the client's models have of the player otherwise than the server: a line each, "" when they agree. The server's
// events and banners count too.
std::string differencesFromModels(const World& world, Account account);
