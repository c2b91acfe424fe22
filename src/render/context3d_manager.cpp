/*
 * Keeps a map from handles to GPU records, with a source beside each texture that can build it
 * again. The Create methods enter a record and pass it to restore, which builds it if there is an
 * active context; otherwise it waits in the map for OnRecreated. After a loss OnDisposed drops the
 * device parts, and IsRecoveringBuffer holds drawing back until no source is still coming. Owners
 * called on the way may change the map, so the walks that build or drop look each handle up again.
 * The program stack and the sampling word are independent of the map.
 */
#include "render/context3d_manager.h"

#include <fmt/format.h>

#include <ranges>
#include <stdexcept>

#include "base/pictures/bitmap_helper.h"
#include "platform/files.h"
#include "platform/trace.h"
#include "render/context3d_proxy.h"
#include "render/render_stacks.h"

namespace {

// Programs have the handles below, as many as fit into the key of a shader variant.
constexpr int PROGRAM_MAX = 64, RESERVED = 256;
constexpr int LAST_HANDLE = 0x7FFFFFFF;

std::string toString(const kv_Buffer3DProxy& object) {
  // BufferType() is the index here, so the order must be that of the type numbers; toStringBuffer
  // relies on the same order. A program shows no volume.
  constexpr std::pair<const char*, const char*> KINDS[] = {
      {"TextureProxy", "\tTex "}, {"VertexProxy", "\tVB "}, {"IndexProxy", "\tIB "}, {"ProgramProxy", nullptr}};
  const auto& [kind, volume] = KINDS[object.BufferType()];
  const std::string text = fmt::format("handle : {}\ttype : {}", object.Handle(), kind);
  return volume ? text + volume + std::to_string(object.volume()) : text;
}

}  // namespace

kv_Context3DManager::kv_Context3DManager(kv_Ref<kv_Context3DProxy> contextProxy)
    : m_pContext3DProxy(std::move(contextProxy)) {
  INST = this;
  if (!m_pContext3DProxy) return;
  m_pContext3DProxy->addEventListener<&kv_Context3DManager::OnDisposed>(kv_Context3DEvent::CONTEXT3D_DISPOSED, this);
  m_pContext3DProxy->addEventListener<&kv_Context3DManager::OnRecreated>(kv_Context3DEvent::CONTEXT3D_RECREATED, this);
  // The map is still empty, so these get the handles 0, 1, 2 and so on, in the order of
  // kv_IProgram3D::of.
  for (int i = 0; i < kv_IProgram3D::COUNT; ++i) m_listProgram[std::size_t(i)] = CreateProgram3D(kv_IProgram3D::of(i));
}

void kv_Context3DManager::dispose() {
  if (m_pContext3DProxy) {
    m_pContext3DProxy->removeEventListener<&kv_Context3DManager::OnDisposed>(kv_Context3DEvent::CONTEXT3D_DISPOSED,
                                                                             this);
    m_pContext3DProxy->removeEventListener<&kv_Context3DManager::OnRecreated>(kv_Context3DEvent::CONTEXT3D_RECREATED,
                                                                              this);
  }
  // Highest handle first, so the programs go last. If disposing of one has already released
  // another, Release finds nothing for it and returns.
  for (const int handle : handles() | std::views::reverse) Release(handle);
  m_pContext3DProxy = nullptr;
  m_listProgram = {};
  if (INST == this) INST = nullptr;
  kv_IBase::dispose();
}

// --- Entries ---

int kv_Context3DManager::nextHandle() {
  // Counts 256, 257 and so on. After 0x7FFFFFFE it starts at 256 again, so the sum never overflows
  // an int, and the loop steps over handles still in use.
  int handle;
  do {
    handle = RESERVED + m_otherNext;
    m_otherNext = (m_otherNext + 1) % (LAST_HANDLE - RESERVED);
  } while (Has(handle));
  return handle;
}

int kv_Context3DManager::nextProgramHandle() const {
  for (int handle = 0; handle <= PROGRAM_MAX; ++handle)
    if (!Has(handle)) return handle;
  throw std::length_error("program max error!");
}

template <class T>
kv_Ref<T> kv_Context3DManager::add(int handle, kv_Ref<T> object) {
  // Entered first, then built: a record that could not be built is still returned and is tried
  // again at the next OnRecreated.
  restore(m_buffer.emplace(handle, Entry{object, nullptr}).first->second);
  return object;
}

kv_Ref<kv_TextureProxy> kv_Context3DManager::addTexture(kv_Ref<kv_TextureSource> source) {
  if (!m_pContext3DProxy) return nullptr;
  const int handle = nextHandle();
  const auto texture = kv_Make<kv_TextureProxy>(handle);
  source->attach(texture);
  // Building may call the owner, who may release this handle. The local entry keeps texture and
  // source alive until restore is through.
  const Entry entry{texture, std::move(source)};
  m_buffer.emplace(handle, entry);
  restore(entry);
  return texture;
}

