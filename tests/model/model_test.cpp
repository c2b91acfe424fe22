#include "model/model.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "base/bytes.h"
#include "base/stage_helper.h"
#include "files/content.h"
#include "platform/files.h"
#include "resource/resource_helper.h"
#include "support/stages/resource_stage.h"

namespace {

constexpr std::uint32_t ATTACK = kv_FsmType::MakeAnimationType(kv_FsmType::ATTACK, 0);
constexpr std::uint32_t IDLE = kv_FsmType::MakeAnimationType(kv_FsmType::IDLE, 0);

kv_Content contentOf(const std::string& bytes) {
  std::string message;
  if (bytes.starts_with("<")) return {.xml = kv_ParseXml(bytes, message)};
  return {.bytes = std::make_shared<std::string>(bytes)};
}

kv_Signal signal(std::uint32_t dir, int ms, const kv_Signal::Body& body) {
  return {.dir = dir, .OffsetMs = ms, .body = body};
}

// Everything that a model can hold.
kv_ModelFile everything() {
  kv_ModelFile file;
  file.pickBox = {-10, -60, 20, 60};
  file.snapBox = {0, 0, 500, 90};
  file.matrix = kv_Matrix3D::scale(0.5, 0.25);
  file.color = kv_ColorMatrix::tint(1, 0.5, 0.25, 1);
  file.effectOffset = {3, -4};
  file.blendMode = kv_BlendMode::Screen;
  file.radius = 48;
  file.times = {
      {ModelStateType::Attack, 0, 600, 0}, {ModelStateType::Attack, 1, 500, 0}, {ModelStateType::Move, 0, 0, 80}};

  auto& attack = file.actions.emplace_back(ATTACK);
  attack.links = {{kv_eDIR::LEFTDOWN, "attack.ani", false, kv_Rectangle{-20, -60, 40, 60}},
                  {kv_eDIR::RIGHTDOWN, "attack.ani", true, {}},
                  {kv_eDIR::LEFTUP, "idle.ani", false, {}}};
  attack.blocks = {{0, 250, 0}, {250, 400, -1}, {400, 600, 2}};
  kv_Signal_Missile arrow{.m_fVeloc = 300, .m_fForce = 101, .m_doing_effect = 7, .m_bGuidedType = true};
  arrow.m_vTargetOffset = {1, 2, 3};
  attack.signals = {signal(kv_eDIR::ALL, 300, kv_Signal_DamageEvent{arrow}),
                    signal(kv_eDIR::ALL, 100, kv_Signal_PlayShaking{true, false, 2.5, 6}),
                    signal(kv_eDIR::ALL, 200, kv_Signal_DamageEvent{}),
                    signal(kv_eDIR::LEFTDOWN, 50, kv_Signal_PlayVoice{196609}),
                    signal(kv_eDIR::RIGHTDOWN, 50, kv_Signal_CameraWorking{1.5, 0.25}),
                    signal(kv_eDIR::RIGHTDOWN, 10, kv_Signal_PlaySound{65537})};
  attack.signals[5].Trigger = true;
  attack.mover = {
      1, {{VPhysicsTweenType::Rotate, 0, 360, "easeIn", 0.25, 0.75, 0, -0.5}}, MoverTrajectoryData{0.5, 2, 0.25, 0.5}};
  attack.mass = {true, {{true, 0.25, 0.5, 1, 120, 2, 240}, {}}};
  auto& idle = file.actions.emplace_back(IDLE);
  idle.links = {{kv_eDIR::LEFTDOWN, "idle.ani", false, {}}};
  idle.mover = {-1, {}, MoverLinearData{50}};
  return file;
}

TEST(ModelFile, BothFormsHoldTheSame) {
  const kv_ModelFile file = everything();
  const std::string whole = file.toBinary();
  kv_ModelFile fromBinary, fromXml;
  ASSERT_EQ(fromBinary.read(contentOf(whole)), 0);
  ASSERT_EQ(fromXml.read(contentOf(file.toXml())), 0);
  EXPECT_EQ(fromBinary.toXml(), file.toXml());
  EXPECT_EQ(fromXml.toXml(), file.toXml());
  EXPECT_EQ(fromXml.toBinary().size(), whole.size());
  for (std::size_t size = 0; size < whole.size(); ++size)
    EXPECT_LT(kv_ModelFile().read(contentOf(whole.substr(0, size))), 0) << size;
  EXPECT_EQ(kv_ModelFile().read(contentOf("KBIN" + whole.substr(4))), -99790);
}

TEST(ModelFile, RecordsHaveTheirSizes) {
  const auto sizeWith = [](auto change) {
    kv_ModelFile file;
    auto& action = file.actions.emplace_back(ATTACK);
    const std::size_t before = file.toBinary().size();
    change(action);
    return file.toBinary().size() - before;
  };
  EXPECT_EQ(sizeWith([](auto& action) { action.signals = {signal(3, 0, kv_Signal_PlayShaking{})}; }), 4 + 23u);
  EXPECT_EQ(sizeWith([](auto& action) { action.signals = {signal(3, 0, kv_Signal_DamageEvent{kv_Signal_Missile{}})}; }),
            4 + 13 + 1 + 93u);
  EXPECT_EQ(sizeWith([](auto& action) { action.mass = {false, {{}, {}}}; }), 91u);
  EXPECT_EQ(sizeWith([](auto& action) { action.mover = {-1, {}, MoverLinearData{}}; }), 4 + 4 + 4 + 4u);
}

TEST(ModelFile, WritersRefuseWhatWouldBeLost) {
  const auto with = [](std::uint32_t key, std::uint32_t dir, std::vector<kv_AniTimeBlockData> blocks) {
    kv_ModelFile file;
    file.actions.push_back({key, {{dir, "a.ani", false, {}}}, std::move(blocks)});
    return file;
  };
  EXPECT_THROW(with(ATTACK, 1, {{0, 100}}).toBinary(), std::runtime_error);
  EXPECT_NO_THROW(with(ATTACK, 1, {{0, 100}}).toXml());
  EXPECT_THROW(with(kv_FsmType::MOVE_PATH << 16, 1, {}).toXml(), std::runtime_error);
  EXPECT_NO_THROW(with(kv_FsmType::MOVE_PATH << 16, 1, {}).toBinary());
  EXPECT_THROW(with(ATTACK, 255, {}).toXml(), std::runtime_error);
}

TEST(ModelFile, OlderAndCarelessXml) {
  const auto read = [](const std::string& version, const std::string& property, const std::string& actions) {
    kv_ModelFile file;
    const std::string text = "<any><header><magiccode>KBIN</magiccode><version>" + version +
                             "</version></header><body><property " + property + "/>" + actions + "</body></any>";
    return std::pair(file.read(contentOf(text)), file);
  };
  const auto [code, old] =
      read("2.3.1", "color='1,1,1,1,0,0,0,0' snapbox='1,2,x,4' blendmode='Glow'",
           "<action ID='NOBODY_000'><signal/></action><action ID='ATTACK_010'>"
           "<physmover physicstype='Trajectory'/><link DIR='UP' res='a' clip='true' clip_left='1'/>"
           "<link clip='true' clip_left='-2e9' clip_top='0' clip_right='2e9' clip_bottom='1'/>"
           "<physmover physicstype='Linear' velocity='9'/></action>");
  EXPECT_EQ(code, 0);
  EXPECT_EQ(old.color, kv_ColorMatrix::IDENTITY);
  EXPECT_EQ(old.snapBox, (kv_Rectangle{-45, -45, 90, 90}));
  EXPECT_EQ(old.blendMode, kv_BlendMode::NIL);
  ASSERT_EQ(old.actions.size(), 1u);
  EXPECT_EQ(old.actions[0].key, ATTACK + 10);
  EXPECT_EQ(old.actions[0].links.at(0).dir, 255u);
  EXPECT_FALSE(old.actions[0].links[0].clip);
  EXPECT_EQ(old.actions[0].links.at(1).clip->width, 4e9);
  EXPECT_EQ(std::get<MoverLinearData>(old.actions[0].mover->kind).velocity, 9);
  for (const char* actions :
       {"", "<action ID='IDLE'><signal type='Bullet_Missile'/></action>",
        "<action ID='IDLE'><signal type='Song'/></action>", "<action ID='IDLE'><physmover/></action>"})
    EXPECT_EQ(read("2.5.1", "", actions).first, -1) << actions;
}

class Models : public testing::Test {
 protected:
  Models() {
    kv_MeshAniFile animation;
    animation.total = 600;
    animation.frames = {{600}};
    animation.trees = {{0}};
    for (const char* name : {"attack.ani", "idle.ani"}) stage.write(name, animation.toBinary());
  }
  static kv_Ref<kv_Resource_Model> ask(const std::string& key, bool keep = false) {
    return kv_ResourceFactory::Create<kv_Resource_Model>(key, kv_ResourceType::MODEL, {.dontDestoryForce = keep});
  }
  kv_Ref<kv_Resource_Model> load(const kv_ModelFile& file) {
    stage.write("model.bin", file.toBinary());
    const auto model = ask("model.bin");
    EXPECT_TRUE(stage.loaded());
    return model;
  }

