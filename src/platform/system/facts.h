#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "platform/pictures/bitmap.h"

// What the client can know about the machine and the runtime under it.
namespace platform {

struct Facts {
  std::string runtimeVersion;  // begins with "WIN", "MAC", "LNX", "IOS", "AND" or "ETC"
  std::string osName;          // begins with the family: "Linux 6.1.0"
  std::string runtimeKind;
  std::string maker;
  bool debugging;
  std::string applicationId;
  std::string versionNumber;  // of the application: "1.2.3"
  double dotsPerInch = 160;   // of the window's screen, once there is a window and the system knows it
};
const Facts& facts();
void setFacts(Facts facts);  // starts the client as another platform

std::vector<Area> screens();  // the visible part of each, the main one first; empty without a display

struct Memory {
  std::uint64_t free, total, own;  // bytes
};
Memory memory();

struct NetworkInterface {
  std::string name;
  bool active;
  bool operator==(const NetworkInterface&) const = default;
};
std::vector<NetworkInterface> networkInterfaces();                                // without loopback
void readNetworkInterfaces(std::vector<NetworkInterface>& interfaces);            // the same, into a list that is kept
void setNetworkInterfaces(std::optional<std::vector<NetworkInterface>> instead);  // for tests; nothing: the real ones

}  // namespace platform
