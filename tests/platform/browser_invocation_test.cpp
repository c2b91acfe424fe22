/*
 * Checks how the arguments of one invocation are split. Those before "--from-browser" go to the
 * INVOKE listeners, and those after it wait until a browser listener is set.
 */
#include "platform/system/browser_invocation.h"

#include <gtest/gtest.h>

#include "platform/loop.h"

namespace {

using Arguments = std::vector<std::string>;

struct Listener : kv_IBase {
  void onInvoke(const Arguments& arguments) { heard.push_back(arguments); }
  std::vector<Arguments> heard;
};

TEST(BrowserInvocation, WaitsForItsOneListenerAndIsHeardOnce) {
  const auto everybody = kv_Make<Listener>();
  platform::application().add<&Listener::onInvoke>(platform::INVOKE, everybody.get());
  platform::invoke({"plain", "--from-browser", "key", "2"});
  platform::turn(0);
  EXPECT_EQ(everybody->heard, std::vector<Arguments>{{"plain"}});

  std::vector<Arguments> heard;
  // The second listener must hear nothing, as the first one has used up the waiting arguments.
  for (int time = 0; time < 2; ++time) {
    platform::setBrowserInvokeListener([&](const Arguments& arguments) { heard.push_back(arguments); });
    platform::turn(0);
  }
  // The listener refers to the local heard, so it must not outlast this test.
  platform::setBrowserInvokeListener(nullptr);
  EXPECT_EQ(heard, std::vector<Arguments>{Arguments({"key", "2"})});
}

}  // namespace
