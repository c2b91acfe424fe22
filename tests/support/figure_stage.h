#pragma once

#include <gtest/gtest.h>

#include "files/domain.h"
#include "files/pack_factory.h"
#include "fresh_folder.h"
#include "gallery/small_game.h"
#include "model/model.h"
#include "platform/clock.h"
#include "platform/files.h"

// The small game on an empty black map, whose view shows (32, 32) to (432, 332), and models of a test's own.
struct FigureStage : testing::Test {
  static constexpr const char* MAN = "media/model/man.bin.xml";
  static constexpr std::uint32_t IDLE = kv_FsmType::MakeAnimationType(kv_FsmType::IDLE, 0);
  static constexpr std::uint32_t MOVE = kv_FsmType::MakeAnimationType(kv_FsmType::MOVE, 0);
  static constexpr kv_Vector3D SPOT{232, 132};
  static constexpr kv_Point FOOT{200, 200};  // that spot on the screen

  FigureStage() {
    scene.openEmpty(2048, 2048);
    scene.World()->OnSetMove(0, 0);
  }

  // The sample's man with a change, as a file of that name.
  template <class Change>
  std::string model(const std::string& key, Change change) {
    kv_ModelFile file;
    EXPECT_EQ(file.read(kv_PackFactory::INST().OpenFile(MAN)), 0);
    change(file);
    return write(key, file.toXml());
  }
  std::string write(const std::string& key, const std::string& bytes) {
    platform::writeFile(folder.path() + "/" + key, bytes);
    kv_DOMAIN::Refresh();
    return key;
  }
  static kv_ModelFile::Action& actionOf(kv_ModelFile& file, std::uint32_t animationType) {
    return *std::ranges::find(file.actions, animationType, &kv_ModelFile::Action::key);
  }

  void play(int ms) {
    for (; ms > 0; ms -= 20) clock.advance(20), game.update();
  }
  void settle() { game.waitForAll(), game.update(); }

  platform::TestClock clock;
  FreshFolder folder;
  SmallGame game{{.width = 400, .height = 300, .folder = folder.path()}};
  SmallScene& scene = game.scene();
};
