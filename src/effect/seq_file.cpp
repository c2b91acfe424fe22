/*
 * Reads and writes the layers and keys of an effect file in a binary and an XML form. Tables of
 * Field pair attribute names with members, and the overloads of read() and write() walk them, so
 * that one table serves both forms. The file handles its own size and passes the data on to its
 * layers, which handle their keys. Both layer readers finish with accept(), which resolves easing
 * names and checks the values; one bad layer fails the file.
 */
#include "effect/seq_file.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <limits>
#include <pugixml.hpp>

#include "base/maths/numbers.h"

namespace {

using Layer = kv_SeqEff_Layer;
using Pose = kv_SeqEffPose;

// A layer takes at least 2 bytes for its type, 12 for TIMES and 4 for the key count. A key takes 4
// for its time, 48 for POSE and 2 for an empty easing text. in.count() gets these sizes with the
// count that the data claims, before a vector is resized. They have to follow a change to those
// tables.
constexpr std::size_t SMALLEST_LAYER = 18, SMALLEST_KEY = 54;
constexpr int MOST_CELLS = 0xFFFF;

// The numbers of a record by their attributes, in the order of the binary form.
template <class Record, class Number>
struct Field {
  // Names are the XML attributes and table order is the binary layout, so renaming or reordering
  // entries changes how existing files are read.
  const char* name;
  Number Record::*member;
};
constexpr Field<Layer, int> TIMES[] = {
    {"begin", &Layer::beginMs}, {"end", &Layer::endMs}, {"variants", &Layer::variants}};
// These and PIVOT are stored for PICTURE layers; an OWNER layer goes from TIMES straight to its
// keys.
constexpr Field<Layer, int> PICTURE_CELLS[] = {{"width", &Layer::width},
                                               {"height", &Layer::height},
                                               {"cell", &Layer::firstCell},
                                               {"cells", &Layer::cells},
                                               {"cellMs", &Layer::cellMs}};
constexpr Field<Layer, float> PIVOT[] = {{"pivotX", &Layer::pivotX}, {"pivotY", &Layer::pivotY}};
// Kept apart from POSE because the easing text lies between the two in the binary form.
constexpr Field<kv_SeqEffKey, int> KEY_TIME[] = {{"ms", &kv_SeqEffKey::ms}};
constexpr Field<Pose, float> POSE[] = {{"x", &Pose::x},
                                       {"y", &Pose::y},
                                       {"scaleX", &Pose::scaleX},
                                       {"scaleY", &Pose::scaleY},
                                       {"degrees", &Pose::degrees},
                                       {"red", &Pose::red},
                                       {"green", &Pose::green},
                                       {"blue", &Pose::blue},
                                       {"alpha", &Pose::alpha},
                                       {"addRed", &Pose::addRed},
                                       {"addGreen", &Pose::addGreen},
                                       {"addBlue", &Pose::addBlue}};

// An infinite or NaN float marks the reader as failed. The loop still goes on, and
// DeserializeBinarys() notices through in.ok().
template <class Record, class Number, std::size_t Count>
void read(kv_ByteReader& in, Record& record, const Field<Record, Number> (&fields)[Count]) {
  for (const auto& field : fields) {
    if constexpr (std::is_integral_v<Number>) record.*field.member = in.i32();
    else if (!std::isfinite(record.*field.member = in.f32())) in.fail();
  }
}

template <class Record, class Number, std::size_t Count>
void write(kv_ByteWriter& out, const Record& record, const Field<Record, Number> (&fields)[Count]) {
  for (const auto& field : fields) {
    if constexpr (std::is_integral_v<Number>) out.i32(record.*field.member);
    else out.f32(record.*field.member);
  }
}

// An attribute that is missing leaves its default, and a default is not written.
template <class Record, class Number, std::size_t Count>
bool read(pugi::xml_node element, Record& record, const Field<Record, Number> (&fields)[Count]) {
  for (const auto& field : fields) {
    const pugi::xml_attribute attribute = element.attribute(field.name);
    if (!attribute) continue;
    const double value = kv_TextNumber(attribute.value());
    // The negated comparison makes NaN fail too. The range is tested before the conversion, which
    // is undefined for an int that cannot hold the value: 3000000000 is refused, while 12.7
    // becomes 12.
    if (!(std::abs(value) <= double(std::numeric_limits<Number>::max()))) return false;
    record.*field.member = Number(value);
  }
  return true;
}

template <class Record, class Number, std::size_t Count>
void write(pugi::xml_node element, const Record& record, const Field<Record, Number> (&fields)[Count]) {
  // A freshly made record supplies the defaults to compare with. Changing a default in the struct
  // therefore changes the meaning of XML files that leave the attribute out.
  const Record defaults;
  for (const auto& field : fields)
    if (record.*field.member != defaults.*field.member)
      element.append_attribute(field.name) = fmt::to_string(record.*field.member).c_str();
}

}  // namespace

// --- A layer ---

bool kv_SeqEff_Layer::accept() {
  // Neither form stores ease itself, just the easing name, so it has to be looked up after each
  // reading.
  for (kv_SeqEffKey& key : keys) key.ease = kv_Transitions::getTransitionOrLinear(key.easing);
  // Equal times are in order: 0, 100, 100 passes and 0, 200, 100 does not. Once the order holds,
  // testing the first key is enough to rule out negative times.
  const bool isInOrder = beginMs >= 0 && endMs >= beginMs && (keys.empty() || keys.front().ms >= 0) &&
                         std::ranges::is_sorted(keys, {}, &kv_SeqEffKey::ms);
  // This applies to OWNER layers too. Their cell fields are not read and keep their defaults, so
  // those defaults have to pass.
  const bool hasCells = firstCell >= 0 && firstCell <= MOST_CELLS && cells >= 1 && cells <= MOST_CELLS && cellMs >= 0;
  const bool isKnown = (type == PICTURE || type == OWNER) && blend >= kv_BlendMode::Normal && blend < kv_BlendMode::MAX;
  return isInOrder && hasCells && isKnown;
}

