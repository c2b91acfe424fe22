/*
 * Keeps the two drawing options in one object, applies changes to them and stores them. The
 * setters apply and then save, while Load() applies without saving. An option with no stored value
 * keeps the device's default, and then the listener is not called for it.
 */
#include "engine/game_option.h"

#include <algorithm>

#include "base/capabilities_helper.h"
#include "base/maths/numbers.h"
#include "engine/core_engine.h"
#include "files/local_storage.h"

namespace GameOption {
namespace {

constexpr auto USER_LIMIT_SLOT = kv_StorageType::E_STORAGE_TYPE_OPTION_RENDERING_USER_MAX;
constexpr auto QUALITY_SLOT = kv_StorageType::E_STORAGE_TYPE_OPTION_RENDERING_QUALITY;

struct Options {
  int userLimit = qd_CapabilitiesHelper::IsAndroid() ? RENDERING_USER_MIN : RENDERING_USER_UNLIMITED;
  int quality = qd_CapabilitiesHelper::IsAndroid() ? RENDERING_QUALITY_LOW : RENDERING_QUALITY_HIGH;
  kv_Call<int> qualityListener;
};

Options& options() {
  // Never deleted, so the options stay usable while other static objects are destroyed at exit.
  static Options& options = *new Options;
  return options;
}

// A limit of 10 becomes 30; there is no upper bound.
void applyUserLimit(int limit) { options().userLimit = std::max(limit, RENDERING_USER_MIN); }

void applyQuality(int quality) {
  // Stored before the calls below, so that whoever asks RenderingQuality() from the listener gets
  // the new value.
  options().quality = quality;
  kv_CoreEngine::ChangeOption(quality);
  options().qualityListener(quality);
}

void save() {
  // Both slots are written, so a first change of the user limit also stores the default quality,
  // and the next Load() announces it to the listener.
  kv_LocalStorage::INST().Set(USER_LIMIT_SLOT, 0, options().userLimit);
  kv_LocalStorage::INST().Set(QUALITY_SLOT, 0, options().quality);
}

}  // namespace

void Load() {
  if (const auto limit = kv_LocalStorage::INST().GetNumber(USER_LIMIT_SLOT)) applyUserLimit(kv_ToInt(*limit));
  if (const auto quality = kv_LocalStorage::INST().GetNumber(QUALITY_SLOT)) applyQuality(kv_ToInt(*quality));
}

int LimitRenderingUser() { return options().userLimit; }
void setLimitRenderingUser(int limit) { applyUserLimit(limit), save(); }
int RenderingQuality() { return options().quality; }
void setRenderingQuality(int quality) { applyQuality(quality), save(); }

void setQualityListener(kv_Call<int> listener) { options().qualityListener = std::move(listener); }

// The device's defaults are worked out anew; what is in storage stays.
void reset() { options() = {}; }

}  // namespace GameOption
