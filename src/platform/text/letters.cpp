/*
 * Wraps GLib's functions for letters and character sets, copying results into strings that own
 * their bytes.
 */
#include "platform/text/letters.h"

#include <glib.h>

char32_t platform::toLower(char32_t letter) { return g_unichar_tolower(letter); }

std::optional<std::string> platform::toCharSet(std::string_view text, const std::string& charSet) {
  gsize size = 0;
  char* const converted =
      g_convert_with_fallback(text.data(), gssize(text.size()), charSet.c_str(), "UTF-8", "?", nullptr, &size, nullptr);
  // Also null when the text is not valid UTF-8.
  if (!converted) return std::nullopt;
  // With its size, since some sets, such as UTF-16, have zero bytes within a text.
  std::string result(converted, size);
  g_free(converted);
  return result;
}
