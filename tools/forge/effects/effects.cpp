/*
 * Turns the effect sources of a folder into picture sheets, effect files in binary and XML, one
 * effect table and one hit table. Effects::write goes over the sources once per kind of element,
 * and each pass fills what a later one needs: palettes colour the pictures, pictures go into
 * m_stock for the layers, m_named lets an effect be like one further down or in another source,
 * and m_keys tells the hits which keys have a row. layersOf and likedBy call each other to follow
 * a chain of likes, and within adds the effect's name to an error.
 */
#include <algorithm>
#include <deque>
#include <set>

#include "base/maths/numbers.h"
#include "data/enums/character_types.h"
#include "effect/seq_file.h"
#include "files/path_helper.h"
#include "forge/effects/effect_layers.h"
#include "forge/format.h"
#include "forge/io.h"
#include "forge/pictures/glyph.h"
#include "forge/pictures/picture_sheet.h"
#include "forge/source_file.h"

// Each NAME.effects.xml of the folder makes media/effect/NAME.png with its material, and its effects in both forms.
// Together they make the common effect table and the elemental hit table. Colours, pictures and effects are known to
// all sources, in any order.
//   <palette gold="#FFD35C"/>
//   <picture name="star" glyph="✨" size="32"/>  <picture name="glow" soft="48"/>  <picture name="dot">…</picture>
//   <effect name="hit" key="100" ms="350">…</effect>
//   <effect key="101" like="hit" tint="ember" size="1.6" speed="0.8" x="0" y="-40"/>
//   <hits element="Fire" normal="100" critical="101"/>
// A picture is a glyph, a soft white disc of that radius, or what sketch.h draws; white takes a tint best. What an
// effect holds is told in effect_layers.h; one that is like another may add to it. Its tint replaces those of the
// other's tinted layers. With a key it has a row, on the real clock if realTime="true"; file="media/….eff.xml" is for
// an effect that code names by its path.

namespace {

constexpr int SHEET_WIDTH = 1024, GAP = 4;
constexpr std::string_view SOURCE_END = ".effects.xml";

// Alpha follows the smooth step in * in * (3 - 2 * in), where in is 1 at the centre and 0 from the
// inscribed circle outwards, so the corners stay clear. Pixels are measured at their centres: with
// side 4, pixel (1, 1) lies hypot(-1, -1) / 4 = 0.354 out, in is 0.646 and alpha 181. Clear pixels
// are white as well, so that filtering does not darken the rim.
kv_Ref<platform::Bitmap> softDisc(double radius) {
  const int side = 2 * kv_ToInt(std::clamp(radius, 1.0, 256.0) * Sketch::SCALE);
  const auto disc = kv_Make<platform::Bitmap>(side, side, true, 0);
  for (int y = 0; y < side; ++y)
    for (int x = 0; x < side; ++x) {
      const double in = std::max(0.0, 1 - std::hypot(2 * x + 1 - side, 2 * y + 1 - side) / side);
      disc->setPixel(x, y, std::uint32_t(255 * in * in * (3 - 2 * in)) << 24 | 0xFFFFFF);
    }
  return disc;
}

class Effects {
 public:
  Effects(const std::string& sources, std::string target) : m_target(std::move(target)) {
    // The name ends at the first dot, so fire.effects.xml gets the key media/effect/fire. m_named
    // will hold pointers to these sources; none is added later, and a deque would not move them if
    // one were.
    for (const auto& [name, isFolder] : platform::listFolder(sources))
      if (name.ends_with(SOURCE_END)) m_sources.emplace_back(sources + "/" + name, name.substr(0, name.find('.')));
  }

  void write() {
    forEach("palette", [&](Source&, pugi::xml_node palette) { Sketch::readPalette(palette, m_stock.palette); });
    forEach("picture", [&](Source& source, pugi::xml_node picture) { addPicture(source, picture); });
    forEach("effect", [&](Source& source, pugi::xml_node effect) { addName(source, effect); });
    forEach("effect", [&](Source& source, pugi::xml_node effect) { writeEffect(source, effect); });
    forEach("hits", [&](Source&, pugi::xml_node hits) { addHits(hits); });
    // The sheets wait until the picture pass has filled them. A source that defines no picture
    // gets none.
    for (const Source& source : m_sources)
      if (source.file.root().child("picture")) source.sheet.write(m_target + "/" + source.key, source.key);
    writeOrThrow(m_target + "/media/script/vcommoneffecttable.xml", kv_XmlFileText(m_table));
    writeOrThrow(m_target + "/data_csv/VelementalHitTable.csv", m_hits);
  }

 private:
  struct Source {
    Source(const std::string& path, const std::string& name) : file(path), key("media/effect/" + name) {}
    SourceFile file;
    std::string key;
    PictureSheet sheet{SHEET_WIDTH, GAP};
  };
  // The source is kept beside the node so that an error in a liked effect is placed in the source
  // where that effect stands.
  struct Named {
    const Source* source;
    pugi::xml_node effect;
  };

