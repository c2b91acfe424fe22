#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

#include "effect/effect_cache.h"
#include "effect/effect_play.h"
#include "objects/blocks.h"
#include "objects/client_state.h"

class kv_EffectOwner;
class kv_IEffectable;
class kv_IRenderer;
struct kv_EffectArgs;

// Plays effects on their owners and on the screen. A play gives the effect's id, or REFUSED; either way its leaving
// callback runs exactly once. Depths are values of DepthType: owners draw `back` and `front`, the engine draws the
// screen's `bottom` and `top`.
//
// A leaving callback may play and stop effects. It runs at the end of the update in which its effect has ended, or
// within the call that stops it. After a refusal it runs at once for the screen, for a file that is known to be broken
// and for one owner too many; else by a late call.
class kv_EffectMgr final : public kv_IBase {
 public:
  static constexpr int REFUSED = -1;
  static constexpr int MAX_OWNER = 96;                  // with effects at one time
  static inline int& MAX_EFFECT = kv_ClientState(192);  // programmable ones may exceed it by 128
  static inline kv_EffectMgr* INST = nullptr;

  kv_EffectMgr();
  void dispose() override;  // calls nobody back

  static std::uint32_t NextOwnerKey();
  static void ChangeOption(int quality);  // the rendering quality sets MAX_EFFECT

  int PlayFromPath(kv_EffectOwner* owner, std::string_view path, int depthType, kv_EffectPlay how = {});
  int PlayFromKey(kv_EffectOwner* owner, int key, int depthType, kv_EffectPlay how = {});
  // The updater gets the elapsed seconds. Either function may be empty.
  int PlayProgramable(kv_EffectOwner* owner, int depthType, bool realTimer, kv_Call<double> updater,
                      kv_Call<kv_IRenderer&, kv_EffectArgs&> renderer, int durationMs);
  // `align` has bits of kv_EAlignType.
  int PlayScreenFromPath(std::string_view path, int depthType, int align, kv_EffectPlay how = {});
  int PlayScreenFromKey(int key, int depthType, int align, kv_EffectPlay how = {});

  void Stop(int id);  // any id will do
  void StopOwner(kv_EffectOwner* owner);
  void StopAll();  // but not those that leaving callbacks start meanwhile
  bool IsExist(int id) const;
  bool IsHasOwner(const kv_EffectOwner* owner) const;  // may outlast its last effect by an update or a drawing
  bool IsHasDepthType(const kv_EffectOwner* owner, int depthType) const;
  int Length() const { return int(m_live.size()); }

  // Loading in advance. A scope is a UIInstanceScope.
  bool RegistFromPath(std::string_view path);
  bool RegistFromKey(int key);
  void RegistCaching_FromScope(int scope);
  void DestoryCacheFromScope(int) {}  // a place that is left calls DestoryForce()
  int LengthResource() const { return m_cache.size(); }

  void DestoryForce();           // stops everything and empties the cache
  kv_Call<> clearEntityEffects;  // its first step: bullets and ground effects live in a higher room

  void Update(double elapsed);
  // It pushes nothing, so that an effect can change the matrix and colour in which its owner goes on drawing.
  void Render(kv_IRenderer& renderer, kv_EffectOwner* owner, int depthType);
  void RenderScreen(kv_IRenderer& renderer, int depthType);
  bool Visible() const { return m_visible; }  // hidden effects play on
  void setVisible(bool visible) { m_visible = visible; }

 private:
  static constexpr std::size_t DEPTHS = 5;
  using Effects = std::vector<kv_Ref<kv_IEffectable>, kv_Blocks::Allocator<kv_Ref<kv_IEffectable>>>;
  struct Buffer {  // the effects of one owner
    kv_EffectOwner* owner = nullptr;
    std::array<Effects, DEPTHS> lists;
    std::array<bool, DEPTHS> isUnsorted{};
  };
  struct Live {
    int id;
    kv_Ref<kv_IEffectable> effect;
    Effects* list;  // into which it was put
    kv_EffectCache::Loan loan;
  };
  struct Sequence;
  class ScreenOwner;

  ~kv_EffectMgr() override;

  bool admits(const kv_EffectOwner* owner, int depthType, int limit) const;
  int playOnOwner(kv_EffectOwner* owner, int depthType, Sequence sequence);
  int play(kv_EffectOwner& owner, int depthType, Sequence sequence, kv_EffectCache::Loan loan);
  int enter(kv_EffectOwner& owner, int depthType, const kv_Ref<kv_IEffectable>& effect, kv_EffectCache::Loan loan);
  Buffer* takeBuffer(kv_EffectOwner& owner);
  static void releaseIfEmpty(Buffer& buffer);
  void forgetAll();

  kv_EffectCache m_cache;
  std::array<Buffer, MAX_OWNER> m_buffers;
  std::vector<Live> m_live;  // in the order of their plays
  Effects m_walking;         // storage of the last update
  std::unique_ptr<ScreenOwner> m_screen;
  std::int64_t m_previousRealTick;
  bool m_visible = true;
};
