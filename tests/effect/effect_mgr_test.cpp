/*
 * Plays effects through the manager on a test clock and checks when they end, what they draw and
 * how often the leaving callback comes. Callbacks append letters to one log, which heard() returns
 * and empties, so a string such as "cdn" gives both the number and the order of the calls. Files
 * that were not preloaded arrive at stage.loaded(). Many tests end with expectNothingLeft(), which
 * looks for effects and owners that the manager still holds.
 */
#include "effect_stage.h"
#include "support/reports.h"

namespace {

struct EffectMgr : EffectStage {
  kv_Call<> note(char letter) {
    return [this, letter] { log += letter; };
  }
  std::string heard() { return std::exchange(log, {}); }

  // MAX_OWNER new owners can each play an effect only if no earlier owner still takes up a place.
  // The vector keeps them alive during the loop, since an owner that is let go of would end its
  // effect and free its place.
  void expectNothingLeft() {
    run(1);
    EXPECT_EQ(effects->Length(), 0);
    std::vector<kv_Ref<Owner>> owners(kv_EffectMgr::MAX_OWNER);
    for (auto& other : owners) EXPECT_GT(play((other = kv_Make<Owner>()).get(), SECOND), 0);
  }

  std::string log;
};

TEST_F(EffectMgr, CallsBackOnceHoweverAnEffectLeaves) {
  preload(SECOND);
  int id = 0;
  // id and owner are captured by reference, because both are new in each round. The double Stop
  // shows that a second call with the same id brings no second letter.
  const std::pair<const char*, std::function<void()>> ways[] = {{"end", [&] { run(1); }},
                                                                {"Stop", [&] { effects->Stop(id), effects->Stop(id); }},
                                                                {"StopOwner", [&] { effects->StopOwner(owner.get()); }},
                                                                {"StopAll", [&] { effects->StopAll(); }},
                                                                {"dispose", [&] { owner->dispose(); }},
                                                                {"let go of", [&] { owner = nullptr; }},
                                                                {"DestoryForce", [&] { effects->DestoryForce(); }}};
  for (const auto& [name, leave] : ways) {
    SCOPED_TRACE(name);
    owner = kv_Make<Owner>();
    id = play(owner.get(), "SECOND.xml", note('a'));
    // One short of the 1000 ms of the file, so the effect is still there and run(1) ends it in the
    // first way.
    run(999);
    EXPECT_EQ(std::tuple(heard(), effects->IsExist(id), effects->LengthResource()), std::tuple("", true, 1));
    leave();
    EXPECT_EQ(heard(), "a");
    run(2000), qd_EventHelper::ForceFlush();
    EXPECT_EQ(heard(), "");
    expectNothingLeft();
  }
}

TEST_F(EffectMgr, ARefusalCallsBackOnceNowOrLater) {
  preload(SECOND), preload("broken.xml");
  const auto gone = kv_Make<Owner>();
  gone->dispose();
  const auto byKey = [&](int key) { return effects->PlayFromKey(owner.get(), key, BACK, {.leaving = note('a')}); };
  const auto onScreen = [&](int key, int depth = DepthType::top) {
    return effects->PlayScreenFromKey(key, depth, 0, {.leaving = note('a')});
  };
  // The crowd lives until last() has returned, so the limit is still reached at the call. One
  // owner with 192 effects meets the limit of effects; 96 owners with one each are half of that
  // and meet the limit of owners.
  const auto crowded = [&](int owners, int each, const std::function<int()>& last) {
    std::vector<kv_Ref<Owner>> crowd(static_cast<std::size_t>(owners));
    for (auto& other : crowd) {
      other = kv_Make<Owner>();
      for (int i = 0; i < each; ++i) EXPECT_GT(play(other.get(), SECOND), 0);
    }
    return last();
  };
  // The bool tells whether the letter is there when the call returns; otherwise it comes with the
  // next ForceFlush. In both cases the log holds exactly one a after the flush.
  const std::tuple<const char*, bool, std::function<int()>> cases[] = {
      {"no owner", false, [&] { return play(nullptr, SECOND, note('a')); }},
      {"disposed owner", false, [&] { return play(gone.get(), SECOND, note('a')); }},
      {"no path", false, [&] { return play(owner.get(), "", note('a')); }},
      {"no file", false, [&] { return play(owner.get(), "missing.xml", note('a')); }},
      {"depth 5", false, [&] { return play(owner.get(), SECOND, note('a'), false, 1, 5); }},
      {"depth -1", false, [&] { return play(owner.get(), SECOND, note('a'), false, 1, -1); }},
      {"row without file", false, [&] { return byKey(3); }},
      {"no row", false, [&] { return byKey(9); }},
      {"too many effects", false, [&] { return crowded(1, 192, [&] { return byKey(1); }); }},
      {"too many owners", true, [&] { return crowded(96, 1, [&] { return byKey(1); }); }},
      {"broken file", true, [&] { return play(owner.get(), "broken.xml", note('a')); }},
      {"screen, no row", true, [&] { return onScreen(9); }},
      {"screen, depth 7", true, [&] { return onScreen(1, 7); }},
      {"screen, too many effects", true, [&] { return crowded(1, 192, [&] { return onScreen(1); }); }},
      {"screen, too many owners", true, [&] { return crowded(96, 1, [&] { return onScreen(1); }); }}};
  for (const auto& [name, isAtOnce, refused] : cases) {
    SCOPED_TRACE(name);
    EXPECT_EQ(refused(), kv_EffectMgr::REFUSED);
    EXPECT_EQ(log, isAtOnce ? "a" : "");
    qd_EventHelper::ForceFlush();
    EXPECT_EQ(heard(), "a");
    expectNothingLeft();
  }
}

TEST_F(EffectMgr, ALateFileCatchesUpAndABrokenOneEnds) {
  // The effect ages while its file is on the way. The picture covers 80 pixels in 1000 ms, so
  // after 300 ms it starts at 24, three cells in. Repeated, 1500 ms count as 500 and give 40, five
  // cells in; played once, it is over and is not drawn.
  const std::tuple<const char*, int, bool, const char*, const char*> cases[] = {{SECOND, 300, false, "   r", ""},
                                                                                {SECOND, 1500, true, "     r", ""},
                                                                                {SECOND, 1500, false, "", "a"},
                                                                                {"broken.xml", 10, true, "", "a"}};
  for (const auto& [path, waited, repeat, picture, calls] : cases) {
    play(owner.get(), path, note('a'), repeat);
    run(waited);
    EXPECT_EQ(log + shown(), "");
    stage.loaded(), run(0);
    EXPECT_EQ(std::pair(shown(), heard()), std::pair(std::string(picture), std::string(calls))) << waited;
    // Drops the cached file, so the next round has to wait for it again, and discards the letter
    // of an effect that was still playing.
    effects->DestoryForce(), heard();
  }
  effects->Stop(play(owner.get(), SECOND, note('a')));  // before its file has come
  stage.loaded();
  EXPECT_EQ(heard(), "a");
  expectNothingLeft();
}

TEST_F(EffectMgr, CallbacksMayPlayStopAndFail) {
  preload(SECOND);
  play(owner.get(), SECOND, [&] { play(owner.get(), SECOND, note('a')); });
  effects->StopOwner(owner.get());
  run(1000);
  EXPECT_EQ(heard(), "a");

  Reports reports;
  // The first callback stops the third effect, which gives c, and starts a new one. The fourth
  // gives d and lets go of the owner, which ends the new one early with n. third is captured by
  // reference, since its id comes later.
  int third = 0;  // all end in one update
  play(owner.get(), SECOND, [&] { effects->Stop(third), play(owner.get(), SECOND, note('n')); });
  play(owner.get(), SECOND, [] { throw std::runtime_error("oops"); });
  third = play(owner.get(), SECOND, note('c'));
  play(owner.get(), SECOND, [&] { log += 'd', owner = nullptr; });
  run(1000);
  EXPECT_EQ(heard(), "cdn");
  EXPECT_NE(reports.take(), "");

  owner = kv_Make<Owner>();
  play(owner.get(), SECOND, [&] { play(owner.get(), SECOND, note('n')); });
  effects->DestoryForce();  // the new one outlives the cache, and its instance the change of scene
  kv_ResourceFactory::DestoryForce();
  EXPECT_EQ(effects->Length(), 1);
  // 1 ms ends what would last 1000, as the two DestoryForce calls took away what the new effect
  // plays.
  run(1);
  EXPECT_EQ(heard(), "n");
  expectNothingLeft();
}

TEST_F(EffectMgr, ProgrammableOnesMayStopThemselvesAndTheirOwner) {
  int first = 0;
  const auto draws = [&](char letter, kv_Call<> then) {
    const auto draw = [this, letter, then](kv_IRenderer&, kv_EffectArgs&) { log += letter, then(); };
    return effects->PlayProgramable(owner.get(), BACK, false, nullptr, draw, 1000);
  };
  first = draws('a', [&] { effects->Stop(first); });
  draws('b', [&] { owner->dispose(); });
  // Would add c if it were drawn, but b has disposed of the owner by then.
  draws('c', nullptr);
  shown();
  EXPECT_EQ(heard(), "ab");

  owner = kv_Make<Owner>();
  for (int i = 0; i < 2; ++i)
    effects->PlayProgramable(
        owner.get(), BACK, false, [&](double) { log += 'u', effects->StopAll(); }, nullptr, 1000);
  run(1);
  EXPECT_EQ(heard(), "u");
  expectNothingLeft();
}

TEST_F(EffectMgr, TimeScalesAndClocks) {
  preload(SECOND);
  // A step is 4 ms, so 1000 ms at scale 2 take 1000 / 8 = 125 steps. 0 acts as 0.1 with 2500
  // steps, 9 acts as 5 with 50, and 0.3 rounds 833.3 up to 834. The bound of 3000 ends the loop if
  // the effect does not.
  for (const auto& [scale, frames] : {std::pair(2.0, 125), {0.0, 2500}, {9.0, 50}, {0.3, 834}}) {
    int count = 0;
    for (const int id = play(owner.get(), SECOND, nullptr, false, scale); effects->IsExist(id) && count < 3000; ++count)
      run(4);
    EXPECT_EQ(count, frames) << scale;
  }

  double updated = 0;
  const int game = effects->PlayFromKey(owner.get(), 1, BACK), real = effects->PlayFromKey(owner.get(), 2, BACK);
  const int screen = effects->PlayScreenFromKey(2, DepthType::top, 0);
  const int own = effects->PlayProgramable(
      owner.get(), BACK, true, [&](double s) { updated += s; }, nullptr, 500);
  effects->setVisible(false);
  // During the pause the clock moves on by 1000 ms while Update gets 0, so only the owner's effect
  // on the real clock ends; the same key on the screen stays. The programmable one is still told
  // of 1 second, but its 500 ms do not run down.
  qd_TimeHelper::PauseTick(1), run(1000), qd_TimeHelper::ResumeTick(1);
  for (const int id : {game, real, screen, own}) EXPECT_EQ(effects->IsExist(id), id != real);
  EXPECT_EQ(updated, 1);
  EXPECT_EQ(shown(), "");
  run(1000);
  EXPECT_EQ(effects->Length(), 0);
}

TEST_F(EffectMgr, TheQualityLimitsThem) {
  kv_EffectMgr::ChangeOption(0), kv_EffectMgr::ChangeOption(7);
  for (int i = 0; i < 40; ++i) play(owner.get(), SECOND);
  EXPECT_EQ(effects->Length(), 32);
  // No update runs in between, so none of them ends: 128 of the 200 fit before the total reaches
  // 160.
  for (int i = 0; i < 200; ++i) effects->PlayProgramable(owner.get(), BACK, false, nullptr, nullptr, 1);
  EXPECT_EQ(effects->Length(), 160);
}

TEST_F(EffectMgr, TheCacheDropsIdleFilesAndRefusesWhenAllPlay) {
  kv_EffectMgr::MAX_EFFECT = 1000;
  const auto name = [](int i) { return std::to_string(i) + ".xml"; };
  for (int i = 0; i < 513; ++i) platform::writeFile(stage.path(name(i)), effectXml(""));
  kv_DOMAIN::Refresh();
  for (int i = 0; i < 513; ++i) ASSERT_GT(play(owner.get(), name(i)), 0);
  // With 513 files in use none can give way, and even a name that the cache holds is refused. Once
  // they are idle, a new file drops 16 and adds itself, which leaves 498.
  EXPECT_FALSE(effects->RegistFromPath(name(0)));
  effects->StopAll();
  EXPECT_TRUE(effects->RegistFromPath(SECOND));
  EXPECT_EQ(effects->LengthResource(), 513 - 16 + 1);
}

TEST_F(EffectMgr, ASignalHasOneEffectOnEachOwner) {
  const auto other = kv_Make<Owner>();
  const auto fire = [&](Owner& on, std::uint32_t signal, char letter) {
    safety->PlayFromKeySafety(on.OwnerKey(), signal, &on, 1, BACK, {.repeat = true, .leaving = note(letter)});
  };
  // d takes the place of a, which has the same owner and signal, while b differs in signal and c
  // in owner. The call with owner key 0 plays nothing, so three remain.
  fire(*owner, 1, 'a'), fire(*owner, 2, 'b'), fire(*other, 1, 'c'), fire(*owner, 1, 'd');
  safety->PlayFromKeySafety(0, 1, owner.get(), 1, BACK);
  EXPECT_EQ(std::pair(heard(), effects->Length()), std::pair(std::string("a"), 3));
  owner->dispose();
  EXPECT_EQ(std::pair(heard(), safety->Length()), std::pair(std::string("bd"), 1));
  // The table forgets c without ending it, so e finds nothing to replace and no letter comes.
  safety->DestoryForce();
  fire(*other, 1, 'e');
  EXPECT_EQ(heard(), "");
  other->dispose();
}

}  // namespace
