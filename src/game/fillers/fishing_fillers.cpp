/*
 * Writes the facts of a rod, a lure or a fish from the data tables and the player's bag into the
 * labels and pictures of a panel. The item's content id leads to its rows, helpers in the unnamed
 * namespace turn enum values into localized texts, and the panel is written last. Sizes take
 * another path: they are cut into digits, one picture each, and graded for a mark. No state is
 * kept here between calls, so a label that a call skips keeps what it had.
 */
#include "game/fillers/fishing_fillers.h"

#include <fmt/format.h>

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/items/item_tables.h"
#include "data/tables/world/fishing_factors.h"
#include "data/tables/world/fishing_tables.h"
#include "data/text_l10n.h"
#include "game/fillers/items/item_ui_helper.h"
#include "player/items/item_model.h"
#include "player/user_db.h"
#include "rules/fishing_helper.h"
#include "rules/stats/bonus_stats.h"
#include "ui/controls/group.h"
#include "ui/controls/image_loadable.h"

namespace qd_UIDataSettingHelper {
namespace {

using TID = kv_ConstTIDs;

// An index from 0: the special effect is the fourth of the constant effects.
constexpr std::size_t SPECIAL_EFFECT = 3;
// In millimetres. There are only two pictures for the digits before the point, so 99999 is the
// last size that fits: it shows 99.99, while 100000 would need a third.
constexpr int MAX_SIZE = 99999, METRE = 1000;

// The first is that of value 1. Any other value has none.
const std::string& textFor(int value, std::initializer_list<std::uint32_t> tids) {
  // The test for a positive value comes first, as a negative one would turn huge in the cast. With
  // three ids, 3 takes the last, while 0 and 4 take text id 0.
  return localText(value > 0 && std::size_t(value) <= tids.size() ? tids.begin()[value - 1] : 0);
}

const std::string& lureTypeText(FishingLureType type) {
  // The list below goes by position, so its order must be that of the enum. The assertion stops
  // the build when the last value moves, but not when two earlier ones change places.
  static_assert(int(FishingLureType::Worm) == 4);
  return textFor(type, {TID::FISHING_LURE_TYPE_TOP_WATER, TID::FISHING_LURE_TYPE_MINNOW, TID::FISHING_LURE_TYPE_FROG,
                        TID::FISHING_LURE_TYPE_WORM});
}

const std::string& habitatText(FishingPlaceType place) {
  // As above: three places, numbered from 1 in the order of the list.
  static_assert(int(FishingPlaceType::Sea) == 3);
  return textFor(place, {TID::FISHING_PLACE_TYPE_RIVER, TID::FISHING_PLACE_TYPE_LAKE, TID::FISHING_PLACE_TYPE_SEA});
}

std::string specialEffectText(const kv_ItemEquipmentEffectInfoType& effects) {
  using Function = ItemEquipFunctionType;
  const auto& all = effects.m_vecConst_Effect;
  // With three effects or fewer a default pair stands in, so nothing is read past the end. A type
  // that is none of the three below gets the default text.
  const auto [type, value] = all.size() > SPECIAL_EFFECT ? all[SPECIAL_EFFECT] : kv_ItemEquipConstEffectParamType{};
  const std::uint32_t tid = type == Function::Fishing_Casting_UP        ? TID::FISHING_ROD_SPECIAL_EFFECT_CASTING
                            : type == Function::Fishing_Power_UP        ? TID::FISHING_ROD_SPECIAL_EFFECT_POWER
                            : type == Function::Fishing_Line_Tension_UP ? TID::FISHING_ROD_SPECIAL_EFFECT_LINETENSION
                                                                        : TID::FISHING_ROD_SPECIAL_DEFAULT;
  return kv_TextL10N::INST().GetFormat(tid, value);
}

const kv_FishingLureInfoType* lureOf(int itemCid) {
  return kv_DataFactory::FishingLureInfo().Get(kv_FishingHelper::ConvItemCidToLureCid(itemCid));
}

int heldCount(int itemCid) { return kv_UserDB::ItemModel().GetItemStackCount(itemCid); }

}  // namespace

// The first number is what is left of the player's own item, the second the full value of the
// table. Without an own item a weapon or an accessory counts as unused, so 50 shows as 50/50, and
// any other slot gives the hyphen.
std::string toughnessText(const kv_ItemBaseInfoType& item, std::uint32_t uid) {
  const kv_EquipableItemBase* const owned = ownedEquipable(item.m_cidKey, uid);
  const int slot = item.m_eLink_EquipSlot, full = item.m_nSharpness_Value;
  if (!owned && slot != ItemEquipSlotType::Weapon && slot != ItemEquipSlotType::Accessory) return "-";
  return fmt::format("{}/{}", owned ? owned->Sharpness() : full, full);
}

std::string heldLuresText(int itemCid) { return GetNumberStringByComma(heldCount(itemCid)); }

void SetItemFishRodEffectInfo(const Panel& panel, int itemCid, std::uint32_t itemUid) {
  const auto* const item = kv_DataFactory::ItemBaseInfo().Get(itemCid);
  const auto* const effects = kv_DataFactory::ItemEquipmentEffectInfo().Get(itemCid);
  if (!item || !effects) return;
  // Power, casting and tension come from the table row alone. The uid matters only for the
  // toughness, so two rods of the same content id differ in nothing else here.
  const kv_StatDictionary stats = qd_CharStatsHelper::GetFishingRodStat(effects);
  const auto write = [&](std::string_view id, qd_CharStatsHelper::StatKey key) {
    panel.text(id, ConvertBaseValueToString(stats[key]));
  };
  panel.text("label_toughness_num", toughnessText(*item, itemUid));
  write("label_power", qd_CharStatsHelper::E_STAT_TYPE_ITEM_FISHING_POWER);
  write("label_casting", qd_CharStatsHelper::E_STAT_TYPE_ITEM_FISHING_CASTING);
  write("label_tension", qd_CharStatsHelper::E_STAT_TYPE_ITEM_FISHING_LINESTRENGTH);
  panel.text("label_special_effect", specialEffectText(*effects));
}

void SetItemFishLureEffectInfo(const Panel& panel, int itemCid) {
  if (!kv_DataFactory::ItemBaseInfo().Get(itemCid)) return;
  if (const auto* const lure = lureOf(itemCid)) {
    panel.text("label_type", lureTypeText(lure->m_eType));
    panel.text("label_preference", std::to_string(lure->m_nPrefer_Value));
  }
  // This needs no lure row, so the count is written even when the type and the preference are not.
  panel.text("label_count", heldLuresText(itemCid));
}

void SetItemFishEffectInfo(const Panel& panel, int itemCid) {
  const auto* const item = kv_DataFactory::ItemBaseInfo().Get(itemCid);
  const auto* const fish = kv_DataFactory::FishInfo().Get(kv_FishingHelper::ConvItemCidToFishCid(itemCid));
  if (!item || !fish) return;
  panel.picture("img_icon", fish->m_Icon.m_Instant_Image);
  // Without a lure row the label keeps its old text, so whoever uses the panel again must reset it
  // first, as fillFish in detail_view.cpp does.
  if (const auto* const lure = lureOf(fish->m_Lure.m_eLure_Prefer_CID))
    panel.text("label_favorite_lure", lureTypeText(lure->m_eType));
  panel.text("label_habitat", habitatText(fish->m_ePlaceType));
  panel.text("label_count", std::to_string(heldCount(itemCid)));
  panel.text("label_full_desc", localText(item->m_nSummary_TID));
}

void SetImageFishSize(const Panel& panel, int size, int startIndex) {
  // A negative size shows as 0.0 cm.
  const int mm = std::clamp(size, 0, MAX_SIZE);
  const bool inMetres = mm >= METRE;
  const auto showDigit = [&](int place, int digit, bool isShown) {
    auto* const image = panel.find<kv_ImageLoadable>("img_fish_size_" + std::to_string(startIndex + place));
    if (!image) return;
    image->setVisible(isShown);
    if (isShown)
      image->setImage(fmt::format("L10N/resource/jpn/imagefont/{}{}{}", kv_ConstVars::FISHING_RESRC_NUMBER_PREFIX,
                                  digit, kv_ConstVars::FISHING_RESRC_NUMBER_POSTFIX));
  };
  // Below a metre the whole part is in centimetres: 456 mm gives 45, and its last digit, 6,
  // follows the point. From a metre on it is in metres: 12345 mm gives 12 and 34 hundredths. The
  // division drops the last millimetres and does not round.
  const int whole = mm / (inMetres ? METRE : 10), hundredths = mm / 10 % 100;
  // A leading zero is hidden, so 1250 mm is 1.25 and not 01.25.
  showDigit(0, whole / 10, whole >= 10);
  showDigit(1, whole % 10, true);
  showDigit(2, inMetres ? hundredths / 10 : mm % 10, true);
  // Only metres have a second decimal, and a zero there is hidden: 1200 mm is 1.2 m.
  showDigit(3, hundredths % 10, inMetres && hundredths % 10 != 0);
  panel.show("img_fish_size_m", inMetres);
  panel.show("img_fish_size_cm", !inMetres);
}

void showFishSize(const Panel& panel, const kv_FishInfoType& fish, int size) {
  using Mark = FishingFactorTable::Size;
  // No catch is not graded. It counts as usual, which hides both marks left by an earlier fish.
  const Mark mark = size > 0
                        ? FishingFactorTable::INSTANCE().grade(size, fish.m_Size.m_nSize_Min, fish.m_Size.m_nSize_Max)
                        : Mark::Usual;
  panel.show("img_big", mark == Mark::Big);
  panel.show("img_special", mark == Mark::Special);
  SetImageFishSize(panel, size);
}

void showFishStars(const Panel& panel, std::string_view base, int grade) {
  panel.stars(base, grade);
  const auto* const group = panel.find<kv_Group>(base);
  if (!group) return;
  // The x of the first visible star, read before that star moves. All visible ones shift by it,
  // which keeps their gaps: 40, 60 and 80 become 0, 20 and 40. Hidden stars stay where they are
  // and do not count.
  int left = -1;  // where the centred ones begin
  for (const auto& star : group->Children()) {
    if (!star->visible()) continue;
    if (left < 0) left = star->local_x();
    star->setLocal_x(star->local_x() - left);
  }
}

}  // namespace qd_UIDataSettingHelper
