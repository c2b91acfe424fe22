#pragma once

namespace EntityHelper {

// Every server-driven actor of the running scene stops, and forgets where the server last saw it. The player too, while
// a teleport has it out of the registry.
void StopAllRemotePosSync();

}  // namespace EntityHelper
