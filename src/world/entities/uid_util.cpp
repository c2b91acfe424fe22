#include "world/entities/uid_util.h"

namespace vs_UIDUtil {
namespace {

struct State {
  std::uint32_t last = 0x20000000, reserved = 0xFFFFFFFF;
} state;

}  // namespace

// Counts ids up from 0x20000001 and steps over one reserved id.
std::uint32_t NextEmptyUID() {
  if (++state.last == state.reserved) ++state.last;
  return state.last;
}

// Only one id is held; another call replaces it.
void ReserveUserUID(std::uint32_t uid) { state.reserved = uid; }

void reset() { state = {}; }

}  // namespace vs_UIDUtil
