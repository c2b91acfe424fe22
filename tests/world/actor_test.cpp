/*
 * Checks what an actor derives from its model, its stats, its lock-on target and the items it
 * wears. Actor::add() puts an actor on SPOT and registers it, and look() returns the whole
 * picture, so a change of clothes or light shows as a difference in pixels. The tests set stats
 * before Load() or ReLoadBaseModel() and call InvalidateItemRes() after a change of items, and
 * only then compare. The last test uses an equipment status alone, without an actor.
 */
#include <fmt/format.h>

#include "base/events/event_helper.h"
#include "data/data_factory.h"
#include "data/tables/items/item_tables.h"
#include "engine/core_engine.h"
#include "model/equip_manager.h"
#include "support/stages/figure_stage.h"
#include "support/stages/plain_actor.h"
#include "world/actions/state_ani_set_info.h"
#include "world/actors/equip_item_status.h"

namespace {

using Slot = kv_EStatsBasic;

kv_WornItem item(std::string_view name, std::uint32_t uid) {
  return kv_WornItem::of(ItemCID::names().value(name), uid);
}

struct Wearer : PlainActor {
  Wearer() : PlainActor(1, EntityType::USER) {}
  // This status is built with the actor itself and can dress its figure. The plain one in the last
  // test knows only an id.
  std::unique_ptr<kv_EquipItemStatus> CreateEquipItemStatus() override {
    return std::make_unique<kv_EquipItemStatusRes>(ID(), *this);
  }
};

struct Actor : FigureStage {
  template <class Kind = PlainActor, class... Args>
  kv_Ref<Kind> add(Args... args) {
    const auto actor = kv_MakeEntity<Kind>(args...);
    actor->ResetPos(SPOT);
    entities().Register(actor);
    return actor;
  }
  kv_Ref<Wearer> swordsman() {
    const auto actor = add<Wearer>();
    actor->Stats().Set(Slot::CLASS_TYPE, ClassType::Swordman);
    actor->Stats().Set(Slot::GENDER, GenderType::Male);
    return actor;
  }
  std::vector<std::uint32_t> look() {
    // Loading has to finish first, or the picture could miss parts of the figure.
    settle();
    const auto picture = game.picture();
    std::vector<std::uint32_t> pixels;
    for (int y = 0; y < picture->height(); ++y)
      for (int x = 0; x < picture->width(); ++x) pixels.push_back(picture->pixel(x, y));
    return pixels;
  }
};

TEST_F(Actor, TakesRunTimesAndTerritoryFromItsModel) {
  using Times = std::vector<kv_ModelTimeData>;
  // The numbers are the expected normal and critical run times. Without an entry both are 1000.
  // Attack entry 0 serves both, so 800 gives 800 twice, while entry 1 is for critical hits alone
  // and leaves the normal time at 1000. The Move entry plays no part.
  const std::tuple<Times, int, int> cases[] = {
      {{}, 1000, 1000},
      {{{ModelStateType::Attack, 0, 800}, {ModelStateType::Move, 1, 5}}, 800, 800},
      {{{ModelStateType::Attack, 1, 1300}}, 1000, 1300},
  };
  std::uint32_t id = 0;
  for (const auto& [times, normal, critical] : cases) {
    const auto actor = add(++id);
    EXPECT_EQ(actor->GetLogicalTerritoryHalfWidth(), 0);
    actor->Load(model(fmt::format("timed{}.xml", id), [&](kv_ModelFile& file) { file.times = times; }));
    settle();
    EXPECT_EQ(actor->GetLogicalTerritoryHalfHeight(), int(actor->CollisionRadius() / std::sqrt(2)));
    // 64 / sqrt(2) is 45.25, which gives a half width of 45, and half of that gives a half height
    // of 22.
    actor->setCollisionRadius(64);
    EXPECT_EQ(std::pair(actor->GetVisualTerritoryHalfWidth(), actor->GetVisualTerritoryHalfHeight()),
              std::pair(45, 22));
    // This lookup does not fall back: with entry 0 alone it returns null for a critical hit,
    // although the critical run time becomes 800.
    EXPECT_EQ(actor->GetCurrentAtkTimeData(true) != nullptr, critical == 1300);

    // The stats are read after the disposal and must still hold the times of the model.
    actor->dispose();
    EXPECT_EQ(actor->Stats().Get(Slot::NORMAL_ATTACK_RUNTIME), normal);
    EXPECT_EQ(actor->Stats().Get(Slot::CRITICAL_ATTACK_RUNTIME), critical);
  }
}

TEST_F(Actor, ADragonHasTimesOfItsOwn) {
  struct Dragon : PlainActor {
    using PlainActor::PlainActor;
    int GetModelTimeCategory() const override { return kv_EModelTimeCategory::E_DRAGON; }
  };
  const auto dragon = add<Dragon>(1u);
  kv_ModelTimeContainer& times = dragon->ModelTimeContainer();
  // A time of the normal category is no substitute for a missing dragon time, so the lookup
  // returns null.
  times.AddTimeData(kv_EModelTimeCategory::E_NORMAL, ModelStateType::Attack, 0, {.duration = 1});
  EXPECT_FALSE(dragon->GetCurrentAtkTimeData(false));
  // Both durations go to the same entry, and the later one replaces the earlier.
  for (const int duration : {2, 3})
    times.AddTimeData(kv_EModelTimeCategory::E_DRAGON, ModelStateType::Attack, 0, {.duration = duration});
  EXPECT_EQ(dragon->GetCurrentAtkTimeData(false)->duration, 3);
}

TEST_F(Actor, ATypeThatIsNotValidGivesWayToItsOwn) {
  const auto actor = add(1u);
  const auto types = [&](int element, int attack, int defence) {
    return std::array{actor->GetElemental(element), actor->GetAttackType(attack), actor->GetDefenceType(defence)};
  };
  actor->Stats().Set(Slot::BASIC_ELEMENTAL, 3), actor->Stats().Set(Slot::BASIC_ATTACK_TYPE, 4);
  // 7 is not valid as a defence type, not even as the actor's own, so that fallback ends at 0. For
  // the element and the attack type the actor's own 3 and 4 step in.
  actor->Stats().Set(Slot::BASIC_DEFENCE_TYPE, 7);
  EXPECT_EQ(types(8, 45, 6), (std::array{8, 45, 6}));
  EXPECT_EQ(types(9, 46, 7), (std::array{3, 4, 0}));
  EXPECT_EQ(types(0, -1, 0), (std::array{3, 4, 0}));
}

TEST_F(Actor, LocksOnAndAimsAtWhatItSees) {
  struct Listener : kv_IBase {
    void hear(std::uint32_t target, bool isChanged) { log += fmt::format("{}:{} ", target, isChanged); }
    std::string log;
  };
  const auto actor = add(1u), target = add(2u);
  const auto listener = kv_Make<Listener>();
  actor->addEventListener<&Listener::hear>(kv_EventType_Selection::CHANGE_SELECTION, listener.get());
  // Choosing the same target again still sends an event, marked as unchanged. The log is read
  // after ForceFlush(), which delivers the queued events.
  for (const std::uint32_t id : {2, 2, 0, 2}) actor->SetLockOnTarget(id);
  qd_EventHelper::ForceFlush();
  EXPECT_EQ(listener->log, "2:true 2:false 0:true 2:true ");

  actor->Load(model("lunging.xml", [](kv_ModelFile& file) { actionOf(file, MOVE).mass.emplace().AddMass({}); }));
  settle();
  target->ResetPos(SPOT + kv_Vector3D{300, 0});
  actor->SetCurStateType(kv_FsmType::MOVE, MOVE);
  // The distance runs from edge to edge, so both collision radii come off the 300.
  EXPECT_EQ(actor->MassCoordinator().distToTarget, 300 - actor->CollisionRadius() - target->CollisionRadius());
  kv_StateAniSetInfo info;
  // A guide position goes before the locked target: the direction is straight down the map
  // although the target stands to the right.
  info.AffectGuidePos = SPOT + kv_Vector3D{0, 200};
  actor->SetCurStateType(kv_FsmType::MOVE, MOVE, &info);
  EXPECT_EQ(actor->MassCoordinator().Dir(), (kv_Vector3D{0, 1}));
  // A target that cannot be seen gives nothing to aim at, so starting MOVE again leaves no masses
  // in the coordinator.
  target->setVisible(false);
  actor->SetCurStateType(kv_FsmType::MOVE, MOVE);
  EXPECT_FALSE(actor->MassCoordinator().Container());

  target->dispose();
  EXPECT_FALSE(actor->GetLockOnTargetObject());
  actor->SetLockOnTarget(scene.addFigure(EntityType::NPC, MAN, SPOT)->ID());
  EXPECT_FALSE(actor->GetLockOnTargetObject());
}

TEST_F(Actor, TakesOnlyTheAmbientColourOfActors) {
  add(1u)->Load(MAN);
  const auto plain = look();
  // 7 stands for the three lowest bits and 8 for the fourth. The red tint changes the picture only
  // with 8, so that is the bit an actor takes its light from.
  for (const std::uint32_t mask : {7u, 8u}) {
    game.engine().ResetAmbientColor(mask);
    game.engine().setAmbientColor(kv_ColorMatrix::tint(1, 0, 0, 1));
    EXPECT_EQ(look() == plain, mask == 7);
  }
}

TEST_F(Actor, StopsOnAWholePoint) {
  const auto actor = add(1u);
  // 10.5 is rounded up to 11 and 20.4 down to 20, and the way to 99, 99 is given up.
  actor->setCurPos({10.5, 20.4}), actor->setTargetPos({99, 99});
  actor->OnStop();
  step();
  EXPECT_EQ(actor->CurPos(), (kv_Vector3D{11, 20}));
  EXPECT_FALSE(actor->IsMoving());
}

TEST_F(Actor, DressesAsItsClassAndItsItemsSay) {
  const auto actor = swordsman();
  // Without a gender no clothes are found, which gives the bare figure to compare with.
  actor->Stats().Set(Slot::GENDER, GenderType::None);
  actor->Load(MAN);
  const auto bare = look();
  actor->Stats().Set(Slot::GENDER, GenderType::Male);
  actor->Load(MAN);
  const auto dressed = look();
  EXPECT_TRUE(dressed != bare);

  kv_EquipItemStatus& status = *actor->EquipItemStatus();
  status.EquipItem(item("straw_hat", 7));
  status.InvalidateItemRes();
  const auto withHat = look();
  EXPECT_TRUE(withHat != dressed);
  // Undresses the figure but leaves the items in the status, so the hat is back after the next
  // Load(). UnEquipItem(7) is what really removes it.
  actor->TryToUnEquipAll();
  actor->Load(MAN);
  status.InvalidateItemRes();
  EXPECT_TRUE(look() == withHat);
  status.UnEquipItem(7);
  status.InvalidateItemRes();
  EXPECT_TRUE(look() == dressed);
}

TEST_F(Actor, AVoiceWithoutAnActIsTheUsualOne) {
  const auto actor = swordsman();
  const auto actWith = [&](std::string_view voice, int gender) {
    actor->Stats().Set(Slot::GENDER, gender);
    actor->Stats().Set(kv_EStatsUser::VOICE_STYLE, ItemAppearanceCID::names().value(voice));
    actor->ReLoadBaseModel();
    return actor->CharActCid();
  };
  // The voice goes before the gender: a male with the female voice gets her act. A style without
  // an act falls back on the gender, 7 for male and 3 for female.
  EXPECT_EQ(actWith("voice_female", GenderType::Male), CharacterActCID::names().value("hero_female"));
  EXPECT_EQ(actWith("face_calm", GenderType::Male), 7);
  EXPECT_EQ(actWith("unknown", GenderType::Female), 3);
}

TEST_F(Actor, WornItemsFindTheirPositions) {
  kv_EquipItemStatus status(1);
  const auto uidAt = [&](int slot, int index) {
    const kv_WornItem* worn = status.GetEquipSlotItem(slot, index);
    return worn ? worn->uid : 0;
  };
  kv_WornItem ring = item("copper_ring", 10);
  ring.position = kv_WornItem::FIRST_ACCESSORY + 1;
  // The second sword takes the weapon slot from the first, and the item with an unknown name is
  // dropped, so neither uid 1 nor 2 is found. The ring keeps the position it brings along,
  // accessory index 1.
  status.InitFromEquipItem(std::array{item("notched_sword", 1), item("unknown", 2), ring, item("brook_sword", 3)});
  EXPECT_FALSE(status.GetEquipItem(1) || status.GetEquipItem(2));
  EXPECT_EQ(uidAt(ItemEquipSlotType::Weapon, 0), 3u);
  EXPECT_EQ(uidAt(ItemEquipSlotType::Weapon, 1), 0u);

  // Index 1 is taken by ring 10, so 11 to 15 go to 0, 2, 3, 4 and 5. Taking off 12 empties index
  // 2, and neither 16 nor 17 moves up into it.
  for (std::uint32_t uid = 11; uid <= 17; ++uid) status.EquipItem(item("copper_ring", uid));  // two find no room
  EXPECT_TRUE(status.UnEquipItem(12));
  std::string rings;
  for (int index = -1; index <= 6; ++index) rings += fmt::format("{} ", uidAt(ItemEquipSlotType::Accessory, index));
  EXPECT_EQ(rings, "0 11 10 0 13 14 15 0 ");
  EXPECT_TRUE(status.GetEquipItem(16) && status.GetEquipItem(17));
}

}  // namespace
