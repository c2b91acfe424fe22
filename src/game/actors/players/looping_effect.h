#pragma once

#include <string>

#include "objects/ref.h"

class kv_IRenderer;
class kv_Resource_SeqEffect2;
struct kv_EffectArgs;

// An effect file that its holder advances and draws, so that no limit of the effect manager drops it. A change of scene
// or sector disposes of the instance, and load() makes it again. Without such a file it shows nothing.
class LoopingEffect {
 public:
  explicit LoopingEffect(std::string path);
  LoopingEffect(const LoopingEffect&) = delete;
  LoopingEffect& operator=(const LoopingEffect&) = delete;
  ~LoopingEffect();

  void load();  // one that is alive plays on
  void unload();
  void rewind(bool repeat);
  bool isReady() const;

  void update(double elapsed);
  void render(kv_IRenderer& renderer, kv_EffectArgs& args) const;

 private:
  const std::string m_path;
  kv_Ref<kv_Resource_SeqEffect2> m_instance;
};
