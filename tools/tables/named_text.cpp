/*
 * Tells what kind of id a text cell names, judged by the type that stands in another column of the
 * same row. Small lists pair types with kinds, and TEXTS ties them to a table, a text column and
 * its type column. The constructor looks up these rules once for the columns of one table and
 * keeps them by column index. After that kindAt reads the type from a row's cells and translates
 * it, and isCondition answers from the rule alone. Cells must therefore come in the order of the
 * columns given to the constructor.
 */
#include "tables/named_text.h"

#include <algorithm>
#include <cassert>
#include <span>

#include "data/records/table.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/npc_tables.h"
#include "data/tables/client/guide_tables.h"
#include "data/tables/world/quest_tables.h"

namespace {

// Shortens the lists below. It marks a cell that holds a plain number, such as a level, where
// there is no name to look up.
constexpr int NUMBER = NamedTexts::NUMBER;

// One line of a translation: when the type column holds this type, the text names an id of this
// kind. Types are compared as plain ints, so a list fits only the enumeration that it was written
// for. A type without a line makes the text count as just text.
struct Named {
  int type;
  int kind;  // of id
};

// Shared by missions and fishing places, for opening as well as for entering.
constexpr Named CONDITIONS[] = {{MissionConditionType::QuestProperty, CIDType::QuestCID},
                                {MissionConditionType::MissionClearLog, CIDType::MissionCID},
                                {MissionConditionType::NPCInteraction, CIDType::NpcInterractionCID}};
constexpr Named SPOT_CONDITIONS[] = {{MissionConditionType::BaseLv, NUMBER},
                                     {MissionConditionType::QuestProperty, CIDType::QuestCID},
                                     {MissionConditionType::MissionClearLog, CIDType::MissionCID}};
constexpr Named CLASS_CONDITIONS[] = {{PCClassChangeQualificationType::Mission, CIDType::MissionCID},
                                      {PCClassChangeQualificationType::Quest, CIDType::QuestCID}};
constexpr Named SCENE_CONDITIONS[] = {{StorySceneOpenType::Open_Mission_CID, CIDType::MissionCID},
                                      {StorySceneOpenType::Clear_Mission_CID, CIDType::MissionCID},
                                      {StorySceneOpenType::Quest_CID, CIDType::QuestCID},
                                      {StorySceneOpenType::Repeat_No_Quest_CID, CIDType::QuestCID},
                                      {StorySceneOpenType::Level, NUMBER},
                                      {StorySceneOpenType::Achievement_CID, CIDType::AchievementCID},
                                      {StorySceneOpenType::Hometown_NPC_CID, CIDType::NPCCID}};
constexpr Named SCENE_PLACES[] = {{StorySceneOpenPlaceType::Mission_Start, CIDType::MissionCID},
                                  {StorySceneOpenPlaceType::Mission_Complete, CIDType::MissionCID}};
// The levels and the building are numbers here, unlike in QUEST_ACTIONS, where a building is named
// by its id.
constexpr Named INTERACTION_CONDITIONS[] = {{InteractionOpenType::Interaction, CIDType::NpcInterractionCID},
                                            {InteractionOpenType::Quest, CIDType::QuestCID},
                                            {InteractionOpenType::Level, NUMBER},
                                            {InteractionOpenType::HometownLevel, NUMBER},
                                            {InteractionOpenType::Building, NUMBER},
                                            {InteractionOpenType::Item, CIDType::ItemCID},
                                            {InteractionOpenType::Mission, CIDType::MissionCID},
                                            {InteractionOpenType::Achievement, CIDType::AchievementCID}};
constexpr Named INTERACTION_ENDS[] = {{InteractionCloseType::MissionClear, CIDType::MissionCID},
                                      {InteractionCloseType::AchievementClear, CIDType::AchievementCID}};
constexpr Named NEXT_ACTIONS[] = {{InteractionNextActionType::Quest, CIDType::QuestCID},
                                  {InteractionNextActionType::Reward_Item, CIDType::ItemCID}};
constexpr Named QUEST_CONDITIONS[] = {{QuestOpenType::Level, NUMBER},
                                      {QuestOpenType::Quest, CIDType::QuestCID},
                                      {QuestOpenType::Mission, CIDType::MissionCID}};
constexpr Named QUEST_MOVES[] = {{QuestAutoMoveType::Mission, CIDType::MissionCID}};
constexpr Named QUEST_ACTIONS[] = {
    {QuestActionType::Dialogue, CIDType::NPCCID},           {QuestActionType::Story, CIDType::StorySceneCID},
    {QuestActionType::Monster_Hunt, CIDType::MonsterCID},   {QuestActionType::Get_Item, CIDType::ItemCID},
    {QuestActionType::Building_Prop, CIDType::BuildingCID}, {QuestActionType::Mission_Clear, CIDType::MissionCID}};
// The two rewards for buildings and the one for the hometown name a building's level, not the
// building.
constexpr Named QUEST_REWARDS[] = {{QuestRewardType::Item, CIDType::ItemCID},
                                   {QuestRewardType::AddNPC, CIDType::NPCCID},
                                   {QuestRewardType::LeaveNPC, CIDType::NPCCID},
                                   {QuestRewardType::Building_Exp, CIDType::BuildingLevelCID},
                                   {QuestRewardType::Building_Upgrade, CIDType::BuildingLevelCID},
                                   {QuestRewardType::Hometown_LevelUp, CIDType::BuildingLevelCID}};
// Covers the same kinds as PRESENTS, but for another enumeration, whose numbers need not agree, so
// the two lists stay apart.
constexpr Named MISSION_REWARDS[] = {{MissionRewardCategoryType::Item, CIDType::ItemCID},
                                     {MissionRewardCategoryType::Coupon, CIDType::CouponCID},
                                     {MissionRewardCategoryType::Fellow, CIDType::FellowCID}};
constexpr Named PRESENTS[] = {{PresentType::Item, CIDType::ItemCID},
                              {PresentType::Coupon, CIDType::CouponCID},
                              {PresentType::Fellow, CIDType::FellowCID}};
constexpr Named CHANGES[] = {{ItemChangeDataType::PropInfo, CIDType::PropCID},
                             {ItemChangeDataType::MonsterInfo, CIDType::MonsterCID}};
constexpr Named ARTICLES[] = {{CashItemGoodsType::Gacha, CIDType::GachaCID},
                              {CashItemGoodsType::Coupon, CIDType::CouponCID}};
constexpr Named PAID_WITH[] = {{CashItemCreditType::Item, CIDType::ItemCID}};
// The four sorts of items differ in type, but are all looked up as ItemCID.
constexpr Named PRIZES[] = {
    {GachaGoodsType::Coupon, CIDType::CouponCID},       {GachaGoodsType::Fellow, CIDType::FellowCID},
    {GachaGoodsType::Item_Equipment, CIDType::ItemCID}, {GachaGoodsType::Item_Structure, CIDType::ItemCID},
    {GachaGoodsType::Item_Costume, CIDType::ItemCID},   {GachaGoodsType::Item_Material, CIDType::ItemCID}};
constexpr Named LOCKS[] = {{NaviButtonLockType::Player_Level, NUMBER},
                           {NaviButtonLockType::HomeTown_Level, NUMBER},
                           {NaviButtonLockType::Clear_Mission, CIDType::MissionCID},
                           {NaviButtonLockType::Unlocked_Building, CIDType::BuildingLevelCID}};
// Cash, Brem and FriendPoint are given in numbers like the level, so four of the types give
// NUMBER.
constexpr Named GUIDE_CONDITIONS[] = {{InformationGroupOpenType::Mission_CID, CIDType::MissionCID},
                                      {InformationGroupOpenType::Quest_CID, CIDType::QuestCID},
                                      {InformationGroupOpenType::QuestClear_CID, CIDType::QuestCID},
                                      {InformationGroupOpenType::Level, NUMBER},
                                      {InformationGroupOpenType::InformationGroup_CID, CIDType::InformationGroupCID},
                                      {InformationGroupOpenType::Item_CID, CIDType::ItemCID},
                                      {InformationGroupOpenType::Achievement_CID, CIDType::AchievementCID},
                                      {InformationGroupOpenType::AchievementClear_CID, CIDType::AchievementCID},
                                      {InformationGroupOpenType::Cash, NUMBER},
                                      {InformationGroupOpenType::Brem, NUMBER},
                                      {InformationGroupOpenType::FriendPoint, NUMBER},
                                      {InformationGroupOpenType::Mission_Clear, CIDType::MissionCID}};
constexpr Named SITUATIONS[] = {{InformationOpenSituationType::Mission, CIDType::MissionCID},
                                {InformationOpenSituationType::QuestDone, CIDType::QuestCID},
                                {InformationOpenSituationType::QuestOpen, CIDType::QuestCID},
                                {InformationOpenSituationType::Interaction, CIDType::NpcInterractionCID},
                                {InformationOpenSituationType::Information, CIDType::InformationCID},
                                {InformationOpenSituationType::Teleport, CIDType::MissionCID}};

}  // namespace

