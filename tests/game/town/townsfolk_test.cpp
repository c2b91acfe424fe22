/*
 * Checks how the town's buildings and people react: which screen a visit opens, what a building
 * brings and takes away, who speaks or wears a mark, and how two darkening layers come and go.
 * Visits makes single entities, lets them act and disposes of them at once, then reads the outcome
 * from the navigation state and the last visited building. StandingTown signs a robot in and works
 * on the running place, so its counts are compared with values read beforehand. Waits matter
 * there, because walks, marks and fades take time to show.
 */
#include "base/time/tween.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/characters/npc_tables.h"
#include "data/tables/world/building_tables.h"
#include "effect/effect_mgr.h"
#include "files/local_storage.h"
#include "game/fillers/noti_archive.h"
#include "game/items/crafting/craft_success_layer.h"
#include "game/items/crafting/step_craft_success_effect.h"
#include "game/items/stores/store_screen.h"
#include "game/menu/building_info_helper.h"
#include "game/quests/interaction_manager.h"
#include "game/quests/step_hometown_quest_reward.h"
#include "game/story/portrait_manager.h"
#include "game/town/entities/building_func.h"
#include "game/town/entities/home_npc.h"
#include "game/town/entities/home_props.h"
#include "game/town/entities/home_worker.h"
#include "game/town/entities/town_entities.h"
#include "player/progress/quest_manager.h"
#include "protocol/messages/login_messages.h"
#include "support/changed_row.h"
#include "support/journeys/home_view.h"
#include "support/journeys/signing_robot.h"
#include "support/stages/navi_stage.h"
#include "world/entities/entity_factory.h"

namespace {

int level(std::string_view name) { return BuildingLevelCID::names().value(name); }
// A reference to shared state, so that visit() can clear it and the tests can read what
// ProcessAction has left in it.
int& visited() { return qd_BuildingInfoHelper::CURRENT_OPEN_BUILDING_BUILDINGLEVELCID; }

// A level without a row still yields a building, with 0 as its building CID. That lets the tests
// try 9999.
kv_Ref<Home_Building> makeBuilding(int levelCid, std::uint32_t uid = 0) {
  const auto* const row = kv_DataFactory::BuildingLevelInfoData().Get(levelCid);
  return ActorCreateHelper::CreateBuildingProp(uid, row ? int(row->m_cidBuildingCID) : 0, {600, 900}, levelCid, 1,
                                               Home_CoreEntity::NORMAL, false);
}

// --- What opens when the player has come ---

struct Visits : NaviStage {
  Visits()
      : NaviStage(
            {{UIFileCID::StoreCraft, "media/ui/bin/test/npc.ui.xml", UILayerGroup::NORMAL, makeScreen<Store_UI>}}) {}

  // Returns to the root and clears visited() first, so that neither result can be left over from
  // an earlier visit. The state is read after the building is gone.
  static std::string visit(int levelCid) {
    navi().OnUI_Root();
    visited() = 0;
    const auto building = makeBuilding(levelCid);
    building->ProcessAction();
    building->dispose();
    return state();
  }
};

TEST_F(Visits, EachBuildingOpensItsScreen) {
  // The town hall's state is the yardstick for visits that open nothing. The hall itself still
  // counts as visited.
  const std::string ROOT = visit(level("town_hall_1"));
  EXPECT_EQ(visited(), level("town_hall_1"));
  build("general_store_1"), build("itemupgrade_1");
  // Only the beginning of the state is compared. The forge and the alchemy share [169], and the
  // longer text asks more of the alchemy.
  const std::pair<const char*, const char*> screens[] = {{"general_store_1", "[165]"}, {"forge_1", "[169]"},
                                                         {"alchemy_1", "[169] 0/0"},   {"itemupgrade_1", "[49]"},
                                                         {"old_oak_1", "[156]"},       {"millstones_1", "[192]"}};
  for (const auto& [building, screen] : screens) {
    const std::string seen = visit(level(building));
    EXPECT_TRUE(seen.starts_with(screen)) << building << ": " << seen;
    EXPECT_EQ(visited(), level(building));
  }

  // Too early, given up, not in the tables, and elsewhere.
  EXPECT_EQ(visit(level("forge_3")), ROOT);
  EXPECT_EQ(visit(9999), ROOT);
  {
    // The block ends the life of the changed row before the next check, which is to depend on the
    // place alone.
    const ChangedRow row(kv_DataFactory::BuildingLevelInfoData().Get(level("forge_1")));
    row->m_Deactivate = true;
    EXPECT_EQ(visit(level("forge_1")), ROOT);
  }
  enter<Step_MetroPolis>();
  visit(level("forge_1"));
  // Still the 0 that visit() has put there, so a building acted on in this place is not recorded.
  EXPECT_EQ(visited(), 0);
}

TEST_F(Visits, AnNpcWithoutAWordOpensItsCraftStore) {
  const auto come = [](std::string_view name) {
    const auto npc = kv_MakeEntity<Home_Npc>(1u, NPCCID::names().value(name));
    npc->ProcessAction();
    npc->dispose();
  };
  const std::string ROOT = state();
  // These two come before tobias because nothing returns to the root in between. Once his store is
  // open, the state could no longer equal ROOT.
  come("maud"), come("bo");
  EXPECT_EQ(state(), ROOT);
  come("tobias");
  EXPECT_TRUE(isOpen(UIFileCID::StoreCraft));
  EXPECT_EQ(NPC_UI::BuildingLevelInfo()->m_cidKey, level("forge_1"));
}

// --- In the standing town ---

struct StandingTown : testing::Test {
  // The robot is built before this body runs, although it is declared further down. After signing
  // in, the static helpers find a running place to ask.
  StandingTown() { robot.signIn(); }

