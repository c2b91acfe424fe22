#pragma once

#include <string>

// The tuning constants. The constant file replaces them by name once, at start-up; only the start-up checks and the
// patch launcher run earlier and always see the values written here. Web addresses are empty here: the constant file of
// a deployment holds them.
//
// A time is in milliseconds where it goes to a timer and in seconds where it is compared with the time of a frame,
// whatever its name. Paths are keys of the pack. Names are the keys of the file, so they stay as they are spelt.
struct kv_ConstVars {
#define KV_VAR(type, name, value) static type name;
#define KV_FIXED(type, name, value) static const type name;     // no file changes it
#define KV_CHECKED(test, name, value) static std::string name;  // no file puts a text there that fails the test
#include "data/constants/const_vars.def"

  static std::string COMMENT_;  // "__COMMENT": a note in the constant file, which nobody reads
};
