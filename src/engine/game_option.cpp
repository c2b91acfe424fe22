#include "engine/game_option.h"

#include <algorithm>

#include "base/capabilities_helper.h"
#include "engine/core_engine.h"

namespace GameOption {
namespace {

struct Options {
  int userLimit = qd_CapabilitiesHelper::IsAndroid() ? RENDERING_USER_MIN : RENDERING_USER_UNLIMITED;
  int quality = qd_CapabilitiesHelper::IsAndroid() ? RENDERING_QUALITY_LOW : RENDERING_QUALITY_HIGH;
};

Options& options() {
  static Options options;
  return options;
}

}  // namespace

int LimitRenderingUser() { return options().userLimit; }
void setLimitRenderingUser(int limit) { options().userLimit = std::max(limit, RENDERING_USER_MIN); }
int RenderingQuality() { return options().quality; }
void setRenderingQuality(int quality) {
  options().quality = quality;
  kv_CoreEngine::ChangeOption(quality);
}

void reset() { options() = {}; }

}  // namespace GameOption
