/*
 * Checks the files that make up a map: ground, entity layers, collision grid and environment.
 * Small files written out by hand fix the binary layout, and describe turns what was read into
 * text, so a whole object is compared at once. Most tests read, write and read again in binary and
 * XML, or damage single bytes and expect a refusal that leaves the object as it was. What the
 * readers leave out or fill in is checked through the collected reports. The fixture sets the
 * shared name tables, which XML needs to turn names into ids.
 */
#include <fmt/format.h>
#include <gtest/gtest.h>

#include "base/bytes.h"
#include "data/data_factory.h"
#include "data/tables/characters/monster_tables.h"
#include "data/tables/world/zone_tables.h"
#include "files/content.h"
#include "files/domain.h"
#include "forged_sample.h"
#include "fresh_folder.h"
#include "platform/files.h"
#include "support/reports.h"
#include "support/turns.h"
#include "world/maps/collision_grid.h"
#include "world/maps/entity_layers.h"
#include "world/maps/environment_file.h"
#include "world/maps/world_env.h"
#include "world/paths/world_helper.h"

using namespace std::string_literals;

namespace {

kv_Content bytes(std::string file) { return {.bytes = std::make_shared<const std::string>(std::move(file))}; }
// The parser's message is dropped, since the tests judge by what the readers make of the result.
kv_Content xml(std::string text) {
  std::string message;
  return {.xml = kv_ParseXml(std::move(text), message)};
}

std::string describe(const kv_MapFile& map) {
  std::string tiles;
  // The two flags form an index from 0 to 3: none, h, v, or b for both.
  for (const kv_OneTileInfo& tile : map.ground.tiles) tiles += "-hvb"[tile.m_flipH + 2 * tile.m_flipV];
  return fmt::format("{}x{} {} {} {} {} {}", map.size.width, map.size.height, map.ground.resource, tiles,
                     map.entityLayerPath, map.collisionPath, map.environmentPath);
}

// A line an entry.
std::string describe(const kv_MapEntityLayerPack& pack) {
  std::string text;
  // Goes by slot, so the text is sorted by slot and an empty one leaves no line.
  for (std::uint32_t slot = 0; slot < pack.Length(); ++slot)
    for (const auto& entry : pack.Get(slot)->m_list) {
      text += fmt::format("{}: {} {} at {},{} x{} depth {} r{} flip {} red {}+{}", slot,
                          EntityType::names().name(entry->m_eEntityType), entry->m_CId, entry->m_PosX, entry->m_PosY,
                          entry->m_Scale, entry->m_DepthPriority, entry->m_nRadius, entry->m_hFlip, entry->m_Color.MR(),
                          entry->m_Color.OR());
      // Spawners alone have these fields, and other entries end after the colour.
      if (const auto* spawn = dynamic_cast<const kv_MapSpawnInfo*>(entry.get()))
        text += fmt::format(" rally {} spawn {} {} {} {} {}", spawn->m_iRallyPoint, spawn->m_nSpawn_CycleMs,
                            spawn->m_nSpawn_LimitPopulation, spawn->m_nSpawn_Generate_Rate, spawn->m_nSpawn_Generate_Lv,
                            spawn->m_eSpawn_Generate_Alliance);
      text += '\n';
    }
  return text;
}

// Numbers are stored low byte first: 00 08 is 2048 and 40 01 is 320. Each string follows its
// length in two bytes, and the tile bytes 0 to 3 are the four flips. The s at the end keeps the
// zero bytes, at the first of which a plain literal would be cut.
const std::string SMALL_MAP =
    "PAMK\0\0\3\0\0\0\0\0\0\0\0\0"
    "\0\x08\0\0\x40\1\0\0"
    "\1\0\0\0"
    "\0\0\5\0g.png\4\0\0\1\2\3"
    "\1\0e\2\0co\0\0"s;
// Places inside SMALL_MAP, to be changed along with it. The tile count comes after the layer's
// code, a length and the five letters of g.png: 28 + 2 + 2 + 5 = 37.
constexpr std::size_t MAP_WIDTH_AT = 16, LAYER_COUNT_AT = 24, LAYER_CODE_AT = 28, TILE_COUNT_AT = 37;

// One layer record with one spawner, field by field.
std::string smallLayers() {
  kv_ByteWriter out;
  out.bytes = "ITEM\0\0\1\0\0\0\0\0\0\0\0\0"s + "\1\0"s + "\2\0\2\0\1\0"s + "\x0A\0\7\0\0\0"s;
  // The fields from here on: kind, id -1, x = 100, y = -2, and the scale 1.5 as a four-byte float.
  out.bytes += "\x0A\0\xFF\xFF\xFF\xFF"s + "\x64\0\0\0\xFE\xFF\xFF\xFF"s + "\0\0\xC0\x3F"s;
  // The colour as 20 doubles: 0.5 is the red factor at 0 and 0.25 the red offset at 16. The ones
  // at 5, 10 and 15 leave the other channels as they are.
  for (int i = 0; i < 20; ++i) out.f64(i == 0 ? 0.5 : i == 16 ? 0.25 : i % 5 == 0);
  // Depth 5, radius 48 and flip 1, then the spawner's own part with rally point 3 and a cycle of
  // 3E8, which is 1000.
  out.bytes += "\5\0\0\0\x30\0\1\0"s + "\3\0\1\xE8\3\0\0\4\0\5\0\6\0\2\0"s;
  return out.bytes;
}
// Places inside smallLayers. The kind stands there twice, once ahead of the record and once within
// it.
constexpr std::size_t SLOT_AT = 18, ENTRY_COUNT_AT = 22, KIND_AT = 24, INNER_KIND_AT = 30;

// Overwrites without changing the length, so what follows stays in its place. Values with zero
// bytes need the s suffix, or the view would end at the first zero.
std::string with(std::string file, std::size_t place, std::string_view other) {
  return file.replace(place, other.size(), other);
}

struct MapFiles : testing::Test {
  MapFiles() {
    // The tables are shared by the whole program, so every test here starts by setting them anew.
    // Each kind gets its own parser because the table is moved away.
    for (const int kind :
         {CIDType::NPCCID, CIDType::PropCID, CIDType::MonsterSpawnCID, CIDType::PortalCID, CIDType::BuildingLevelCID}) {
      kv_KeyParser names;
      names.add("None", 0), names.add("known", 7);
      kv_SetKeyTable(kind, std::move(names));
    }
  }
  // 7 is the id of "known", so an entry made by default can be written to XML. The list owns the
  // entry, and the reference lasts as long as it stays there.
  static kv_MapEntityInfo& add(kv_MapEntityLayerPack& pack, std::uint32_t slot, int type, int cid = 7) {
    return *pack.Get(slot)->m_list.emplace_back(kv_MapEntityInfo::make(type, cid));
  }
  Reports reports;
};

TEST_F(MapFiles, HandMadeFilesPinTheLayout) {
  kv_MapFile map;
  ASSERT_TRUE(map.read(bytes(SMALL_MAP)));
  EXPECT_EQ(describe(map), "2048x320 g.png -hvb e co ");
  // Not just the same content but the same bytes, so the writer is held to the layout as well.
  EXPECT_EQ(map.toBinary(), SMALL_MAP);
  EXPECT_TRUE(map.read(bytes(with(SMALL_MAP, 0, "any one!"))));  // neither magic nor version counts

  kv_MapEntityLayerPack pack;
  // An empty pack still writes all its slots: a head of 16, a count of 2 and 14 slots of 6 bytes
  // each.
  EXPECT_EQ(pack.toBinary()->size(), 102u);
  ASSERT_TRUE(pack.read(bytes(smallLayers())));
  EXPECT_EQ(describe(pack), "2: SPAWN -1 at 100,-2 x1.5 depth 5 r48 flip 1 red 0.5+0.25 rally 3 spawn 1000 4 5 6 2\n");
  // The spawner adds 6 bytes for the outer kind and the number after it, and 201 for the record
  // itself.
  EXPECT_EQ(pack.toBinary()->size(), 102u + 6 + 201);
  EXPECT_EQ(pack.toBinary()->substr(0, 16), smallLayers().substr(0, 16));
}

TEST_F(MapFiles, EveryKindOfEntryReadsBackAlikeFromBothForms) {
  kv_MapEntityLayerPack pack;
  int number = 0;
  for (const int type : {EntityType::DESTINATION, EntityType::NPC, EntityType::PROP, EntityType::SPAWN,
                         EntityType::PORTAL, EntityType::EFFECT, EntityType::BUILDINGLEVEL_PROP, EntityType::SOUND}) {
    // Slots 0, 2, 4 and so on up to 12. The eighth would be 14 and is held at 13, the last one.
    kv_MapEntityInfo& entry = add(pack, std::uint32_t(std::min(number * 2, 13)), type);
    // From the second entry on, x is too large for 16 bits. The fractions used here are exact in
    // binary, so the texts can be compared.
    entry.m_PosX = 100000 * number, entry.m_PosY = -number, entry.m_Scale = 0.25 + number;
    entry.m_DepthPriority = -3 * number, entry.m_nRadius = 10 * number, entry.m_hFlip = number % 2;
    // number goes up in the last expression, after the other fields have used it.
    entry.m_Color.setMR(0.5), entry.m_Color.setOR(0.125 * number++);
  }
  // The cast relies on make giving a kv_MapSpawnInfo for SPAWN. Slot 1 has been left free by the
  // loop.
  auto& spawn = static_cast<kv_MapSpawnInfo&>(add(pack, 1, EntityType::SPAWN));
  spawn.m_iRallyPoint = 2, spawn.m_nSpawn_CycleMs = 70000, spawn.m_nSpawn_Generate_Lv = 9;
  spawn.m_eSpawn_Generate_Alliance = AllianceType::Blue;
  // Two equal entries in one slot must both come back.
  pack.Get(1)->m_list.push_back(spawn.clone());
  const std::string before = describe(pack);

  for (const kv_Content& file : {bytes(*pack.toBinary()), xml(*pack.toXml())}) {
    kv_MapEntityLayerPack again;
    // What was in the pack before must be replaced by the file, not added to.
    add(again, 3, EntityType::NPC);
    ASSERT_TRUE(again.read(file));
    EXPECT_EQ(describe(again), before);
    EXPECT_EQ(again.FindDestination(0)->m_eEntityType, EntityType::DESTINATION);
    EXPECT_FALSE(again.FindDestination(1));
  }
  // Writing must not change the pack.
  EXPECT_EQ(describe(pack), before);
  EXPECT_EQ(reports.take(), "");

  kv_MapFile map, again;
  map.read(bytes(SMALL_MAP));
  // The sample has no environment path, so one is set to see it carried over too.
  map.environmentPath = "env";
  ASSERT_TRUE(again.read(xml(*map.toXml())));
  EXPECT_EQ(describe(again), describe(map));
}

TEST_F(MapFiles, DamagedFilesFailAndChangeNothing) {
  kv_MapFile map;
  map.read(bytes(SMALL_MAP));
  // In turn: nothing at all, a width of 0, a width of 65537, far more layers than the file has, an
  // unknown layer code, 32767 tiles where four follow, a missing width, and a width of 2^32 + 64,
  // which would pass as 64 if cut to 32 bits.
  std::vector<kv_Content> maps = {{},
                                  bytes(with(SMALL_MAP, MAP_WIDTH_AT, "\0\0\0\0"s)),
                                  bytes(with(SMALL_MAP, MAP_WIDTH_AT, "\1\0\1\0"s)),
                                  bytes(with(SMALL_MAP, LAYER_COUNT_AT, "\xFF\xFF\xFF\x7F")),
                                  bytes(with(SMALL_MAP, LAYER_CODE_AT, "\1")),
                                  bytes(with(SMALL_MAP, TILE_COUNT_AT, "\xFF\x7F")),
                                  xml(R"(<map height="64"/>)"),
                                  xml(R"(<map width="4294967360" height="64"/>)")};
  // Every shorter piece of the file must fail, wherever the cut falls.
  for (std::size_t length = 0; length < SMALL_MAP.size(); ++length) maps.push_back(bytes(SMALL_MAP.substr(0, length)));
  for (std::size_t i = 0; i < maps.size(); ++i) EXPECT_FALSE(map.read(maps[i])) << i;
  // The same object went through all the failures and still holds the first map.
  EXPECT_EQ(map.toBinary(), SMALL_MAP);

  const std::string layers = smallLayers();
  kv_MapEntityLayerPack pack;
  pack.read(bytes(layers));
  const std::string before = describe(pack);
  // Among these are counts beyond what the file has, slot 14 just past the last one, and kinds
  // that do not exist or do not fit the record behind them.
  std::vector<std::string> packs = {
      with(layers, 16, "\xFF\xFF"),       with(layers, 16, "\2"),
      with(layers, SLOT_AT, "\x0E"),      with(layers, SLOT_AT, "\xFF\xFF"),
      with(layers, ENTRY_COUNT_AT, "\2"), with(layers, ENTRY_COUNT_AT, "\0\x80"s),
      with(layers, KIND_AT, "\5"),        with(layers, KIND_AT, "\4"),  // an NPC's record that calls itself a spawner
      with(layers, INNER_KIND_AT, "\x0F")};
  for (std::size_t length = 0; length < layers.size(); ++length) packs.push_back(layers.substr(0, length));
  for (std::size_t i = 0; i < packs.size(); ++i) EXPECT_FALSE(pack.read(bytes(packs[i]))) << i;
  EXPECT_EQ(describe(pack), before);
}

TEST_F(MapFiles, XmlLayersHaveDefaultsAndReportWhatTheyLeaveOut) {
  kv_MapEntityLayerPack pack;
  // Elements are found in spite of their namespace prefix. A layer without a type goes to slot 1,
  // and None and Hard are 0 and 3.
  ASSERT_TRUE(pack.Deserialize(xml(R"(<n:root xmlns:n="urn:x">
    <n:Layer type="None"><a EntityType="DESTINATION" CId="words" px="5.9" scale="0"/></n:Layer>
    <n:Layer type="Nromal"><a EntityType="NPC" CId="known"/></n:Layer>
    <n:Layer type="Hard"><a EntityType="NPC" CId="known"/></n:Layer>
    <n:Layer type="Hard"><a EntityType="PROP" CId="None"/></n:Layer>
    <n:Layer>
      <a EntityType="MONSTER" CId="known"/> <a EntityType="PORTAL" CId="typo"/>
      <a EntityType="SPAWN" CId="known" iRallyPoint="4" Spawn_Generate_Lv="9"/>
      <a EntityType="SPAWN" CId="known" Spawn_CycleMs="0" Spawn_Generate_Alliance="NIL"/>
      <a EntityType="SPAWN" CId="known" Spawn_CycleMs="0" Spawn_Generate_Alliance="Pink"/>
    </n:Layer></n:root>)"),
                               "wood.xml"));
  // 5.9 is cut to 5 and a scale of 0 becomes 1. The second Hard layer replaces the first, so its
  // NPC is gone. The level 9 is dropped because Spawn_CycleMs is missing. With it, other missing
  // numbers become 0, while NIL gives -1 and the unknown Pink gives 0.
  EXPECT_EQ(describe(pack),
            "0: DESTINATION 0 at 5,0 x1 depth 0 r0 flip 0 red 1+0\n"
            "1: SPAWN 7 at 0,0 x1 depth 0 r0 flip 0 red 1+0 rally 4 spawn -1 -1 -1 -1 -1\n"
            "1: SPAWN 7 at 0,0 x1 depth 0 r0 flip 0 red 1+0 rally -1 spawn 0 0 0 0 -1\n"
            "1: SPAWN 7 at 0,0 x1 depth 0 r0 flip 0 red 1+0 rally -1 spawn 0 0 0 0 0\n"
            "3: PROP 0 at 0,0 x1 depth 0 r0 flip 0 red 1+0\n");
  // One line for the whole file. The id "words" and the alliance "Pink" are not reported.
  EXPECT_EQ(reports.take(), "wood.xml: unknown and left out: Layer \"Nromal\", MONSTER \"known\", PORTAL \"typo\"\n");
}

TEST_F(MapFiles, WritersRefuseWhatTheirFormCannotHold) {
  kv_MapEntityLayerPack pack;
  kv_MapEntityInfo& entry = add(pack, 1, EntityType::NPC);
  // More than a signed 16-bit field can hold (32767), while XML has no such limit.
  entry.m_nRadius = 40000;
  EXPECT_TRUE(!pack.toBinary() && pack.toXml());
  // Binary stores the number, XML the name, so an id without a name fails in XML alone.
  entry.m_nRadius = 0, entry.m_CId = 8;  // which has no name
  EXPECT_TRUE(pack.toBinary() && !pack.toXml());
  // A monster is no kind of map entry, so neither form takes it.
  entry.m_eEntityType = EntityType::MONSTER;
  EXPECT_TRUE(!pack.toBinary() && !pack.toXml());

  kv_MapFile map;
  // A map that was never filled is refused by both writers. With a size, XML accepts it.
  EXPECT_TRUE(!map.toBinary() && !map.toXml());
  map.size = {64, 64};
  // The count of tiles is bound by the same 32767 in binary.
  map.ground.tiles.resize(40000);
  EXPECT_TRUE(!map.toBinary() && map.toXml());
}

TEST_F(MapFiles, XmlLeavesToTheSpawnTableWhatThatSaysAsWell) {
  kv_DOMAIN::SetFolders(forgedSample() + "/", "");
  bool isLoaded = false;
  kv_DataFactory::Initialize([&](int) { isLoaded = true; });
  // The data arrives some turns later, and row below is null without it.
  ASSERT_TRUE(turnsUntil([&] { return isLoaded; }));
  const auto* row = kv_DataFactory::MonsterSpawn().Get(MonsterSpawnCID::names().value("wolf_den"));
  ASSERT_TRUE(row);

  kv_MapEntityLayerPack pack, again;
  auto& spawn = static_cast<kv_MapSpawnInfo&>(add(pack, 1, EntityType::SPAWN, row->m_cidKey));
  // Level and alliance are set to what the table says, the cycle to something else, so the cycle
  // alone has to be written.
  spawn.m_nSpawn_Generate_Lv = row->m_nSpawn_Generate_Lv, spawn.m_nSpawn_CycleMs = 12345;
  spawn.m_eSpawn_Generate_Alliance = row->m_eSpawn_Generate_Alliance;
  again.read(xml(*pack.toXml()));
  // -1 marks a value that the file does not give. The level equal to the table's comes back as
  // that.
  EXPECT_TRUE(describe(again).ends_with("spawn 12345 -1 -1 -1 -1\n")) << describe(again);
  // The writer must leave out the values in its output without clearing them in the entry.
  EXPECT_EQ(spawn.m_nSpawn_Generate_Lv, row->m_nSpawn_Generate_Lv);
  // The tables are shared, so later tests would otherwise find this data. row must not be used
  // after this.
  kv_DataFactory::reset();
}

TEST_F(MapFiles, GridCountsRowsFromTheBottomAndBlocksWhatHasNoCell) {
  kv_CollisionGrid grid({100, 64});  // three whole cells a row
  // Two rows of three: 0, 2, 0 for y below 32 and 0, 0, 3 above. So (32, 31.9) is the second byte
  // and (95, 63) the sixth.
  ASSERT_TRUE(grid.read(bytes("\0\2\0\0\0\3"s), "good"));
  const std::tuple<double, double, std::uint32_t> cases[] = {{0, 0, 0},    {32, 31.9, 2}, {31.9, 0, 0}, {95, 63, 3},
                                                             {97, 0, 1},   {-0.5, 0, 1},  {0, 64, 1},   {NAN, 0, 1},
                                                             {0, 1e30, 1}, {0, NAN, 1}};
  // 97 is past the three cells, which end at 96. -0.5 must not be cut to 0 and land in the first
  // cell. Huge numbers and NAN are blocked as well.
  for (const auto& [x, y, value] : cases) EXPECT_EQ(grid.Check(x, y), value) << x << ',' << y;
  EXPECT_EQ(reports.take(), "");

  grid.read(bytes("\0\0\0\0"s), "short");
  // Two of six cells are missing and become 1, blocked, while the four that are there are kept.
  EXPECT_EQ(grid.toBinary(), "\0\0\0\0\1\1"s);
  EXPECT_EQ(reports.take(), "short: 4 bytes for a grid of 3 by 2\n");
}

TEST_F(MapFiles, EnvironmentReadsBackAndDropsATargetThatNobodyKnows) {
  kv_WorldEnv environment;
  ASSERT_TRUE(environment.Deserialize(xml(R"(<e zoom="0.7" ambientMask="5" foreground2="rain" music="65537"
      ambientColor="0.5,0,0,0,0,1,0,0,0,0,1,0,0,0,0,1,0,0,0,0" targetType="NPC" targetCId="known" targetZoom="0.6"/>)"),
                                      "a"));
  // Reads back what it has just written, so the values below have been through reader and writer
  // both.
  ASSERT_TRUE(environment.Deserialize(xml(environment.file().toXml()), "b"));
  // A reference into the environment, so it also shows what the next Deserialize changes.
  const kv_EnvironmentFile& file = environment.file();
  ASSERT_TRUE(file.target);
  EXPECT_EQ(fmt::format("{} {} {} {}/{} {} {} {} {}", environment.CameraWork_DefaultRate(), file.ambientMask,
                        file.ambientColor.MR(), file.foreground, file.foreground2, file.music, file.target->entityType,
                        file.target->cid, file.target->zoom),
            "0.7 5 0.5 /rain 65537 4 7 0.6");

  // A zoom that is not positive falls back to 0.85, and an unknown target is dropped and reported,
  // yet the rest of the file is still accepted.
  ASSERT_TRUE(environment.Deserialize(xml(R"(<e zoom="-1" targetType="NPC" targetCId="typo" targetZoom="1"/>)"), "c"));
  EXPECT_EQ(environment.CameraWork_DefaultRate(), 0.85);
  EXPECT_FALSE(file.target);
  EXPECT_EQ(reports.take(), "c: the zoom target is unknown and left out\n");
  EXPECT_FALSE(environment.Deserialize(bytes("x"), "d"));
}

TEST_F(MapFiles, TheSizeOfASectorIsReadFromTheStartOfItsFile) {
  const FreshFolder folder;
  // Ends right after width and height, so reading the size must not need the layers behind them.
  platform::writeFile(folder.path() + "/a.map", SMALL_MAP.substr(0, LAYER_COUNT_AT));
  platform::writeFile(folder.path() + "/b.xml", R"(<map width="64" height="96"/>)");
  kv_DOMAIN::SetFolders(folder.path() + "/", "");
  const kv_ZoneExInfoType zone{.m_cidKey = 9, .m_vecZoneSector = {{"a.map"}, {"b.xml"}, {"c.map"}}};

  EXPECT_EQ(qd_WorldHelper::LoadMapSize(0, zone), (kv_MapSize{2048, 320}));
  EXPECT_EQ(qd_WorldHelper::LoadMapSize(1, zone), (kv_MapSize{64, 96}));
  // Indexes past either end give no size and, as the next line shows, no report.
  EXPECT_FALSE(qd_WorldHelper::LoadMapSize(3, zone) || qd_WorldHelper::LoadMapSize(-1, zone));
  EXPECT_EQ(reports.take(), "");
  EXPECT_FALSE(qd_WorldHelper::LoadMapSize(2, zone));
  // A sector that is listed but has no file is reported with its path, the zone's key 9 and the
  // index 2.
  EXPECT_NE(reports.take().find("failed to deserialize resource c.map[ 9,2 ]"), std::string::npos);
}

}  // namespace
