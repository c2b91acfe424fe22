/*
 * Renders fields into pictures and shares them among labels that would look the same. A key made
 * of the field's content, layout settings and options finds a picture; the least recently used go
 * once the total passes MOST_BYTES. Labels hold references of their own, so a picture that is
 * dropped here lives on while it is shown. findLetters() builds short numbers from pictures of
 * single characters, which come from the same store.
 */
#include "ui/text/text_pictures.h"

#include <cmath>
#include <list>
#include <unordered_map>

#include "base/bytes.h"
#include "base/text/text_field_helper.h"
#include "platform/text/text_layout.h"
#include "resource/atlas_factory.h"

kv_TextPicture::kv_TextPicture(const platform::TextField& field, const platform::TextPicture::Options& options)
    : picture(field.picture(options)), width(field.textWidth()), fits(kv_TextPictures::fits(field)) {}

kv_TextPicture::~kv_TextPicture() {
  // The atlas factory may be gone before the last picture is.
  if (m_handle && kv_AtlasFactory::INST) kv_AtlasFactory::INST->TextAtlas().Free(m_handle);
}

void kv_TextPicture::Render(kv_IRenderer& renderer, int x) {
  if (!picture.bitmap || !kv_AtlasFactory::INST) return;
  kv_TextAtlasBuffer& atlas = kv_AtlasFactory::INST->TextAtlas();
  // Uploaded at the first drawing, and again whenever the atlas no longer has it; the bitmap is
  // kept for that.
  if (!atlas.Has(m_handle)) m_handle = atlas.Alloc(picture.bitmap, nullptr);
  atlas.Render(renderer, m_handle, x + picture.x, picture.y);
}

namespace kv_TextPictures {

namespace {

struct Kept {
  std::string key;
  kv_Ref<kv_TextPicture> text;
  std::size_t bytes() const {
    const auto& bitmap = text->picture.bitmap;
    return sizeof(Kept) + key.size() + (bitmap ? bitmap->pixels().bytes.size() : 0);
  }
};

struct State {
  std::list<Kept> kept;  // the most recently used first
  // The keys are views into the strings of the list's entries. List nodes do not move, so views
  // and iterators hold until their entry is removed.
  std::unordered_map<std::string_view, std::list<Kept>::iterator> byKey;
  std::size_t bytes = 0;
  kv_ByteWriter key = kv_ByteWriter();  // the last one that was asked for: looking up allocates nothing
  kv_Ref<platform::TextField> letter = kv_Make<platform::TextField>();
};
// Never deleted, so no picture is destroyed from here while the program's static objects go.
State& state = *new State;

template <class... Numbers>
void write(kv_ByteWriter& key, Numbers... numbers) {
  (key.f64(double(numbers)), ...);
}

void write(kv_ByteWriter& key, const platform::TextFormat& format) {
  // Names every member, so a member added to the format stops the build here until the key is
  // adapted.
  const auto& [font, size, color, bold, italic, underline, align, left, right, indent, leading, spacing] = format;
  key.text(font);
  write(key, size, color, bold, italic, underline, align, left, right, indent, leading, spacing);
}

// The result is the shared buffer, valid until the next call; of() copies it into its entry. The
// numbers of glows and runs are written before them, so keys with different lists cannot run
// together.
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
  // A field that is scrolled down counts as fitting, whatever lies outside the box.
  return field.scrollV() > 1 || qd_TextFieldHelper::GetVisibleLine(field) == field.numLines();
}

bool isKnownToFit(const platform::TextField& field, const platform::TextPicture::Options& options) {
  // fits() is true for any scrolled field, so its answer would prove nothing here.
  if (field.displayAsPassword() || field.scrollV() > 1) return false;
  const auto found = state.byKey.find(keyOf(field, options));
  return found != state.byKey.end() && found->second->text->fits;
}

kv_Ref<kv_TextPicture> of(const platform::TextField& field, const platform::TextPicture::Options& options) {
  if (field.displayAsPassword()) return kv_Make<kv_TextPicture>(field, options);  // its key would keep the password
  const std::string& key = keyOf(field, options);
  if (const auto found = state.byKey.find(key); found != state.byKey.end()) {
    // Moves the entry to the front without copying it, and its iterator in the map stays valid.
    state.kept.splice(state.kept.begin(), state.kept, found->second);
    return found->second->text;
  }
  const auto made = kv_Make<kv_TextPicture>(field, options);
  const Kept& kept = state.kept.emplace_front(Kept{key, made});
  state.byKey.emplace(kept.key, state.kept.begin());
  // The map's entry goes before the list's, whose string it views. A picture larger than the whole
  // limit removes even itself, but is still returned.
  for (state.bytes += kept.bytes(); state.bytes > MOST_BYTES; state.kept.pop_back()) {
    state.bytes -= state.kept.back().bytes();
    state.byKey.erase(state.kept.back().key);
  }
  return made;
}

void findLetters(const platform::TextField& field, const platform::TextPicture::Options& options,
                 std::vector<Letter>& letters) {
  constexpr std::size_t MOST = 16;
  constexpr double GUTTER = platform::TextField::GUTTER;
  const std::string& text = field.text();
  // Meant for counters such as "0:59", whose few characters recur in any order.
  if (text.size() > MOST || text.find_first_not_of("0123456789:,./%()+- ") != text.npos || !field.runs().empty())
    return;
  if (field.displayAsPassword() || field.scrollH() > 0 || field.autoSize() != platform::TextField::AutoSize::None)
    return;
  if (!options.glows.empty() || options.gradient) return;

  const platform::TextFormat& format = field.format();
  platform::TextFormat simple{
      .font = format.font, .size = format.size, .color = format.color, .bold = format.bold, .italic = format.italic};
  platform::TextField& alone = *state.letter;
  // Set without alignment and leading, so that labels which differ in these share their letters.
  // Both are then added for the comparison: any other setting, such as an underline, leaves the
  // text to be rendered whole.
  alone.setFormat(simple);
  simple.align = format.align, simple.leading = format.leading;
  if (simple != format) return;

  const platform::Box frame = field.frame();
  alone.setSize(frame.width, frame.height);
  alone.setVerticalAlign(field.verticalAlign());
  platform::TextLayout::Line line{.align = format.align};
  bool fits = true;
  for (const char letter : text) {
    alone.setText({letter});
    const auto picture = of(alone, options);
    // A character without a bitmap adds nothing to draw, but its width still moves the next ones.
    if (picture->picture.bitmap) letters.push_back({picture, int(line.width)});
    line.width += picture->width;
    fits &= picture->fits;
  }
  const double room = frame.width - 2 * GUTTER, left = GUTTER + line.left(room);
  // With no letters, the caller renders the text as one picture.
  if (!fits || line.width > room) return letters.clear();
  for (Letter& letter : letters)
    letter.x = int(std::round((left + letter.x) * options.scale) - std::round(GUTTER * options.scale));
}

std::size_t bytes() { return state.bytes; }
void clear() { state = {}; }

}  // namespace kv_TextPictures
