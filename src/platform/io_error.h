#pragma once

#include <string>

namespace platform {

// Why a file could not be read or written, or a request got no answer.
struct IoError {
  int id = 0;  // above 0: the system's number, libcurl's or, from 400 on, an HTTP status
  std::string text;
};

}  // namespace platform
