/*
 * Builds dialogs from a layout, a content skin and a row of buttons, and opens them in the top
 * layer. The ready-made dialogs fill a kv_PopupContent, and Popup turns it into a window in a
 * fixed order: options and skin, measuring, buttons, handlers, content data, opening. Close marks
 * the window before its closing animation starts, so that a second answer finds it closed. The two
 * button looks are learnt from a window's layout and kept for later windows.
 */
#include "ui/popups/popup_manager.h"

#include <fmt/format.h>

#include <algorithm>

#include "objects/client_state.h"
#include "ui/animation/animator.h"
#include "ui/controls/bitmap_button.h"
#include "ui/controls/slice_panel.h"
#include "ui/documents/data_forms.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

namespace {

constexpr std::string_view LAYOUTS[] = {"media/ui/bin/common/popup_layout01.ui.xml",
                                        "media/ui/bin/common/popup_layout02.ui.xml",
                                        "media/ui/bin/common/popup_layout03.ui.xml"};
constexpr std::string_view NOTICE_SKIN = "media/UI/bin/popup/common_noti_pop.ui.xml";
constexpr std::string_view LOOKS[] = {"normal", "over", "hit", "disable"};
constexpr int ROW_HEIGHT = 53, GRANDE_LABEL_SHIFT = 17;

// The forms of a layout.
enum DataForm { TITLE, SKIN, FIRST_BUTTON_NAME };  // a button has its name in each look
enum EventForm { CLOSE_BUTTON, FIRST_BUTTON };

// Null for a style outside LAYOUTS. A window that lacks its button group is destroyed here, since
// placeButtons uses the group without a check.
kv_PopupManager::Window makeWindow(int style, bool dontDestroy) {
  if (style < 0 || style >= std::ssize(LAYOUTS)) return nullptr;
  const auto window = kv_UIMgr::INST->CreateUI_Immediately<kv_PopupWindow>(LAYOUTS[style], UILayerGroup::TOP);
  window->setDontDestoryForce(dontDestroy);
  if (window->initialized() && window->FindCustomId<kv_Group>("group_btn_list")) return window;
  kv_UIMgr::INST->Destroy(window.get());
  return nullptr;
}

void setOptions(kv_PopupWindow& window, int options) {
  using Manager = kv_PopupManager;
  window.SetUseTitle(options & (Manager::E_OPT_SHOW_TITLE | Manager::E_OPT_SHOW_CLOSE));
  window.SetUseClose(options & Manager::E_OPT_SHOW_CLOSE);
  window.SetClickOutClose(options & Manager::E_OPT_CLICKOUT_CLOSE);
  window.SetClickAnywhereClose(options & Manager::E_OPT_CLICK_ANYWHERE_CLOSE);
}

// Each of a server's messages may bring one, and the player has to close them one by one. So the oldest goes, as if by
// its button: somebody may wait for that. None shows over the popup that ends the application, which stays.
void makeRoomFor(kv_PopupWindow& news) {
  constexpr std::size_t MOST_NEWS = 20;
  if (kv_UIMgr::_existApplicationExit()) return;
  static auto& open = kv_ClientState<std::vector<kv_Weak<kv_PopupWindow>>>();
  // Windows that have gone are dropped first, so the limit counts living ones and the front can be
  // locked below. With 20 alive, the next one makes 21 and the oldest has to go.
  std::erase_if(open, [](const auto& window) { return !window.lock(); });
  open.push_back(&news);
  if (open.size() <= MOST_NEWS) return;
  const kv_PopupManager::Window oldest = open.front().lock();
  // It leaves the list before its answer runs, because that handler may open another popup and
  // come back into this function.
  open.erase(open.begin());
  oldest->onClickExit();
  // onClickExit() does nothing for a window already marked closed, and a handler may merely have
  // started the closing animation. This takes the window away in both cases.
  oldest->close();
}

void open(kv_PopupWindow& window) {
  // placeButtons has set the height of the row since Popup's first Validate, so the window is
  // measured again before it shows.
  window.Validate();
  window.ValidateNow();
  kv_UIMgr::INST->Active(window.GetID());
  window.GetAnimator().setIsRealTick(true);
  // A window is made with its closed mark set. Until this clears it, Close and refuse() would both
  // return without doing anything.
  window.OnOpen();
  window.OnAnimationPlayInfo("OPEN");
}

kv_Slice9Panel* panelOf(const kv_Group* look) {
  return look && !look->Children().empty() ? dynamic_cast<kv_Slice9Panel*>(look->Children().front().get()) : nullptr;
}

// False when the button or its panel is missing.
bool learnTemplate(const kv_PopupWindow& window, std::string_view id, int& templateIndex) {
  // 0 stands for not learnt yet. Once an index is known, the window is not searched again, so a
  // later change to its panel cannot alter what was learnt.
  if (templateIndex != 0) return true;
  const kv_BitmapButton* button = window.Find_UIButton(id);
  const kv_Slice9Panel* panel = button ? panelOf(button->LsNormal()) : nullptr;
  if (panel) templateIndex = panel->templateIndex;
  return panel != nullptr;
}

void showButton(kv_PopupWindow& window, int index, const std::string& name, int width, bool isGrande) {
  kv_BitmapButton* button = window.Find_UIButton(fmt::format("btn_{}", index + 1));
  if (!button) return;
  button->setWidth(width);
  for (const kv_Group* look : {button->LsNormal(), button->LsOver(), button->LsHit(), button->LsDisable()})
    if (kv_Slice9Panel* panel = panelOf(look)) panel->setWidth(width);
  // Each button takes four forms in a row, one for each look. For index 1 they start at 2 + 1 * 4
  // = 6 and end at 9, so the order of LOOKS must match the layout's forms.
  for (int form = FIRST_BUTTON_NAME + index * int(std::size(LOOKS)); const std::string_view look : LOOKS) {
    window.DataFormContainer().SetDataFormProperty(form++, name);
    auto& label = window.FindCustomId_Safety<kv_TextLabel>(fmt::format("label_btn_{}_{}", index + 1, look));
    label.setWidth(width);
    label.setTextHAlign(kv_TextAlignType::CENTER);
    if (isGrande) label.setPadding_center(GRANDE_LABEL_SHIFT);
  }
  // The same step as in the row's width: at a width of 150 the second button starts at 1 * (150 +
  // 5) = 155.
  button->setLocal_x(index * (width + kv_PopupManager::PADDING));
  button->Validate();
  button->setVisible(true);
}

// A handler stays with its name, also when the other button has none.
void addButton(kv_PopupContent& content, const kv_PopupManager::Name& name, const kv_UIHandler& handler) {
  if (!name) return;
  content.buttonNames.push_back(*name);
  content.buttonHandlers.push_back(handler);
}

}  // namespace

