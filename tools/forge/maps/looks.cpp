/*
 * Reads the file of looks into values that a painter can use as they are. The order is fixed: the
 * palette comes first, because marks and looks name its colours, then the marks are drawn, then
 * the looks pick them by name. The reader is needed only while the constructor runs; afterwards
 * looks share the finished mark pictures and are found by name.
 */
#include "forge/maps/looks.h"

#include "forge/pictures/sketch.h"
#include "forge/source_file.h"

namespace {

class LookReader {
 public:
  explicit LookReader(const SourceFile& file) : m_file(file) {
    const pugi::xml_node palette = file.root().child("palette");
    file.at(palette, [&] { Sketch::readPalette(palette, m_palette); });
    // Drawn at 0.5, the scale of the ground, so a mark 40 wide on the map becomes 20 pixels. A
    // later mark of the same name replaces an earlier one.
    for (const pugi::xml_node mark : file.root().children("mark"))
      m_marks[mark.attribute("name").value()] =
          file.at(mark, [&] { return Sketch(mark, m_palette).picture(1 / Look::PIXEL); });
  }

  Look read(pugi::xml_node element) const {
    allowAttributes(element, "name color mottle grain share wobble blocks rim hedge");
    // Without mottle both colours are equal, by which the painter knows a plain look. Grain is at
    // least 16 on the map and is kept in pixels: the usual 260 becomes 130, and 10 becomes 8.
    Look look{.colors = {.color = color(element, "color"),
                         .second = color(element, element.attribute("mottle") ? "mottle" : "color"),
                         .grain = std::max(element.attribute("grain").as_double(260), 16.0) / Look::PIXEL,
                         .share = element.attribute("share").as_double(0.5)},
              .wobble = element.attribute("wobble").as_double(6),
              .blocks = element.attribute("blocks").as_bool(),
              .rim = wordsOf(element, "rim"),
              .hedge = wordsOf(element, "hedge")};
    for (const pugi::xml_node detail : element.children()) m_file.at(detail, [&] { add(detail, look); });
    return look;
  }

 private:
  std::uint32_t color(pugi::xml_node element, const char* name) const {
    return Sketch::color(element.attribute(name).value(), m_palette);
  }

  void add(pugi::xml_node detail, Look& look) const {
    const std::string kind = detail.name();
    if (kind == "edge") {
      allowAttributes(detail, "width lift color");
      look.edges.push_back(
          {numbersOf<1>(detail, "width")[0], detail.attribute("lift").as_double(), color(detail, "color")});
    } else if (kind == "boards") {
      allowAttributes(detail, "every color");
      // There is one kind of boards for a look, so a second element replaces the first, while
      // edges, marks and paving add up in the order of the source.
      look.boardWidth = numbersOf<1>(detail, "every")[0];
      look.boardColor = color(detail, "color");
    } else if (kind == "marks") look.marks.push_back(marksOf(detail));
    else if (kind == "paving") look.paving.push_back(marksOf(detail));
    else throw std::runtime_error("a look has no <" + kind + ">");
  }

  Look::Marks marksOf(pugi::xml_node element) const {
    allowAttributes(element, "of every jitter share");
    const auto [across, down] = numbersOf<2>(element, "every");
    Look::Marks marks{
        {}, {across, down}, element.attribute("jitter").as_double(1), element.attribute("share").as_double(1)};
    // A name given twice gets two places in the list from which the painter picks.
    for (const std::string& name : wordsOf(element, "of")) {
      const auto mark = m_marks.find(name);
      if (mark == m_marks.end()) throw std::runtime_error("no such mark: " + name);
      marks.pictures.push_back(mark->second);
    }
    // The painter steps over the whole map by these distances, so a step of 0 would not end. At
    // least one pixel of the ground, 2 on the map, is asked for.
    if (marks.pictures.empty() || std::min(across, down) < Look::PIXEL)
      throw std::runtime_error("<marks> need names, and room between them");
    return marks;
  }

  const SourceFile& m_file;
  Sketch::Palette m_palette;
  std::map<std::string, kv_Ref<platform::Bitmap>> m_marks;
};

}  // namespace

Looks::Looks(const std::string& path) {
  const SourceFile file(path);
  const LookReader reader(file);
  for (const pugi::xml_node look : file.root().children("look"))
    m_looks[look.attribute("name").value()] = file.at(look, [&] { return reader.read(look); });
}

// The reference is to the stored look and holds as long as this object; plans keep such addresses.
const Look& Looks::named(std::string_view name) const {
  const auto found = m_looks.find(name);
  if (found == m_looks.end()) throw std::runtime_error("no such look: " + std::string(name));
  return found->second;
}
