/*
 * Sets up what the effect tests share: a drawing stage, an effect manager, a signal table, an
 * owner, and files and key rows on disk. play() starts an effect and gives its id, run() moves the
 * clock and then updates the manager, and shown() draws the owner's back effects as text.
 * preload() waits for a file, so that a later play finds it loaded.
 */
#pragma once

#include "base/events/event_helper.h"
#include "base/time/time_helper.h"
#include "data/tables/combat/hit_tables.h"
#include "effect/effect_mgr.h"
#include "effect/effect_owner.h"
#include "effect/seq_resource.h"
#include "effect/signal_safety.h"
#include "model/material.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "support/stages/resource_stage.h"

// The effect manager on a small screen, with effects that a test writes. The keys 1 and 2 name "second.xml", which
// lasts that long; the second on the real clock.
struct EffectStage : testing::Test {
  struct Owner : kv_IBase, kv_EffectOwner {
    // The effects go first, while the owner is still whole.
    void dispose() override { disposeEffects(), kv_IBase::dispose(); }
  };
  static constexpr int BACK = DepthType::back, FRONT = DepthType::front;
  static constexpr const char* SECOND = "second.xml";

  EffectStage() {
    // Without blue and green the picture is red. Its left edge moves from 0 to 80 in 1000 ms, so
    // at 500 ms it is at 40.
    stage.write(SECOND, effectXml(R"(<picture end="1000" width="8" height="8"><key blue="0" green="0"/>
                               <key ms="1000" x="80" blue="0" green="0"/></picture>)"));
    stage.write("broken.xml", effectXml("<nonsense/>"));
    stage.write("table.xml",
                R"(<t><e Key="1" Resource="second.xml"/><e Key="2" Resource="second.xml" UsingRealTimer="true"/>
                          <e Key="3" Resource="None"/></t>)");
    kv_VcommonEffectTable::INST().Load("table.xml");
  }
  // The limit and the table are shared by the whole process, so what a test changed would reach
  // the next one.
  ~EffectStage() override {
    effects->dispose();
    kv_EffectMgr::MAX_EFFECT = 192;
    kv_VcommonEffectTable::INST() = {};
  }

  static std::string effectXml(const std::string& layers, const std::string& version = "2.6.5") {
    return "<kv><header><magiccode>KEFF</magiccode><version>" + version + "</version></header><body><layers>" + layers +
           "</layers></body></kv>";
  }
  void preload(std::string_view path) const { effects->RegistFromPath(path), stage.loaded(); }

  int play(kv_EffectOwner* on, std::string_view path, kv_Call<> leaving = nullptr, bool repeat = false,
           double timeScale = 1, int depth = BACK) const {
    return effects->PlayFromPath(on, path, depth,
                                 {.repeat = repeat, .timeScale = timeScale, .leaving = std::move(leaving)});
  }
  // In a pause the clock still advances while Update gets 0 seconds, which tells effects on the
  // real clock from the others.
  void run(int ms) { clock.advance(ms), effects->Update(qd_TimeHelper::IsPaused() ? 0 : ms / 1000.0); }
  std::string shown() {
    return stage.drawn([&] { owner->renderEffects(*stage.renderer, BACK); });
  }

  // Declared first, so it is in place before the members that follow are built, and it outlives
  // them.
  platform::TestClock clock;
  ResourceStage stage{{{kv_ResourceType::SEQ_EFF2, kv_KindOf<kv_Resource_CoreSeqEffect2, kv_Resource_SeqEffect2>()},
                       {kv_ResourceType::MATERIAL, kv_KindOf<kv_Resource_CoreMaterial, kv_Resource_Material>()},
                       {kv_ResourceType::TEXTURE, kv_KindOf<kv_Resource_CoreTexture, kv_Resource_Texture>()}}};
  kv_Ref<kv_SignalSafety> safety = kv_Make<kv_SignalSafety>();
  kv_Ref<kv_EffectMgr> effects = kv_Make<kv_EffectMgr>();
  kv_Ref<Owner> owner = kv_Make<Owner>();
};
