/*
 * Makes models, animations, equipment and one shared picture sheet from a source of figures, props
 * and clothes. Figures::write takes the three kinds in turn; their drawings go into m_sheet and
 * are known by cell numbers from then on, and the sheet is written last, when no more cells can
 * come. Until then the files name its material by m_key. A figure joins the looks of a body with
 * the actions of a rig, readDeeds adds what happens in them, and writeModel saves the result.
 * Clothes stay in m_clothes for later ones to build on.
 */
#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <numbers>
#include <pugixml.hpp>
#include <stdexcept>

#include "base/maths/numbers.h"
#include "forge/figures/deeds.h"
#include "forge/figures/prop.h"
#include "forge/figures/puppet.h"
#include "forge/format.h"
#include "forge/io.h"
#include "forge/pictures/picture_sheet.h"
#include "forge/pictures/sketch.h"
#include "model/equip.h"
#include "model/mesh_ani_file.h"
#include "model/model_file.h"

namespace {

constexpr int SHEET_WIDTH = 1024, GAP = 4;  // linear filtering must not see the neighbour

// Gives the first direct child of that kind and name, or else a null node, which tests false and
// has to be checked for.
pugi::xml_node named(pugi::xml_node parent, const char* kind, const std::string& name) {
  return parent.find_child_by_attribute(kind, "name", name.c_str());
}

void writeBoth(const kv_EngineFile& file, const std::string& path) {
  writeOrThrow(path + ".xml", file.toXml());
  writeOrThrow(path, file.toBinary());
}

// All that one source describes; its pictures share a sheet.
class Figures {
 public:
  Figures(pugi::xml_node source, std::string path) : m_source(source), m_path(std::move(path)), m_key(keyOf(m_path)) {
    Sketch::readPalette(source.child("palette"), m_palette);
  }

  void write() {
    for (const pugi::xml_node figure : m_source.children("figure")) writeFigure(figure);
    for (const pugi::xml_node prop : m_source.children("prop")) writeProp(Prop(prop));
    for (const pugi::xml_node clothes : m_source.children("clothes")) writeClothes(clothes);
    m_sheet.write(m_path, m_key, true);
  }

 private:
  // Number -1 means that nothing is drawn: it stands for an empty part name, a hidden bone or a
  // part without children. The pivot is the origin of the sketch.
  struct Cell {
    int number = -1;
    kv_Point pivot;
  };

  Cell sketch(pugi::xml_node part, const Sketch::Palette& palette) {
    if (!part.first_child()) return {};
    return add(Sketch(part, palette));
  }

  Cell add(const Sketch& sketch) {
    return {m_sheet.add(sketch.picture()), {double(sketch.originX()), double(sketch.originY())}};
  }

  // Works on a copy, so that the colours of one figure or set of clothes do not reach the next.
  Sketch::Palette paletteOf(pugi::xml_node element) const {
    Sketch::Palette palette = m_palette;
    Sketch::readPalette(element.child("palette"), palette);
    return palette;
  }

  // Figures.

  struct Look {  // of the figure that is being made
    pugi::xml_node figure;
    Sketch::Palette palette;
    std::map<std::string, Cell> cells;
  };

  // Draws a part when a pose first shows it and gives the same cell from then on, so a part that
  // no pose shows takes no room in the sheet. The figure's own part goes before a common one of
  // that name. Cells are kept per Look and not per source, because a common part is drawn again in
  // the palette of the figure.
  Cell cellOf(Look& look, const std::string& part) {
    if (part.empty()) return {};
    const auto [cell, isNew] = look.cells.try_emplace(part);
    if (!isNew) return cell->second;
    pugi::xml_node element = named(look.figure, "part", part);
    if (!element) element = named(m_source, "part", part);
    if (!element) throw std::runtime_error("no such part: " + part);
    return cell->second = sketch(element, look.palette);
  }

