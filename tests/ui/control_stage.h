#pragma once

#include <pugixml.hpp>

#include "data/text_l10n.h"
#include "model/shared_resource.h"
#include "objects/client_state.h"
#include "resource/atlas_factory.h"
#include "resource/icon_factory.h"
#include "support/stages/resource_stage.h"
#include "ui/controls/simple_button.h"
#include "ui/controls/slice_templates.h"
#include "ui/core/ui_args.h"
#include "ui_stage.h"

// The UI with what its controls draw from: a common material of plain colours, templates of them, icons and two texts.
class ControlStage : public UiStage {
 public:
  // The cells are 8 by 8. HALVES is 16 by 8, red and then green; TALL is blue and 8 by 16.
  enum Cell { NO_CELL, RED, GREEN, BLUE, YELLOW, HALVES, TALL };
  // NINE has a yellow upper left corner, three red ones, green edges and a blue middle. The others: red, blue, green.
  enum Template { NO_TEMPLATE, NINE, ACROSS, DOWN, TALL_END, HOLLOW };

  ControlStage() : UiStage(kinds()) {
    writeMaterial();
    writeTemplates({{}, {2, 2, 2, 2, 1, 1, 4, 1, 3}, {1, 2, 3}, {1, 2, 3}, {6, 2, 1}, {2, 2, 2, 2, 1, 1, 1, 1, -1}});
    pugi::xml_document texts;
    texts.load_string("<Texts><Row Key='5' Text='Yes'/><Row Key='6' Text='No'/></Texts>");
    kv_TextL10N::INST().DeserializeXMLs(texts.first_child());

    shared = kv_Make<qd_SharedResource>();
    slices = kv_Make<kv_Slice9PanelFactory>();
    ui->RendererArgs()->SetMaterial(shared->UICommonMaterial());
    misses->take();  // the other shared files
  }
  ~ControlStage() override {
    ui->DestoryForce();
    for (kv_IBase* made : std::initializer_list<kv_IBase*>{slices.get(), shared.get(), icons.get(), atlases.get()})
      made->dispose();
    kv_RenewClientStates();
    kv_TextL10N::INST().dispose();
  }

  // A picture in rows of letters, as spots() reads them, each a square of so many pixels: "rg/by".
  void paint(const std::string& path, std::string_view rows, int side = 8) const {
    const auto columns = int(std::min(rows.find('/'), rows.size()));
    const auto bitmap = kv_Make<platform::Bitmap>(columns * side, int(rows.size() + 1) / (columns + 1) * side, true, 0);
    constexpr std::uint32_t COLORS[] = {0xFFFF0000, 0xFF00FF00, 0xFF0000FF, 0xFFFFFF00};
    for (int i = 0; i < int(rows.size()); ++i)
      if (const auto color = std::string_view("rgby").find(rows[std::size_t(i)]); color != rows.npos)
        bitmap->fillRect({i % (columns + 1) * side, i / (columns + 1) * side, side, side}, COLORS[color]);
    const auto file = platform::encodePng(bitmap->pixels());
    write(path, {file.begin(), file.end()});
    kv_DOMAIN::Refresh();
  }

  // A screen of one control, in place of those before. The next tap is no second one.
  template <class T = kv_CoreControl>
  kv_Ref<T> show(const std::string& attributes, const std::string& children = "") {
    while (!ui->ActivatedUIs().empty()) ui->Destroy(ui->ActivatedUIs().back().get());
    frame(kv_SecondTap::MOST_MS);
    screen = open(uiDocument("width='400' height='200' inputenable='false'",
                             "<Component " + attributes + ">" + children + "</Component>"));
    return dynamic_cast<T*>(screen->Children().at(0).get());
  }

  // The upper left corner of the view, in the letters of ResourceStage: at once, or when all that it draws has loaded.
  std::string spotsNow() { return ResourceStage::spots(picture()); }
  std::string spots() { return picture(), ResourceStage::loaded(), spotsNow(); }

  // All pictures whose path has the word "paged" share a page.
  kv_Ref<kv_AtlasFactory> atlases = kv_Make<kv_AtlasFactory>(atlasConfig());
  kv_Ref<kv_IconFactory> icons = kv_Make<kv_IconFactory>();
  kv_Ref<qd_SharedResource> shared;
  kv_Ref<kv_Slice9PanelFactory> slices;
  kv_Ref<kv_CoreLayerUI> screen;

 private:
  static kv_ResourceKinds kinds() {
    kv_ResourceKinds kinds{};
    kinds[kv_ResourceType::TEXTURE] = kv_KindOf<kv_Resource_CoreTexture, kv_Resource_Texture>();
    kinds[kv_ResourceType::ICON] = kinds[kv_ResourceType::TEXTURE];
    kinds[kv_ResourceType::MATERIAL] = kv_KindOf<kv_Resource_CoreMaterial, kv_Resource_Material>();
    return kinds;
  }

  static kv_AtlasConfig atlasConfig() {
    kv_AtlasConfig config;
    kv_RegExpFilter paged("paged");
    paged.Add(platform::Pattern("paged"), kv_OperatorType::OR);
    config.AddBuffer(std::move(paged));
    return config;
  }

  // Each cell lies amid its own colour, so that stretching it smears nothing.
  void writeMaterial() const {
    paint("cells.png", "rrggbbyy/rrggbbyy/rrggbbyy/rrggbbyy/......../......../......../........");
    kv_MaterialFile file;
    file.texture = "cells.png", file.width = file.height = 64;
    file.cells.emplace_back().MarkForDelete();
    for (const int x : {4, 20, 36, 52}) file.add(x, 4, 8, 8);
    file.add(8, 4, 16, 8), file.add(36, 4, 8, 16);
    write("media/ui/material/common_layout.mat.xml", file.toXml());
  }

  void writeTemplates(std::initializer_list<std::vector<int>> templates) const {
    std::vector<kv_Slice9PanelInfo> list;
    for (const auto& cells : templates) {
      const bool isDown = list.size() == DOWN;
      kv_Slice9PanelInfo& info = list.emplace_back();
      if (cells.size() == 9) info.type = kv_eSliceType::SLICE_9;
      if (cells.size() == 3) info.type = isDown ? kv_eSliceType::SLICE_3_V : kv_eSliceType::SLICE_3_H;
      for (const int cell : cells) info.Segments.push_back({cell});
    }
    pugi::xml_document file;
    kv_Slice9PanelFactory::write(list, file.append_child("kv"));
    write("media/ui/template/slice_template02.xml", kv_XmlFileText(file));
    kv_DOMAIN::Refresh();
  }
};
