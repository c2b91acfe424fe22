#pragma once

#include <string>
#include <vector>

#include "objects/call.h"

// A web page has started the application: on a PC, with the arguments after "--from-browser". They hold keys, so they
// go to one listener and nowhere else, and wait until there is one.
namespace platform {

// Raises INVOKE with the arguments before that mark, and keeps those after it.
void invoke(std::vector<std::string> arguments);

// It hears each invocation once, in a later turn. Null: nobody listens.
void setBrowserInvokeListener(kv_Call<const std::vector<std::string>&> listener);

}  // namespace platform
