/*
 * Paints pictures of dressed figures from a list with one picture a line. A "from" line loads the
 * document that the lines after it draw on, so it has to come first. Each picture gets its own
 * Sitter, which is changed word by word through take and then paints itself: bones are sorted by
 * depth, pieceOn picks what a bone shows, and the piece is drawn, tinted and laid over the
 * picture. A Sitter's XML nodes point into the loaded document, which must outlive it.
 */
#include <algorithm>
#include <array>
#include <cmath>
#include <pugixml.hpp>
#include <set>

#include "base/maths/numbers.h"
#include "forge/figures/puppet.h"
#include "forge/format.h"
#include "forge/lines.h"
#include "forge/pictures/sketch.h"
#include "picture_file.h"

namespace {

constexpr double HEAD_FRAME = 76;                                  // units a side
constexpr double ROOM_ABOVE = 8, ROOM_BELOW = 4, ROOM_BESIDE = 8;  // a whole figure, for hats
constexpr double BELOW_BUST = 0.3;                                 // of its height

pugi::xml_node namedOrThrow(pugi::xml_node parent, const char* kind, const std::string& name) {
  const pugi::xml_node found = parent.find_child_by_attribute(kind, "name", name.c_str());
  if (!found) throw std::runtime_error(fmt::format("no such {}: {}", kind, name));
  return found;
}

// Multiplies the first three bytes of each pixel by the matching part of the colour, highest part
// first, and leaves the fourth alone. A part of 0xFF changes nothing; with 0x80 a byte of 200
// becomes 200 * 128 / 255 = 100.
void tint(platform::Bitmap& picture, std::uint32_t rgb) {
  const auto bytes = picture.bytes();
  for (std::size_t i = 0; i < bytes.size(); ++i)
    if (i % 4 < 3) bytes[i] = std::uint8_t(bytes[i] * (rgb >> (16 - 8 * (i % 4)) & 0xFF) / 255);
}

// A figure that stands for its picture, at the start of its idling. It looks to the right, into a page.
class Sitter {
 public:
  Sitter(pugi::xml_node source, const std::string& name)
      : m_source(source),
        m_figure(namedOrThrow(source, "figure", name)),
        m_rig(m_figure.child("rig") ? m_figure.child("rig") : source.child("rig")),
        m_bones(Bone::read(m_rig, "front")),
        m_motion(m_rig.find_child_by_attribute("action", "id", "IDLE_000"), "front") {}

  // "tunic" puts on clothes, "face=face_happy" shows another part on a bone.
  void take(const std::string& word) {
    const auto sign = word.find('=');
    if (sign == word.npos) return putOn(word, {});
    const auto bone = std::ranges::find(m_bones, word.substr(0, sign), &Bone::name);
    if (bone == m_bones.end()) throw std::runtime_error("no such bone: " + word);
    // This shows only while the clothes have no entry for the bone's slot, since pieceOn looks
    // there first.
    bone->show = word.substr(sign + 1);
  }

  kv_Rectangle head() const {
    std::array<double, 2> middle;
    kv_TextNumbers(m_figure.attribute("portrait").as_string("0,0"), middle);
    return {middle[0] - HEAD_FRAME / 2, middle[1] - HEAD_FRAME / 2, HEAD_FRAME, HEAD_FRAME};
  }

  // The origin is at the feet and y grows downwards, so the frame starts at a negative y. A figure
  // of width 40 and height 100 gets {-28, -108, 56, 112}.
  kv_Rectangle whole() const {
    const double width = m_figure.attribute("span").as_int(m_figure.attribute("width").as_int()) + 2 * ROOM_BESIDE;
    const double above = m_figure.attribute("height").as_int() + ROOM_ABOVE;
    return {-width / 2, -above, width, above + ROOM_BELOW};
  }

  // For a figure 100 high the frame shrinks by 30 + 4, from 112 to 78, and so ends 30 units above
  // the feet.
  kv_Rectangle bust() const {
    kv_Rectangle frame = whole();
    frame.height -= BELOW_BUST * m_figure.attribute("height").as_int() + ROOM_BELOW;
    return frame;
  }

