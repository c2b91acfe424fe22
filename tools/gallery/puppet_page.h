/*
 * Declares a gallery page that shows one figure in one action and direction, all chosen through
 * plain integers that start at zero. Two model references stand side by side, one for each form of
 * the data, and m_wardrobe and m_clothes belong to the figure's dress.
 */
#pragma once

#include <map>

#include "gallery/content.h"
#include "gallery/page.h"
#include "model/equip_manager.h"
#include "model/model.h"
#include "render/context3d_manager.h"

// The sample's characters, forged and loaded as the client does it, and drawn with the clothes that keys choose.
class PuppetPage final : public Page {
 public:
  PuppetPage();
  ~PuppetPage() override;
  void draw(kv_Renderer2D& renderer, double seconds) override;
  void changeScene() override;
  void key(int code) override;

 private:
  struct Moment {
    std::uint32_t dir;
    int ms;
  };
  void load();
  void toggle(const std::string& clothes);
  void drawAt(kv_Renderer2D& renderer, kv_Resource_Model& model, Moment moment, double x, double y, double scale,
              const kv_ColorMatrix& color = kv_ColorMatrix::IDENTITY);
  double fitting(double scale, double width) const;
  void drawActions(kv_Renderer2D& renderer);
  void drawStage(kv_Renderer2D& renderer, int ms);
  void drawFrames(kv_Renderer2D& renderer, int ms);
  void write(kv_Renderer2D& renderer, const std::string& text, double x, double y);
  std::uint32_t action() const;
  kv_Resource_MeshANI* animation();

  // Declared first, so it is built before the references below and destroyed after them.
  Content m_content{Content::sampleAtlases()};
  kv_Ref<kv_EquipManager> m_wardrobe;
  kv_Ref<kv_EquipArgs> m_clothes;
  kv_Ref<kv_Resource_Model> m_xml, m_binary;
  // Keyed by the text itself, so a string has one entry however often it is written.
  std::map<std::string, kv_Ref<kv_TextureProxy>> m_texts;

  int m_figure = 0, m_action = 0, m_dir = 0, m_hair = 0, m_dress = 0, m_steps = 0;
  std::vector<std::string> m_worn;
  double m_speed = 1;
  bool m_showsActions = false, m_hasOnionSkin = true;
};
