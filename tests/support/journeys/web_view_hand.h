#pragma once

#include "game/scenes/web/step_web_view.h"
#include "game/scenes/web/web_frame.h"
#include "game/scenes/web/web_view_helper.h"
#include "support/robot/robot.h"
#include "ui/core/ui_helper.h"

// The frame of a web page is no open screen, so the robot's own eyes miss it.

inline bool showsWebView() {
  const Step_WebView* scene = WebViewHelper::StepWebView();
  return scene && scene->isVisible() && kv_EngineINST->IsExist(scene);
}

// Waits for the web view, and taps the middle of "btn_close", "btn_cancel" or "btn_confirm", shown or not.
inline void tapInWebView(Robot& robot, std::string_view id, Where where = Where::current()) {
  robot.until([] { return showsWebView() && !kv_EngineINST->IsLock_Input(); }, Robot::PATIENCE_MS, where);
  const kv_CoreControl& button = WebViewHelper::StepWebView()->frame()->FindCustomId_Safety(id);
  const kv_Rectangle box = button.GetLocalBound();
  const kv_Vector3D pixel =
      qd_UIHelper::CalcWorldMatrix(button).transformVector({box.x + box.width / 2, box.y + box.height / 2});
  const kv_Point scale = kv_EngineINST->GetViewportScale();
  robot.wait(3 * Robot::FRAME_MS, where);  // until the layer runs
  robot.tapAt({pixel.x / scale.x, pixel.y / scale.y});
}

// Of the first arrival at home in a run.
inline void closeNews(Robot& robot, Where where = Where::current()) {
  if (WebViewHelper::IsOpenWebView()) tapInWebView(robot, "btn_close", where);
}
