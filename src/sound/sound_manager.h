#pragma once

#include "objects/ref.h"

// Music and sounds. The client is silent yet.
class kv_SoundManager final : public kv_IBase {
 public:
  static inline kv_SoundManager* INST = nullptr;
  kv_SoundManager() { INST = this; }

  void Update(double) {}
  void DestoryForce() {}

 private:
  ~kv_SoundManager() override { INST = nullptr; }
};

// Makes room for voices and effects. Nothing plays yet.
class kv_SoundDuckingManager final : public kv_IBase {
 public:
  static inline kv_SoundDuckingManager* INST = nullptr;
  kv_SoundDuckingManager() { INST = this; }

  void Initialize() {}
  void Update(double) {}

 private:
  ~kv_SoundDuckingManager() override { INST = nullptr; }
};
