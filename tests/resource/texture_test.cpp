/*
 * Draws textures onto the stage's screen and compares the outcome as text, in which a letter
 * covers 8 pixels each way and a slash ends a row. The fixture writes one four-coloured picture as
 * PNG and as ATF, under own/ and under atlas/, so that the same text is expected whatever the
 * place or format. Asking for a texture does not wait for it: stage.loaded() has to come before
 * the results are looked at.
 */
#include "resource/texture.h"

#include <gtest/gtest.h>

#include "base/pictures/bitmap_helper.h"
#include "platform/files.h"
#include "resource/atlas_factory.h"
#include "server/http_server.h"
#include "support/stages/resource_stage.h"

namespace {

using platform::Bitmap;
using Texture = kv_Ref<kv_Resource_Texture>;

constexpr const char* CONFIG =
    "<kv><atlas_config><regexpgroup key='Icon'><regexp pattern='atlas/' options='i' OP='OR'/></regexpgroup>"
    "</atlas_config></kv>";

// Red and green over blue and yellow.
kv_Ref<Bitmap> fourColours(int width, int height) {
  const auto picture = kv_Make<Bitmap>(width, height, true, 0xFFFFFF00);
  picture->fillRect({0, 0, width / 2, height / 2}, 0xFFFF0000);
  picture->fillRect({width / 2, 0, width / 2, height / 2}, 0xFF00FF00);
  picture->fillRect({0, height / 2, width / 2, height / 2}, 0xFF0000FF);
  return picture;
}

std::string containerOf(const Bitmap& picture) {
  // Stores a side as its exponent, 32 as 5. Sides must be powers of two: 24 would turn into 3,
  // which means 8.
  const auto power = [](int side) { return char(std::countr_zero(unsigned(side))); };
  const auto& bytes = picture.pixels().bytes;
  // The explicit length keeps the four zero bytes, at the first of which a C string would end. The
  // pixels follow after 10 bytes of header.
  return std::string("ATF\0\0\0\0", 7) + power(picture.width()) + power(picture.height()) + '\1' +
         std::string(bytes.begin(), bytes.end());
}

class Textures : public testing::Test {
 protected:
  Textures() {
    for (const std::string place : {"own/", "atlas/"}) {
      qd_BitmapHelper::SaveToFile(*fourColours(32, 32), stage.path(place + "picture.png"));
      platform::writeFile(stage.path(place + "container.atf"), containerOf(*fourColours(32, 32)));
    }
  }
  // Runs before the members are destroyed, so the atlas is disposed while the stage still exists.
  ~Textures() override { atlas->dispose(); }

  static Texture ask(const std::string& key, kv_Ref<kv_IBase> parameter = nullptr) {
    return kv_ResourceFactory::Create<kv_Resource_Texture>(key, kv_ResourceType::TEXTURE, {.coreParameter = parameter});
  }

