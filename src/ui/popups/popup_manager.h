#pragma once

#include <optional>
#include <string>
#include <vector>

#include "data/enums/screen_types.h"
#include "ui/core/ui_value.h"
#include "ui/popups/popup_window.h"

// Data and handlers go to the forms of the content's skin. Buttons stand from left to right.
struct kv_PopupContent {
  std::string title;  // which shows with E_OPT_SHOW_TITLE
  std::vector<kv_UIValue> data;
  std::vector<kv_UIHandler> handlers;
  std::vector<std::string> buttonNames;
  std::vector<kv_UIHandler> buttonHandlers;
  // What the back key answers, and whatever else closes the dialog unanswered. By default the first of its buttons.
  kv_UIHandler refusal;
};

struct kv_PopupLook {
  int options = 0;  // bits, kv_PopupManager::E_OPT_SHOW_TITLE and so on
  bool modal = true;
  bool buttonType = true;    // a lone button has the positive look; else the negative one, as the first of several
  bool dontDestroy = false;  // it outlives a change of place
  int buttonSize = 0;        // kv_PopupManager::POPUP_BUTTONGROUP_SIZE_NORMAL
};

// Opens the common dialogs, always above all screens. It keeps none of them: each is null when its layout is missing,
// and may be gone at any time, so hold it by a kv_Weak. A button's handler closes the dialog, if it should.
//   m_question = kv_PopupManager::INST->PopupCommonDialog_Style_1(title, text, yes, {this, [this] { sell(); }},
//                                                                 no, {this, [this] { closeQuestion(); }}).get();
class kv_PopupManager final : public kv_IBase {
 public:
  static inline kv_PopupManager* INST = nullptr;

  enum : int { E_POPUP_STYLE01, E_POPUP_STYLE02, E_POPUP_STYLE03 };
  enum : int {
    E_OPT_SHOW_TITLE = 1,
    E_OPT_SHOW_CLOSE = 2,  // and the title
    E_OPT_CLICKOUT_CLOSE = 4,
    E_OPT_CLICK_ANYWHERE_CLOSE = 8,
  };
  enum : int { POPUP_BUTTONGROUP_SIZE_NORMAL, POPUP_BUTTONGROUP_SIZE_GRANDE };  // at most 150 and 190 wide
  static constexpr int PADDING = 5;                                             // between buttons
  static constexpr std::string_view E_CONTENT_SKIN_COMMON_1 = "media/ui/bin/popup/common_pop.ui.xml",
                                    E_CONTENT_SKIN_COMMON_2 = "media/ui/bin/popup/common_pop2.ui.xml",
                                    E_CONTENT_SKIN_COMMON_3 = "media/ui/bin/popup/common_pop3.ui.xml",
                                    E_CONTENT_SKIN_COMMON_4 = "media/ui/bin/popup/common_pop4.ui.xml";

  using Window = kv_Ref<kv_PopupWindow>;
  using Name = std::optional<std::string>;  // of a button; none: there is no such button

  kv_PopupManager() { INST = this; }
  void dispose() override;

  Window Popup(int style, std::string_view contentSkin, kv_PopupContent content = {}, const kv_PopupLook& look = {});
  // A text. A negative button by itself shows only if the look's buttonType is false.
  Window PopupCommonDialog_Style_1(std::string_view title, std::string_view description, const Name& positiveName,
                                   const kv_UIHandler& positiveHandler, const Name& negativeName = {},
                                   const kv_UIHandler& negativeHandler = nullptr, const kv_PopupLook& look = {});
  // A text and an item.
  Window PopupCommonDialog_Style_2(std::string_view title, std::string_view description, std::string_view iconCategory,
                                   int iconIndex, const kv_UIValue& itemCount, const Name& positiveName,
                                   const kv_UIHandler& positiveHandler, const Name& negativeName = {},
                                   const kv_UIHandler& negativeHandler = nullptr, const kv_PopupLook& look = {});
  void PopupNoti(std::string_view message);  // any click closes it

  // Plays "CLOSE", then closes and destroys it. Nothing for none, or one that is closed or gone.
  void Close(kv_PopupWindow* window);
  void Close(const kv_Weak<kv_PopupWindow>& window) { Close(window.lock().get()); }

 private:
  static int GetBtnWidth(int count, int windowWidth, int buttonSize);
  void placeButtons(kv_PopupWindow& window, const std::vector<std::string>& names, const kv_PopupLook& look);
  void SetButtonProperty(kv_PopupWindow& window, const std::vector<std::string>& names, int width,
                         const kv_PopupLook& look);

  // As the first window with buttons had them; 0 until then.
  int m_NegativeBtnSliceTemplateIndex = 0, m_PositiveBtnSliceTemplateIndex = 0;
};
