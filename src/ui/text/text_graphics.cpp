/*
 * Turns a text, its formats and its box into a native field, and that field into pictures to draw.
 * A change just marks the field stale; fillField() later fills it, and Flush() renders it if
 * needed. Flush() has to run before Render(), which draws whatever pictures are held. Shortening
 * waits in m_mayBeTooLong, because it needs a layout that Flush() can often spare.
 */
#include "ui/text/text_graphics.h"

#include <algorithm>
#include <cmath>

#include "base/maths/numbers.h"
#include "base/text/string_helper.h"
#include "base/text/text_field_helper.h"
#include "engine/core_engine.h"
#include "render/render_stacks.h"
#include "render/shader_helper.h"
#include "ui/text/text_markup.h"

namespace {

constexpr int USUAL_SIDE = 1024;
constexpr std::size_t MOST_FILTERS = 4;  // that are applied: each takes its time

// The part of the spare height that goes above the text. "none" and unknown names give 0, as "top"
// does.
double shareAbove(std::string_view valign) {
  const std::string_view name = kv_TextAlignType::named(valign);
  return name == kv_TextAlignType::MIDDLE ? 0.5 : name == kv_TextAlignType::BOTTOM ? 1 : 0;
}

// The ellipsis may be wider than the character that it replaces, so one cut is not always enough.
bool shorten(platform::TextField& field) {
  if (field.text().empty()) return false;
  int cuts = 0;
  // Keeps at least one line, even in a box too low for a whole one. Three cuts are the limit, so
  // the loop ends whatever the field answers.
  while (cuts < 3 && qd_TextFieldHelper::TruncateText(field, std::max(qd_TextFieldHelper::GetVisibleLine(field), 1)))
    ++cuts;
  return cuts > 0;
}

// Texels that are as large as pixels lie exactly on them, or the letters would blur.
void snapToPixels(kv_Matrix3D& matrix) {
  const kv_Pair x = matrix.xAxis(), y = matrix.yAxis(), origin = matrix.origin();
  // The four deviations are summed: a scale of 1.002 on both axes gives 0.004 and snaps, 1.003
  // gives 0.006 and stays. Turned or tilted labels thus keep their matrix.
  if (!matrix.flat() || std::abs(x[0] - 1) + std::abs(x[1]) + std::abs(y[0]) + std::abs(y[1] - 1) > 0.005) return;
  matrix = {kv_Pair{1, 0}, kv_Pair{0, 1}, kv_Pair{kv_Round(origin[0]), kv_Round(origin[1])}};
}

}  // namespace

kv_TextGraphics::kv_TextGraphics() { m_field->setMultiline(true); }

void kv_TextGraphics::dispose() {
  FreeBuffer();
  kv_IBase::dispose();
}

void kv_TextGraphics::setText(std::string text) {
  if (text == m_text) return;
  m_text = std::move(text);
  // Ends what setThisTextIsHtml() did for the text before, so that call must follow this one.
  m_isHtml = m_isNextHtml;
  invalidate();
}

void kv_TextGraphics::AddFormat(kv_TextFormat format) {
  // Copied before the move below empties it.
  if (m_formats.empty()) m_defFormat = format;
  m_formats.push_back(std::move(format));
  invalidate();
}

void kv_TextGraphics::AddFilter(const kv_GlowFilter& filter) {
  m_filters.push_back(filter);
  invalidate();
}

void kv_TextGraphics::copyFrom(const kv_TextGraphics& other) {
  m_defFormat = other.m_defFormat;
  m_formats = other.m_formats;
  m_filters = other.m_filters;
  gradientBox = other.gradientBox;
  m_valign = other.m_valign;
  m_scale = other.m_scale;
  m_ellipsis = other.m_ellipsis;
  m_isBig = other.m_isBig;
  qd_TextFieldHelper::CopyFrom(*m_field, *other.m_field);
  m_field->setDisplayAsPassword(other.m_field->displayAsPassword());
  m_field->restrict = other.m_field->restrict;
  // The members above were assigned without change(), so nothing has marked the field stale yet.
  invalidate();
}

// --- The field ---

kv_Point kv_TextGraphics::scale() const {
  // Zero, negative and NaN scales count as 1, so fillField() can divide by the result.
  const auto sound = [](double scale) { return scale > 0 ? std::clamp(scale, 0.01, 100.0) : 1; };
  return {sound(m_scale.x), sound(m_scale.y)};
}

platform::TextField& kv_TextGraphics::Field() {
  RefreshTextField();
  return *m_field;
}

void kv_TextGraphics::RefreshTextField() {
  fillField();
  if (!std::exchange(m_mayBeTooLong, false)) return;
  m_isShortened = shorten(*m_field);
  // Shortening changes the field too. Without the new revision, the next call would take that for
  // an outside change and fill the field again.
  m_filledRevision = m_field->revision();
}

