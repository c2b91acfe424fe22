/*
 * Paints a slot from back to front, so the order of the calls decides what covers what. Painter
 * chooses cells, pictures and digits from the icon's fields, while At and InGradeColor put a place
 * or a colour on the shared stacks and take it off when their scope ends. Their nesting therefore
 * decides what a draw call is affected by. The grade is checked once, in paintItemIcon, and the
 * lookup of the grade's colour relies on that.
 */
#include "game/fillers/items/item_icon_painter.h"

#include <array>

#include "data/constants/const_vars.h"
#include "data/enums/character_types.h"
#include "data/enums/item_types.h"
#include "engine/render_helper.h"
#include "game/fillers/items/item_icon.h"
#include "game/scenes/icon_defs.h"
#include "model/shared_resource.h"
#include "render/render_stacks.h"
#include "resource/icon_factory.h"

namespace {

constexpr int TOP_GRADE = ItemGradeType::Rank10;
constexpr double PICTURE_SIZE = 64, ELEMENT_SIZE = 24, FRAME_SCALE = 1.35;
// Numbers and signs run leftwards from the origin, so the places given for them are their right
// ends.
constexpr int ENDS_AT_ORIGIN = kv_EAlignType::RIGHT_TOP;

enum Cell { NO_GRADE_CELL = 924, TOP_GRADE_CELL = 948, SLOT_CELL = 954, GRADE_CELL = 1359 };
// These count on from FRAME, making TOP_FRAME 131, UPGRADABLE 132 and SET_COSTUME 133; a new entry
// in between would shift the pictures after it.
enum Mark { FRAME = 130, TOP_FRAME, UPGRADABLE, SET_COSTUME };  // of ETC_64
enum Digits { GRADE_DIGITS = 0, LEVEL_DIGITS = 2, STACK_DIGITS };

struct Place {
  double x = 0, y = 0, scale = 1;
};

// The current matrix is that place for as long as it lives.
class At : kv_PushedOrigin {
 public:
  // The scale goes on after the move, so x and y stay in the units of the surrounding matrix.
  explicit At(Place place) : kv_PushedOrigin(place.x, place.y) {
    if (place.scale != 1) kv_MatrixStack::Current().prependScale(place.scale, place.scale);
  }
};

// The current colour is tinted by a grade from 1 on, and brightened by so much of 255, for as long as it lives.
class InGradeColor {
 public:
  // The grade must be 1 to 10: grade 1 reads entry 0 and 10 reads entry 9, with no check here. The
  // push happens even without brightness, to match the pop in the destructor.
  InGradeColor(int grade, int brightness) {
    kv_ColorStack::Push(colors()[std::size_t(grade - 1)]);
    if (brightness == 0) return;
    kv_ColorMatrix::Raw color = kv_ColorStack::Current().raw();
    // These three offsets are what the matrix adds to red, green and blue; a brightness of 51 adds
    // 0.2. Alpha is left alone.
    for (const std::size_t offset : {16u, 17u, 18u}) color[offset] += brightness / 255.0;
    kv_ColorStack::setCurrent(kv_ColorMatrix(color));
  }
  ~InGradeColor() { kv_ColorStack::Pop(); }
  // A copy would pop the stack a second time.
  InGradeColor(const InGradeColor&) = delete;
  InGradeColor& operator=(const InGradeColor&) = delete;

 private:
  static const std::array<kv_ColorMatrix, TOP_GRADE>& colors() {
#define GRADE(n)                                                                                                 \
  kv_ColorMatrix::tint(kv_ConstVars::ITEMICON_GRADE_COLOR_R_LV_##n, kv_ConstVars::ITEMICON_GRADE_COLOR_G_LV_##n, \
                       kv_ConstVars::ITEMICON_GRADE_COLOR_B_LV_##n, 1)
    // Must have TOP_GRADE entries, or the return type does not match. The two digits are pasted
    // into the constants' names, so the zeros are needed.
    static const std::array table{GRADE(01), GRADE(02), GRADE(03), GRADE(04), GRADE(05),
                                  GRADE(06), GRADE(07), GRADE(08), GRADE(09), GRADE(10)};
#undef GRADE
    return table;
  }
};

class Painter {
 public:
  Painter(kv_IRenderer& renderer, const kv_ItemIcon& icon) : m_renderer(renderer), m_icon(icon) {}

  void item() const {
    cell(SLOT_CELL, {});
    if (m_icon.index() <= 0) return;
    // Lives to the end of the method, so with a plain grade everything but the slot's cell moves
    // by 1 and 2.
    const At shifted(hasPlainGrade() ? Place{1, 2} : Place{});
    gradeBackground();
    picture(m_icon.iconType(), m_icon.index(), {10.5, 10.5});
    gradeFrame();
    corners();
    constexpr Place OVER_FRAME{2.025, 2.025, FRAME_SCALE};
    if (m_icon.upgradeString) mark(UPGRADABLE, OVER_FRAME);
    if (m_icon.setcostumeString) mark(SET_COSTUME, OVER_FRAME);
  }

