/*
 * Turns a kv_ModelFile into bytes or XML and back. Both forms hold the general properties and
 * times first and then one action after the other, while kv_ActionForms handles the fields that
 * depend on the type of a signal or mover. Time blocks belong to an action but are stored inside a
 * link: the writers give them to the first one, and the readers collect them from whichever link
 * has them. Readers give false for content they cannot take and leave what they have filled in so
 * far; writers throw when the form cannot hold an action. The binary side has no field names, so
 * reader and writer must keep to the same order.
 */
#include "model/model_file.h"

#include <algorithm>
#include <map>
#include <pugixml.hpp>
#include <stdexcept>

#include "base/maths/numbers.h"
#include "base/text/string_helper.h"
#include "files/xml_names.h"
#include "model/action_forms.h"

namespace {

constexpr std::uint32_t WHOLE_COLOR = 0x020400;  // the first version whose XML has all 20 numbers
// The least that one record takes in the binary form, handed over with each count that is read. An
// action has at least its key, the counts of links and signal groups, and the numbers for mover
// and masses: 5 times 4 bytes. A signal has three numbers and a flag before its body, which makes
// 13.
constexpr std::size_t TIME_BYTES = 12, ACTION_BYTES = 20, LINK_BYTES = 10, SIGNAL_BYTES = 13, BLOCK_BYTES = 12;

using Action = kv_ModelFile::Action;
using Link = kv_ModelFile::Link;

// For the writers alone. The message begins with the action's text, so that one can tell which of
// them stopped the writing.
[[noreturn]] void refuse(const Action& action, const char* why) {
  throw std::runtime_error(kv_FsmType::AnimationTypeToString(action.key) + ": " + why);
}

// The edges are made whole before the size is taken, so that the far edges are whole as well.
// Edges 10, 20, 30 and 50 give the corner 10, 20 with a width of 20 and a height of 30.
kv_Rectangle wholeEdges(double left, double top, double right, double bottom) {
  const double x = kv_ToInt(left), y = kv_ToInt(top);
  return {x, y, kv_ToInt(right) - x, kv_ToInt(bottom) - y};
}

// The binary form.

void readLink(kv_ByteReader& in, Action& action) {
  // The braces matter: they make the three reads happen from left to right, which the arguments of
  // a function call would not.
  Link& link = action.links.emplace_back(Link{in.u32(), std::string(in.text()), in.flag()});
  if (in.flag()) {
    // Read into variables first for the same reason: the order in which a call's arguments are
    // evaluated is open.
    const double left = in.f32(), top = in.f32(), right = in.f32(), bottom = in.f32();
    link.clip = wholeEdges(left, top, right, bottom);
  }
  // The count is signed. A negative one ends here too, before the conversion to std::size_t could
  // make it huge.
  const int count = in.i16();
  if (count <= 1) return;  // a single one is not written
  for (auto left = in.count(std::size_t(count), BLOCK_BYTES); left > 0; --left) {
    // The blocks go to the action, so those of several links would follow each other in one list.
    auto& block = action.blocks.emplace_back();
    for (int* value : {&block.m_beginMS, &block.m_endMS, &block.m_nTotalRepeat}) *value = in.i32();
  }
}

// The block count is written even when it is 0, because the reader expects it after every link. It
// is never 1 here, as writeAction() refuses that.
void writeLink(kv_ByteWriter& out, const Link& link, std::span<const kv_AniTimeBlockData> blocks) {
  out.u32(link.dir);
  out.text(link.animation);
  out.flag(link.isInverted);
  out.flag(link.clip.has_value());
  if (link.clip) qd_RectangleHelper::SerializeBinaryLTRB(*link.clip, out);
  out.i16(std::int16_t(blocks.size()));
  for (const auto& block : blocks)
    for (const int value : {block.m_beginMS, block.m_endMS, block.m_nTotalRepeat}) out.i32(value);
}

bool readSignal(kv_ByteReader& in, kv_Signal& signal) {
  signal.dir = in.u32();
  const int type = in.i32();
  signal.OffsetMs = in.i32();
  signal.Trigger = in.flag();
  // Chosen only after the offset and the trigger are read, so that the body comes next. A type
  // that is not accepted ends the reading, since without its form there is no telling where the
  // next signal begins.
  if (!kv_ActionForms::choose(type, signal.body)) return false;
  kv_ActionForms::read(in, signal.body);
  return true;
}

void writeSignals(kv_ByteWriter& out, const std::vector<kv_Signal>& signals) {
  // Signals of one direction stand together, the directions in rising order and each group in the
  // order of the list. Directions 2, 1, 2 become a group of one for 1 and a group of two for 2.
  // The pointers lead into the caller's list, so nothing is copied.
  std::map<std::uint32_t, std::vector<const kv_Signal*>> groups;
  for (const kv_Signal& signal : signals) groups[signal.dir].push_back(&signal);
  out.u32(std::uint32_t(groups.size()));
  for (const auto& [dir, group] : groups) {
    out.u32(std::uint32_t(group.size()));
    for (const kv_Signal* signal : group) {
      // The direction is repeated in each signal although its group shares it: the reader takes it
      // from here and drops the grouping.
      out.u32(dir);
      out.i32(signal->EType());
      out.i32(signal->OffsetMs);
      out.flag(signal->Trigger);
      kv_ActionForms::write(out, signal->body);
    }
  }
}

bool readAction(kv_ByteReader& in, Action& action) {
  action.key = in.u32();
  for (auto links = in.count(in.u32(), LINK_BYTES); links > 0; --links) readLink(in, action);
  // A group has at least its own count, hence the 4 bytes. All groups end up in one list.
  for (auto groups = in.count(in.u32(), 4); groups > 0; --groups)
    for (auto signals = in.count(in.u32(), SIGNAL_BYTES); signals > 0; --signals)
      if (!readSignal(in, action.signals.emplace_back())) return false;
  // Any positive number stands for one mover; the writer puts 1.
  if (in.i32() > 0) {
    if (!kv_ActionForms::choose(in.i32(), action.mover.emplace())) return false;
    kv_ActionForms::read(in, *action.mover);
  }
  // The number of records serves only as a sign that masses follow. The records themselves are
  // left to kv_ActionForms.
  if (in.i32() > 0) {
    in.skip(4);  // its kind, of which there is one
    action.mass.emplace().IsTargetAsPos = in.flag();
    kv_ActionForms::read(in, *action.mass);
  }
  // The single reads above are not checked one by one, so the state of the reader decides at the
  // end whether the action counts.
  return in.ok();
}

void writeAction(kv_ByteWriter& out, const Action& action) {
  // readLink() takes a count of 1 to mean that no blocks follow, so a single one would be lost and
  // its bytes read as something else. Both checks stand before the first byte of the action.
  if (action.blocks.size() == 1) refuse(action, "a binary model cannot hold a single time block");
  if (!action.blocks.empty() && action.links.empty()) refuse(action, "time blocks without an animation");
  out.u32(action.key);
  out.u32(std::uint32_t(action.links.size()));
  std::span<const kv_AniTimeBlockData> blocks = action.blocks;  // stand with the first link and count for all
  // The exchange hands the blocks to the first link and leaves an empty span for the others: three
  // links with two blocks get the counts 2, 0 and 0.
  for (const Link& link : action.links) writeLink(out, link, std::exchange(blocks, {}));
  writeSignals(out, action.signals);
  out.i32(action.mover.has_value());
  if (action.mover) {
    out.i32(action.mover->modelPhysicsType());
    kv_ActionForms::write(out, *action.mover);
  }
  // A container without records is written like none at all, so it does not come back when the
  // file is read, nor does its flag.
  const int masses = action.mass ? int(action.mass->records.size()) : 0;
  out.i32(masses);
  if (masses == 0) return;
  // The number for the kind, which the reader skips.
  out.i32(-1);
  out.flag(action.mass->IsTargetAsPos);
  kv_ActionForms::write(out, *action.mass);
}

// The XML form.

std::uint32_t direction(pugi::xml_node element) { return kv_eDIR::toUint(element.attribute("DIR").value()) & 0xFF; }

// Attributes are appended, so their order in the file is the order of the calls.
void set(pugi::xml_node element, const char* name, const std::string& value) {
  element.append_attribute(name) = value.c_str();
}
// A plain char pointer or an int would end up in this overload, since both turn into a bool by
// themselves. That is why names are wrapped in std::string before the call and whole numbers go
// straight to append_attribute().
void set(pugi::xml_node element, const char* name, bool value) {
  set(element, name, std::string(value ? "true" : "false"));
}
// Numbers with commas between them: 0, 0, 64 and 128 give "0,0,64,128", and a list of one gives
// the bare number.
void set(pugi::xml_node element, const char* name, std::initializer_list<double> values) {
  std::string text;
  for (const double value : values) text += (text.empty() ? "" : ",") + kv_NumberText(value);
  set(element, name, text);
}

// As many numbers as there are; fewer, or a text among them, change nothing.
template <std::size_t Count>
bool numbers(pugi::xml_node element, const char* name, std::array<double, Count>& values) {
  // The numbers go to an array of their own, so that the caller's values stay untouched until all
  // of them are known to be good.
  std::array<double, Count> read;
  const pugi::xml_attribute attribute = element.attribute(name);
  if (!attribute) return false;
  kv_TextNumbers(attribute.value(), read);
  // NaN marks a number that is missing or cannot be read.
  if (std::ranges::any_of(read, [](double value) { return std::isnan(value); })) return false;
  values = read;
  return true;
}

// A box without a usable attribute keeps the value it had.
void readBox(pugi::xml_node element, const char* name, kv_Rectangle& box) {
  if (std::array<double, 4> sides; numbers(element, name, sides)) box = {sides[0], sides[1], sides[2], sides[3]};
}

void readColor(pugi::xml_node element, std::uint32_t version, kv_ColorMatrix& color) {
  // Neither array has a value until numbers() gives true, so they may be used only behind that
  // test.
  kv_ColorMatrix::Raw raw;
  std::array<double, 8> old;
  // The version decides which form to look for, 20 numbers from WHOLE_COLOR on and 8 before it. An
  // attribute that does not fit its version leaves the colour as it was.
  if (version >= WHOLE_COLOR && numbers(element, "color", raw)) color = kv_ColorMatrix(raw);
  if (version < WHOLE_COLOR && numbers(element, "color", old))
    color.SetFromColorTransform(old[0], old[1], old[2], old[3], old[4], old[5], old[6], old[7]);
}

void readLink(pugi::xml_node element, Action& action) {
  Link& link = action.links.emplace_back(
      Link{direction(element), element.attribute("res").value(), kv_XmlIsTrue(element, "invert")});
  // The clip counts only with the flag and all four edges. If only clip_bottom is missing, the
  // link has no clip at all, rather than one with an edge at some default.
  constexpr const char* EDGES[] = {"clip_left", "clip_top", "clip_right", "clip_bottom"};
  if (kv_XmlIsTrue(element, "clip") &&
      std::ranges::all_of(EDGES, [&](auto edge) { return bool(element.attribute(edge)); }))
    link.clip = wholeEdges(kv_XmlNumber(element, EDGES[0]), kv_XmlNumber(element, EDGES[1]),
                           kv_XmlNumber(element, EDGES[2]), kv_XmlNumber(element, EDGES[3]));
  // Unlike in the binary form, a single block is kept here.
  for (const pugi::xml_node block : element.children("timeblock"))
    action.blocks.push_back({kv_XmlInt(block, "beginms"), kv_XmlInt(block, "endms"), kv_XmlInt(block, "repeat")});
}

void writeLink(pugi::xml_node element, const Link& link, std::span<const kv_AniTimeBlockData> blocks) {
  set(element, "DIR", std::string(kv_eDIR::toString(link.dir)));
  set(element, "res", link.animation);
  set(element, "invert", link.isInverted);
  // Without a clip none of the five attributes is written; the reader takes their absence for no
  // clip.
  if (link.clip) {
    set(element, "clip", true);
    set(element, "clip_left", {link.clip->left()});
    set(element, "clip_top", {link.clip->top()});
    set(element, "clip_right", {link.clip->right()});
    set(element, "clip_bottom", {link.clip->bottom()});
  }
  for (const auto& block : blocks) {
    pugi::xml_node child = element.append_child("timeblock");
    child.append_attribute("beginms") = block.m_beginMS;
    child.append_attribute("endms") = block.m_endMS;
    child.append_attribute("repeat") = block.m_nTotalRepeat;
  }
}

bool readSignal(pugi::xml_node element, kv_Signal& signal) {
  signal.dir = direction(element);
  signal.OffsetMs = kv_XmlInt(element, "offsetms");
  signal.Trigger = kv_XmlIsTrue(element, "trigger");
  // The type is stored by name and turned into its number first. The body must have its form
  // before its attributes can be read.
  if (!kv_ActionForms::choose(kv_ESignalType::names().value(element.attribute("type").value()), signal.body))
    return false;
  kv_ActionForms::read(element, signal.body);
  return true;
}

// The key is already set by readXml(), which needs it to decide whether to read the action at all.
bool readAction(pugi::xml_node element, Action& action) {
  for (const pugi::xml_node link : element.children("link")) readLink(link, action);
  for (const pugi::xml_node signal : element.children("signal"))
    if (!readSignal(signal, action.signals.emplace_back())) return false;
  // Each emplace() replaces the mover before it, yet one with an unusable type fails the action
  // even if a good one follows.
  for (const pugi::xml_node mover : element.children("physmover")) {  // the last one stays
    const int type = ModelPhysicsType::names().value(mover.attribute("physicstype").value());
    if (!kv_ActionForms::choose(type, action.mover.emplace())) return false;
    kv_ActionForms::read(mover, *action.mover);
  }
  // Only the first such element is looked at.
  if (const pugi::xml_node mass = element.child("aplist")) {
    action.mass.emplace().IsTargetAsPos = kv_XmlIsTrue(mass, "target_as_pos");
    kv_ActionForms::read(mass, *action.mass);
  }
  return true;
}

void writeAction(pugi::xml_node element, const Action& action) {
  const std::string id = kv_FsmType::AnimationTypeToString(action.key);
  // The text is turned back at once, as the reader will do it. If it does not give the same key,
  // the action would come back as another one or not at all.
  if (kv_FsmType::AnimationStringToType(id) != action.key)
    refuse(action, "a state without a name, or a sub type over 255");
  set(element, "ID", id);
  std::span<const kv_AniTimeBlockData> blocks = action.blocks;
  for (const Link& link : action.links) {
    if (kv_eDIR::toString(link.dir).empty()) refuse(action, "a direction without a name");
    writeLink(element.append_child("link"), link, std::exchange(blocks, {}));
  }
  // The first link empties the span, so blocks that are left here had no link to go to.
  if (!blocks.empty()) refuse(action, "time blocks without an animation");

  std::vector<const kv_Signal*> signals;
  for (const kv_Signal& signal : action.signals) signals.push_back(&signal);
  // Directions rise while type numbers fall, and the stable sort keeps signals alike in both in
  // their old order. Types 3 and 5 of one direction are written as 5, 3. Pointers are sorted,
  // because the action itself is const.
  std::ranges::stable_sort(signals, [](const kv_Signal* a, const kv_Signal* b) {
    return a->dir != b->dir ? a->dir < b->dir : a->EType() > b->EType();
  });
  for (const kv_Signal* signal : signals) {
    pugi::xml_node child = element.append_child("signal");
    set(child, "DIR", std::string(kv_eDIR::toString(signal->dir)));
    set(child, "type", std::string(kv_ESignalType::names().name(signal->EType())));
    child.append_attribute("offsetms") = signal->OffsetMs;
    set(child, "trigger", signal->Trigger);
    kv_ActionForms::write(child, signal->body);
  }
  if (action.mover) {
    pugi::xml_node mover = element.append_child("physmover");
    set(mover, "physicstype", std::string(ModelPhysicsType::names().name(action.mover->modelPhysicsType())));
    kv_ActionForms::write(mover, *action.mover);
  }
  // As in the binary form, a container without records is left out.
  if (action.mass && !action.mass->records.empty()) {
    pugi::xml_node mass = element.append_child("aplist");
    // The same kind as in the binary form. The reader above does not ask for it.
    mass.append_attribute("listtype") = -1;
    set(mass, "target_as_pos", action.mass->IsTargetAsPos);
    kv_ActionForms::write(mass, *action.mass);
  }
}

void writeTimes(pugi::xml_node property, const std::vector<kv_ModelTimeData>& times) {
  // Sorted as text, so a key ending in "#10" stands before one ending in "#2". A multimap keeps
  // records with the same key, in the order in which they came; this matters because the later one
  // counts when the model is built.
  std::multimap<std::string, const kv_ModelTimeData*> sorted;
  for (const kv_ModelTimeData& time : times)
    sorted.emplace(std::string(ModelStateType::names().name(time.modelStateType)) + '#' + std::to_string(time.stateKey),
                   &time);
  for (const auto& [key, time] : sorted) {
    pugi::xml_node element = property.append_child("timedata");
    set(element, "statetype", std::string(ModelStateType::names().name(time->modelStateType)));
    element.append_attribute("statekey") = time->stateKey;
    kv_ActionForms::write(element, *time);
  }
}

}  // namespace