  // Looked up anew at each call, because the running factory belongs to the place and changes with
  // it.
  static kv_EntityFactory& registry() { return *kv_EntityFactory::Running(); }
  static std::size_t count(int entityType) {
    return registry().Find_All([=](kv_CoreEntity& entity) { return entity.EType() == entityType; }).size();
  }
  template <class Layer>
  bool isUp() const {
    // Tells only that such a layer exists, so a layer that is still fading out counts as up.
    return robot.client().FindFromClass<Layer>() != nullptr;
  }

  SigningRobot robot{{.width = 568, .height = 320}};
};

TEST_F(StandingTown, ABuildingTakesItsBottomItsWorkersAndItsEffectsWithIt) {
  // The town has decorations, people and effects of its own, so the checks below are relative to
  // these counts.
  const std::size_t decorations = count(EntityType::DECO_PROP), people = count(EntityType::NPC);
  const int effects = kv_EffectMgr::INST->Length();
  const auto oak = makeBuilding(level("old_oak_1"), Home_Building::GetUIDByPropUID(700));
  EXPECT_EQ(oak->GetNetPropUID(), 700u);
  ASSERT_TRUE(registry().Register(oak));
  EXPECT_EQ(count(EntityType::DECO_PROP), decorations + 1);
  EXPECT_FALSE(oak->BuildingFunc());

  // The building was made with this very level, so setting it again starts no effect. Only the
  // step from 1 to 2 does.
  oak->SetInfo(level("old_oak_1")), oak->SetLevelUp(1);
  EXPECT_FALSE(kv_EffectMgr::INST->IsHasOwner(oak.get())) << "nothing has changed";
  oak->SetLevelUp(2);
  EXPECT_TRUE(kv_EffectMgr::INST->IsHasOwner(oak.get()));

  HomeTown_WorkerManager& workers = *HomeTown_WorkerManager::INST;
  // Two workers go to the oak and one to building 5, three more people in all. RemoveWorker must
  // then take the oak's two and leave the third.
  for (const std::uint32_t building : {oak->ID(), oak->ID(), 5u})
    ASSERT_TRUE(workers.CreateWorker(building, 1, 2, {700, 900}));
  robot.wait(500);
  robot.picture("oak");
  EXPECT_EQ(count(EntityType::NPC), people + 3);
  oak->RemoveWorker();
  EXPECT_EQ(workers.GetWorkerByBuildingUId(oak->ID()).size(), 0u);
  EXPECT_EQ(workers.GetWorkerByBuildingUId(5).size(), 1u);

  // Losing its row costs the building its bottom at once, which brings the decorations back to the
  // first count.
  oak->SetInfo(9999, false);  // no such row
  EXPECT_EQ(count(EntityType::DECO_PROP), decorations);
  robot.wait(100);
  // With a valid level again, the removal below is tried on a building that has a row.
  oak->SetInfo(level("old_oak_1"), false);
  registry().Remove(oak->ID());
  oak->dispose();
  EXPECT_EQ(count(EntityType::DECO_PROP), decorations);

  // The place goes with all that stands in it.
  ASSERT_TRUE(registry().Register(makeBuilding(level("old_oak_1"))));
  // Held weakly, since a strong reference here would itself keep the worker alive past the change
  // of place.
  const kv_Weak<Home_Worker> worker = workers.GetWorkerByBuildingUId(5)[0].get();
  robot.client().LeaveRunning();
  EXPECT_FALSE(worker.lock());
  // At most, not equal, because effects that the town had from the start may go with it too.
  EXPECT_LE(kv_EffectMgr::INST->Length(), effects);
}

TEST_F(StandingTown, NobodySpeaksOverAPageThatHasOpenedOnTheWay) {
  const auto talker = registry().Find_All([](kv_CoreEntity& entity) {
    return entity.EType() == EntityType::NPC && InteractionMgr::INST().offeredBy(entity.CID()) != InteractionMgr::NONE;
  });
  ASSERT_FALSE(talker.empty());
  const kv_Vector3D place = talker.front()->CurPos();
  // The walk with mail comes first, as the other one ends with a conversation playing. That second
  // walk also proves that the way is long enough to arrive and speak, so the silence of the first
  // is due to the page.
  for (const bool opensMail : {true, false}) {
    // Sets the player some way off, so that the tap starts a walk. The page opens 150 into it, and
    // the 3000 after that give time to arrive.
    HomeView::player().ResetPos(place + kv_Vector3D{30, -260, 0});
    robot.wait(1000);
    robot.tapAt(HomeView::onScreen(place, 20));
    robot.wait(150);
    if (opensMail) kv_UIMgr::INST->ckey_active(UIFileCID::Postbox);
    robot.wait(3000);
    EXPECT_EQ(PortraitMgr::INST->IsPlayInteraction(), !opensMail);
    if (opensMail) robot.back(), robot.wait(500);
  }
}

TEST_F(StandingTown, PeopleShowWhatTheyHaveToOffer) {
  Home_Npc& tobias = *Step_Hometown::Find_HomeNpcFromCID(NPCCID::names().value("tobias"));
  Home_Npc& maud = *Step_Hometown::Find_HomeNpcFromCID(NPCCID::names().value("maud"));
  // Marks, unmarks and marks again, so both changes are seen and tobias keeps his mark for the
  // picture.
  for (const bool isNew : {true, false, true}) {
    (isNew ? qd_NotiArchive::MarkNewNoti : qd_NotiArchive::UnMarkNewNoti)(kv_StorageType::E_STORAGE_TYPE_CRAFT_NEW,
                                                                          BuildingCID::names().value("forge"), nullptr);
    robot.wait(100);
    EXPECT_EQ(tobias.IsRecipeNoti(), isNew);
  }
  maud.setInteractionIconIndex(kv_ConstVars::INTERACTIONMGR_ICON_TALK);
  Step_Hometown::running()->Player()->ResetPos({1040, 1240, 0});
  robot.wait(500);
  robot.picture("marks");
  // His recipe mark is still on, yet it does not count as an interaction.
  EXPECT_FALSE(tobias.isInteraction());

  // Nobody answers without a model.
  const ChangedRow row(kv_DataFactory::NPC().Get(NPCCID::names().value("lena")));
  // The row has to change before the NPC data is added, since the person is to be made from the
  // changed row.
  row->m_NPC_Resource = "none";
  const std::size_t people = count(EntityType::NPC);
  kv_UserDB::HometownModel().AddNpcData({77, row->m_cidKey});
  robot.wait(100);
  EXPECT_EQ(count(EntityType::NPC), people);
}

// A login after a lost connection tells of a level or a quest without the event that it would have had.
TEST_F(StandingTown, WhoHasSomethingNewToSayIsMarkedWhateverHasBroughtIt) {
  const auto speaker = [] { return InteractionMgr::INST().offeredBy(NPCCID::names().value("maud")); };
  const auto talk = [](std::string_view name) { return NpcInterractionCID::names().value(name); };
  // Quests brought by the sign-in must not decide what maud offers.
  kv_UserDB::QuestManager().ClearAll();
  const std::vector<CNPCInteractionData> both = {{talk("maud_asks")}, {talk("maud_praises")}};
  InteractionMgr::INST().SetInteractionInfo(both);
  // This second call names maud_asks alone. It does not take maud_praises away, for that is what
  // she offers at the end.
  InteractionMgr::INST().SetInteractionInfo(std::span(both).first(1));
  robot.wait(100);
  EXPECT_EQ(speaker(), InteractionMgr::NONE);
  const QuestCID quest = QuestCID::names().value("brook_1");
  // The quest arrives already complete within the initial data, so the mark has to follow from the
  // state and not from a change in it.
  kv_UserDB::QuestManager().RecvInitQuestData({.m_QuestDataVec = {{quest, QuestStatusType::Complete}}});
  robot.wait(100);
  EXPECT_EQ(speaker(), talk("maud_praises"));
}

TEST_F(StandingTown, TheRewardsDarknessTakesTheTapsAndLeavesTheColoursOfTheTown) {
  robot.client().ResetAmbientColor(kv_CoreEngine::AMBIENT_GROUND, kv_ColorMatrix::tint(1, 0.5, 0.5, 1));
  const auto dark = kv_Make<Step_Hometown_QuestReward>();
  dark->PlayDarkness(0.5);
  robot.client().Enter(dark);
  robot.wait(800);
  // Half of 255 is 127.5, which is cut to 127.
  EXPECT_EQ(dark->darknessAlpha(), 127);
  robot.picture("dark");
  auto& player = dynamic_cast<kv_MovingEntity&>(*Step_Hometown::running()->Player());
  const kv_Vector3D stood = player.CurPos();
  // The same tap is repeated at the end, where it does move the player. That shows it was the
  // darkness that held him here.
  robot.tapAt({200, 200});
  robot.wait(300);
  EXPECT_EQ(player.CurPos(), stood);

  dark->ForceLeave();
  robot.wait(300);
  // Leaving fades first: the layer is still there after 300 and gone after 500 more.
  EXPECT_TRUE(isUp<Step_Hometown_QuestReward>());
  robot.wait(500);
  EXPECT_FALSE(isUp<Step_Hometown_QuestReward>());
  // Only the ground's tint, set before the darkness came, is left in the mask. A bit left by the
  // darkness would show here.
  EXPECT_EQ(robot.client().AmbientColorMask(), std::uint32_t(kv_CoreEngine::AMBIENT_GROUND));
  robot.tapAt({200, 200});
  robot.wait(300);
  EXPECT_NE(player.CurPos(), stood);
}

TEST_F(StandingTown, ACraftingWindowFadesWithItsDarknessAndReportsOnce) {
  const auto layer = kv_UIMgr::INST->CreateUI_Immediately<LayerCraftSucessUI>(kv_ConstVars::CRAFTSTORE_RES_CRAFTSUCCESS,
                                                                              UILayerGroup::TOP);
  // Counts over both crafts: the first brings it to 1, and the second, cut off by the change of
  // place, must add nothing.
  int reports = 0;
  const auto craft = [&] {
    const auto effect = kv_Make<Step_CraftSucessEffect>(layer->GetID());
    effect->PlayDarkness(0.6, nullptr);
    robot.client().Enter(effect);
    effect->setFunctionComplete([&] { ++reports; });
    robot.wait(400);
    return effect;
  };
  craft()->ForceLeave();  // while it still grows dark
  robot.wait(300);
  EXPECT_LT(layer->Opacity(), 0.9);
  // The report waits for the end of the fade, so none has come while the window is only partly
  // faded.
  EXPECT_EQ(reports, 0);
  robot.wait(600);
  EXPECT_FALSE(isUp<Step_CraftSucessEffect>());
  EXPECT_EQ(reports, 1);

  // Both leave with the place, whose change takes their tweens.
  craft();
  const auto dark = kv_Make<Step_Hometown_QuestReward>();
  dark->PlayDarkness(0.5);
  robot.client().Enter(dark);
  robot.wait(100);
  robot.client().LeaveRunning();
  EXPECT_FALSE(isUp<Step_CraftSucessEffect>() || isUp<Step_Hometown_QuestReward>());
  // Gives a late report time to arrive before the count is checked.
  robot.wait(2000);
  EXPECT_EQ(reports, 1);
}

}  // namespace