  // One that is like another plays that one's animations, and its own actions stand in for those of the rig.
  void writeFigure(pugi::xml_node figure) {
    // body is the figure that is drawn, either this one or the one it is like; parts, palette,
    // boxes and rig come from it. For man_archer like man, the model is called man_archer and its
    // links lead into man/.
    const std::string name = figure.attribute("name").value(), drawn = figure.attribute("like").as_string(name.c_str());
    const pugi::xml_node body = named(m_source, "figure", drawn);
    if (!body) throw std::runtime_error("no such figure: " + drawn);
    Look look{body, paletteOf(body), {}};
    const pugi::xml_node rig = body.child("rig") ? body.child("rig") : m_source.child("rig");
    kv_ModelFile model = modelOf(body);
    // The rig sets the list of actions: an id has to be in it before a figure can have its own
    // version.
    for (const pugi::xml_node usual : rig.children("action")) {
      const std::string id = usual.attribute("id").value();
      const pugi::xml_node own = figure.find_child_by_attribute("action", "id", id.c_str()), action = own ? own : usual;
      const std::string like = action.attribute("like").as_string(id.c_str());
      auto& entry = model.actions.emplace_back(kv_ModelFile::Action{kv_FsmType::AnimationStringToType(id)});
      if (entry.key == kv_FsmType::UNKNOWN) throw std::runtime_error("no such action: " + id);
      for (const auto& [view, left, right] :
           {std::tuple("front", kv_eDIR::LEFTDOWN, kv_eDIR::RIGHTDOWN), {"back", kv_eDIR::LEFTUP, kv_eDIR::RIGHTUP}}) {
        const std::string file = fmt::format("{}/{}_{}.ani", drawn, like, view);
        // An animation is written once, by the figure and action it belongs to; others just link
        // to it. ATTACK_000 of man_archer, being like SKILL_LAUNCH_003, links to
        // man/SKILL_LAUNCH_003_front.ani, which is written in the turn of man.
        if (like == id && body == figure)
          writeBoth(animationOf(look, Bone::read(rig, view), Motion(action, view)), folder() + file);
        // One file serves both sides, and the flag tells the right from the left.
        entry.links.push_back({left, keyOf(folder()) + file, false, {}});
        entry.links.push_back({right, keyOf(folder()) + file, true, {}});
      }
      // Looked for in the rig, not among the figure's own actions. An own action without like
      // finds the usual one of its id here, so the deeds of that one are read before its own.
      const pugi::xml_node original = rig.find_child_by_attribute("action", "id", like.c_str());
      if (!original) throw std::runtime_error("no such action: " + like);
      readDeeds(action, original, entry);
      addTimeRecord(model, entry.key, original.attribute("ms").as_int());
    }
    writeModel(model, folder() + name);
  }

  // The binary model plays the binary animations.
  static void writeModel(kv_ModelFile model, const std::string& path) {
    // The binary has to be written before the loop, which changes the links that both forms share.
    // model is a copy, so the caller's links stay as they were.
    writeOrThrow(path + ".bin", model.toBinary());
    for (auto& action : model.actions)
      for (auto& link : action.links) link.animation += ".xml";
    writeOrThrow(path + ".bin.xml", model.toXml());
  }

  static kv_ModelFile modelOf(pugi::xml_node figure) {
    const int width = figure.attribute("width").as_int(), height = figure.attribute("height").as_int();
    std::array<double, 2> head;
    kv_TextNumbers(figure.attribute("portrait").as_string("0,0"), head);  // where its middle is
    kv_ModelFile model;
    const double reach = height + figure.attribute("ahead").as_int();  // a portal is entered from the front, too
    // y grows downwards from the foot. Width 40, height 100 and ahead 10 give a box that begins at
    // -20, -100, is 40 wide and 110 high, and so reaches 10 below the foot.
    model.pickBox = {-width / 2.0, -double(height), double(width), reach};
    const int span = figure.attribute("span").as_int(width);  // with its tail, which is no place to hit it
    model.viewBox = {-span / 2.0, -double(height), double(span), reach};
    // A square of 90 around the middle of the head: a portrait of 0,-80 puts its corner at -45,
    // -125.
    model.snapBox = {head[0] - 45, head[1] - 45, 90, 90};
    model.radius = figure.attribute("radius").as_uint(32);
    return model;
  }

