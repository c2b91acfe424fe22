#pragma once

#include <map>
#include <string>

#include "objects/call.h"
#include "platform/pictures/bitmap.h"

namespace platform::web {

// The styles and pictures of one page. Asking for one fetches it, once; it is empty until it has come, and for ever if
// it fails or the page wants too much.
class PageFiles final : public kv_IBase {
 public:
  kv_Call<> onStyles;   // all that were asked for have been answered
  kv_Call<> onPicture;  // one has come

  const std::string& style(const std::string& address);
  const Pixels& picture(const std::string& address);  // in Cairo's order of colours

 private:
  void fetch(const std::string& address, kv_Call<std::string&> done, int redirects = 0);
  void decode(std::string file, Pixels& picture);

  std::map<std::string, std::string> m_styles;
  std::map<std::string, Pixels> m_pictures;
  int m_awaitedStyles = 0;
  std::int64_t m_pixelsLeft = 1 << 25;  // for its pictures
};

}  // namespace platform::web
