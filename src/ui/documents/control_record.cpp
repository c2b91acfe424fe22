// A control's record in a document: the common body, its class's fields, its children, its tweeners.

#include <algorithm>

#include "base/bytes.h"
#include "base/maths/numbers.h"
#include "ui/animation/tweener.h"
#include "ui/animation/ui_sound_player.h"
#include "ui/documents/ui_record.h"
#include "ui/screens/custom_id_provider.h"

namespace {

// Counts the records that are open inside each other, and all that were read since the outermost, also across documents
// that host documents: some that each host the next one ten times would soon fill the memory.
class Nesting {
 public:
  Nesting() { s_records = s_depth++ == 0 ? 1 : s_records + 1; }
  ~Nesting() { --s_depth; }
  bool isTooLarge() const { return s_depth > 64 || s_records > 20'000; }

 private:
  static inline int s_depth = 0, s_records = 0;
};

void describeSize(kv_UIRecord& record, const char* name, int& size) {
  if (auto stored = std::uint32_t(size); record.field(name, stored))
    size = int(std::min<std::uint32_t>(stored, kv_CoreControl::MAX_SIZE));
}

// A number that XML holds by its name.
template <class Words>
void describeWord(kv_UIRecord& record, const char* name, int& value) {
  if (std::string word(Words::toString(value)); record.field(name, word)) value = Words::toUint(word);
}

// The reader floors, so a fraction that rounding has made a little too large would lose a pixel at each save.
template <class Real>
double storedFraction(double fraction, int size) {
  const double offset = std::round(-size * fraction);
  auto stored = Real(fraction);
  if (std::floor(-size * double(stored)) < offset) stored = std::nextafter(stored, -Real(INFINITY));
  return stored;
}

void describePivot(kv_UIRecord& record, kv_CoreControl& control) {
  const auto stored = record.isXml() ? storedFraction<double> : storedFraction<float>;
  if (double x = stored(control.pivot_x(), control.width()); record.field("pivot_x", x)) control.setPivot_x(x);
  if (double y = stored(control.pivot_y(), control.height()); record.field("pivot_y", y)) control.setPivot_y(y);
}

void describeClip(kv_UIRecord& record, std::optional<kv_Rectangle>& clip) {
  constexpr const char* NAMES[] = {"clip_left", "clip_top", "clip_right", "clip_bottom"};
  bool isClipped = clip.has_value();
  if (!record.isXml()) record.field("", isClipped);
  else if (record.reads()) isClipped = std::ranges::all_of(NAMES, [&](const char* name) { return record.has(name); });
  if (!isClipped) return;

  const kv_Rectangle area = clip.value_or(kv_Rectangle());
  double edges[] = {area.left(), area.top(), area.right(), area.bottom()};
  for (std::size_t i = 0; i < 4; ++i)
    if (record.field(NAMES[i], edges[i]) && record.isXml()) edges[i] = kv_ToInt(edges[i]);
  if (record.reads()) clip = {edges[0], edges[1], edges[2] - edges[0], edges[3] - edges[1]};
}

int describeType(kv_UIRecord& record, int type) {
  if (record.isXml()) describeWord<kv_EControlType>(record, "type", type);
  else record.field16("", type);
  return type;
}

}  // namespace

void kv_CoreControl::describe(kv_UIRecord& record) {
  const Nesting nesting;
  if (record.reads()) {
    if (IsGone() || nesting.isTooLarge()) return record.fail();
    m_documentVer = record.version;
    if (record.isAbsent()) return;
  }
  describeBody(record);
  if (!m_bLeaf) describeChildren(record);
  describeTweeners(record);
}

bool kv_CoreControl::describeBodyAlone(kv_UIRecord& record) {
  if (record.reads() && IsGone()) record.fail();
  else if (record.reads() && record.isXml()) kv_CoreControl::describe(record);
  else describeBody(record);
  return record.ok();
}

// --- The common body. The two forms have it in orders of their own. ---

void kv_CoreControl::describeBody(kv_UIRecord& record) {
  if (record.reads()) m_documentVer = record.version;
  record.isXml() ? describeXmlBody(record) : describeBinaryBody(record);
}

void kv_CoreControl::describeXmlBody(kv_UIRecord& record) {
  if (record.field("customid", m_customID)) kv_ControlFactory::RegisterCustomID(this);
  describeSize(record, "width", m_nWidth);
  describeSize(record, "height", m_nHeight);

  std::string color = record.reads() ? "" : m_localColor.toString();
  static const std::string plain = kv_ColorMatrix::IDENTITY.toString();  // nearly all have it
  if (record.field("color", color) && color != plain) m_localColor.copyFromString(color);
  else if (record.reads()) m_localColor.Identity();

  record.field("visible", m_bVisible);
  record.field("inputenable", inputenable);
  if (std::string word = inputchildren ? "true" : "false"; record.field("inputchildren", word))
    inputchildren = word != "false";

  double x = m_localPos.x, y = m_localPos.y, scaleX = scale_x(), scaleY = scale_y();
  record.fieldOr("tx", x, 0), record.fieldOr("ty", y, 0);
  record.fieldOr("sx", scaleX, 1), record.fieldOr("sy", scaleY, 1);
  if (record.reads()) place(x, y, scaleX, scaleY);
  record.fieldOr("flip_h", flip_h, false), record.fieldOr("flip_v", flip_v, false);

  describePivot(record, *this);
  describeAlignment(record);
  describeSounds(record);
  describeClip(record, scissorClipping);
}

void kv_CoreControl::describeBinaryBody(kv_UIRecord& record) {
  const bool isKnown = !record.reads() && record.layer && record.layer->FindCustomId(m_customID) == this;
  if (std::string customId = isKnown ? m_customID : ""; record.field("customid", customId) && !customId.empty()) {
    m_customID = std::move(customId);
    kv_ControlFactory::RegisterCustomID(this);
  }

  double x = m_localPos.x, y = m_localPos.y, scaleX = scale_x(), scaleY = scale_y();
  record.field("tx", x), record.field("ty", y);
  describeSize(record, "width", m_nWidth);
  describeSize(record, "height", m_nHeight);
  record.field("sx", scaleX), record.field("sy", scaleY);
  if (record.reads()) place(x, y, scaleX, scaleY);

  if (record.reads()) m_localColor.DeserializeBinarys(record.in());
  else m_localColor.SerializeBinarys(record.out());
  for (bool* flag : {&m_bVisible, &inputenable, &inputchildren, &flip_h, &flip_v}) record.field("", *flag);

  describeAlignment(record);
  describeSounds(record);
  describeClip(record, scissorClipping);
  describePivot(record, *this);
}

void kv_CoreControl::describeAlignment(kv_UIRecord& record) {
  for (const auto& [name, align] : {std::pair("align_h", &m_align_h), std::pair("align_v", &m_align_v)}) {
    if (record.isXml()) describeWord<kv_EAlignType>(record, name, *align);
    else record.field(name, *align);
  }
  record.fieldOr("padding_left", m_padding_left, 0);
  record.fieldOr("padding_top", m_padding_top, 0);
  record.fieldOr("padding_right", m_padding_right, 0);
  record.fieldOr("padding_bottom", m_padding_bottom, 0);
  record.fieldOr("padding_center", m_padding_center, 0);
  record.fieldOr("padding_middle", m_padding_middle, 0);
}

void kv_CoreControl::describeSounds(kv_UIRecord& record) {
  bool hasSounds = record.reads() ? record.has("sound") : bool(m_SoundPlayer);
  if (!record.isXml()) record.field("", hasSounds);
  if (!hasSounds) return;
  if (record.reads()) setSoundContainer(kv_Make<kv_UISoundPlayer>(this));
  m_SoundPlayer->describe(record);
}

// --- The lists ---

void kv_CoreControl::describeChildren(kv_UIRecord& record) {
  record.each("Component", kv_UIRecord::INT16, m_children.size(), [&](kv_UIRecord& entry, std::size_t index) {
    if (!entry.reads()) {
      describeType(entry, m_children[index]->GetType());
      return m_children[index]->describe(entry);
    }
    const auto child = kv_ControlFactory::CreateEmpty(describeType(entry, kv_EControlType::NONE));
    if (!child) return entry.fail();
    child->SetupDocumentVerForEmpty(entry.version);
    child->describe(entry);
    if (!entry.ok()) return child->dispose();
    child->Initialize();
    AddChild(child);
  });
}

void kv_CoreControl::describeTweeners(kv_UIRecord& record) {
  record.each("State", kv_UIRecord::INT16, m_TweenerMap.size(), [&](kv_UIRecord& entry, std::size_t index) {
    int state = entry.reads() ? -1 : std::next(m_TweenerMap.begin(), std::ptrdiff_t(index))->first;
    if (!entry.isXml()) entry.field16("", state);
    else if (std::string name(StateToString(state)); entry.field("type", name)) state = StateToUint(name);
    // Other elements of this name are the class's own.
    if (entry.reads() && entry.isXml() && state != LS_ON_ACTIVE && state != LS_ON_DEACTIVE) return;

    auto& tweeners = m_TweenerMap[state];
    if (entry.reads()) tweeners.clear();
    entry.list("Tweener", kv_UIRecord::INT16, tweeners, [](kv_UIRecord& part, kv_Ref<kv_UITweener>& tweener) {
      if (!tweener) tweener = kv_Make<kv_UITweener>();
      tweener->describe(part);
    });
  });
}
