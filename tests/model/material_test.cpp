#include "model/material.h"

#include <gtest/gtest.h>

#include "base/pictures/bitmap_helper.h"
#include "files/content.h"
#include "model/material_set.h"
#include "platform/files.h"
#include "resource/atlas_factory.h"
#include "support/stages/resource_stage.h"

namespace {

constexpr const char* ATLASES =
    "<kv><atlas_config><regexpgroup key='Icon'><regexp pattern='atlas/' options='i' OP='OR'/></regexpgroup>"
    "</atlas_config></kv>";

kv_Content contentOf(std::string bytes) { return {.bytes = std::make_shared<std::string>(std::move(bytes))}; }
kv_Content documentOf(std::string text) {
  std::string message;
  return {.xml = kv_ParseXml(std::move(text), message)};
}
std::string documentOf(const std::string& version, const std::string& material) {
  return "<any><start><version>" + version + "</version></start><end>" + material + "</end></any>";
}

// Four squares of one colour each, and one that was deleted, over a picture of 32 pixels.
kv_MaterialFile squares(const std::string& texture, double invLocalScale = 1) {
  kv_MaterialFile file;
  file.texture = texture;
  file.width = file.height = 32;
  file.invLocalScale = invLocalScale;
  file.add(0, 0, 16, 16, "red");
  file.add(16, 0, 16, 16, "green");
  file.cells.push_back({.isDeletedMark = true});
  file.add(0, 0, 32, 32, "all");
  return file;
}

TEST(MaterialFile, BothFormsHoldTheSame) {
  kv_MaterialFile file = squares("media/parts.png", 0.5);
  file.mask = "media/parts.raw";
  file.bgColor = 0x00C0FFEE;
  for (const kv_Content& content : {contentOf(file.toBinary()), documentOf(file.toXml())}) {
    kv_MaterialFile read;
    ASSERT_EQ(read.read(content), 0);
    EXPECT_EQ(read.toBinary(), file.toBinary());
  }
  EXPECT_EQ(file.toBinary().size(), 16 + 16 + 2 + 15 + 2 + 15 + 4 + 4 * 49u);
  for (std::size_t size = 0; size < file.toBinary().size(); ++size) {
    kv_MaterialFile cut;
    EXPECT_LT(cut.read(contentOf(file.toBinary().substr(0, size))), 0) << size;
  }
}

TEST(MaterialFile, CellsAreCutByTheStatedSize) {
  kv_MaterialFile file;
  ASSERT_EQ(file.read(documentOf(documentOf(
                "1.0.0",
                "<materials res='a.png' width='128' height='256' bgColor='0xff' localScaled='0'>"
                "<!-- parts --><any x='16' width='32' height='64'/><any deleted_mark='true'/></materials>"))),
            0);
  EXPECT_EQ(file.bgColor, 0xFFFFFFu);  // not in files this old
  EXPECT_EQ(file.invLocalScale, 1);
  ASSERT_EQ(file.cells.size(), 2u);
  const kv_MaterialUV& cell = file.cells[0];
  EXPECT_EQ((std::vector{cell.u0, cell.u1, cell.v0, cell.v1}), (std::vector{0.125, 0.375, 0.0, 0.25}));
  EXPECT_TRUE(file.cells[1].isDeletedMark);
}

class Materials : public testing::Test {
 protected:
  Materials() {
    const auto picture = kv_Make<platform::Bitmap>(32, 32, true, 0xFFFFFF00);
    picture->fillRect({0, 0, 16, 16}, 0xFFFF0000);
    picture->fillRect({16, 0, 16, 16}, 0xFF00FF00);
    picture->fillRect({0, 16, 16, 16}, 0xFF0000FF);
    for (const std::string place : {"own/", "atlas/"}) {
      qd_BitmapHelper::SaveToFile(*picture, stage.path(place + "squares.png"));
      write(place + "squares.mat.xml", squares(place + "squares.png").toXml());
      write(place + "half.mat", squares(place + "squares.png", 2).toBinary());
    }
  }
  ~Materials() override { kv_ResourceFactory::disposeAll(), atlas->dispose(); }

