#include "model/mesh_ani.h"

#include <gtest/gtest.h>

#include "base/pictures/bitmap_helper.h"
#include "files/content.h"
#include "model/equip_manager.h"
#include "platform/files.h"
#include "render/scissor.h"
#include "support/stages/resource_stage.h"

namespace {

constexpr double SPOT = ResourceStage::SPOT;

kv_Content xml(const std::string& text) {
  std::string message;
  return {.xml = kv_ParseXml(text, message)};
}
kv_Content binary(const std::string& bytes) { return {.bytes = std::make_shared<std::string>(bytes)}; }

TEST(MeshAniFile, ShowsFramesInStepsOf50Ms) {
  const std::pair<std::vector<double>, std::vector<int>> cases[] = {
      {{100, 100, 100}, {0, 0, 1, 1, 2, 2, 2}},
      {{30, 30, 30, 30}, {0, 1, 1}},
      {{50, 0}, {0, 0}},
      {{0, 50}, {1, 1}},
      {{700}, {0}},
      {{10, 10}, {0}},
  };
  for (const auto& [delays, table] : cases) {
    kv_MeshAniFile file;
    for (const double ms : delays) file.frames.push_back({ms}), file.total += int(ms);
    EXPECT_EQ(file.frameCounter(), table) << delays.size() << " frames of " << delays[0];
  }
}

TEST(MeshAniFile, RefusesWhatCannotPlay) {
  const auto read = [](const std::string& version, const std::string& body) {
    return kv_MeshAniFile().read(xml("<kv><header><magiccode>KANI</magiccode><version>" + version +
                                     "</version></header><body>" + body + "</body></kv>"));
  };
  const std::string frame = "<frameANI ms='100' treeid='0'><frameMesh/></frameANI>";
  EXPECT_EQ(read("3.0.0", frame), 0);
  for (const std::string version : {"3.0.1", "2.0.0", "1.0.0"}) EXPECT_EQ(read(version, frame), -1) << version;
  for (const char* body : {"", "<frameANI ms='100'/>", "<frameANI ms='-1'><frameMesh/></frameANI>",
                           "<frameANI ms='4000000'><frameMesh/></frameANI>"})
    EXPECT_EQ(read("3.0.0", body), -1) << body;
  for (const std::string nodes : {"<node id='1' parent='2'/><node id='2'/>", "<node id='1' parent='1'/>"})
    EXPECT_EQ(read("3.0.0", "<tree>" + nodes + "</tree>" + frame), -1) << nodes;

  kv_MeshAniFile file;
  EXPECT_EQ(kv_MeshAniFile().read(binary(file.toBinary())), -1);  // no frame
  file.frames.push_back({100, 0, "m", {{.node = 0}}});
  for (const int total : {-1, 0x7FFFFFFF}) {
    file.total = total;
    EXPECT_EQ(kv_MeshAniFile().read(binary(file.toBinary())), -1) << total;
  }
  file.total = 100;
  const std::string whole = file.toBinary();
  EXPECT_EQ(kv_MeshAniFile().read(binary(whole)), 0);
  for (std::size_t size = 0; size < whole.size(); ++size)
    EXPECT_LT(kv_MeshAniFile().read(binary(whole.substr(0, size))), 0) << size;
}

TEST(MeshAniFile, RefusesTreesThatWouldTakeSecondsToPlace) {
  const auto read = [](int nodes, int frames) {
    kv_MeshAniFile file;
    file.trees = {{0}, {1}};
    for (kv_MeshTree& tree : file.trees)
      for (int i = 0; i < nodes; ++i) tree.nodes.push_back({i, i - 1});
    for (int i = 0; i < frames; ++i) file.frames.push_back({50, i % 2});
    return kv_MeshAniFile().read(binary(file.toBinary()));
  };
  EXPECT_EQ(read(500, 1000), 0);
  EXPECT_EQ(read(5000, 2), -1);
  EXPECT_EQ(read(500, 5000), -1);
}

// Squares of one spot in four colours: red 0, green 1, blue 2, yellow 3. The body is dressed as "suit", the head as
// "hat"; both have a cell of their own.
class MeshAni : public testing::Test {
 protected:
  MeshAni() {
    const auto picture = kv_Make<platform::Bitmap>(32, 8, true, 0);
    kv_MaterialFile material;
    material.texture = "cells.png", material.width = 32, material.height = 8;
    for (int i = 0; i < 4; ++i) {
      picture->fillRect({i * 8, 0, 8, 8}, std::array{0xFFFF0000, 0xFF00FF00, 0xFF0000FF, 0xFFFFFF00}[std::size_t(i)]);
      material.add(i * 8, 0, 8, 8);
    }
    qd_BitmapHelper::SaveToFile(*picture, stage.path("cells.png"));
    stage.write("cells.mat", material.toBinary());
    stage.write("data_csv/partsslottable.csv", "suit,Suit\r\nhat,Hat\r\n");
    manager = kv_Make<kv_EquipManager>();
    args = manager->CreateEquip();

    file.trees = {{0, {{0, -1, "suit"}, {1, 0, "hat"}, {2, 1, "nose"}, {3, 0, "effect"}}}};
    file.frames = {{100, 0, "cells.mat", {body, head, nose, {.node = 3, .at = {1, 0, 0, 1, 3, 4}}}},
                   {100, 0, "", {{.node = 0, .at = {2, 0, 0, 1, 2 * SPOT, SPOT}}, head, nose}}};
    file.total = 200;
  }
  ~MeshAni() override { manager->dispose(); }

