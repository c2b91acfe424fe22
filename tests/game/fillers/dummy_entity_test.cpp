/*
 * Checks the dummies that stand in screens for players and fellows: how the factory builds them,
 * what they wear, when they load and when they are disposed of. Many cases compare pictures: a
 * dummy is put into a kv_UIEntityRenderer, the robot waits for its model, and the screen is read
 * back as pixels and held against a dummy dressed by hand. Both have to face the same way and
 * stand still, or equal clothes would give unequal pixels. Whom the factory copies depends on the
 * user models, which the login, the fixture and the cases themselves fill.
 */
#include "game/fillers/figures/dummy_entity.h"

#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/characters/player_tables.h"
#include "engine/empty_scene.h"
#include "game/fillers/figures/ui_entity_factory.h"
#include "platform/pictures/bitmap.h"
#include "player/fellows/fellow_model.h"
#include "player/items/equip_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/item_messages.h"
#include "support/changed_row.h"
#include "support/log_in.h"
#include "support/robot/robot.h"
#include "support/stages/plain_actor.h"
#include "ui/controls/entity_renderer.h"
#include "ui/lists/kept_places.h"
#include "ui/ui_mgr.h"

namespace {

namespace Factory = qd_UIEntityFactory;

constexpr UIFileCID PARTY = 1000;
constexpr ScreenDef SCREENS[] = {{PARTY, "media/ui/bin/test/figures.ui.xml", UILayerGroup::NORMAL}};
constexpr std::uint32_t BRAM = 0x10000101, ODILE = 0x10000102;
constexpr const char* MAN = "media/model/man.bin.xml";

using Pixels = std::vector<std::uint32_t>;

// The player is null until a case sets it, so a case can enter the scene first and see what a
// dummy is like when there is nobody to copy.
struct SceneOfAPlayer : kv_EmptySceneOf<kv_IRunningScene> {
  void setSceneScale(double) override {}
  double SceneScale() const override { return 1; }
  double GetSceneScaling() const override { return 1; }
  kv_Rectangle GetSceneViewPort() const override { return {}; }
  kv_IMap* World() const override { return nullptr; }
  kv_EntityFactory* EntityFactory() const override { return nullptr; }
  kv_CoreEntity* Player() const override { return player.get(); }
  int ProcessPickingEntity(kv_FsmEntity&, int) override { return 0; }

  kv_Ref<PlainActor> player;
};

// The veteran has logged in, and a screen with three figures is open.
struct Dummies : testing::Test {
  Dummies() {
    server.add("ann", "veteran");
    // The server gets its turns from the robot's polls, so this has to be in place before the
    // login, which waits for the server.
    robot.rig().polls.push_back([this] { server->poll(); });
    robot.start();
    EXPECT_TRUE(logIn(server, "ann"));
    kv_UserDB::FellowModel().AddFellowData(fellow("bram", "wrestler", BRAM));
    kv_UserDB::FellowModel().AddFellowData(fellow("odile", "minstrel", ODILE));
    screen = kv_UIMgr::INST->ckey_active(PARTY);
    robot.wait(100);
  }

  // The cast is to a reference, so a control of another class throws std::bad_cast and the case
  // fails at once instead of going on with a null renderer.
  kv_UIEntityRenderer& figure(int index = 0) {
    return dynamic_cast<kv_UIEntityRenderer&>(*screen->FindCustomId("figure_" + std::to_string(index)));
  }
  static CFellowData fellow(std::string_view key, std::string_view classKey, std::uint32_t uid = 0) {
    return {uid, FellowCID::names().value(key), ClassCID::names().value(classKey)};
  }
  static kv_Ref<IUIEntity> user() { return Factory::Create(EntityType::USER, 0); }
  // Starts the load, turns the dummy and hands the same one back. The direction is fixed here so
  // that dummies built by hand can match those of the factory pixel by pixel.
  static kv_Ref<UI_DummyEntity> loading(kv_Ref<UI_DummyEntity> dummy, std::string_view model = MAN) {
    return dummy->Load(model), dummy->setDIR(kv_eDIR::RIGHTDOWN), dummy;
  }
  static kv_Ref<UI_DummyEntity> thing() { return kv_MakeEntity<UI_DummyEntity>(0, 0, 0, 0, 0, 0, ""); }
  static kv_Ref<UI_DummyEntity> character(std::uint32_t uid, int classCid, bool weaponLoad = true) {
    return kv_MakeEntity<UI_DummyPCEntity>(uid, 1, classCid, GenderType::Male, EntityType::USER, 0, "", weaponLoad);
  }
  // Gives the picture to compare with: a dummy that wears just the named files, whatever the user
  // models say. Load is called after the constructor is done, so the list of clothes is already
  // there when onDress reads it.
  static kv_Ref<UI_DummyEntity> wearing(std::vector<std::string> clothes) {
    struct Mannequin : UI_DummyEntity {
      explicit Mannequin(std::vector<std::string> worn)
          : UI_DummyEntity(0, 0, 0, 0, 0, 0, ""), clothes(std::move(worn)) {}
      void onDress() override {
        for (const std::string& name : clothes) TryToEquipFile("media/model/" + name + ".equip.xml");
      }
      const std::vector<std::string> clothes;
    };
    return loading(kv_MakeEntity<Mannequin>(std::move(clothes)));
  }