// The version is not used: this form is read in one way for all of them.
bool kv_ModelFile::readBinary(kv_ByteReader& in, std::uint32_t) {
  for (kv_Rectangle* box : {&pickBox, &viewBox, &snapBox}) qd_RectangleHelper::DeserializeBinaryXYWH(*box, in);
  qd_Matrix3DHelper::DeserializeBinary(matrix, in);
  color.DeserializeBinarys(in);
  qd_PointHelper::DeserializeBinary(effectOffset, in);
  blendMode = in.i32();
  radius = in.u32();
  // The list gets its full size first, and the loop then fills the records in place.
  times.resize(in.count(in.u32(), TIME_BYTES));
  for (kv_ModelTimeData& time : times) {
    time.modelStateType = in.i16();
    time.stateKey = in.i16();
    kv_ActionForms::read(in, time);
  }
  // A caller that wants only the general properties stops here, with the actions left unread in
  // the input.
  if (!readsActions) return true;
  actions.resize(in.count(in.u32(), ACTION_BYTES));
  // Stops at the first action that fails. The later ones keep their place in the list but stay
  // empty.
  return std::ranges::all_of(actions, [&](Action& action) { return readAction(in, action); });
}

// Keeps step with readBinary() field by field. If writeAction() throws, the output already holds
// everything before that action.
void kv_ModelFile::writeBinary(kv_ByteWriter& out) const {
  for (const kv_Rectangle* box : {&pickBox, &viewBox, &snapBox}) qd_RectangleHelper::SerializeBinaryXYWH(*box, out);
  qd_Matrix3DHelper::SerializeBinary(matrix, out);
  color.SerializeBinarys(out);
  qd_PointHelper::SerializeBinary(effectOffset, out);
  out.i32(blendMode);
  out.u32(radius);
  out.u32(std::uint32_t(times.size()));
  for (const kv_ModelTimeData& time : times) {
    // State type and key take 16 bits each here, so larger values would not survive.
    out.i16(std::int16_t(time.modelStateType));
    out.i16(std::int16_t(time.stateKey));
    kv_ActionForms::write(out, time);
  }
  out.u32(std::uint32_t(actions.size()));
  for (const Action& action : actions) writeAction(out, action);
}