  ResourceStage stage{{{kv_ResourceType::MESHANI, kv_KindOf<kv_Resource_CoreMeshANI, kv_Resource_MeshANI>()},
                       {kv_ResourceType::MODEL, kv_KindOf<kv_Resource_CoreModel, kv_Resource_Model>()}}};
};

TEST_F(Models, EachPlaysItsOwnAnimations) {
  stage.write("model.bin", everything().toBinary());
  const auto first = ask("model.bin");
  EXPECT_EQ(first->Get(ATTACK, kv_eDIR::LEFTDOWN), nullptr);
  ASSERT_TRUE(stage.loaded());
  const auto second = ask("model.bin");

  auto* left = first->Get(ATTACK, kv_eDIR::LEFTDOWN);
  ASSERT_NE(left, nullptr);
  EXPECT_EQ(first->Get(ATTACK, kv_eDIR::LEFTDOWN), left);
  EXPECT_EQ(first->Get(IDLE, kv_eDIR::RIGHTDOWN), nullptr);
  left->TimeController().Update(0.3);
  EXPECT_EQ(left->TimeController().GetAniBlockIndex(), 1);
  EXPECT_EQ(second->Get(ATTACK, kv_eDIR::LEFTDOWN)->TimeController().AccTick(), 0);

  auto* right = first->Get(ATTACK, kv_eDIR::RIGHTDOWN);
  EXPECT_TRUE(right->InvertHor());
  EXPECT_EQ(right->LocalMatrix(), qd_Matrix3DHelper::FLIP_X);
  EXPECT_EQ(right->TimeController().GetTimeBlockCount(), 3);
  EXPECT_TRUE(left->IsClip());
  EXPECT_EQ(first->FrameAnimations().size(), 4u);
  first->dispose();
  EXPECT_EQ(first->Get(ATTACK, kv_eDIR::LEFTDOWN), nullptr);
}

TEST_F(Models, TellWhatHappensInTheirActions) {
  kv_ModelFile file = everything();
  file.times.insert(file.times.begin(), {ModelStateType::Attack, 1, 900, 0});
  const auto model = load(file);
  const auto* core = model->Core();
  std::string order;
  for (const auto& signal : *core->SignalsOf(ATTACK, kv_eDIR::ALL)) order += std::to_string(signal->OffsetMs) + ' ';
  EXPECT_EQ(order, "100 200 300 ");
  EXPECT_EQ(core->GetAttackSignalBulletVel(false), 350);
  EXPECT_EQ(core->GetAttackSignalBulletVel(true), 0);
  EXPECT_EQ(core->GetModelTimeData(ModelStateType::Attack, 1)->duration, 500);
  std::string times;
  core->ForEachTimeData(
      [&](const kv_ModelTimeData& time) { return times += std::to_string(time.duration) + ' ', true; });
  EXPECT_EQ(times, "600 500 0 ");  // the later one of two alike
  EXPECT_EQ(core->GetPhysMoverData(ATTACK)->m_aniBlockIndex, 1);
  EXPECT_TRUE(core->GetMassDataContainer(ATTACK)->IsTargetAsPos);
  EXPECT_EQ(core->GetMassDataContainer(IDLE), nullptr);
  EXPECT_EQ(core->SnapBox().width, 500);
}

TEST_F(Models, MirroredEffectsFindTheirPartnersByPlace) {
  kv_ModelFile file;
  auto& action = file.actions.emplace_back(IDLE);
  action.signals = {signal(kv_eDIR::LEFTDOWN, 90, kv_Signal_PlayEffect{.effect = 1}),
                    signal(kv_eDIR::LEFTDOWN, 10, kv_Signal_PlayEffect{.effect = 2}),
                    signal(kv_eDIR::RIGHTDOWN, 90, kv_Signal_PlaySound{}),
                    signal(kv_eDIR::RIGHTDOWN, 10, kv_Signal_PlayEffect{.effect = 3, .mirroring = true}),
                    signal(kv_eDIR::RIGHTDOWN, 20, kv_Signal_PlayEffect{.effect = 4, .mirroring = true})};
  const auto model = load(file);
  const auto& right = *model->Core()->SignalsOf(IDLE, kv_eDIR::RIGHTDOWN);
  EXPECT_EQ(std::get<kv_Signal_PlayEffect>(right.at(0)->body).mirrored->effect, 2);
  EXPECT_EQ(std::get<kv_Signal_PlayEffect>(right.at(1)->body).mirrored, nullptr);
}

TEST_F(Models, WhatContradictsItselfFails) {
  const auto failed = [&](auto change) {
    kv_ModelFile file = everything();
    change(file);
    const auto model = load(file);
    return model->Core()->IsTag(kv_VitalType::ERROR) && !model->Has(ATTACK, kv_eDIR::LEFTDOWN);
  };
  EXPECT_FALSE(failed([](auto&) {}));
  EXPECT_TRUE(failed([](auto& file) { file.actions[0].links[1].dir = kv_eDIR::LEFTDOWN; }));
  EXPECT_TRUE(failed([](auto& file) { file.actions[0].links[0].animation = "missing.ani"; }));
  EXPECT_TRUE(failed([](auto& file) { file.actions.push_back({.key = ATTACK}); }));  // it has its masses already

  stage.write("idle.ani", "damaged");
  const auto model = load(everything());  // the others play
  EXPECT_TRUE(model->Has(ATTACK, kv_eDIR::LEFTDOWN));
  EXPECT_FALSE(model->Has(IDLE, kv_eDIR::LEFTDOWN));
}

TEST_F(Models, SurviveAChangeOfSceneWhole) {
  stage.write("model.bin", everything().toBinary());
  const auto kept = ask("model.bin", true), other = ask("model.bin");
  ASSERT_TRUE(stage.loaded());
  const kv_Ref<kv_Resource_MeshANI> animation = kept->Get(ATTACK, kv_eDIR::LEFTDOWN);
  other->Get(ATTACK, kv_eDIR::LEFTDOWN);
  kv_ResourceFactory::DestoryForce();
  EXPECT_EQ(other->core(), nullptr);
  ASSERT_NE(animation->core(), nullptr);
  EXPECT_EQ(animation->GetTotalTick(), 600);
  kept->dispose();
  kv_ResourceFactory::DestoryForce();
  EXPECT_EQ(animation->core(), nullptr);
  EXPECT_EQ(kv_ResourceFactory::count().cores, 0);
}

TEST_F(Models, AFailedCoreIsNotUsable) {
  stage.write("damaged.bin", "KBIN");
  const auto damaged = ask("damaged.bin"), good = load(everything());
  EXPECT_FALSE(qd_Helper::validateObject(damaged->core()));
  EXPECT_TRUE(qd_Helper::validateObject(good->core()));
}

TEST_F(Models, ReportsOfTheFactoryAddUp) {
  kv_ResourceFactory::DBG_LogToFile(stage.folder.path());
  const auto model = load(everything());
  kv_ResourceFactory::DBG_LogToFile(stage.folder.path());
  const std::string file = platform::readFile(stage.path("resourceFactory.txt")).value();
  kv_ByteReader in(file);
  EXPECT_EQ(in.text(), "Total Count 0\n\n");
  EXPECT_EQ(in.text(), "\r\n");
  EXPECT_EQ(in.text(), "Total Count 3\n\nmodel.bin\t1\nidle.ani\t2\nattack.ani\t2\n");
}

TEST_F(Models, InstancesAreSetUpOnceAndClearedWithTheirValues) {
  const auto model = load(everything());
  const kv_Ref<kv_Resource_MeshANI> before = model->Get(ATTACK, kv_eDIR::RIGHTDOWN);
  EXPECT_FALSE(model->CreateInst(0));
  EXPECT_EQ(model->Get(ATTACK, kv_eDIR::RIGHTDOWN), before.get());

  const auto forgotten = kv_Make<kv_IBase>(), kept = kv_Make<kv_IBase>();
  model->SaveValue("forgotten", forgotten);
  model->ClearValues();
  model->SaveValue("kept", kept);
  model->SaveValue("five", 5);
  model->SaveValue("null", kv_Ref<kv_IBase>());
  EXPECT_EQ(std::any_cast<int>(model->LoadValue("five")), 5);
  EXPECT_FALSE(model->HasValue("null") || model->HasValue("forgotten"));
  model->Clear();
  EXPECT_TRUE(kept->IsGone() && before->IsGone() && !forgotten->IsGone());
  EXPECT_EQ(model->Get(ATTACK, kv_eDIR::RIGHTDOWN), nullptr);

  model->InvalidateFrames();
  const auto* right = model->Get(ATTACK, kv_eDIR::RIGHTDOWN);
  EXPECT_EQ(right->LocalMatrix(), qd_Matrix3DHelper::FLIP_X);
  EXPECT_FALSE(right->InvertHor());
  EXPECT_EQ(right->TimeController().GetTimeBlockCount(), 0);
}

TEST_F(Models, WhatIsEditedIsWritten) {
  constexpr std::uint32_t MOVE = kv_FsmType::MakeAnimationType(kv_FsmType::MOVE, 0);
  kv_ModelFile expected = everything();
  const auto model = load(expected);
  auto& core = *model->Core();
  core.setSnapBox({1, 2, 300, -5});
  EXPECT_TRUE(core.DelAction(IDLE));
  EXPECT_FALSE(core.DelAction(IDLE) || core.AddAction(ATTACK) || model->Has(IDLE, kv_eDIR::LEFTDOWN));
  EXPECT_TRUE(core.HasPhysMoverData(IDLE, kv_eDIR::ALL));
  EXPECT_TRUE(core.AddAction(MOVE));
  EXPECT_TRUE(core.AddAnimation(MOVE, kv_eDIR::RIGHTDOWN, "idle.ani"));
  EXPECT_FALSE(core.AddAnimation(MOVE, kv_eDIR::RIGHTDOWN, "attack.ani"));
  core.SetInvert(MOVE, kv_eDIR::RIGHTDOWN, true);
  EXPECT_TRUE(core.ChangeSignalDirection(MOVE, kv_eDIR::ALL, core.AddSignal(ATTACK, 1, {.OffsetMs = 7})));
  EXPECT_TRUE(core.CreateMassContainer(MOVE, true));
  EXPECT_FALSE(core.CreateMassContainer(MOVE, false));
  core.CreateMassData(MOVE, 0, 0.5, 1, 120, false);
  core.CreateModelTimeData(ModelStateType::Move, 0).duration = 40;

  expected.snapBox = {1, 2, 128, 0};
  expected.times[2].duration = 40;
  expected.actions[1] = {.key = MOVE,
                         .links = {{kv_eDIR::RIGHTDOWN, "idle.ani", true}},
                         .signals = {signal(kv_eDIR::ALL, 7, {})},
                         .mass = {{true, {{false, 0, 0.5, 1, 120, 2, 240}}}}};
  std::ranges::stable_sort(expected.actions[0].signals, {}, &kv_Signal::OffsetMs);
  EXPECT_EQ(core.toFile().toXml(), expected.toXml());
}

TEST_F(Models, ARemovedEffectIsNobodysPartner) {
  const auto model = load({});
  auto& core = *model->Core();
  const auto* left = core.AddSignal(IDLE, kv_eDIR::LEFTDOWN, {.body = kv_Signal_PlayEffect{}});
  const auto* right = core.AddSignal(IDLE, kv_eDIR::RIGHTDOWN, {.body = kv_Signal_PlayEffect{.mirroring = true}});
  const auto key = [](std::uint32_t dir) { return qd_ResourceHelper::MakeMergedKey_Dir_AnimationType(dir, IDLE); };
  core.SetLinkableSignal(IDLE);
  EXPECT_EQ(core.GetMirroringSignal(key(kv_eDIR::RIGHTDOWN), right), left);
  EXPECT_TRUE(std::get<kv_Signal_PlayEffect>(right->body).mirrored);
  core.RemoveSignal(key(kv_eDIR::LEFTDOWN), left);
  EXPECT_FALSE(core.SignalsOf(IDLE, kv_eDIR::LEFTDOWN));
  EXPECT_FALSE(std::get<kv_Signal_PlayEffect>(right->body).mirrored);
}

TEST(Masses, AreSummedAndMoved) {
  kv_MassAnitimeContainer masses{.records = {{false, 0, 1, 0.25}, {false, 1, 1, 0.5}, {true, 2, 0, 0.125}}};
  EXPECT_EQ(masses.GetStartPosRate(2), 0.75);
  EXPECT_EQ(masses.GetStartPosRate(9), 0.875);
  EXPECT_EQ(masses.GetTimeToNext(), 2);
  masses.InvalidateMass(1);
  EXPECT_EQ(masses.GetDataAt(2)->LengthAccRate_XY, 0);  // it lasts no time
  masses.MoveMass(0, 1);
  masses.MoveMass(0, 3);
  EXPECT_EQ(masses.GetStartPosRate(1), 0.5);
  EXPECT_EQ(masses.GetDataAt(3), nullptr);
}

TEST(Masses, LinkedOnesMeetInTimeAndSpeed) {
  kv_MassAnitimeContainer masses;
  const auto even = [](double start, double speed) {
    return kv_MassData{
        .IsLinkedData = true, .StartTime = start, .Duration = 1, .DistanceAbs = speed, .LengthVelAbs_XY = speed};
  };
  const auto motion = [&](std::size_t i) {
    const kv_MassData& mass = masses.records.at(i);
    return std::array{mass.StartTime, mass.Duration, mass.LengthVelAbs_XY, mass.LengthAccAbs_XY};
  };
  masses.AddMass(even(0, 100));
  masses.AddMass(even(1, 40));
  masses.AddMass(even(2, 40));
  EXPECT_EQ(motion(0), (std::array<double, 4>{0, 1, 160, -120}));  // still 100 units, and ends at 40 a second
  masses.RemoveMassAt(1);
  EXPECT_EQ(motion(1), (std::array<double, 4>{1, 2, 40, -20}));
}

}  // namespace
