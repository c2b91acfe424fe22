/*
 * Makes the screens of the menu's bars and popups, places the child buttons in them and keeps
 * their order and locks up to date. A button with a layout of its own is added straight to the
 * bar, while the others become rows of list_child and are shown by tiles. Opening is passed on to
 * the children; activation shows or hides the bar through m_switch. NaviBottomBar takes its alarm
 * from its children, and NaviPopup adds its texts and a close button.
 */
#include "game/menu/navi_container.h"

#include "data/tables/client/menu_tables.h"
#include "game/menu/navi_button.h"
#include "game/menu/navi_manager.h"
#include "game/menu/navi_tile.h"
#include "ui/lists/list_control.h"
#include "ui/text/text_label.h"

using Rows = std::vector<kv_Ref<ChildNaviData>>;

namespace {

class BarScreen final : public kv_CoreLayerUI {
 public:
  // Set by InitUI() once the screen exists. From then on a redraw of the bar tests the locks of
  // its buttons again.
  kv_Call<> onProgress;

 private:
  void redraw() override { onProgress(); }
};

}  // namespace

void NaviContainner::dispose() {
  if (kv_CoreLayerUI* const bar = screen())
    for (const auto& child : children()) bar->RemoveChild(child->screen());  // a button ends its own screen
  NaviNode::dispose();
}

kv_ListControl* NaviContainner::ListChild() const {
  return screen() ? screen()->FindCustomId<kv_ListControl>("list_child") : nullptr;
}

void NaviContainner::InitUI() {
  if (IsInitializedUI()) return;
  const kv_NaviContainerInfoType& info = Data().m_ContainerInfo;
  kv_CoreLayerUI* const bar =
      makeOwnScreen(info.m_ContainerLayout, info.m_eContainerLayoutGroup, makeScreen<BarScreen>);
  if (!bar) return;
  // The cast holds because makeOwnScreen() was given makeScreen<BarScreen> just above.
  static_cast<BarScreen*>(bar)->onProgress = {this, [this] { updateLocks(); }};
  m_switch.attach(*bar);
  // A side bar belongs to its page or place, and the others lie over it.
  if (Data().m_eNodeType != NaviNodeType::SideContainer)
    bar->SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { close(); }}));
  placeButtons(*bar);
  UpdateSort();
}

void NaviContainner::placeButtons(kv_CoreLayerUI& bar) {
  Rows rows;
  for (int index = 0; index < GetChildCount(); ++index) {
    auto* const button = dynamic_cast<NaviButton*>(GetChildByIndex(index));
    if (!button) continue;
    if (button->hasOwnLayout()) bar.AddChild(button->ControlUI());
    else rows.push_back(kv_Make<ChildNaviData>(button, index));
  }
  kv_ListControl* const list = ListChild();
  if (!list) return;
  // The sort is stable, so buttons with the same m_ButtonOrder stay in the order of the children:
  // orders 2, 1, 1 give the second, the third and then the first.
  std::ranges::stable_sort(rows, {}, [](const auto& row) { return row->child->Data().m_ButtonInfo.m_ButtonOrder; });
  list->setItemRendererClass<kv_TileNaviButton>();
  list->DataProvider().Set(rows);
}

void NaviContainner::UpdateSort() {
  // Sorting may be asked for before there is a screen. InitUI() itself ends with a call of this
  // method, and its first test keeps the two from going round in a circle.
  InitUI();
  kv_ListControl* const list = ListChild();
  const NaviContainerSortType sortType = Data().m_ContainerInfo.m_eContainerSortType;
  // placeButtons() has put the rows in table order already, and activation does not change that.
  if (!list || sortType == NaviContainerSortType::Order) return;

  kv_ListCollection& items = list->DataProvider();
  // These references keep the rows alive while Set() replaces the contents of the list.
  Rows rows;
  for (int index = 0; index < items.length(); ++index)
    if (auto* const row = dynamic_cast<ChildNaviData*>(items.getItemAt(index))) rows.emplace_back(row);
  // False sorts before true, so active buttons lead and keys decide among the rest: with 7 active,
  // 3, 5 and 7 become 7, 3, 5.
  if (sortType == NaviContainerSortType::ActiveFirst)
    std::ranges::sort(rows, {},
                      [](const auto& row) { return std::pair(!row->child->IsActivated(), row->child->key()); });
  items.Set(rows);
}

void NaviContainner::OnChangeOpen() {
  NaviNode::OnChangeOpen();
  for (const auto& child : children()) child->setIsOpened(IsOpened());
}

void NaviContainner::OnChangeActivate() {
  NaviNode::OnChangeActivate();
  m_switch.turn(IsActivated());
  if (IsActivated()) updateLocks();
}

void NaviContainner::updateLocks() const {
  for (const auto& child : children())
    if (auto* const button = dynamic_cast<NaviButton*>(child.get())) button->OnUpdateLock();
}

void NaviContainner::showOrHide() {
  if (IsActivated()) m_switch.show();
  else m_switch.hide();
}

void NaviContainner::close() {
  NaviManager& menu = NaviManager::INSTANCE();
  menu.InactiveNode(key());
  // An active button ignores taps, so the one that has opened this could not open it again.
  if (const auto* const opener = dynamic_cast<NaviButton*>(Parent())) menu.InactiveNode(opener->key());
}

// --- The bottom bar ---

void NaviBottomBar::OnChangeAlarm() {
  NaviContainner::OnChangeAlarm();
  // One child with an alarm is enough, and the bar's goes out with the last of them. A value set
  // on the bar from outside is replaced here.
  setAlarm(std::ranges::any_of(children(), &NaviNode::Alarm));
}

// --- The popup ---

void NaviPopup::Init() {
  NaviContainner::Init();
  // A popup gets its screen at once, without waiting for a first UpdateSort().
  InitUI();
}

void NaviPopup::InitUI() {
  // The base class makes the same test, but without this one a second call would add the listener
  // for the close button again.
  if (IsInitializedUI()) return;
  NaviContainner::InitUI();
  const kv_CoreLayerUI* const popup = screen();
  if (!popup) return;
  const kv_NaviPopupInfoType& info = Data().m_PopupInfo;
  if (auto* const title = popup->FindCustomId<kv_TextLabel>("label_title")) title->setText(textOf(info.m_PopupTitle));
  if (auto* const text = popup->FindCustomId<kv_TextLabel>("label_desc")) text->setText(textOf(info.m_PopupDesc));
  if (auto* const button = popup->FindCustomId("btn_close"))
    button->addEventListener<&NaviPopup::close>(kv_EventType_UIEvent::CLICK, this);
}
