/*
 * Joins a control to its kv_TextGraphics: it passes on size, text and alignment, and reads or
 * writes them all in UI documents. Each drawing hands over the size, flushes, then renders, and a
 * fresh rendering is also the moment to report the text. Documents go both ways through the same
 * describe methods, whose order matters, because a later part overrides what an earlier one has
 * set.
 */
#include "ui/text/text_label.h"

#include <pugixml.hpp>

#include "base/misses.h"
#include "base/text/string_helper.h"
#include "data/text_l10n.h"
#include "render/render_stacks.h"
#include "ui/core/property.h"
#include "ui/documents/ui_record.h"

kv_TextLabel::kv_TextLabel() { InvalidateSize(); }

void kv_TextLabel::dispose() {
  m_graphics->dispose();
  kv_CoreControl::dispose();
}

void kv_TextLabel::setText(std::string_view text) {
  if (text != this->text()) m_graphics->setText(qd_StringHelper::restoreNewlineBreak(text));
  InvalidateSize();
}

void kv_TextLabel::setTextTID(int id) {
  // Kept even if the id has no row, so a document writes back the id that it read.
  m_textId = id;
  const kv_TextL10NInfo none, *row = id == -1 ? &none : kv_TextL10N::INST().GetInfo(std::uint32_t(id));
  // 0 is what a label starts with, so it is no miss.
  if (!row && id != 0) kv_Misses::report(kv_MissKind::TEXT, std::to_string(std::uint32_t(id)));
  if (!row) return;
  setText(row->m_Text);
  // Only after setText(), which resets the HTML flag when the text is new.
  m_graphics->setThisTextIsHtml(row->m_bHtml);
}

void kv_TextLabel::setTextVAlign(std::string_view name) {
  // The name is stored as it was written, "Middle" for instance, and is matched without regard to
  // case when the field is filled. Unknown names become "none", which places the text at the top.
  m_graphics->setTextValign(std::string(kv_TextAlignType::named(name).empty() ? kv_TextAlignType::NONE : name));
}

void kv_TextLabel::setTextHAlign(std::string_view name) {
  const bool isNone = kv_TextAlignType::named(name).empty() || name == kv_TextAlignType::NONE;
  // Written straight into the default format; the graphics notice it by comparing that format with
  // the one last used.
  DefaultFormat().align = isNone ? kv_TextAlignType::LEFT : name;
}

void kv_TextLabel::setWidth(int width) {
  kv_CoreControl::setWidth(width);
  InvalidateSize();
}

void kv_TextLabel::setHeight(int height) {
  kv_CoreControl::setHeight(height);
  InvalidateSize();
}

void kv_TextLabel::SetScale(double scale) {
  // The first call always goes through, as the optional is still empty. The same scale again
  // changes nothing, not even the position of the field.
  if (std::exchange(m_appliedScale, scale) == scale) return;
  qd_Matrix3DHelper::ApplyScale(LocalMatrix(), scale);
  platform::TextField& field = Field();
  // A field of 200 by 40 is put at -100, -20.
  field.x = -field.width() / 2;
  field.y = -field.height() / 2;
}

void kv_TextLabel::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs*) {
  InvalidateSize();  // alignment stretches a control without its setters
  // What the player has typed may be of any length, and may be a secret.
  if (m_graphics->Flush() && GetType() != kv_EControlType::TEXT_INPUT && !Field().displayAsPassword()) {
    kv_Misses::notices().dispatch(SHOWN, text());
    if (!m_graphics->fits())
      kv_Misses::report(kv_MissKind::LABEL, GetCustomID().empty() ? text() : GetCustomID() + ": " + text());
  }
  const kv_Pushed pushed;
  // Moves to the pivot before the graphics add their own scale and the field's position.
  kv_MatrixStack::Current().prependTranslation(localPivot().x, localPivot().y);
  m_graphics->Render(renderer);
}

const kv_PropertyTable& kv_TextLabel::properties() const {
  using L = kv_TextLabel;
  static const kv_PropertyTable table(
      kv_CoreControl::properties(),
      {kv_Property::of<&L::text, &L::setText>("text"), kv_Property::of<&L::textTID, &L::setTextTID>("textTID"),
       kv_Property::of<&L::textVAlign, &L::setTextVAlign>("textVAlign"),
       kv_Property::of<&L::textHAlign, &L::setTextHAlign>("textHAlign")});
  return table;
}