// One rule: which column of which table holds such a text and how to read it. It stands outside
// the unnamed namespace because the header declares it and NamedTexts keeps pointers to it.
struct NamedText {
  std::string_view table, column;  // without the places in lists
  // Only the last part of the name, since the constructor puts the path of the record before it.
  std::string_view type;           // the column beside it
  std::span<const Named> kinds;
  // Has to be set for each rule: the fishing places share CONDITIONS with the missions, but
  // without this flag the order checks pass over them.
  bool isCondition = false;
};

namespace {

// A rule covers every element of a list, so one line is enough for all purposes of a quest. A
// purpose counts as a condition, because what it names has to be done before the quest is. Each
// line must match the columns of its table, since the constructor asserts that both the text and
// its type are found.
constexpr NamedText TEXTS[] = {
    {"MissionExInfo", "Condition.Open_Condition_StrA", "Open_Condition_TypeA", CONDITIONS, true},
    {"MissionExInfo", "Condition.Open_Condition_StrB", "Open_Condition_TypeB", CONDITIONS, true},
    {"MissionExInfo", "Condition.Entering_Condition_Str", "Entering_Condition_Type", CONDITIONS, true},
    {"WorldmapSpotInfo", "OpenConditionA", "OpenConditionTypeA", SPOT_CONDITIONS, true},
    {"WorldmapSpotInfo", "OpenConditionB", "OpenConditionTypeB", SPOT_CONDITIONS, true},
    {"FishingPlaceInfo", "Condition.Open_Condition_StrA", "Open_Condition_TypeA", CONDITIONS},
    {"FishingPlaceInfo", "Condition.Open_Condition_StrB", "Open_Condition_TypeB", CONDITIONS},
    {"FishingPlaceInfo", "Condition.Entering_Condition_Str", "Entering_Condition_Type", CONDITIONS},
    {"PCClassChangeInfo", "Active_Qualification.ActiveQualification_Value", "ActiveQualification_Type",
     CLASS_CONDITIONS},
    {"PCClassChangeInfo", "Change_Qualification.ChangeQualification_Value", "ChangeQualification_Type",
     CLASS_CONDITIONS},
    {"StorySceneInfo", "Qualification.Target", "Type", SCENE_CONDITIONS},
    {"StorySceneInfo", "OpenPlace.Target", "Type", SCENE_PLACES},
    {"NPCInteractionInfo", "Qualification.Target", "Type", INTERACTION_CONDITIONS, true},
    {"NPCInteractionInfo", "CloseType.Target", "Type", INTERACTION_ENDS},
    {"NPCInteractionInfo", "NextAction.Target", "Type", NEXT_ACTIONS},
    {"QuestInfo", "OpenQualification.Open_Value", "Open_Type", QUEST_CONDITIONS, true},
    {"QuestInfo", "AutoMove.AutoMove_Value", "AutoMove_Type", QUEST_MOVES},
    {"QuestInfo", "Purpose.Purpose_Target", "Purpose_Action", QUEST_ACTIONS, true},
    {"QuestInfo", "Reward.Reward_Target", "Reward_Type", QUEST_REWARDS},
    {"AchievementInfo", "Reward.Reward_Target", "Reward_Type", PRESENTS},
    {"MissionRewardExInfo", "CollectionReward.RewardCID", "Reward_Category", MISSION_REWARDS},
    {"MissionRewardExInfo", "TimeAtkReward.RewardCID", "Reward_Category", MISSION_REWARDS},
    {"MissionRewardExInfo", "CompleteReward.RewardCID", "Reward_Category", MISSION_REWARDS},
    {"MissionRewardExInfo", "SpecialReward.RewardCID", "Reward_Category", MISSION_REWARDS},
    {"NormalRewardInfo", "NormalReward.RewardCID", "Category", MISSION_REWARDS},
    {"DailyRewardInfo", "Reward_Login.Reward_CID", "Reward_Type", PRESENTS},
    {"DailyRewardInfo", "Reward_ContinueLogin.Reward_CID", "Reward_Type", PRESENTS},
    {"DailyRewardInfo", "Reward_Bonus.Reward_CID", "Reward_Type", PRESENTS},
    {"FriendCodeRewardInfo", "RewardItem.Reward_CID", "Reward_Type", PRESENTS},
    {"ItemBaseInfo", "ChangeData_Link", "ChangeData_Type", CHANGES},
    {"CashItemInfo", "GoodsList.GoodsCID", "GoodsType", ARTICLES},
    {"CashItemInfo", "GoodsList.GoodsCost.CostCID", "CostType", PAID_WITH},
    {"GachaInfo", "GoodsList.GoodsCID", "GoodsType", PRIZES},
    {"NaviInfo", "ButtonInfo.ButtonLockParam", "ButtonLockType", LOCKS},
    {"InformationGroupInfo", "OpenQualification.OpenValue", "OpenType", GUIDE_CONDITIONS, true},
    {"InformationInfo", "OpenSituation.Open_Value1", "Open_Type", SITUATIONS},
};

// "Purpose[2].Purpose_Target" is "Purpose.Purpose_Target".
std::string withoutPlaces(std::string name) {
  // Cuts from each '[' to its ']' and searches again until none is left: in
  // "Purpose[2].Purpose_Target" three characters go, from index 7 on. Every '[' needs a ']' behind
  // it.
  for (auto at = name.find('['); at != name.npos; at = name.find('[')) name.erase(at, name.find(']') - at + 1);
  return name;
}

}  // namespace

