/*
 * Keeps the choice of the fellow that shall grow and of those used up for it, for the pages built
 * on this class. The target is held as a uid and looked up again at each use, with 0 for nobody. A
 * new target, or none, passes through InputTargetFellow, which also empties the material slots.
 * The pickers hand their choices back through InputTargetFellow and SetConsumeFellow, and a page's
 * Kind says which pickers these are and who can grow.
 */
#include "game/growth/fellow_growth_screen.h"

#include <algorithm>

#include "game/fillers/characters/character_fillers.h"
#include "game/growth/slot_picker.h"
#include "player/fellows/fellow_model.h"
#include "player/user_db.h"
#include "ui/core/ui_helper.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;

void FellowGrowthScreen::InitializedCall() {
  GrowthScreen::InitializedCall();
  for (const char* const button : {"btn_target_input", "btn_target_change"})
    onClick(button, [this] { kv_UIMgr::INST->ckey_active(m_kind.picker); });
}

void FellowGrowthScreen::ActivedCall() {
  GrowthScreen::ActivedCall();
  // Each opening starts without a target, whatever was chosen the last time.
  InputTargetFellow(nullptr);
}

const CFellowData* FellowGrowthScreen::TargetFellow() const {
  return m_target != 0 ? kv_UserDB::FellowModel().GetFellowData(m_target) : nullptr;
}

void FellowGrowthScreen::InputTargetFellow(const CFellowData* fellow) {
  m_target = fellow ? fellow->m_FellowUID : 0;
  // Materials were chosen for the former target and might include the new one, so they don't carry
  // over.
  m_slots = MaterialSlots(m_kind.slots);
  // Cleared before the redraw, as UpdateTargetFellow reads it to decide whether a fellow at its
  // limit may stay.
  m_isCelebrated = false;
  redraw();
}

void FellowGrowthScreen::OpenConsumeFellow(int slot) {
  openSlotPicker(m_kind.slotPicker, {.target = m_target, .slots = m_slots, .current = slot});
}

void FellowGrowthScreen::SetConsumeFellow(const MaterialSlots& chosen) {
  m_slots = chosen;
  UpdateConsumeFellow();
}

bool FellowGrowthScreen::IsCanInputTargetFellow() const {
  return !TargetFellow() && std::ranges::any_of(kv_UserDB::FellowModel().FellowInfos(),
                                                [this](const auto& entry) { return m_kind.canGrow(entry.second); });
}

bool FellowGrowthScreen::canTakeMore() const {
  // The target can't be used up for its own growth, so it doesn't count as a candidate.
  return TargetFellow() &&
         m_slots.canTakeMore([this](const CFellowData& fellow) { return fellow.m_FellowUID != m_target; });
}

void FellowGrowthScreen::UpdateTargetFellow() {
  // A fellow that has just reached its limit stays while its success is being shown. Otherwise one
  // that can't grow is dropped, which sets the target to 0, so a further pass can't take this
  // branch again.
  const CFellowData* const fellow = TargetFellow();
  // The answer that has brought it to its limit may have been lost.
  if (fellow && !m_isCelebrated && !m_kind.canGrow(*fellow)) return InputTargetFellow(nullptr);
  SetEnableUI(&FindCustomId_Safety("group_target_input"), !fellow);
  SetEnableUI(&FindCustomId_Safety("group_target_info"), fellow);
  FindCustomId_Safety("btn_target_input").SetEnable(IsCanInputTargetFellow());
  for (const std::string& area : m_kind.areas) qd_UIHelper::SetDimmed(&FindCustomId_Safety(area), !fellow);
  if (fellow) SetFellowInfo(this, fellow);
}

bool inputTargetFellow(UIFileCID id, const CFellowData* fellow) {
  auto* const screen = kv_OpenScreen<FellowGrowthScreen>(id);
  if (screen) screen->InputTargetFellow(fellow);
  return screen;
}