bool kv_ModelFile::readXml(const pugi::xml_node& body, std::uint32_t version) {
  const pugi::xml_node property = body.child("property");
  // A missing action element is an error only for a caller that wants actions.
  if (!property || (readsActions && !body.child("action"))) return false;
  readBox(property, "pbox", pickBox);
  readBox(property, "vbox", viewBox);
  readBox(property, "snapbox", snapBox);
  // The matrix and the offset follow the same rule as the boxes: without the right numbers they
  // keep what they had.
  if (kv_Matrix3D::Raw raw; numbers(property, "geo", raw)) matrix = kv_Matrix3D(raw);
  readColor(property, version, color);
  if (std::array<double, 2> at; numbers(property, "nodeoffset", at)) effectOffset = {at[0], at[1]};
  if (const auto mode = property.attribute("blendmode")) {
    // An unknown name gives 0xFFFFFFFF and becomes NIL. Without the attribute, the mode is not
    // touched.
    const std::uint32_t known = kv_BlendMode::toUint(mode.value());
    blendMode = known == 0xFFFFFFFF ? int(kv_BlendMode::NIL) : int(known);
  }
  const pugi::xml_node collision = property.child("collision");
  // Remembers whether the element was there, which a radius of 0 alone could not tell.
  hasCollision = bool(collision);
  if (hasCollision) radius = kv_ToUint(kv_XmlNumber(collision, "radius"));
  for (const pugi::xml_node element : property.children("timedata")) {
    kv_ModelTimeData& time = times.emplace_back();
    time.modelStateType = ModelStateType::names().value(element.attribute("statetype").value(), 0);
    time.stateKey = kv_XmlInt(element, "statekey");
    kv_ActionForms::read(element, time);
  }
  if (!readsActions) return true;
  for (const pugi::xml_node element : body.children("action")) {
    const std::uint32_t key = kv_FsmType::AnimationStringToType(element.attribute("ID").value());
    // An action with an unknown ID is skipped without a look at its content, and the test stands
    // first so that no empty entry is added for it. A known action that cannot be read fails the
    // whole model.
    if (key != kv_FsmType::UNKNOWN && !readAction(element, actions.emplace_back(Action{key}))) return false;
  }
  return true;
}

void kv_ModelFile::writeXml(pugi::xml_node body) const {
  pugi::xml_node property = body.append_child("property");
  set(property, "pbox", {pickBox.x, pickBox.y, pickBox.width, pickBox.height});
  set(property, "vbox", {viewBox.x, viewBox.y, viewBox.width, viewBox.height});
  set(property, "snapbox", {snapBox.x, snapBox.y, snapBox.width, snapBox.height});
  set(property, "geo", qd_Matrix3DHelper::toString(matrix));
  set(property, "color", color.toString());
  set(property, "nodeoffset", {effectOffset.x, effectOffset.y});
  set(property, "blendmode", std::string(kv_BlendMode::toString(blendMode)));
  // Written even for a radius of 0, so a model read back from this has hasCollision set.
  property.append_child("collision").append_attribute("radius") = radius;
  writeTimes(property, times);
  // The element is appended before it is filled, so a refused action leaves an unfinished one in
  // the tree.
  for (const Action& action : actions) writeAction(body.append_child("action"), action);
}
