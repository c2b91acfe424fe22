/*
 * Splits the arguments of a start at a mark: those before it are dispatched at once, those after
 * it wait in a shared state until a posted job finds a listener.
 */
#include "platform/system/browser_invocation.h"

#include <algorithm>
#include <optional>

#include "platform/loop.h"

namespace platform {
namespace {

struct State {
  std::optional<std::vector<std::string>> waiting;
  kv_Call<const std::vector<std::string>&> listener;
};
State& state = *new State;

void deliver() {
  if (!state.waiting || !state.listener) return;
  // Emptied before the call, so a second posted job finds nothing and the listener may cause a new
  // invocation.
  const std::vector<std::string> arguments = std::move(*state.waiting);
  state.waiting.reset();
  state.listener(arguments);
}

}  // namespace

void invoke(std::vector<std::string> arguments) {
  // From "a --from-browser b", INVOKE gets a and the listener b; the mark goes to neither.
  if (const auto mark = std::ranges::find(arguments, "--from-browser"); mark != arguments.end()) {
    state.waiting.emplace(mark + 1, arguments.end());
    arguments.erase(mark, arguments.end());
    post(deliver);
  }
  application().dispatch(INVOKE, std::move(arguments));
}

void setBrowserInvokeListener(kv_Call<const std::vector<std::string>&> listener) {
  state.listener = std::move(listener);
  if (state.waiting) post(deliver);
}

}  // namespace platform