  kv_MeshAniFile animationOf(Look& look, const std::vector<Bone>& bones, const Motion& motion) {
    kv_MeshAniFile file;
    auto& tree = file.trees.emplace_back();
    // Node 0 is a root without a picture, so the bone at index i becomes node i + 1. A bone whose
    // on names no bone hangs on the root.
    tree.nodes.push_back({0, -1, ""});
    for (const Bone& bone : bones) {
      const auto parent = std::ranges::find(bones, bone.on, &Bone::name);
      const int id = int(tree.nodes.size());
      tree.nodes.push_back(
          {id, parent == bones.end() ? 0 : int(parent - bones.begin()) + 1, bone.slot.empty() ? bone.name : bone.slot});
    }
    // nearer adds up along the tree, so a bone that comes forward takes along those that hang on
    // it. The parent's value must be set earlier in the same frame, which is why a bone has to
    // stand after the one it is on.
    std::vector<int> nearer(tree.nodes.size());
    for (int ms = 0; ms < motion.ms(); ms += motion.step()) {
      // The last frame is cut to what is left: 250 ms in steps of 100 make 100, 100 and 50.
      auto& frame = file.frames.emplace_back(kv_MeshFrame{double(std::min(motion.step(), motion.ms() - ms))});
      if (ms == 0) frame.material = m_key + ".mat.xml";
      // Pictures are drawn Sketch::SCALE times too large, and the root shrinks them. Its own shift
      // is not scaled and stays in the units of the figure.
      frame.poses.push_back(
          {.node = 0, .at = {1.0 / Sketch::SCALE, 0, 0, 1.0 / Sketch::SCALE, 0, -sunk(bones, motion, ms)}});
      for (const Bone& bone : bones) {
        const Motion::Pose pose = motion.at(bone.name, ms);
        // A hidden bone still gets a pose without a picture, because the position in poses must
        // equal the node id. What the pose shows goes before what the bone shows.
        const Cell cell = bone.isHidden ? Cell() : cellOf(look, pose.show.empty() ? bone.show : pose.show);
        kv_Matrix at = placeOf(bone, pose);
        // The root's scaling shrinks shifts, too, so they are enlarged here to come out at their
        // true length.
        at.tx *= Sketch::SCALE, at.ty *= Sketch::SCALE;
        const std::size_t id = frame.poses.size();
        nearer[id] = nearer[std::size_t(tree.nodes[id].parent)] + int(pose.nearer);
        frame.poses.push_back({.node = int(id),
                               .cell = cell.number,
                               .entry = bone.entry,
                               .pivot = cell.pivot,
                               .at = at,
                               .depth = bone.depth + nearer[id]});
      }
    }
    file.total = motion.ms();
    return file;
  }

  // Props.

  void writeProp(const Prop& prop) {
    const Cell cell = add(prop.sketch);
    kv_ModelFile model;
    model.pickBox = model.viewBox = model.snapBox = prop.sketch.box();
    // The shear moves the top sideways by its height times the sway. A prop 100 high with a sway
    // of 0.05 needs 5 more on either side of its view box; the boxes for picking and snapping stay
    // as drawn.
    const double lean = std::ceil(-model.viewBox.y * prop.sway);
    model.viewBox.x -= lean, model.viewBox.width += 2 * lean;
    // Without a foot the model keeps its default radius.
    if (!prop.foot.isEmpty()) model.radius = std::uint32_t(prop.foot.width / 2);
    const auto act = [&](const std::string& name, const kv_MeshAniFile& moves) {
      const std::string file = prop.name + "/" + name + ".ani";
      writeBoth(moves, folder() + file);
      auto& action = model.actions.emplace_back(kv_ModelFile::Action{kv_FsmType::AnimationStringToType(name)});
      // The four directions share one file with the same flag, so a prop looks alike whichever way
      // it faces.
      for (const auto facing : {kv_eDIR::LEFTDOWN, kv_eDIR::RIGHTDOWN, kv_eDIR::LEFTUP, kv_eDIR::RIGHTUP})
        action.links.push_back({facing, keyOf(folder()) + file, false, {}});
    };
    act("IDLE_000", swaying(cell, prop.sway, 3200));
    if (prop.work != 0) act("WORKING_000", swaying(cell, prop.work, 600));
    writeModel(model, folder() + prop.name);
  }

  // Sheared, not turned: what touches the ground stays there.
  kv_MeshAniFile swaying(const Cell& cell, double sway, int ms) const {
    constexpr double UNIT = 1.0 / Sketch::SCALE;
    // A still prop needs one frame. Otherwise 3200 ms make 32 frames of 100, and 600 ms make 6.
    // Each frame lasts a whole step, so ms has to be a multiple of it: 250 would make 7 frames of
    // 41, which is 287.
    const int step = sway == 0 ? ms : std::min(ms / 6, 100);
    kv_MeshAniFile file;
    file.total = ms;
    file.trees.push_back({0, {{0, -1, ""}}});
    for (int at = 0; at < ms; at += step) {
      // One full sine wave, so that the end leads back to the beginning. The shear is multiplied
      // by y, which is 0 at the pivot.
      const double shear = sway * std::sin(2 * std::numbers::pi * at / ms);
      auto& frame = file.frames.emplace_back(kv_MeshFrame{double(step)});
      if (at == 0) frame.material = m_key + ".mat.xml";
      frame.poses.push_back({.cell = cell.number, .pivot = cell.pivot, .at = {UNIT, 0, shear * UNIT, UNIT, 0, 0}});
    }
    return file;
  }