  // Takes every second pixel of every second row, a quarter of the picture, to keep the
  // comparisons short. A change that touches only the skipped pixels goes unnoticed.
  Pixels pixels() {
    const auto bitmap = robot.rig().draw();
    Pixels all;
    for (int y = 0; y < bitmap->height(); y += 2)
      for (int x = 0; x < bitmap->width(); x += 2) all.push_back(bitmap->pixel(x, y));
    return all;
  }
  // The renderer is stopped before it gets the entity, so the idle animation has no time to move
  // it. The renderer then owns the entity and disposes of it when the next one comes, so keep the
  // pixels and not the dummy. The whole screen is compared, so the other figures must not change
  // between two looks.
  Pixels lookOf(kv_Ref<IUIEntity> entity) {  // at its first frame
    figure().SetUpdateState(kv_UIEntityRenderer::E_STATE_STOP);
    figure().SetTargetEntity(true, entity);
    robot.wait(100);
    return pixels();
  }

  // Members are destroyed from the last to the first. The server stands before the robot because
  // the robot's polls call it, so it has to outlive the robot.
  SampleServer server;
  Robot robot{{.screens = SCREENS, .isSeen = true}};
  kv_Ref<kv_CoreLayerUI> screen;
};

TEST_F(Dummies, StandInAScreenAndMoveUntilTheyAreStopped) {
  std::string log;
  figure(0).SetTargetEntity(true,
                            Factory::Create(
                                EntityType::USER, 77, true, [&] { log += "started "; }, [&] { log += "loaded"; }));
  // The first callback runs within Create itself, while the second has to wait until the robot has
  // run for a while.
  EXPECT_EQ(log, "started ");
  figure(1).SetTargetEntity(true, Factory::Create(EntityType::FELLOW, BRAM));
  figure(2).SetTargetEntity(true, Factory::Create(EntityType::FELLOW, ODILE, false));
  for (int index = 0; const char* name : {"Rowan", "Bram", "Odile"})
    screen->Set_UILabelText("label_" + std::to_string(index++), name);
  robot.wait(100);
  EXPECT_EQ(log, "started loaded");
  robot.picture("party");
  for (const int index : {0, 1, 2}) EXPECT_TRUE(figure(index).GetTargetEntity()) << index;

  robot.wait(5000);  // idling repeats
  const Pixels moving = pixels();
  robot.wait(300);
  const Pixels stopped = pixels();
  // The figures still move after five seconds. Without this check, the comparison after the stop
  // would also pass for figures that had stood still all along.
  EXPECT_TRUE(stopped != moving);
  // Nothing may wait between the last picture and this stop, because the figures have to freeze in
  // the very frame that was kept as stopped.
  for (const int index : {0, 1, 2}) figure(index).SetUpdateState(kv_UIEntityRenderer::E_STATE_STOP);
  robot.wait(300);
  EXPECT_TRUE(pixels() == stopped);
}

TEST_F(Dummies, WearWhatTheirOwnersWear) {
  const kv_UserStatusModel& status = kv_UserDB::UserStatusModel();
  const Pixels armed = lookOf(wearing({"dress_swordsman", "hair_short", "sword"}));
  const Pixels unarmed = lookOf(wearing({"dress_swordsman", "hair_short"}));
  // If the sword made no difference to the picture, the two comparisons below would prove nothing,
  // so the case ends here.
  ASSERT_TRUE(armed != unarmed);
  EXPECT_TRUE(lookOf(user()) == armed);
  EXPECT_TRUE(lookOf(loading(character(status.UID(), status.ClassCID(), false))) == unarmed);

  // The notice goes straight into the model without the server. It puts the hat on Bram by his
  // uid, and the fellow made afterwards has to wear it over the clothes of his class.
  CPacket_UPDATE_ITEM_W_EQUIP_NOTIFY notice{status.UID()};
  notice.m_ItemDataVec.push_back({ItemCID::names().value("straw_hat"), 900, BRAM});
  kv_UserDB::EquipModel().UpdateEquipItem(notice);
  EXPECT_TRUE(lookOf(Factory::Create(EntityType::FELLOW, BRAM)) ==
              lookOf(wearing({"hair_curls", "dress_wrestler", "straw_hat"})));
}

// The veteran who logged in is dressed as a swordsman, so a ruffian with a plait can come only
// from the stats of the player in the scene.
TEST_F(Dummies, TakeTheLooksOfThePlayerInTheScene) {
  const auto scene = kv_Make<SceneOfAPlayer>();
  ASSERT_TRUE(robot.client().EnterRunning(scene, true));
  EXPECT_EQ(user()->Stats().GetInt(kv_EStatsUser::HAIR_STYLE), 0);  // it has no player yet

  scene->player = kv_MakeEntity<PlainActor>(1, EntityType::USER);
  kv_Parameter& stats = scene->player->Stats();
  stats.Set(kv_EStatsBasic::GENDER, GenderType::Male);
  stats.Set(kv_EStatsBasic::CLASS_TYPE, ClassCID::names().value("ruffian"));
  stats.Set(kv_EStatsUser::HAIR_STYLE, ItemAppearanceCID::names().value("hair_plait"));
  const auto dummy = user();
  // The scene is left before the dummy is drawn, so the dummy must have taken the player's looks
  // when it was made and not look them up later.
  robot.client().LeaveRunning();
  EXPECT_TRUE(lookOf(dummy) == lookOf(wearing({"dress_ruffian", "hair_plait", "sword"})));
}

TEST_F(Dummies, TheFactoryGivesNothingThatThePlayerOrTheTablesLack) {
  EXPECT_FALSE(Factory::Create(EntityType::FELLOW, 5));
  EXPECT_FALSE(Factory::Create(EntityType::MONSTER, BRAM));
  // The data is a parameter that lasts no longer than the call, so what comes back must not depend
  // on its address.
  const auto make = [](CFellowData data) { return Factory::CreateFellowEntity(&data, nullptr, nullptr, true); };
  // Two dummies of the same fellow still get IDs of their own, even with the uid 0 that both have
  // here.
  EXPECT_NE(make(fellow("bram", "wrestler"))->ID(), make(fellow("bram", "wrestler"))->ID());
  EXPECT_FALSE(make(fellow("nobody", "wrestler")));
  EXPECT_FALSE(make(fellow("bram", "idler")));
  EXPECT_FALSE(make(fellow("bram", "StoryNPC_Guard")));  // a class of women
  // This empties the status of the logged-in user, so it has to come after all the checks that
  // need one.
  kv_UserDB::UserStatusModel().InitUserData({});
  EXPECT_FALSE(user());
}

TEST_F(Dummies, GoWithTheRendererThatOwnsThemAndThenCallNobody) {
  int calls = 0;
  // Counts finished loads. The load is started at once but needs time to finish, and no time
  // passes before the first three counted dummies are disposed of.
  const auto counted = [&](kv_Ref<UI_DummyEntity> dummy) {
    dummy->SetOnLoadComplete([&] { ++calls; });
    return loading(dummy);
  };
  const auto replaced = counted(thing()), kept = thing(), closed = counted(thing());
  // The first argument says whether the renderer owns the entity. Giving the same entity again may
  // turn a loan into ownership, but it must not dispose of it as if another had come.
  figure().SetTargetEntity(false, replaced);
  figure().SetTargetEntity(true, replaced);
  figure().SetTargetEntity(true, replaced);
  EXPECT_FALSE(replaced->IsGone());
  figure().SetTargetEntity(false, kept);
  figure().SetTargetEntity(true, closed);
  // Holds on to the control beyond its dispose, so that it can still be handed an entity. One that
  // it would own is then disposed of at once, since nobody else would do it.
  const kv_Ref control(&figure());
  control->dispose();
  const auto late = counted(thing());
  control->SetTargetEntity(true, late);
  EXPECT_TRUE(replaced->IsGone() && closed->IsGone() && late->IsGone());
  EXPECT_FALSE(kept->IsGone());

  figure(1).SetTargetEntity(true, counted(character(0, 9999)));  // of no class
  // Here the callback of the finished load takes the entity out of its own renderer, so the
  // renderer has to bear losing its target while that entity is still calling. The draw below
  // checks that it copes with having none.
  figure(2).SetTargetEntity(
      true, Factory::Create(EntityType::USER, 0, true, nullptr, [&] { figure(2).SetTargetEntity(false, nullptr); }));
  robot.wait(100);
  robot.rig().draw();
  EXPECT_EQ(calls, 0);
  EXPECT_FALSE(figure(2).GetTargetEntity());
}

TEST_F(Dummies, GoOnWhileTheirPageRedrawsUnlessTheyLookDifferent) {
  const auto shown = [this](int look) {
    figure().show({look}, thing);
    return kv_Ref(figure().GetTargetEntity());
  };
  // Both references are held, so the second dummy cannot get the address of the first, and unequal
  // pointers do mean two dummies. Outside a redraw, the same look gives a new one each time.
  const auto first = shown(1), opened = shown(1);
  EXPECT_TRUE(first != opened);
  // While this object lives, show keeps the present dummy if the look is the same. It has to stay
  // in scope for both checks below.
  const kv_KeptPlaces redrawing;
  EXPECT_TRUE(shown(1) == opened);
  EXPECT_TRUE(shown(2) != opened);
}

TEST_F(Dummies, StandOnTheCornerOfTheirBoxAndOnAShadow) {
  const Pixels empty = pixels();
  const auto dummy = loading(thing());
  const Pixels shadowed = lookOf(dummy);
  dummy->SetShadow(false);
  const Pixels plain = pixels();
  EXPECT_TRUE(shadowed != plain && plain != empty);

  dummy->SetShadow(true);
  figure().setWidth(200), figure().setHeight(300);
  // A pivot of 0.5 and 1 in a box of 200 by 300 lies 100 to the right and 300 below the corner.
  // Moving by just that, times the scale, puts the corner back where it was, so the picture must
  // be the same although the box has grown.
  figure().setPivot_x(0.5), figure().setPivot_y(1);
  figure().Move(100 * figure().scale_x(), 300 * figure().scale_y());
  EXPECT_TRUE(pixels() == shadowed);
  dummy->setVisible(false);
  EXPECT_TRUE(pixels() == empty);
}

TEST_F(Dummies, ACharacterIsMadePartByPart) {
  constexpr int SWORDSMAN = 1, WITCH = 3, CURLS = 12, SHORT = 11;  // rows of CharacterMakingInfo
  const Pixels dressed = lookOf(wearing({"dress_swordsman", "hair_short"}));
  robot.picture("dressed");
  const auto made = kv_MakeEntity<UI_CharacterMakingEntity>(1, GenderType::Male, "");
  EXPECT_EQ(made->EType(), EntityType::USER);
  EXPECT_FALSE(made->ChangeMaking(999));
  // The left side of && runs first, so each part is taken once and refused when it is already on.
  // Short hair comes after the curls and replaces them, which is why the result can equal the
  // dressed dummy.
  for (const int part : {SWORDSMAN, CURLS, SHORT}) EXPECT_TRUE(made->ChangeMaking(part) && !made->ChangeMaking(part));
  made->setDIR(kv_eDIR::RIGHTDOWN);
  const Pixels swordsman = lookOf(made);
  robot.picture("a swordsman");
  EXPECT_TRUE(swordsman == dressed);

  const ChangedRow row(kv_DataFactory::CharacterMaingInfo().Get(WITCH));
  // Takes the class out of the witch's row and keeps it, so that the same part is first refused
  // and, once the class is back, accepted.
  const ClassCID witch = std::exchange(row->m_cidBaseClass, ClassCID());
  EXPECT_FALSE(made->ChangeMaking(WITCH));
  robot.wait(100);
  EXPECT_TRUE(pixels() == swordsman);  // it has lost nothing
  row->m_cidBaseClass = witch;
  EXPECT_TRUE(made->ChangeMaking(WITCH));
  // The dummy was made as a man. A part that brings another class brings its gender along.
  EXPECT_EQ(made->Stats().GetInt(kv_EStatsBasic::GENDER), GenderType::Female);
  robot.wait(100);
  EXPECT_FALSE(pixels() == swordsman);
  robot.picture("a witch with short hair");
}

}  // namespace
