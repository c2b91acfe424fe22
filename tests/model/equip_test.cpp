#include <gtest/gtest.h>

#include "base/pictures/bitmap_helper.h"
#include "files/content.h"
#include "model/equip_manager.h"
#include "platform/files.h"
#include "support/stages/resource_stage.h"

namespace {

// Two equip slots, and a part that belongs to none.
constexpr const char* PARTS =
    "body,Costume\r\narm,Costume\r\nleg,Costume\r\n,Costume\r\nhair,Hat\r\nbrim,Hat\r\nshadow,\r\n";

class Equipment : public testing::Test {
 protected:
  Equipment() {
    stage.write("data_csv/partsslottable.csv", PARTS);
    manager = kv_Make<kv_EquipManager>();
  }
  ~Equipment() override { manager->dispose(); }

  struct Piece {
    std::vector<const char*> parts;
    std::vector<std::string> hidden = {};
    std::map<std::string, std::string> swaps = {};
  };
  // Sets are told apart by their paths: the piece's name and the part's.
  void sew(const std::string& name, const Piece& piece) {
    kv_EquipFile file;
    file.hidden = piece.hidden;
    for (const std::string part : piece.parts) {
      const std::string set = name + "." + part;
      kv_MaterialSetFile empty;
      empty.material = "None";
      stage.write(set, empty.toBinary());
      const auto swap = piece.swaps.find(part);
      file.parts.push_back({part, set, kv_ColorMatrix::IDENTITY, swap == piece.swaps.end() ? "" : swap->second});
    }
    stage.write(name, file.toBinary());
  }

  std::string worn(const kv_EquipArgs& args) const {
    std::string text;
    for (const auto& set : args.mMatsetList) text += (set && set->Core() ? set->Core()->GetURL() : "-") + ' ';
    for (const auto [host, target] : args.GetSwapDepthMap())
      text += std::to_string(host) + '>' + std::to_string(target) + ' ';
    return text.substr(0, text.size() - 1);
  }
  void puton(const kv_EquipArgs& args, std::initializer_list<const char*> names) {
    for (const char* name : names) EXPECT_TRUE(manager->TryToEquip(args.GetEquipID(), name, nullptr)) << name;
    EXPECT_TRUE(stage.loaded());
  }

