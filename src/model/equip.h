#pragma once

#include <map>

#include "model/material_set.h"
#include "render/color_matrix.h"

// What a piece of equipment puts on a character: pictures and colours for some of the character's parts, pairs of parts
// that change places in the drawing order, and parts to hide. equip_manager.h puts it on.

struct kv_EquipFile final : kv_EngineFile {
  kv_EquipFile() : kv_EngineFile(kv_EngineFormats::KEQB) {}

  struct Part {
    std::string slot, materialSet;  // id and path
    kv_ColorMatrix color;
    std::string swap;  // the part with which it changes places, or ""
  };
  std::vector<Part> parts;
  std::vector<std::string> hidden;

 private:
  bool readBinary(kv_ByteReader& in, std::uint32_t version) override;
  bool readXml(const pugi::xml_node& body, std::uint32_t version) override;
  void writeBinary(kv_ByteWriter& out) const override;
  void writeXml(pugi::xml_node body) const override;
};

class kv_Resource_CoreEquip final : public kv_Resource_Core {
 public:
  using kv_Resource_Core::kv_Resource_Core;
  void dispose() override;

  struct Part {
    kv_Ref<kv_Resource_MaterialSet> set;  // none when there is no such file: nothing is drawn then
    kv_ColorMatrix color;
  };
  const std::map<std::string, Part>& Parts() const { return m_parts; }  // by ids in lower case
  const std::map<std::string, std::string>& GetSwapMap() const { return m_swaps; }
  const std::vector<std::string>& GetHideList() const { return m_hidden; }

 protected:
  bool Deserialize(const kv_Content& content) override;

 private:
  void add(const kv_EquipFile::Part& part);
  std::map<std::string, Part> m_parts;
  std::map<std::string, std::string> m_swaps;
  std::vector<std::string> m_hidden;
};

class kv_Resource_Equip final : public kv_Resource_Inst {
 public:
  using kv_Resource_Inst::kv_Resource_Inst;
  kv_Resource_CoreEquip* Core() const { return static_cast<kv_Resource_CoreEquip*>(core()); }
};