  // Clothes.

  void writeClothes(pugi::xml_node clothes) {
    const Sketch::Palette palette = paletteOf(clothes);
    const std::string name = clothes.attribute("name").value();
    kv_EquipFile& equip = m_clothes[name];
    // What is used goes in first, so the clothes' own parts come after it in the list.
    for (const pugi::xml_node use : clothes.children("use")) putOn(use, equip);
    for (const pugi::xml_node wear : clothes.children("wear")) {
      const std::string slot = wear.attribute("slot").value(), file = name + "_" + slot + ".set.xml";
      kv_MaterialSetFile set;
      set.material = m_key + ".mat.xml";
      for (const pugi::xml_node part : wear.children("part")) {
        const Cell cell = sketch(part, palette);
        // A part without a drawing still gets an entry, so those after it keep their position.
        // Pivots are shares of the cell here, not pixels: 16 in a cell 64 wide is 0.25.
        auto& entry = set.entries.emplace_back(kv_MaterialSetInfo{.imat = cell.number});
        if (cell.number < 0) continue;
        entry.pivot_u = cell.pivot.x / m_sheet.width(cell.number);
        entry.pivot_v = cell.pivot.y / m_sheet.height(cell.number);
      }
      writeOrThrow(folder() + file, set.toXml());
      equip.parts.push_back({slot, keyOf(folder()) + file, {}, wear.attribute("swap").value()});
    }
    for (const pugi::xml_node hide : clothes.children("hide")) equip.hidden.push_back(hide.attribute("slot").value());
    writeOrThrow(folder() + name + ".equip.xml", equip.toXml());
  }

  // Other clothes as a part of these: <use name="tunic" tint="#FFC0A0"/>
  void putOn(pugi::xml_node use, kv_EquipFile& equip) const {
    const auto found = m_clothes.find(use.attribute("name").value());
    if (found == m_clothes.end())
      throw std::runtime_error("no such clothes before: " + std::string(use.attribute("name").value()));
    // part is a copy, so the tint does not reach the clothes it came from. It is joined to the
    // colour that the part has from an earlier use. Its name is looked up in the common palette,
    // not in the palette of the clothes.
    for (kv_EquipFile::Part part : found->second.parts) {
      if (use.attribute("tint")) part.color.concatToColor(Sketch::color(use.attribute("tint").value(), m_palette));
      equip.parts.push_back(part);
    }
    equip.hidden.insert(equip.hidden.end(), found->second.hidden.begin(), found->second.hidden.end());
  }

  // Keeps the slash at the end. In a path without one, npos + 1 is 0 and the result is empty.
  std::string folder() const { return m_path.substr(0, m_path.rfind('/') + 1); }

  const pugi::xml_node m_source;
  const std::string m_path, m_key;
  Sketch::Palette m_palette;
  std::map<std::string, kv_EquipFile, std::less<>> m_clothes;
  // Built from m_source, as m_key is from m_path, so the order of these fields matters.
  PictureSheet m_sheet{m_source.attribute("sheet").as_int(SHEET_WIDTH), GAP};  // in pixels
};

}  // namespace

// people.figures.xml makes people.png with its material, a model with its animations for each <figure> and <prop>, and
// equipment for each <clothes>. sketch.h tells how parts are drawn, puppet.h how they move, deeds.h what
// happens meanwhile, prop.h what a prop is. A figure may look like another and act differently:
//   <figure name="man_archer" like="man"><action id="ATTACK_000" like="SKILL_LAUNCH_003" hit="270">…</action></figure>
void forgeFigures(const std::string& source, const std::string& folder) {
  // Figures holds nodes that are handles into this document, so it has to live until write is
  // done.
  const pugi::xml_document file = readXmlOrThrow(source);
  const std::string name = source.substr(source.rfind('/') + 1);
  try {
    Figures(file.document_element(), folder + "/" + name.substr(0, name.find('.'))).write();
  } catch (const std::runtime_error& error) {
    throw std::runtime_error(source + ": " + error.what());
  }
}