  ResourceStage stage{
      {{kv_ResourceType::MATERIALSET, kv_KindOf<kv_Resource_CoreMaterialSet, kv_Resource_MaterialSet>()},
       {kv_ResourceType::EQUIP, kv_KindOf<kv_Resource_CoreEquip, kv_Resource_Equip>()}}};
  kv_Ref<kv_EquipManager> manager;
};

TEST_F(Equipment, LaterPiecesTakeOver) {
  sew("suit", {{"body", "arm", "leg"}});
  sew("vest", {{"body"}});
  sew("helm", {{"brim"}, {"arm"}});
  sew("wig", {{"hair", "brim", "shadow"}});
  const std::pair<std::vector<const char*>, const char*> cases[] = {
      {{"suit"}, "suit.body suit.arm suit.leg - - -"},
      {{"suit", "vest"}, "vest.body - - - - -"},
      {{"vest", "suit"}, "suit.body suit.arm suit.leg - - -"},
      {{"suit", "wig", "helm"}, "suit.body - suit.leg - helm.brim wig.shadow"},
      {{"helm", "wig", "suit"}, "suit.body suit.arm suit.leg wig.hair wig.brim wig.shadow"},
  };
  for (const auto& [names, expected] : cases) {
    const auto args = manager->CreateEquip();
    for (const char* name : names) puton(*args, {name});
    EXPECT_EQ(worn(*args), expected);
    manager->RemoveEquip(args->GetEquipID());
  }
}

TEST_F(Equipment, PartsChangePlacesOnce) {
  sew("hood", {{"hair", "brim"}, {}, {{"hair", "body"}, {"brim", "hair"}}});
  sew("cap", {{"hair"}, {}, {{"hair", "nose"}}});
  sew("ghost", {{"shadow"}, {"shadow"}, {{"shadow", "leg"}}});
  const auto args = manager->CreateEquip();
  puton(*args, {"hood"});
  EXPECT_EQ(worn(*args), "- - - hood.hair hood.brim - 3>0");  // the hair goes to one place only
  puton(*args, {"ghost"});
  EXPECT_EQ(args->GetSwapDepthMap().size(), 1u);  // what is hidden has none
  puton(*args, {"cap"});
  EXPECT_EQ(worn(*args), "- - - cap.hair - -");
}

TEST_F(Equipment, ComesOffByItsPath) {
  sew("suit", {{"body", "arm"}});
  sew("vest", {{"body"}});
  const auto args = manager->CreateEquip();
  const auto id = args->GetEquipID();
  puton(*args, {"suit", "vest", "vest"});
  EXPECT_FALSE(manager->TryToUnEquip(id, "hat"));
  EXPECT_TRUE(manager->TryToUnEquip(id, "Vest"));
  EXPECT_EQ(worn(*args), "vest.body - - - - -");
  EXPECT_TRUE(manager->TryToUnEquip(id, "VEST"));
  EXPECT_EQ(worn(*args), "suit.body suit.arm - - - -");
  EXPECT_FALSE(manager->TryToUnEquip(id, "vest"));
  EXPECT_TRUE(manager->TryToUnEquipAll(id));
  EXPECT_EQ(worn(*args), "- - - - - -");
}

TEST_F(Equipment, LateFilesDressNobodyElse) {
  sew("suit", {{"body"}});
  stage.write("broken", "KEQB");
  std::string told;
  const auto equip = [&](std::uint32_t id, const char* path, char letter) {
    return manager->TryToEquip(id, path, {manager.get(), [&told, letter] { told += letter; }});
  };
  const auto first = manager->CreateEquip();
  const auto id = first->GetEquipID();
  EXPECT_TRUE(equip(id, "suit", 'a'));
  EXPECT_TRUE(manager->RemoveEquip(id));
  const auto second = manager->CreateEquip();
  EXPECT_EQ(second->GetEquipID(), id);
  EXPECT_TRUE(equip(id, "broken", 'b'));
  EXPECT_TRUE(equip(id, "suit", 'c'));
  EXPECT_TRUE(manager->TryToUnEquip(id, "suit"));
  EXPECT_TRUE(equip(id, "None", 'd'));
  EXPECT_FALSE(equip(id, "nothing", 'e'));
  EXPECT_FALSE(equip(id + 1, "suit", 'f'));
  EXPECT_TRUE(stage.loaded());
  EXPECT_EQ(told, "bc");
  EXPECT_EQ(worn(*second), "- - - - - -");
}

TEST_F(Equipment, IdsAreUsedAgainLastFirst) {
  std::vector<std::uint32_t> ids;
  for (int i = 0; i < 5; ++i) ids.push_back(manager->CreateEquip()->GetEquipID());
  EXPECT_EQ(ids, (std::vector{1u, 2u, 3u, 4u, 5u}));
  manager->RemoveEquip(3), manager->RemoveEquip(5);
  EXPECT_FALSE(manager->TryToUnEquipAll(5));
  EXPECT_EQ(manager->CreateEquip()->GetEquipID(), 5u);
  EXPECT_EQ(manager->CreateEquip()->GetEquipID(), 3u);
  EXPECT_EQ(manager->CreateEquip()->GetEquipID(), 6u);
}

TEST_F(Equipment, GoesWithTheScene) {
  sew("suit", {{"body"}});
  const auto args = manager->CreateEquip();
  puton(*args, {"suit"});
  const auto set = args->mMatsetList[0];
  kv_ResourceFactory::DestoryForce();  // the set is gone, and drawing it does nothing
  EXPECT_EQ(worn(*args), "- - - - - -");
  stage.drawn([&] { set->Render(*stage.renderer, 0); });
  manager->DestoryForce();
  EXPECT_FALSE(args->mMatsetList[0]);
  puton(*args, {"suit"});
  EXPECT_EQ(worn(*args), "suit.body - - - - -");
}

TEST(EquipFile, BothFormsHoldTheSame) {
  kv_EquipFile file;
  file.parts = {{"Body", "a.matset", kv_ColorMatrix::tint(0.5, 1, 1, 1), "arm"}, {"arm", "None", {}, ""}};
  file.hidden = {"leg"};
  std::string message;
  const auto bytes = std::make_shared<std::string>(file.toBinary());
  for (const kv_Content& content : {kv_Content{.bytes = bytes}, {.xml = kv_ParseXml(file.toXml(), message)}}) {
    kv_EquipFile read;
    ASSERT_EQ(read.read(content), 0);
    EXPECT_EQ(read.toBinary(), *bytes);
  }
  for (std::size_t size = 0; size < bytes->size(); ++size) {
    kv_EquipFile cut;
    EXPECT_LT(cut.read({.bytes = std::make_shared<std::string>(bytes->substr(0, size))}), 0) << size;
  }
}

TEST_F(Equipment, HidingIsCounted) {
  sew("mask", {{"shadow"}, {"hair"}});
  sew("wig", {{"hair"}});
  const auto args = manager->CreateEquip();
  const auto wig = kv_ResourceFactory::Create<kv_Resource_Equip>("wig", kv_ResourceType::EQUIP);
  puton(*args, {"mask", "mask"});
  for (const char* expected : {"- - - - - mask.shadow", "- - - wig.hair - mask.shadow"}) {
    args->RemoveHiddenParts("hair");
    args->AttatchParts(*wig);
    EXPECT_EQ(worn(*args), expected);
  }
}

TEST_F(Equipment, TheTableTellsWhichPartsASlotCovers) {
  using Names = std::vector<std::string>;
  EXPECT_EQ(manager->GetEquipListByPartList({"brim", "shadow", "nose", "leg", "hair"}), (Names{"Hat", "Costume"}));
  EXPECT_EQ(manager->GetPartListByEquipList({"Hat", "None", "Hat"}), (Names{"hair", "hair", "brim", "brim"}));
  EXPECT_EQ(manager->GetPartsSlotAt(3) + manager->GetPartsSlotAt(6), "hair");
}

}  // namespace
