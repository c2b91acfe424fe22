#pragma once

#include <vector>

#include "files/engine_file.h"
#include "resource/raw_texture.h"
#include "resource/texture.h"

// A material is a picture cut into cells: body parts, shadows, digits, pieces of the interface. What is drawn from it
// names the material and the number of a cell.

struct kv_MaterialUV {
  bool isDeletedMark = false;  // in the authoring tool; it keeps its place, so that the others keep their numbers
  double u0 = 0, u1 = 0, v0 = 0, v1 = 0;
  double x = 0, y = 0, width = 0, height = 0;  // in pixels
  std::string label;                           // for tools

  void MarkForDelete() { *this = {.isDeletedMark = true}; }
};

// Between a cell's corners and its pixels in a texture of that size.
namespace qd_ResourceHelper {
kv_Rectangle Conv_MaterialUVToRect(double width, double height, const kv_MaterialUV& cell);
kv_MaterialUV Conv_RectToMaterialUV(double width, double height, const kv_Rectangle& pixels);  // only the corners
}  // namespace qd_ResourceHelper

struct kv_MaterialFile final : kv_EngineFile {
  kv_MaterialFile() : kv_EngineFile(kv_EngineFormats::KMAT) {}

  void add(double x, double y, double width, double height, std::string label = {});  // a cell, by its pixels

  std::string texture, mask;  // paths; no mask is ""
  int width = 0, height = 0;  // of the texture
  double invLocalScale = 1;   // pixels of the picture for one on the screen
  std::uint32_t bgColor = 0xFFFFFF;
  std::vector<kv_MaterialUV> cells;

 private:
  bool readBinary(kv_ByteReader& in, std::uint32_t version) override;
  bool readXml(const pugi::xml_node& body, std::uint32_t version) override;
  void writeBinary(kv_ByteWriter& out) const override;
  void writeXml(pugi::xml_node body) const override;
};

class kv_Resource_CoreMaterial final : public kv_Resource_Core {
 public:
  using kv_Resource_Core::kv_Resource_Core;
  void dispose() override;

  int Length() const { return int(m_file.cells.size()); }
  // As DeviceTexture shows it, which may be an atlas; or as the file has it, like the mask. A deleted cell is empty or
  // null.
  const kv_MaterialUV* Get(int index, bool isUseAtlas = true) const;
  double LocalScaling() const { return 1 / m_file.invLocalScale; }
  kv_Resource_Texture* Texture() const { return m_texture.get(); }
  kv_TextureProxy* DeviceTexture() const;  // null until it is there
  // Where the picture is not transparent, a bit a pixel. Null if it has none.
  kv_Resource_RawTexture* CompressedRaw() const { return m_mask.get(); }

 protected:
  bool Deserialize(const kv_Content& content) override;
  void OnComplete(int code) override;

 private:
  kv_MaterialFile m_file;
  std::vector<kv_MaterialUV> m_atlasCells;  // empty when the texture stands by itself
  kv_Ref<kv_Resource_Texture> m_texture;
  kv_Ref<kv_Resource_RawTexture> m_mask;
};

// Draws cells. Until it is ready, nothing.
class kv_Resource_Material final : public kv_Resource_Inst, public kv_IRenderableArgs {
 public:
  using kv_Resource_Inst::kv_Resource_Inst;
  kv_Resource_CoreMaterial* Core() const { return static_cast<kv_Resource_CoreMaterial*>(core()); }

  int Length() const { return Core() ? Core()->Length() : 0; }
  const kv_MaterialUV* Get(int index, bool isUseAtlas = true) const;

  // Scales the current matrix by the material's own scale and leaves it so: push and pop around it.
  void Render(kv_IRenderer& renderer, int index) const;
  // Moved and scaled, the matrix as before. A negative scale mirrors the cell where it is.
  void RenderUtil(kv_IRenderer& renderer, int index, int tx, int ty, double xScale = 1, double yScale = 1) const;

  // The scale at which a cell is as wide or high as this; 0 until it is ready.
  double GetScaleFitX(int index, double targetWidth) const;
  double GetScaleFitY(int index, double targetHeight) const;

 private:
  struct Drawn;
  Drawn drawn(int index) const;
};
