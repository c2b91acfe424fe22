/*
 * Checks what picture controls draw: a file, texture, cell or drawable is shown, and the screen is
 * read back as text, with a letter for each 8 by 8 pixels and a slash between lines. Some tests
 * work out where flips, pivots and fits put the picture. Others follow a texture through closing,
 * purging and activating anew, and count what the shared image buffer holds meanwhile.
 */
#include "control_stage.h"
#include "ui/controls/image_buffer.h"
#include "ui/controls/image_loadable.h"
#include "ui/controls/image_material.h"

namespace {

struct Picture : ControlStage {
  Picture() { paint("flag.png", "rgb/yyy"); }  // 24 by 16, in a texture of 32 by 16
  kv_Ref<kv_ImageLoadable> flag() { return show<kv_ImageLoadable>("type='IMAGELOADABLE' image='flag.png'"); }
  kv_ImageInstantBuffer& buffer() const { return ui->InstantImageBuffer(); }
};

// 16 by 8: red, then green.
struct Drawable : kv_IBase, kv_IRenderableObject {
  int width() const override { return 16; }
  int height() const override { return 8; }
  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs*) override {
    renderer.FillRect(0, 0, 8, 8, 0xFFFF0000, true), renderer.FillRect(8, 0, 8, 8, 0xFF00FF00, true);
  }
};

TEST_F(Picture, FitsItsBoxAlikeFromItsOwnTextureAndFromAPage) {
  paint("paged.png", "rgb/yyy"), paint("paged_first.png", "bb/bb");
  // Held through the whole test, so that its page stays; the last check confirms that it lies in
  // one.
  const auto neighbour = kv_ResourceFactory::Create("paged_first.png", kv_ResourceType::TEXTURE);
  // The picture is 24 by 16. A pivot counts from the box: 16 - 0.5 * 16 = 8, one blank spot,
  // though the picture is wider. With keepratio it fits inside, so 48 by 48 gives 48 by 32 and a
  // blank line above. With cropratio alone it covers the box: 32 by 32 needs twice the size, 48 by
  // 32, which starts at 8 + (32 - 48) / 2 = 0 and is not cut.
  const struct {
    const char *attributes, *spots;
  } cases[] = {
      {"keepratio='true'", "rgb/yyy"},
      {"flip_h='true' tx='8'", " bgr/ yyy"},
      {"flip_v='true' width='16' tx='16' pivot_x='0.5'", " yyy/ rgb"},
      {"boundfit='true' width='48' height='16'", "rrggbb/yyyyyy"},
      {"boundfit='true' keepratio='true' cropratio='true' width='48' height='48'", "/rrggbb/rrggbb/yyyyyy/yyyyyy"},
      {"boundfit='true' keepratio='true' width='40' height='16' flip_h='true'", " bgr/ yyy"},
      {"boundfit='true' cropratio='true' width='32' height='32' tx='8'", "rrggbb/rrggbb/yyyyyy/yyyyyy"},
      {"boundfit='true' width='0'", ""},
  };
  for (const std::string file : {"flag.png", "paged.png"})
    for (const auto& [attributes, expected] : cases) {
      show("type='IMAGELOADABLE' image='" + file + "' " + attributes);
      EXPECT_EQ(spots(), expected) << file << ' ' << attributes;
    }
  EXPECT_TRUE(static_cast<kv_Resource_Texture&>(*neighbour).Core()->AtlasBuffer());
}

TEST_F(Picture, LargerThanItsTextureItKeepsItsSize) {
  paint("wide.png", std::string(148, 'b') + "rg");  // 1200 by 8
  // Shifts 1168 / 8 = 146 letters out to the left, which leaves the last four of 150.
  show("type='IMAGELOADABLE' image='wide.png' tx='-1168'");
  EXPECT_EQ(spots(), "bbrg");
}

TEST_F(Picture, IsHeldOnlyWhileActiveAndComesBackAfterAPurge) {
  const auto control = flag();
  EXPECT_EQ(buffer().Length(), 0) << "not before it is drawn";
  EXPECT_EQ(spots(), "rgb/yyy");

  buffer().DestoryForce(), kv_ResourceFactory::DestoryForce();
  EXPECT_EQ(spots(), "rgb/yyy");

  screen->close();
  // On a closed screen a new name loads nothing; the same change further down, on an open one,
  // loads at once.
  control->setImage("None"), control->setImage("flag.png");
  EXPECT_EQ(buffer().Length(), 0);
  ui->Active(screen->GetID());
  EXPECT_EQ(spots(), "rgb/yyy");

  control->setImage("None");
  EXPECT_EQ(spots() + control->image(), "");
  control->setImage("flag.png");
  EXPECT_EQ(buffer().Length(), 1) << "at once";
  ui->Destroy(screen.get());
  EXPECT_EQ(buffer().Length(), 0);
}

