#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "platform/pictures/bitmap.h"
#include "render/program3d.h"
#include "render/quad_buffers.h"
#include "render/renderable.h"
#include "render/texture_source.h"

class kv_Context3DProxy;

// Every GPU object that must survive a lost context is made here. Its record goes to the caller, who draws with it and
// disposes it; the registry drops its device part when the context is lost and builds it again when there is a new one.
// It also holds the state that drawing code sets for the quads to come: the program and how textures are sampled.
class kv_Context3DManager final : public kv_IBase {
 public:
  static inline kv_Context3DManager* INST = nullptr;

  explicit kv_Context3DManager(kv_Ref<kv_Context3DProxy> contextProxy);
  void dispose() override;

  kv_Context3DProxy* CurrentContext3D() const { return m_pContext3DProxy.get(); }
  // While it is true, textures and buffers are still coming back, and nothing should be drawn.
  bool IsRecoveringBuffer();

  void Release(int handle);
  bool Has(int handle) const { return m_buffer.contains(handle); }
  kv_TextureProxy* GetTexture(int handle) const;
  std::string GetTextureURL(int handle) const;  // "" for one that is not from a file
  kv_VertexBuffer3DProxy* GetVertexBuffer(int handle) const;
  kv_IndexBuffer3DProxy* GetIndexBuffer(int handle) const;
  kv_Program3DProxy* GetProgram3D(int handle) const;

  // All of these give nothing when there is no context proxy.
  kv_Ref<kv_VertexBuffer3DProxy> CreateVertexBuffer3D(int data32pervertex);
  kv_Ref<kv_IndexBuffer3DProxy> CreateIndexBuffer3D();
  kv_Ref<kv_Program3DProxy> CreateProgram3D(const kv_IProgram3D& program);
  // The texture is empty when its picture could not be had. The caller keeps the bitmap as it is for as long as the
  // texture must survive a lost context. What is loaded is the same picture, fitted already.
  kv_Ref<kv_TextureProxy> CreateFromExistBitmapData(kv_Ref<platform::Bitmap> linkedBitmapData, kv_TextureFit fit = {},
                                                    kv_TextureCalls calls = {}, kv_LoadedPicture loaded = {});
  kv_Ref<kv_TextureProxy> CreateFromClass(std::function<kv_Ref<platform::Bitmap>()> make, kv_TextureFit fit = {},
                                          kv_TextureCalls calls = {});
  // What is at hand already is taken first. The texture is disposed of when there is no such picture.
  kv_Ref<kv_TextureProxy> CreateFromURL(std::string fromURL, kv_TextureFit fit = {}, kv_LoadedPicture loaded = {});
  kv_Ref<kv_TextureProxy> CreateFromAtfURL(std::string atfURL, kv_Ref<kv_AtfFormat> loadedAtf = nullptr,
                                           kv_TextureCalls calls = {});
  // Empty until it was drawn, in a later frame.
  kv_Ref<kv_TextureProxy> CreateSnapshot(kv_TextureFromSnapshot::Scene scene, kv_TextureFit fit = {},
                                         kv_TextureCalls calls = {});
  // To draw into, with 4 bits a channel.
  kv_Ref<kv_TextureProxy> CreateTextureEmpty(int textureWidth, int textureHeight, bool isPremultipliedAlpha,
                                             kv_TextureCalls calls = {},
                                             kv_TextureToDrawInto::IsPainted isPainted = nullptr);

  // For developers: how much there is, and every texture as a PNG file with a report beside them.
  std::string toStringBuffer() const;
  void DbgSaveToFile(const std::string& targetDir) const;

  // --- The current program ---

  // Those of kv_Shader2DType and the renderer's own.
  const std::array<kv_Ref<kv_Program3DProxy>, kv_IProgram3D::COUNT>& Programs() const { return m_listProgram; }
  int CurrentProgramType() const { return m_programType; }
  kv_Program3DProxy* CurrentProgram() const { return m_listProgram[std::size_t(m_programType)].get(); }
  // Each call is paired with one of SetProgramBefore, whatever it answers: true when the program changed.
  bool SetProgramType(int shader2DType);
  void SetProgramBefore();

  // --- How textures are sampled: a word of kv_Context3DVars ---

  void SetContext3DVar(std::uint32_t context3DVar) {
    m_currentVars = kv_Context3DVars::SetVar(m_currentVars, context3DVar);
  }
  std::uint32_t CurrentVars() const { return m_currentVars; }
  std::uint32_t TextureFilter() const { return kv_Context3DVars::GetFilter(m_currentVars); }
  std::uint32_t TextureRepeat() const { return kv_Context3DVars::GetRepeat(m_currentVars); }
  std::uint32_t TextureMipmap() const { return kv_Context3DVars::GetMipmap(m_currentVars); }
  void SetTextureFormat(const kv_TextureProxy& texture) {
    m_currentVars = kv_Context3DVars::WithFormat(m_currentVars, texture.formatVars());
  }

  // Before anything is drawn: program, sampling and the render stacks as they are at first. An error may have ended the
  // last frame between a change and its end.
  void ResetDrawingState();

 private:
  struct Entry {
    kv_Ref<kv_Buffer3DProxy> object;
    kv_Ref<kv_TextureSource> source;  // of textures
  };
  int nextHandle();
  int nextProgramHandle() const;
  template <class T>
  kv_Ref<T> add(int handle, kv_Ref<T> object);
  kv_Ref<kv_TextureProxy> addTexture(kv_Ref<kv_TextureSource> source);
  void restore(const Entry& entry);
  template <class T>
  T* get(int handle, int type) const;
  std::vector<int> handles() const;
  void OnDisposed();
  void OnRecreated();

  kv_Ref<kv_Context3DProxy> m_pContext3DProxy;
  // By handle, which is the order of creation, the programs first: they are rebuilt in it.
  std::map<int, Entry> m_buffer;
  int m_otherNext = 0;
  int m_iDisposed = 0, m_iRecreated = 0;
  std::uint32_t m_currentVars = kv_Context3DVars::DefaultVars;
  int m_programType = 0;
  std::vector<int> m_programTypesBelow;
  std::array<kv_Ref<kv_Program3DProxy>, kv_IProgram3D::COUNT> m_listProgram;
};

// Selects a program of kv_Shader2DType for as long as it lives.
class kv_PushedProgram {
 public:
  explicit kv_PushedProgram(int type) { kv_Context3DManager::INST->SetProgramType(type); }
  ~kv_PushedProgram() { kv_Context3DManager::INST->SetProgramBefore(); }
  kv_PushedProgram(const kv_PushedProgram&) = delete;
  kv_PushedProgram& operator=(const kv_PushedProgram&) = delete;
};