// The caller must have set type, which decides whether the picture fields follow. The steps have
// to mirror SerializeBinarys() one by one.
bool kv_SeqEff_Layer::DeserializeBinarys(kv_ByteReader& in) {
  read(in, *this, TIMES);
  if (type == PICTURE) {
    materialPath = in.text();
    read(in, *this, PICTURE_CELLS);
    read(in, *this, PIVOT);
    blend = in.u8();
  }
  keys.resize(in.count(in.u32(), SMALLEST_KEY));
  for (kv_SeqEffKey& key : keys) {
    read(in, key, KEY_TIME);
    key.easing = in.text();
    read(in, key.pose, POSE);
  }
  return in.ok() && accept();
}

// Leaves the type to writeBinary(), which puts it in front of the layer.
void kv_SeqEff_Layer::SerializeBinarys(kv_ByteWriter& out) const {
  write(out, *this, TIMES);
  if (type == PICTURE) {
    out.text(materialPath);
    write(out, *this, PICTURE_CELLS);
    write(out, *this, PIVOT);
    out.u8(std::uint8_t(blend));
  }
  out.u32(std::uint32_t(keys.size()));
  for (const kv_SeqEffKey& key : keys) {
    write(out, key, KEY_TIME);
    out.text(key.easing);
    write(out, key.pose, POSE);
  }
}

bool kv_SeqEff_Layer::DeserializeXMLs(const pugi::xml_node& element) {
  const std::string_view name = element.name();
  // An unknown element gets type 0, which accept() refuses.
  type = name == "picture" ? PICTURE : name == "owner" ? OWNER : 0;
  if (!read(element, *this, TIMES)) return false;
  if (type == PICTURE) {
    materialPath = element.attribute("material").value();
    blend = int(kv_BlendMode::toUint(element.attribute("blend").as_string("Normal")));
    if (!read(element, *this, PICTURE_CELLS) || !read(element, *this, PIVOT)) return false;
  }
  for (const pugi::xml_node child : element.children("key")) {
    kv_SeqEffKey& key = keys.emplace_back();
    if (const auto easing = child.attribute("ease")) key.easing = easing.value();
    if (!read(child, key, KEY_TIME) || !read(child, key.pose, POSE)) return false;
  }
  return accept();
}

void kv_SeqEff_Layer::SerializeXMLs(pugi::xml_node layers) const {
  pugi::xml_node element = layers.append_child(type == OWNER ? "owner" : "picture");
  write(element, *this, TIMES);
  if (type == PICTURE) {
    if (!materialPath.empty()) element.append_attribute("material") = materialPath.c_str();
    write(element, *this, PICTURE_CELLS);
    write(element, *this, PIVOT);
    element.append_attribute("blend") = std::string(kv_BlendMode::toString(blend)).c_str();
  }
  for (const kv_SeqEffKey& key : keys) {
    pugi::xml_node child = element.append_child("key");
    write(child, key, KEY_TIME);
    // A linear easing is left out, and the reader then keeps the key's default easing.
    if (key.easing != kv_Transitions::LINEAR) child.append_attribute("ease") = key.easing.c_str();
    write(child, key.pose, POSE);
  }
}

// --- The file ---

bool kv_SeqEffFile::readBinary(kv_ByteReader& in, std::uint32_t) {
  width = in.i32();
  height = in.i32();
  layers.resize(in.count(in.u32(), SMALLEST_LAYER));
  // The type is read first because DeserializeBinarys() branches on it. all_of() stops at the
  // first layer that fails, so the ones after it stay as resize() made them.
  return std::ranges::all_of(layers, [&](Layer& layer) { return layer.type = in.i16(), layer.DeserializeBinarys(in); });
}

// The label is not part of the binary form; the XML form carries it as the name attribute.
void kv_SeqEffFile::writeBinary(kv_ByteWriter& out) const {
  out.i32(width);
  out.i32(height);
  out.u32(std::uint32_t(layers.size()));
  for (const Layer& layer : layers) {
    out.i16(std::int16_t(layer.type));
    layer.SerializeBinarys(out);
  }
}

bool kv_SeqEffFile::readXml(const pugi::xml_node& body, std::uint32_t) {
  const pugi::xml_node all = body.child("layers");
  if (!all) return false;
  label = all.attribute("name").value();
  // A vbox of "800,600" gives a width of 800 and a height of 600. Without the attribute both keep
  // their values.
  if (const std::string_view box = all.attribute("vbox").value(); !box.empty()) {
    std::array<double, 2> size;
    kv_TextNumbers(box, size);
    width = kv_ToInt(size[0]), height = kv_ToInt(size[1]);
  }
  // Nodes that are not elements, such as text, are skipped. A layer is appended before it is read,
  // so after a failure the last one may be half filled.
  for (const pugi::xml_node element : all.children())
    if (element.type() == pugi::node_element && !layers.emplace_back().DeserializeXMLs(element)) return false;
  return true;
}

void kv_SeqEffFile::writeXml(pugi::xml_node body) const {
  pugi::xml_node all = body.append_child("layers");
  all.append_attribute("name") = label.c_str();
  // Width comes first and a comma separates the two, as readXml() expects.
  all.append_attribute("vbox") = fmt::format("{},{}", width, height).c_str();
  for (const Layer& layer : layers) layer.SerializeXMLs(all);
}
