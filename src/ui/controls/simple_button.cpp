/*
 * Runs a push button of up to three parts, drawn in the order panel, image, label. Documents and
 * setters fill in numbers, InitializedCall builds the parts from them, and later setter calls also
 * reach the parts that exist. Mouse calls go to the base control first and then move the button
 * between its states, which applyLook turns into scale and colour at each drawing.
 */
#include "ui/controls/simple_button.h"

#include <algorithm>
#include <pugixml.hpp>

#include "data/constants/const_vars.h"
#include "objects/client_state.h"
#include "render/render_stacks.h"
#include "sound/effect_players.h"
#include "ui/animation/ui_sound_player.h"
#include "ui/controls/image_material.h"
#include "ui/controls/slice_panel.h"
#include "ui/core/control_factory.h"
#include "ui/core/property.h"
#include "ui/documents/ui_record.h"
#include "ui/screens/state_monitor.h"
#include "ui/text/text_label.h"

namespace {

using Code = kv_ReturnCodeType;

// Gives the glow filter from the constants in a wanted colour. At most 11 different colours are
// served: a twelfth gets none, while the first 11 go on working. The buttons share one instance,
// so they use up this number together.
class Glows {
 public:
  std::optional<kv_GlowFilter> of(std::uint32_t color) {
    // Marked as read even when that fails, so a constant that yields no filter is not parsed
    // again.
    if (!std::exchange(m_isRead, true)) m_base = readBase();
    if (!m_base) return std::nullopt;
    if (std::ranges::count(m_colors, color) == 0) {
      if (m_colors.size() == MAX_COLORS) return std::nullopt;
      m_colors.push_back(color);
    }
    m_base->color = color;
    return m_base;
  }

 private:
  static constexpr std::size_t MAX_COLORS = 11;

  static std::optional<kv_GlowFilter> readBase() {
    pugi::xml_document xml;
    // The wrapper gives the text a single root, whose children are the filters; of these only the
    // first is used.
    xml.load_string(("<filters>" + kv_ConstVars::S_BTN_GlowFilter + "</filters>").c_str());
    std::vector<kv_GlowFilter> filters;
    if (!qd_UIFilterFactory::DeserializeXML(xml.first_child(), filters) || filters.empty()) return std::nullopt;
    return filters.front();
  }

  bool m_isRead = false;
  std::optional<kv_GlowFilter> m_base;
  std::vector<std::uint32_t> m_colors;
};
Glows& glows = kv_ClientState<Glows>();

// Onto the current matrix and colour.
void applyLook(int state) {
  using Vars = kv_ConstVars;
  kv_ColorMatrix color;
  // NORMAL matches no case and leaves both stacks as they are.
  switch (state) {
    case kv_SimpleButton::OVER:
      return kv_MatrixStack::Current().prependScale(Vars::S_BTN_OVER_ScaleX, Vars::S_BTN_OVER_ScaleY);
    case kv_SimpleButton::HIT:
      kv_MatrixStack::Current().prependScale(Vars::S_BTN_HIT_ScaleX, Vars::S_BTN_HIT_ScaleY);
      color.setBrightness(Vars::S_BTN_HIT_Brightness);
      return kv_ColorStack::Current().concat(color);
    case kv_SimpleButton::DISABLED:  // constant files have these two under the other state's name
      color.setGrayScale(Vars::S_BTN_OVER_GrayScale);
      color.concatAlpha(Vars::S_BTN_OVER_Alpha);
      return kv_ColorStack::Current().concat(color);
  }
}

}  // namespace

// With the pivot in the middle, the hover and press scales work evenly on all sides.
kv_SimpleButton::kv_SimpleButton() {
  setPivot_x(0.5);
  setPivot_y(0.5);
  SetFocusEnable(true);
}

void kv_SimpleButton::dispose() {
  disposeParts();
  kv_CoreControl::dispose();
}

// --- The parts ---

