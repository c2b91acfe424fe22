/*
 * Draws the effects of a table as a contact sheet, a row for each effect: six moments on the first
 * ground, then the same six on the second. A scene of its own, entered over the game, renders a
 * strip of cells into the viewport. The sheet's loop points that scene at an effect and a first
 * column, takes a picture of the game and copies the strip to its place. The scene's fields are
 * the only link between the two, so they must be set before each picture.
 */
#include "gallery/effect_sheet.h"

#include <fmt/format.h>

#include <algorithm>

#include "data/tables/combat/hit_tables.h"
#include "effect/effect_args.h"
#include "effect/seq_resource.h"
#include "engine/core_engine.h"
#include "gallery/small_game.h"
#include "model/mesh_ani.h"
#include "platform/display/text_field.h"
#include "render/render_stacks.h"
#include "resource/resource_factory.h"

namespace {

constexpr int CELL = 176, ROWS = 16;
constexpr double MOMENTS[] = {0.05, 0.15, 0.3, 0.5, 0.7, 0.9};  // shares of an effect's time
constexpr std::uint32_t GROUNDS[] = {0xFFA9C47A, 0xFF2F2A3C};
// 6 moments on 2 grounds make 12 columns, so a sheet is 12 * 176 = 2112 pixels wide, and a full
// page 16 * 176 = 2816 high.
constexpr int COLUMNS = int(std::size(MOMENTS) * std::size(GROUNDS));
constexpr const char* FIGURE = "media/model/wolf/IDLE_000_front.ani";

// The origin in its cell, so that what the effect's keys reach lies in the middle.
kv_Point originOf(const kv_Resource_CoreSeqEffect2& effect) {
  kv_Point least, most;
  for (const kv_SeqEff_Layer& layer : effect.Layers())
    for (const kv_SeqEffKey& key : layer.keys) {
      // An OWNER layer's poses are not used: each of its keys counts as a point 100 above the
      // origin.
      const kv_Point at = layer.type == kv_SeqEff_Layer::OWNER ? kv_Point{0, -100} : kv_Point{key.pose.x, key.pose.y};
      least = {std::min(least.x, at.x), std::min(least.y, at.y)};
      most = {std::max(most.x, at.x), std::max(most.y, at.y)};
    }
  // Puts the middle of the reach on the middle of the cell. If y goes from -100 to 0, the origin
  // comes to (176 + 100 - 0) / 2 = 138, and the middle, at -50, to 88.
  return {(CELL - least.x - most.x) / 2, (CELL - least.y - most.y) / 2};
}

// As many cells of one row as the screen holds, from `firstColumn` on.
class Cells final : public kv_EmptyScene {
 public:
  int EPriority() const override { return kv_EScenePriority::HIGH; }
  bool IsSkipNextRendering() const override { return true; }

  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs*) override {
    // The scene gets one update in the engine before it is given an effect.
    if (!effect) return;
    for (int i = 0; i < count; ++i) {
      const auto column = std::size_t(firstColumn + i);
      const kv_Pushed pushed(kv_Matrix3D::translation(i * CELL, 0), kv_ColorMatrix::IDENTITY);
      // Column 8 is on the second ground (8 / 6 = 1) at the third moment (8 % 6 = 2), 0.3 of the
      // time.
      renderer.FillRect(0, 0, CELL, CELL, GROUNDS[column / std::size(MOMENTS)], true);
      draw(renderer, MOMENTS[column % std::size(MOMENTS)]);
    }
  }

  // Not owned: it points into an effect that effectSheet() keeps alive.
  const kv_Resource_CoreSeqEffect2* effect = nullptr;
  int firstColumn = 0, count = 0;

 private:
  void draw(kv_IRenderer& renderer, double moment) const {
    const kv_Point origin = originOf(*effect);
    kv_MatrixStack::Current().prependTranslation(origin.x, origin.y);
    kv_EffectArgs args;
    args.m_CurrentMs = int(moment * effect->EndMs());
    for (const kv_SeqEff_Layer& layer : effect->Layers()) layer.Render(renderer, args);
    if (std::ranges::count(effect->Layers(), kv_SeqEff_Layer::OWNER, &kv_SeqEff_Layer::type))
      m_figure->Render(renderer);
  }

  kv_Ref<kv_Resource_MeshANI> m_figure =
      kv_ResourceFactory::Create<kv_Resource_MeshANI>(FIGURE, kv_ResourceType::MESHANI);
};

std::vector<kv_Ref<kv_ResourceMetaEffect>> load(int page) {
  int index = 0;
  std::vector<kv_Ref<kv_ResourceMetaEffect>> effects;
  kv_VcommonEffectTable::INST().ForEach([&](const kv_EffectMetaType& row) {
    // Whole-number division makes the pages: rows 0 to 15 are page 0, 16 to 31 page 1. A page past
    // the last stays empty, which ends the sheets.
    if (index++ / ROWS == page) effects.push_back(kv_Make<kv_ResourceMetaEffect>(row));
    return true;
  });
  return effects;
}

kv_Ref<platform::Bitmap> caption(const kv_ResourceMetaEffect& effect) {
  const std::string& path = effect.m_pMetaInfo->m_Resource;
  const auto text = kv_Make<platform::TextField>();
  text->setFormat({.size = 14, .color = 0x2F2A3C});
  text->setAutoSize(true);
  // Only the file's name is shown. For a path without a slash, npos + 1 is 0, and the whole path
  // stays.
  text->setText(fmt::format("{} {}, {} ms", effect.m_pMetaInfo->m_Key, path.substr(path.rfind('/') + 1),
                            effect.m_Resource->Core()->EndMs()));
  return text->draw();
}

}  // namespace

kv_Ref<platform::Bitmap> effectSheet(SmallGame& game, int page) {
  const auto effects = load(page);
  if (effects.empty()) return nullptr;
  const auto cells = kv_Make<Cells>();
  // Waits after the scene is made, so that its figure is covered as well as the effects.
  game.waitForAll();
  game.engine().Enter(cells, true);
  game.update();  // a layer is drawn only after its first update

  const auto sheet = kv_Make<platform::Bitmap>(COLUMNS * CELL, int(effects.size()) * CELL, false, 0);
  kv_Ref<platform::Bitmap> picture;
  // A viewport 1136 wide holds 6 cells, so a row takes two pictures. At least 1, or the loop over
  // the columns would never move on.
  const int atOnce = std::max(int(game.engine().GetViewPort().width) / CELL, 1);
  for (int row = 0; row < int(effects.size()); ++row) {
    const kv_ResourceMetaEffect& effect = *effects[std::size_t(row)];
    if (!effect.m_Resource || !effect.m_Resource->isReady()) continue;  // its row stays black
    cells->effect = effect.m_Resource->Core();
    for (cells->firstColumn = 0; cells->firstColumn < COLUMNS; cells->firstColumn += atOnce) {
      cells->count = std::min(atOnce, COLUMNS - cells->firstColumn);
      picture = game.picture(std::move(picture));
      sheet->copyPixels(*picture, {0, 0, cells->count * CELL, CELL}, cells->firstColumn * CELL, row * CELL);
    }
    // After the strips, whose pixels would otherwise cover the caption.
    sheet->draw(*caption(effect), {.tx = 2, .ty = double(row * CELL)});
  }
  // The scene must leave before `effects` goes, since it still holds a bare pointer to the last
  // effect drawn.
  game.engine().Leave(cells.get());
  return sheet;
}
