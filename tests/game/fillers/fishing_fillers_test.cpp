/*
 * Checks the fillers that write rods, lures, fish and fish sizes into a panel. Each case calls a
 * filler with a prefix and a suffix, then finds the same controls by their full names and joins
 * what they show into one string. The panel is not cleared between calls, so what an earlier call
 * wrote stays until another filler overwrites it, and some expectations build on that.
 */
#include "game/fillers/fishing_fillers.h"

#include "data/tables/world/fishing_factors.h"
#include "data/tables/world/fishing_tables.h"
#include "protocol/messages/item_messages.h"
#include "support/stages/item_stage.h"

namespace {

using namespace qd_UIDataSettingHelper;

// The members depend on each other in the order they stand: the stage opens the screen, and the
// panel points to it.
struct FishingFillers : testing::Test {
  // Only what they have written shows text.
  std::string rod(std::string_view key, std::uint32_t uid = 0) {
    SetItemFishRodEffectInfo({&screen, "rod_", "_z"}, itemNamed(key), uid);
    return texts("rod_",
                 {"label_power", "label_casting", "label_tension", "label_toughness_num", "label_special_effect"});
  }
  std::string texts(std::string_view prefix, std::initializer_list<std::string_view> ids) {
    std::string all;
    // The name is put together as the filler does it: label_power with the prefix rod_ and the
    // suffix _z is rod_label_power_z.
    for (const auto id : ids) all += dump(*screen.FindCustomId(MakeCustomID(id, prefix, "_z")));
    return all;
  }
  // Runs the filler first and then reads the four digits, the two units and the two marks in that
  // order. Hidden pictures add nothing, so the string also tells which are hidden. The size in
  // front names the case when a comparison fails.
  std::string sizeText(int size, const std::function<void()>& show) {
    show();
    std::string text = fmt::format("{}: ", size);
    for (const char* id : {"0", "1", "2", "3", "m", "cm"})
      text += dump(*screen.FindCustomId(fmt::format("fish_img_fish_size_{}_z", id)));
    for (const char* id : {"img_big", "img_special"}) text += dump(*screen.FindCustomId(fmt::format("fish_{}_z", id)));
    return text;
  }

  ItemStage stage;
  kv_CoreLayerUI& screen = stage.open("fishing_panel");
  const Panel fish{&screen, "fish_", "_z"};
};

TEST_F(FishingFillers, TellWhatARodCanDo) {
  constexpr std::uint32_t ROD = 301;
  stage.push(CPacket_UPDATE_ITEM_W_NOTIFY{.m_ItemDataVec = {{itemNamed("willow_rod"), ROD, 1, 3}}});
  EXPECT_EQ(rod("willow_rod", ROD), "80|110|90|3/100|Pulls 5 harder.|");
  // The wear is known only for a rod that the player owns. With an unknown uid, or with the uid of
  // another kind of rod as in the next line, a dash stands in its place.
  EXPECT_EQ(rod("willow_rod", 9999), "80|110|90|-|Pulls 5 harder.|");
  EXPECT_EQ(rod("cane_rod", ROD), "40|60|50|-|There is nothing special about it.|");
  // The panel already shows the cane rod from the line above, so it does not matter which of the
  // two calls is made first.
  EXPECT_EQ(rod("fat_worm"), rod("cane_rod"));  // it has no such row, so nothing changes
}

TEST_F(FishingFillers, TellOfLuresAndFish) {
  stage.push(CPacket_UPDATE_ITEM_S_NOTIFY{
      .m_ItemDataVec = {{itemNamed("cork_popper"), 401, 1234567}, {itemNamed("mud_eel"), 402, 1234567}}});
  SetItemFishLureEffectInfo({&screen, "lure_", "_z"}, itemNamed("cork_popper"));
  // The same count is written with commas for a lure and without them for a fish.
  EXPECT_EQ(texts("lure_", {"label_type", "label_preference", "label_count"}), "Top water|10|1,234,567|");
  SetItemFishEffectInfo(fish, itemNamed("mud_eel"));
  EXPECT_EQ(texts("fish_", {"img_icon", "label_favorite_lure", "label_habitat", "label_count"}),
            "eel.png|Worm|Lake|1234567|");
}

TEST_F(FishingFillers, WriteSizesInPictures) {
  // At least two digits are shown, and a negative size counts as 0. From 1000 on the unit is m and
  // the last digit is dropped, with a further zero if there is one: 1234 gives 1, 2, 3 and 1200
  // gives 1, 2. A size too long for four digits, such as 100000, is shown as four nines. The big
  // mark stays as it is at every size, since this filler does not decide it.
  const std::pair<int, const char*> cases[] = {{-1, "0.png|0.png|cm.png|"},
                                               {0, "0.png|0.png|cm.png|"},
                                               {50, "5.png|0.png|cm.png|"},
                                               {567, "5.png|6.png|7.png|cm.png|"},
                                               {999, "9.png|9.png|9.png|cm.png|"},
                                               {1000, "1.png|0.png|m.png|"},
                                               {1200, "1.png|2.png|m.png|"},
                                               {1234, "1.png|2.png|3.png|m.png|"},
                                               {12345, "1.png|2.png|3.png|4.png|m.png|"},
                                               {100000, "9.png|9.png|9.png|9.png|m.png|"}};
  for (const auto& [size, digits] : cases)
    EXPECT_EQ(sizeText(size, [&] { SetImageFishSize(fish, size); }), fmt::format("{}: {}big.png|", size, digits));
}

TEST_F(FishingFillers, MarkLargeCatches) {
  kv_FishInfoType row;
  row.m_Size = {100, 500};
  auto& factors = FishingFactorTable::INSTANCE();
  // Copies just the factors out of the shared table so that they can be put back at the end. The
  // checks in between are EXPECT and not ASSERT, because a failed ASSERT would leave the case
  // before that.
  const kv_FishingFactors before = factors;
  factors.RESULT_SIZERATIO_BIG = 0.25, factors.RESULT_SIZERATIO_SPECIAL = 0.125;
  // The fish is said to grow from 100 to 500. With the ratios 0.25 and 0.125, a size of 300 gets
  // no mark, 420 is big, and 460 is special and no longer shows the big mark. The smaller ratio
  // thus marks the narrower range at the top.
  const std::pair<int, const char*> cases[] = {{0, "0.png|0.png|cm.png|"},
                                               {300, "3.png|0.png|0.png|cm.png|"},
                                               {420, "4.png|2.png|0.png|cm.png|big.png|"},
                                               {460, "4.png|6.png|0.png|cm.png|special.png|"}};
  for (const auto& [size, shown] : cases)
    EXPECT_EQ(sizeText(size, [&] { showFishSize(fish, row, size); }), fmt::format("{}: {}", size, shown));
  static_cast<kv_FishingFactors&>(factors) = before;
}

}  // namespace
