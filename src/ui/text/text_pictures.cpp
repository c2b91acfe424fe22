#include "ui/text/text_pictures.h"

#include <list>
#include <unordered_map>

#include "base/bytes.h"
#include "base/text/text_field_helper.h"

namespace kv_TextPictures {

namespace {

struct Kept {
  std::string key;
  Entry entry;
  std::size_t bytes() const {
    return sizeof(Kept) + key.size() + (entry.picture.bitmap ? entry.picture.bitmap->pixels().bytes.size() : 0);
  }
};

struct State {
  std::list<Kept> kept;  // the most recently used first
  std::unordered_map<std::string_view, std::list<Kept>::iterator> byKey;
  std::size_t bytes = 0;
  kv_ByteWriter key = kv_ByteWriter();  // the last one that was asked for: looking up allocates nothing
};
State& state = *new State;

template <class... Numbers>
void write(kv_ByteWriter& key, Numbers... numbers) {
  (key.f64(double(numbers)), ...);
}

void write(kv_ByteWriter& key, const platform::TextFormat& format) {
  const auto& [font, size, color, bold, italic, underline, align, left, right, indent, leading, spacing] = format;
  key.text(font);
  write(key, size, color, bold, italic, underline, align, left, right, indent, leading, spacing);
}

const std::string& keyOf(const platform::TextField& field, const platform::TextPicture::Options& options) {
  kv_ByteWriter& key = state.key;
  key.bytes.clear();
  const platform::Box frame = field.frame();
  write(key, frame.width, frame.height, field.wordWrap(), field.multiline(), field.autoSize(), field.verticalAlign(),
        field.scrollV(), field.scrollH(), options.scale, options.maxSide, options.glows.size(), bool(options.gradient),
        field.runs().size());
  for (const auto& [color, alpha, blurX, blurY, strength, quality, inner, faintColor] : options.glows)
    write(key, color, alpha, blurX, blurY, strength, quality, inner, faintColor.value_or(~0u));
  if (options.gradient) write(key, options.gradient->from, options.gradient->to, options.gradient->angle);
  write(key, field.format());
  for (const platform::TextRun& run : field.runs()) write(key, run.begin, run.end), write(key, run.format);
  return key.bytes += field.text();
}

}  // namespace

// The free pixels around the text may be missing above and below a single line.
bool fits(const platform::TextField& field) {
  if (field.text().empty()) return true;
  if (field.maxScrollH() > 0) return false;
  if (field.numLines() == 1) return field.textHeight() <= field.height();
  return field.scrollV() > 1 || qd_TextFieldHelper::GetVisibleLine(field) == field.numLines();
}

bool isKnownToFit(const platform::TextField& field, const platform::TextPicture::Options& options) {
  if (field.displayAsPassword() || field.scrollV() > 1) return false;
  const auto found = state.byKey.find(keyOf(field, options));
  return found != state.byKey.end() && found->second->entry.fits;
}

Entry of(const platform::TextField& field, const platform::TextPicture::Options& options) {
  if (field.text().empty()) return {};
  if (field.displayAsPassword()) return {field.picture(options), fits(field)};  // its key would keep the password
  const std::string& key = keyOf(field, options);
  if (const auto found = state.byKey.find(key); found != state.byKey.end()) {
    state.kept.splice(state.kept.begin(), state.kept, found->second);
    return found->second->entry;
  }
  const Entry made{field.picture(options), fits(field)};
  const Kept& kept = state.kept.emplace_front(Kept{key, made});
  state.byKey.emplace(kept.key, state.kept.begin());
  for (state.bytes += kept.bytes(); state.bytes > MOST_BYTES; state.kept.pop_back()) {
    state.bytes -= state.kept.back().bytes();
    state.byKey.erase(state.kept.back().key);
  }
  return made;
}

std::size_t bytes() { return state.bytes; }
void clear() { state = {}; }

}  // namespace kv_TextPictures