  ResourceStage stage{{{kv_ResourceType::TEXTURE, kv_KindOf<kv_Resource_CoreTexture, kv_Resource_Texture>()}}};
  kv_Ref<kv_AtlasFactory> atlas = kv_Make<kv_AtlasFactory>(kv_AtlasConfig::fromXml(CONFIG));
};

TEST_F(Textures, LookAlikeWhereverTheyLieAndAfterALostContext) {
  // Differs from atlas/picture.png in case alone, and both must share one core. Before the load is
  // done, drawing leaves the screen empty instead of failing.
  const auto first = ask("atlas/PICTURE.png");
  EXPECT_EQ(stage.drawn([&] { first->RenderUV(*stage.renderer, 0, 0, 1, 1); }), "");
  std::vector<Texture> textures{ask("own/picture.png"), ask("own/container.atf"), ask("atlas/picture.png"),
                                ask("atlas/container.atf")};
  ASSERT_TRUE(stage.loaded());
  EXPECT_EQ(textures[2]->Core(), first->Core());

  for (int loss = 0; loss < 3; ++loss) {
    for (const Texture& texture : textures) {
      SCOPED_TRACE(texture->Core()->GetURL() + " after losses: " + std::to_string(loss));
      const kv_AtlasSpace* space = texture->Core()->AtlasBuffer();
      EXPECT_EQ(space != nullptr, texture->Core()->GetURL().starts_with("atlas/"));
      // RenderUtil counts across the whole atlas, so it gets the picture's place there; RenderUV
      // and RenderIcon count within the picture.
      const kv_UV all = space ? space->atlasUV() : kv_UV();
      const auto util = [&](int x, int y, double xScale, double yScale) {
        return stage.drawn(
            [&] { texture->RenderUtil(*stage.renderer, all.u0, all.v0, all.u1, all.v1, x, y, xScale, yScale); });
      };
      const auto icon = [&](int size, int index, double scale) {
        return stage.drawn([&] { texture->RenderIcon(*stage.renderer, size, index, 0, 0, scale, std::abs(scale)); });
      };
      EXPECT_EQ(stage.drawn([&] { texture->RenderUV(*stage.renderer, 0, 0, 1, 1); }), "rrgg/rrgg/bbyy/bbyy");
      EXPECT_EQ(stage.drawn([&] { texture->RenderUV(*stage.renderer, 0.5, 0, 1, 0.75); }), "gg/gg/yy");
      // An offset of 8 is one blank letter, one of 16 two empty rows. A negative scale mirrors the
      // picture in place, without moving its left edge.
      EXPECT_EQ(util(8, 16, 1, 1), "// rrgg/ rrgg/ bbyy/ bbyy");
      EXPECT_EQ(util(8, 0, -1, 1), " ggrr/ ggrr/ yybb/ yybb");
      EXPECT_EQ(util(0, 0, 0.5, -0.5), "by/rg");
      // Size -1 takes the whole picture as one icon. Doubled, it is eight letters wide and high,
      // of which the screen shows seven.
      EXPECT_EQ(icon(-1, 0, 2), "rrrrggg/rrrrggg/rrrrggg/rrrrggg/bbbbyyy/bbbbyyy/bbbbyyy");
      EXPECT_EQ(icon(-1, 0, -1), "ggrr/ggrr/yybb/yybb");
      // Icons of 16 pixels lie two to a row here, so index 2 starts the second row: the blue
      // quarter.
      EXPECT_EQ(icon(16, 2, 1), "bb/bb");
    }
    ASSERT_TRUE(stage.screen.loseContext());
  }

  // Weak, so that the test does not keep the device texture alive itself. The handle in first
  // outlives the forced destruction and must then draw nothing.
  const kv_Weak<kv_TextureProxy> own = textures[0]->Core()->DeviceTexture();
  textures.clear();
  kv_ResourceFactory::DestoryForce();
  EXPECT_FALSE(own.lock());
  EXPECT_EQ(kv_ResourceFactory::count().cores, 0);
  EXPECT_EQ(stage.drawn([&] { first->RenderUV(*stage.renderer, 0, 0, 1, 1); }), "");
}

TEST_F(Textures, WhatCannotBeShownEndsItsLoad) {
  platform::writeFile(stage.path("own/damaged.png"), "\x89PNG\r\n");
  platform::writeFile(stage.path("own/short.atf"), containerOf(*fourColours(8, 8)).substr(0, 100));
  platform::writeFile(stage.path("own/end.atf"), "ATF");
  qd_BitmapHelper::SaveToFile(*kv_Make<Bitmap>(1, 8), stage.path("own/line.png"));
  qd_BitmapHelper::SaveToFile(*fourColours(24, 32), stage.path("atlas/odd.png"));
  // The exception must end as a Decode error of this one texture and not escape from the loader.
  const auto broken = kv_Make<kv_TextureParameter>();
  broken->DecordingBitmapData = [](const auto&) -> kv_Ref<Bitmap> { throw std::runtime_error("no such picture"); };

  const std::vector<Texture> failing{ask("own/damaged.png"), ask("own/short.atf"), ask("own/end.atf"),
                                     ask("own/picture.png", broken)};
  const auto line = ask("own/line.png"), odd = ask("atlas/odd.png");
  ASSERT_TRUE(stage.loaded());
  for (const Texture& texture : failing) {
    EXPECT_TRUE(texture->Core()->IsTag(kv_VitalType::ERROR)) << texture->Core()->GetURL();
    EXPECT_EQ(texture->Core()->GetLastError(), kv_ResourceError::Decode);
  }
  EXPECT_TRUE(line->IsReady());
  EXPECT_EQ(stage.drawn([&] { line->RenderUV(*stage.renderer, 0, 0, 1, 1); }), "");
  EXPECT_EQ(odd->Core()->AtlasBuffer(), nullptr);  // it would cover its neighbours
  EXPECT_EQ(odd->Core()->ImageWidth(), 24);
}

TEST_F(Textures, AreNotUploadedForASceneThatIsOver) {
  const auto late = ask("own/picture.png");
  const kv_Ref<kv_Resource_CoreTexture> core = late->Core();
  // Stops the load halfway, in the state CREATING. What was under way must finish without giving
  // the core a picture.
  ASSERT_TRUE(turnsUntil([&] { return core->IsTag(kv_VitalType::CREATING); }));
  kv_ResourceFactory::DestoryForce();
  ASSERT_TRUE(stage.loaded());
  EXPECT_EQ(core->ImageWidth(), 0);
}

TEST_F(Textures, ComeFromTheWebOnce) {
  const std::string file = *platform::readFile(stage.path("own/picture.png"));
  const auto encoded = platform::encodePng(kv_Make<Bitmap>(2100, 2100)->pixels());  // might be another player's
  const std::string vast(encoded.begin(), encoded.end());
  // The exact comparison also shows that case and query reach the server unchanged, though keys
  // are matched without case.
  auto server = std::make_unique<HttpServer>([&](const HttpServer::Request& request) {
    if (request.target == "/atlas/Banner.PNG?id=7") return HttpServer::Reply{.body = file};
    if (request.target == "/vast.png") return HttpServer::Reply{.body = vast};
    return HttpServer::Reply{.status = 404, .body = "no such file"};
  });
  const auto banner = ask(server->address() + "/atlas/Banner.PNG?id=7"), lost = ask(server->address() + "/lost.png"),
             vastOne = ask(server->address() + "/vast.png");
  ASSERT_TRUE(stage.loaded());
  // With the server gone, the drawing after the lost context cannot come from a second request.
  server.reset();
  EXPECT_EQ(lost->Core()->GetLastError(), kv_ResourceError::Unreadable);
  EXPECT_FALSE(vastOne->IsReady());
  for (int loss = 0; loss < 2; ++loss) {
    EXPECT_EQ(stage.drawn([&] { banner->RenderUV(*stage.renderer, 0, 0, 1, 1); }), "rrgg/rrgg/bbyy/bbyy");
    ASSERT_TRUE(stage.screen.loseContext());
  }
}

TEST_F(Textures, AreMadeAsTheFirstCallerWants) {
  const auto wish = kv_Make<kv_TextureParameter>();
  // The limit halves what is drawn, two letters instead of four, while the source bitmap and the
  // reported width stay at 32.
  wish->TextureSizeMax = 16;
  wish->ForceStayingBitmapData = true;
  const auto kept = ask("atlas/picture.png", wish);
  const auto changed = kv_Make<kv_TextureParameter>();
  changed->DecordingBitmapData = [](const auto&) { return kv_Make<Bitmap>(16, 16, true, 0xFF0000FF); };
  const auto blue = ask("own/picture.png", changed);
  ASSERT_TRUE(stage.loaded());

  EXPECT_EQ(kept->Core()->AtlasBuffer(), nullptr);
  EXPECT_EQ(kept->Core()->SourceBitmapData()->width(), 32);
  EXPECT_EQ(kept->Core()->DeviceTexture()->imageWidth(), 32);
  for (int loss = 0; loss < 2; ++loss) {
    EXPECT_EQ(stage.drawn([&] { kept->RenderUV(*stage.renderer, 0, 0, 1, 1); }), "rg/by");
    EXPECT_EQ(stage.drawn([&] { blue->RenderUV(*stage.renderer, 0, 0, 1, 1); }), "bb/bb");
    ASSERT_TRUE(stage.screen.loseContext());
  }
}

}  // namespace
