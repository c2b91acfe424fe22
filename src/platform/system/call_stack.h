#pragma once

#include <exception>
#include <string>

namespace platform {

std::string callStack();  // of here

// What an error says, and where it was thrown: an error in C++ does not know that, so the last throws are remembered.
// For one that is not among them, the call stack of here.
std::string errorText(const std::exception& error);

}  // namespace platform
