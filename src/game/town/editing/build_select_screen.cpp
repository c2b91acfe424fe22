/*
 * Turns the four placement buttons into calls to the building or the decoration scene, and keeps
 * the frame near its target. ChangeState sets which kind of placing is under way; confirm and
 * cancel choose their call by that state, while remove goes by the type of the target itself. The
 * target is held weakly and locked at each use, so once it is gone the frame stops following and
 * the delete button does nothing. The scenes are looked up anew for each call and not stored.
 */
#include "game/town/editing/build_select_screen.h"

#include <algorithm>

#include "data/constants/const_tids.h"
#include "engine/core_engine.h"
#include "game/places/step_core_running.h"
#include "game/scenes/panel.h"
#include "game/town/editing/step_hometown_building.h"
#include "game/town/editing/step_hometown_deco.h"
#include "ui/documents/data_forms.h"
#include "world/maps/map.h"

using qd_UIDataSettingHelper::localText;

namespace {

constexpr double FROM_SIDES = 10, LEAST_ABOVE = 150;

// Nothing happens while that scene is not entered.
template <class Scene, class... Parameters, class... Arguments>
void tell(void (Scene::*act)(Parameters...), const Arguments&... arguments) {
  // The reference holds the scene until its method has returned.
  if (const kv_Ref<Scene> scene = kv_EngineINST->FindFromClass<Scene>()) (scene.get()->*act)(arguments...);
}

}  // namespace

void Build_SelectUI::InitializedCall() {
  // The order counts: the values 0 to 3 are the form numbers under which the handlers are set
  // below.
  enum : int { OK, DELETE, STORAGE, CANCEL };  // event forms of the document
  const auto onForm = [this](int form, void (Build_SelectUI::*act)()) {
    DataFormContainer().SetEventFormProperty(form, {this, [this, act] { (this->*act)(); }});
  };
  onForm(OK, &Build_SelectUI::confirm);
  onForm(DELETE, &Build_SelectUI::remove);
  onForm(CANCEL, &Build_SelectUI::cancel);
  DataFormContainer().SetEventFormProperty(STORAGE, [] { tell(&Step_HomeTown_Deco::ToInvenDeco); });
}

void Build_SelectUI::DeActivatingCall() { ClearTargetEntity(); }

void Build_SelectUI::SetTargetInfo(Home_CoreEntity* target) { m_target = target; }

void Build_SelectUI::ChangeState(int state, const kv_Vector3D& decoration) {
  if (state == m_state) return;
  m_state = state;
  if (state == E_STATE_NEW_DECO) m_decoration = decoration;
  Set_UIEnable("btn_move", true);
  Set_UIEnable("btn_cancel", true);
  // Only what already stands can be deleted, and only a decoration can be stored. For
  // E_STATE_SELECT_BUILDING that gives delete on and storage off; for both new states the two are
  // off.
  Set_UIEnable("btn_delete", state == E_STATE_SELECT_BUILDING || state == E_STATE_SELECT_DECO);
  Set_UIEnable("btn_storage", state == E_STATE_SELECT_DECO);
}

// --- The buttons ---

void Build_SelectUI::confirm() {
  // Before the first ChangeState the state is -1, which matches no case, so the button does
  // nothing. Only a new building is asked about first; the other three go straight to their scene.
  switch (m_state) {
    case E_STATE_NEW_BUILDING:
      return askToBuild();
    case E_STATE_NEW_DECO:
      return tell(&Step_HomeTown_Deco::OkCreateAdorn, m_decoration);
    case E_STATE_SELECT_BUILDING:
      return tell(&Step_HomeTown_Building::OkEditBuilding);
    case E_STATE_SELECT_DECO:
      return tell(&Step_HomeTown_Deco::OkEditAdorn);
  }
}

void Build_SelectUI::cancel() {
  switch (m_state) {
    case E_STATE_NEW_BUILDING:
      return tell(&Step_HomeTown_Building::CancelCreateBuilding);
    case E_STATE_NEW_DECO:
      return tell(&Step_HomeTown_Deco::CancelCreateAdorn);
    case E_STATE_SELECT_BUILDING:
      return cancelAtBuilding();
    case E_STATE_SELECT_DECO:
      return tell(&Step_HomeTown_Deco::CancelEditAdorn);
  }
}

