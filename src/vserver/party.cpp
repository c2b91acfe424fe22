#include "vserver/party.h"

vs_Party vs_Party::ofPlayer() { return {}; }