// Starts with an empty rule for each column, so a column that no line of TEXTS mentions stays
// plain text.
NamedTexts::NamedTexts(std::string_view table, const std::vector<kv_Column>& columns) : m_texts(columns.size()) {
  for (const NamedText& rule : TEXTS) {
    if (rule.table != table) continue;
    bool isThere = false;
    for (std::size_t i = 0; i < columns.size(); ++i) {
      const std::string& name = columns[i].name;
      if (withoutPlaces(name) != rule.column) continue;
      // Keeps the part up to the last dot with its places, so that the type comes from the same
      // element: "Purpose[2].Purpose_Target" leads to "Purpose[2].Purpose_Action". Without a dot
      // rfind gives npos, adding 1 wraps to 0, and the record is empty, as for ChangeData_Link of
      // ItemBaseInfo.
      const std::string record = name.substr(0, name.rfind('.') + 1);
      const auto type = std::ranges::find(columns, record + std::string(rule.type), &kv_Column::name);
      // The next line reads the names through this iterator, so the type column has to exist.
      assert(type != columns.end());
      // The rule stays valid because TEXTS lives as long as the program, and the type is kept as
      // an index into the cells, so the vector of columns is not needed later. The list of names
      // is only pointed to and must outlive this object.
      m_texts[i] = {&rule, std::size_t(type - columns.begin()), type->names};
      isThere = true;
    }
    assert(isThere);
  }
}

// Takes the cell of the type column, turns its text into a number and searches the rule's list for
// it. In QuestInfo an Open_Type of Quest makes Open_Value a QuestCID, and Level makes it NUMBER.
int NamedTexts::kindAt(std::size_t column, const std::vector<std::string>& cells) const {
  const Text& text = m_texts[column];
  // Without a rule there are no names to read the type with, so this has to come first.
  if (!text.rule) return CIDType::NIL;
  const int type = text.types->value(cells[text.type]);
  const auto named = std::ranges::find(text.rule->kinds, type, &Named::type);
  return named == text.rule->kinds.end() ? int(CIDType::NIL) : named->kind;
}

// Depends on the column, not on the row: a cell in such a column may still be NUMBER or NIL, so
// callers that want an id must ask kindAt too.
bool NamedTexts::isCondition(std::size_t column) const {
  return m_texts[column].rule && m_texts[column].rule->isCondition;
}
