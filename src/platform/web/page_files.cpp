/*
 * Fetches what a page refers to when it is first asked for. The first request for an address makes
 * an empty map entry, returns a reference to it and starts a fetch; the answer later fills that
 * same entry. Both kinds go through fetch(), which follows redirects one hop at a time. Pictures
 * then pass through decode(), which spends the page's pixel budget and works in the background.
 */
#include "platform/web/page_files.h"

#include "platform/connections/http_hop.h"
#include "platform/pictures/cairo_order.h"
#include "platform/web/address.h"
#include "platform/workers.h"

namespace platform::web {

namespace {

constexpr std::size_t MOST_STYLES = 16, MOST_PICTURES = 128;
constexpr std::size_t LARGEST_FILE = 4 << 20;

}  // namespace

const std::string& PageFiles::style(const std::string& address) {
  static const std::string none;
  // At the limit, addresses that are already known are still answered; a 17th new one gets the
  // shared empty text and is not fetched.
  if (m_styles.size() >= MOST_STYLES && !m_styles.contains(address)) return none;
  const auto [entry, isNew] = m_styles.try_emplace(address);
  std::string& style = entry->second;
  if (!isNew) return style;
  ++m_awaitedStyles;
  // The callback writes through a reference into the map. That works because std::map leaves its
  // entries in place when others are added, and none is erased here.
  fetch(address, {this, [this, &style](std::string& file) {
                    style = std::move(file);
                    if (--m_awaitedStyles == 0) onStyles();
                  }});
  return style;
}

const Pixels& PageFiles::picture(const std::string& address) {
  static const Pixels none;
  if (m_pictures.size() >= MOST_PICTURES && !m_pictures.contains(address)) return none;
  const auto [entry, isNew] = m_pictures.try_emplace(address);
  Pixels& picture = entry->second;
  if (isNew) fetch(address, {this, [this, &picture](std::string& file) { decode(std::move(file), picture); }});
  return picture;
}

void PageFiles::fetch(const std::string& address, kv_Call<std::string&> done, int redirects) {
  // An address that may not be fetched is empty, and fails as any request does.
  httpHop(fetchable(address), LARGEST_FILE, {this, [=, this](HttpAnswer& answer, const std::string& to) {
                                               if (to.empty()) return done(answer.body);
                                               // Past the limit it asks for an empty address
                                               // instead of stopping, so that done is still called
                                               // and the count of awaited styles comes down.
                                               fetch(redirects < MOST_REDIRECTS ? to : "", done, redirects + 1);
                                             }});
}

void PageFiles::decode(std::string file, Pixels& picture) {
  const auto bytes = [](const std::string& text) {
    return std::span(reinterpret_cast<const std::uint8_t*>(text.data()), text.size());
  };
  const Area size = imageSize(bytes(file)).value_or(Area{});
  const std::int64_t pixels = std::int64_t(size.width) * size.height;
  // Checked before decoding, so that a small file cannot unfold into a huge picture. The product
  // is 64 bits wide: 100000 by 100000 would overflow an int. Pixels are spent even if the decoding
  // then fails.
  if (pixels == 0 || pixels > std::min(MOST_PIXELS_FROM_WEB, m_pixelsLeft)) return;
  m_pixelsLeft -= pixels;
  // The job owns the file and touches no member, since it runs beside this object.
  const auto work = [file = std::move(file), bytes] {
    Pixels decoded = decodeImage(bytes(file)).value_or(Pixels{});
    exchangeRedAndBlue(decoded);
    return decoded;
  };
  inBackground<Pixels>(work, {this, [this, &picture](Pixels& decoded) {
                                picture = std::move(decoded);
                                onPicture();
                              }});
}

}  // namespace platform::web