  kv_Ref<platform::Bitmap> paint(const kv_Rectangle& frame, int height) const {
    // The width follows from the height: a frame of 56 by 78 units at height 380 becomes 273
    // pixels wide.
    const double zoom = height / frame.height;
    const auto picture = kv_Make<platform::Bitmap>(int(std::round(frame.width * zoom)), height, true, 0);
    std::vector<Bone> fromBehind = m_bones;
    std::ranges::stable_sort(fromBehind, {}, &Bone::depth);
    for (const Bone& bone : fromBehind) {
      const Piece piece = pieceOn(bone);
      // Hidden bones, hidden slots and entries past the last part all end here.
      if (!piece.part.first_child()) continue;
      const auto place = [&](kv_Point point) {
        point = onGround(m_bones, bone, m_motion, 0, point);
        return kv_Point{(frame.right() - point.x) * zoom, (point.y - frame.y) * zoom};
      };
      // Three mapped points give the whole mapping: the steps from the origin to the other two are
      // the columns of the matrix.
      const kv_Point origin = place({0, 0}), x = place({1, 0}), y = place({0, 1});
      // A layer of its own keeps the tints off the pieces already painted.
      const auto layer = kv_Make<platform::Bitmap>(picture->width(), height, true, 0);
      Sketch(piece.part, paletteOf(piece.owner))
          .draw(*layer, {x.x - origin.x, x.y - origin.y, y.x - origin.x, y.y - origin.y, origin.x, origin.y});
      for (const std::uint32_t rgb : piece.tints) tint(*layer, rgb);
      picture->draw(*layer);
    }
    return picture;
  }

 private:
  struct Piece {
    pugi::xml_node part, owner;  // the figure or the clothes, for their palette
    std::vector<std::uint32_t> tints;
  };

  Sketch::Palette paletteOf(pugi::xml_node owner) const {
    Sketch::Palette palette;
    for (const pugi::xml_node each : {m_source, owner}) Sketch::readPalette(each.child("palette"), palette);
    return palette;
  }

  // Used clothes go on before the ones that use them, and the first to fill a slot keeps it.
  // Clothes already put on are passed over, which also ends a circle of uses.
  void putOn(const std::string& name, const std::vector<std::uint32_t>& tints) {
    const pugi::xml_node clothes = namedOrThrow(m_source, "clothes", name);
    if (!m_clothes.insert(name).second) return;
    for (const pugi::xml_node use : clothes.children("use")) {
      auto all = tints;
      if (use.attribute("tint")) all.push_back(Sketch::color(use.attribute("tint").value(), paletteOf({})));
      putOn(use.attribute("name").value(), all);
    }
    for (const pugi::xml_node wear : clothes.children("wear"))
      m_worn.try_emplace(wear.attribute("slot").value(), Piece{wear, clothes, tints});
    // An empty piece, not a missing one: it takes off what was worn, stops the bone's own part
    // from showing and keeps later clothes out of the slot.
    for (const pugi::xml_node hide : clothes.children("hide")) m_worn[hide.attribute("slot").value()] = {};
  }

  Piece pieceOn(const Bone& bone) const {
    if (bone.isHidden) return {};
    if (const auto worn = m_worn.find(bone.slot); worn != m_worn.end()) {
      Piece piece = worn->second;
      piece.part = piece.part.child("part");
      for (int entry = 0; entry < bone.entry; ++entry) piece.part = piece.part.next_sibling("part");
      return piece;
    }
    if (bone.show.empty()) return {};
    // The figure's own part goes before a shared one of the same name; either is drawn with the
    // figure's palette.
    const pugi::xml_node own = m_figure.find_child_by_attribute("part", "name", bone.show.c_str());
    return {own ? own : namedOrThrow(m_source, "part", bone.show), m_figure};
  }

  const pugi::xml_node m_source, m_figure, m_rig;
  std::vector<Bone> m_bones;
  const Motion m_motion;
  std::set<std::string> m_clothes;
  std::map<std::string, Piece> m_worn;  // by slot, each with its <wear> as the part
};

}  // namespace

// from model/people.figures.xml                              where the figures of the next lines are described
// icons/64/fellow/1.png  head 64  man dress_ruffian hair_curls    "head", "bust" or "whole", the height, a figure and
// portrait/maud_smile.png  bust 380  woman dress_mayor face=face_happy    its clothes, and other parts for its bones
void forgePortraits(const std::string& source, const std::string& folder) {
  pugi::xml_document figures;
  forEachLine(source, [&](const std::string& first, std::istream& words) {
    std::string word, figure;
    int height = 0;
    if (!(words >> word)) return false;
    // The path is relative to the list's folder. Without a slash, npos + 1 is 0 and the prefix
    // stays empty.
    if (first == "from") return figures = readXmlOrThrow(source.substr(0, source.rfind('/') + 1) + word), true;
    const bool isHead = word == "head", isBust = word == "bust";
    if ((!isHead && !isBust && word != "whole") || !(words >> height >> figure) || height <= 0) return false;
    Sitter sitter(figures.document_element(), figure);
    const kv_Rectangle frame = isHead ? sitter.head() : isBust ? sitter.bust() : sitter.whole();
    while (words >> word) sitter.take(word);
    writePictureOrThrow(*sitter.paint(frame, height), folder + "/" + first);
    return true;
  });
}