  kv_Ref<kv_Resource_MeshANI> load(const std::string& name, const std::string& bytes) {
    stage.write(name, bytes);
    const auto animation = kv_ResourceFactory::Create<kv_Resource_MeshANI>(name, kv_ResourceType::MESHANI);
    EXPECT_TRUE(stage.loaded());
    return animation;
  }
  // Shows a cell on each of these parts; a hat stands on its pivot.
  void sew(const std::string& name, std::map<std::string, int> parts, const std::string& swap = "") {
    kv_EquipFile equip;
    for (const auto& [slot, cell] : parts) {
      kv_MaterialSetFile set;
      set.material = "cells.mat";
      set.entries = {{.imat = 1}, {.pivot_v = slot == "hat" ? 1.0 : 0.0, .imat = cell}};
      stage.write(name + slot + ".set", set.toBinary());
      equip.parts.push_back({slot, name + slot + ".set", {}, swap});
    }
    stage.write(name, equip.toBinary());
  }
  void wear(const std::string& name) {
    EXPECT_TRUE(manager->TryToEquip(args->GetEquipID(), name, nullptr));
    EXPECT_TRUE(stage.loaded());
  }
  std::string drawn(kv_Resource_MeshANI& animation, const kv_IRenderableArgs* equip = nullptr) {
    return stage.drawn([&] { animation.Render(*stage.renderer, equip); });
  }

