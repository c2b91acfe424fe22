/*
 * Draws picture files and icons on pages that load everything first and then ignore the time.
 * Loading asks for each picture or icon that drawing will use and waits once for all of them. On a
 * change of scene the content goes first, and the same loading runs again.
 */
#include "gallery/pictures_page.h"

#include "gallery/stage.h"
#include "render/render_stacks.h"
#include "resource/resource_factory.h"

namespace {

constexpr const char* FILES[] = {"badge.png", "badge_raw.atf", "badge.atf", "landscape.jpg", "landscape.atf"};
constexpr int COLUMN = 224, MARGIN = 16;

void moveTo(double x, double y) {
  kv_MatrixStack::Current().identity();
  kv_MatrixStack::Current().prependTranslation(x, y);
}

void drawGround(kv_Renderer2D& renderer) { renderer.FillRect(0, 0, Stage::WIDTH, Stage::HEIGHT, 0xFF4A5560); }

}  // namespace

void PicturesPage::load() {
  for (const std::string name : FILES)
    m_pictures.push_back(
        kv_ResourceFactory::Create<kv_Resource_Texture>("media/pictures/" + name, kv_ResourceType::TEXTURE));
  // The result is dropped: the call is made so that the icons are asked for before the wait. Type
  // and index must match those in drawIcons().
  for (int type = 0; type < IconType::MAX; ++type) kv_IconFactory::GetIconAtlas(type, 3);
  m_content.waitForAll();
}

void PicturesPage::changeScene() {
  m_content.changeScene();
  // load() appends, so without this the five old pictures would stay in front of the new ones.
  m_pictures.clear();
  load();
}

void PicturesPage::draw(kv_Renderer2D& renderer, double) {
  drawGround(renderer);
  for (std::size_t i = 0; i < m_pictures.size(); ++i) {
    moveTo(MARGIN + COLUMN * double(i), MARGIN);
    drawPicture(renderer, *m_pictures[i]);
  }
  drawIcons(renderer);
  moveTo(0, 0);
  m_content.drawReport(renderer, MARGIN, Stage::HEIGHT - 36);
}

// Plain, mirrored, and the middle of it alone; below smaller, and larger on its head.
void PicturesPage::drawPicture(kv_Renderer2D& renderer, const kv_Resource_Texture& picture) {
  // Makes each picture 96 wide whatever its size: one of 256 gets a scale of 0.375.
  const double fit = 96.0 / picture.Core()->ImageWidth();
  picture.RenderUtil(renderer, 0, 0, 1, 1, 0, 0, fit, fit);
  picture.RenderUtil(renderer, 0, 0, 1, 1, 100, 0, -fit, fit);
  picture.RenderUtil(renderer, 0.25, 0.25, 0.75, 0.75, 0, 100, fit, fit);
  picture.RenderUtil(renderer, 0, 0, 1, 1, 0, 152, fit / 2, fit / 2);
  picture.RenderUtil(renderer, 0, 0, 1, 1, 56, 100, fit * 1.4, -fit * 1.4);
}

void PicturesPage::drawIcons(kv_Renderer2D& renderer) {
  constexpr int TOP = 272, CELL = 84, COLUMNS = 13;
  int place = 0;
  for (int type = 0; type < IconType::MAX; ++type) {
    const int row = place / COLUMNS;
    // Place 14 is in row 1, column 1, at x = 16 + 84 = 100 and y = 272 + 84 = 356.
    moveTo(MARGIN + CELL * (place % COLUMNS), TOP + CELL * row);
    // Moves on by what the call returns, so a type that yields 0 leaves no gap and the next one
    // takes its place.
    place += kv_IconFactory::RenderIcon(renderer, type, 3, 72, 72);
  }
}

namespace {

constexpr int ICONS = 500, PER_ROW = 32, STEP = 35;

// Neighbours are of different types, as in an inventory.
std::pair<int, int> iconAt(int place) {
  constexpr int types[] = {IconType::ITEM_WEAPON, IconType::ITEM_MATERIAL, IconType::ITEM_WEAPON,
                           IconType::ITEM_MATERIAL, IconType::ITEM_ACCESSORY};
  const int column = place % 5;
  return {types[column], place / 5 + (column == 2 || column == 3 ? 100 : 0)};
}

}  // namespace

void IconSheetPage::load() {
  // Goes through iconAt() just as draw() does, so what is loaded is what is drawn.
  for (int i = 0; i < ICONS; ++i) kv_IconFactory::GetIconAtlas(iconAt(i).first, iconAt(i).second);
  m_content.waitForAll();
}

void IconSheetPage::changeScene() {
  m_content.changeScene();
  load();
}

void IconSheetPage::draw(kv_Renderer2D& renderer, double) {
  drawGround(renderer);
  for (int i = 0; i < ICONS; ++i) {
    const int row = i / PER_ROW;
    // Icons of 32 at steps of 35 leave 3 pixels between them. Place 33 is the second of the second
    // row, at 43, 43.
    moveTo(8 + i % PER_ROW * STEP, 8 + row * STEP);
    kv_IconFactory::RenderIcon(renderer, iconAt(i).first, iconAt(i).second, 32, 32);
  }
  moveTo(0, 0);
  m_content.drawReport(renderer, MARGIN, Stage::HEIGHT - 36);
}
