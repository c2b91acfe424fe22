/*
 * Keeps and draws the large pictures of a scene: its background, the backgrounds that single pages
 * bring, and the cut pictures centred over them. startPage() puts shake, fade and filters back to
 * rest, so a page's own effects have to be set after it. Then update() moves the fade, the cut's
 * alpha and the shake on, and render() draws the background first and the cut above it.
 */
#include "game/story/portraits/portrait_backdrop.h"

#include <cmath>
#include <numbers>

#include "engine/core_engine.h"
#include "game/story/portraits/portrait_picture.h"
#include "render/render_stacks.h"
#include "resource/resource_factory.h"
#include "resource/texture.h"

namespace {

constexpr double MARGIN = 20;  // how far a background reaches over each edge of the view, so that it can shake
constexpr double BACKGROUND_GRAY = 0.4, CUT_GRAY = 0.35;

// Backgrounds are loaded to outlive a change of place, cut pictures are not.
kv_Ref<kv_Resource_Texture> load(std::string_view path, bool outlivesPlaces) {
  return kv_ResourceFactory::Create<kv_Resource_Texture>(path, kv_ResourceType::TEXTURE,
                                                         {.dontDestoryForce = outlivesPlaces});
}

template <class T>
const T* find(const std::map<int, T>& table, int page) {
  const auto entry = table.find(page);
  return entry == table.end() ? nullptr : &entry->second;
}

}  // namespace

PortraitBackdrop::PortraitBackdrop() = default;
PortraitBackdrop::~PortraitBackdrop() = default;

void PortraitBackdrop::setBackground(std::string_view path) { m_background = load(path, true); }

void PortraitBackdrop::setPageBackground(int page, std::string_view path) {
  m_pageBackgrounds[page] = load(path, true);
}

void PortraitBackdrop::setCutScene(int page, std::string_view path) { m_cuts[page] = load(path, false); }

void PortraitBackdrop::release() {
  m_background = m_shownCut = nullptr;
  m_pageBackgrounds.clear();
  m_cuts.clear();
  m_lastPageWithBackground = 0;
  m_cutAlpha = 0;
}

// The pictures stay, and so does the cut's alpha, so that a cut can fade out across the change of
// page.
void PortraitBackdrop::startPage() {
  shakeOff();
  fade = {};
  sepia = grayScale = polaroid = false;
}

// --- The shake ---

void PortraitBackdrop::shakeOff() {
  m_shake = {};
  // The position at rest: the picture reaches over each edge of the view by the same margin.
  m_offset = {-MARGIN, -MARGIN};
}

// A step an update, however long that is: only its end counts the time.
void PortraitBackdrop::shake(double elapsed) {
  m_shake.elapsed += elapsed;
  if (m_shake.elapsed >= m_shake.time) {
    m_shake.elapsed = 0, m_shake.isOn = false;
    m_offset = {-MARGIN, -MARGIN};
    return;
  }
  m_shake.angle += 10;
  if (m_shake.angle > 360) m_shake.angle = 0;
  // Between the two limits the direction is kept. From -9 the sway goes by steps of 4 down to -33,
  // the first value past -30, then back up to -9, the first above -10.
  if (m_shake.sway > -10) m_shake.isMovingUp = true;
  else if (m_shake.sway <= -30) m_shake.isMovingUp = false;
  m_shake.sway += m_shake.isMovingUp ? -4 : 4;
  m_offset.x = m_shake.sway;
  // The sine's argument is ten times the angle, so the steps jump up and down. Over the 36 steps
  // of a full turn they add up to 0, and the picture does not drift away.
  m_offset.y += 20 * std::sin(10 * m_shake.angle * std::numbers::pi / 180);
}

// --- The frame ---

void PortraitBackdrop::update(int page, double elapsed) {
  fade.update(elapsed);
  const bool* const isCutOn = find(m_isCutOn, page);
  // Moves by the elapsed time itself, so a total of 1 takes a cut from hidden to full. A page
  // without an entry counts as off.
  m_cutAlpha = std::clamp(m_cutAlpha + (isCutOn && *isCutOn ? elapsed : -elapsed), 0.0, 1.0);
  if (m_shake.isOn) shake(elapsed);
}

void PortraitBackdrop::render(int page, kv_IRenderer& renderer) {
  renderBackground(page, renderer);
  renderCutScene(page, renderer);
}

const PortraitBackdrop::Texture& PortraitBackdrop::backgroundOf(int page) {
  // A page's background stays for the pages after it. If page 3 has one and pages 4 and 5 have
  // none, they show that of page 3; before page 3, the scene's own is shown.
  if (find(m_pageBackgrounds, page)) m_lastPageWithBackground = page;
  const Texture* const own = find(m_pageBackgrounds, m_lastPageWithBackground);
  return own ? *own : m_background;
}

void PortraitBackdrop::renderBackground(int page, kv_IRenderer& renderer) {
  const Texture background = backgroundOf(page);
  if (!background) return;
  const kv_Rectangle view = kv_EngineINST->GetViewPort();
  const kv_Pushed pushed;
  applyFilters(BACKGROUND_GRAY);
  if (polaroid) kv_ColorStack::Current().concatPolaroid();
  kv_ColorStack::Current().concatAlpha(fade.value());
  // For a view of 1920 by 1080 this is 1960 by 1120, at rest from (-20, -20).
  renderPicture(*background, renderer, {m_offset.x, m_offset.y, view.width + 2 * MARGIN, view.height + 2 * MARGIN});
}

void PortraitBackdrop::renderCutScene(int page, kv_IRenderer& renderer) {
  // While the cut is on, the page's picture is taken. When it is off, the last one is kept until
  // its alpha is 0, as there would be nothing to fade out otherwise.
  if (const bool* const isOn = find(m_isCutOn, page)) {
    const Texture* const cut = find(m_cuts, page);
    if (*isOn) m_shownCut = cut ? *cut : nullptr;
    else if (m_cutAlpha == 0) m_shownCut = nullptr;
  }
  if (!m_shownCut) return;
  const kv_Rectangle view = kv_EngineINST->GetViewPort();
  const kv_Point size = sizeOfPicture(m_shownCut.get());
  const kv_Pushed pushed;
  kv_ColorStack::Current().concatAlpha(m_cutAlpha);
  applyFilters(CUT_GRAY);
  // Drawn in its own size: 800 by 600 in a view of 1920 by 1080 starts at (560, 240).
  renderPicture(*m_shownCut, renderer, {(view.width - size.x) / 2, (view.height - size.y) / 2, size.x, size.y});
}

void PortraitBackdrop::applyFilters(double gray) const {
  if (sepia) kv_ColorStack::Current().concatSepia();
  if (grayScale) kv_ColorStack::Current().concatGrayScale(gray);
}
