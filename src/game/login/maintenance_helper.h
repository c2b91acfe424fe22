#pragma once

#include "objects/call.h"

// The gates between a web login and the list of the game servers: maintenance or the end of the service, a ban, and the
// terms of use. A gate that is shut, or cannot be asked, tells the player.
namespace qd_MaintenanceHelper {

// The callback replaces an earlier one. It runs once the server list has come, or right after the gates in the states
// that need no list: the developer's, the operator's link and the operator's login skip.
void RequestMaintenance(kv_Call<> evtMaintenanceEndEvt = nullptr);
void _EndMaintenanceEndFunctionCall();

void reset();  // as at the start of the program

}  // namespace qd_MaintenanceHelper
