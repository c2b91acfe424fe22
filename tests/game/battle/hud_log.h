/*
 * Stands in for three layers of the battle HUD and turns the calls that tests care about into
 * short phrases, appended to one shared string. A test opens the stage with SCREENS, calls
 * openScreens, lets the game run and compares the string that take hands back, so that both the
 * calls and their order are checked. Calls with an empty body leave no trace. Besides the text,
 * the screens keep just enough state to answer or clean up: a flag for the dragon's buttons and
 * the entity shown for a revival.
 */
#pragma once

#include <fmt/format.h>

#include <string>

#include "data/enums/screen_ids.h"
#include "game/actors/hud_receivers.h"
#include "ui/screens/screen_def.h"
#include "ui/ui_mgr.h"
#include "world/entities/fsm_entity.h"

// Screens of the battle HUD that write down what they are told:
//   ActorStage stage({.screens = HudLog::SCREENS});
//   stage.open();
//   HudLog::openScreens();
//   …
//   EXPECT_EQ(HudLog::take(), "-party; +dragon; ");
namespace HudLog {

// Being inline, it is one string for the whole program, and it outlives a single test: what nobody
// takes or clears is still there for the next one in the same process.
inline std::string text;
// The exchange leaves an empty string behind, so a test can take in stages and sees just what was
// written since the last time.
inline std::string take() { return std::exchange(text, {}); }

struct Skills final : kv_CoreLayerUI, SkillLayerReceiver {
  void CreateSkillButtonGroup(Actor_CoreEntity*, const FriendSkillUserData*, bool) override {}
  void CreateSkillButtonGroup_MultiUser(Actor_CoreEntity*) override {}
  void CreateSkillButtonGroup_Partner(Actor_CoreEntity*) override {}
  // The flag goes up together with the word, because IsDragonButtonSkillGroup answers from it
  // until RemoveSkillBtnExtraGroupAll lowers it without writing anything.
  void CreateSkillButtonGroup_Dragon(Actor_CoreEntity*, int) override { hasDragon = true, text += "make dragon; "; }
  void CreateFellowSwitchingBtnGrp(Actor_CoreEntity*) override {}
  void SetVisibleSkillBtnGroup_Party(const kv_IEntity*, bool visible) override {
    text += visible ? "+party; " : "-party; ";
  }
  void SetVisibleSkillBtnGroup_Partner(bool) override {}
  void SetVisibleSkillBtnGroup_Dragon(bool visible) override { text += visible ? "+dragon; " : "-dragon; "; }
  bool IsDragonButtonSkillGroup() const override { return hasDragon; }
  void RemoveSkillButtonPartyGroupAll() override {}
  void RemoveSkillBtnExtraGroupAll() override { hasDragon = false; }
  void SetPartnerNumber(int) override {}
  void SetPeopleNumber(const kv_IEntity*, int) override {}
  void PlayDieViewBar(const kv_IEntity* owner, bool isDead) override {
    // The id is written in hexadecimal without a prefix: a dead owner with the id 26 gives "1a
    // fell; ".
    text += fmt::format("{:x} {}; ", owner->ID(), isDead ? "fell" : "lives");
  }
  void DieLabelState(const kv_IEntity* owner, bool isBeingRevived) override {
    text += fmt::format("{:x} {}; ", owner->ID(), isBeingRevived ? "is being revived" : "still lies");
  }
  bool hasDragon = false;
};

struct Fever final : kv_CoreLayerUI, FeverGaugeReceiver {
  void SetEnable(bool) override {}
  void InitInstantMgr(InstantEntityManager*, kv_IMap*) override {}
  // The comma yields true after the word is written, so the packet is accepted whatever it
  // contains.
  bool Recv_DRAGON_FORM_NOTIFY(const CPacket_DRAGON_FORM_NOTIFY&) override { return text += "accepted; ", true; }
  void SetDuration(double seconds) override { text += fmt::format("{} s; ", seconds); }
  void StartDecrease() override { text += "runs; "; }
  void ViewRealDragonRune(bool view) override { text += view ? "+runes; " : "-runes; "; }
  void SetInitRuneNumber(int a, int b, int c) override { text += fmt::format("empty {} {} {}; ", a, b, c); }
  void SetRuneOn(int rune, int cell, int, int) override { text += fmt::format("rune {} is {}; ", rune, cell); }
  void UnViewRuneReady() override { text += "not ready; "; }
};

struct Revive final : kv_CoreLayerUI, ReviveReceiver {
  void SetCharNumber(int number) override { text += fmt::format("{}P; ", number); }
  void SetUserRender(bool, const kv_Ref<kv_FsmEntity>& user) override {
    // The new entity takes its place before the old one is disposed, so the screen does not hold a
    // disposed one meanwhile. The first call finds null and disposes nothing.
    if (const auto before = std::exchange(m_user, user)) before->dispose();
  }
  // Null goes the usual way through SetUserRender, which disposes the last entity before the layer
  // itself goes.
  void dispose() override { SetUserRender(true, nullptr), kv_CoreLayerUI::dispose(); }

 private:
  kv_Ref<kv_FsmEntity> m_user;
};

inline constexpr ScreenDef SCREENS[] = {{UIFileCID::Skill, "None", UILayerGroup::TOP, makeScreen<Skills>},
                                        {UIFileCID::MissionLPBar, "None", UILayerGroup::TOP, makeScreen<Fever>},
                                        {UIFileCID::Revive, "None", UILayerGroup::TOP, makeScreen<Revive>}};

inline void openScreens() {
  // The stage must be open by now, as the manager is used at once. Revive is registered but not
  // activated here. The text is cleared last, so that words written while opening do not count.
  for (const UIFileCID id : {UIFileCID::Skill, UIFileCID::MissionLPBar}) kv_UIMgr::INST->ckey_active(id);
  text.clear();
}

}  // namespace HudLog