void kv_PopupManager::dispose() {
  // A newer manager may have taken INST in its constructor, and must keep it when this one goes.
  if (INST == this) INST = nullptr;
  kv_IBase::dispose();
}

kv_PopupManager::Window kv_PopupManager::Popup(int style, std::string_view contentSkin, kv_PopupContent content,
                                               const kv_PopupLook& look) {
  const Window window = makeWindow(style, look.dontDestroy);
  if (!window) return nullptr;
  window->outlivesPages = content.buttonNames.size() == 1;  // news wait to be read; a question goes with its page
  // Counts what the player can press. One button and no content handlers make 1, so the window is
  // news and may push out the oldest; a yes and a no make 2 and are left alone, as is a window
  // that outlives a change of place.
  if (content.buttonNames.size() + content.handlers.size() < 2 && !look.dontDestroy) makeRoomFor(*window);
  window->SetModal(look.modal);
  setOptions(*window, content.title.empty() ? look.options & ~E_OPT_SHOW_TITLE : look.options);  // never an empty bar
  window->SetButtonGroup(!content.buttonNames.empty());

  kv_DataFormContainer& forms = window->DataFormContainer();
  forms.SetDataFormProperty(TITLE, content.title);
  forms.SetDataFormProperty(SKIN, contentSkin);
  // placeButtons divides the window's width among the buttons, and Validate works that width out
  // from the content, so the skin has to be set before and the buttons placed after.
  window->Validate();
  placeButtons(*window, content.buttonNames, look);
  forms.SetEventFormProperty(CLOSE_BUTTON, {window.get(), [own = window.get()] { own->onClickExit(); }});
  for (int form = FIRST_BUTTON; const kv_UIHandler& handler : content.buttonHandlers)
    forms.SetEventFormProperty(form++, handler);
  // The ready-made dialogs add the negative button first, so the back key answers "no" to a
  // question. With a single button it gives that button's answer.
  const bool refusesByButton = !content.refusal && !content.buttonHandlers.empty();
  window->SetRefusal(refusesByButton ? content.buttonHandlers.front() : content.refusal);

  window->content().DataFormContainer().setDataFormSource(content.data);
  window->content().DataFormContainer().setEventFormSource(content.handlers);
  open(*window);
  return window;
}