  ResourceStage stage{
      {{kv_ResourceType::TEXTURE, kv_KindOf<kv_Resource_CoreTexture, kv_Resource_Texture>()},
       {kv_ResourceType::MATERIAL, kv_KindOf<kv_Resource_CoreMaterial, kv_Resource_Material>()},
       {kv_ResourceType::MATERIALSET, kv_KindOf<kv_Resource_CoreMaterialSet, kv_Resource_MaterialSet>()},
       {kv_ResourceType::EQUIP, kv_KindOf<kv_Resource_CoreEquip, kv_Resource_Equip>()},
       {kv_ResourceType::MESHANI, kv_KindOf<kv_Resource_CoreMeshANI, kv_Resource_MeshANI>()}}};
  kv_Ref<kv_EquipManager> manager;
  kv_Ref<kv_EquipArgs> args;
  kv_MeshAniFile file;
  // The body two spots wide, the head on its left half and above, the nose to the right of the head and behind it.
  const kv_MeshPose body{.node = 0, .cell = 0, .entry = 1, .at = {2, 0, 0, 1, SPOT, 2 * SPOT}, .depth = 1};
  const kv_MeshPose head{.node = 1, .cell = 1, .entry = 1, .pivot = {0, 8}, .at = {0.5, 0, 0, 2, 0, SPOT}, .depth = 2};
  const kv_MeshPose nose{.node = 2, .cell = 3, .pivot = {0, 8}, .at = {2, 0, 0, 1, 0, 0}, .depth = 0};
};

TEST_F(MeshAni, PartsHangOnEachOtherAndCoverThoseBehind) {
  for (const auto& [name, bytes] : {std::pair("a.ani", file.toBinary()), {"a.ani.xml", file.toXml()}}) {
    const auto animation = load(name, bytes);
    EXPECT_EQ(drawn(*animation), "/ gy/ gr") << name;
    animation->TimeController().Update(0.1);
    EXPECT_EQ(drawn(*animation), "  gy/  gy") << name;  // the body shows nothing, and moves them all the same
    animation->TimeController().Reset();
    const auto& anchor = animation->GetCurFrame()->GetEffectPartsMatrix();
    EXPECT_EQ(anchor.origin()[0], SPOT + 2 * 3);
    EXPECT_EQ(anchor.origin()[1], 2 * SPOT + 4);
  }
}

TEST_F(MeshAni, TheForemostPartUnderAPointIsPicked) {
  const auto animation = load("a.ani", file.toBinary());
  const kv_Resource_CoreMeshANI& core = *animation->Core();
  std::string picked;
  for (const double y : {0.5, 1.5, 2.5})
    for (const double x : {0.5, 1.5, 2.5}) {
      const auto* node = core.GetPickNodeAt(0, {x * SPOT, y * SPOT}, nullptr, false);
      picked += node ? std::to_string(node->GetNodeId()) : ".";
    }
  EXPECT_EQ(picked, "....12.10");                                                      // as it is drawn
  EXPECT_EQ(core.GetPickNodeAt(0, {1.5 * SPOT, 1.5 * SPOT}, nullptr, true), nullptr);  // these cells have no mask
  EXPECT_EQ(core.GetPickNodeAt(2, {1.5 * SPOT, 1.5 * SPOT}, nullptr, false), nullptr);
  EXPECT_EQ(core.FindLastDepthAt(0), head.depth);
}

TEST_F(MeshAni, ClothesTakeThePlaceOfParts) {
  sew("blue", {{"suit", 2}});
  sew("red", {{"hat", 0}});
  sew("hood", {{"hat", 0}}, "suit");
  const auto animation = load("a.ani", file.toBinary());
  EXPECT_EQ(drawn(*animation, args.get()), "/ yy/ yy");  // only the nose cannot be dressed
  wear("blue");
  EXPECT_EQ(drawn(*animation, args.get()), "/ yy/ bb");
  wear("red");
  EXPECT_EQ(drawn(*animation, args.get()), "/ ry/ rb");
  wear("hood");  // behind the suit
  EXPECT_EQ(drawn(*animation, args.get()), "/ ry/ bb");
  manager->DestoryForce();
  EXPECT_EQ(drawn(*animation, args.get()), "/ yy/ yy");
  EXPECT_EQ(drawn(*animation), "/ gy/ gr");
}

TEST_F(MeshAni, IsMirroredAndClippedWithinItsOwner) {
  sew("blue", {{"suit", 2}, {"hat", 1}});
  wear("blue");
  const auto animation = load("a.ani", file.toBinary());
  const auto drawnAt32 = [&](const kv_IRenderableArgs* equip) {
    return stage.drawn([&] {
      const kv_Pushed pushed(kv_Matrix3D::translation(32, 0), {});
      animation->Render(*stage.renderer, equip);
      stage.renderer->FillRect(56, 56, 8, 8, 0xFFFF0000);  // what comes later is not clipped
    });
  };
  animation->SetInvertHor(true);
  animation->SetInvertHor(true);
  EXPECT_EQ(drawnAt32(nullptr), "/ yg/ rg/////       r");
  EXPECT_EQ(drawnAt32(args.get()), "/ yg/ bg/////       r");
  // The left half of the animation's own space is the right half of the owner's.
  animation->SetClipRect(true, {SPOT, 0, SPOT, 64});
  EXPECT_EQ(drawnAt32(nullptr), "/  g/  g/////       r");
  EXPECT_EQ(drawnAt32(args.get()), "///////       r");
  animation->SetClipRect(true, {-2 * SPOT, 0, SPOT, 64});
  EXPECT_EQ(drawnAt32(args.get()), "/  g/  g/////       r");
  animation->SetClipRect(true, {500, 500, 10, 10});  // off the screen
  EXPECT_EQ(drawnAt32(args.get()), "///////       r");
  animation->SetClipRect(true, {0, 0, 0, 64});  // none
  EXPECT_EQ(drawnAt32(nullptr), "/ yg/ rg/////       r");
}

TEST_F(MeshAni, ClipsWithinWhatClipsAlready) {
  const auto animation = load("a.ani", file.toBinary());
  animation->SetClipRect(true, {0, 0, 64, 2 * SPOT});
  EXPECT_EQ(stage.drawn([&] {
    const kv_PushedScissor list(*stage.renderer, {2 * SPOT, 0, 32, 32});
    animation->Render(*stage.renderer);
    stage.renderer->FillRect(0, 0, 64, 8, 0xFFFF0000);
  }),
            "  rrrr/  y");
}

TEST_F(MeshAni, OldFilesHaveATreeInEachFrame) {
  const auto animation =
      load("old.ani.xml",
           "<kv><header><magiccode>KANI</magiccode><version>2.0.1</version></header><body>"
           "<frameANI ms='100'><frameMesh material='cells.mat'>"
           "<pose id='7' cell='0' at='1,0,0,1,8,8'/><pose id='9' parent='7' cell='2' at='1,0,0,1,8,0'/>"
           "</frameMesh></frameANI></body></kv>");
  EXPECT_EQ(drawn(*animation), "/ rb");
}

TEST_F(MeshAni, SpeedWaitsForTheFile) {
  stage.write("a.ani", file.toBinary());
  const auto animation = kv_ResourceFactory::Create<kv_Resource_MeshANI>("a.ani", kv_ResourceType::MESHANI);
  animation->SetTimeScaleToSec(50);
  EXPECT_EQ(drawn(*animation), "");
  ASSERT_TRUE(stage.loaded());
  EXPECT_EQ(animation->TimeController().TimeScale(), 4);
  animation->dispose();
  EXPECT_EQ(drawn(*animation), "");
}

TEST_F(MeshAni, FramesAreAddedAndRemoved) {
  const auto animation = load("a.ani", file.toBinary());
  auto& core = *animation->Core();
  const auto frame = std::make_shared<kv_FrameMeshSegmentANI>(
      50, core.Get(0)->Material(),
      std::vector<kv_NodeDataRenderable>{{.iMaterial = 2, .depth = 5}, {.iMaterial = 0, .depth = 1}});
  core.AddAt(frame, 0);
  core.RefreshFrameCounter();
  EXPECT_EQ(drawn(*animation), "r");
  core.SortByDepthOrderAt(0);
  EXPECT_EQ(drawn(*animation), "b");
  EXPECT_EQ(core.TotalTick(), 250);
  EXPECT_EQ(core.FrameAt(150), 2);

  core.RemoveAt(3);
  core.RemoveAt(0);
  EXPECT_FALSE(core.Has(frame));
  EXPECT_EQ(core.TotalTick(), 200);
  EXPECT_EQ(drawn(*animation->Clone()), "/ gy/ gr");
}

}  // namespace
