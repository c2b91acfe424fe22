#pragma once

#include <cstddef>
#include <vector>

#include "platform/display/text_field.h"
#include "render/renderable.h"

// What a text looks like in its field. Its texture is made when it is first drawn, and lasts as long.
class kv_TextPicture final : public kv_IBase {
 public:
  kv_TextPicture(const platform::TextField& field, const platform::TextPicture::Options& options);

  void Render(kv_IRenderer& renderer, int x);  // in texels, as the picture

  const platform::TextPicture picture;  // shared: leave its pixels alone
  const double width;                   // of the text in its field
  const bool fits;                      // all of it shows

 private:
  ~kv_TextPicture() override;
  int m_handle = 0;  // in the text atlas
};

// The pictures of texts that were shown lately, by everything that makes their look: rows that repeat a word, and a
// screen that opens again, need neither layout nor rasteriser nor upload. The least recently used go when there are too
// many bytes.
namespace kv_TextPictures {

inline constexpr std::size_t MOST_BYTES = 8 << 20;

kv_Ref<kv_TextPicture> of(const platform::TextField& field, const platform::TextPicture::Options& options);
bool fits(const platform::TextField& field);
bool isKnownToFit(const platform::TextField& field, const platform::TextPicture::Options& options);  // without a layout

struct Letter {
  kv_Ref<kv_TextPicture> picture;
  int x = 0;  // where it is drawn
};
// A clock and a sum that runs show new numbers all the time, but always the same letters. Their pictures side by side
// look like the field's; none where they would not, or where the field is not that simple.
void findLetters(const platform::TextField& field, const platform::TextPicture::Options& options,
                 std::vector<Letter>& letters);

std::size_t bytes();
void clear();

}  // namespace kv_TextPictures
