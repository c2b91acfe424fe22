#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/geometry.h"

namespace pugi {
class xml_node;
}

// The bones of a puppet and how an action moves them, described in XML:
//   <bone name="head" on="torso" at="0,-27" depth="40" show="head"/>            hangs on another one; shows a part
//   <bone name="hat" on="head" depth="46" slot="hat" entry="0"/>                what is worn there
//   <view name="back"><bone name="head" show="head_back"/></view>               what is different from another side
//   <action id="IDLE_000" ms="1600" step="100" loop="true">
//     <key at="0" head="0" torso="3"/>                                          degrees, clockwise
//     <key at="800" head="4,0,-1" torso="-3,0,0,1,1.02" face="0 face_blink"/>   …, moved by, scaled by, shown instead
//   </action>
// Between its keys a bone moves softly; one that no key names keeps still.

struct Bone {
  std::string name, on, show, slot;
  double x = 0, y = 0;
  int depth = 0, entry = -1;

  static std::vector<Bone> read(const pugi::xml_node& rig, std::string_view view);
};

class Motion {
 public:
  explicit Motion(const pugi::xml_node& action);

  int ms() const { return m_ms; }
  int step() const { return m_step; }

  struct Pose {
    double turn = 0, x = 0, y = 0, scaleX = 1, scaleY = 1;
    std::string show;  // "": as the bone says
  };
  Pose at(const std::string& bone, int ms) const;

 private:
  struct Key {
    int ms;
    Pose pose;
  };
  int m_ms, m_step;
  std::map<std::string, std::vector<Key>> m_keys;  // of each bone that moves; those of a loop go on around its ends
};

// Where a bone lies on the one it hangs on.
kv_Matrix placeOf(const Bone& bone, const Motion::Pose& pose);
