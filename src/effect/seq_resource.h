#pragma once

#include "base/maths/matrix3d.h"
#include "effect/seq_file.h"
#include "objects/blocks.h"
#include "render/color_matrix.h"
#include "render/renderable.h"
#include "resource/resource.h"

// Sequence effects as resources (SEQ_EFF2). The core is ready when its layers' materials have loaded too. Each instance
// has a time and a random variant of its own. Most are played through kv_EffectMgr; bullets hold theirs themselves.

struct kv_EffectMetaType;

class kv_Resource_CoreSeqEffect2 final : public kv_Resource_Core {
 public:
  static constexpr std::string_view MAGIC = kv_EngineFormats::KEFF.magic;
  static constexpr std::uint32_t CURRENT_VERSION = 0x020605, VERSION_2_5_0 = 0x020500;

  using kv_Resource_Core::kv_Resource_Core;
  void dispose() override;

  const kv_SeqEffFile& File() const { return m_file; }  // which writes both forms
  const std::vector<kv_SeqEff_Layer>& Layers() const { return m_file.layers; }
  int GetLayerCount() const { return int(Layers().size()); }
  int EndMs() const { return m_endMs; }
  kv_Rectangle ViewBox() const { return {0, 0, double(m_file.width), double(m_file.height)}; }
  bool SimpleBlending() const;  // every layer blends normally

 protected:
  bool Deserialize(const kv_Content& content) override;

 private:
  kv_SeqEffFile m_file;
  int m_endMs = 0;
};

// Until its core is ready it neither advances nor draws.
class kv_Resource_SeqEffect2 final : public kv_Resource_Inst,
                                     public kv_IRenderable,
                                     public kv_IRenderableProperty,
                                     public kv_Blocks::Pooled {
 public:
  explicit kv_Resource_SeqEffect2(Args args) : kv_Resource_Inst(std::move(args)) { Reset(); }
  kv_Resource_CoreSeqEffect2* Core() const { return static_cast<kv_Resource_CoreSeqEffect2*>(core()); }
  bool isReady() const { return Core() && Core()->IsTag(kv_VitalType::READY); }

  void Reset(bool repeat = false);  // to its start, in a new variant
  int CurrentMs() const { return int(m_micros / 1000); }
  bool Repeat() const { return m_repeats; }
  void setRepeat(bool repeat) { m_repeats = repeat; }
  bool IsEnd() const { return !m_repeats && CurrentMs() >= (Core() ? Core()->EndMs() : 0); }
  void Update(double elapsed);

  // It writes its time and variant into the args, which must be kv_EffectArgs.
  void Render(kv_IRenderer& renderer, kv_EffectArgs& args) const;
  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;

  // For whoever holds it: drawing uses those of the args.
  const kv_Matrix3D& LocalMatrix() const override { return m_matrix; }
  void setLocalMatrix(const kv_Matrix3D& matrix) override { m_matrix = matrix; }
  const kv_ColorMatrix& LocalColor() const override { return m_color; }
  void setLocalColor(const kv_ColorMatrix& color) override { m_color = color; }

 private:
  std::int64_t m_micros = 0;  // a slow effect advances by less than a millisecond a frame
  bool m_repeats = false;
  int m_rounds = 0, m_variant = 0;
  kv_Matrix3D m_matrix;
  kv_ColorMatrix m_color;
};

// A row of the effect table with an instance of its file, which is null when there is no such file.
class kv_ResourceMetaEffect final : public kv_IBase, public kv_Blocks::Pooled {
 public:
  explicit kv_ResourceMetaEffect(const kv_EffectMetaType& row);
  void dispose() override;

  const kv_EffectMetaType* m_pMetaInfo;
  kv_Ref<kv_Resource_SeqEffect2> m_Resource;
};
