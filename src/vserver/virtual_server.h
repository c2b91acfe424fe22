#pragma once

// The game server of single-player missions. It has no missions yet.
namespace vs_VirtualServer {

inline void Loop() {}

}  // namespace vs_VirtualServer