// --- Documents: they hold a text only as its id ---

void kv_TextLabel::describeBody(kv_UIRecord& record) {
  kv_CoreControl::describeBody(record);
  if (!record.ok()) return;
  InvalidateSize();
  describeFormats(record);
  describeEffects(record);
  // After the formats, since the first format read replaces the default one and would undo these
  // attributes. Writing needs no counterpart: the default format goes out through the list.
  if (record.isXml() && record.reads()) readDefaultFormat(record);
  // Also after the formats: text_halign is stored in the default format, which the first of them
  // overwrites.
  describeSettings(record);
  record.property("textid", *this, &kv_TextLabel::textTID, &kv_TextLabel::setTextTID);
}

void kv_TextLabel::describeFormats(kv_UIRecord& record) {
  using namespace qd_UITextFormatHeler;
  const auto& formats = m_graphics->Formats();
  record.each("textformat", kv_UIRecord::INT32, formats.size(), [&](kv_UIRecord& entry, std::size_t index) {
    if (!entry.reads()) {
      if (entry.isXml()) SerializeXML(entry.xml(), formats[index]);
      else SerailizeBinary(entry.out(), formats[index]);
      return;
    }
    kv_TextFormat format;
    if (entry.isXml()) DeserializeXML(entry.xml(), format);
    else DeserializeBinary(entry.in(), format);
    // The old list goes when the first entry arrives, so a document without formats leaves it
    // alone. Emptying it also lets AddFormat() make this entry the default.
    if (index == 0) m_graphics->RemoveTextFormatAll();
    m_graphics->AddFormat(std::move(format));
  });
}

void kv_TextLabel::describeEffects(kv_UIRecord& record) {
  std::vector<kv_GlowFilter> filters;
  if (!record.reads()) filters = m_graphics->Filters();
  qd_UIFilterFactory::describe(record, filters);
  if (record.reads()) {
    // Unlike the formats, the filters are replaced even when the document has none.
    RemoveFilter();
    for (const kv_GlowFilter& filter : filters) AddFilter(filter);
  }

  kv_GradientBox& gradient = m_graphics->gradientBox;
  // The binary form always writes 1 and a gradient after it, and reading stops below 1. XML has no
  // count: the child element tells it when reading, and a valid gradient when writing.
  int count = 1;
  if (!record.isXml()) record.field("", count);
  else count = record.reads() ? !record.xml().child("gradient").empty() : gradient.IsValid();
  if (count < 1) return;
  // Clears old values, so what the record does not set cannot linger.
  if (record.reads()) gradient.Reset();
  kv_UIRecord part = record.child("gradient");
  qd_GradientHelper::describe(part, gradient);
}

void kv_TextLabel::readDefaultFormat(kv_UIRecord& record) {
  kv_TextFormat& format = DefaultFormat();
  const auto optional = [&]<class T>(const char* name, std::optional<T>& member) {
    // A missing attribute leaves the member as it is, unset or as the first format gave it.
    if (T value{}; record.field(name, value)) member = value;
  };
  record.property("alias", format, &kv_TextFormat::askedAlias, &kv_TextFormat::setFontAlias);
  record.field("font_size", format.size);
  record.field("text_color", format.color);
  optional("text_bold", format.bold);
  optional("text_italic", format.italic);
  optional("text_leading", format.leading);
  optional("text_letterspacing", format.letterSpacing);
}

void kv_TextLabel::describeSettings(kv_UIRecord& record) {
  using G = kv_TextGraphics;
  using F = platform::TextField;
  // Filling the field again does not touch word wrap, background or password display, so these can
  // be set on it directly.
  F& field = Field();
  record.property("text_valign", *m_graphics, &G::textValign, &G::setTextValign);
  record.property("text_halign", *this, &kv_TextLabel::textHAlign, &kv_TextLabel::setTextHAlign);
  record.property("text_wordwrap", field, &F::wordWrap, &F::setWordWrap);
  record.field("text_background", field.background);
  record.field("text_backgroundcolor", field.backgroundColor);
  record.property("text_displayaspassword", field, &F::displayAsPassword, &F::setDisplayAsPassword);
  record.property("text_sx", *m_graphics, &G::textScaleX, &G::setTextScaleX);
  record.property("text_sy", *m_graphics, &G::textScaleY, &G::setTextScaleY);
  record.property("text_ellipsis", *m_graphics, &G::textEllipsis, &G::setTextEllipsis);
}
