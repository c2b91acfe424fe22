/*
 * Ties a menu button's node to the screen that shows it, to its lock and to its taps. That screen
 * may be a tile lent for a time, so the state stays in the node and setControlUI() brings each new
 * screen up to it. UpdateLock() joins the table's lock with an optional function. A tap asks
 * NaviManager to activate the node, and OnFunc() activates the children before it raises
 * BUTTON_FUNC.
 */
#include "game/menu/navi_button.h"

#include "data/data_factory.h"
#include "data/tables/client/menu_tables.h"
#include "data/tables/world/building_tables.h"
#include "data/text_l10n.h"
#include "game/menu/navi_container.h"
#include "game/menu/navi_manager.h"
#include "player/progress/mission_model.h"
#include "player/status_model.h"
#include "player/town/hometown_model.h"
#include "player/user_db.h"
#include "rules/build_checks.h"
#include "ui/animation/animator.h"
#include "ui/controls/icon.h"
#include "ui/controls/image_loadable.h"
#include "ui/popups/dialog_closer.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

namespace {

constexpr std::string_view ACTIVE_LOOK = "ActiveNavi", INACTIVE_LOOK = "InactiveNavi";
constexpr std::uint32_t TID_OK = 7110078;

// A parameter that is no number, or no key, never locks.
bool isLockedByTable(const kv_NaviButtonInfoType& info) {
  const std::string& parameter = info.m_ButtonLockParam;
  switch (info.m_eButtonLockType) {
    case NaviButtonLockType::Player_Level:
      // The level named in the table is the first that opens the button: with 10, level 9 is
      // locked and level 10 is not.
      return kv_UserDB::UserStatusModel().Level() < kv_TextNumber(parameter);
    case NaviButtonLockType::HomeTown_Level:
      return kv_UserDB::HometownModel().Level() < kv_TextNumber(parameter);
    case NaviButtonLockType::Clear_Mission: {
      const int mission = MissionCID::names().value(parameter);
      return mission > 0 && !kv_UserDB::MissionModel().IsCompleteMission(mission);
    }
    case NaviButtonLockType::Unlocked_Building: {
      const int level = BuildingLevelCID::names().value(parameter);
      // The test of the id comes first, so a name without a level neither looks up a row nor
      // locks.
      return level > 0 &&
             !qd_BuildValidateChkHelper::ChkQualification_Quest(kv_DataFactory::BuildingLevelInfoData().Get(level));
    }
    default:
      return false;
  }
}

// Goes down the whole tree of controls, so icons, labels and pictures are filled however deep they
// lie in the button. Controls of other types are left as they are, but their children are still
// visited.
void dress(kv_CoreControl& control, const kv_NaviButtonInfoType& info) {
  if (auto* const icon = dynamic_cast<kv_Icon*>(&control)) {
    icon->SetCategory(info.m_eButtonIconType);
    icon->index = info.m_nButtonIconIndex;
  } else if (auto* const label = dynamic_cast<kv_TextLabel*>(&control)) {
    label->setText(kv_TextL10N::INST().Get(std::uint32_t(kv_LeadingInt(info.m_ButtonTextID))));
  } else if (auto* const picture = dynamic_cast<kv_ImageLoadable*>(&control)) {
    // Without a path the picture keeps what it has, and a path that it shows already is not set
    // again.
    if (!info.m_ButtonTextPath.empty() && picture->image() != info.m_ButtonTextPath)
      picture->setImage(info.m_ButtonTextPath);
  }
  for (const auto& child : control.Children()) dress(*child, info);
}

// Null stands for no screen, no animator, and an animator that is not playing, so callers need a
// single test.
const kv_Animation* playedBy(const kv_CoreLayerUI* screen) {
  const kv_Animator* const animator = screen ? screen->animator() : nullptr;
  return animator && animator->IsPlayedAnimation() ? animator->BoundAnimation() : nullptr;
}

}  // namespace

void NaviButton::dispose() {
  // Comes before the base class ends the node, because the controls to take the listeners from are
  // found through the screen.
  listenToClicks(false);
  m_ButtonLockFunc = nullptr;
  NaviNode::dispose();
}

void NaviButton::Init() {
  NaviNode::Init();
  UpdateLock();
}

// --- The screen ---

bool NaviButton::hasOwnLayout() const { return !Data().m_ButtonInfo.m_ButtonSpecificLayout.empty(); }

void NaviButton::InitUI() {
  if (!IsInitializedUI()) makeOwnScreen(Data().m_ButtonInfo.m_ButtonSpecificLayout, UILayerGroup::NORMAL);
}

void NaviButton::setControlUI(kv_CoreLayerUI* screen) {
  // The old screen must lose its listeners before it is replaced. Otherwise a tile that has gone
  // on to another row would still send its taps to this node.
  listenToClicks(false);
  NaviNode::setControlUI(screen);
  listenToClicks(true);
  if (kv_CoreControl* const button = control("btn_navi")) dress(*button, Data().m_ButtonInfo);
  playLook();

  // No state has changed here, but the new screen has not been told of it yet. The handlers are
  // therefore called directly, and they write the stored state into its controls.
  OnChangeEnable();
  OnChangeNotiCount();
  OnChangeAlarm();
  OnChangeEmergency();
  OnChangeBonus();
}

kv_CoreControl* NaviButton::control(std::string_view id) const {
  return screen() ? screen()->FindCustomId(id) : nullptr;
}

