/*
 * Keeps the reset callbacks of all client states and runs them in order of registration.
 */
#include "objects/client_state.h"

#include <vector>

// Built on first use, so static initialisers elsewhere can already register.
static auto& renewals() {
  static auto& all = *new std::vector<std::function<void()>>;
  return all;
}

void kv_AtClientEnd(std::function<void()> renew) { renewals().push_back(std::move(renew)); }

void kv_RenewClientStates() {
  for (const auto& renew : renewals()) renew();
}
