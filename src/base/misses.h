#pragma once

#include <string>
#include <string_view>

#include "platform/notifier.h"

enum class kv_MissKind {
  CONTROL,  // one that a screen, a form or a keyframe names is not in the document, or is of another class
  FILE,     // one that a document, a row or a constant names cannot be opened; also a cell or a slice template
  TEXT,     // an id has no row
  LABEL,    // one is drawn whose text does not fit
  LIST,     // one is drawn that has items, but no row document, no row class or no layout
};

// The client passes over what is missing and goes on. Each such place tells it here, so that a test can fail on it; in
// play nobody listens. Looking for something that is optional is no miss.
namespace kv_Misses {

void report(kv_MissKind kind, std::string_view name);

inline const kv_EventType<kv_MissKind, std::string> MISSED{"missed"};  // delivered at once
platform::Notifier& notices();

std::string_view toString(kv_MissKind kind);  // "control", "file", "text", "label", "list"

}  // namespace kv_Misses
