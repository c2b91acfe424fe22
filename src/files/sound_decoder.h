#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/sound.h"

// The samples of an MP3 file. Nothing and a message for an empty or a damaged one. On any thread.
std::optional<platform::Samples> kv_DecodeSound(std::string_view file, std::string& message);
