#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/maths/geometry.h"

namespace pugi {
class xml_node;
}

// The bones of a puppet and how an action moves them, described in XML:
//   <bone name="head" on="torso" at="0,-27" depth="40" show="head"/>            hangs on another one; shows a part
//   <bone name="hat" on="head" depth="46" slot="hat" entry="0"/>                what is worn there
//   <bone name="shin" on="thigh" at="0,14" sole="-10,4,18"/>                    from heel to toe it never sinks below 0
//   <view name="back">                                                          what is different from another side
//     <bone name="head" show="head_back"/> <bone name="face" hidden="true"/>
//   </view>
//   <action id="IDLE_000" ms="1600" step="100" loop="true">
//     <key at="0" head="0" torso="3"/>                                          degrees, clockwise
//     <key at="800" head="4,0,-1" torso="-3,0,0,1,1.02" face="0 face_blink"/>   …, moved by, scaled by, shown instead
//     <key at="800" view="back" arm="160,0,0,1,1,300"/>                         …, nearer with all that hangs on it
//   </action>
// Between its keys a bone moves softly; one that no key names keeps still. A view's own keys replace those before them.

struct Bone {
  std::string name, on, show, slot;
  double x = 0, y = 0;
  int depth = 0, entry = -1;
  bool isHidden = false;
  std::vector<kv_Point> sole;

  static std::vector<Bone> read(const pugi::xml_node& rig, std::string_view view);
};

class Motion {
 public:
  Motion(const pugi::xml_node& action, std::string_view view);

  int ms() const { return m_ms; }
  int step() const { return m_step; }

  struct Pose {
    double turn = 0, x = 0, y = 0, scaleX = 1, scaleY = 1, nearer = 0;
    std::string show;  // "": as the bone says
  };
  Pose at(const std::string& bone, int ms) const;

 private:
  int m_ms, m_step;
  std::map<std::string, std::map<int, Pose>> m_keys;  // by bone and ms; those of a loop go on around its ends
};

// Where a bone lies on the one it hangs on.
kv_Matrix placeOf(const Bone& bone, const Motion::Pose& pose);

// Where a point of a bone lies, from the place on which the puppet stands.
kv_Point onGround(const std::vector<Bone>& bones, const Bone& bone, const Motion& motion, int ms, kv_Point point);

// How far the lowest sole would be below the ground.
double sunk(const std::vector<Bone>& bones, const Motion& motion, int ms);
