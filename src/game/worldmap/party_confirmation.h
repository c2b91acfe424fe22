#pragma once

#include <string>

#include "ui/popups/popup_manager.h"

// Asks before a mission whether to go with the present party, which it shows.
namespace PartyConfirmation {

struct Answers {
  kv_UIHandler changeParty, cancel, go;  // none of them closes it
};

kv_PopupManager::Window open(const std::string& question, const Answers& answers);

}  // namespace PartyConfirmation
