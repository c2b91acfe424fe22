/*
 * Shows one picture in a control, from a file held by handle in the UI manager's image buffer, or
 * from an external texture or object. Activation marks a load as due; it happens at once if the
 * resource is already in memory, otherwise at the next drawing, and deactivation frees the handle.
 * A new source releases the old handle first, so a control holds one at most.
 */
#include "ui/controls/image_loadable.h"

#include "files/pack_factory.h"
#include "render/render_stacks.h"
#include "render/texture_proxy.h"
#include "resource/resource_factory.h"
#include "ui/controls/image_buffer.h"
#include "ui/core/property.h"
#include "ui/documents/ui_record.h"
#include "ui/ui_mgr.h"

static kv_ImageInstantBuffer* buffer() { return kv_UIMgr::INST ? &kv_UIMgr::INST->InstantImageBuffer() : nullptr; }

void kv_ImageLoadable::dispose() {
  ReleaseTexture();
  m_externalDeviceTexture = nullptr;
  m_externalObject = nullptr;
  boundfit = false;
  m_imagePath.clear();
  kv_CoreControl::dispose();
}

// A path without a valid resource is kept as an empty one. While inactive only the path changes,
// and the next activation makes the load due.
void kv_ImageLoadable::setImage(std::string_view path) {
  if (path == m_imagePath) return;
  ReleaseTexture();
  m_imagePath = kv_PackFactory::IsValidResource(path) ? path : "";
  if (IsActivated()) LoadTexture();
}

// Taking the texture away again does not load the file by itself: unless a load is still due, that
// waits for the next activation or LoadTexture.
void kv_ImageLoadable::setExternal_texture(kv_TextureProxy* texture) {
  if (texture == external_texture()) return;
  ReleaseTexture();
  m_externalDeviceTexture = texture;
}

void kv_ImageLoadable::setExternal_object(kv_IRenderableObject* object) {
  if (object == external_object()) return;
  ReleaseTexture();
  m_externalObject = object;
}

bool kv_ImageLoadable::hasLoaded() const { return m_handle != 0 && buffer() && buffer()->IsReady(m_handle); }

void kv_ImageLoadable::LoadTexture() {
  if (m_imagePath.empty() || IsGone()) return;
  ReleaseTexture();
  if (buffer()) m_handle = buffer()->Alloc(m_imagePath);
}

void kv_ImageLoadable::ReleaseTexture() {
  // The handle is zeroed before it is freed, so a second call, as from the destructor after
  // dispose, does nothing. Without a UI manager it is just forgotten.
  if (const int handle = std::exchange(m_handle, 0); handle != 0 && buffer()) buffer()->Free(handle);
}

// A list deactivates and activates its rows at every reset: what is still in memory is taken again while it is there.
void kv_ImageLoadable::ActivedCall() {
  m_isDue = true;
  if (!m_imagePath.empty() && kv_ResourceFactory::IsReady(m_imagePath, kv_ResourceType::TEXTURE)) loadIfDue();
}

void kv_ImageLoadable::loadIfDue() {
  // Leaves the due mark set, so the file can still load once the external texture is gone.
  if (m_externalDeviceTexture || !buffer()) return;
  const bool wasDue = std::exchange(m_isDue, false);
  // With no handle it tries once per activation, so a path that gives 0 is not asked for in every
  // frame. A handle that the buffer no longer has is replaced by a new one.
  const bool isLacking = m_handle == 0 ? wasDue : !buffer()->Has(m_handle);  // a change of place purges the buffer
  if (isLacking) m_handle = buffer()->Alloc(m_imagePath);
}

void kv_ImageLoadable::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  kv_CoreControl::InRender(renderer, args);
  loadIfDue();
  const kv_PushedOrigin corner(localPivot().x, localPivot().y);
  const kv_PictureBox box{double(width()), double(height()), flip_h, flip_v, boundfit, keepratio, cropratio};
  // A file that is still loading has a handle already, so the external object does not stand in
  // for it: that one needs a handle of 0.
  if (m_externalDeviceTexture) kv_ImageInstantBuffer::Renderimage(renderer, external_texture(), box);
  else if (m_handle != 0 && buffer()) buffer()->Render(renderer, m_handle, box);
  else if (const auto object = m_externalObject) kv_ImageInstantBuffer::RenderObject(renderer, object.get(), box);
}

const kv_PropertyTable& kv_ImageLoadable::properties() const {
  using I = kv_ImageLoadable;
  static const kv_PropertyTable table(kv_CoreControl::properties(),
                                      {
                                          kv_Property::of<&I::image, &I::setImage>("image"),
                                          kv_Property::of<&I::boundfit>("boundfit"),
                                          kv_Property::of<&I::keepratio>("keepratio"),
                                          kv_Property::of<&I::cropratio>("cropratio"),
                                      });
  return table;
}

void kv_ImageLoadable::describeBody(kv_UIRecord& record) {
  kv_CoreControl::describeBody(record);
  record.property("image", *this, &kv_ImageLoadable::image, &kv_ImageLoadable::setImage);
  record.fieldOr("boundfit", boundfit, false);
  record.fieldOr("keepratio", keepratio, false);
  record.fieldOr("cropratio", cropratio, false);
}
