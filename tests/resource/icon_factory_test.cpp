/*
 * Checks how icons are found, drawn, kept and dropped, and with them two neighbours: raw textures
 * that answer for single pixels, and a cache of resource instances. The tests write small pictures
 * of one colour to the folder of a stage, ask for them, wait in loaded() and then read back what
 * was drawn. Asking and loading are separate steps, so a first drawing shows nothing and a later
 * one shows the picture. The colour tells which file was used.
 */
#include "resource/icon_factory.h"

#include "base/pictures/bitmap_helper.h"
#include "data/tables/items/item_tables.h"
#include "platform/files.h"
#include "resource/raw_texture.h"
#include "resource/resource_helper.h"
#include "support/stages/resource_stage.h"

namespace {

constexpr auto TEXTURES = kv_KindOf<kv_Resource_CoreTexture, kv_Resource_Texture>();

struct Icons : testing::Test {
  ~Icons() override { factory->dispose(); }

  void file(const std::string& name, int edge, std::uint32_t argb) {
    qd_BitmapHelper::SaveToFile(*kv_Make<platform::Bitmap>(edge, edge, true, argb), stage.path("media/icons/" + name));
  }
  // The stage answers with a letter for each 8 x 8 pixels and a slash between rows, so a red icon
  // of 16 x 16 gives "rr/rr". Nothing drawn gives an empty string.
  std::string drawn(int type, int index, double size) {
    return stage.drawn([&] { kv_IconFactory::RenderIcon(*stage.renderer, type, index, size, size); });
  }

