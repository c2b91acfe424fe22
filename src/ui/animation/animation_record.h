#pragma once

#include <string>
#include <vector>

#include "ui/animation/animation.h"

class kv_CustomIdProvider;

// An animation as a document holds it: objects, which have a track for each property, which has keyframes. Controls are
// named by their custom ids, so the layer must know them. This is also the short way to give a control one in code:
//   kv_AnimationRecord{.name = "OPEN", .objects = {{.tracks = {{"LocalColor.MA", {{150, 0, 1}}}}}}}.insertInto(layer);
struct kv_AnimationRecord {
  static constexpr const char* THIS = "this";  // as an owner the layer, as an object the owner

  struct Keyframe {
    double duration = 0;
    double begin = 0, end = 0;  // a track of values has only the first
    std::string easing = "linear";
    bool isBeginFixed = true, isEndFixed = true;  // else an offset from the property's present value
  };
  struct Track {
    std::string path;
    std::vector<Keyframe> keyframes;
    bool isTween = true;
  };
  struct Object {
    std::string name = THIS;  // empty: only the finder's
    std::string finder = {};  // of the owner (core/property.h)
    std::vector<Track> tracks;
  };

  int id = -1;
  std::string name = {};
  std::string owner = THIS;
  std::vector<Object> objects = {};
  std::vector<kv_AnimationTrigger> triggers = {};

  // Builds it into its owner's animator. An owner, an object or a finder that is not there is a miss.
  void insertInto(kv_CustomIdProvider& layer) const;
  static kv_CoreControl* findOwner(kv_CustomIdProvider& layer, const std::string& owner);

  // Of a tree of composite, composites, sequences and keyframes. It leaves out what is empty or has another shape.
  static kv_AnimationRecord of(const kv_CompositeAnimation& animation, std::string owner);
};
