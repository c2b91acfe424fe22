#pragma once

#include "support/robot/robot.h"

// Where to tap a thing that takes no tap just now, or will be gone: Robot::tap would wait, or fail.
inline kv_Point middleOf(Robot& robot, const Target& target) {
  const kv_Rectangle box = robot.box(target);
  return {box.x + box.width / 2, box.y + box.height / 2};
}