  // Declared before the factory, so it exists when the factory is made and is destroyed after it.
  ResourceStage stage{{{kv_ResourceType::TEXTURE, TEXTURES}, {kv_ResourceType::ICON, TEXTURES}}};
  kv_Ref<kv_IconFactory> factory = kv_Make<kv_IconFactory>();
};

TEST_F(Icons, AreFoundByTypeAndIndex) {
  // The number of a file need not be the index. ELEMENTAL_BG 0 must show blue, which is 8.png, and
  // MISSIONTYPE 3 must show yellow, which is 61.png in etc.
  file("64/weapon_type/19.png", 64, 0xFFFF0000);
  file("64/elemental/16.png", 64, 0xFF00FF00);
  file("64/elemental/8.png", 64, 0xFF0000FF);
  file("64/etc/61.png", 64, 0xFFFFFF00);
  file("64/etc/0.png", 64, 0xFFFF0000);
  file("32/SynergyCondition/5.png", 32, 0xFF00FF00);
  // The cases with an empty string have no picture: indices without a file, negative or huge ones,
  // and types outside the list. They must draw nothing and not fail.
  const struct {
    int type, index;
    const char* seen;  // at 16 x 16
  } cases[] = {
      {IconType::WEAPON_TYPE_PC, 3, "rr/rr"},
      {IconType::WEAPON_TYPE_FELLOW, 19, "rr/rr"},
      {IconType::ELEMENTAL_DRAGON, 0, "gg/gg"},
      {IconType::ELEMENTAL_BG, 0, "bb/bb"},
      {IconType::MISSIONTYPE, 3, "yy/yy"},
      {IconType::MISSIONTYPE, 8, ""},
      {IconType::MISSIONDIFFICULTTYPE, 1, "rr/rr"},
      {IconType::SYNERGY_CONDITION, 5, "gg/gg"},
      {IconType::ITEM_WEAPON, 1, ""},
      {IconType::ITEM_WEAPON, INT32_MAX, ""},
      {IconType::WEAPON_TYPE_PC, INT32_MAX, ""},
      {IconType::ITEM_WEAPON, -1, ""},
      {IconType::TOOL_PROP, 0, ""},
      {IconType::None, 0, ""},
      {IconType::MAX, 0, ""},
      {-1, 0, ""},
  };
  // This pass also asks for the pictures. Without it loaded() would have nothing to wait for, and
  // the next pass would be the first to ask.
  for (const auto& [type, index, seen] : cases) EXPECT_EQ(drawn(type, index, 16), "");  // none has loaded yet
  ASSERT_TRUE(stage.loaded());
  for (const auto& [type, index, seen] : cases) EXPECT_EQ(drawn(type, index, 16), seen) << type << " " << index;

  EXPECT_EQ(kv_IconFactory::GetIconSize(IconType::STATEEFFECT), 32);
  EXPECT_EQ(kv_IconFactory::GetIconSize(IconType::QUEST_NPC), 128);
  EXPECT_EQ(kv_IconFactory::GetIconSize(IconType::TOOL_PROP), -1);
  // Destroying a type also takes away its size, which was 32 just before.
  kv_IconFactory::Destory(IconType::STATEEFFECT);
  EXPECT_EQ(kv_IconFactory::GetIconSize(IconType::STATEEFFECT), -1);
}

TEST_F(Icons, RenderObjectsOutliveTheirTextures) {
  file("64/skill/0.png", 64, 0xFFFF0000);
  std::string told;
  const auto note = [&](const kv_Ref<kv_IconRenderable>& icon) {
    told += icon ? std::to_string(icon->width()) : "none";
  };
  // The icon is returned at once, but note runs when its texture has loaded, so told is still
  // empty on the next line.
  const auto icon = kv_IconFactory::GetIconAtlas(IconType::SKILL, 0, note);
  EXPECT_EQ(told, "");
  ASSERT_TRUE(stage.loaded());
  EXPECT_EQ(told, "64");
  // Without a file there is no icon, and note is told so during the call. An icon that has loaded
  // is shared, and note runs during the call as well, which makes "64none64".
  EXPECT_FALSE(kv_IconFactory::GetIconAtlas(IconType::SKILL, 7, note));
  EXPECT_EQ(kv_IconFactory::GetIconAtlas(IconType::SKILL, 0, note), icon);
  EXPECT_EQ(told, "64none64");

  const auto seen = [&] { return stage.drawn([&] { icon->Render(*stage.renderer); }).substr(0, 8); };
  EXPECT_EQ(seen(), "rrrrrrrr");
  // This drops the textures but not the icon, which shows nothing until its texture has loaded
  // again. DestoryForce() of the icon factory goes further: the icon counts as gone although the
  // test still holds it.
  kv_ResourceFactory::DestoryForce();  // a change of scene
  EXPECT_EQ(seen(), "");
  ASSERT_TRUE(stage.loaded());
  EXPECT_EQ(seen(), "rrrrrrrr");
  factory->DestoryForce();
  EXPECT_EQ(kv_ResourceFactory::count().cores, 0);
  EXPECT_TRUE(icon->IsGone());
}

TEST_F(Icons, TheOldestOfTooManyGoes) {
  for (int i = 0; i <= kv_IconFactory::BUFFER_CNT; ++i) file("32/etc/" + std::to_string(i) + ".png", 2, 0xFFFF0000);
  // The numbers run from 0 to BUFFER_CNT, one more than there is room for. The core of the first
  // icon must go with the last request, before anything has loaded, and 1.png must survive.
  for (int i = 0; i <= kv_IconFactory::BUFFER_CNT; ++i) kv_IconFactory::GetIconAtlas(IconType::ETC_32, i);
  EXPECT_EQ(kv_ResourceFactory::count().cores, kv_IconFactory::BUFFER_CNT);
  EXPECT_FALSE(kv_ResourceFactory::IsReady("media/icons/32/etc/0.png", kv_ResourceType::ICON));
  ASSERT_TRUE(stage.loaded());
  EXPECT_TRUE(kv_ResourceFactory::IsReady("media/icons/32/etc/1.png", kv_ResourceType::ICON));
}

TEST(IconFactory, KnowsTheTypeOfAnItemsIcon) {
  const auto typeOf = [](int category, int slot) {
    kv_ItemBaseInfoType item;
    item.m_eItem_Category = category;
    item.m_eLink_EquipSlot = slot;
    return kv_IconFactory::GetIconTypeFromItemInfo(&item);
  };
  EXPECT_EQ(typeOf(ItemCategoryType::Equipment, 3), IconType::ITEM_COS_MASK);
  // Slots 11 and -1 have no type for a costume and give -1, as a null item does. A fish gets its
  // type with slot 0.
  EXPECT_EQ(typeOf(ItemCategoryType::Costume, 11), -1);
  EXPECT_EQ(typeOf(ItemCategoryType::Costume, -1), -1);
  EXPECT_EQ(typeOf(ItemCategoryType::Fish, 0), IconType::ITEM_ETC);
  EXPECT_EQ(kv_IconFactory::GetIconTypeFromItemInfo(nullptr), -1);
}

TEST(RawTexture, TellsWhichPixelsAreSeen) {
  ResourceStage stage(
      {{kv_ResourceType::RAW_TEXTURE, kv_KindOf<kv_Resource_CoreRawTexture, kv_Resource_RawTexture>()}});
  const auto picture = kv_Make<platform::Bitmap>(3, 3, true, 0);
  // The lowest alpha above 0 already counts as seen. The pixels (2, 2) and (0, 1) become the third
  // digit of the third row and the first digit of the second, and the reads at 3, outside the
  // picture, give 0.
  picture->setPixel(2, 2, 0x01FF0000);
  picture->setPixel(0, 1, 0xFFFF0000);
  qd_BitmapHelper::SaveToRawFile(*picture, stage.path("mask.raw"));
  // The length is given because the file is meant to be exactly nine bytes long. A pixel far
  // beyond them must read as 0, while (0, 0) is still found.
  platform::writeFile(stage.path("short.raw"), std::string("\xFF\xFF\xFF\xFF\xFF\xFF\xFF\xFF\x01", 9));
  platform::writeFile(stage.path("end.raw"), "123");
  const auto ask = [](const char* key) {
    return kv_ResourceFactory::Create<kv_Resource_RawTexture>(key, kv_ResourceType::RAW_TEXTURE);
  };
  const auto mask = ask("mask.raw"), cut = ask("short.raw"), broken = ask("end.raw");
  ASSERT_TRUE(stage.loaded());
  std::string seen;
  for (unsigned y = 0; y < 4; ++y)
    for (unsigned x = 0; x < 4; ++x) seen += char('0' + mask->GetPixel(x, y));
  EXPECT_EQ(seen, "0000100000100000");
  EXPECT_EQ(cut->GetPixel(0, 0), 1);
  EXPECT_EQ(cut->GetPixel(0xFFFFFFFE, 0xFFFFFFFE), 0);
  // A file that is too short still ends its loading, with ERROR as the mark on its core.
  EXPECT_TRUE(broken->Core()->IsTag(kv_VitalType::ERROR));
}

TEST_F(Icons, ACacheGivesBackWhatWasReleased) {
  file("a.png", 8, 0xFFFF0000);
  const auto cache = kv_Make<kv_ResourceCache>("media/icons/a.png", kv_ResourceType::TEXTURE);
  const auto first = cache->Get(), second = cache->Get();
  // Nothing has been waited for here, so IsValid() doesn't mean that the picture has loaded.
  EXPECT_TRUE(cache->Actived() && qd_ResourceHelper::IsValid(first.get()));
  cache->Release(first);
  cache->Release(second);
  EXPECT_FALSE(cache->Actived());
  // Two instances were released and the one released first comes back first.
  EXPECT_EQ(cache->Get(), first);
  // The second instance still rests in the cache when its texture is destroyed. Get() must not
  // hand it out dead, so the third has to be valid.
  kv_ResourceFactory::DestoryForce();
  EXPECT_FALSE(qd_ResourceHelper::IsValid(second.get()));
  const auto third = cache->Get();
  EXPECT_TRUE(qd_ResourceHelper::IsValid(third.get()));

  const auto none = kv_Make<kv_ResourceCache>("media/icons/b.png", kv_ResourceType::TEXTURE);
  // A missing file gives null, and the failed request must not count as an instance in use.
  EXPECT_FALSE(none->Get());
  EXPECT_FALSE(none->Actived());
}

}  // namespace