void NaviButton::listenToClicks(bool on) {
  const auto& click = kv_EventType_UIEvent::CLICK;
  if (kv_CoreControl* const button = control("btn_navi")) {
    if (on) button->addEventListener<&NaviButton::OnClickBtnNavi>(click, this);
    else button->removeEventListener<&NaviButton::OnClickBtnNavi>(click, this);
  }
  if (kv_CoreControl* const lock = control("btn_lock")) {
    if (on) lock->addEventListener<&NaviButton::OnClickBtnLock>(click, this);
    else lock->removeEventListener<&NaviButton::OnClickBtnLock>(click, this);
  }
}

void NaviButton::playLook() const {
  if (!screen()) return;
  kv_Animator& animator = screen()->GetAnimator();
  // The last argument is the number of repeats: -1 keeps the active look going, and 0 plays the
  // inactive one a single time.
  if (animator.BindAnimationByName(IsActivated() ? ACTIVE_LOOK : INACTIVE_LOOK))
    animator.GoToFramePlay(0, 0, IsActivated() ? -1 : 0);
  else if (playedBy(screen()) && playedBy(screen())->Name() == ACTIVE_LOOK)
    animator.StopAnimation();  // a document with only that one would never take a tap again
}

// --- State and marks ---

void NaviButton::OnChangeOpen() {
  NaviNode::OnChangeOpen();
  // The conditions may have changed while the button was closed, so the lock is worked out again
  // on opening.
  if (IsOpened()) UpdateLock();
}

void NaviButton::OnChangeActivate() {
  NaviNode::OnChangeActivate();
  // An active button takes no input on its whole screen, and gets it back when it is deactivated.
  if (screen()) screen()->SetInputEnable(!IsActivated());
  playLook();
  if (!IsActivated()) return;
  UpdateLock();
  // A bar sorted by ActiveFirst must move this button to the front. Deactivation has returned
  // above, so it does not sort the bar from here.
  if (auto* const container = dynamic_cast<NaviContainner*>(Parent())) container->UpdateSort();
}

void NaviButton::OnChangeEnable() {
  if (kv_CoreControl* const button = control("btn_navi")) button->SetEnable(IsEnabled());
  // The lock covers the button, so it may take input only while the button is locked; otherwise it
  // would catch the taps meant for what lies under it.
  if (kv_CoreControl* const lock = control("btn_lock")) lock->SetInputEnable(!IsEnabled());
  showMark("btn_lock", !IsEnabled());
}

void NaviButton::showMark(std::string_view id, bool on) const {
  if (kv_CoreControl* const mark = control(id); mark && mark->visible() != on) mark->setVisible(on);
}

void NaviButton::OnChangeNotiCount() {
  NaviNode::OnChangeNotiCount();
  showMark("group_noti", CalcNotiCount() > 0);
  // The whole number is written, without a ceiling as in the HUD: 120 shows as 120. At 0 the label
  // is written too, but its group is hidden.
  if (auto* const label = dynamic_cast<kv_TextLabel*>(control("label_noti")))
    label->setText(std::to_string(CalcNotiCount()));
}

void NaviButton::OnChangeAlarm() {
  NaviNode::OnChangeAlarm();
  showMark("group_alarm", CalcAlarm());
}

void NaviButton::OnChangeEmergency() {
  NaviNode::OnChangeEmergency();
  showMark("group_emergency", CalcEmergency());
}

void NaviButton::OnChangeBonus() {
  NaviNode::OnChangeBonus();
  showMark("group_bonus", CalcBonus());
}

// --- The lock ---

void NaviButton::UpdateLock() {
  // One lock is enough to disable the button. The function is asked only when the table's lock is
  // open, so it must not count on being called at each update.
  setIsEnabled(!isLockedByTable(Data().m_ButtonInfo) && !(m_ButtonLockFunc && m_ButtonLockFunc(*this)));
}

void NaviButton::setLockFunc(std::function<bool(NaviButton&)> isLocked) {
  // Takes the place of the function before it. An empty one leaves the table's lock alone in
  // force.
  m_ButtonLockFunc = std::move(isLocked);
  UpdateLock();
}

// --- Taps ---

void NaviButton::OnFunc() {
  const kv_Ref held(this);  // a listener may make the whole menu anew
  NaviManager& menu = NaviManager::INSTANCE();
  // The children are activated before the event goes out, so listeners to BUTTON_FUNC run after
  // the bars and popups under the button have been asked for.
  for (const auto& child : Nodes(children())) menu.ActiveNode(child->key());
  menu.dispatchEventNow(kv_EventType_Navigation::BUTTON_FUNC, key());
}

bool NaviButton::ignoresTaps() const {
  // Whatever animation the bar plays blocks its buttons, while on the button's own screen just the
  // two looks count. Since the active look repeats, a button that has one ignores taps for as long
  // as it is active.
  if (dynamic_cast<NaviContainner*>(Parent()) && playedBy(Parent()->screen())) return true;
  const kv_Animation* const look = playedBy(screen());
  return look && (look->Name() == ACTIVE_LOOK || look->Name() == INACTIVE_LOOK);
}

void NaviButton::OnClickBtnNavi() {
  if (!ignoresTaps()) NaviManager::INSTANCE().ActiveNode(key());
}

void NaviButton::OnClickBtnLock() {
  const std::string message = textOf(Data().m_ButtonInfo.m_ButtonLockText);
  // A row without a lock text gives no answer to a tap on the lock.
  if (ignoresTaps() || message.empty()) return;
  kv_DialogCloser closer;
  // The callback outlives this method, so it holds a copy of the closer. It asks for the dialog
  // only when it runs, after watch() has been called.
  const auto destroy = [closer] { kv_UIMgr::INST->Destroy(closer.dialog().get()); };
  closer.watch(kv_PopupManager::INST->PopupCommonDialog_Style_1("", message, kv_TextL10N::INST().Get(TID_OK), destroy));
}
