#pragma once

#include <cstdint>
#include <memory>

class kv_IRenderer;
struct kv_EffectArgs;

// Whoever effects play on: a control, an entity, a scene, the screen. It draws them at fixed points of its own drawing,
// so that they move with it.
class kv_IEffectOwner {
 public:
  virtual std::uint32_t OwnerKey() const = 0;         // never changes, and no other owner has it
  virtual kv_EffectArgs& GetArgs(int depthType) = 0;  // its one record, set to this DepthType

 protected:
  ~kv_IEffectOwner() = default;
};

// What all owners share. Derive from it beside kv_IBase, and call disposeEffects() first in dispose().
class kv_EffectOwner : public kv_IEffectOwner {
 public:
  kv_EffectOwner(const kv_EffectOwner&) = delete;
  kv_EffectOwner& operator=(const kv_EffectOwner&) = delete;

  std::uint32_t OwnerKey() const final { return m_ownerKey; }
  kv_EffectArgs& GetArgs(int depthType) override;

  bool acceptsEffects() const { return m_acceptsEffects; }  // until it is disposed
  // Both cost one test for an owner without effects. Those of DepthType::back may change the current matrix and colour.
  bool hasEffects(int depthType) const { return m_buffer != NO_BUFFER && holds(depthType); }
  void renderEffects(kv_IRenderer& renderer, int depthType) {
    if (m_buffer != NO_BUFFER) draw(renderer, depthType);
  }

 protected:
  kv_EffectOwner();
  ~kv_EffectOwner();

  void disposeEffects();  // stops them, which runs their leaving callbacks, and takes no new ones

 private:
  friend class kv_EffectMgr;
  static constexpr int NO_BUFFER = -1;

  bool holds(int depthType) const;
  void draw(kv_IRenderer& renderer, int depthType);

  std::unique_ptr<kv_EffectArgs> m_args;  // made when first asked for
  const std::uint32_t m_ownerKey;
  int m_buffer = NO_BUFFER;  // where the manager keeps its effects; only the manager sets it
  bool m_acceptsEffects = true;
};
