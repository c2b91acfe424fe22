#pragma once

#include "model/material.h"

// Cells of one material as numbered entries, each with the point by which it is held. Sets with the same numbering take
// each other's place: one animation swings a sword or an axe.

struct kv_MaterialSetInfo {
  double pivot_u = 0, pivot_v = 0;  // in fractions of the cell, from its left and top edge
  int imat = 0;                     // the cell
  int width = 0, height = 0;        // in pixels; not in the file, and 0 until the material has loaded
};

struct kv_MaterialSetFile final : kv_EngineFile {
  kv_MaterialSetFile() : kv_EngineFile(kv_EngineFormats::KMST) {}

  std::string material;  // path
  std::vector<kv_MaterialSetInfo> entries;

 private:
  bool readBinary(kv_ByteReader& in, std::uint32_t version) override;
  bool readXml(const pugi::xml_node& body, std::uint32_t version) override;
  void writeBinary(kv_ByteWriter& out) const override;
  void writeXml(pugi::xml_node body) const override;
};

class kv_Resource_CoreMaterialSet final : public kv_Resource_Core {
 public:
  using kv_Resource_Core::kv_Resource_Core;
  void dispose() override;

  kv_Resource_Material* mMaterial() const { return m_material.get(); }  // null when there is no such file
  const std::vector<kv_MaterialSetInfo>& mMaterialSetList() const { return m_file.entries; }

  // Editing, for tools. An index outside the list does nothing.
  bool Add(double pu, double pv, int width, int height, int imat);  // false when the material has no such cell
  void Remove(int index);                                           // those after it move down
  void SetPivot(int index, double pu, double pv);
  void Clear();  // the material goes as well

 protected:
  bool Deserialize(const kv_Content& content) override;
  void OnComplete(int code) override;

 private:
  bool has(int index) const { return index >= 0 && index < std::ssize(m_file.entries); }

  kv_MaterialSetFile m_file;
  kv_Ref<kv_Resource_Material> m_material;
};

class kv_Resource_MaterialSet final : public kv_Resource_Inst {
 public:
  using kv_Resource_Inst::kv_Resource_Inst;
  kv_Resource_CoreMaterialSet* Core() const { return static_cast<kv_Resource_CoreMaterialSet*>(core()); }

  // Draws an entry with its pivot at the origin. The matrix stays moved: push and pop around it.
  void Render(kv_IRenderer& renderer, int index) const;
};
