#pragma once

#include <cstddef>

#include "platform/display/text_field.h"

// The pictures of texts that were shown lately, by everything that makes their look: rows that repeat a word, and a
// screen that opens again, need neither layout nor rasteriser. The least recently used go when there are too many
// bytes.
namespace kv_TextPictures {

inline constexpr std::size_t MOST_BYTES = 8 << 20;

struct Entry {
  platform::TextPicture picture;  // shared: leave its pixels alone
  bool fits = true;               // all of the text shows
};

Entry of(const platform::TextField& field, const platform::TextPicture::Options& options);
bool fits(const platform::TextField& field);
bool isKnownToFit(const platform::TextField& field, const platform::TextPicture::Options& options);  // without a layout

std::size_t bytes();
void clear();

}  // namespace kv_TextPictures
