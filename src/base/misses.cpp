/*
 * Hands reports of missing things to whoever listens, through one notifier that the whole program
 * shares.
 */
#include "base/misses.h"

namespace kv_Misses {

platform::Notifier& notices() {
  // Never destroyed, so that it outlasts every static object that may still report at exit.
  static platform::Notifier& notifier = *new platform::Notifier;
  return notifier;
}

void report(kv_MissKind kind, std::string_view name) {
  // The name is copied only when somebody listens.
  if (notices().has(MISSED)) notices().dispatch(MISSED, kind, std::string(name));
}

std::string_view toString(kv_MissKind kind) {
  constexpr std::string_view NAMES[] = {"control", "file", "text", "label", "list"};
  static_assert(std::size(NAMES) == std::size_t(kv_MissKind::LIST) + 1);
  return NAMES[std::size_t(kind)];
}

}  // namespace kv_Misses