  void forEach(const char* kind, auto use) {
    for (Source& source : m_sources)
      for (const pugi::xml_node element : source.file.root().children(kind))
        source.file.at(element, [&] { use(source, element); });
  }

  // Without a name the text of the key serves, so names and keys share one space in m_named. An
  // effect with the key 101 alone is found as 101; one with the name hit and the key 100 is found
  // as hit, not as 100.
  static std::string nameOf(pugi::xml_node effect) {
    return effect.attribute("name").as_string(effect.attribute("key").value());
  }

  // What the work throws is told with the effect's name.
  static auto within(const Source& source, pugi::xml_node effect, pugi::xml_node element, auto work) {
    // An error that already has its place passes unchanged, so the innermost effect keeps its name
    // while a chain of likes unwinds.
    try {
      return work();
    } catch (const SourceFile::Error&) {
      throw;
    } catch (const std::runtime_error& error) {
      throw SourceFile::Error(source.file.placeOf(element), fmt::format("effect {}: {}", nameOf(effect), error.what()));
    }
  }

  void addPicture(Source& source, pugi::xml_node element) {
    allowAttributes(element, "name glyph size soft");
    EffectPicture picture{source.key + ".mat.xml"};
    // Children go before a glyph, and a glyph before a soft disc. A sketch has its own origin as
    // pivot; the other two take half the cell as the sheet measures it, so a bitmap that differs
    // from the side asked for is still centred.
    if (element.first_child()) {
      const Sketch sketch(element, m_stock.palette);
      picture.cell = source.sheet.add(sketch.picture());
      picture.pivot = {double(sketch.originX()), double(sketch.originY())};
    } else {
      const int side = kv_ToInt(numberOr(element, "size", 32) * Sketch::SCALE);
      const auto glyph = element.attribute("glyph");
      picture.cell =
          source.sheet.add(glyph ? outlinedGlyph(glyph.value(), side) : softDisc(numbersOf<1>(element, "soft")[0]));
      picture.pivot = {source.sheet.width(picture.cell) / 2.0, source.sheet.height(picture.cell) / 2.0};
    }
    // The names are shared by all sources, so the same one in two of them is refused, too.
    if (!m_stock.pictures.emplace(element.attribute("name").value(), picture).second)
      throw std::runtime_error("there is a picture of that name already");
  }

  void addName(const Source& source, pugi::xml_node effect) {
    if (nameOf(effect).empty()) throw std::runtime_error("an effect needs a name or a key");
    if (!m_named.emplace(nameOf(effect), Named{&source, effect}).second)
      throw std::runtime_error(fmt::format("effect {}: there is one of that name already", nameOf(effect)));
  }

  std::vector<EffectLayer> layersOf(const Source& source, pugi::xml_node effect, std::size_t depth) const {
    // Liked layers go first, the effect's own after them. Without ms, its own layers get the
    // latest end among the liked ones, taken after likedBy has changed their speed: an end at 400
    // with speed 0.8 gives 500. With neither, ms is 0.
    std::vector<EffectLayer> layers = within(source, effect, effect, [&] { return likedBy(effect, depth); });
    int ms = 0;
    for (const EffectLayer& liked : layers) ms = std::max(ms, liked.layer.endMs);
    ms = effect.attribute("ms").as_int(ms);
    for (const pugi::xml_node element : effect.children()) {
      // ms is fixed within an effect and the count grows with the layers made, so an element that
      // follows two new layers has a seed 2 higher. Nothing here is random: the same source gives
      // the same seeds.
      const auto seed = std::uint32_t(ms) + std::uint32_t(layers.size());
      const auto own = within(source, effect, element, [&] { return effectLayers(element, m_stock, ms, seed); });
      layers.insert(layers.end(), own.begin(), own.end());
    }
    return layers;
  }

  std::vector<EffectLayer> likedBy(pugi::xml_node effect, std::size_t depth) const {
    const std::string_view name = effect.attribute("like").value();
    const auto liked = m_named.find(name);
    // The changing attributes are refused without like, for they work on the liked layers and not
    // on those the effect adds itself.
    allowAttributes(effect,
                    name.empty() ? "name key ms file realTime" : "name key ms file realTime like tint size speed x y");
    if (name.empty()) return {};
    if (liked == m_named.end()) throw std::runtime_error(fmt::format("no such effect: {}", name));
    // writeEffect starts at 0, and among n effects a chain without a loop gets no deeper than n -
    // 1. A loop passes n and ends here instead of recursing without end.
    if (depth > m_named.size()) throw std::runtime_error("it is like itself");
    std::vector<EffectLayer> layers = layersOf(*liked->second.source, liked->second.effect, depth + 1);
    // These layers have already been changed by the effects further down the chain, so speeds and
    // sizes multiply: speed 0.8 on top of 0.5 plays at 0.4. The speed goes to layers of every
    // type, the place to pictures alone.
    for (auto& [layer, isTinted] : layers) {
      if (const auto color = effect.attribute("tint"); color && isTinted)
        tint(layer, Sketch::color(color.value(), m_stock.palette));
      retime(layer, numberOr(effect, "speed", 1));
      if (layer.type == kv_SeqEff_Layer::PICTURE) place(layer, effect);
    }
    return layers;
  }

