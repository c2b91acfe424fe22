#pragma once

#include "gallery/content.h"
#include "gallery/page.h"

// One picture from each kind of file, drawn in each way, and an icon of every type.
class PicturesPage final : public Page {
 public:
  PicturesPage() { load(); }
  void draw(kv_Renderer2D& renderer, double seconds) override;
  void changeScene() override;

 private:
  void load();
  void drawPicture(kv_Renderer2D& renderer, const kv_Resource_Texture& picture);
  void drawIcons(kv_Renderer2D& renderer);

  Content m_content{Content::sampleAtlases()};
  std::vector<kv_Ref<kv_Resource_Texture>> m_pictures;
};

// 500 icons in an atlas, or each in a texture of its own.
class IconSheetPage : public Page {
 public:
  explicit IconSheetPage(kv_AtlasConfig atlases) : m_content(std::move(atlases)) { load(); }
  void draw(kv_Renderer2D& renderer, double seconds) override;
  void changeScene() override;

 private:
  void load();
  Content m_content;
};
struct AtlasPage final : IconSheetPage {
  AtlasPage() : IconSheetPage(Content::sampleAtlases()) {}
};
struct NoAtlasPage final : IconSheetPage {
  NoAtlasPage() : IconSheetPage({}) {}
};
