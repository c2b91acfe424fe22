#include "world/entities/server_uid.h"

#include <set>

namespace vs_UIDUtil {

namespace {

struct State {
  std::uint32_t last = 0x20000000;
  std::set<std::uint32_t> users;  // that the counter has yet to pass
};
State& state = *new State;

}  // namespace

std::uint32_t NextEmptyUID() {
  while (state.users.erase(++state.last)) continue;
  return state.last;
}

void ReserveUserUID(std::uint32_t uid) {
  if (uid > state.last) state.users.insert(uid);
}

void reset() { state = {}; }

}  // namespace vs_UIDUtil
