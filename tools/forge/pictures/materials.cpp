#include <map>
#include <variant>

#include "forge/format.h"
#include "forge/lines.h"
#include "forge/pictures/glyph.h"
#include "forge/pictures/picture_sheet.h"
#include "model/equip.h"
#include "platform/display/text_field.h"

namespace {

kv_ColorMatrix tint(std::uint32_t rgb) {
  const auto channel = [&](int shift) { return double(rgb >> shift & 0xFF) / 255; };
  return kv_ColorMatrix::tint(channel(16), channel(8), channel(0), 1);
}

// Reads the lines of materials.txt. The first word of each is one of the functions below.
class Materials {
 public:
  explicit Materials(std::string folder) : m_folder(std::move(folder)) {}

  bool read(const std::string& word, std::istream& words) {
    static const std::map<std::string, bool (Materials::*)(std::istream&)> kinds{
        {"material", &Materials::material}, {"cell", &Materials::cell},   {"deleted", &Materials::deleted},
        {"set", &Materials::set},           {"entry", &Materials::entry}, {"equip", &Materials::equip},
        {"part", &Materials::part},         {"hide", &Materials::hide}};
    const auto kind = kinds.find(word);
    return kind != kinds.end() && (this->*kind->second)(words);
  }

  // The name says the form.
  void write() const {
    const auto bytes = [&](const auto& file) { return m_name.ends_with(".xml") ? file.toXml() : file.toBinary(); };
    if (const auto* material = std::get_if<kv_MaterialFile>(&m_file)) writeOrThrow(path(), bytes(*material));
    if (const auto* set = std::get_if<kv_MaterialSetFile>(&m_file)) writeOrThrow(path(), bytes(*set));
    if (const auto* equip = std::get_if<kv_EquipFile>(&m_file)) writeOrThrow(path(), bytes(*equip));
  }

 private:
  std::string path() const { return m_folder + "/" + m_name; }
  template <class File>
  File& begin(std::istream& words) {
    write();
    words >> m_name;
    return m_file.emplace<File>();
  }
  template <class File, class Use>
  bool in(Use use) {
    File* file = std::get_if<File>(&m_file);
    return file && use(*file);
  }

  bool material(std::istream& words) {
    auto& file = begin<kv_MaterialFile>(words);
    if (!(words >> file.texture >> file.width >> file.height)) return false;
    words >> file.mask;
    return file.width > 0 && file.height > 0;
  }
  bool cell(std::istream& words) {
    double x, y, width, height;
    std::string label;
    if (!(words >> x >> y >> width >> height)) return false;
    words >> label;
    return in<kv_MaterialFile>([&](auto& file) { return file.add(x, y, width, height, label), true; });
  }
  bool deleted(std::istream&) {
    return in<kv_MaterialFile>([](auto& file) { return file.cells.push_back({.isDeletedMark = true}), true; });
  }

  bool set(std::istream& words) { return bool(words >> begin<kv_MaterialSetFile>(words).material); }
  bool entry(std::istream& words) {
    kv_MaterialSetInfo entry;
    if (!(words >> entry.imat >> entry.pivot_u >> entry.pivot_v)) return false;
    return in<kv_MaterialSetFile>([&](auto& file) { return file.entries.push_back(entry), true; });
  }

  bool equip(std::istream& words) { return begin<kv_EquipFile>(words), bool(words); }
  bool part(std::istream& words) {
    kv_EquipFile::Part part;
    if (!(words >> part.slot >> part.materialSet)) return false;
    for (std::string option; words >> option;) {
      std::uint32_t rgb;
      if (option == "tint" && words >> std::hex >> rgb) part.color = tint(rgb);
      else if (option != "swap" || !(words >> part.swap)) return false;
    }
    return in<kv_EquipFile>([&](auto& file) { return file.parts.push_back(part), true; });
  }
  bool hide(std::istream& words) {
    std::string slot;
    return words >> slot && in<kv_EquipFile>([&](auto& file) { return file.hidden.push_back(slot), true; });
  }

  const std::string m_folder;
  std::string m_name;
  std::variant<std::monostate, kv_MaterialFile, kv_MaterialSetFile, kv_EquipFile> m_file;
};

kv_Ref<platform::Bitmap> edged(const std::string& text, int size, std::uint32_t rgb) {
  const auto field = kv_Make<platform::TextField>();
  field->setFormat({.font = "Quicksand Bold", .size = double(size), .color = rgb});
  field->setAutoSize(true);
  field->setText(text);
  // The outline takes the two free pixels around a text. Digits have room of their own at their sides.
  const auto face = field->draw();
  const auto cell = kv_Make<platform::Bitmap>(face->width() - 2, face->height(), true, 0);
  drawOutlined(*cell, *face, -1, 0, {});
  return cell;
}

}  // namespace

// material squares.mat.xml media/parts/squares.png 64 32     a picture, its size and, if it has one, its hit mask
// cell 0 0 32 32 red                                         x, y, width, height and a label; or: deleted
// set swords.set.xml media/parts/squares.mat.xml
// entry 0 0.5 1                                              the cell and its pivot
// equip knight.equip.xml
// part hand media/parts/swords.set.xml tint FFC0A0 swap body
// hide hat
void forgeMaterials(const std::string& source, const std::string& folder) {
  Materials materials(folder);
  forEachLine(source, [&](const std::string& word, std::istream& words) { return materials.read(word, words); });
  materials.write();
}

// numbers.glyphs.txt makes numbers.png and numbers.mat.xml:
// 32 FFFFFF  0 1 2 + Lv                                     size, colour, and a text for each cell
// 32 FFFFFF  @64 A B                                        from cell 64 on
void forgeGlyphs(const std::string& source, const std::string& folder) {
  PictureSheet sheet(512, 0);
  forEachLine(source, [&](const std::string& size, std::istream& words) {
    std::uint32_t rgb;
    if (!(words >> std::hex >> rgb)) return false;
    for (std::string text; words >> text;)
      if (text.starts_with('@')) sheet.skipTo(std::stoi(text.substr(1)));
      else sheet.add(edged(text, std::stoi(size), rgb));
    return true;
  });
  const std::string name = source.substr(source.rfind('/') + 1);
  const std::string path = folder + "/" + name.substr(0, name.find('.'));
  sheet.write(path, keyOf(path));
}
