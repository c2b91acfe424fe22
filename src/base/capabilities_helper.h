#pragma once

#include <string>

// The texts are what web services get as the platform.
struct kv_PlatformType {
  enum : int { NIL = -1, None, iOS, Android, PC, PS3, PS4, Etc, MAX };
  static const char* toString(int type);  // null for any other
};

struct kv_CapableOSType {
  enum : int { NONE, Windows, Mac, Linux, iPhone3 };
  static const char* toString(int type);  // "" for any other
};

// What the client runs on, out of the platform's facts.
namespace qd_CapabilitiesHelper {

int platformType();
std::string platformTypeString();
int osType();

bool IsWin();
bool IsIOS();
bool IsAndroid();
bool IsMobile();
bool IsCanLostContext();                   // whether the GPU may forget everything, and must be given it again
constexpr bool IsTool() { return false; }  // the client is none of the authoring tools
constexpr bool IsPreProcessorTool() { return false; }

std::string GetAppID();
std::string GetAppVersion();  // major.minor.patch, the last two with three digits: "1.002.003"

int ChannelType();  // the login channel: 2 until the platform operator's login sets 3
void SetChannelType(int type);

}  // namespace qd_CapabilitiesHelper