  void fellow() const {
    cell(NO_GRADE_CELL, {});
    picture(IconType::FELLOW, m_icon.index(), {7.02, 7.02, 1.08});
    if (m_icon.element != 0) element({10, 8});
    levelOrKind();
    if (m_icon.class_level <= 0) return;
    // The width returned here places the sign: for a number 20 wide, the plus ends at 55.
    const int width = number(m_icon.class_level, LEVEL_DIGITS, {75, 8});
    const At before({75.0 - width, 10});
    qd_RenderHelper::RenderSign(m_renderer, "+", ENDS_AT_ORIGIN, LEVEL_DIGITS);
  }

 private:
  // Grades 1 to 9. Grade 0 has no frame, and the top grade has a cell and frame of its own without
  // extra brightness.
  bool hasPlainGrade() const { return m_icon.grade > 0 && m_icon.grade < TOP_GRADE; }

  void gradeBackground() const {
    // Has to leave before InGradeColor, which has no entry for grade 0.
    if (m_icon.grade == 0) return cell(NO_GRADE_CELL, {});
    const InGradeColor color(m_icon.grade, hasPlainGrade() ? kv_ConstVars::ITEMICON_GRADE_BRIGHTNESS_BG : 0);
    // Changes the colour that was just pushed, so the half transparency ends with this method.
    if (hasPlainGrade()) kv_ColorStack::Current().setMA(0.5);
    cell(hasPlainGrade() ? GRADE_CELL : TOP_GRADE_CELL, {0, 0, FRAME_SCALE});
  }

  void gradeFrame() const {
    if (m_icon.grade == 0) return;
    const InGradeColor color(m_icon.grade, hasPlainGrade() ? kv_ConstVars::ITEMICON_GRADE_BRIGHTNESS_EDGE : 0);
    if (hasPlainGrade()) mark(FRAME, {0, 0, FRAME_SCALE});
    else mark(TOP_FRAME, {1, 1, FRAME_SCALE});
  }

  void corners() const {
    // Element and count share a corner, and the element wins. Without one, a stack of 1 is drawn
    // for Stack_Add and hidden otherwise; 2 is drawn in both cases.
    const bool showsCount = m_icon.stack > (m_icon.stack_type == ItemStackType::Stack_Add ? 0 : 1);
    if (m_icon.element != 0) element({49.5, 49.5});
    else if (showsCount) number(m_icon.stack, STACK_DIGITS, {73.3, 53, 0.7});
    if (m_icon.grade == 0) return;
    const At corner({79.9, 4.7, 0.8});
    qd_RenderHelper::RenderNumberOfIndex(m_renderer, m_icon.grade, ENDS_AT_ORIGIN, GRADE_DIGITS);
  }

  // A teaching icon takes the place of the level. A fellow of another special kind shows neither,
  // and a level of 0 is not drawn.
  void levelOrKind() const {
    if (const int icon = teachingIcon(m_icon.fellowSpecificType); icon >= 0)
      return picture(IconType::ETC_64, icon, {11, 11});
    if (m_icon.fellowSpecificType != FellowSpecificType::None || m_icon.level <= 0) return;
    const int width = number(m_icon.level, LEVEL_DIGITS, {72, 55});
    const At before({72.0 - width, 57});
    qd_RenderHelper::RenderLv(m_renderer, ENDS_AT_ORIGIN, LEVEL_DIGITS);
  }

  void cell(Cell number, Place place) const {
    // While there is no shared resource or material, the cell is left out and the rest is still
    // drawn.
    const auto* material = qd_SharedResource::INST ? qd_SharedResource::INST->UICommonMaterial() : nullptr;
    const At at(place);
    if (material) material->Render(m_renderer, number);
  }
  void picture(int iconType, int index, Place place, double size = PICTURE_SIZE) const {
    const At at(place);
    kv_IconFactory::RenderIcon(m_renderer, iconType, index, size, size);
  }
  void mark(Mark number, Place place) const { picture(IconType::ETC_64, number, place); }
  void element(Place place) const { picture(IconType::ELEMENTAL, m_icon.element, place, ELEMENT_SIZE); }
  // The width is measured inside the place, before its scale. The callers that subtract it use a
  // scale of 1.
  int number(int value, Digits digits, Place end) const {
    const At at(end);
    return qd_RenderHelper::RenderNumber(m_renderer, value, ENDS_AT_ORIGIN, digits);
  }

  kv_IRenderer& m_renderer;
  const kv_ItemIcon& m_icon;
};

}  // namespace

void paintItemIcon(kv_IRenderer& renderer, const kv_ItemIcon& icon) {
  // Holds for fellows too, although their picture does not show the grade.
  if (icon.grade < 0 || icon.grade > TOP_GRADE) return;
  const Painter painter(renderer, icon);
  if (icon.iconType() == IconType::FELLOW) painter.fellow();
  else painter.item();
}
