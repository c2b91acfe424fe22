/*
 * Builds a message box out of plain display objects in stages. The constructor lays out the cover
 * and the text at once and requests the pictures for background and buttons. Buttons and labels
 * come into being only when the button picture, or its plain substitute, has arrived; the pressed
 * look is requested after that. Positions are taken from the screen centre fixed at construction.
 * A click is turned into an action through the button's index, so labels, buttons and actions must
 * keep the same order.
 */
#include "game/scenes/startup/launcher_popup.h"

#include <algorithm>

#include "base/stage_helper.h"
#include "data/constants/const_vars.h"
#include "files/file_helper.h"
#include "platform/display/button.h"
#include "platform/display/text_field.h"
#include "ui/text/font_mgr.h"

using platform::Bitmap;

namespace {

constexpr std::uint32_t COVER = 0xCC000000;
constexpr double BODY_WIDTH = 540, BODY_HEIGHT = 75, BODY_RAISE = 35;
constexpr double BUTTON_GAP = 20, BUTTON_DROP = 55, LABEL_MARGIN = 10;

// A picture, and the plain shape that stands for it when it cannot be loaded.
struct Picture {
  const char* file;
  int width, height;
  std::uint32_t argb;
};
constexpr Picture BACKGROUND{"ver_check_popup.png", 620, 280, 0xFFF6EAD0};
constexpr Picture BUTTON{"common_btn_01.png", 200, 64, 0xFF2A8C84};
constexpr Picture PRESSED_BUTTON{"common_btn_02.png", 200, 64, 0xFF1C625C};

void load(const Picture& picture, const qd_FileHelper::PictureCall& arrived) {
  // The lambda holds copies of the picture and the call, not references, so it may run after this
  // function has returned.
  qd_FileHelper::Load_Image_Native(std::string("app:/install/images/") + picture.file, [=](kv_Ref<Bitmap> loaded) {
    arrived(loaded ? loaded : kv_Make<Bitmap>(picture.width, picture.height, true, picture.argb));
  });
}

kv_Ref<platform::TextField> centredText(const std::string& text, double size, std::uint32_t color, kv_Point box) {
  const auto field = kv_Make<platform::TextField>();
  field->setFormat({.font = kv_FontMgr::INST().GetFont("subfont01")->familyName(),
                    .size = size,
                    .color = color,
                    .align = platform::TextFormat::Align::Center,
                    .leading = 10});
  field->setMultiline(true);
  field->setWordWrap(true);
  field->setSize(box.x, box.y);
  field->setAutoSize(platform::TextField::AutoSize::Center);
  // Labels lie above their buttons and would otherwise take the clicks meant for them.
  field->mouseEnabled = false;
  field->setText(text);
  return field;
}

}  // namespace

kv_LauncherPopup::kv_LauncherPopup(const kv_Rectangle& screen, const std::string& body, std::vector<std::string> labels,
                                   std::vector<kv_Call<>> actions, bool showCover)
    : m_centre{screen.width / 2, screen.height / 2},
      m_labels(std::move(labels)),
      m_actions(std::move(actions)),
      m_background(kv_Make<platform::BitmapView>()) {
  if (showCover) fillRect(screen.width, screen.height, COVER);
  // Added while still empty, so that it stays beneath the text however late its picture arrives.
  addChild(m_background);
  addBody(body);
  load(BACKGROUND, {this, [this](const kv_Ref<Bitmap>& picture) { showBackground(picture); }});
  load(BUTTON, {this, [this](const kv_Ref<Bitmap>& picture) { showButtons(picture); }});
}

kv_LauncherPopup::~kv_LauncherPopup() = default;

const std::string& kv_LauncherPopup::bodyText() const { return m_body->text(); }
void kv_LauncherPopup::setBodyText(const std::string& text) { m_body->setText(text); }

void kv_LauncherPopup::addBody(const std::string& text) {
  m_body = centredText(text, 25, 0x402311, {BODY_WIDTH, BODY_HEIGHT});
  m_body->x = m_centre.x - BODY_WIDTH / 2;
  m_body->y = m_centre.y - m_body->height() / 2 - BODY_RAISE;
  addChild(m_body);
}

void kv_LauncherPopup::showBackground(const kv_Ref<Bitmap>& picture) {
  m_background->bitmap = picture;
  m_background->x = m_centre.x - m_background->width() / 2;
  m_background->y = m_centre.y - m_background->height() / 2;
}

void kv_LauncherPopup::showButtons(const kv_Ref<Bitmap>& picture) {
  const double pitch = picture->width() + BUTTON_GAP;
  // The last button has no gap after it. Two buttons 200 wide have a pitch of 220 and a row of
  // 420, so they start at 210 left and 10 right of the centre.
  double left = m_centre.x - (double(m_labels.size()) * pitch - BUTTON_GAP) / 2;
  for (const std::string& label : m_labels) {
    const auto button = m_buttons.emplace_back(kv_Make<platform::Button>());
    button->upState = button->overState = picture;
    button->x = std::exchange(left, left + pitch);
    button->y = m_centre.y - picture->height() / 2.0 + BUTTON_DROP;
    button->add<&kv_LauncherPopup::onClick>(CLICK, this);
    addChild(button);
    addLabel(label, *button);
  }
  // Requested only now because armButtons() walks m_buttons; an earlier arrival would find none to
  // change.
  load(PRESSED_BUTTON, {this, [this](const kv_Ref<Bitmap>& pressed) { armButtons(pressed); }});
}

void kv_LauncherPopup::addLabel(const std::string& text, const platform::Button& button) {
  const double width = button.upState->width(), height = button.upState->height();
  const auto label = centredText(text, 23, 0xFEFFFF, {width - 2 * LABEL_MARGIN, height});
  label->setGlow(platform::Glow{.color = 0x3D2B21});
  label->x = button.x + LABEL_MARGIN;
  // Centred by the laid-out height of the text: 30 in a button of 64 leaves 17 above it.
  label->y = button.y + (height - label->height()) / 2;
  addChild(label);
}

void kv_LauncherPopup::armButtons(const kv_Ref<Bitmap>& pressed) {
  for (const auto& button : m_buttons) button->downState = button->hitTestState = pressed;
}

void kv_LauncherPopup::onClick(DisplayObject* target) {
  // Leaving the parent may drop the last other reference, and the buttons and actions are still
  // read after that.
  const kv_Ref self(this);
  // Comes before the action, so an action that adds the box again is not undone.
  removeFromParent();
  const auto index =
      std::size_t(std::ranges::find(m_buttons, target, &kv_Ref<platform::Button>::get) - m_buttons.begin());
  if (index < m_actions.size()) m_actions[index]();
}

kv_Ref<kv_LauncherPopup> kv_MakeNetworkPopup(const kv_Rectangle& screen, kv_Call<> tryAgain) {
  // Text and call are paired by position: the first label belongs to the exit, the second to
  // tryAgain.
  return kv_Make<kv_LauncherPopup>(screen, kv_ConstVars::LOGINHELPER_DISCONNECTED_POPUP_TEXT,
                                   std::vector{kv_ConstVars::LOGINHELPER_DISCONNECTED_CANCEL_BUTTON_TEXT,
                                               kv_ConstVars::LOGINHELPER_DISCONNECTED_CONFIRM_BUTTON_TEXT},
                                   std::vector<kv_Call<>>{[] { qd_Helper::exit(); }, std::move(tryAgain)});
}
