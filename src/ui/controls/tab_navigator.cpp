/*
 * Builds a tab control from its record and switches between the tabs. describe() handles the body
 * fields first; when reading, it then makes the panels, a content and a header per tab, and the
 * cover header, and selects the first tab. m_headers and m_contents run in parallel, so one index
 * serves both. Selecting a tab swaps its content in as a child and puts the cover in place of its
 * header. Writing stores the contents alone, since headers can be rebuilt from them.
 */
#include "ui/controls/tab_navigator.h"

#include <algorithm>

#include "ui/controls/simple_button.h"
#include "ui/controls/slice_panel.h"
#include "ui/core/control_factory.h"
#include "ui/core/property.h"
#include "ui/documents/ui_record.h"

const kv_PropertyTable& kv_TabContent::properties() const {
  static const kv_PropertyTable table(kv_Group::properties(), {kv_Property::of<&kv_TabContent::tabTID>("tabTID"),
                                                               kv_Property::of<&kv_TabContent::tabSize>("tabSize")});
  return table;
}

void kv_TabContent::describeBody(kv_UIRecord& record) {
  kv_Group::describeBody(record);
  // These record names are lower case, unlike those in the property table; changing one set does
  // not change the other.
  record.fieldOr("tabtid", tabTID, 0);
  record.fieldOr("tabsize", tabSize, 0);
}

// --- Life and selection ---

void kv_TabNavigator::dispose() {
  // Contents that are not shown, and both panels, are not in the child list, so they are disposed
  // of here by hand.
  disposeParts();
  kv_CoreControl::dispose();
}

void kv_TabNavigator::disposeParts() {
  // All members are emptied and the index reset before the first part is disposed of, so that code
  // run by a dispose() finds no half-destroyed tabs.
  List parts{std::exchange(m_panel_bg, nullptr), std::exchange(m_panel_tab, nullptr),
             std::exchange(m_selectedHeader, nullptr)};
  for (const auto& header : std::exchange(m_headers, {})) parts.push_back(header);
  for (const auto& content : std::exchange(m_contents, {})) parts.push_back(content);
  m_iseleted = -1;
  for (const auto& part : parts)
    if (part && !part->IsGone()) part->dispose();
}

kv_TabContent* kv_TabNavigator::seletected() const {
  // m_iseleted is either -1 or a valid place in m_contents; whatever changes the list must keep it
  // so.
  return m_iseleted < 0 ? nullptr : m_contents[std::size_t(m_iseleted)].get();
}

void kv_TabNavigator::setSeletectedIndex(int index) {
  // Until the cover header exists there is no selecting, which also holds for a record that failed
  // while being read.
  if (index < 0 || index == m_iseleted || m_contents.empty() || !m_selectedHeader) return;
  // Code run by the child changes may drop the last other reference to this control.
  const kv_Ref held(this);
  const kv_Ref before = seletected();
  const auto headerBefore = before ? m_headers[std::size_t(m_iseleted)] : nullptr;
  // With three tabs, index 7 becomes 2. If 2 is shown already, the steps below take it out and put
  // it back. The index is set before the children change, so code run by them sees the new
  // selection.
  m_iseleted = std::min(index, int(m_contents.size()) - 1);
  const kv_Ref content = seletected();
  const auto header = m_headers[std::size_t(m_iseleted)];

  AddChild(headerBefore);
  RemoveChild(before.get());
  AddChild(content);
  if (IsGone()) return;  // activating the content has run other code
  coverHeader(*header);
  ValidateNow();
}

void kv_TabNavigator::coverHeader(kv_SimpleButton& header) {
  kv_SimpleButton& cover = *m_selectedHeader;
  cover.setWidth(header.width());
  cover.setHeight(header.height());
  cover.MoveTo(header.local_x(), header.local_y());
  cover.setSampleText(header.sampleText());
  cover.setLabelTID(header.labelTID());
  // The button builds its parts for the size that it has when initialised, so this must follow the
  // new size. Panel and font stay those of the cover.
  cover.Initialize(true);
  RemoveChild(&header);
  AddChild(&cover);
}

void kv_TabNavigator::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  // The panels are not children and must be drawn here, ahead of the headers and the content that
  // lie on them.
  if (m_panel_bg) m_panel_bg->Render(renderer, args);
  if (m_panel_tab) m_panel_tab->Render(renderer, args);
  kv_CoreControl::InRender(renderer, args);
}

// --- Building ---

void kv_TabNavigator::readTabs(kv_UIRecord& record) {
  disposeParts();
  // Panels and tabs are sized from width, height and paddings, so the body fields must have been
  // read by now.
  buildPanels();
  record.each("content", kv_UIRecord::INT16, 0, [&](kv_UIRecord& entry, std::size_t) {
    const auto content = kv_ControlFactory::Create<kv_TabContent>();
    content->describe(entry);
    // A content that could not be read has no owner yet and is disposed of at once; the tabs
    // before it stay.
    entry.ok() ? addTab(content) : content->dispose();
  });
  if (!record.ok()) return;
  m_selectedHeader = makeHeader(m_ipanel_sel_tab);
  // The cover lies where the selected header was; a click on it has nothing to select.
  m_selectedHeader->SetInputEnable(false);
  setSeletectedIndex(0);
}

