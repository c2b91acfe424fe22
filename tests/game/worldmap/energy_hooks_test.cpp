#include "game/worldmap/energy_hooks.h"

#include "data/enums/screen_ids.h"
#include "game/menu/hud_manager.h"
#include "protocol/messages/energy_messages.h"
#include "support/stages/answer_stage.h"

namespace {

struct Gauge final : kv_CoreLayerUI, EnergyGaugeReceiver {
  void SetInitInfo(int coolTime, int current, int maximum, int remaining) override {
    AnswerStage::note("init", coolTime, current, maximum, remaining);
  }
  void SetChangeApGage(int current, std::uint32_t remaining) override {
    AnswerStage::note("change", current, remaining);
  }
};
struct Retry final : kv_EmptyScene, MissionRetryScene {
  void UpdateAPLabel() override { AnswerStage::note("retry"); }
};
struct Hud : kv_IBase {
  void refresh(int item) { AnswerStage::note("hud", item); }
};

constexpr ScreenDef GAUGE[] = {{UIFileCID::EnergyGauge, "None", UILayerGroup::NORMAL, makeScreen<Gauge>}};

class Energy : public AnswerStage {
 protected:
  Energy() : AnswerStage(GAUGE) {
    // The listener is the member below, which is already made when this body runs.
    HudManager::INSTANCE().addEventListener<&Hud::refresh>(kv_EventType_HUD::UPDATE_HUD_ITEM, hud.get());
  }
  // Sends the three answers with one code and joins what each has caused.
  std::string allThree(int code) {
    std::string heard = answer(CPacket_ENERGY_INFO_RES{code, 300, 24, 30, 120});
    heard += answer(CPacket_CHANGE_ENERGY_RES{code, 25, 299});
    return heard + answer(CPacket_RECOVER_ENERGY_RES{code});
  }
  kv_Ref<Hud> hud = kv_Make<Hud>();
};

TEST_F(Energy, TheHudIsAlwaysRefreshedAndTheOthersWhileTheyAreThere) {
  // Neither gauge nor scene is there yet, so each answer reaches the HUD alone.
  EXPECT_EQ(allThree(0), "hud(6) hud(6) hud(6) ");

  kv_UIMgr::INST->ckey_force_awake_immediately(UIFileCID::EnergyGauge);
  kv_EngineINST->Enter(kv_Make<Retry>(), true);
  EXPECT_EQ(allThree(0), "init(300,24,30,120) hud(6) change(25,299) hud(6) retry() hud(6) ");
  // A refused answer reaches nobody, not even the HUD.
  EXPECT_EQ(allThree(REFUSED), "");
  EXPECT_TRUE(confirmRefusal());

  send(CPacket_ENERGY_INFO_REQ{});
  kv_UIMgr::INST->ckey_force_sleep(UIFileCID::EnergyGauge);
  // A sleeping gauge is passed over, even for an answer to a request sent while it was awake.
  EXPECT_EQ(answer(CPacket_ENERGY_INFO_RES{}), "hud(6) ");
}

}  // namespace
