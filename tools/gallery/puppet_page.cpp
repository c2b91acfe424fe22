/*
 * Plays a dressed figure, either large with its frames and timing or as a table of all its
 * actions. Keys change the choices that the page keeps, and each drawing works out the moment to
 * show from the time and those choices. A change of figure or clothes loads and waits at once, so
 * that drawing finds everything there. Texts become textures that are kept from frame to frame.
 */
#include "gallery/puppet_page.h"

#include <fmt/format.h>

#include <algorithm>
#include <bit>
#include <cmath>

#include "platform/text_field.h"
#include "render/render_stacks.h"
#include "resource/resource_factory.h"

namespace {

constexpr const char* FIGURES[] = {"man", "woman", "wolf", "bog_sprite", "ashwing"};
constexpr const char* CLOTHES[] = {"tunic", "coat",      "trousers", "skirt", "boots",
                                   "cape",  "straw_hat", "helmet",   "sword", "lantern_staff"};  // keys 1 to 9 and 0
constexpr const char* HAIR[] = {"hair_short", "hair_plait", "hair_curls"};
constexpr const char* DRESSES[] = {"dress_swordsman", "dress_ruffian", "dress_witch", "dress_pikewoman"};
constexpr const char* KEYS =
    "F figure   A action   D direction   Q quicker   S slower   N 50 ms on   H hair   C class   1-9 0 clothes   "
    "O onion skin   L all actions";

constexpr std::uint32_t FACINGS[] = {kv_eDIR::LEFTDOWN, kv_eDIR::RIGHTDOWN, kv_eDIR::LEFTUP, kv_eDIR::RIGHTUP};

std::string pathOf(std::string_view name, const char* end) { return fmt::format("media/model/{}.{}", name, end); }

}  // namespace

PuppetPage::PuppetPage() : m_wardrobe(kv_Make<kv_EquipManager>()), m_clothes(m_wardrobe->CreateEquip()) {
  // One dress and one hair must be on from the start, since the keys for them begin by toggling
  // the current choice off.
  for (const char* clothes : {DRESSES[0], "sword", HAIR[0]}) toggle(clothes);
  load();
}

PuppetPage::~PuppetPage() {
  m_wardrobe->dispose();
  for (const auto& [text, texture] : m_texts) texture->dispose();
}

void PuppetPage::load() {
  const char* name = FIGURES[m_figure];
  m_xml = kv_ResourceFactory::Create<kv_Resource_Model>(pathOf(name, "bin.xml"), kv_ResourceType::MODEL);
  m_binary = kv_ResourceFactory::Create<kv_Resource_Model>(pathOf(name, "bin"), kv_ResourceType::MODEL);
  m_content.waitForAll();
  // Both forms have to be ready, so the drawing code uses either without a check.
  for (const auto& model : {m_xml, m_binary})
    if (!model || !model->Core()->IsTag(kv_VitalType::READY))
      throw std::runtime_error(std::string(name) + " cannot be loaded");
}

void PuppetPage::changeScene() {
  m_wardrobe->DestoryForce();
  m_content.changeScene();
  // The list is emptied first, because toggle() takes off whatever it finds there. So each piece
  // is put on anew, in the same order.
  for (const std::string& clothes : std::exchange(m_worn, {})) toggle(clothes);
  load();
}

void PuppetPage::toggle(const std::string& clothes) {
  const auto path = pathOf(clothes, "equip.xml");
  // m_worn decides the direction: a name found in it is removed and taken off, any other is put
  // on.
  if (std::erase(m_worn, clothes) > 0) {
    m_wardrobe->TryToUnEquip(m_clothes->GetEquipID(), path);
  } else {
    m_wardrobe->TryToEquip(m_clothes->GetEquipID(), path, nullptr);
    m_worn.push_back(clothes);
  }
  m_content.waitForAll();
}

