#pragma once

#include "files/pack_factory.h"
#include "model/model.h"
#include "support/stages/map_game.h"

// The small game on an empty black map, whose view shows (32, 32) to (432, 332), and models of a test's own.
struct FigureStage : MapGame {
  static constexpr const char* MAN = "media/model/man.bin.xml";
  static constexpr std::uint32_t IDLE = kv_FsmType::MakeAnimationType(kv_FsmType::IDLE, 0);
  static constexpr std::uint32_t MOVE = kv_FsmType::MakeAnimationType(kv_FsmType::MOVE, 0);
  static constexpr kv_Vector3D SPOT{232, 132};
  static constexpr kv_Point FOOT{200, 200};  // that spot on the screen

  FigureStage() : MapGame(400, 300) {
    scene.openEmpty(2048, 2048);
    scene.World()->OnSetMove(0, 0);
  }

  // The sample's man with a change, as a file of that name.
  template <class Change>
  std::string model(const std::string& key, Change change) {
    kv_ModelFile file;
    EXPECT_EQ(file.read(kv_PackFactory::INST().OpenFile(MAN)), 0);
    change(file);
    write(key, file.toXml());
    return key;
  }
  std::string brokenModel() const { return write("broken.bin", "not a model"), "broken.bin"; }
  static kv_ModelFile::Action& actionOf(kv_ModelFile& file, std::uint32_t animationType) {
    return *std::ranges::find(file.actions, animationType, &kv_ModelFile::Action::key);
  }

  void play(int ms) {
    for (; ms > 0; ms -= 20) step(20);
  }
  void settle() { game.waitForAll(), game.update(); }
};