void kv_TabNavigator::buildPanels() {
  if (m_ipanel_bg > 0) {
    m_panel_bg = kv_ControlFactory::Create<kv_Slice9Panel>();
    m_panel_bg->templateIndex = m_ipanel_bg;
    m_panel_bg->setWidth(width());
    m_panel_bg->setHeight(height());
  }
  if (m_ipanel_body > 0) {
    m_panel_tab = kv_ControlFactory::Create<kv_Slice9Panel>();
    m_panel_tab->templateIndex = m_ipanel_body;
    placeInBody(*m_panel_tab);
  }
}

void kv_TabNavigator::placeInBody(kv_CoreControl& control) const {
  // A navigator smaller than its header and paddings would give a negative size; it becomes 0.
  const auto size = [](double room) { return int(std::clamp<double>(room, 0, MAX_SIZE)); };
  const double inset = m_padding_body;
  control.setAlign_h(kv_EAlignType::NONE);
  control.setAlign_v(kv_EAlignType::NONE);
  // For a box of 400 by 300 with a header height of 80 and a padding of 10, the control sits at
  // 10, 90 and measures 380 by 200.
  control.MoveTo(m_padding_body, kv_ToInt(m_header_height + inset));
  control.setWidth(size(width() - 2 * inset));
  control.setHeight(size(height() - 2 * inset - m_header_height));
}

void kv_TabNavigator::addTab(const kv_Ref<kv_TabContent>& content) {
  content->inputenable = false;
  content->inputchildren = true;
  // Place and size come before Initialize(), so that the content starts with its final box.
  placeInBody(*content);
  content->Initialize();
  content->ValidateNow();
  m_contents.push_back(content);

  const auto header = makeHeader(m_ipanel_tab);
  header->setLabelTID(content->tabTID);
  header->setWidth(content->tabSize);
  header->setHeight(m_header_height);
  const kv_Rectangle box = header->GetLocalBound();
  const kv_SimpleButton* last = m_headers.empty() ? nullptr : m_headers.back().get();
  // Headers are lined up by their bounds, not their positions. Suppose each is 120 wide with a
  // box.x of -60 and the padding is 10: the first goes to x = 70, its right edge is at 130, and
  // the second goes to 190.
  const double left = last ? last->local_x() + last->GetLocalBound().right() : m_padding_body;
  header->MoveTo(kv_ToInt(left - box.x), kv_ToInt(m_padding_header - box.y));
  header->Initialize();
  // The index is captured by value before the header is added, so it equals the place of the
  // content just stored.
  header->setEvt_click({this, [this, index = int(m_headers.size())](kv_CoreControl&) { setSeletectedIndex(index); }});
  m_headers.push_back(header);
  AddChild(header);
}

// Used for ordinary headers and the cover alike. The caller still has to set size and label, and
// then initialise it, since letter spacing and filter colour count from then on.
kv_Ref<kv_SimpleButton> kv_TabNavigator::makeHeader(int templateIndex) const {
  const auto header = kv_ControlFactory::Create<kv_SimpleButton>();
  header->setPanel(templateIndex);
  header->setFontSize(m_header_fontSize);
  header->setFontColor(std::uint32_t(m_header_fontColor));
  header->textFilterColor = std::uint32_t(m_header_textFilterColor);
  header->fontLetterspacing = m_header_fontLetterspacing;
  header->textPaddingCenter = m_header_textPaddingCenter;
  header->textPaddingMiddle = m_header_textPaddingMiddle;
  return header;
}

// --- Documents ---

const kv_PropertyTable& kv_TabNavigator::properties() const {
  using T = kv_TabNavigator;
  static const kv_PropertyTable table(kv_CoreControl::properties(),
                                      {kv_Property::of<&T::seletectedIndex, &T::setSeletectedIndex>("seletectedIndex"),
                                       kv_Property::finder<&T::seletected>("seletected")});
  return table;
}

// The body and the contents; neither children nor tweeners.
void kv_TabNavigator::describe(kv_UIRecord& record) {
  // Headers and the shown content are children too; describing those as well would store them a
  // second time.
  if (!describeBodyAlone(record)) return;
  if (record.reads()) return readTabs(record);
  record.each("content", kv_UIRecord::INT16, m_contents.size(),
              [&](kv_UIRecord& entry, std::size_t index) { m_contents[index]->describe(entry); });
}

void kv_TabNavigator::describeBody(kv_UIRecord& record) {
  kv_CoreControl::describeBody(record);
  // The fallbacks are 0 even where the header file starts a member otherwise, as with 80 for
  // m_header_height.
  record.field16Or("header_height", m_header_height, 0);
  record.field16Or("header_padding", m_padding_header, 0);
  record.field16Or("body_padding", m_padding_body, 0);
  record.field16Or("bg_panel", m_ipanel_bg, 0);
  record.field16Or("body_panel", m_ipanel_body, 0);
  record.field16Or("tab_panel", m_ipanel_tab, 0);
  record.field16Or("tab_sel_panel", m_ipanel_sel_tab, 0);
  record.field16Or("header_font_size", m_header_fontSize, 0);
  record.fieldOr("header_font_color", m_header_fontColor, 0);
  record.fieldOr("header_filter_color", m_header_textFilterColor, 0);
  record.field16Or("header_font_letterspacing", m_header_fontLetterspacing, 0);
  record.field16Or("header_text_padding_center", m_header_textPaddingCenter, 0);
  record.field16Or("header_text_padding_middle", m_header_textPaddingMiddle, 0);
}
