#pragma once

#include "support/sample_server.h"

// Connects the real client with all its hooks, and does what the login code does: version, then the account's key.
// True once the load is complete; false when it has failed, has met no character or has lost its connection.
bool logIn(SampleServer& server, const std::string& account);