void Build_SelectUI::cancelAtBuilding() {
  // The scene's own state tells a new building from one being edited. It is read once, so the
  // first call cannot make the second test hold as well. Without the scene it counts as disabled
  // and neither call is made.
  const auto* const scene = kv_EngineINST->FindFromClass<Step_HomeTown_Building>();
  const int state = scene ? scene->GetState() : Step_HomeTown_Building::STATE_DISABLE;
  if (state == Step_HomeTown_Building::STATE_NEW) tell(&Step_HomeTown_Building::CancelCreateBuilding);
  if (state == Step_HomeTown_Building::STATE_EDIT) tell(&Step_HomeTown_Building::CancelEditBuilding);
}

void Build_SelectUI::remove() {
  // Locked for the whole call, so the target outlives its own deletion until this returns. A
  // building is deleted by the id of its level, another target by its own id.
  const kv_Ref target = m_target.lock();
  if (const auto* const building = dynamic_cast<const Home_Building*>(target.get()))
    tell(&Step_HomeTown_Building::DelBuilding, building->BuildLevelCID());
  else if (target) tell(&Step_HomeTown_Deco::DelAdorn, target->CID());
}

void Build_SelectUI::askToBuild() {
  if (!kv_PopupManager::INST) return;
  // Only the OK answer carries an action. Cancelling the question merely closes it, and the
  // placing goes on.
  m_question.watch(kv_PopupManager::INST->PopupCommonDialog_Style_1(
      localText(kv_ConstTIDs::BUILDSELECT_NEWBUILD_TITLE), localText(kv_ConstTIDs::BUILDSELECT_NEWBUILD_MSG),
      localText(kv_ConstTIDs::CONFIRM_OK), m_question.closing([] { tell(&Step_HomeTown_Building::OkCreateBuilding); }),
      localText(kv_ConstTIDs::CONFIRM_CANCEL), m_question.closing(), {.options = kv_PopupManager::E_OPT_SHOW_CLOSE}));
}

// --- The frame ---

// It stands above its target, inside the view. Nothing in it moves by itself.
void Build_SelectUI::Update(double) {
  const kv_Ref target = m_target.lock();
  const kv_Rectangle* const box = target ? target->ViewAABB() : nullptr;
  const Step_CoreRunning* const town = Step_CoreRunning::running();
  // Without a box, a town or its world the frame stays where it was last put.
  if (!box || !town || !town->World()) return;

  const kv_Rectangle view = town->GetSceneViewPort();
  const double scale = town->GetSceneScaling(), targetHeight = box->height * scale;
  const kv_Point foot = town->World()->ConvLogicToScreen(target->CurPos()).value_or(kv_Point{});
  const double rightmost = view.width * scale - width() - FROM_SIDES;
  // Centred on the foot, then kept 10 from either side. With a view 1000 wide, scale 1 and a frame
  // 200 wide, rightmost is 790: a foot at 50 gives -50 and so 10, one at 950 gives 850 and so 790.
  // The right limit is applied last and wins in a view too narrow for both.
  const double x = std::min(std::max(FROM_SIDES, foot.x * scale - width() * 0.5), rightmost);
  // At least LEAST_ABOVE over the foot, however low the target is: a height of 80 still lifts by
  // 150, one of 240 lifts by 240.
  double y = std::trunc(foot.y * scale - std::max(targetHeight, LEAST_ABOVE));
  if (view.y > y * scale) y += targetHeight;
  else if (view.y + view.height * scale < y + height()) y += FindCustomId_Safety("btn_move").height() * 0.5;
  MoveTo(int(x), int(y));
}

int Build_SelectUI::OnMouseUp(kv_Point point, kv_Mouse& mouse) {
  kv_CoreLayerUI::OnMouseUp(point, mouse);
  // Returned whatever the base call has answered, so even a release on one of the buttons is
  // passed on.
  return kv_ReturnCodeType::E_FAILED_CONTINUE;
}
