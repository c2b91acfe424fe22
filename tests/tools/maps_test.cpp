/*
 * Forges maps and checks the collision grid, the pictures and the entity layers against the
 * source. The fixture forges tables, figures and looks once; forge() then writes and forges a
 * single zone, and its files must be read before the next call replaces them. The tests of the
 * sample load the forged game data first and then compare its maps with its tables. Heights grow
 * upwards in a map and downwards in its pictures, so y is turned over to look up a pixel.
 */
#include <fmt/format.h>
#include <gtest/gtest.h>

#include "data/constants/constant_table.h"
#include "data/data_factory.h"
#include "data/tables/world/building_tables.h"
#include "data/tables/world/zone_tables.h"
#include "files/pack_factory.h"
#include "forge/format.h"
#include "forged_sample.h"
#include "fresh_folder.h"
#include "platform/files.h"
#include "platform/pictures/bitmap.h"
#include "tables/game_data.h"
#include "world/maps/entity_layers.h"
#include "world/paths/dijk_searcher.h"

namespace {

class ForgedMaps : public testing::Test {
 protected:
  // Maps look up their things by key in what is forged here, so this has to come before forge().
  // The row idea names no model, which one of the faults below needs.
  ForgedMaps() {
    write("tables/a.xml",
          "<Tables><PropInfo><Row Key='post' Prop_Resource='media/post.bin'/><Row Key='idea'/></PropInfo>"
          "<PortalInfo><Row Key='gate' Portal_Resource='media/gate.bin'/></PortalInfo>"
          "<MonsterSpawnInfo><Row Key='den'/></MonsterSpawnInfo></Tables>");
    write("media/a.figures.xml",
          "<figures><palette line='#000000'/>"
          "<prop name='post' foot='64,32'><ellipse at='0,-20' size='20,20' fill='#FF0000' flat='true'/></prop>"
          "<prop name='gate'><ellipse at='0,-50' size='50,50' fill='#FF00FF'/></prop></figures>");
    write("media/foreground/foreground_table.xml", "<Foregrounds/>");
    write("maps/looks.xml",
          "<looks><mark name='dot'><ellipse at='0,0' size='3,3' fill='#004000' line='none'/></mark>"
          "<look name='grass' color='#00FF00'/><look name='water' color='#0000FF' blocks='true' wobble='0'/>"
          "<look name='planks' color='#808000' wobble='0'/>"
          "<look name='wood' color='#008000' mottle='#00A000' rim='post' hedge='post'><marks of='dot' "
          "every='80,80'/></look>"
          "</looks>");
    forgeFolder(folder.path() + "/source", folder.path());
  }

  void write(const std::string& name, const std::string& text) {
    platform::writeFile(folder.path() + "/source/" + name, text);
  }
  // The content begins in line 2.
  void forge(const std::string& content, const std::string& attributes = "size='1024,1024' look='grass'") {
    write("maps/zone.xml",
          fmt::format("<zone><map name='a' {}><destination at='200,500'/>\n{}</map></zone>", attributes, content));
    forgeMaps(folder.path() + "/source/maps", folder.path());
  }
  std::string made(const std::string& end) const {
    return platform::readFile(folder.path() + "/media/maps/a" + end).value();
  }
  kv_Content content(const std::string& end) const { return {.bytes = std::make_shared<std::string>(made(end))}; }
  kv_Ref<platform::Bitmap> picture(const std::string& end) const {
    const std::string file = made(end);
    return kv_Make<platform::Bitmap>(
        platform::decodeImage({reinterpret_cast<const std::uint8_t*>(file.data()), file.size()}).value());
  }
  kv_MapEntityLayerPack layers() const {
    kv_MapEntityLayerPack pack;
    EXPECT_TRUE(pack.read(content(".entities")));
    return pack;
  }

