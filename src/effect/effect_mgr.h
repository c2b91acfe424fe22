#pragma once

#include <cstdint>
#include <string_view>

#include "objects/call.h"

class kv_ColorMatrix;
class kv_EffectOwner;
class kv_IRenderer;
class kv_Matrix3D;
struct kv_EffectArgs;

// Plays effects on their owners and on the screen. A play gives the effect's id, or REFUSED; either way its leaving
// callback runs exactly once. Depths are values of DepthType: owners draw `back` and `front`, the engine draws the
// screen's `bottom` and `top`. Matrices and colours are copied.
// No effect is known yet, so every play is refused.
class kv_EffectMgr final : public kv_IBase {
 public:
  static constexpr int REFUSED = -1;
  static inline kv_EffectMgr* INST = nullptr;
  kv_EffectMgr() { INST = this; }

  static std::uint32_t NextOwnerKey();
  static void ChangeOption(int /*quality*/) {}

  int PlayFromPath(kv_EffectOwner* owner, std::string_view path, int depthType, const kv_Matrix3D* matrix = nullptr,
                   const kv_ColorMatrix* color = nullptr, bool attachParts = false, bool repeat = false,
                   double timeScale = 1, kv_Call<> leaving = nullptr);
  int PlayFromKey(kv_EffectOwner* owner, int key, int depthType, const kv_Matrix3D* matrix = nullptr,
                  const kv_ColorMatrix* color = nullptr, bool attachParts = false, bool repeat = false,
                  double timeScale = 1, kv_Call<> leaving = nullptr);
  // The updater gets the elapsed seconds. Either function may be empty.
  int PlayProgramable(kv_EffectOwner* owner, int depthType, bool realTimer, kv_Call<double> updater,
                      kv_Call<kv_IRenderer&, kv_EffectArgs&> renderer, int durationMs);
  // `align` has bits of kv_EAlignType.
  int PlayScreenFromPath(std::string_view path, int depthType, int align, const kv_Matrix3D* matrix = nullptr,
                         const kv_ColorMatrix* color = nullptr, bool repeat = false, kv_Call<> leaving = nullptr);
  int PlayScreenFromKey(int key, int depthType, int align, const kv_Matrix3D* matrix = nullptr,
                        const kv_ColorMatrix* color = nullptr, bool attachParts = false, bool repeat = false,
                        kv_Call<> leaving = nullptr);

  void Stop(int /*id*/) {}  // any id will do
  void StopOwner(kv_EffectOwner*) {}
  void StopAll() {}
  bool IsExist(int /*id*/) const { return false; }
  bool IsHasOwner(const kv_EffectOwner*) const { return false; }
  bool IsHasDepthType(const kv_EffectOwner*, int /*depthType*/) const { return false; }
  int Length() const { return 0; }

  // Loading in advance. A scope is a UIInstanceScope.
  bool RegistFromPath(std::string_view) { return false; }
  bool RegistFromKey(int) { return false; }
  void RegistCaching_FromScope(int) {}
  void DestoryCacheFromScope(int) {}
  int LengthResource() const { return 0; }
  void DestoryForce() {}

  void Update(double /*elapsed*/) {}
  void Render(kv_IRenderer&, kv_EffectOwner*, int /*depthType*/) {}
  void RenderScreen(kv_IRenderer&, int /*depthType*/) {}
  bool Visible() const { return m_visible; }  // hidden effects play on
  void setVisible(bool visible) { m_visible = visible; }

 private:
  ~kv_EffectMgr() override { INST = nullptr; }

  bool m_visible = true;
};