void PuppetPage::key(int code) {
  const auto next = [](int& choice, std::size_t count) { choice = (choice + 1) % int(count); };
  // Back to the first action before loading, as the next figure may have fewer and the old index
  // could lie past the end of its list.
  if (code == 'F') next(m_figure, std::size(FIGURES)), m_action = 0, load();
  if (code == 'A') next(m_action, m_xml->Core()->ActionTypeList().size());
  if (code == 'D') next(m_dir, std::size(FACINGS));
  if (code == 'O') m_hasOnionSkin = !m_hasOnionSkin;
  if (code == 'L') m_showsActions = !m_showsActions;
  if (code == 'Q') m_speed *= 1.25;
  if (code == 'S') m_speed /= 1.25;
  if (code == 'N') ++m_steps;
  // Takes the current piece off, steps on and puts the next one on. No name of HAIR or DRESSES is
  // in CLOTHES, so the digit keys cannot take the current piece off in between.
  const auto change = [&](int& choice, std::span<const char* const> clothes) {
    toggle(clothes[std::size_t(choice)]);
    next(choice, clothes.size());
    toggle(clothes[std::size_t(choice)]);
  };
  if (code == 'H') change(m_hair, HAIR);
  if (code == 'C') change(m_dress, DRESSES);
  // '1' gives 10 % 10 = 0, the tunic, and '9' gives 8, the sword. '0' lies just before '1' and
  // gives 9, the lantern staff; the 10 keeps it from going negative.
  if (code >= '0' && code <= '9') toggle(CLOTHES[(code - '1' + 10) % 10]);
}

std::uint32_t PuppetPage::action() const { return m_xml->Core()->ActionTypeList()[std::size_t(m_action)]; }
kv_Resource_MeshANI* PuppetPage::animation() { return m_xml->Get(action(), FACINGS[m_dir]); }

// At most so large, and never wider than its place.
double PuppetPage::fitting(double scale, double width) const {
  // With a view 150 wide and a place of 330, a wanted scale of 3.2 becomes 330 / 150 = 2.2.
  return std::min(scale, width / m_xml->Core()->ViewAABB().width);
}

void PuppetPage::drawAt(kv_Renderer2D& renderer, kv_Resource_Model& model, Moment moment, double x, double y,
                        double scale, const kv_ColorMatrix& color) {
  kv_Resource_MeshANI* animation = model.Get(action(), moment.dir);
  // Moments outside the action are left out. The onion skin counts on it: near the start its
  // earlier frames have negative times, near the end its later ones lie past the total.
  if (!animation || moment.ms < 0 || moment.ms > animation->GetTotalTick()) return;
  kv_Matrix3D place = kv_Matrix3D::translation(x, y);
  place.prependScale(scale, scale);
  const kv_Pushed pushed(place, color);
  // Drawings of the same action and direction share one animation and its clock, so the time is
  // set right before each rendering.
  animation->TimeController().SetCurTick(moment.ms);
  animation->Render(renderer, m_clothes.get());
}

void PuppetPage::draw(kv_Renderer2D& renderer, double seconds) {
  renderer.FillRect(0, 0, 1136, 640, 0xFFC9DDD3);
  if (m_showsActions) return drawActions(renderer);
  // At least 1, as fmod by 0 gives no number.
  const int total = std::max(animation()->GetTotalTick(), 1);
  const int ms = int(std::fmod(seconds * 1000 * m_speed + m_steps * kv_MeshAniFile::STEP, total));
  drawStage(renderer, ms);
  drawFrames(renderer, ms);
  write(renderer, KEYS, 20, 612);
}

// Ten moments of every action, in the chosen direction.
void PuppetPage::drawActions(kv_Renderer2D& renderer) {
  // m_action is borrowed as the loop's counter, because action(), animation() and drawAt() read
  // it. It is put back at the end.
  const int before = m_action, count = int(m_xml->Core()->ActionTypeList().size());
  // Rounded up for an odd count: 7 actions take 4 rows, each 160 high.
  const int rows = (count + 1) / 2;
  const double height = 640.0 / rows;
  for (m_action = 0; m_action < count; ++m_action) {
    const int column = m_action % 2, row = m_action / 2;
    const double left = column * 568, bottom = (row + 1) * height - 8;
    write(renderer, kv_FsmType::AnimationTypeToString(action()), left + 8, bottom - height + 8);
    const int total = animation() ? animation()->GetTotalTick() : 0;
    // The moments stop short of the end: 800 ms gives 0, 80 and so on up to 720.
    for (int i = 0; i < 10; ++i)
      drawAt(renderer, *m_xml, {FACINGS[m_dir], total * i / 10}, left + 36 + i * 55, bottom, fitting(height / 150, 54));
  }
  m_action = before;
}

