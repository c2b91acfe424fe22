/*
 * Opens an empty skill layer over a player field and gives tests the means to fill it, let frames
 * pass and read its controls back. Rows are found by their owner's id and buttons by the name of
 * their skill, both by walking the layer's tree anew at each call. Requests to cast are noted in
 * `casts` as they are sent, while launches and cool-downs are left to the test.
 */
#pragma once

#include "data/enums/screen_ids.h"
#include "game/actors/players/player_field.h"
#include "game/actors/skills/skill_manager.h"
#include "game/battle/hud/fellow_switch_row.h"
#include "game/battle/hud/skill_layer.h"
#include "protocol/messages/skill_messages.h"
#include "ui/text/text_label.h"

// The layer of skill buttons over that map. The test tells what becomes of the skills.
class SkillField : public PlayerField {
 protected:
  using Skill = kv_EventType_SkillMonitor;

  SkillField() {
    kv_DefClientPacket::INST().onSend<CPacket_SKILL_BEGIN_REQ>([this](auto& cast) {
      // Two casts in a row read "shield_wall; cleave; ".
      casts += std::string(SkillCID::names().name(cast.m_SkillCID)) + "; ";
      return true;
    });
    player->SkillManager().SkillSlot().ActivateSkill(10);
    openLayer();
  }

  // May be called again: it removes both kinds of rows, so a test starts from an empty layer.
  void openLayer() {
    kv_UIMgr::INST->ckey_active(UIFileCID::Skill);
    layer = kv_UIMgr::INST->ckey_find<SkillUI>(UIFileCID::Skill);
    layer->RemoveSkillButtonPartyGroupAll();
    layer->RemoveSkillBtnExtraGroupAll();
  }
  void play() { Step_MissionPlay::running()->SetSceneState(Step_CoreRunning::STATE_PLAYING); }
  void showPlayer() {
    layer->CreateSkillButtonGroup(player.get(), nullptr, true);
    steps(3);
  }
  void steps(int count) {
    while (count-- > 0) robot.step();
  }

  template <class T>
  static void collect(kv_CoreControl& from, std::vector<T*>& found) {
    // Parents come before their children, and the search goes on below a match, so nested controls
    // are found as well.
    if (T* const one = dynamic_cast<T*>(&from)) found.push_back(one);
    for (const auto& child : from.Children()) collect(*child, found);
  }
  template <class T>
  std::vector<T*> all() {
    std::vector<T*> found;
    collect(*layer, found);
    return found;
  }
  SkillButtonGroup& row(std::uint32_t ownerId) {
    for (SkillButtonGroup* const group : all<SkillButtonGroup>())
      if (group->ownerId() == ownerId) return *group;
    // Nothing is returned after this, so `fail` must not come back.
    robot.fail("no row of " + std::to_string(ownerId));
  }
  static std::string text(SkillButtonGroup& group, std::string_view id) {
    const auto* const label = group.FindCustomId<kv_TextLabel>(id);
    // A hidden label reads "none", just like one that does not exist.
    return label && label->visible() ? label->text() : "none";
  }
  static int skill(std::string_view key) { return SkillCID::names().value(key); }
  static std::string skillsOf(SkillButtonGroup& group) {
    std::vector<SkillButtonEx*> buttons;
    collect(group, buttons);
    std::string names;
    for (const SkillButtonEx* const button : buttons)
      names += std::string(SkillCID::names().name(button->GetSKillCID())) + " ";
    return names;
  }
  SkillButtonEx& button(std::string_view key) {
    for (SkillButtonEx* const one : all<SkillButtonEx>())
      if (one->GetSKillCID() == skill(key)) return *one;
    robot.fail("no button of " + std::string(key));
  }

  SkillUI* layer = nullptr;
  std::string casts;
};
