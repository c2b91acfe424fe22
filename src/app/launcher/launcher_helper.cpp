/*
 * Stateless helpers for the launcher: they choose the path a key is read from, sort keys by their
 * ending, print a fraction as a percentage and fill a rectangle.
 */
#include "app/launcher/launcher_helper.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/maths/numbers.h"
#include "files/domain.h"
#include "files/pack_factory.h"
#include "files/path_helper.h"
#include "platform/files.h"
#include "platform/pictures/shape.h"

namespace qd_LauncherHelper {

std::string ConvKeyToNativePath(const std::string& key) {
  if (key.starts_with("install/")) return "app:/" + key;
  if (key.starts_with("/install/")) return "app:" + key;
  const std::string file = kv_DOMAIN::CONV(key);
  const std::string patch = qd_PathHelper::IsRemotePath(key) ? key : qd_PathHelper::GetPatchLocalPath(key, "._gz");
  switch (kv_PackFactory::INST().Mode()) {
    case kv_PackFactory::ONLY_ACCESS_FILE:
      return file;
    case kv_PackFactory::ONLY_ACCESS_PATCH:
      return patch;
    // In the two mixed modes just the preferred place is probed. The other path is returned
    // untested, so a caller must still expect that nothing lies there.
    case kv_PackFactory::ACCESS_PATCH_TO_FILE:
      return platform::fileExists(patch) ? patch : file;
    case kv_PackFactory::ACCESS_FILE_TO_PATCH:
      return platform::fileExists(file) ? file : patch;
    default:
      return key;
  }
}

kv_EResourceFileType FindSourceFileType(std::string_view keyPath) {
  // Without a point, npos + 1 wraps to 0 and the whole key is compared. "a.b.png" gives "b.png",
  // which is in no list and so counts as Binary.
  const std::string ending = qd_PathHelper::ToLower(keyPath.substr(keyPath.find('.') + 1));
  const auto isAmong = [&](std::initializer_list<std::string_view> endings) {
    return std::ranges::find(endings, ending) != endings.end();
  };
  if (isAmong({"bmp", "png", "atf", "jpg", "jpeg", "tif"})) return kv_EResourceFileType::Image;
  if (isAmong({"log", "txt", "xml"})) return kv_EResourceFileType::Text;
  if (isAmong({"flv", "f4v", "mpeg", "mp4", "avi"})) return kv_EResourceFileType::Movie;
  return kv_EResourceFileType::Binary;
}

std::string PrintPercent(double fPercent) {
  const int tenths = kv_ToInt(fPercent * 1000);
  return fmt::format("{}.{} %", tenths / 10, std::abs(tenths % 10));
}

void DrawRect(platform::Shape& dest, double dx, double dy, double dw, double dh, std::uint32_t color, double alpha) {
  dest.rectangle(dx, dy, dw, dh);
  // Clamping first keeps the alpha within the top byte, and the mask drops what the colour had
  // there: 0x123456 at alpha 1 becomes 0xFF123456.
  dest.fill(kv_ToUint(kv_Round(std::clamp(alpha, 0.0, 1.0) * 255)) << 24 | (color & 0xFFFFFF));
}

}  // namespace qd_LauncherHelper
