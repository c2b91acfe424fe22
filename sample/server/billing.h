#pragma once

#include <string>

class GameServer;
class WebServer;

// The billing server. It sells three packs of premium currency: on a PC for the account's points, and on a phone, where
// the store takes the money, against the store's receipt. It shares the game server's accounts, with their book of
// premium currency (game/shop/ledger.h), the keys that it has given them and the orders that it has credited. All are
// saved before an answer leaves.
void serveBilling(WebServer& web, GameServer& game);

// What the phones' store writes under a receipt. It holds while the program runs.
std::string storeSignature(const std::string& receipt);
