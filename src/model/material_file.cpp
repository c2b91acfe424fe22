/*
 * Reads and writes material files in a binary and an XML form, and converts cells between pixels
 * and corners. The binary form stores pixels and corners but no label. The XML form stores pixels
 * and label, and its reader computes the corners through add(). Reader and writer of a form have
 * to agree on the fields, and in the binary one on their order too.
 */
#include <fmt/format.h>

#include <pugixml.hpp>

#include "base/maths/numbers.h"
#include "files/xml_names.h"
#include "model/material.h"

namespace {

constexpr std::uint32_t WITH_BACKGROUND = 0x010101;  // the first version that has one
// One flag byte, four 32-bit sides and four 64-bit edges: 1 + 16 + 32. It has to follow any change
// to the loop in readBinary().
constexpr std::size_t CELL_BYTES = 49;

// 0 and NaN become 1, because LocalScaling() divides by the value.
double scaleOf(double stored) { return stored == 0 || std::isnan(stored) ? 1 : stored; }

}  // namespace

void kv_MaterialFile::add(double x, double y, double cellWidth, double cellHeight, std::string label) {
  // The members width and height divide here, so the texture's size has to be set and not 0 before
  // a cell is added. On a texture 200 wide, x 50 and cellWidth 100 give u0 0.25 and u1 0.75.
  cells.push_back({.u0 = x / width,
                   .u1 = (x + cellWidth) / width,
                   .v0 = y / height,
                   .v1 = (y + cellHeight) / height,
                   .x = x,
                   .y = y,
                   .width = cellWidth,
                   .height = cellHeight,
                   .label = std::move(label)});
}

bool kv_MaterialFile::readBinary(kv_ByteReader& in, std::uint32_t version) {
  const std::uint32_t color = in.u32();
  // The field is read for older versions too, which keeps the position right for what follows, but
  // its value is then ignored.
  if (version >= WITH_BACKGROUND) bgColor = color;
  invLocalScale = scaleOf(in.f32());
  width = in.i32();
  height = in.i32();
  texture = in.text();
  mask = in.text();
  cells.resize(in.count(in.u32(), CELL_BYTES));
  for (kv_MaterialUV& cell : cells) {
    cell.isDeletedMark = in.flag();
    for (double* side : {&cell.x, &cell.y, &cell.width, &cell.height}) *side = in.i32();
    for (double* edge : {&cell.u0, &cell.u1, &cell.v0, &cell.v1}) *edge = in.f64();
  }
  return true;
}

void kv_MaterialFile::writeBinary(kv_ByteWriter& out) const {
  out.u32(bgColor);
  out.f32(float(invLocalScale));
  out.i32(width);
  out.i32(height);
  out.text(texture);
  out.text(mask);
  out.u32(std::uint32_t(cells.size()));
  for (const kv_MaterialUV& cell : cells) {
    out.flag(cell.isDeletedMark);
    // Sides are stored as whole numbers; fractions of a pixel last in the corners alone, which
    // keep 64 bits.
    for (const double side : {cell.x, cell.y, cell.width, cell.height}) out.i32(kv_ToInt(side));
    for (const double edge : {cell.u0, cell.u1, cell.v0, cell.v1}) out.f64(edge);
  }
}

bool kv_MaterialFile::readXml(const pugi::xml_node& body, std::uint32_t version) {
  const pugi::xml_node material = body.child("materials");
  texture = material.attribute("res").value();
  mask = material.attribute("compressedRaw").value();
  width = kv_XmlInt(material, "width");
  height = kv_XmlInt(material, "height");
  // Checked ahead of the cells, as add() divides by width and height.
  if (texture.empty() || width == 0 || height == 0) return false;
  invLocalScale = scaleOf(kv_XmlNumber(material, "localScaled"));
  if (version >= WITH_BACKGROUND) bgColor = kv_ToUint(kv_XmlNumber(material, "bgColor"));
  // The name of the element does not matter; comments and text between the cells are skipped.
  for (const pugi::xml_node cell : material.children()) {
    if (cell.type() != pugi::node_element) continue;
    add(kv_XmlNumber(cell, "x"), kv_XmlNumber(cell, "y"), kv_XmlNumber(cell, "width"), kv_XmlNumber(cell, "height"),
        cell.attribute("label").value());
    cells.back().isDeletedMark = kv_XmlIsTrue(cell, "deleted_mark");
  }
  return !cells.empty();
}

void kv_MaterialFile::writeXml(pugi::xml_node body) const {
  const auto set = [](pugi::xml_node element, const char* name, const std::string& value) {
    element.append_attribute(name) = value.c_str();
  };
  pugi::xml_node material = body.append_child("materials");
  set(material, "res", texture);
  set(material, "compressedRaw", mask);
  set(material, "width", std::to_string(width));
  set(material, "height", std::to_string(height));
  set(material, "localScaled", kv_NumberText(invLocalScale));
  set(material, "bgColor", fmt::format("0x{:x}", bgColor));
  // The corners are left out, since readXml() gets them from the pixels and the size of the
  // texture.
  for (const kv_MaterialUV& cell : cells) {
    pugi::xml_node element = material.append_child("material");
    set(element, "deleted_mark", cell.isDeletedMark ? "true" : "false");
    set(element, "label", cell.label);
    set(element, "x", kv_NumberText(cell.x));
    set(element, "y", kv_NumberText(cell.y));
    set(element, "width", kv_NumberText(cell.width));
    set(element, "height", kv_NumberText(cell.height));
  }
}

kv_Rectangle qd_ResourceHelper::Conv_MaterialUVToRect(double width, double height, const kv_MaterialUV& cell) {
  // A width of 200 with u0 0.25 and u1 0.75 gives x 50 and width 100; Conv_RectToMaterialUV()
  // turns that back.
  return {cell.u0 * width, cell.v0 * height, (cell.u1 - cell.u0) * width, (cell.v1 - cell.v0) * height};
}

kv_MaterialUV qd_ResourceHelper::Conv_RectToMaterialUV(double width, double height, const kv_Rectangle& pixels) {
  // Neither size may be 0, as both divide.
  return {
      .u0 = pixels.x / width, .u1 = pixels.right() / width, .v0 = pixels.y / height, .v1 = pixels.bottom() / height};
}
