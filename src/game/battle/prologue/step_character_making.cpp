/*
 * Runs the scene in which a character is made: the constructor creates the preview figure and asks
 * for its model, and once that has loaded the screen opens and shows the figure. The scene owns
 * both and hands the figure out as its player.
 */
#include "game/battle/prologue/step_character_making.h"

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "engine/core_engine.h"
#include "game/battle/prologue/character_making_screen.h"
#include "game/fillers/figures/dummy_entity.h"
#include "game/scenes/popup_helper.h"
#include "resource/resource_factory.h"
#include "ui/screens/owned_screen.h"
#include "ui/ui_mgr.h"
#include "world/entities/entity_helper.h"

constexpr int FIRST_CLASS = 1;

Step_CharacterMaking* Step_CharacterMaking::running() { return dynamic_cast<Step_CharacterMaking*>(kv_RunningScene()); }

Step_CharacterMaking::Step_CharacterMaking() {
  CreatePlayer({});
  kv_ResourceFactory::ReserveEvent({this, [this] { openScreen(); }});
}

Step_CharacterMaking::~Step_CharacterMaking() = default;

void Step_CharacterMaking::dispose() {
  // The screen goes first, because it still holds the preview that is disposed next.
  kv_DestroyOwned(m_screen);
  if (const auto preview = std::exchange(m_preview, nullptr)) preview->dispose();
  Step_CoreRunning::dispose();
}

kv_CoreEntity* Step_CharacterMaking::Player() const { return m_preview.get(); }
CharacterMaking_UI* Step_CharacterMaking::CharacterMakingUI() const { return m_screen.get(); }

bool Step_CharacterMaking::CreatePlayer(const kv_Vector3D&) {
  m_preview = kv_Make<UI_CharacterMakingEntity>(FIRST_CLASS, GenderType::Male, "");
  m_preview->Create();
  const auto* const row = kv_DataFactory::Class().Get(FIRST_CLASS);
  // Without a model for this class and gender the figure stays unloaded, and the result is true
  // all the same.
  if (const auto* const look = qd_EntityHelper::FindClassResourceInfo(row, GenderType::Male))
    m_preview->Load(look->m_ModelResource.m_Simple_BinFile);
  return true;
}

void Step_CharacterMaking::openScreen() {
  m_screen =
      kv_UIMgr::INST->CreateUI_Immediately<CharacterMaking_UI>(kv_ConstVars::CHARMAKING_RES_UI, UILayerGroup::NORMAL);
  if (m_screen->IsGone()) return endForLostContent();  // its document is missing
  // The screen gets its figure and its first choices before it is activated.
  m_screen->show(*m_preview);
  kv_UIMgr::INST->Active(m_screen->GetID());
}
