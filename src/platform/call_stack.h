#pragma once

#include <exception>
#include <string>

namespace platform {

std::string callStack();  // of here

// What an error says, and where it was thrown: an error in C++ does not know that, so the last throw is remembered.
std::string errorText(const std::exception& error);

}  // namespace platform
