/*
 * Points from the screen's edge to a user who is out of view. Between ActiveUI and DeactiveUI,
 * Update decides whether the sign is wanted, turns the user's place into screen coordinates, lets
 * placeTowards pick one of three groups and move it, and writes the number there. The user is held
 * weakly, so the sign hides by itself once the user has gone.
 */
#include "game/battle/hud/player_indication.h"

#include <fmt/format.h>

#include "base/maths/numbers.h"
#include "engine/core_engine.h"
#include "game/actors/net_core_entity.h"
#include "game/battle/hud/player_indicator_helper.h"
#include "game/battle/step_mission_play.h"
#include "ui/ui_mgr.h"
#include "world/entities/entity_factory.h"
#include "world/maps/map.h"

PlayerIndication_UI::PlayerIndication_UI() { belongToPlace(); }

void PlayerIndication_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  // In the order of TOP, RIGHT and BOTTOM, which index both this and m_sides.
  const char* const names[] = {"top", "right", "bottom"};
  for (int i = TOP; i <= BOTTOM; ++i) {
    bind(fmt::format("group_{}", names[i]), m_sides[i].group);
    bind(fmt::format("label_{}_number", names[i]), m_sides[i].number);
  }
  bind("img_right", m_arrow);
  SetVisible_NoAnim(false);
}

// --- Lending ---

void PlayerIndication_UI::ActiveUI(Net_CoreEntity* user) {
  if (!user) return;
  m_user = user;
  kv_UIMgr::INST->Active(m_id);
}

void PlayerIndication_UI::DeactiveUI() {
  m_user = nullptr;
  // INST may be null here; the user is let go and the sign hidden all the same.
  if (kv_UIMgr::INST) kv_UIMgr::INST->DeActive(m_id);
  SetVisible_NoAnim(false);
}

Net_CoreEntity* PlayerIndication_UI::AttatchEntity() const { return m_user.lock().get(); }

void PlayerIndication_UI::setRenderGroupmode(int mode) {
  if (std::exchange(m_mode, mode) == mode) return;
  for (int i = TOP; i <= BOTTOM; ++i) {
    m_sides[i].group->SetEnable(i == mode);
    m_sides[i].group->SetVisible_NoAnim(i == mode);
  }
}

// In the colour of its number.
void PlayerIndication_UI::_setPlayerNum() {
  const auto user = m_user.lock();
  if (!user || !user->Model()) return;
  // Noted here so that the number can be given back after a portal; an entry already there is
  // kept.
  if (PlayerIndicatorHelper::inst) PlayerIndicatorHelper::inst->InsertUserNameHeadNum(*user);
  // Number 2 gives "{#22P#}".
  m_sides[m_mode].number->setText(fmt::format("{{#{0}{0}P#}}", user->m_nHeadNum));
}

// --- The frame ---

void PlayerIndication_UI::Update(double elapsed) {
  const auto user = m_user.lock();
  SetVisible_NoAnim(user && isWanted(*user));
  if (!visible()) return;
  // Needs no null test: isWanted has just found both the step and its World().
  const Step_MissionPlay& mission = *Step_MissionPlay::running();
  // A place that cannot be converted becomes 0, 0, which placeTowards takes for above the screen,
  // at the left.
  const kv_Point place = mission.World()->ConvLogicToScreen(user->CurPos()).value_or(kv_Point{});
  placeTowards({place.x * mission.SceneScale(), place.y * mission.SceneScale()});
  _setPlayerNum();
  kv_CoreLayerUI::Update(elapsed);
}

// While the mission is played and the user is out of view.
bool PlayerIndication_UI::isWanted(const Net_CoreEntity& user) const {
  const Step_MissionPlay* const mission = Step_MissionPlay::running();
  return mission && mission->World() && !mission->hasEnded() &&
         mission->GetSceneState() == Step_MissionPlay::STATE_PLAYING &&
         !mission->EntityFactory()->IsExist_Viewport(user);
}

void PlayerIndication_UI::placeTowards(kv_Point user) {
  constexpr int NUMBER_AT_LEFT = 17, NUMBER_AT_RIGHT = 2;  // beside the arrow
  const kv_Rectangle view = kv_EngineINST->GetViewPort();
  const int viewWidth = kv_ToInt(view.width), viewHeight = kv_ToInt(view.height);
  // In a view 1280 wide, with a group 100 wide, x 1500 gives 1180 at the right edge, while 640
  // stays 640.
  const auto across = [&](int atLeft, int atRight) {
    return user.x <= 0 ? atLeft : user.x >= viewWidth ? atRight : kv_ToInt(user.x);
  };
  kv_CoreControl &top = *m_sides[TOP].group, &right = *m_sides[RIGHT].group, &bottom = *m_sides[BOTTOM].group;

  if (user.y > viewHeight) {
    top.MoveTo(across(top.width(), viewWidth - top.width()), viewHeight - top.height());
    setRenderGroupmode(TOP);
  } else if (user.y > 0 && user.y < viewHeight) {
    const bool isLeft = user.x <= 0, isRight = user.x >= viewWidth;
    if (isLeft || isRight) {
      m_arrow->flip_h = isLeft;
      m_sides[RIGHT].number->setLocal_x(isLeft ? NUMBER_AT_LEFT : NUMBER_AT_RIGHT);
    }
    // If the user is neither left nor right of the view, the group keeps its x, its arrow and its
    // number's place, and follows only y.
    right.MoveTo(isLeft ? 0 : isRight ? viewWidth - right.width() : right.local_x(), kv_ToInt(user.y));
    setRenderGroupmode(RIGHT);
  } else {
    bottom.MoveTo(across(top.width(), viewWidth - bottom.width()), top.height());
    setRenderGroupmode(BOTTOM);
  }
}
