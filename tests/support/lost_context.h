#pragma once

#include "base/time/time_helper.h"
#include "platform/gpu/gpu.h"
#include "render/context3d_manager.h"
#include "support/robot/robot.h"

// Takes the GPU context away while the game's clock stands, and counts the pixels that are not the same afterwards.
inline int differencesAfterALostContext(Robot& robot, const std::string& place) {
  qd_TimeHelper::PauseTick(qd_TimeHelper::Key_Debugger);
  robot.wait(50);
  const auto before = robot.picture(place + " before");
  platform::GpuContext::current()->lose();
  robot.until([&] {
    return platform::GpuContext::current() && !kv_Context3DManager::INST->IsRecoveringBuffer() &&
           !robot.client().IsLock_Render();
  });
  robot.wait(200);
  const auto after = robot.picture(place + " after");
  qd_TimeHelper::ResumeTick(qd_TimeHelper::Key_Debugger);
  int different = 0;
  for (int y = 0; y < before->height(); ++y)
    for (int x = 0; x < before->width(); ++x) different += before->pixel(x, y) != after->pixel(x, y);
  return different;
}