kv_Ref<kv_VertexBuffer3DProxy> kv_Context3DManager::CreateVertexBuffer3D(int data32pervertex) {
  if (!m_pContext3DProxy) return nullptr;
  const int handle = nextHandle();
  return add(handle, kv_Make<kv_VertexBuffer3DProxy>(handle, data32pervertex));
}

kv_Ref<kv_IndexBuffer3DProxy> kv_Context3DManager::CreateIndexBuffer3D() {
  if (!m_pContext3DProxy) return nullptr;
  const int handle = nextHandle();
  return add(handle, kv_Make<kv_IndexBuffer3DProxy>(handle));
}

kv_Ref<kv_Program3DProxy> kv_Context3DManager::CreateProgram3D(const kv_IProgram3D& program) {
  if (!m_pContext3DProxy) return nullptr;
  const int handle = nextProgramHandle();
  return add(handle, kv_Make<kv_Program3DProxy>(handle, *m_pContext3DProxy, program));
}

kv_Ref<kv_TextureProxy> kv_Context3DManager::CreateFromExistBitmapData(kv_Ref<platform::Bitmap> linkedBitmapData,
                                                                       kv_TextureFit fit, kv_TextureCalls calls,
                                                                       kv_LoadedPicture loaded) {
  if (!linkedBitmapData) return nullptr;
  // The lambda holds a reference to the bitmap, so the source can ask for it again after a lost
  // context.
  return addTexture(kv_Make<kv_TextureFromBitmap>([bitmap = std::move(linkedBitmapData)] { return bitmap; }, fit,
                                                  std::move(calls), std::move(loaded)));
}

kv_Ref<kv_TextureProxy> kv_Context3DManager::CreateFromClass(std::function<kv_Ref<platform::Bitmap>()> make,
                                                             kv_TextureFit fit, kv_TextureCalls calls) {
  return addTexture(kv_Make<kv_TextureFromBitmap>(std::move(make), fit, std::move(calls)));
}

kv_Ref<kv_TextureProxy> kv_Context3DManager::CreateFromURL(std::string fromURL, kv_TextureFit fit,
                                                           kv_LoadedPicture loaded) {
  return addTexture(kv_Make<kv_TextureFromFile>(std::move(fromURL), fit, std::move(loaded)));
}

kv_Ref<kv_TextureProxy> kv_Context3DManager::CreateFromAtfURL(std::string atfURL, kv_Ref<kv_AtfFormat> loadedAtf,
                                                              kv_TextureCalls calls) {
  return addTexture(kv_Make<kv_TextureFromAtf>(std::move(atfURL), std::move(loadedAtf), std::move(calls)));
}

kv_Ref<kv_TextureProxy> kv_Context3DManager::CreateSnapshot(kv_TextureFromSnapshot::Scene scene, kv_TextureFit fit,
                                                            kv_TextureCalls calls) {
  return addTexture(kv_Make<kv_TextureFromSnapshot>(std::move(scene), fit, std::move(calls)));
}

kv_Ref<kv_TextureProxy> kv_Context3DManager::CreateTextureEmpty(int textureWidth, int textureHeight,
                                                                bool isPremultipliedAlpha, kv_TextureCalls calls,
                                                                kv_TextureToDrawInto::IsPainted isPainted) {
  return addTexture(kv_Make<kv_TextureToDrawInto>(textureWidth, textureHeight, isPremultipliedAlpha,
                                                  std::move(isPainted), std::move(calls)));
}

void kv_Context3DManager::Release(int handle) {
  // Taken out of the map before anything is disposed of, so a disposal that leads back here with
  // the same handle finds nothing and ends.
  const auto released = m_buffer.extract(handle);
  if (!released) return;
  if (released.mapped().source) released.mapped().source->dispose();
  released.mapped().object->dispose();
}

template <class T>
T* kv_Context3DManager::get(int handle, int type) const {
  const auto found = m_buffer.find(handle);
  // The type is checked before the cast: the handle of a vertex buffer gives null in GetTexture,
  // just as an unknown handle does.
  if (found == m_buffer.end() || found->second.object->BufferType() != type) return nullptr;
  return static_cast<T*>(found->second.object.get());
}

kv_TextureProxy* kv_Context3DManager::GetTexture(int handle) const {
  return get<kv_TextureProxy>(handle, kv_Buffer3DProxyType::TextureProxy);
}
kv_VertexBuffer3DProxy* kv_Context3DManager::GetVertexBuffer(int handle) const {
  return get<kv_VertexBuffer3DProxy>(handle, kv_Buffer3DProxyType::VertexProxy);
}
kv_IndexBuffer3DProxy* kv_Context3DManager::GetIndexBuffer(int handle) const {
  return get<kv_IndexBuffer3DProxy>(handle, kv_Buffer3DProxyType::IndexProxy);
}
kv_Program3DProxy* kv_Context3DManager::GetProgram3D(int handle) const {
  return get<kv_Program3DProxy>(handle, kv_Buffer3DProxyType::ProgramProxy);
}
std::string kv_Context3DManager::GetTextureURL(int handle) const {
  return GetTexture(handle) ? m_buffer.at(handle).source->url() : "";
}

// --- Loss and recovery ---

