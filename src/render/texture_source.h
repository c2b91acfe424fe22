#pragma once

#include <functional>
#include <memory>
#include <string>

#include "base/maths/geometry.h"
#include "objects/call.h"
#include "render/atf_format.h"
#include "render/picture_loader.h"
#include "render/texture_proxy.h"

// Told to whoever asked for a texture, with its handle: whenever it was built, also when that failed, and whenever it
// went with a lost context.
struct kv_TextureCalls {
  kv_Call<int> restored, disposed;
};

// Where a registered texture gets its picture from, at its creation and again after every lost context.
class kv_TextureSource : public kv_IBase {
 public:
  // Fills the texture, at once or when the picture has arrived.
  virtual void build(platform::GpuContext& context) = 0;
  // Whether the picture is still on its way. What could not be built is no longer waited for.
  virtual bool isComing() { return false; }
  virtual std::string url() const { return ""; }

  void attach(kv_Ref<kv_TextureProxy> texture) { m_texture = std::move(texture); }
  void tellDisposed() { m_calls.disposed(m_texture->Handle()); }
  void dispose() override;

 protected:
  explicit kv_TextureSource(kv_TextureCalls calls) : m_calls(std::move(calls)) {}
  void tellRestored() { m_calls.restored(m_texture->Handle()); }
  kv_Ref<kv_TextureProxy> m_texture;

 private:
  kv_TextureCalls m_calls;
};

// A picture that is at hand, or is made anew each time.
class kv_TextureFromBitmap final : public kv_TextureSource {
 public:
  using Make = std::function<kv_Ref<platform::Bitmap>()>;
  kv_TextureFromBitmap(Make make, kv_TextureFit fit, kv_TextureCalls calls, kv_LoadedPicture loaded = {})
      : kv_TextureSource(std::move(calls)), m_make(std::move(make)), m_fit(fit), m_loaded(std::move(loaded)) {}
  void build(platform::GpuContext& context) override;

 private:
  const Make m_make;
  const kv_TextureFit m_fit;
  kv_LoadedPicture m_loaded;  // the same, if it has been fitted already: until it is in the texture
};

// A picture file. It is read again after a loss rather than kept.
class kv_TextureFromFile final : public kv_TextureSource {
 public:
  kv_TextureFromFile(std::string url, kv_TextureFit fit, kv_LoadedPicture loaded)
      : kv_TextureSource({}), m_sourceURL(std::move(url)), m_fit(fit), m_loaded(std::move(loaded)) {}
  void build(platform::GpuContext& context) override;
  bool isComing() override { return m_isLoading; }
  std::string url() const override { return m_sourceURL; }

 private:
  void load();
  void take(kv_LoadedPicture& picture);
  const std::string m_sourceURL;
  const kv_TextureFit m_fit;
  kv_LoadedPicture m_loaded;  // until it is in the texture
  bool m_isLoading = false;
};

// A texture file. It is read again after a loss rather than kept.
class kv_TextureFromAtf final : public kv_TextureSource {
 public:
  kv_TextureFromAtf(std::string url, kv_Ref<kv_AtfFormat> loaded, kv_TextureCalls calls)
      : kv_TextureSource(std::move(calls)), m_sourceURL(std::move(url)), m_loaded(std::move(loaded)) {}
  void build(platform::GpuContext& context) override;
  std::string url() const override { return m_sourceURL; }

 private:
  const std::string m_sourceURL;
  kv_Ref<kv_AtfFormat> m_loaded;
};

// A blank texture to draw into. Its owner paints it again when it is told that it was restored, and answers whether
// that is done.
class kv_TextureToDrawInto final : public kv_TextureSource {
 public:
  using IsPainted = kv_Call<int, bool&>;
  kv_TextureToDrawInto(int width, int height, bool isPremultipliedAlpha, IsPainted isPainted, kv_TextureCalls calls)
      : kv_TextureSource(std::move(calls)),
        m_width(width),
        m_height(height),
        m_isPremultipliedAlpha(isPremultipliedAlpha),
        m_isPainted(std::move(isPainted)) {}
  void build(platform::GpuContext& context) override;
  bool isComing() override;

 private:
  const int m_width, m_height;
  const bool m_isPremultipliedAlpha;
  const IsPainted m_isPainted;
};

// What something draws. It is drawn in a later frame, and nobody waits for it after a loss.
class kv_TextureFromSnapshot final : public kv_TextureSource {
 public:
  // Gives another picture for the one that was drawn, or none.
  using Filter = std::function<kv_Ref<platform::Bitmap>(platform::Bitmap&)>;
  struct Scene {
    kv_Ref<kv_IRenderable> target;
    std::shared_ptr<const kv_IRenderableArgs> args;
    kv_Rectangle bounds;
    Filter filter;
  };
  kv_TextureFromSnapshot(Scene scene, kv_TextureFit fit, kv_TextureCalls calls)
      : kv_TextureSource(std::move(calls)), m_scene(std::move(scene)), m_fit(fit) {}
  void build(platform::GpuContext& context) override;
  void dispose() override;

 private:
  void ask();
  void take(platform::Bitmap& drawn);
  Scene m_scene;
  const kv_TextureFit m_fit;
  bool m_isAsked = false;
};

// Nothing, and a report, when the picture has no possible size or there is no memory for it.
kv_Ref<platform::GpuTexture> kv_CreateTexture(platform::GpuContext& context, const kv_LoadedPicture& picture);
kv_Ref<platform::GpuTexture> kv_CreateTexture(platform::GpuContext& context, const platform::Bitmap& bitmap,
                                              const kv_TextureFit& fit = {});