template <class T>
kv_Ref<T> kv_SimpleButton::makePart() const {
  // Takes the size the button has now; nothing here passes a later one on to the part.
  kv_Ref<T> part = kv_ControlFactory::Create<T>();
  part->setWidth(width());
  part->setHeight(height());
  return part;
}

void kv_SimpleButton::InitializedCall() {
  // A repeated initialization replaces the parts. Below, a number of 0 or less means that there is
  // no such part.
  disposeParts();
  if (m_template > 0) {
    m_panel = makePart<kv_Slice9Panel>();
    m_panel->templateIndex = m_template;
  }
  if (m_cell > 0) {
    m_image = makePart<kv_ImageMaterial>();
    m_image->setMaterial(m_cell);
    m_image->setBoundfit(true);
  }
  if (m_textId > 0) buildLabel();
  setSoundContainer(nullptr);
  // A document without a sound leaves 0, which the default replaces here.
  if (m_hitSound == 0) m_hitSound = DEFAULT_HIT_SOUND;
}

void kv_SimpleButton::buildLabel() {
  m_label = makePart<kv_TextLabel>();
  m_label->setTextVAlign(kv_TextAlignType::MIDDLE);
  m_label->setPadding_center(textPaddingCenter);
  m_label->setPadding_middle(textPaddingMiddle);

  // Letter spacing and glow colour have no setter that passes a later change on to the label; the
  // next InitializedCall takes it up.
  kv_TextFormat format;
  format.size = m_fontSize;
  format.color = m_fontColor;
  format.align = kv_TextAlignType::CENTER;
  format.letterSpacing = fontLetterspacing;
  m_label->textGraphic().AddFormat(std::move(format));
  if (const auto glow = glows.of(textFilterColor)) m_label->AddFilter(*glow);
  m_label->setTextTID(m_textId);
}

void kv_SimpleButton::disposeParts() {
  // Each field is emptied before its part is disposed of, and the temporary holds the part until
  // that is done.
  kv_SafeDispose(std::exchange(m_panel, nullptr).get());
  kv_SafeDispose(std::exchange(m_image, nullptr).get());
  kv_SafeDispose(std::exchange(m_label, nullptr).get());
}

// Without a panel only the number is kept, and the next InitializedCall builds from it. The
// setters for image, text id, font size and font colour work alike.
void kv_SimpleButton::setPanel(int templateIndex) {
  m_template = templateIndex;
  if (m_panel) m_panel->templateIndex = templateIndex;
}

void kv_SimpleButton::setMaterial(int cell) {
  m_cell = cell;
  if (m_image) m_image->setMaterial(cell);
}

void kv_SimpleButton::setLabelTID(int textId) {
  m_textId = textId;
  if (m_label) m_label->setTextTID(textId);
}

void kv_SimpleButton::setFontSize(int size) {
  m_fontSize = size;
  if (m_label) m_label->DefaultFormat().size = size;
}

void kv_SimpleButton::setFontColor(std::uint32_t color) {
  m_fontColor = color;
  if (m_label) m_label->DefaultFormat().color = color;
}

void kv_SimpleButton::setSampleText(std::string_view text) {
  m_sampleText = text;
  setLabelText(m_sampleText);
}

std::string_view kv_SimpleButton::labelText() const { return m_label ? m_label->text() : std::string_view(); }

// With no label the text is dropped, not kept for a later one.
void kv_SimpleButton::setLabelText(std::string_view text) {
  if (m_label) m_label->setText(text);
}

void kv_SimpleButton::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  // Scaling comes before the move by the pivot, so it works about the pivot and not about the
  // corner.
  applyLook(m_locState);
  kv_MatrixStack::Current().prependTranslation(localPivot().x, localPivot().y);
  if (m_panel) m_panel->Render(renderer, args);
  if (m_image) m_image->Render(renderer, args);
  if (!m_label) return;
  // Moves the label alone, as the other two are drawn by now.
  kv_MatrixStack::Current().prependTranslation(textPaddingCenter, textPaddingMiddle);
  m_label->Render(renderer, args);
}

// --- Input ---

