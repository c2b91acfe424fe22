#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/time/transitions.h"
#include "effect/effect_args.h"
#include "objects/ref.h"
#include "render/draw_modes.h"

class kv_ByteReader;
class kv_ByteWriter;
class kv_IRenderer;
class kv_Resource_Material;
namespace pugi {
class xml_node;
}

// Place and colour of a layer at one moment: scaled, then turned clockwise, then moved. y points down.
struct kv_SeqEffPose {
  float x = 0, y = 0, scaleX = 1, scaleY = 1, degrees = 0;
  float red = 1, green = 1, blue = 1, alpha = 1;
  float addRed = 0, addGreen = 0, addBlue = 0;  // a full channel is 1
};

struct kv_SeqEffKey {
  int ms = 0;  // in the time of the effect
  kv_SeqEffPose pose;
  std::string easing{kv_Transitions::LINEAR};  // of the way to the next key
  kv_Easing ease = nullptr;                    // its function, once the key has been read
};

// One timed piece of a sequence effect. Its pose applies first, then the effect's own matrix and colour, then the parts
// origin if the effect is attached.
struct kv_SeqEff_Layer {
  enum Type : int {
    PICTURE = 1,  // draws, and leaves the stacks as it found them
    OWNER = 2     // draws nothing, and leaves its place and colour on the stacks for all that is drawn after it
  };
  static constexpr int VARIANTS = 5, EVERY_VARIANT = (1 << VARIANTS) - 1;

  int LayerType() const { return type; }
  int EndMs() const { return endMs; }
  int BlendMode() const { return blend; }

  // False for an unknown type or blend mode, times or keys out of order, or a number that is not finite. In XML the
  // element names the type; in binary files it stands before the record, and is set by then.
  bool DeserializeBinarys(kv_ByteReader& in);
  bool DeserializeXMLs(const pugi::xml_node& element);
  void SerializeBinarys(kv_ByteWriter& out) const;
  void SerializeXMLs(pugi::xml_node layers) const;  // appends its element

  // Most layers of a burst belong to another variant: they cost no call.
  void Render(kv_IRenderer& renderer, const kv_EffectArgs& args) const {
    if (variants >> args.m_iRandomize & 1 && args.m_CurrentMs >= beginMs && args.m_CurrentMs <= endMs)
      show(renderer, args);
  }

  int type = PICTURE;
  int beginMs = 0, endMs = 0;      // it shows at both
  int variants = EVERY_VARIANT;    // a bit for each in which it shows
  std::vector<kv_SeqEffKey> keys;  // the first holds before its time, the last after it

  // Of a picture.
  std::string materialPath;  // without one it fills a rectangle of this size
  int width = 0, height = 0;
  float pivotX = 0, pivotY = 0;
  int firstCell = 0, cells = 1, cellMs = 0;  // shown in turn, round and round
  int blend = kv_BlendMode::Normal;
  kv_Ref<kv_Resource_Material> material;  // whoever loads the file asks for it

 private:
  bool accept();
  void show(kv_IRenderer& renderer, const kv_EffectArgs& args) const;
  kv_SeqEffPose poseAt(int ms) const;
  void draw(kv_IRenderer& renderer, int ms) const;
};
