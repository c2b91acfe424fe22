/*
 * Shows the title and description of the level that the home town has now, with an effect over the
 * title. Activation fills the texts through showLevel, which may also be called again while the
 * window is open. The mouse handlers share the drag flag and the last height of the pointer, and
 * turn each move of a drag into a step of one line. Closing goes on to a hint about the
 * metropolis.
 */
#include "game/town/level_up_screen.h"

#include <algorithm>

#include "base/text/text_field_helper.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/character_types.h"
#include "data/tables/world/building_tables.h"
#include "effect/effect_mgr.h"
#include "game/town/town_arrival.h"
#include "player/town/hometown_model.h"
#include "player/user_db.h"
#include "ui/core/ui_helper.h"
#include "ui/text/text_label.h"

using Vars = kv_ConstVars;

HomeTownLevelUpUI::HomeTownLevelUpUI() {
  modeless = false;
  outlivesPages = true;
  SetBackKey(BackKeyHelper::BackKeyBreakDeActive(GetID()));
}

void HomeTownLevelUpUI::InitializedCall() {
  bind("Title", m_title);
  bind("Desc", m_description);
  onClick("Button", [this] { close(); });
}

void HomeTownLevelUpUI::ActivedCall() { showLevel(); }

void HomeTownLevelUpUI::showLevel() {
  const auto* const level = kv_DataFactory::HometownLevel().Get(kv_UserDB::HometownModel().Level());
  // A level without a row in the table leaves the former texts standing and plays no effect.
  if (!level) return;
  m_title->setTextTID(level->m_nTitle_TID);
  m_description->setTextTID(level->m_nDesc_TID);
  // Back to the first line, since the text before may have been left scrolled.
  m_description->Field().setScrollV(1);
  const auto place =
      kv_Matrix3D::translation(Vars::HOMETOWNLEVELUP_OFFSET_X_EFF01, Vars::HOMETOWNLEVELUP_OFFSET_Y_EFF01);
  if (kv_EffectMgr::INST)
    kv_EffectMgr::INST->PlayFromKey(m_title.get(), Vars::HOMETOWNLEVELUP_EFF_01, DepthType::front, {.matrix = &place});
}

void HomeTownLevelUpUI::DeActivedCall() {
  kv_CoreLayerUI::DeActivedCall();
  if (kv_UserDB::exists()) TownArrival::hintAtMetropolis();  // it also closes with the client
}

// --- Dragging the description ---

int HomeTownLevelUpUI::OnMouseDown(kv_Point point, kv_Mouse& mouse) {
  const int answer = kv_CoreLayerUI::OnMouseDown(point, mouse);
  if (kv_ReturnCodeType::CONTINUE(answer)) return answer;
  m_isDragging = qd_UIHelper::IsInTargetControl(point, *m_description);
  m_draggedFrom = point.y;
  return answer;
}

int HomeTownLevelUpUI::OnMouseMove(kv_Point point, kv_Mouse& mouse) {
  // A pointer that goes down the screen, say from y 100 to 104, scrolls one line forward, however
  // long the move was.
  if (m_isDragging) scroll(m_draggedFrom < point.y ? 1 : -1);
  m_draggedFrom = point.y;
  return kv_CoreLayerUI::OnMouseMove(point, mouse);
}

int HomeTownLevelUpUI::OnMouseUp(kv_Point point, kv_Mouse& mouse) {
  const int answer = kv_CoreLayerUI::OnMouseUp(point, mouse);
  if (!kv_ReturnCodeType::CONTINUE(answer)) m_isDragging = false;
  return answer;
}

// Neither end leaves the box.
void HomeTownLevelUpUI::scroll(int lines) {
  platform::TextField& field = m_description->Field();
  const int last = std::max(1, qd_TextFieldHelper::GetScrollV(field));
  field.setScrollV(std::clamp(field.scrollV() + lines, 1, last));
}
