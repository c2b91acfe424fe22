/*
 * Checks how actors are made and which are made ahead of need. The cache builds unseen actors and
 * effect resources from a mission, a skill or a class, so the tests read its kept() list or the
 * number of loaded resources before and after a call. The creating functions are called directly
 * with records and table rows, and the tests dispose of the actors they get back. The cache, the
 * NPC places and the tables are shared, so tests clear them or change rows through ChangedRow.
 */
#include <set>

#include "data/actor_records.h"
#include "data/constants/constant_table.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/combat/skill_presentation_tables.h"
#include "data/tables/combat/skill_tables.h"
#include "data/tables/world/building_tables.h"
#include "effect/effect_mgr.h"
#include "game/actors/entities/actor_cash_manager.h"
#include "game/actors/entities/actor_create_helper.h"
#include "game/actors/net_fellow.h"
#include "game/actors/net_monster.h"
#include "game/actors/players/metropolis/metro_user.h"
#include "game/actors/skills/skill_manager.h"
#include "game/town/entities/home_npc.h"
#include "game/town/entities/home_props.h"
#include "game/town/entities/town_entities.h"
#include "protocol/records/item_records.h"
#include "support/changed_row.h"
#include "support/sample_items.h"
#include "support/stages/test_place.h"
#include "world/actors/equip_item_status.h"

