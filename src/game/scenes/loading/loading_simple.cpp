/*
 * Draws the loading picture for the base class, which calls it once when the screen is black, on
 * every waiting frame, and once at the end. The constructor requests the pictures and formats the
 * tip; each later loading lays them out anew for the current stage size. A tip appears only if the
 * order allows it and enough loadings have been started before.
 */
#include "game/scenes/loading/loading_simple.h"

#include <algorithm>

#include "base/maths/math_helper.h"
#include "base/stage_helper.h"
#include "data/data_factory.h"
#include "data/tables/client/message_tables.h"
#include "data/text_l10n.h"
#include "engine/vars.h"
#include "files/file_helper.h"
#include "ui/text/font_mgr.h"

namespace {

constexpr double TIP_WIDTH = 1024, TIP_HEIGHT = 150, ABOVE_TIP = 10;
// The first two loadings show no tip; the third is the first that can.
constexpr unsigned STARTS_WITHOUT_TIP = 2;
constexpr double FAINTEST = 0.2, LONGEST_STEP = 0.2;  // of the caption

// Returns the view at once, still empty; its bitmap is set when the picture arrives. Code that
// uses the view has to check the bitmap first.
kv_Ref<platform::BitmapView> load(const std::string& name) {
  const auto view = kv_Make<platform::BitmapView>();
  qd_FileHelper::Load_Image_Native("app:/install/loading/" + name,
                                   {view.get(), [view = view.get()](auto picture) { view->bitmap = picture; }});
  return view;
}

void scale(platform::DisplayObject& object, double factor) { object.scaleX = object.scaleY = factor; }

// One of the mission's own if it has any, else any; null when there are none.
const kv_LoadingTipInfoType* _getNextTip(int mission) {
  const auto& tips = kv_DataFactory::LoadingTip();
  const auto own = tips.With<&kv_LoadingTipInfoType::m_cidTargetMissionCID>(mission);
  // Mission 0 stands for no particular mission and goes straight to the whole table.
  if (mission != 0 && !own.empty()) return own[std::size_t(qd_MathHelper::RandomRangeInt(0, int(own.size()) - 1))];
  return tips.Count() > 0 ? &tips.begin()[qd_MathHelper::RandomRangeInt(0, tips.Count() - 1)] : nullptr;
}

}  // namespace

LoadingSimple::LoadingSimple()
    : m_background(load("loading_bg01.png")), m_caption(load("loading_text_1.png")), m_tipFrame(load("tip.png")) {
  m_tip->setFormat({.font = kv_FontMgr::INST().GetFont("basicfont")->familyName(),
                    .size = 24,
                    .color = 0xFFFFFF,
                    .align = platform::TextFormat::Align::Center});
  m_tip->setSize(TIP_WIDTH, TIP_HEIGHT);
  m_tip->setMultiline(true);
  m_tip->setWordWrap(true);
  m_tip->mouseEnabled = false;
}

bool LoadingSimple::loadingBarInit() {
  const double stageWidth = stage()->fullScreenWidth(), stageHeight = stage()->fullScreenHeight();
  layOutBackground(stageWidth, stageHeight);
  // The order of adding is the order of drawing, so the background goes in first and the caption
  // and tip lie over it.
  for (View& view : {m_background, m_caption})
    if (view->bitmap) addChild(view);
  if (order().tipEnabled && startedCount() > STARTS_WITHOUT_TIP) {
    layOutTip(stageWidth, stageHeight);
    chooseTip();
    if (m_tipFrame->bitmap) addChild(m_tipFrame);
    addChild(m_tip);
  }
  // Without a background the base class must keep its black under the caption and the tip.
  return bool(m_background->bitmap);
}

void LoadingSimple::layOutBackground(double stageWidth, double stageHeight) {
  // If the picture is missing, the view keeps its earlier scale, which the caption then takes
  // over.
  if (const auto& picture = m_background->bitmap)
    qd_EtcHelper::ApplyScaleFit("noBorder", picture->width(), picture->height(), stageWidth, stageHeight,
                                m_background.get());
  scale(*m_caption, m_background->scaleX);
  // Puts the caption in the bottom right corner: on a stage 1920 wide, a caption 400 wide starts
  // at 1520.
  m_caption->x = stageWidth - m_caption->width();
  m_caption->y = stageHeight - m_caption->height();
  // Each loading starts with a fully visible caption that fades, wherever the last one stopped.
  m_caption->alpha = 1;
  m_isBrightening = false;
}

void LoadingSimple::layOutTip(double stageWidth, double stageHeight) {
  const double factor = qd_EtcHelper::GetScaleFit("noBorder", kv_Vars::NO_SCALE_SCREEN_WIDTH,
                                                  kv_Vars::NO_SCALE_SCREEN_HEIGHT, stageWidth, stageHeight)
                            .scaleX;
  scale(*m_tipFrame, factor), scale(*m_tip, factor);
  m_tipFrame->x = (stageWidth - m_tipFrame->width()) / 2;
  m_tipFrame->y = stageHeight / 3;
  // Centres the field by its scaled layout width and not by its text. At factor 1.5 it is 1536
  // wide, so on a stage of 2048 it starts at 256.
  m_tip->x = (stageWidth - TIP_WIDTH * factor) / 2;
  m_tip->y = m_tipFrame->y + m_tipFrame->height() + ABOVE_TIP;
}

// Without a new one the last tip stays.
void LoadingSimple::chooseTip() {
  const auto* tip = _getNextTip(order().targetMissionCID);
  const std::string& text = kv_TextL10N::INST().Get(tip ? std::uint32_t(tip->m_nText_TID) : 0);
  if (!text.empty()) m_tip->setText(text);
}

void LoadingSimple::loadingBarExit() {
  for (View& view : {m_background, m_caption, m_tipFrame}) removeChild(view.get());
  removeChild(m_tip.get());
}

void LoadingSimple::loopCall(double elapsed) {
  // Caps the change after a slow frame: one that took 2 s moves the alpha by 0.2 and not past the
  // whole range.
  const double step = std::min(elapsed, LONGEST_STEP);
  m_caption->alpha = std::clamp(m_caption->alpha + (m_isBrightening ? step : -step), FAINTEST, 1.0);
  // The clamp returns its bound exactly, so this comparison is reliable. At one unit a second, a
  // pass from 1 to 0.2 takes about 0.8 s.
  if (m_caption->alpha == (m_isBrightening ? 1 : FAINTEST)) m_isBrightening = !m_isBrightening;
}