// With the whole text, which is not laid out yet.
void kv_TextGraphics::fillField() {
  // The default format is compared by value, since DefFormat() hands out a reference that can be
  // changed without a setter.
  if (!m_isFieldStale && m_field->revision() == m_filledRevision && m_defFormat == m_filledFormat) return;
  platform::TextFormat format;
  m_defFormat.CopyToFormat(format);
  m_field->setFormat(format);
  // A box 200 wide at scale 2 gets a field 100 wide, which Render() enlarges to 200 again.
  m_field->setSize(m_size.x / scale().x, m_size.y / scale().y);
  m_field->setVerticalAlign(shareAbove(m_valign));
  if (m_isLiteral) m_field->setText(m_text);
  else if (m_isHtml) m_field->setHtmlText(kv_TextMarkup::toHtml(m_text));
  else m_field->setStyledText(kv_TextMarkup::read(m_text, format, m_formats));

  m_filledFormat = m_defFormat;
  m_filledRevision = m_field->revision();
  m_mayBeTooLong = m_ellipsis;
  m_isFieldStale = m_isShortened = m_isRendered = false;
}

int kv_TextGraphics::length() { return int(qd_StringHelper::unitLength(Field().text())); }

std::optional<kv_Rectangle> kv_TextGraphics::getCharBoundaries(int index) {
  if (index < 0 || index >= length()) return std::nullopt;
  // length() has just refreshed the field. The index counts 16-bit units but charBox() takes
  // bytes: with "é1", index 1 becomes byte 2.
  const auto box = m_field->charBox(qd_StringHelper::unitSubstr(m_field->text(), 0, std::size_t(index)).size());
  if (!box) return std::nullopt;
  kv_Rectangle result{m_field->x + box->x, m_field->y + box->y, box->width, box->height};
  qd_RectangleHelper::Scale(result, scale().x, scale().y);
  return result;
}

// --- The rendered text ---

bool kv_TextGraphics::Flush() {
  // Comes first, since filling the field clears m_isRendered. The gradient is compared apart
  // because it is a public member.
  fillField();
  if (IsGone() || (m_isRendered && gradientBox == m_renderedGradient)) return false;
  // Has to be read before FreeBuffer() empties the list.
  const bool isRunning = !m_rendered.empty();  // it changes while it shows
  FreeBuffer();
  platform::TextPicture::Options options{
      .scale = (kv_EngineINST ? kv_EngineINST->GetViewportScale().y : 1) * std::max(scale().x, scale().y),
      .maxSide = m_isBig ? qd_ShaderHelper::MAX_TEXTURE_SIDE : USUAL_SIDE,
      .glows = std::span(m_filters).first(std::min(m_filters.size(), MOST_FILTERS))};
  if (gradientBox.IsValid()) options.gradient = gradientBox;
  // Sees the whole text, as RefreshTextField() has not shortened it yet. Letters are found only
  // for a text that fits, so they also rule out an ellipsis.
  if (isRunning) kv_TextPictures::findLetters(*m_field, options, m_rendered);
  // Rows show the same texts again and again, and only a layout could tell otherwise that they need no ellipsis.
  if (!m_rendered.empty() || (m_mayBeTooLong && kv_TextPictures::isKnownToFit(*m_field, options)))
    m_mayBeTooLong = false;
  RefreshTextField();
  m_fits = true;
  if (m_rendered.empty() && !m_field->text().empty()) {
    const auto text = kv_TextPictures::of(*m_field, options);
    // A shortened text fits by itself, but still counts as one that did not.
    m_fits = text->fits && !m_isShortened;
    if (text->picture.bitmap) m_rendered.push_back({text});
  }
  m_renderedGradient = gradientBox;
  // Set even when there is no bitmap, or an empty text would be tried again at each drawing.
  return m_isRendered = true;
}

void kv_TextGraphics::Render(kv_IRenderer& renderer) {
  if (m_rendered.empty() && !m_field->background) return;
  const kv_Pushed pushed;
  kv_Matrix3D& matrix = kv_MatrixStack::Current();
  matrix.prependScale(scale().x, scale().y);
  matrix.prependTranslation(m_field->x, m_field->y);
  if (m_field->background) {
    const platform::Box box = m_field->box().whole();
    renderer.FillRect(int(box.x), int(box.y), int(box.width), int(box.height), 0xFF000000 | m_field->backgroundColor,
                      true);
  }
  if (m_rendered.empty()) return;
  // A picture of scale 2 has two texels to a unit, so it is drawn at 0.5.
  const double texel = 1 / m_rendered.front().picture->picture.scale;
  matrix.prependScale(texel, texel);
  snapToPixels(matrix);
  for (const auto& [picture, x] : m_rendered) picture->Render(renderer, x);
}

void kv_TextGraphics::FreeBuffer() {
  m_rendered.clear();
  m_isRendered = false;
}
