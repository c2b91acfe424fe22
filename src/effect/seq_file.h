#pragma once

#include "effect/seq_layer.h"
#include "files/engine_file.h"

// A sequence effect as its file holds it: layers that play together over one time line, the first at the back.
//   <layers name="spark" vbox="64,64">
//     <picture end="300" material="media/effect/battle.mat.xml" cell="2" pivotX="16" pivotY="16" blend="Additive">
//       <key ms="0" ease="easeOut"/> <key ms="300" y="-40" alpha="0"/>
//     </picture>
//     <owner end="100"> <key addRed="0.5"/> </owner>
//   </layers>
struct kv_SeqEffFile final : kv_EngineFile {
  kv_SeqEffFile() : kv_EngineFile(kv_EngineFormats::KEFF) {}

  std::string label = "label";  // only in XML
  int width = 64, height = 64;  // of the view box
  std::vector<kv_SeqEff_Layer> layers;

 private:
  bool readBinary(kv_ByteReader& in, std::uint32_t version) override;
  bool readXml(const pugi::xml_node& body, std::uint32_t version) override;
  void writeBinary(kv_ByteWriter& out) const override;
  void writeXml(pugi::xml_node body) const override;
};
