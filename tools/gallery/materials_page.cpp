/*
 * Draws the cells of a number font, numbers written with them, scaled and mirrored cells, and
 * cells turned about a point. Loading waits until all is there, so drawing asks no questions. The
 * parts share the current matrix and set it outright instead of pushing and popping, so each has
 * to set its own place before it renders.
 */
#include "gallery/materials_page.h"

#include "base/align_type.h"
#include "engine/render_helper.h"
#include "gallery/stage.h"
#include "render/render_stacks.h"
#include "resource/resource_factory.h"

namespace {

constexpr int MARGIN = 24;
constexpr std::uint32_t GROUND = 0xFF4A5560, CELL = 0xFF3A434C, MARK = 0xFFE05050;

// Drops whatever the matrix held. The scale works on the cell before the shift does: with x = 100
// and scale 0.4, a point at 10 lands on 104.
void moveTo(double x, double y, double scale = 1) {
  kv_MatrixStack::Current().identity();
  kv_MatrixStack::Current().prependTranslation(x, y);
  kv_MatrixStack::Current().prependScale(scale, scale);
}

void cross(kv_Renderer2D& renderer, double x, double y) {
  renderer.FillRect(int(x) - 6, int(y), 13, 1, MARK);
  renderer.FillRect(int(x), int(y) - 6, 1, 13, MARK);
}

}  // namespace

void MaterialsPage::load() {
  m_held =
      kv_ResourceFactory::Create<kv_Resource_MaterialSet>("media/pictures/held.set.xml", kv_ResourceType::MATERIALSET);
  m_content.waitForAll();
}

void MaterialsPage::changeScene() {
  m_content.changeScene();
  load();
}

void MaterialsPage::draw(kv_Renderer2D& renderer, double seconds) {
  renderer.FillRect(0, 0, Stage::WIDTH, Stage::HEIGHT, GROUND);
  drawCells(renderer);
  drawNumbers(renderer, seconds);
  drawTransformed(renderer);
  drawHeld(renderer, seconds);
  moveTo(0, 0);
  m_content.drawReport(renderer, MARGIN, Stage::HEIGHT - 36);
}

void MaterialsPage::drawCells(kv_Renderer2D& renderer) {
  const kv_Resource_Material& font = *m_shared->NumberMaterial();
  int x = MARGIN, y = MARGIN;
  for (int index = 0; index < font.Length(); ++index) {
    const kv_MaterialUV& cell = *font.Get(index);
    // A narrow cell still takes 24 pixels of the row, which leaves room for the number below it;
    // its ground keeps the true width.
    const int width = std::max(int(cell.width), 24);
    // Breaks the row before a cell that would reach into the right margin. One of 40 that starts
    // 60 before the edge would end 20 before it, less than 24, and so moves down.
    if (x + width > Stage::WIDTH - MARGIN) x = MARGIN, y += 92;
    renderer.FillRect(x, y, int(cell.width), int(cell.height), CELL);
    moveTo(x, y);
    font.Render(renderer, index);
    moveTo(x, y + 64, 0.4);
    qd_RenderHelper::RenderNumber(renderer, index, 0, 0);
    x += width + 10;
  }
}

// In the four types, to the right of a line, across it and to its left.
void MaterialsPage::drawNumbers(kv_Renderer2D& renderer, double seconds) {
  constexpr int TOP = 260, LINE = 64;
  constexpr int aligns[] = {kv_EAlignType::LEFT, kv_EAlignType::CENTER, kv_EAlignType::RIGHT};
  for (int column = 0; column < 3; ++column) {
    const int x = 60 + column * 190;
    renderer.FillRect(x, TOP, 1, LINE * 4, MARK);
    for (int type = 0; type < 4; ++type) {
      moveTo(x, TOP + type * LINE);
      // The number grows by ten a second and passes from 9999 to 10000 after 12.4 seconds, so the
      // alignment is seen with four digits and with five.
      qd_RenderHelper::RenderNumber(renderer, 9876 + int(seconds * 10), aligns[column], type);
    }
  }
}

// A shadow as it is, and a cell mirrored both ways where it stands.
void MaterialsPage::drawTransformed(kv_Renderer2D& renderer) {
  moveTo(0, 0);
  m_shared->CommonShadow()->RenderUtil(renderer, 0, 600, 260);
  m_shared->UserShadow()->RenderUtil(renderer, 0, 600, 330, 1.5, 1);
  int x = 600;
  for (const auto& [xScale, yScale] : {std::pair{1.0, 1.0}, {-1.0, 1.0}, {1.0, -1.0}, {-0.5, 0.5}}) {
    m_shared->NumberMaterial()->RenderUtil(renderer, 18, x, 430, xScale, yScale);
    x += 50;
  }
}

void MaterialsPage::drawHeld(kv_Renderer2D& renderer, double seconds) {
  constexpr int RAYS = 6;
  for (int entry = 0; entry < 2; ++entry) {
    const double x = 890 + entry * 170, y = 380;
    for (int ray = 0; ray < RAYS; ++ray) {
      moveTo(x, y, 1.4);
      // The rays stand 60 degrees apart and turn by 30 a second: after one second ray 2 is at 120
      // + 30 = 150 degrees. A full turn takes 12 seconds.
      kv_MatrixStack::Current().prependRotation(ray * 360.0 / RAYS + seconds * 30, {0, 0, 1});
      m_held->Render(renderer, entry);
    }
    // The matrix still has the last ray's turn and scale, while the cross is given in screen
    // coordinates.
    moveTo(0, 0);
    cross(renderer, x, y);
  }
}
