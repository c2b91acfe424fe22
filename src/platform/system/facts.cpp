/*
 * Tells the client about its machine: versions, screens, memory and network interfaces. The facts
 * are found once, at the first use, and stay in one object that setFacts() overwrites in place, so
 * a reference from facts() shows the new values too. The rest is asked of the system anew at each
 * call, unless setNetworkInterfaces() has put a list in place of the real interfaces.
 */
#include "platform/system/facts.h"

#include <SDL.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <sys/sysinfo.h>
#include <sys/utsname.h>
#include <unistd.h>

#include <algorithm>
#include <fstream>
#include <utility>

namespace platform {

namespace {

Facts found() {
  utsname system{};
  uname(&system);
  const std::string os = std::string(system.sysname) + ' ' + system.release;
  SDL_version sdl;
  SDL_GetVersion(&sdl);
  // Major 2, minor 3 and patch 4 give "LNX 2,3,4,0".
  const std::string version =
      "LNX " + std::to_string(sdl.major) + ',' + std::to_string(sdl.minor) + ',' + std::to_string(sdl.patch) + ",0";
#ifdef SANITIZED
  constexpr bool debugging = true;
#else
  constexpr bool debugging = false;
#endif
  return {version, os, "Desktop", "SDL " + os, debugging, "client", "1.0.0"};
}

Facts& current() {
  // Never destroyed, so that references to it hold even while the program's statics are torn down.
  static Facts& facts = *new Facts(found());
  return facts;
}

std::uint64_t ownMemory() {
  std::ifstream pages("/proc/self/statm");
  std::uint64_t all = 0, resident = 0, shared = 0;
  pages >> all >> resident >> shared;
  // The file counts pages: 5000 resident and 2000 shared, of 4096 bytes each, give 12288000. If it
  // can't be read, all stay 0, and so does the result.
  return (resident - shared) * std::uint64_t(sysconf(_SC_PAGESIZE));
}

std::optional<std::vector<NetworkInterface>> interfacesInstead;

}  // namespace

const Facts& facts() { return current(); }
void setFacts(Facts facts) { current() = std::move(facts); }

std::vector<Area> screens() {
  std::vector<Area> visible;
  // SDL counts the starts of a subsystem, so the quit below leaves video running for a window that
  // started it before.
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return visible;
  for (int i = 0; i < SDL_GetNumVideoDisplays(); ++i) {
    SDL_Rect bounds;
    if (SDL_GetDisplayUsableBounds(i, &bounds) == 0) visible.push_back({bounds.x, bounds.y, bounds.w, bounds.h});
  }
  SDL_QuitSubSystem(SDL_INIT_VIDEO);
  return visible;
}

Memory memory() {
  struct sysinfo machine {};
  sysinfo(&machine);
  // The system counts in units of mem_unit bytes. Widened before the product, which may not fit a
  // smaller type.
  return {std::uint64_t(machine.freeram) * machine.mem_unit, std::uint64_t(machine.totalram) * machine.mem_unit,
          ownMemory()};
}

void setNetworkInterfaces(std::optional<std::vector<NetworkInterface>> instead) {
  interfacesInstead = std::move(instead);
}

std::vector<NetworkInterface> networkInterfaces() {
  std::vector<NetworkInterface> interfaces;
  readNetworkInterfaces(interfaces);
  return interfaces;
}

void readNetworkInterfaces(std::vector<NetworkInterface>& interfaces) {
  if (interfacesInstead) return void(interfaces = *interfacesInstead);
  // Emptied before the system is asked, so a failure leaves no interfaces rather than old ones.
  interfaces.clear();
  ifaddrs* addresses = nullptr;
  if (getifaddrs(&addresses) != 0) return;
  for (const ifaddrs* address = addresses; address; address = address->ifa_next) {
    if (address->ifa_flags & IFF_LOOPBACK) continue;  // reaches nobody else
    const bool active = (address->ifa_flags & (IFF_UP | IFF_RUNNING)) == (IFF_UP | IFF_RUNNING);
    // The system lists an entry for each address, so an interface with both IPv4 and IPv6 comes
    // repeatedly. Its first entry counts.
    const auto known = std::ranges::find(interfaces, address->ifa_name, &NetworkInterface::name);
    if (known == interfaces.end()) interfaces.push_back({address->ifa_name, active});
  }
  freeifaddrs(addresses);
}

}  // namespace platform
