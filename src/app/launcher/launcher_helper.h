#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "files/installed_files.h"

namespace platform {
class Shape;
}

enum class kv_EResourceFileType { None, Image, Text, Movie, Binary };

namespace qd_LauncherHelper {

// Where the file of a key lies, for use before the pack factory knows what is installed. "install/…" is always in the
// application folder; other keys go by the pack mode, spelt as they come.
std::string ConvKeyToNativePath(const std::string& key);

inline constexpr auto Load_LocalVersion = kv_InstalledFiles::LoadVersion;
inline constexpr auto Save_LocalVersion = kv_InstalledFiles::SaveVersion;
inline constexpr auto Load_FileHistoryInfo = kv_InstalledFiles::LoadHistory;  // none, or damaged: it has an error
inline constexpr auto Save_FileHistoryInfo = kv_InstalledFiles::SaveHistory;

kv_EResourceFileType FindSourceFileType(std::string_view keyPath);  // by all that follows the first point
std::string PrintPercent(double fPercent);                          // 0.1239 is "12.3 %"
void DrawRect(platform::Shape& dest, double dx, double dy, double dw, double dh, std::uint32_t color, double alpha = 1);

}  // namespace qd_LauncherHelper