  static void retime(kv_SeqEff_Layer& layer, double speed) {
    // Put this way round, the test refuses NaN as well as 0 and negative numbers. Begin, end and
    // keys are then divided alike, so that they stay in step.
    if (!(speed > 0)) throw std::runtime_error("its speed must be above 0");
    for (int* ms : {&layer.beginMs, &layer.endMs}) *ms = kv_ToInt(*ms / speed);
    for (kv_SeqEffKey& key : layer.keys) key.ms = kv_ToInt(key.ms / speed);
  }

  static void place(kv_SeqEff_Layer& layer, pugi::xml_node effect) {
    const auto size = float(numberOr(effect, "size", 1));
    const auto x = float(numberOr(effect, "x", 0)), y = float(numberOr(effect, "y", 0));
    // Scaled first and then shifted: a key at y 10 with size 1.6 and y -40 lands at -24. An effect
    // that is like this one scales that shift along with the rest.
    for (kv_SeqEffKey& key : layer.keys) {
      key.pose.x = key.pose.x * size + x, key.pose.y = key.pose.y * size + y;
      key.pose.scaleX *= size, key.pose.scaleY *= size;
    }
  }

  void writeEffect(const Source& source, pugi::xml_node effect) {
    kv_SeqEffFile file;
    file.label = nameOf(effect);
    for (EffectLayer& made : layersOf(source, effect, 0)) file.layers.push_back(std::move(made.layer));
    std::ranges::stable_sort(file.layers, {}, &kv_SeqEff_Layer::type);  // the owner's must not change the pictures

    // The row keeps the path as given, in lower case, while both files are named after its binary
    // form: media/a.eff.xml makes media/a.eff and media/a.eff.xml, and the row names the XML.
    // Without file the row names the binary, which is media/effect/hit.eff for hit.
    const std::string named = qd_PathHelper::ToLower(effect.attribute("file") ? effect.attribute("file").value()
                                                                              : "media/effect/" + file.label + ".eff");
    const std::string binary = named.ends_with(".xml") ? named.substr(0, named.size() - 4) : named;
    writeOrThrow(m_target + "/" + binary, file.toBinary());
    writeOrThrow(m_target + "/" + binary + ".xml", file.toXml());
    if (effect.attribute("key")) within(source, effect, effect, [&] { addRow(effect, named); });
  }

  void addRow(pugi::xml_node effect, const std::string& path) {
    const int key = kv_ToInt(numbersOf<1>(effect, "key")[0]);
    // Keys are unique over all sources. The insert also records the key for addHits, which runs
    // after the effects.
    if (key <= 0 || !m_keys.insert(key).second) throw std::runtime_error(fmt::format("the key {} is not free", key));
    pugi::xml_node row = m_rows.append_child("VcommonEffectTableInfo");
    row.append_attribute("Key") = key;
    row.append_attribute("Category") = "None";
    row.append_attribute("UsingRealTimer") = effect.attribute("realTime").as_bool();
    row.append_attribute("Blending") = "Normal";
    row.append_attribute("Resource") = path.c_str();
  }

  // The same for blows from near, from afar and by magic.
  void addHits(pugi::xml_node hits) {
    allowAttributes(hits, "element normal critical");
    const std::string_view element = hits.attribute("element").value();
    const int normal = hits.attribute("normal").as_int(), critical = hits.attribute("critical").as_int();
    if (ElementalType::names().value(element) <= 0)
      throw std::runtime_error(fmt::format("no such element: {}", element));
    // A missing attribute reads as 0, a key that addRow gives to no effect, so it is refused here
    // as well.
    for (const int key : {normal, critical})
      if (!m_keys.contains(key)) throw std::runtime_error(fmt::format("no effect has the key {}", key));
    // The line feeds so far number the rows; the heading has one, so the first row is 1. Fire with
    // 100 and 101 becomes 1,Fire,Melee,NormalHit,100,front,CriticalHit,101,front,None,0,none and
    // then the same for Range and Magic.
    m_hits += fmt::format("{},{}", std::ranges::count(m_hits, '\n'), element);
    for (const char* category : {"Melee", "Range", "Magic"})
      m_hits += fmt::format(",{},NormalHit,{},front,CriticalHit,{},front,None,0,none", category, normal, critical);
    m_hits += "\r\n";
  }

  const std::string m_target;
  std::deque<Source> m_sources;
  EffectStock m_stock;
  std::map<std::string, Named, std::less<>> m_named;
  std::set<int> m_keys;
  pugi::xml_document m_table;
  // Made from m_table during initialisation, so m_table must stay declared before it.
  pugi::xml_node m_rows = m_table.append_child("VcommonEffectTable");
  std::string m_hits = "Index,Key\r\n";
};

}  // namespace

void forgeEffects(const std::string& source, const std::string& folder) { Effects(source, folder).write(); }
