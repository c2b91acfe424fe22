/*
 * Gathers the bitmaps, nine-part templates, texts and icons that layouts refer to by number, and
 * puts them into a content folder. The constructor first gives the skin's pinned looks their fixed
 * numbers and saves two pictures of its own. Later requests are answered from maps, and what is
 * new gets the next number. Icons are saved as soon as they are made, but cells, templates and
 * texts wait in memory, so write() has to follow the last request or numbers already handed out
 * would be missing from the files.
 */
#include "forge/layouts/supplies.h"

#include <fmt/format.h>

#include <algorithm>
#include <sstream>

#include "base/text/string_helper.h"
#include "files/path_helper.h"
#include "forge/io.h"
#include "forge/pictures/glyph.h"
#include "forge/pictures/picture_sheet.h"
#include "forge/text_body.h"
#include "picture_file.h"
#include "resource/icon_factory.h"

namespace layouts {

namespace {

using platform::Bitmap;

constexpr int FIRST_TEXT = 7700001, FIRST_GLYPH = 1000;
constexpr const char* MATERIAL = "media/ui/material/common_layout";

// Column and row of the pieces, in the order of kv_Slice9SegmentType.
constexpr std::pair<std::size_t, std::size_t> PIECES[] = {{1, 0}, {1, 2}, {0, 1}, {2, 1}, {0, 2},
                                                          {2, 2}, {0, 0}, {2, 0}, {1, 1}};

struct NamedIcon {
  Supplies::Icon icon;
  std::string key;
};

// Splits "ETC_64 56" into a category and an index; without exactly two words the index is -1. The
// side in pixels is the number at the start of the third part of the icon's path.
NamedIcon iconNamed(const std::string& of) {
  const auto words = split(of, ' ');
  const int type = IconType::names().value(words.at(0));
  const int index = words.size() == 2 ? wholeNumber(words[1]) : -1;
  const std::string key = kv_IconFactory::GetIconPath(type, index);
  if (key.empty()) throw std::runtime_error("\"" + of + "\" is no icon: say an IconType and a number, as in ETC_64 56");
  return {{words[0], index, std::stoi(split(key, '/').at(2))}, key};
}

// Soft diamonds on the ground.
kv_Ref<Bitmap> pattern(const Skin& skin) {
  constexpr double SIDE = 128, RADIUS = 15;
  const auto picture = kv_Make<Bitmap>(SIDE, SIDE, true, skin.color("ground"));
  const auto shape = kv_Make<platform::Shape>();
  // Rows lie at 0, 32, 64, 96 and 128, and each second one starts 32 further right. Diamonds on
  // one border are drawn again on the opposite one, so copies laid side by side join without a
  // seam.
  for (double y = 0; y <= SIDE; y += SIDE / 4)
    for (double x = std::fmod(y, SIDE / 2); x <= SIDE; x += SIDE / 2)
      shape->path(Points{{x - RADIUS, y}, {x, y - RADIUS}, {x + RADIUS, y}, {x, y + RADIUS}}, true);
  shape->fill(0x0CFFFFFF);
  picture->draw(*shape);
  return picture;
}

kv_Ref<platform::Bitmap> cooldown(const Skin& skin) {
  constexpr int SIDE = 120;
  const Look& look = skin.look("cooldown");
  const auto shade = look.picture(look.size.value_or(Pair{SIDE, SIDE}));
  const auto picture = kv_Make<platform::Bitmap>(SIDE, SIDE, true, 0);
  // A shade smaller than the square is centred: one 100 wide is moved by (120 - 100) / 2 = 10.
  picture->draw(*shade, {.tx = (SIDE - shade->width()) / 2.0, .ty = (SIDE - shade->height()) / 2.0});
  return picture;
}

}  // namespace

Supplies::Supplies(const Skin& skin, std::string folder) : m_folder(std::move(folder)) {
  for (const auto& [name, look] : skin.looks()) look.origin.at([&, &look = look] { pin(look); });
  save(*pattern(skin), "media/ui/instant/bg_pattern.png");
  save(*cooldown(skin), "media/ui/instant/cooldown.png");
}

void Supplies::pin(const Look& look) {
  if (!look.icon.empty()) {
    const auto [icon, key] = iconNamed(look.icon);
    const auto picture = kv_Make<Bitmap>(icon.side, icon.side, true, 0);
    picture->draw(*look.picture(*look.size));
    save(*picture, key);
  }
  // Zero means that the skin pins no number; such a look gets one when it is first asked for.
  if (look.number == 0) return;
  // A look with a size is pinned as a cell, one without as a template, and each kind has its own
  // range and its own duplicates: 300 is free for a cell but too high for a template.
  const bool isTaken = look.size ? m_cells.contains(look.number) : m_templates.contains(look.number);
  if (look.number < 0 || look.number >= (look.size ? FIRST_CELL : FIRST_TEMPLATE) || isTaken)
    throw std::runtime_error(fmt::format("the number {} is not free: pin cells below {} and templates below {}",
                                         look.number, FIRST_CELL, FIRST_TEMPLATE));
  if (!look.size) return cut(look, look.number);
  m_cells[look.number] = look.picture(*look.size);
  // Lets cell() find the pinned number, though only for this size; another size of the same look
  // becomes a new cell from 2000 on.
  m_cellOf[{&look, *look.size}] = look.number;
}

int Supplies::addCell(kv_Ref<Bitmap> picture) {
  m_cells[m_nextCell] = std::move(picture);
  return m_nextCell++;
}

int Supplies::cell(const Look& look, Pair size) {
  // The key is the look's address, so a look must stay in place while this object is in use.
  // addCell changes only m_cells, which leaves the iterator valid.
  const auto [known, isNew] = m_cellOf.try_emplace({&look, size});
  if (isNew) known->second = addCell(look.picture(size));
  return known->second;
}

int Supplies::slices(const Look& box) {
  if (!m_templateOf.contains(&box)) cut(box, m_nextTemplate++);
  return m_templateOf.at(&box);
}

void Supplies::cut(const Look& box, int number) {
  constexpr Pair MIDDLE{4, 20};  // high enough for a fade
  const Pair first = box.firstCorner(), last = box.lastCorner();
  // The four cutting lines along one axis. Corners 10 wide on the left and 8 on the right give 0,
  // 10, 14 and 22.
  const auto edges = [&](Axis axis) {
    return std::array{0, first[axis], first[axis] + MIDDLE[axis], first[axis] + MIDDLE[axis] + last[axis]};
  };
  const auto xs = edges(X), ys = edges(Y);
  const auto whole = box.picture({xs.back(), ys.back()});
  auto& made = m_templates[number] = {number, box.name, kv_eSliceType::SLICE_9};
  // The order matters, because a segment is known by its place in the list. The first pair, {1,
  // 0}, is the middle of the top edge. Each piece becomes a cell of its own.
  for (const auto& [column, row] : PIECES) {
    const platform::Area area{xs[column], ys[row], xs[column + 1] - xs[column], ys[row + 1] - ys[row]};
    const auto piece = kv_Make<Bitmap>(area.width, area.height, true, 0);
    piece->copyPixels(*whole, area, 0, 0);
    made.Segments.push_back({addCell(piece)});
  }
  m_templateOf[&box] = number;
}

int Supplies::textId(const std::string& text) {
  // The size is read before the insertion, so the first text gets 7700001 and the second 7700002.
  // A known text keeps its number.
  return m_textIds.try_emplace(text, FIRST_TEXT + int(m_textIds.size())).first->second;
}

Supplies::Icon Supplies::icon(const std::string& of) {
  // A first character from 'A' to 'z' means an icon by name, which must already be in the folder;
  // others, such as a digit or a plus, are drawn as a glyph.
  if (of[0] >= 'A' && of[0] <= 'z') {
    const auto [icon, key] = iconNamed(of);
    if (!hasFile(key)) throw std::runtime_error("there is no icon " + of + ": add it to media/icons/icons.txt");
    return icon;
  }
  if (!m_glyphs.contains(of)) {
    const int index = FIRST_GLYPH + int(m_glyphs.size());
    save(*outlinedGlyph(of), kv_IconFactory::GetIconPath(IconType::ETC_64, index));
    m_glyphs[of] = index;
  }
  return {"ETC_64", m_glyphs[of], 64};
}

bool Supplies::hasFile(const std::string& key) const {
  return platform::fileExists(m_folder + "/" + key) ||
         platform::fileExists(m_folder + "/" + qd_PathHelper::ToLower(key));
}

void Supplies::save(const Bitmap& picture, const std::string& key) const {
  writePictureOrThrow(picture, m_folder + "/" + key);
}

void Supplies::write() const {
  writeMaterial();
  writeTemplates();
  std::map<std::uint32_t, std::string> texts;
  for (const auto& [text, id] : m_textIds) texts[std::uint32_t(id)] = text;
  writeTextBody(m_folder, "layouts.xml", texts);
}

void Supplies::writeMaterial() const {
  constexpr int NARROW = 512, WIDE = 2048;
  std::vector<std::pair<int, kv_Ref<Bitmap>>> cells(m_cells.begin(), m_cells.end());
  // Tall pictures go first. Those of one height stay in the order of their numbers, so equal cells
  // give an equal sheet.
  std::ranges::stable_sort(cells, std::greater(), [](const auto& cell) { return cell.second->height(); });
  int area = 0, width = NARROW;
  for (const auto& [number, picture] : cells) {
    // Counts two more pixels each way for a picture, and doubles the width until the widest fits
    // and a square would hold them all. An area of 300000 is more than 512 * 512 = 262144, so the
    // width becomes 1024; it stops at 2048.
    area += (picture->width() + 2) * (picture->height() + 2);
    while (width < WIDE && (picture->width() + 2 > width || area > width * width)) width *= 2;
  }
  PictureSheet sheet(width, 0);
  for (const auto& [number, picture] : cells) sheet.addStretchable(number, *picture);
  sheet.write(m_folder + "/" + MATERIAL, MATERIAL);
}

// A template's number is its place in the file.
void Supplies::writeTemplates() const {
  // Has a place for each number below the next one, and unused ones stay empty entries. After
  // template 300 the next is 301, so there are 301 places.
  std::vector<kv_Slice9PanelInfo> templates(static_cast<std::size_t>(m_nextTemplate));
  for (const auto& [number, made] : m_templates) templates[std::size_t(number)] = made;
  pugi::xml_document file;
  kv_Slice9PanelFactory::write(templates, file.append_child("kv"));
  std::ostringstream text;
  file.save(text, "  ");
  writeOrThrow(m_folder + "/media/ui/template/slice_template02.xml", text.str());
}

}  // namespace layouts
