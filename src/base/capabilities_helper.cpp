#include "base/capabilities_helper.h"

#include <fmt/format.h>

#include <array>
#include <charconv>
#include <iterator>
#include <string_view>

#include "objects/client_state.h"
#include "platform/system/facts.h"

const char* kv_PlatformType::toString(int type) {
  constexpr const char* texts[] = {"none", "ios", "android", "pc", "ps3", "ps4", "etc"};
  static_assert(std::size(texts) == MAX);
  return type >= 0 && type < MAX ? texts[type] : nullptr;
}

const char* kv_CapableOSType::toString(int type) {
  constexpr const char* texts[] = {"", "Windows", "Mac", "Linux", "iPhone3"};
  return type >= 0 && type <= iPhone3 ? texts[type] : "";
}

namespace qd_CapabilitiesHelper {

namespace {
int& channelType = kv_ClientState<int>(2);
}

int platformType() {
  const std::string_view runtime = std::string_view(platform::facts().runtimeVersion).substr(0, 3);
  if (runtime == "WIN" || runtime == "MAC" || runtime == "LNX") return kv_PlatformType::PC;
  if (runtime == "IOS") return kv_PlatformType::iOS;
  if (runtime == "AND") return kv_PlatformType::Android;
  if (runtime == "ETC") return kv_PlatformType::Etc;
  return kv_PlatformType::None;
}

std::string platformTypeString() { return kv_PlatformType::toString(platformType()); }

int osType() {
  const std::string_view name = platform::facts().osName;
  const auto word = name.substr(0, name.find_first_not_of("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz"
                                                          "0123456789_"));
  for (int type = kv_CapableOSType::iPhone3; type > kv_CapableOSType::NONE; --type)
    if (word == kv_CapableOSType::toString(type)) return type;
  return kv_CapableOSType::NONE;
}

bool IsWin() { return osType() == kv_CapableOSType::Windows; }
bool IsIOS() { return !IsWin() && platformType() == kv_PlatformType::iOS; }
bool IsAndroid() { return !IsWin() && platformType() == kv_PlatformType::Android; }
bool IsMobile() { return IsIOS() || IsAndroid(); }
bool IsCanLostContext() { return !IsIOS(); }

std::string GetAppID() { return platform::facts().applicationId; }

std::string GetAppVersion() {
  std::string_view left = platform::facts().versionNumber;
  std::array<unsigned, 3> parts{};
  for (unsigned& part : parts) {
    const auto text = left.substr(0, left.find('.'));
    std::from_chars(text.data(), text.data() + text.size(), part);
    left.remove_prefix(std::min(left.size(), text.size() + 1));
  }
  return fmt::format("{}.{:03}.{:03}", parts[0], parts[1], parts[2]);
}

int ChannelType() { return channelType; }
void SetChannelType(int type) { channelType = type; }

}  // namespace qd_CapabilitiesHelper