namespace {

using namespace ActorCreateHelper;

struct ActorMaking : InAPlace {
  static ActorCashManager& cache() { return *ActorCashManager::INST; }
  // Keeps repeats, as the tests count how often an actor is cached.
  static std::vector<int> keptOf(int entityType) {
    std::vector<int> cids;
    for (const auto& actor : cache().kept())
      if (actor->EType() == entityType) cids.push_back(actor->CID());
    return cids;
  }
};

TEST_F(ActorMaking, AMissionKeepsUnseenWhoMayComeUntilThePlaceChanges) {
  ASSERT_TRUE(fresh().CreateFromZoneEx(zone("low_bog")));
  enter();
  EXPECT_TRUE(cache().kept().empty());  // only missions have monsters

  ASSERT_TRUE(fresh().CreateFromMission(mission("bog_01")));
  enter();
  EXPECT_EQ(keptOf(EntityType::MONSTER).size(), 2u);
  EXPECT_TRUE(all(EntityType::MONSTER).empty());
  for (const auto& actor : cache().kept()) EXPECT_TRUE(dynamic_cast<Net_Monster&>(*actor).IsModelReady());

  // A weak hold does not keep the monster alive, so it shows that clearing the resources really
  // frees it, which leaving the mission does not yet do.
  const kv_Weak<kv_CoreEntity> one = cache().kept().front().get();
  robot.client().LeaveRunning();
  EXPECT_EQ(keptOf(EntityType::MONSTER).size(), 2u);
  robot.client().DestoryResourceAll();
  EXPECT_TRUE(cache().kept().empty());
  EXPECT_FALSE(one.lock());
}

TEST_F(ActorMaking, ASkillCachesEachMonsterOnceAndItsTotemsEachTime) {
  const int call = SkillCID::names().value("wolf_call"), banner = SkillCID::names().value("war_banner");
  const int wolf = MonsterCID::names().value("wolf"), totem = TotemInfoCID::names().value("war_banner");
  // The second round shows that the wolf is cached once for all and the totem anew each time; 0
  // and 99999 are unknown skills and add nothing.
  for (int twice = 0; twice < 2; ++twice)
    for (const int skill : {call, banner, 0, 99999}) cache().RegistCaching_Skill(skill);
  EXPECT_EQ(keptOf(EntityType::MONSTER), std::vector{wolf});
  EXPECT_EQ(keptOf(EntityType::TOTEM), (std::vector{totem, totem}));
  // Clearing must also forget which monsters were cached, or the next call would leave the wolf
  // out.
  cache().DestoryForce();
  cache().RegistCaching_Skill(call);
  EXPECT_EQ(keptOf(EntityType::MONSTER), std::vector{wolf});

  // The shorter of the two lists ends the walk, and what nobody knows is passed over.
  cache().DestoryForce();
  const ChangedRow effect(kv_DataFactory::SkillEffect().Get(SkillEffectCID::names().value("wolf_call")));
  // Griffin is no known monster, and wolf stands beyond the end of the other list, so neither is
  // kept.
  effect->m_vecParam_Value = {{"griffin"}, {"wolf"}};
  cache().RegistCaching_Skill(call);
  effect->m_vecParam_Value.clear();
  cache().RegistCaching_Skill(call);
  EXPECT_TRUE(cache().kept().empty());
}

TEST_F(ActorMaking, AClassCachesTheCutInsOfOneGender) {
  const int cls = kv_UserDB::UserStatusModel().ClassCID();
  const int skill = kv_DataFactory::Class().Get(cls)->m_vecClass_Active_Skill_Info[0].m_cidSkill_ID;
  const ChangedRow look(kv_DataFactory::VskillInfo().Get(skill));
  look->m_vecVdisplayEffect = {
      {.m_eDisplayEffectType = SkillDisplayEffectType::Darkness, .m_nMale_CutInCID = 9050, .m_nFemale_CutInCID = 9051}};
  const auto growth = [&](int gender) {
    const int before = kv_EffectMgr::INST->LengthResource();
    cache().RegistCaching_Class(cls, gender);
    return kv_EffectMgr::INST->LengthResource() - before;
  };
  // The first call also loads whatever else the class needs, so its growth is not checked; later
  // differences come from the cut-ins alone.
  growth(GenderType::Male);
  EXPECT_EQ(growth(GenderType::None), 0);  // whoever is not female has the other one
  EXPECT_EQ(growth(GenderType::Female), 1);
  EXPECT_EQ(growth(GenderType::Female), 0);
}

TEST_F(ActorMaking, UsersComeAsTheirRecordSays) {
  const int knight = kv_UserDB::UserStatusModel().ClassCID(), cid = kv_UserDB::UserStatusModel().CID();
  CUserData record{.m_nClass = knight, .m_sLevel = 7, .m_sGender = GenderType::Female, .m_wstrGuildName = "Herons"};
  record.m_ActorBasicInfo.m_vPos = {300, 400};
  const Equipment worn{{.m_cid = itemNamed("brook_sword"), .m_uid = 5}};

  // Class and level differ from those in the record, and the level of 7 shows that the record
  // wins.
  const int other = ClassCID::names().value("witch");
  const auto user = CreateUser(0x12000001, cid, other, 1, 1, GenderType::Female, "Ida", &record, &worn);
  ASSERT_TRUE(user);
  EXPECT_EQ(user->Stats().GetInt(kv_EStatsBasic::LEVEL), 7);
  EXPECT_EQ(user->CurPos(), (kv_Vector3D{300, 400}));
  EXPECT_TRUE(user->Model() && user->EquipItemStatus()->GetEquipItem(5));
  const auto walker = CreateUserMetro(0x12000002, cid, knight, 1, 1, GenderType::Male, "Oswin", &record);
  EXPECT_TRUE(walker && walker->Model());
  EXPECT_EQ(walker->GuildName(), "Herons");
  const auto faceless = CreateUser(0x12000003, cid, knight, 1, 1, GenderType::None, "Nobody", nullptr, &worn);
  // Without a record and a gender there is no model, and the equipment is passed over too.
  EXPECT_FALSE(faceless->Model() || faceless->EquipItemStatus()->GetEquipItem(5));
  for (kv_CoreEntity* one : {(kv_CoreEntity*)user.get(), (kv_CoreEntity*)walker.get(), (kv_CoreEntity*)faceless.get()})
    one->dispose();
}

TEST_F(ActorMaking, AFellowsSkillsGoByItsRank) {
  const int bram = FellowCID::names().value("bram"), swordsman = ClassCID::names().value("swordsman");
  const int wall = SkillCID::names().value("shield_wall");  // from the third rank on
  for (const int rank : {2, 3}) {
    // The last two arguments are 3 and 2, then 2 and 3, so taking one for the other would turn
    // both results round.
    const auto fellow = CreateFellow(7, 0x12000001, bram, swordsman, 5 - rank, rank);
    EXPECT_EQ(bool(fellow->SkillManager().SkillSlot().GetSkill(wall)), rank == 3);
    fellow->dispose();
  }
}

TEST_F(ActorMaking, TheTownsPeopleStandApartUntilItIsLeft) {
  const int maud = NPCCID::names().value("maud");
  const std::size_t places = kv_ConstantTable::INST().m_HomeTownNPCPos.size();
  // One place alone could not show that NPCs stand apart.
  ASSERT_GT(places, 1u);
  FreeHomeNpcPlaces();
  for (int visit = 0; visit < 2; ++visit) {
    std::set<std::pair<double, double>> taken;
    std::vector<kv_Ref<Home_Npc>> people;  // a place is free again once its NPC has gone
    for (std::size_t i = 0; i < places; ++i) {
      people.push_back(CreateHomeNpc(0, maud));
      ASSERT_TRUE(people.back());
      taken.emplace(people.back()->CurPos().x, people.back()->CurPos().y);
    }
    // A set drops repeated positions, so the sizes agree only if no place was given twice.
    EXPECT_EQ(taken.size(), places);
    // All places are taken, so there is no NPC rather than two on one spot.
    EXPECT_FALSE(CreateHomeNpc(0, maud));
    for (const auto& npc : people) npc->dispose();
    // Makes the places free for the next visit, which must again get all of them.
    FreeHomeNpcPlaces();
  }
  // Places are free again here, so the unknown ID alone is the reason for the refusal.
  EXPECT_FALSE(CreateHomeNpc(0, 9999));
}

TEST_F(ActorMaking, ADecorationIsTheItemFromWhichItComes) {
  const int bed = PropCID::names().value("flower_bed"), item = itemNamed("flower_bed");
  const ChangedRow row(kv_DataFactory::Prop().Get(bed));
  row->m_Prop_Resource = "";
  EXPECT_FALSE(CreateHomeDecoProp(0, bed, {}, ePROPCID));  // it has no model
  row->m_Prop_Resource = "media/props/daisies.bin";
  const int well = PropCID::names().value("well");
  const struct {
    int cid;
    IdForm form;
    int content;
  } cases[] = {{bed, ePROPCID, item}, {item, eITEMCID, item}, {well, ePROPCID, 0}};
  // The flower bed gives the same content whether asked for as a prop or as an item, and the well,
  // which comes from no item, gives 0.
  for (const auto& [cid, form, content] : cases) {
    const auto deco = CreateHomeDecoProp(0, cid, {5, 6}, form);
    ASSERT_TRUE(deco) << cid;
    EXPECT_EQ(deco->CID(), content);
    EXPECT_EQ(deco->CurPos(), (kv_Vector3D{5, 6}));
    deco->dispose();
  }
  // The sword is an item but no decoration.
  EXPECT_FALSE(CreateHomeDecoProp(0, itemNamed("brook_sword"), {}, eITEMCID));
}

}  // namespace
