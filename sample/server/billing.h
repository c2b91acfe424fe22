#pragma once

class GameServer;
class WebServer;

// The billing server's side of a purchase in a phone's store. An account's billing keys and credited orders are saved
// with the world. A product whose id ends in "_dc24" gives 24 crystals; the store's signature is not checked.
void serveBilling(WebServer& web, GameServer& game);
