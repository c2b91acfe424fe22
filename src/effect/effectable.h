#pragma once

#include <cstdint>
#include <optional>

#include "base/maths/matrix3d.h"
#include "effect/effect_play.h"
#include "render/color_matrix.h"

// The two kinds of playing effect, as kv_EffectMgr holds them. Everybody else knows them by their ids.

class kv_IEffectOwner;
class kv_IRenderer;
class kv_Resource_SeqEffect2;
struct kv_EffectArgs;

enum class kv_EffectType { Sequence, Programable };

class kv_IEffectable : public kv_IBase, public kv_Blocks::Pooled {
 public:
  int ID() const { return m_id; }
  kv_IEffectOwner* Owner() const { return m_owner; }
  int Priority() const { return m_priority; }  // a higher one is drawn first
  bool UsingRealTimer() const { return m_usesRealTimer; }
  void setUsingRealTimer(bool real) { m_usesRealTimer = real; }

  virtual kv_EffectType Type() const = 0;
  virtual kv_Resource_SeqEffect2* Resource() const { return nullptr; }
  virtual const kv_Matrix3D* LocalMatrix() const { return nullptr; }
  virtual const kv_ColorMatrix* LocalColor() const { return nullptr; }
  virtual bool AttachParts() const { return false; }

  virtual bool Enter() { return true; }  // false refuses it
  virtual void Update(double elapsed) = 0;
  virtual void Render(kv_IRenderer& renderer, kv_EffectArgs& args) = 0;
  virtual bool IsEnd() const = 0;
  virtual void Leave() {}  // at its release

 protected:
  kv_IEffectable(int id, kv_IEffectOwner* owner) : m_id(id), m_owner(owner) {}
  void setPriority(int priority) { m_priority = priority; }

 private:
  const int m_id;
  kv_IEffectOwner* const m_owner;
  int m_priority = -1;
  bool m_usesRealTimer = false;
};

// Plays an effect file. One whose file comes late catches up with the game time that it has waited.
class kv_SeqEff final : public kv_IEffectable {
 public:
  kv_SeqEff(int id, kv_IEffectOwner* owner, kv_Ref<kv_Resource_SeqEffect2> instance, kv_EffectPlay how);
  void dispose() override;

  kv_EffectType Type() const override { return kv_EffectType::Sequence; }
  kv_Resource_SeqEffect2* Resource() const override { return m_instance.get(); }
  const kv_Matrix3D* LocalMatrix() const override { return m_matrix ? &*m_matrix : nullptr; }
  const kv_ColorMatrix* LocalColor() const override { return m_color ? &*m_color : nullptr; }
  bool AttachParts() const override { return m_attachParts; }

  bool Enter() override;
  void Update(double elapsed) override;
  void Render(kv_IRenderer& renderer, kv_EffectArgs& args) override;
  bool IsEnd() const override;
  void Leave() override;

 private:
  void start(std::int64_t waitedMs);

  kv_Ref<kv_Resource_SeqEffect2> m_instance;
  std::optional<kv_Matrix3D> m_matrix;
  std::optional<kv_ColorMatrix> m_color;
  const bool m_attachParts, m_repeat;
  bool m_isLoaded = false;
  const double m_timeScale;
  kv_Call<> m_leaving;
};

// Runs its caller's functions. Its duration passes on the game clock, even if it is updated by the real one.
class kv_ProgramableEffect final : public kv_IEffectable {
 public:
  kv_ProgramableEffect(int id, kv_IEffectOwner* owner, bool realTimer) : kv_IEffectable(id, owner) {
    setUsingRealTimer(realTimer);
  }
  void Reset(kv_Call<double> updater, kv_Call<kv_IRenderer&, kv_EffectArgs&> renderer, int durationMs);

  kv_EffectType Type() const override { return kv_EffectType::Programable; }
  void Update(double elapsed) override;
  void Render(kv_IRenderer& renderer, kv_EffectArgs& args) override;
  bool IsEnd() const override;

 private:
  kv_Call<double> m_updater;
  kv_Call<kv_IRenderer&, kv_EffectArgs&> m_renderer;
  std::int64_t m_endTick = 0;
};
