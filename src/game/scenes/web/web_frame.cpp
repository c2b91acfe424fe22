/*
 * Draws the surroundings of a web page and tells which button a point hits. The document is
 * stretched over the window once, when it is initialized. After that layOut() shows the buttons of
 * one mode, remembers the mode and reckons the room for the page, and buttonAt() goes by the
 * remembered mode. So layOut() has to come before the first press is judged.
 */
#include "game/scenes/web/web_frame.h"

#include <algorithm>
#include <cmath>

#include "base/maths/math_helper.h"
#include "data/constants/const_vars.h"
#include "engine/core_engine.h"
#include "ui/core/ui_helper.h"

namespace {

void offer(kv_CoreControl& control, bool offered) {
  control.setVisible(offered);
  control.SetEnable(offered);
  control.SetInputEnable(offered);
}

// Two opposite corners span the box, which holds as long as a control is moved and scaled but not
// turned.
bool isDrawnAt(const kv_CoreControl& control, kv_Point pixel) {
  const kv_Matrix3D world = qd_UIHelper::CalcWorldMatrix(control);
  const kv_Rectangle box = control.GetLocalBound();
  const kv_Vector3D from = world.transformVector({box.left(), box.top()});
  const kv_Vector3D to = world.transformVector({box.right(), box.bottom()});
  return qd_RectangleHelper::IsInPoint({from.x, from.y, to.x - from.x, to.y - from.y}, pixel);
}

}  // namespace

void WebFrame::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  bind("label_title", m_title);
  bind("btn_close", m_close);
  bind("btn_cancel", m_cancel);
  bind("btn_confirm", m_confirm);
  bind("slice_bar", m_bar);
  bind("group_btn", m_buttons);
  bind("group_tutorial", m_whole);
  stretch();
}

// The title and the close button make up for a window of other proportions.
void WebFrame::stretch() {
  const kv_Rectangle window = kv_EngineINST->GetOriginalViewPort();
  // A size of 0 counts as 1, to keep the division valid.
  const double sx = window.width / std::max(m_whole->width(), 1), sy = window.height / std::max(m_whole->height(), 1);
  MoveTo(0, 0), setScale_x(sx), setScale_y(sy);
  for (kv_CoreControl* control : {m_close.get(), m_title.get()}) {
    // The axis that is stretched less gets the difference on top of its own scale. With sx 1 and
    // sy 1.5, a control of scale 1 gets 1.5 across, and is drawn 1.5 times as large both ways.
    if (sx < sy) control->setScale_x(control->scale_x() + sy - sx);
    if (sy < sx) control->setScale_y(control->scale_y() + sx - sy);
  }
}

void WebFrame::setTitle(const std::string& title) {
  // Kept beside the label because the scene reads it back when a page fails to load.
  m_titleText = title;
  Set_UILabelText("label_title", title);
}

platform::Area WebFrame::layOut(bool asksToAgree) {
  m_asksToAgree = asksToAgree;
  offer(*m_close, !asksToAgree);
  offer(*m_buttons, asksToAgree);
  m_bar->setVisible(asksToAgree);

  const kv_Rectangle window = kv_EngineINST->GetOriginalViewPort();
  const double margin = kv_ConstVars::STEPWEBVIEW_ADJUST_POS, scale = window.height / std::max(height(), 1);
  // Heights are in the document's units and become pixels by the scale. With a title of 60, a
  // margin of 10 and a scale of 2, the page begins 140 pixels down; with the close button the bars
  // are 90, so it is 180 lower than the window and leaves 40 free below.
  const double bars = m_title->height() + (asksToAgree ? m_buttons->height() + 3.5 * margin : 3 * margin);
  return {int(window.x + margin), int(window.y + (m_title->height() + margin) * scale), int(window.width - 2 * margin),
          int(window.height - bars * scale)};
}

// Beside what is drawn of it, each button takes a zone at the window's edge: the top right corner, and the two sides
// of the lower edge's middle.
WebFrame::Button WebFrame::buttonAt(kv_Point inView) const {
  using qd_RectangleHelper::IsInPoint;
  // Drawn boxes are measured in the window's pixels, so the point is needed in both measures.
  const kv_Point viewScale = kv_EngineINST->GetViewportScale(), pixel{inView.x * viewScale.x, inView.y * viewScale.y};
  if (!m_asksToAgree) {
    const kv_Rectangle view = kv_EngineINST->GetViewPort();
    const double wide = std::trunc(m_close->width() * m_close->scale_x() * scale_x());
    const double high = std::trunc(m_close->height() * m_close->scale_y() * scale_y() * 2);
    const bool isHit = IsInPoint({view.width - wide, view.top(), wide, high}, inView) || isDrawnAt(*m_close, pixel);
    return isHit ? Button::CLOSE : Button::NONE;
  }

  const kv_Rectangle window = kv_EngineINST->GetOriginalViewPort();
  const double gap = 2 * kv_ConstVars::STEPWEBVIEW_ADJUST_POS;
  // The zone begins at an offset from the window's middle. In a window of 1000, a Cancel button
  // drawn 200 wide with a gap of 20 has its zone from 280 to 480.
  const auto isHit = [&](const kv_CoreControl& button, double fromMiddle) {
    const double wide = std::trunc(button.width() * scale_x()), high = std::trunc(button.height() * scale_y());
    const kv_Rectangle zone{std::trunc(window.width / 2 + fromMiddle), std::trunc(window.height - high + gap), wide,
                            high};
    return IsInPoint(zone, pixel) || isDrawnAt(button, pixel);
  };
  if (isHit(*m_cancel, -std::trunc(m_cancel->width() * scale_x()) - gap)) return Button::CANCEL;
  return isHit(*m_confirm, m_confirm->height() * 0.1) ? Button::CONFIRM : Button::NONE;
}
