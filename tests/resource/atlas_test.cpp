/*
 * Checks how pictures and texts share large textures: the packing of one page, the recovery of the
 * pages after a lost context, the choice of an atlas by path, and the atlas of texts. In the
 * fixture, place() writes a picture to a fresh folder and puts its pixels into an atlas, and
 * expectPage() compares the whole page with one painted by the test. The files matter because the
 * pages are filled from them again once the context is back.
 */
#include <gtest/gtest.h>

#include <random>

#include "base/pictures/bitmap_helper.h"
#include "files/domain.h"
#include "fresh_folder.h"
#include "platform/files.h"
#include "render/render_stacks.h"
#include "resource/atlas_factory.h"
#include "support/stages/offscreen.h"

namespace {

using platform::Bitmap;
using Space = kv_Ref<kv_AtlasSpace>;

// taken is a second record of the page, one cell for each pixel, 0 for free and 1 for given.
// mark() demands the old value while it writes the new one, so two places that overlap fail at the
// first shared pixel.
TEST(NodeAtlas, GivesEveryPlaceOnceAndAllOfThemBack) {
  constexpr int SIDE = 512;
  kv_NodeAtlas page(SIDE, SIDE);
  std::mt19937 dice(7);
  std::vector<kv_NodeAtlas*> given;
  std::vector<char> taken(SIDE * SIDE);
  const auto mark = [&](const platform::Area& area, char from, char to) {
    for (int y = area.y; y < area.y + area.height; ++y)
      for (int x = area.x; x < area.x + area.width; ++x)
        ASSERT_EQ(std::exchange(taken[std::size_t(y * SIDE + x)], to), from);
  };
  for (int i = 0; i < 5000; ++i) {
    // The remainder binds before the shift, so the sides are powers of two from 1 to 128, and a
    // place must have exactly the size asked for.
    const int width = 1 << dice() % 8, height = 1 << dice() % 8;
    if (dice() % 2) {
      kv_NodeAtlas* place = page.Alloc(width, height);
      if (!place) continue;
      ASSERT_EQ(place->SpaceRect().width, width);
      ASSERT_EQ(place->SpaceRect().height, height);
      mark(place->SpaceRect(), 0, 1);
      given.push_back(place);
    } else if (!given.empty()) {
      // Swapped to the end, the place can be removed without moving the rest. Its area is read
      // before Free(), while it still belongs to the place.
      std::swap(given[dice() % given.size()], given.back());
      mark(given.back()->SpaceRect(), 1, 0);
      given.back()->Free();
      given.pop_back();
    }
  }
  // The whole page is refused while a place is still given and granted after the last Free(),
  // which needs the split areas to be joined again.
  EXPECT_EQ(page.Alloc(SIDE, SIDE), nullptr);
  for (kv_NodeAtlas* place : given) place->Free();
  EXPECT_NE(page.Alloc(SIDE, SIDE), nullptr);
}

class Atlas : public testing::Test {
 protected:
  Atlas() { kv_DOMAIN::SetFolders(folder.path() + "/", ""); }
  ~Atlas() override { factory->dispose(); }

  // A picture of one colour, which its number tells, and its file.
  static std::uint32_t colour(int number) {
    // Red holds the remainder plus one and green the quotient, both times 0x11, so the numbers 0
    // to 239 get different colours. 220 is 14 * 15 + 10, which gives red 0xBB, green 0xEE and the
    // colour 0xFFBBEE88.
    return 0xFF000000 | unsigned(number % 15 + 1) * 0x110000 | unsigned(number / 15) * 0x1100 | 0x88;
  }
  Space place(int number, int width, int height) {
    const std::string url = std::to_string(number) + ".png";
    const auto picture = kv_Make<Bitmap>(width, height, true, colour(number));
    qd_BitmapHelper::SaveToFile(*picture, folder.path() + "/" + url);
    return kv_AtlasFactory::AllocBitmapData(1, {width, height, picture->pixels(), {}, {}}, url);
  }
  // The map must not be empty and its spaces must share one page, since the buffer comes from the
  // first entry. The expected page starts transparent, so a place that was given back and not used
  // again must have been wiped.
  static void expectPage(const std::map<int, Space>& spaces) {
    const auto expected = kv_Make<Bitmap>(kv_AtlasBuffer::PAGE_SIDE, kv_AtlasBuffer::PAGE_SIDE, true, 0);
    for (const auto& [number, space] : spaces) expected->fillRect(space->SpaceRect(), colour(number));
    EXPECT_TRUE(spaces.begin()->second->bufferAtlas()->base()->read()->pixels().bytes == expected->pixels().bytes);
  }

