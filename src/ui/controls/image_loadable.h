#pragma once

#include "ui/core/control.h"

// A picture from a file, or a texture or drawable that a caller hands over, fitted into the box and over the children.
// A file is loaded at the first drawing after an activation and given back at the deactivation; nothing of it shows
// until it has arrived. An external texture wins over the file, and the file over an external object.
class kv_ImageLoadable : public kv_CoreControl {
 public:
  static constexpr int TYPE = kv_EControlType::IMAGELOADABLE;

  void dispose() override;

  const std::string& image() const { return m_imagePath; }
  virtual void setImage(std::string_view path);  // "None" empties it. An active control loads at once

  // Setting another one gives the file's texture back; the path stays. Whoever made them disposes of them.
  kv_TextureProxy* external_texture() const { return m_externalDeviceTexture.get(); }
  kv_IRenderableObject* external_object() const { return m_externalObject.get(); }
  virtual void setExternal_texture(kv_TextureProxy* texture);
  void setExternal_object(kv_IRenderableObject* object);

  bool boundfit = false, keepratio = false, cropratio = false;  // see kv_PictureBox

  bool hasLoaded() const;  // the file's picture shows
  virtual void LoadTexture();
  void ReleaseTexture();

  const kv_PropertyTable& properties() const override;

 protected:
  ~kv_ImageLoadable() override { ReleaseTexture(); }
  void ActivedCall() override;
  void DeActivatingCall() override { ReleaseTexture(); }
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;
  void describeBody(kv_UIRecord& record) override;

  std::string m_imagePath;
  kv_Ref<kv_TextureProxy> m_externalDeviceTexture;

 private:
  void loadIfDue();

  kv_Ref<kv_IRenderableObject> m_externalObject;
  int m_handle = 0;      // in the UI manager's image buffer
  bool m_isDue = false;  // it has not tried to load since its last activation
};