// Building one calls its owner, who may make and release others meanwhile. So these walk the handles.
std::vector<int> kv_Context3DManager::handles() const {
  const auto keys = std::views::keys(m_buffer);
  return {keys.begin(), keys.end()};
}

void kv_Context3DManager::OnDisposed() {
  ++m_iDisposed;
  for (const int handle : handles() | std::views::reverse) {
    // An owner told earlier in this walk may have released this one. The entry is copied so that
    // both parts outlive a release from within tellDisposed. What owners make meanwhile is not in
    // the list and stays unbuilt until OnRecreated, since no context is active.
    if (!Has(handle)) continue;
    const Entry entry = m_buffer.at(handle);
    entry.object->disposeContext3D();
    if (entry.source) entry.source->tellDisposed();
  }
}

void kv_Context3DManager::OnRecreated() {
  // Lowest handle first, so programs are back before buffers and textures. What is made during the
  // walk is built by its own Create call.
  for (const int handle : handles())
    if (Has(handle)) restore(Entry(m_buffer.at(handle)));
}

// One that cannot be built is left out: neither the others nor the end of the recovery wait for it.
void kv_Context3DManager::restore(const Entry& entry) {
  platform::GpuContext* context = m_pContext3DProxy->ActiveContext3D();
  if (!context) return;
  try {
    if (entry.source) entry.source->build(*context);
    else entry.object->restoreContext3D();
  } catch (const std::exception& error) {
    platform::trace("[context] was not built: " + toString(*entry.object) + "\t" + error.what());
  }
}

bool kv_Context3DManager::IsRecoveringBuffer() {
  // isValid may itself notice a loss and run OnDisposed, so it has to come before the counters are
  // compared.
  if (!m_pContext3DProxy || !m_pContext3DProxy->isValid()) return true;
  // Before any loss both are 0, and pictures loading for the first time do not hold drawing back.
  // After one loss they are 1 and 0, and the sources are asked at each call until none is coming;
  // then both are 1 and the walk is spared.
  if (m_iDisposed == m_iRecreated) return false;
  for (const int handle : handles()) {
    const kv_Ref<kv_TextureSource> source = Has(handle) ? m_buffer.at(handle).source : nullptr;
    if (source && source->isComing()) return true;
  }
  m_iRecreated = m_iDisposed;
  return false;
}

// --- For developers ---

std::string kv_Context3DManager::toStringBuffer() const {
  std::array<std::int64_t, 4> volume{};
  for (const auto& [handle, entry] : m_buffer)
    volume[std::size_t(entry.object->BufferType())] += entry.object->volume();
  const auto [textures, vertices, indices, programs] = volume;
  // Volumes are taken as units of 4 bytes and the division drops the rest: 2560 for vertices shows
  // as 10kb, 200 as 0kb.
  return fmt::format("Total allocated buffer size {}\tvb {} {}kb\tib {} {}kb\ttex {} {}mb", m_buffer.size(), vertices,
                     vertices * 4 / 1024, indices, indices * 4 / 1024, textures, textures * 4 / 1024 / 1024);
}

void kv_Context3DManager::DbgSaveToFile(const std::string& targetDir) const {
  int count = 0;
  double volume = 0;
  for (const int handle : handles()) {
    const kv_TextureProxy* texture = GetTexture(handle);
    if (!texture) continue;
    // Counted before the picture is read, so the report includes textures that give none. A total
    // volume of 6291456 is written as 1.50 pieces.
    ++count;
    volume += double(texture->volume());
    if (const auto picture = m_pContext3DProxy->DbgTextureToBitmapData(*texture))
      qd_BitmapHelper::SaveToFile(
          *picture, fmt::format("{}/{}_{}x{}.png", targetDir, handle, texture->width(), texture->height()));
  }
  platform::writeFile(
      targetDir + "/report.txt",
      fmt::format("[ Texture Report ]\r\ntotal count : {}\r\ntotal volume (2048x2048) : {:.2f} pieces\r\n", count,
                  volume / (2048 * 2048)));
}

// --- The current program ---

bool kv_Context3DManager::SetProgramType(int shader2DType) {
  if (shader2DType < 0 || shader2DType >= kv_Shader2DType::MAX) return false;
  // Setting the current type again pushes it too and answers false, so the matching
  // SetProgramBefore takes off that copy and leaves the outer ones in place.
  m_programTypesBelow.push_back(m_programType);
  return std::exchange(m_programType, shader2DType) != shader2DType;
}

void kv_Context3DManager::SetProgramBefore() {
  if (m_programTypesBelow.empty()) return;
  m_programType = m_programTypesBelow.back();
  m_programTypesBelow.pop_back();
}

void kv_Context3DManager::ResetDrawingState() {
  kv_MatrixStack::Clear();
  kv_ColorStack::Clear();
  kv_BlendStack::Clear();
  // Dropped, not unwound: a SetProgramBefore that comes after this finds the stack empty and
  // leaves BASIC selected.
  m_programTypesBelow.clear();
  m_programType = kv_Shader2DType::BASIC;
  m_currentVars = kv_Context3DVars::DefaultVars;
}
