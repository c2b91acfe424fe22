/*
 * Runs a button whose children are four groups, of which one is drawn. Mouse and enable calls
 * choose the look in m_shown, and InRender draws the child in that place. The look numbers,
 * LOOK_NAMES, LOOK_STATES and the children share one order: index 2 is HIT, "hit", LS_HIT and the
 * third child. Documents fill the groups that the constructor made.
 */
#include "ui/controls/bitmap_button.h"

#include <algorithm>

#include "ui/animation/ui_sound_player.h"
#include "ui/core/control_factory.h"
#include "ui/core/property.h"
#include "ui/core/ui_helper.h"
#include "ui/documents/ui_record.h"
#include "ui/screens/state_monitor.h"

namespace {

using Code = kv_ReturnCodeType;

// In the order of the children.
constexpr std::string_view LOOK_NAMES[] = {"normal", "over", "hit", "disable"};
constexpr int LOOK_STATES[] = {kv_BitmapButton::LS_NORMAL, kv_BitmapButton::LS_OVER, kv_BitmapButton::LS_HIT,
                               kv_BitmapButton::LS_DISABLE};

std::size_t lookNamed(std::string_view name) {
  const auto found = std::ranges::find(LOOK_NAMES, name);
  return found == std::end(LOOK_NAMES) ? 0 : std::size_t(found - LOOK_NAMES);
}

}  // namespace

kv_BitmapButton::kv_BitmapButton() {
  static_assert(std::size(LOOK_NAMES) == LOOKS && std::size(LOOK_STATES) == LOOKS);
  // The groups must exist before a document is read, since describeLook fills them and creates
  // none.
  for (std::size_t look = 0; look < LOOKS; ++look) {
    const auto group = kv_ControlFactory::Create<kv_Group>();
    group->Initialize();
    AddChild(group);
  }
  SetFocusEnable(true);
}

kv_Group* kv_BitmapButton::group(std::size_t look) const {
  return look < Children().size() ? dynamic_cast<kv_Group*>(Children()[look].get()) : nullptr;
}

std::uint32_t kv_BitmapButton::label() {
  return qd_UIHelper::GetComponetPropertyValue(*this, "textTID").as<std::uint32_t>();
}

void kv_BitmapButton::setLabel(std::uint32_t textId) { qd_UIHelper::SetComponentPropertyAll(*this, "textTID", textId); }

void kv_BitmapButton::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  // The base's InRender is not called, so the other looks stay undrawn. The reference holds the
  // child while it renders.
  if (m_shown < Children().size()) kv_Ref(Children()[m_shown])->Render(renderer, args);
}

// --- Input ---

void kv_BitmapButton::SetEnable(bool bEnable) {
  kv_CoreControl::SetEnable(bEnable);
  m_locState = bEnable ? int(LS_NORMAL) : int(LS_DISABLE);
  m_shown = bEnable ? NORMAL : DISABLED;
}

int kv_BitmapButton::OnMouseDown(kv_Point point, kv_Mouse& mouse) {
  const int answer = kv_CoreControl::OnMouseDown(point, mouse);
  // A disabled button, or a press that failed in the base, keeps its look and makes no click.
  if (Code::FAILED(answer) || m_shown == DISABLED) return answer;
  m_shown = HIT;
  if (Code::BREAK(answer) && IsFocused()) playSound(kv_eUISoundTrigger::CLICK);
  return answer;
}

int kv_BitmapButton::OnMouseUp(kv_Point point, kv_Mouse& mouse) {
  const int answer = kv_CoreControl::OnMouseUp(point, mouse);
  // Comes before the monitor is told, so that the pressed look is already over when it is called.
  endHit();
  if (Code::BREAK(answer) && holdsPress()) kv_UIStateMonitor::buttonTouched(*this);
  return answer;
}

void kv_BitmapButton::OnMouseOverOut() {
  kv_CoreControl::OnMouseOverOut();
  endHit();
}

void kv_BitmapButton::endHit() {
  // Tests m_locState and not m_shown: a press changes only m_shown, so HIT goes back to NORMAL
  // here, while a disabled button stays as it is.
  if (m_locState != LS_DISABLE) m_shown = NORMAL;
}

// --- Documents ---

int kv_BitmapButton::StateToUint(std::string_view name) const { return LOOK_STATES[lookNamed(name)]; }

std::string_view kv_BitmapButton::StateToString(int state) const {
  // States other than the four looks are left to the base to name.
  const auto found = std::ranges::find(LOOK_STATES, state);
  return found == std::end(LOOK_STATES) ? kv_CoreControl::StateToString(state) : LOOK_NAMES[found - LOOK_STATES];
}

const kv_PropertyTable& kv_BitmapButton::properties() const {
  using B = kv_BitmapButton;
  // Built at the first call and then shared by all buttons; it adds to the base's table.
  static const kv_PropertyTable table(kv_CoreControl::properties(), {kv_Property::of<&B::label, &B::setLabel>("label"),
                                                                     kv_Property::of<&B::value>("value")});
  return table;
}

// The body and the four groups; in the bytes without a count.
void kv_BitmapButton::describe(kv_UIRecord& record) {
  if (!describeBodyAlone(record)) return;
  if (!record.isXml()) {
    // The bytes carry no look names: the groups come in child order, up to the first failure.
    for (std::size_t look = 0; look < LOOKS && record.ok(); ++look) describeLook(record, look);
    return;
  }
  // XML names each look, so when reading, the name and not the position picks the group: a first
  // State of type "hit" fills child 2.
  record.each("State", kv_UIRecord::INT16, LOOKS, [&](kv_UIRecord& entry, std::size_t index) {
    std::string name(entry.reads() ? "" : LOOK_NAMES[index]);
    entry.field("type", name);
    describeLook(entry, lookNamed(name));
  });
}

void kv_BitmapButton::describeLook(kv_UIRecord& record, std::size_t look) {
  kv_Group* part = group(look);
  part ? part->describe(record) : record.fail();
}
