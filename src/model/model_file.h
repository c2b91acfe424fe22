#pragma once

#include "base/maths/facing.h"
#include "base/maths/matrix3d.h"
#include "files/engine_file.h"
#include "model/action_key.h"
#include "model/action_records.h"
#include "model/animation_clock.h"
#include "render/color_matrix.h"
#include "render/draw_modes.h"

// A character, a monster or a thing that moves: for each of its actions the frame animations by the direction that it
// faces, and what happens meanwhile. Writing throws std::runtime_error for what the form cannot hold.
struct kv_ModelFile final : kv_EngineFile {
  kv_ModelFile() : kv_EngineFile(kv_EngineFormats::KBIN) {}

  // Around the origin, which is the point that the character stands on.
  kv_Rectangle pickBox{-32, -32, 64, 64}, viewBox{-32, -32, 64, 64};
  kv_Rectangle snapBox{-45, -45, 90, 90};  // the part of its SNAPSHOT that serves as a portrait
  kv_Matrix3D matrix;
  kv_ColorMatrix color;
  kv_Point effectOffset;  // from the anchor in its frames
  int blendMode = kv_BlendMode::Normal;
  std::uint32_t radius = 32;
  std::vector<kv_ModelTimeData> times;

  struct Link {
    std::uint32_t dir = kv_eDIR::LEFTDOWN;
    std::string animation;  // path
    bool isInverted = false;
    std::optional<kv_Rectangle> clip;
  };
  struct Action {
    std::uint32_t key = 0;
    std::vector<Link> links;
    std::vector<kv_AniTimeBlockData> blocks;  // of all its animations; the binary form cannot hold a single one
    std::vector<kv_Signal> signals;
    std::optional<MoverDataBase> mover;
    std::optional<kv_MassAnitimeContainer> mass;
  };
  std::vector<Action> actions;

  // Of reading only.
  bool readsActions = true;  // false: it stops before them, as a server wants it
  bool hasCollision = true;  // false: the XML gave no radius

 private:
  bool readBinary(kv_ByteReader& in, std::uint32_t version) override;
  bool readXml(const pugi::xml_node& body, std::uint32_t version) override;
  void writeBinary(kv_ByteWriter& out) const override;
  void writeXml(pugi::xml_node body) const override;
};