  // Covers x from 448 to 576 and runs beyond both ends of the map, so it cuts the map in two
  // unless something bridges it.
  const std::string river = "<way look='water' width='128' points='512,-50 512,1100'/>";
  FreshFolder folder;
};

TEST_F(ForgedMaps, GridAndPicturesShowTheSame) {
  // Without the planks the river would cut off the destination at 800,700, and forging would fail.
  forge(river +
        "<way look='planks' width='96' points='420,304 600,304'/><prop key='post' at='288,720'/>"
        "<block at='736,208' size='64,96'/><destination at='800,700'/>");
  kv_CollisionGrid grid({1024, 1024});
  ASSERT_TRUE(grid.read(content(".collision"), ""));
  const auto ground = picture("_ground.png");
  // The planks cover y from 256 to 352 and so open the river at 304. The post's foot of 64 x 32
  // blocks x from 256 to 320, but y 760 is well above it. The block begins at 736-32=704, so 710
  // is blocked and 700 free, while the ground still shows grass. The last four places lie in the
  // blocked border.
  const struct {
    int x, y;
    bool isBlocked;
    std::uint32_t color;  // 0: shaded
  } places[] = {{300, 500, false, 0xFF00FF00},
                {512, 720, true, 0xFF0000FF},
                {512, 304, false, 0xFF808000},
                {260, 720, true},
                {316, 720, true},
                {288, 760, false, 0xFF00FF00},
                {710, 170, true, 0xFF00FF00},
                {700, 170, false, 0xFF00FF00},
                {300, 840, true},
                {120, 500, true},
                {900, 500, true},
                {300, 90, true}};
  for (const auto& [x, y, isBlocked, color] : places) {
    EXPECT_EQ(grid.Check(x, y) != 0, isBlocked) << x << ',' << y;
    if (color) {
      EXPECT_EQ(ground->pixel(x / 2, (1024 - y) / 2), color) << x << ',' << y;
    }
  }
  EXPECT_NE(ground->pixel(288 / 2, (1024 - 720) / 2), 0xFF00FF00);  // its shadow
  // The post's ellipse is centred 20 above its foot at 720, hence 740. This picture has a quarter
  // of the map's size, the ground half.
  EXPECT_EQ(picture("_minimap.png")->pixel(288 / 4, (1024 - 740) / 4), 0xFFFF0000);
}

TEST_F(ForgedMaps, ThingsKeepTheirOrderAndWhatTheSourceLeavesOut) {
  forge(
      "<portal key='gate' at='800,500'/><destination at='600,500' radius='8'/>"
      "<prop key='post' at='400,300' scale='1.5' flip='true'/><sound key='7' at='10,10'/>"
      "<layer type='Normal'><spawn key='den' at='400,600' Spawn_CycleMs='0'/></layer>");
  const auto pack = layers();
  std::string all;
  for (const auto& layer : pack.Layers())
    for (const auto& entry : layer.m_list)
      all += fmt::format("{} {} {} {},{} x{} r{} f{}\n", layer.m_eMissionDifficultyType,
                         EntityType::names().name(entry->m_eEntityType), entry->m_CId, entry->m_PosX, entry->m_PosY,
                         entry->m_Scale, entry->m_nRadius, entry->m_hFlip);
  // Destinations go to layer 0, the map's own one first, things outside a <layer> to 1 and those
  // in Normal to 2. Keys of table rows have become numbers. A radius that is left out is 32, a
  // scale 1.
  ASSERT_EQ(all,
            "0 DESTINATION 0 200,500 x1 r32 f0\n"
            "0 DESTINATION 0 600,500 x1 r8 f0\n"
            "1 PORTAL 1 800,500 x1 r32 f0\n"
            "1 PROP 1 400,300 x1.5 r32 f1\n"
            "1 SOUND 7 10,10 x1 r32 f0\n"
            "2 SPAWN 1 400,600 x1 r32 f0\n");
  const auto& den = dynamic_cast<const kv_MapSpawnInfo&>(*pack.Get(2)->m_list[0]);
  // A given 0 stays apart from the -1 of a value that was left out.
  EXPECT_EQ(den.m_nSpawn_CycleMs, 0);
  EXPECT_EQ(den.m_nSpawn_LimitPopulation, -1);
}

TEST_F(ForgedMaps, PlantingKeepsClearAndGivesTheSameBytes) {
  const auto files = [&](int seed) {
    forge(river + "<way look='planks' width='96' points='-50,500 1100,500'/><scatter of='post' count='8'/>",
          fmt::format("size='1024,1024' look='wood' seed='{}'", seed));
    return std::vector{made(".entities"), made(".collision"), made("_ground.png"), made("_minimap.png")};
  };
  const auto first = files(1), other = files(2);
  EXPECT_TRUE(first[0] != other[0]);
  // Seed 1 is forged again last, so that layers() below reads the same outcome that was compared
  // here.
  EXPECT_TRUE(first == files(1));

  const auto pack = layers();
  int inside = 0;
  for (const auto& post : pack.Get(1)->m_list) {
    // 64 is half the river's width and 48 half the planks': no post may have its centre on either.
    EXPECT_GT(std::abs(post->m_PosX - 512), 64);
    EXPECT_GT(std::abs(post->m_PosY - 500), 48);
    // Counts what stands in the free area. That must be just the 8 scattered posts, as the hedge
    // belongs in the border; more than 40 altogether then means over 32 in the hedge.
    inside += post->m_PosX > 128 && post->m_PosX < 896 && post->m_PosY > 96 && post->m_PosY < 832;
  }
  EXPECT_EQ(inside, 8);
  EXPECT_GT(pack.Get(1)->m_list.size(), 40u);
}

TEST_F(ForgedMaps, SayWhatIsWrongAndWhere) {
  // attributes has a default, so a case gives it only when the fault lies in <map> itself.
  const struct {
    std::string content, message, attributes = "size='1024,1024' look='grass'";
  } cases[] = {
      {"", ":1: a map's sides are", "size='1000,1024' look='grass'"},
      {"", ":1: no such foreground: rain", "size='1024,1024' look='grass' foreground='rain'"},
      {"", ":1: <map> has no attribute musik", "size='1024,1024' look='grass' musik='1'"},
      {"<area look='lava' points='1,1 9,1 9,9'/>", ":2: no such look: lava"},
      {"<way look='water' width='9' points='1,1'/>", ":2: <way> needs more points"},
      {"<way look='water' points='1,1 9,9'/>", ":2: <way> needs 1 numbers: width"},
      {"<tree at='300,300'/>", ":2: no <tree> can stand here"},
      {"\n<prop key='pots' at='300,300'/>", ":3: no such key: \"pots\""},
      {"<prop key='idea' at='300,300'/>", ":2: it has no model"},
      {"<prop key='post' at='300,1024'/>", ":2: it lies outside the map"},
      {"<prop key='post' at='300,300' Spawn_CycleMs='0'/>", ":2: <prop> has no attribute Spawn_CycleMs"},
      {"<spawn key='den' at='300,300' radius='wide'/>", ":2: radius cannot be \"wide\""},
      {"<scatter of='post pots' count='1'/>", ":2: no such key: \"pots\""},
      {"<scatter of='post' count='500'/>", ":2: there is room for only"},
      {"<layer type='Nromal'/>", ":2: no such layer: Nromal"},
      {"<layer type='Hard'>\n<spawn key='den' at='800,500'/></layer>" + river, ":3: it cannot be reached"},
      {"<portal key='gate' at='950,500'/>", ":2: it cannot be reached"},
      {"<prop key='post' at='200,500'/>", ":1: destination 0 is blocked"},
      {"<portal key='gate' at='600,500'/>\n<destination at='600,590'/>", ":3: it lies in the box of the portal"},
      {"<prop", ":2: Error parsing"},
  };
  // The message must follow the file's name directly, so the line is checked along with the words.
  // In the Hard case the river has no bridge and parts 800,500 from the destination at 200,500. A
  // y of 1024 already counts as outside a map of that height.
  for (const auto& [content, message, attributes] : cases) try {
      forge(content, attributes);
      ADD_FAILURE() << message;
    } catch (const std::runtime_error& error) {
      EXPECT_NE(std::string(error.what()).find("zone.xml" + message), std::string::npos) << error.what();
    }
}

struct SampleMap {
  // The map file names the other two and is therefore read first; the grid takes the map's size
  // before its data is read into it.
  explicit SampleMap(const kv_ZoneSectorExType& sector) {
    kv_PackFactory& files = kv_PackFactory::INST();
    kv_MapFile map;
    EXPECT_TRUE(map.read(files.OpenFile(sector.m_Resource))) << sector.m_Resource;
    EXPECT_TRUE(layers.read(files.OpenFile(map.entityLayerPath)));
    grid = kv_CollisionGrid(map.size);
    EXPECT_TRUE(grid.read(files.OpenFile(map.collisionPath), map.collisionPath));
  }
  kv_MapEntityLayerPack layers;
  kv_CollisionGrid grid;
};

TEST(SampleMaps, HaveThePortalsAndDestinationsThatTheirZonesName) {
  ASSERT_TRUE(loadGameData(forgedSample()));
  for (const auto& zone : kv_DataFactory::ZoneEx())
    for (const auto& sector : zone.m_vecZoneSector) {
      if (sector.m_Resource == "None") continue;
      const SampleMap map(sector);
      std::size_t portals = 0;
      // Portals are matched by order alone: the nth one in layer 1 belongs to the nth link of the
      // sector. Swapping two portals in the source would therefore swap where they lead.
      for (const auto& entry : map.layers.Get(1)->m_list) {
        if (entry->m_eEntityType != EntityType::PORTAL) continue;
        const kv_SectorLinkerType& link = sector.m_vecPortalLinker[portals++];
        // A link counts sectors within its own zone.
        const SampleMap target(zone.m_vecZoneSector[std::size_t(link.m_nTarget_SectorIndex)]);
        EXPECT_TRUE(target.layers.FindDestination(std::uint32_t(link.m_nTarget_DestinationIndex))) << sector.m_Resource;
      }
      for (; portals < sector.m_vecPortalLinker.size(); ++portals) {  // the list is filled up with zeros
        const kv_SectorLinkerType& link = sector.m_vecPortalLinker[portals];
        EXPECT_EQ(link.m_nTarget_SectorIndex + link.m_nTarget_DestinationIndex, 0) << sector.m_Resource;
      }
    }
}

// These places stand in the tables, where forge doesn't look for them.
TEST(SampleMaps, TheHomeTownHasRoomForWhatTheServerPlaces) {
  ASSERT_TRUE(loadGameData(forgedSample()));
  const SampleMap town(kv_DataFactory::ZoneEx().Get(ZoneCID::names().value("brookhollow"))->m_vecZoneSector[0]);
  std::vector<kv_Point> places = kv_ConstantTable::INST().m_HomeTownNPCPos;
  for (const kv_Point& place : kv_ConstantTable::INST().m_GameEventNPCPos) places.push_back(place);
  for (const auto& level : kv_DataFactory::BuildingLevelInfoData()) {
    const kv_Point foot{double(level.m_nBuilding_Position_X), double(level.m_nBuilding_Position_Y)};
    if (foot == kv_Point()) continue;
    // The ground 64 above the foot must be blocked, while the foot itself must be free, as the
    // last loop checks.
    EXPECT_TRUE(town.grid.Check(foot.x, foot.y + 64)) << foot.x << ',' << foot.y;
    // The second place is given as a distance that is subtracted from the foot.
    places.insert(places.end(), {foot, {foot.x - level.m_nNPC_Position_X, foot.y - level.m_nNPC_Position_Y}});
  }
  // Without this, empty tables would let the test pass with hardly anything checked.
  ASSERT_GT(places.size(), 20u);
  kv_DijkSearcher searcher;
  searcher.Create(town.grid);
  const kv_MapEntityInfo& start = *town.layers.FindDestination(0);
  // Being free is not enough: a place must also be reached from destination 0, which shows in a
  // cost above 0.
  for (const auto& [x, y] : places) {
    kv_DijkPath path;
    searcher.DoSearch({double(start.m_PosX), double(start.m_PosY)}, {x, y}, path);
    EXPECT_TRUE(!town.grid.Check(x, y) && searcher.lastCost() > 0) << x << ',' << y;
  }
}

}  // namespace
