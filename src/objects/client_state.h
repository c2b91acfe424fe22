#pragma once

#include <functional>
#include <utility>

void kv_AtClientEnd(std::function<void()> renew);
void kv_RenewClientStates();  // the client's last act

// What a feature keeps for as long as the client runs. Tests start one client after another in a process, and each
// finds it as it was at first. What has to hear of the end needs a reset of its own.
//   State& state = kv_ClientState<State>();  // in a source file
template <class T>
T& kv_ClientState(const T& initial = {}) {
  T& value = *new T(initial);  // the end of the program destroys nothing
  kv_AtClientEnd([&value, initial] {
    T fresh = initial;
    std::swap(value, fresh);
  });
  return value;
}