TEST_F(Picture, DoesNotBlinkWhenItIsActivatedAnew) {
  const auto control = flag();
  spots();
  // The texture is let go with a later frame, not inside OnDeActive(), so being active again by
  // then keeps it. The second half proves that it does go otherwise.
  control->OnDeActive(), control->OnActive();
  kv_ResourceFactory::GC(), ResourceStage::loaded(), frame();
  EXPECT_EQ(spotsNow(), "rgb/yyy");
  control->OnDeActive(), frame();
  EXPECT_FALSE(kv_ResourceFactory::IsReady("flag.png", kv_ResourceType::TEXTURE));
}

TEST_F(Picture, AMissingFileIsTriedOnceAnActivation) {
  show("type='IMAGELOADABLE' image='gone.png'");
  EXPECT_EQ(spots(), "");
  EXPECT_EQ(misses->take(), "file:gone.png");
}

TEST_F(Picture, AnExternalTextureWinsOverTheFileAndThatOverAnObject) {
  const auto control = flag();
  const auto drawable = kv_Make<Drawable>();
  const auto texture =
      kv_Context3DManager::INST->CreateFromExistBitmapData(kv_Make<platform::Bitmap>(8, 8, true, 0xFF0000FF));
  control->setExternal_object(drawable.get()), control->setExternal_texture(texture.get());
  EXPECT_EQ(spots(), "b");
  // A disposed texture that is still set hides the file; setting null is what brings the file
  // back.
  texture->dispose();
  EXPECT_EQ(spots(), "");
  control->setExternal_texture(nullptr);
  EXPECT_EQ(spots(), "rgb/yyy");

  control->setImage("");
  control->boundfit = control->flip_h = true;
  // The object is stretched from 16 to 32 and runs leftwards from x = 32, so it covers 0 to 32.
  control->setWidth(32), control->setHeight(8), control->MoveTo(32, 0);
  EXPECT_EQ(spots(), "ggrr") << "flipped about the left edge";
  drawable->dispose();
  EXPECT_EQ(spots(), "");
}

TEST_F(Picture, ACellShowsThePartThatItsRatesName) {
  // A part keeps its scale: half of the cell fills 16 of the 32 pixels, moved to the left edge
  // unless it stays in place. A rate of 3 ends at the cell's edge, and an empty or NAN span draws
  // nothing.
  const struct {
    double u0, u1;
    bool staysInPlace;
    const char* spots;
  } cases[] = {{0, 1, false, "rrgg"}, {0, 0.5, false, "rr"}, {0.5, 1, false, "gg"}, {0.5, 1, true, "  gg"},
               {0, 0, false, ""},     {0, 3, false, "rrgg"}, {0, NAN, false, ""}};
  const auto gauge = show<kv_ImageMaterial>("type='IMAGE' imat='5' boundfit='true' width='32' height='8'");
  for (const auto& [u0, u1, staysInPlace, expected] : cases) {
    gauge->SetUVOffsetRate(u0, 0, u1, 1, staysInPlace);
    EXPECT_EQ(spots(), expected) << u0 << ' ' << u1;
  }
}

TEST_F(Picture, ACellIsFittedOnceWhenThatCanBeDone) {
  const auto image = show<kv_ImageMaterial>("type='IMAGE' imat='5' boundfit='true' width='0' height='8' flip_h='true'");
  EXPECT_EQ(spots(), "");
  image->setWidth(32);
  EXPECT_EQ(spots(), "ggrr");
  // The fit was made at 32, the first width that allowed one, and a later width does not renew it.
  image->setWidth(64);
  EXPECT_EQ(spots(), "ggrr");
  image->setBoundfit(false);
  EXPECT_EQ(spots(), "gr");

  show("type='IMAGE'");
  EXPECT_EQ(spotsNow(), "");
  EXPECT_EQ(misses->take(), "file:cell 0");
}

TEST_F(Picture, AnIconHasTheSizeOfItsCategoryOrOfItsBox) {
  // The category names the folders and the index the file. Each letter is 16 pixels here, so the
  // icon is 32 by 32 and each letter is read back twice both ways.
  paint("media/icons/32/etc/3.png", "rg/by", 16);
  const struct {
    const char *attributes, *spots;
  } cases[] = {
      {"category='etc_32' index='3'", "rrgg/rrgg/bbyy/bbyy"},
      {"category='ETC_32' index='3' boundfit='true' width='32' height='16' tx='40' pivot_x='1'", " rrgg/ bbyy"},
      {"category='ETC_32' index='-1'", ""},
      {"category='etcetera' index='3'", ""},
      {"category='MAX' index='3'", ""}};
  for (const auto& [attributes, expected] : cases) {
    show(std::string("type='ICON' ") + attributes);
    EXPECT_EQ(spots(), expected) << attributes;
  }
}

}  // namespace