void kv_SimpleButton::SetEnable(bool bEnable) {
  kv_CoreControl::SetEnable(bEnable);
  // Enabling also ends a hover or press that was showing.
  m_locState = bEnable ? NORMAL : DISABLED;
}

void kv_SimpleButton::enter(State state) {
  // DISABLED is left only through SetEnable, so mouse calls that still arrive cannot change the
  // look.
  if (m_locState != DISABLED) m_locState = state;
}

int kv_SimpleButton::OnMouseDown(kv_Point point, kv_Mouse& mouse) {
  const int answer = kv_CoreControl::OnMouseDown(point, mouse);
  if (Code::FAILED(answer) || m_locState == DISABLED) return answer;
  enter(HIT);
  // Focus is tested after the base has handled the press; a button without it stays silent.
  if (m_hitSound != 0 && IsFocused()) kv_PlayerSe::Play(m_hitSound);
  return answer;
}

int kv_SimpleButton::OnMouseUp(kv_Point point, kv_Mouse& mouse) {
  const int answer = kv_CoreControl::OnMouseUp(point, mouse);
  // Done whatever the answer, so a failed release cannot leave the button looking pressed. OVER
  // comes back with the next OnMouseOver.
  enter(NORMAL);
  // Reported only when the base answered BREAK and the button holds the press, and after its own
  // state is settled.
  if (Code::BREAK(answer) && holdsPress()) kv_UIStateMonitor::buttonTouched(*this);
  return answer;
}

int kv_SimpleButton::OnMouseOver(kv_Point point, kv_Mouse& mouse) {
  const int answer = kv_CoreControl::OnMouseOver(point, mouse);
  // This replaces HIT too: a pressed button shows OVER once the mouse moves on it.
  enter(Code::BREAK(answer) ? OVER : NORMAL);
  return answer;
}

void kv_SimpleButton::OnMouseOverOut() {
  kv_CoreControl::OnMouseOverOut();
  enter(NORMAL);
}

// --- Documents ---

const kv_PropertyTable& kv_SimpleButton::properties() const {
  using B = kv_SimpleButton;
  using P = kv_Property;
  static const kv_PropertyTable table(kv_CoreControl::properties(),
                                      {
                                          P::of<&B::panel, &B::setPanel>("panel"),
                                          P::of<&B::material, &B::setMaterial>("material"),
                                          P::of<&B::labelTID, &B::setLabelTID>("labelTID"),
                                          P::of<&B::fontSize, &B::setFontSize>("fontSize"),
                                          P::of<&B::fontColor, &B::setFontColor>("fontColor"),
                                          P::of<&B::sampleText, &B::setSampleText>("sampleText"),
                                          P::of<&B::labelText, &B::setLabelText>("labelText"),
                                          P::of<&B::textPaddingCenter>("textPaddingCenter"),
                                          P::of<&B::textPaddingMiddle>("textPaddingMiddle"),
                                          P::of<&B::textFilterColor>("textFilterColor"),
                                          P::of<&B::fontLetterspacing>("fontLetterspacing"),
                                      });
  return table;
}

void kv_SimpleButton::describe(kv_UIRecord& record) { describeBodyAlone(record); }

void kv_SimpleButton::describeBody(kv_UIRecord& record) {
  kv_CoreControl::describeBody(record);
  // These go straight to the fields, past the setters, so parts already built do not follow until
  // the next InitializedCall.
  record.fieldOr("btn_panel", m_template, 0);
  record.fieldOr("btn_image", m_cell, 0);
  record.fieldOr("text_id", m_textId, 0);
  record.field16Or("font_size", m_fontSize, 0);
  record.fieldOr("font_color", m_fontColor, 0);
  record.field16Or("font_letterspacing", fontLetterspacing, 0);
  record.field16Or("text_padding_center", textPaddingCenter, 0);
  record.field16Or("text_padding_middle", textPaddingMiddle, 0);
  record.fieldOr("hit_sound_id", m_hitSound, 0);
  record.fieldOr("filter_color", textFilterColor, 0);
}