  FreshFolder folder;
  Offscreen screen{8, 8};
  kv_Ref<kv_AtlasFactory> factory = kv_Make<kv_AtlasFactory>(kv_AtlasConfig());
};

TEST_F(Atlas, HoldsWhatWasPlacedAlsoAfterALostContext) {
  std::mt19937 dice(3);
  std::map<int, Space> spaces;
  for (int number = 0; number < 200; ++number) {
    spaces[number] = place(number, 8 << dice() % 4, 8 << dice() % 4);
    ASSERT_TRUE(spaces[number]);
    // The key lies between 1 and number, so picture 0 stays and expectPage() gets a map with an
    // entry. A key that has gone already changes nothing.
    if (dice() % 3 == 0) spaces.erase(int(dice() % unsigned(number)) + 1);
  }
  std::erase_if(spaces, [](const auto& entry) { return !entry.second; });
  expectPage(spaces);

  // A place that is given to another picture while the old one is on its way back.
  screen.context().lose();
  ASSERT_TRUE(turnsUntil([&] { return screen.proxy->isValid(); }));
  EXPECT_TRUE(screen.manager->IsRecoveringBuffer());
  const platform::Area rect = spaces.rbegin()->second->SpaceRect();
  // Dropping the last reference frees the area, so a request of equal size gets the same one. The
  // old picture must not cover that of 220 if it arrives later, which expectPage() checks below.
  spaces.erase(std::prev(spaces.end()));
  spaces[220] = place(220, rect.width, rect.height);
  EXPECT_EQ(spaces[220]->SpaceRect(), rect);
  EXPECT_FALSE(kv_AtlasFactory::IsValid());
  kv_AtlasFactory::Flush();
  EXPECT_FALSE(kv_AtlasFactory::IsValid());  // not before everything is back
  ASSERT_TRUE(turnsUntil([&] { return !screen.manager->IsRecoveringBuffer(); }));
  EXPECT_TRUE(kv_AtlasFactory::IsValid());
  expectPage(spaces);

  // The next recovery can't decode this file. It still has to end, leave the area of 220
  // transparent and bring back the other pictures.
  platform::writeFile(folder.path() + "/220.png", "no longer a picture");
  ASSERT_TRUE(screen.loseContext());
  spaces.erase(220);
  expectPage(spaces);
}

TEST_F(Atlas, IsFullAfterFivePages) {
  screen.context().lose();  // places are given all the same
  // Two halves fill a page, so ten of them use up five pages, and then even 4 x 4 pixels are
  // refused.
  const kv_LoadedPicture half{2048, 1024, kv_Make<Bitmap>(2048, 1024)->pixels(), {}, {}};
  std::vector<Space> spaces;
  while (const Space space = kv_AtlasFactory::AllocBitmapData(1, half, "")) spaces.push_back(space);
  EXPECT_EQ(spaces.size(), 10u);
  EXPECT_FALSE(place(2, 4, 4));
  const platform::Area rect = spaces[3]->SpaceRect();
  spaces[3]->dispose();
  EXPECT_EQ(kv_AtlasFactory::AllocBitmapData(1, half, "")->SpaceRect(), rect);
  // The fixture disposes the factory once more at the end, so a second call must be harmless.
  factory->dispose();
  spaces[0]->dispose();  // what outlives the factory does no harm
  EXPECT_FALSE(place(2, 4, 4));
}

TEST(AtlasConfig, FirstGroupThatAcceptsAPathNamesItsAtlas) {
  // Groups count from 0 in the order of the XML, so Icon is 1 and Map is 2, and -1 means no atlas.
  // The pattern of NONE fits any path that isn't empty, yet other/3.png must get -1.
  const kv_AtlasConfig config = kv_AtlasConfig::fromXml(R"(<kv><!-- as shipped --><atlas_config>
    <regexpgroup key="NONE"><regexp pattern="." options="" OP="AND"/></regexpgroup>
    <regexpgroup key="Icon">
      <regexp pattern="(media\/icons\/64\/\w+\/\w+\.png)$" options="i" OP="OR"/>
      <regexp pattern="(media\/icons\/64\/\w+\/\w+\/\w+\.png)$" options="i" OP="OR"/>
    </regexpgroup>
    <regexpgroup key="Map"><regexp pattern="^media/" options="" OP="OR"/></regexpgroup>
    <regexpgroup key="None"><regexp pattern="[^(\.jpg|\.jpeg|\.png)]$" options="i" OP="AND"/></regexpgroup>
  </atlas_config></kv>)");
  const std::pair<const char*, int> cases[] = {{"media/icons/64/weapon/12.png", 1},
                                               {"media/icons/64/costume/cos_hair/5.png", 1},
                                               {"MEDIA/ICONS/64/ETC/1.PNG", 1},
                                               {"media/icons/32/etc/4.png", 2},
                                               {"media/icons/64/etc/1.atf", -1},
                                               {"other/3.png", -1},
                                               {"", -1}};
  for (const auto& [path, type] : cases) EXPECT_EQ(config.GetBufferType(path), type) << path;

  kv_AtlasConfig full;
  int added = 0;
  while (full.AddBuffer(kv_RegExpFilter("group"))) ++added;
  EXPECT_EQ(added, 15);
  EXPECT_THROW(kv_AtlasConfig::fromXml("<kv><atlas_config>"), std::runtime_error);
  EXPECT_THROW(kv_AtlasConfig::fromXml("<kv/>"), std::runtime_error);
  // Broken XML throws, but a missing file gives a configuration that can still be asked.
  EXPECT_EQ(kv_AtlasConfig::fromFile("nowhere.xml").GetBufferType("media/icons/64/weapon/12.png"), -1);
}

struct Label : kv_IBase, kv_IValidator {
  explicit Label(kv_TextAtlasBuffer& store) : store(store) { draw(); }
  // Draws at once, so the store gets a new request, and the label a new handle, while the store is
  // still telling the owners.
  void invalidate() override { draw(), ++told; }
  void draw() { handle = store.Alloc(kv_Make<Bitmap>(200, 50), this); }
  kv_TextAtlasBuffer& store;
  int handle = 0, told = 0;
};

// Notes the size of each quad.
struct Sizes : kv_IRenderer {
  bool RenderUV(kv_TextureProxy* texture, double u0, double v0, double u1, double v1) override {
    // A share of the texture times its size gives pixels again: 200 / 256 of a width of 256 is
    // 200.
    text += std::to_string(int(texture->width() * (u1 - u0))) + 'x' +
            std::to_string(int(texture->height() * (v1 - v0))) + " of " + std::to_string(texture->width()) + 'x' +
            std::to_string(texture->height()) + ' ';
    return true;
  }
  void ClearScreen() override {}
  int ScreenWidth() const override { return 0; }
  int ScreenHeight() const override { return 0; }
  void setScissorRectangle(const kv_Rectangle*) override {}
  bool RenderTiling(kv_TextureProxy*, int, int) override { return false; }
  void RenderSegment(kv_BatchRenderer*) override {}
  void RenderCustom(const kv_RenderingBuffer&) override {}
  void FillRect(int, int, int, int, std::uint32_t, bool) override {}
  void FillRectEx(int, int, int, int) override {}
  void RenderCircle(unsigned, std::uint32_t) override {}
  bool Flush() override { return false; }
  std::string text;
};

TEST_F(Atlas, TextsKeepTheirSizeAndTheirOwnersMakeThemAgain) {
  kv_TextAtlasBuffer& texts = factory->TextAtlas();
  const auto label = kv_Make<Label>(texts), other = kv_Make<Label>(texts);
  const int first = label->handle;
  EXPECT_EQ(other->handle, first + 1);
  Sizes sizes;
  texts.Render(sizes, first, 0, 0);
  EXPECT_TRUE(texts.Refresh(first, kv_Make<Bitmap>(1500, 20)));
  texts.Render(sizes, first, 0, 0);
  // Texture sides are powers of two, so 1500 x 20 needed 2048 x 32. A width of 2900 is cut at
  // 2048.
  texts.Refresh(first, kv_Make<Bitmap>(2900, 20));
  texts.Render(sizes, first, 0, 0);
  EXPECT_EQ(sizes.text, "200x50 of 256x64 1500x20 of 2048x32 2048x20 of 2048x32 ");

  // Freed before the clearing, so its owner must not be told.
  texts.Free(other->handle);
  texts.DestoryForce();
  EXPECT_EQ(label->told, 1);
  EXPECT_EQ(other->told, 0);
  EXPECT_EQ(texts.Length(), 1);  // what the label asked for while it was told
  EXPECT_TRUE(texts.Has(label->handle));
  // The old handle must stay dead and not pass to the text that was drawn again.
  EXPECT_FALSE(texts.Has(first) || texts.Refresh(first, kv_Make<Bitmap>(2, 2)));
  EXPECT_EQ(texts.Alloc(nullptr, nullptr), 0);
}

}  // namespace