// Large with the frames before and after it, from all sides, and from both forms of its file.
void PuppetPage::drawStage(kv_Renderer2D& renderer, int ms) {
  renderer.FillRect(0, 430, 1136, 210, 0xFF9DBE9A);
  const std::uint32_t dir = FACINGS[m_dir];
  const double large = fitting(3.2, 330), small = fitting(1.3, 100);
  // The farther frame of each side comes first, so the nearer lies over it, and the figure itself
  // is drawn over them all. Earlier and later frames differ in tint.
  if (m_hasOnionSkin)
    for (const int frames : {-4, -2, 4, 2})
      drawAt(renderer, *m_xml, {dir, ms + frames * kv_MeshAniFile::STEP}, 230, 450, large,
             frames < 0 ? kv_ColorMatrix::tint(0.5, 0.6, 1, 0.18) : kv_ColorMatrix::tint(1, 0.6, 0.5, 0.18));
  drawAt(renderer, *m_xml, {dir, ms}, 230, 450, large);

  for (std::size_t i = 0; i < std::size(FACINGS); ++i) {
    drawAt(renderer, *m_xml, {FACINGS[i], ms}, 520 + 110 * double(i), 200, small);
    write(renderer, std::string(kv_eDIR::toString(FACINGS[i])), 480 + 110 * double(i), 206);
  }
  drawAt(renderer, *m_xml, {dir, ms}, 980, 200, small);
  // Asks the binary form for the action chosen from the XML form's list, so the two stand side by
  // side at the same moment.
  drawAt(renderer, *m_binary, {dir, ms}, 1075, 200, small);
  write(renderer, "XML            binary", 960, 206);
  write(renderer,
        fmt::format("{}  {}  {}  speed {:.2f}", FIGURES[m_figure], kv_FsmType::AnimationTypeToString(action()),
                    kv_eDIR::toString(dir), m_speed),
        20, 14);
}

// Moments of the action, and which frame is shown when.
void PuppetPage::drawFrames(kv_Renderer2D& renderer, int ms) {
  const auto& core = *animation()->Core();
  const int count = core.MaxFrame(), total = std::max(core.TotalTick(), 1);
  // Short actions show one moment per frame. With no frames the loop does not run, and nothing is
  // divided by 0.
  const int shown = std::min(count, 8);
  for (int i = 0; i < shown; ++i)
    drawAt(renderer, *m_xml, {FACINGS[m_dir], total * i / shown}, 490 + i * 82, 410, fitting(1, 78));

  constexpr int LEFT = 450, BOTTOM = 600, WIDTH = 660, HEIGHT = 120;
  renderer.FillRect(LEFT, BOTTOM - HEIGHT, WIDTH, HEIGHT, 0xFFF4F1E4);
  for (int at = 0; at < total; at += kv_MeshAniFile::STEP) {
    // The last bar is cut off at the total, so it stays in the box. With a total of 1000 and steps
    // of 50, the bar at 500 goes from 780 to 813, less one pixel as a gap.
    const int x = LEFT + WIDTH * at / total, right = LEFT + WIDTH * std::min(at + kv_MeshAniFile::STEP, total) / total;
    // Frame 0 still gets 6 pixels, so it can be seen. Frame 4 of 8 gets 6 + 110 * 4 / 8 = 61.
    const int height = 6 + (HEIGHT - 10) * core.FrameAt(at) / std::max(count, 1);
    renderer.FillRect(x, BOTTOM - height, right - x - 1, height, 0xFF5D8CA8);
  }
  renderer.FillRect(LEFT + WIDTH * ms / total, BOTTOM - HEIGHT, 2, HEIGHT, 0xFFC0503C);
  write(renderer, fmt::format("frame {} of {}, {} of {} ms", core.FrameAt(ms) + 1, count, ms, total), LEFT, 458);
}

void PuppetPage::write(kv_Renderer2D& renderer, const std::string& text, double x, double y) {
  // The line with the milliseconds is a new text at almost every moment, so the store would grow
  // without end. It is emptied before the lookup, so the reference taken below stays valid.
  if (m_texts.size() > 200) {
    for (const auto& [known, texture] : m_texts) texture->dispose();
    m_texts.clear();
  }
  // A text not met before gets an empty entry here, which is filled through the reference.
  auto& texture = m_texts[text];
  if (!texture) {
    const auto field = kv_Make<platform::TextField>();
    field->setFormat({.size = 14, .color = 0x3A3046});
    field->setAutoSize(true);
    field->setText(text);
    const auto drawn = field->draw();
    const auto side = [](int size) { return int(std::bit_ceil(unsigned(size))); };  // or it would be scaled
    // A text of 130 by 20 goes into the corner of a picture of 256 by 32, and the rest stays
    // transparent. So the whole texture can be drawn.
    const auto picture = kv_Make<platform::Bitmap>(side(drawn->width()), side(drawn->height()), true, 0);
    picture->draw(*drawn);
    texture = kv_Context3DManager::INST->CreateFromExistBitmapData(picture);
  }
  // Whole pixels keep the letters sharp.
  const kv_Pushed pushed(kv_Matrix3D::translation(std::floor(x), std::floor(y)), {});
  renderer.RenderUV(texture.get(), 0, 0, 1, 1);
}