  void write(const std::string& key, const std::string& bytes) { platform::writeFile(stage.path(key), bytes); }
  static kv_Ref<kv_Resource_Material> ask(const std::string& key) {
    return kv_ResourceFactory::Create<kv_Resource_Material>(key, kv_ResourceType::MATERIAL);
  }
  template <class Draw>
  std::string drawn(Draw draw) {
    return stage.drawn([&] { draw(*stage.renderer); });
  }

  ResourceStage stage{
      {{kv_ResourceType::TEXTURE, kv_KindOf<kv_Resource_CoreTexture, kv_Resource_Texture>()},
       {kv_ResourceType::RAW_TEXTURE, kv_KindOf<kv_Resource_CoreRawTexture, kv_Resource_RawTexture>()},
       {kv_ResourceType::MATERIAL, kv_KindOf<kv_Resource_CoreMaterial, kv_Resource_Material>()},
       {kv_ResourceType::MATERIALSET, kv_KindOf<kv_Resource_CoreMaterialSet, kv_Resource_MaterialSet>()}}};
  kv_Ref<kv_AtlasFactory> atlas = kv_Make<kv_AtlasFactory>(kv_AtlasConfig::fromXml(ATLASES));
};

TEST_F(Materials, CellsLookAlikeWhereverTheirPictureLies) {
  for (const std::string place : {"own/", "atlas/"}) {
    SCOPED_TRACE(place);
    const auto material = ask(place + "squares.mat.xml"), half = ask(place + "half.mat");
    EXPECT_EQ(drawn([&](auto& to) { material->Render(to, 3); }), "");
    EXPECT_EQ(material->GetScaleFitX(0, 8), 0);
    ASSERT_TRUE(stage.loaded());
    EXPECT_EQ(material->Core()->Texture()->Core()->AtlasBuffer() != nullptr, place == "atlas/");

    for (int loss = 0; loss < 2; ++loss) {
      EXPECT_EQ(drawn([&](auto& to) { material->Render(to, 3); }), "rrgg/rrgg/bbyy/bbyy");
      EXPECT_EQ(drawn([&](auto& to) { half->Render(to, 3); }), "rg/by");
      EXPECT_EQ(drawn([&](auto& to) { half->Render(to, 0), material->Render(to, 3); }), "rg/by");  // the scale stays
      EXPECT_EQ(drawn([&](auto& to) { half->RenderUtil(to, 1, 8, 0, 4, 1), half->RenderUtil(to, 0, 0, 0); }), "rgggg");
      EXPECT_EQ(drawn([&](auto& to) { material->RenderUtil(to, 3, 8, 8, -1, -0.5); }), "/ yybb/ ggrr");
      EXPECT_EQ(drawn([&](auto& to) { half->RenderUtil(to, 3, 8, 0, -1, 1); }), " gr/ yb");
      for (const int index : {-1, 2, 4})
        EXPECT_EQ(drawn([&](auto& to) { material->Render(to, index), material->RenderUtil(to, index, 0, 0); }), "");
      ASSERT_TRUE(stage.screen.loseContext());
    }
    EXPECT_EQ(half->GetScaleFitX(0, 24), 3);
    EXPECT_EQ(half->GetScaleFitY(3, 8), 0.5);
    EXPECT_EQ(half->GetScaleFitY(2, 8), 0);
    EXPECT_EQ(material->Get(1, false)->u0, 0.5);
    EXPECT_EQ(material->Get(1)->width, 16);
  }
}

TEST_F(Materials, BringTheirMaskForPicking) {
  kv_MaterialFile masked = squares("own/squares.png");
  masked.mask = "own/squares.raw";
  write("own/masked.mat", masked.toBinary());
  write("own/squares.raw", std::string("\x08\0\0\0\x01\0\0\0\x05", 9));
  const auto material = ask("own/masked.mat"), plain = ask("own/squares.mat.xml");
  ASSERT_TRUE(stage.loaded());
  EXPECT_EQ(material->Core()->CompressedRaw()->GetPixel(2, 0), 1);
  EXPECT_EQ(plain->Core()->CompressedRaw(), nullptr);
}

TEST_F(Materials, BrokenOnesFailAndDrawNothing) {
  kv_MaterialFile lost = squares("own/nothing.png");
  write("lost.mat", lost.toBinary());
  const std::pair<const char*, const char*> documents[] = {
      {"none.mat.xml", ""},
      {"empty.mat.xml", "<materials res='own/squares.png' width='32' height='32'/>"},
      {"flat.mat.xml", "<materials res='own/squares.png' width='32'><any/></materials>"},
      {"bare.mat.xml", "<materials width='32' height='32'><any/></materials>"}};
  std::vector<kv_Ref<kv_Resource_Material>> materials{ask("lost.mat")};
  for (const auto& [name, body] : documents) {
    write(name, documentOf("1.1.1", body));
    kv_DOMAIN::Refresh();
    materials.push_back(ask(name));
  }
  ASSERT_TRUE(stage.loaded());
  for (const auto& material : materials) {
    EXPECT_EQ(material->Core()->GetLastError(), kv_ResourceError::Decode) << material->Core()->GetURL();
    EXPECT_EQ(drawn([&](auto& to) { material->Render(to, 0); }), "");
  }
}

TEST_F(Materials, SetsHoldTheirCellsByThePivot) {
  for (const std::string place : {"own/", "atlas/"}) {
    kv_MaterialSetFile file;
    file.material = place + "squares.mat.xml";
    file.entries = {{.imat = 3}, {.pivot_u = 0.5, .pivot_v = 1, .imat = 1}, {.imat = 9}};
    write(place + "set.xml", file.toXml());
    write(place + "set.matset", file.toBinary());
    for (const std::string name : {"set.xml", "set.matset"}) {
      SCOPED_TRACE(place + name);
      kv_DOMAIN::Refresh();
      const auto set = kv_ResourceFactory::Create<kv_Resource_MaterialSet>(place + name, kv_ResourceType::MATERIALSET);
      ASSERT_TRUE(stage.loaded());
      const auto at = [&](int index) {
        return drawn([&](auto& to) {
          kv_MatrixStack::Current().prependTranslation(24, 24);
          set->Render(to, index);
        });
      };
      EXPECT_EQ(at(0), "///   rrgg/   rrgg/   bbyy/   bbyy");
      EXPECT_EQ(at(1), "/  gg/  gg");
      for (const int index : {-1, 2, 3}) EXPECT_EQ(at(index), "");
      EXPECT_EQ(set->Core()->mMaterialSetList()[1].height, 16);
    }
  }
}

TEST_F(Materials, SetsNeedAMaterialPathAndTheRightMagic) {
  write("other.matset", squares("own/squares.png").toBinary());
  write("bare.xml", documentOf("1.0.0", "<matsetlist material=''><matset px='0' py='0' imat='0'/></matsetlist>"));
  kv_MaterialSetFile nothing;
  nothing.material = "None";
  nothing.entries = {{}};
  write("nothing.matset", nothing.toBinary());
  std::string errors;
  for (const char* name : {"other.matset", "bare.xml", "nothing.matset"}) {
    const auto set = kv_ResourceFactory::Create<kv_Resource_MaterialSet>(name, kv_ResourceType::MATERIALSET);
    ASSERT_TRUE(stage.loaded());
    errors += std::to_string(set->Core()->GetLastError()) + ' ';
    EXPECT_EQ(drawn([&](auto& to) { set->Render(to, 0); }), "");
  }
  EXPECT_EQ(errors, "-99791 -99791 0 ");
}

}  // namespace