void kv_PopupManager::Close(kv_PopupWindow* window) {
  if (!window || window->IsGone() || window->IsClosed()) return;
  // The mark comes first, so a second Close or a refusal during the animation does nothing. The
  // kv_Ref below holds the window, because playClosing() may close it directly when there is no
  // animation to wait for.
  window->OnClose();
  kv_Ref(window)->playClosing();
}

// --- The row of buttons ---

int kv_PopupManager::GetBtnWidth(int count, int windowWidth, int buttonSize) {
  // The count must not be 0; placeButtons returns before this for an empty row. In a window 400
  // wide, two normal buttons have a share of 200 and are cut to 150, while three have a share of
  // 133 and get 133 - 5 = 128.
  const int limit = buttonSize == POPUP_BUTTONGROUP_SIZE_NORMAL   ? 150
                    : buttonSize == POPUP_BUTTONGROUP_SIZE_GRANDE ? 190
                                                                  : 0;
  const int share = windowWidth / count;
  return share > limit ? limit : share - PADDING;
}

void kv_PopupManager::placeButtons(kv_PopupWindow& window, const std::vector<std::string>& names,
                                   const kv_PopupLook& look) {
  kv_Group& row = *window.m_groupBtnList;
  row.SetInputEnable(!names.empty());
  if (names.empty()) return;
  const int count = int(names.size()), width = GetBtnWidth(count, window.width(), look.buttonSize);
  row.setWidth(count * width + PADDING * (count - 1));
  row.setHeight(ROW_HEIGHT);
  // Centres the row, but never nearer than PADDING to the left edge. Two buttons of 150 make a row
  // of 305, which in a window of 400 starts at 95 / 2 = 47.
  row.setLocal_x(std::max((window.width() - row.width()) / 2, PADDING));
  SetButtonProperty(window, names, width, look);
}

void kv_PopupManager::SetButtonProperty(kv_PopupWindow& window, const std::vector<std::string>& names, int width,
                                        const kv_PopupLook& look) {
  // Both looks are read before btn_1 is given another one below. If either is missing, no button
  // is named or made visible.
  if (!learnTemplate(window, "btn_1", m_NegativeBtnSliceTemplateIndex) ||
      !learnTemplate(window, "btn_2", m_PositiveBtnSliceTemplateIndex))
    return;
  for (int index = 0; const std::string& name : names)
    showButton(window, index++, name, width, look.buttonSize == POPUP_BUTTONGROUP_SIZE_GRANDE);
  const bool isPositive = names.size() == 1 && look.buttonType;
  window.Set_UIButtonSlicePanelIndex("btn_1", 0,
                                     isPositive ? m_PositiveBtnSliceTemplateIndex : m_NegativeBtnSliceTemplateIndex);
}

// --- The ready-made ones ---

kv_PopupManager::Window kv_PopupManager::PopupCommonDialog_Style_1(
    std::string_view title, std::string_view description, const Name& positiveName, const kv_UIHandler& positiveHandler,
    const Name& negativeName, const kv_UIHandler& negativeHandler, const kv_PopupLook& look) {
  kv_PopupContent content{.title = std::string(title), .data = {description}};
  // The negative button goes in first: it stands on the left, and its handler becomes the default
  // refusal.
  if (positiveName || !look.buttonType) addButton(content, negativeName, negativeHandler);
  addButton(content, positiveName, positiveHandler);
  return Popup(E_POPUP_STYLE01, E_CONTENT_SKIN_COMMON_1, std::move(content), look);
}

kv_PopupManager::Window kv_PopupManager::PopupCommonDialog_Style_2(
    std::string_view title, std::string_view description, std::string_view iconCategory, int iconIndex,
    const kv_UIValue& itemCount, const Name& positiveName, const kv_UIHandler& positiveHandler,
    const Name& negativeName, const kv_UIHandler& negativeHandler, const kv_PopupLook& look) {
  kv_PopupContent content{.title = std::string(title), .data = {description, iconCategory, iconIndex, itemCount}};
  // Unlike in Style_1, a negative button without a positive one is dropped whatever the look's
  // buttonType says.
  if (positiveName) addButton(content, negativeName, negativeHandler);
  addButton(content, positiveName, positiveHandler);
  return Popup(E_POPUP_STYLE01, E_CONTENT_SKIN_COMMON_2, std::move(content), look);
}

void kv_PopupManager::PopupNoti(std::string_view message) {
  // It has neither buttons nor handlers, so Popup counts it as news. The look is modal by default,
  // so the click that closes it does not reach what lies below.
  Popup(E_POPUP_STYLE03, NOTICE_SKIN, {.data = {message}}, {.options = E_OPT_CLICK_ANYWHERE_CLOSE});
}
