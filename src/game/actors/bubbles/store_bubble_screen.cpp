/*
 * Shows a text at a given point, holds it for a set time and then fades it. playStoreNpcMessage
 * resets the state and activates the screen, Update runs the clock and the fade, InRender draws
 * while m_bDarwSwitch is on, and Init switches it off. The text goes into a control bound by
 * InitializedCall, which must therefore have run first.
 */
#include "game/actors/bubbles/store_bubble_screen.h"

#include <algorithm>

#include "data/constants/const_vars.h"
#include "game/actors/bubbles/speech_bubble_mgr.h"
#include "game/actors/bubbles/speech_bubble_screen.h"
#include "render/render_stacks.h"
#include "ui/controls/image_loadable.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

using Vars = kv_ConstVars;

namespace {

constexpr double WIDER = 1.2;                       // than its picture
constexpr double TEXT_LEFT = 20, TAIL_HEIGHT = 30;  // the picture's lowest part

}  // namespace

SpeechBubble_StroeUI::SpeechBubble_StroeUI() { belongToPlace(); }

void SpeechBubble_StroeUI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  SetInputEnable(false);
  bind("pnl_storebubble_bg", m_PnlSpeechBubbleBG);
  bind("normallabel", m_lbSpeechBubbleMsg);
  m_PnlSpeechBubbleBG->setScale_x(WIDER);
  m_PnlSpeechBubbleBG->setWidth(kv_ToInt(m_PnlSpeechBubbleBG->width() * WIDER));
  // Screen and label copy the panel's size, so this has to follow the widening.
  setWidth(m_PnlSpeechBubbleBG->width());
  setHeight(m_PnlSpeechBubbleBG->height());
  m_lbSpeechBubbleMsg->setWidth(width());
  m_lbSpeechBubbleMsg->setHeight(height());
}

void SpeechBubble_StroeUI::playStoreNpcMessage(kv_Point position, std::string_view text) {
  m_vDrawPos = position;
  m_lbSpeechBubbleMsg->setText(kv_BreakSpeech(text));
  m_DrawElapsed = 0;
  m_fAlpha = 1;
  m_bDarwSwitch = true;
  kv_UIMgr::INST->Active(GetID());
}

void SpeechBubble_StroeUI::Init() {
  m_bDarwSwitch = false;
  kv_SpeechBubbleMgr::INST().OffSpeechBubbleUIType(ESpeechBubbleType::NORMAL);
  kv_UIMgr::INST->DeActive(GetID());
}

void SpeechBubble_StroeUI::Update(double elapsed) {
  kv_CoreLayerUI::Update(elapsed);
  if (!m_bDarwSwitch) return;
  m_DrawElapsed += elapsed;
  if (m_DrawElapsed < Vars::SPEECHBUBBLESTOREUI_DRAW_TIME) return;
  // Opacity drops by 1 per second: with frames of 0.25 s it goes 0.75, 0.5, 0.25, 0, and at 0 Init
  // ends the bubble.
  m_fAlpha -= elapsed;
  if (m_fAlpha <= 0) Init();
}

void SpeechBubble_StroeUI::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  if (!m_bDarwSwitch) return;
  const kv_Pushed pushed;
  const double scale = Vars::SPEECHBUBBLESTOREUI_DEFAULTSCREENSCALE;
  // The move is applied ahead of the scale, so m_vDrawPos itself is not scaled.
  kv_MatrixStack::Current().prependTranslation(m_vDrawPos.x, m_vDrawPos.y);
  kv_MatrixStack::Current().prependScale(scale, scale);
  kv_ColorStack::Current().concatAlpha(m_fAlpha);
  m_PnlSpeechBubbleBG->Render(renderer, args);

  const platform::TextField& field = m_lbSpeechBubbleMsg->Field();
  const double spare = std::max(0.0, (Vars::SPEECHBUBBLESTOREUI_MIN_WIDTH - field.textWidth()) / 2);
  // The text is centred in the part above the tail: height 130 and text height 20 give (130 - 30)
  // / 2 - 10 = 40.
  const kv_PushedOrigin place(kv_ToInt(TEXT_LEFT + spare),
                              (m_PnlSpeechBubbleBG->height() - TAIL_HEIGHT) / 2 - field.textHeight() / 2);
  m_lbSpeechBubbleMsg->Render(renderer, args);
}
